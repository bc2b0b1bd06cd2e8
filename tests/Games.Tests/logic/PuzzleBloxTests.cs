/*
 * Covers the falling-block puzzle, in which blocks are removed from a play map until it looks like
 * the goal map. The map tests work on BloxMap alone: they remove a block, call Fall until it
 * returns null, and only then compare or remove again. The stage tests tap blocks in a running
 * game and check the hint, the lost mark, the score and the final block positions. Tap finds a
 * right move as a block that is in the play map but not in the goal.
 */
using System.Numerics;

namespace Games.Tests;

public sealed class PuzzleBloxTests : TestApp
{
    [CarefulPlayer("puzzleblox", 1.5, 4, Room = 2)]
    private static Node Tap(IMiniGameController playing)
    {
        var game = (MG_puzzleBlox)playing;
        // Goal blocks equal their counterparts in the play map, so Except leaves just those still
        // to be removed. If none is left, the first block is returned, since a node is needed
        // anyway.
        var block = game.PlayMap.Blocks.Except(game.GoalMap.Blocks).FirstOrDefault();
        return (game.PlayBlocks.FirstOrDefault(blox => blox.shapeI == block) ?? game.PlayBlocks[0]).Node;
    }

    [SeededPuzzle("puzzleblox", "13304 15334 11064 26664 22200 > 04000 54000 04000 24000 22200", "8ddfed71cf5de6fc")]
    private static IEnumerable<string> Puzzle(ISeededRandom random, ISeededRandom _) =>
        Enumerable
            .Range(0, 5)
            .Select(_ =>
            {
                var (play, goal) = BloxMap.Draw(5, random);
                return $"{play} > {goal}";
            });

    /// <summary>
    /// The shapes are joined in library order, so swapping two of them fails just like changing
    /// one.
    /// </summary>
    [Fact]
    public void The_shapes_are_those_of_the_library() =>
        Assert.Equal(
            "1 11^11 11 1^1 111 1^1^1 1111 1^1^1^1 11^10 11^01 01^11 10^11 111^100 11^01^01 001^111 10^10^11 100^111 11^10^10 111^001 01^01^11 "
                + "111^010 01^11^01 010^111 10^11^10 110^011 01^11^10 011^110 10^11^01",
            string.Join(' ', BloxMap.ShapeLib)
        );

    [Theory]
    [InlineData(3)]
    [InlineData(5)]
    [InlineData(8)]
    public void Removing_the_blocks_missing_in_the_goal_solves_the_puzzle_in_any_order(int size)
    {
        var random = Seeds.Random($"blocks {size}");
        for (var i = 0; i < 3000; i++)
        {
            var (play, goal) = BloxMap.Draw(size, random);
            // A puzzle must not start out solved.
            Assert.False(play.LooksLike(goal));
            foreach (var block in random.RandomizeList(play.Blocks.Except(goal.Blocks)))
            {
                play.Remove(block);
                // One call to Fall may not bring everything to rest, so it is repeated until null.
                // Removing the next block earlier would test a map that is still moving.
                while (play.Fall() != null) { }
            }
            Assert.Equal(goal.ToString(), play.ToString());
        }
    }

    /// <summary>A goal may count as lost only if no tap can lead to it.</summary>
    [Fact]
    public void A_goal_that_counts_as_lost_can_never_be_reached()
    {
        var (random, lost) = (Seeds.Random("lost"), 0);
        for (var i = 0; i < 300; i++)
        {
            var (play, goal) = BloxMap.Draw(5, random);
            // Every puzzle has to start winnable, which also justifies the initial true below.
            Assert.True(play.CanBecome(goal));
            var canBecome = true;
            foreach (var block in random.RandomizeList(play.Blocks))
            {
                if (play.LooksLike(goal))
                    break;
                play.Remove(block);
                while (play.Fall() != null) { }
                // Here canBecome still describes the map before this removal. If that map was
                // judged lost, the tap must not have reached the goal; updating the value any
                // earlier would make the check meaningless.
                Assert.True(canBecome || !play.LooksLike(goal));
                canBecome = play.CanBecome(goal);
            }
            lost += canBecome ? 0 : 1;
        }
        // Both outcomes must be common among the 300 games. Without lost ones the assertion in the
        // loop would prove nothing, and a count near 300 would mean that nearly all puzzles end up
        // lost.
        Assert.InRange(lost, 30, 290);
    }

    [Fact]
    public void The_hint_for_a_lost_question_is_shown_only_while_taps_count()
    {
        using var stage = new Stage(Host, "puzzleblox");
        var game = stage.Get<MG_puzzleBlox>();
        Host.StepFor(0.6);
        var wasAsked = false;
        while (game.PlayMap.Filled >= game.GoalMap.Filled)
        {
            // Taking the block with the smallest box keeps the filled count high for longer, which
            // leaves time for the goal to become unreachable before too few cells remain.
            stage.Tap(game.PlayBlocks.MinBy(block => block.Node.Box.Size.X * block.Node.Box.Size.Y)!.Node);
            Host.StepFor(0.3);
            if (!game.wayOut.Node.On)
                continue;
            // The hint stays while the player thinks.
            Host.StepFor(wasAsked ? 0 : 4);
            // The four-second wait happens until the hint has once survived it; from then on the
            // value stays true, because passes without the hint skip this line.
            wasAsked = game.wayOut.Node.On;
        }
        Assert.True(wasAsked);
        // The loop ended with fewer filled cells than the goal needs, so the question is already
        // decided and the hint must be gone.
        Assert.False(game.wayOut.Node.On);
    }

    [Fact]
    public void Too_few_blocks_are_a_mistake_and_blocks_fall_to_their_cells()
    {
        using var stage = new Stage(Host, "puzzleblox");
        var game = stage.Get<MG_puzzleBlox>();
        Host.StepFor(0.6);
        while (stage.Game.GamePlaying && game.PlayMap.Filled >= game.GoalMap.Filled)
        {
            // Removes a block that the goal needs, the opposite of what Tap does, to force the
            // mistake.
            stage.Tap(game.PlayBlocks.First(block => game.GoalMap.Blocks.Contains(block.shapeI)).Node);
            Host.StepFor(2);
            // The player is told when the goal can no longer be reached.
            Assert.Equal(!game.PlayMap.CanBecome(game.GoalMap), game.lostMark.On);
        }
        Assert.Equal(0, game.ScoreEarned);
        stage.WaitForTurn();
        Host.StepFor(0.6);
        var goal = game.GoalMap;
        // Plays the second question properly until the goal changes or the turn ends.
        while (game.GoalMap == goal && stage.Game.GamePlaying)
        {
            stage.Tap(Tap(game));
            // All blocks have fallen.
            Host.StepFor(1.9);
            // Once the turn is over, positions are no longer compared with the map.
            if (!stage.Game.GamePlaying)
                break;
            Assert.All(
                game.PlayBlocks,
                block =>
                {
                    var place = Blox.PlaceOf(game.playGrid, game.PlayMap, block.shapeI);
                    Assert.True(Vector2.Distance(block.Node.Position, place) < 1);
                }
            );
        }
        Assert.True(game.ScoreEarned > 0);
    }

    /// <summary>
    /// Size -5 becomes 3 and 100000 becomes 8.
    /// </summary>
    [Theory]
    [InlineData("{\"timer\": 1, \"questions\": 0, \"x\": -5}", 3)]
    [InlineData("{\"timer\": 1, \"questions\": 2, \"x\": 100000}", 8)]
    public void Invalid_options_are_limited_to_playable_ones(string options, int size)
    {
        using var stage = new Stage(Host, "puzzleblox", options);
        Assert.Equal(size, stage.Get<MG_puzzleBlox>().PlayMap.Size);
        Assert.True(Host.StepUntil(() => stage.Finished.Count > 0, 12));
    }
}
