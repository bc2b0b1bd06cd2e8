/*
 * Checks the tile swipe game, where swipes have to turn a start pattern into a goal pattern.
 * TilePattern.Draw is tested against the solver's list of patterns, and whole rounds are played
 * with TileSwipePlayer, which names a cell and the way to swipe it. Swipe and Play both turn that
 * answer into a drag of 90 units from the centre of the tile.
 */
namespace Games.Tests;

public sealed class TileSwipeTests : TestApp
{
    [CarefulPlayer("tileswipe", 1.5, 3.5)]
    private static Action Swipe(AppHost host, IMiniGameController playing)
    {
        var game = (MG_tileSwipe)playing;
        // The solver is asked inside the action, so the swipe fits the tiles as they are when it
        // runs, not when it was created.
        return () =>
        {
            var (cell, way) = TileSwipePlayer.Next(game);
            var from = game.PlayerTiles[cell].Node.WorldPosition;
            host.Drag(from, from + 90 * way.Direction());
        };
    }

    /// <summary>
    /// Draw returns the goal first, but the text shows the start first. The five lines use 2 to 6
    /// colours.
    /// </summary>
    [SeededPuzzle("tileswipe", "000001111 > 001101010", "220a9a73ccab93e1")]
    private static IEnumerable<string> Puzzle(ISeededRandom random, ISeededRandom _) =>
        Enumerable
            .Range(0, 5)
            .Select(i =>
            {
                var (goal, start) = TilePattern.Draw(2 + i, random);
                return $"{string.Concat(start)} > {string.Concat(goal)}";
            });

    [Theory]
    [InlineData(1)]
    [InlineData(2)]
    [InlineData(3)]
    [InlineData(5)]
    [InlineData(8)]
    public void Every_start_can_be_solved_by_swipes(int colors)
    {
        var random = Seeds.Random($"tiles {colors}");
        // More colours allow far more arrangements of the nine cells. Two colours split 5 to 4
        // have only 126, so the small cases can afford 200 rounds and the large ones do 10.
        for (var i = 0; i < (colors > 3 ? 10 : 200); i++)
        {
            var (goal, start) = TilePattern.Draw(colors, random);
            Assert.Equal(TilePattern.Cells, goal.Count);
            Assert.Contains(string.Concat(start), TileSwipePlayer.Distances(string.Concat(goal)));
        }
    }

    /// <summary>Plays carefully, at random and not at all.</summary>
    [Fact]
    public void Careful_players_score_more_than_random_taps()
    {
        var chance = new Random(5);
        var careful = Play(2.5, TileSwipePlayer.Next);
        // The random player swipes more than ten times as often as the careful one, yet must score
        // clearly less: with 1000 points for it, the careful one needs over 1600. The fixed seed
        // makes the run repeatable.
        var blind = Play(0.2, _ => TileSwipePlayer.Swipes[chance.Next(12)]);
        Assert.Equal(careful.achieved.Of, careful.achieved.Right);
        Assert.True(careful.userScore > 1.6 * blind.userScore, $"careful {careful.userScore}, blind {blind.userScore}");
        Assert.Equal(0, Play(5, null).userScore);
    }

    /// <summary>
    /// Plays one round to its end, with a swipe after each pause. Without a player it only lets the
    /// time run out.
    /// </summary>
    private GameRound Play(double pause, Func<MG_tileSwipe, (int Cell, SwipeWay Way)>? next)
    {
        using var stage = new Stage(Host, "tileswipe");
        var game = stage.Get<MG_tileSwipe>();
        while (stage.Finished.Count == 0)
        {
            Host.StepFor(pause);
            // The step above can end the round or fall between two questions, so the state is
            // checked again before a swipe.
            if (next == null || stage.Finished.Count > 0 || !stage.Game.GamePlaying)
                continue;
            var (cell, way) = next(game);
            var from = game.PlayerTiles[cell].Node.WorldPosition;
            Host.Drag(from, from + 90 * way.Direction());
        }
        return stage.Finished[0];
    }

    [Theory]
    [InlineData("{\"timer\": 0, \"questions\": 0, \"x\": -5}")]
    [InlineData("{\"timer\": 1, \"questions\": 2, \"x\": 100000}")]
    public void Invalid_options_are_limited_to_playable_ones(string options)
    {
        using var stage = new Stage(Host, "tileswipe", options);
        Assert.True(Host.StepUntil(() => stage.Finished.Count > 0, 12));
    }
}
