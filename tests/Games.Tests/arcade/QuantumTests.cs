/*
 * Checks the quantum game at two levels: HopField on its own, stepped through many seeds, and the
 * whole game, driven by swipes on a Stage. The simulated players read the way to go from the angle
 * of the arrow on the screen, as a person would. The tests about mistakes and odd options take it
 * from CorrectDir instead, so they do not depend on the arrows.
 */
using System.Numerics;

namespace Games.Tests;

[BuildsOnAnswers("quantum")]
public sealed class QuantumTests : TestApp
{
    private const string Key = "quantum";

    [CarefulPlayer(Key, 0.7, 1.5)]
    private static Action Play(AppHost host, IMiniGameController game) =>
        () => host.Drag(Vector2.Zero, 160 * BlueArrow((MG_quantum)game).Direction());

    [SeededPuzzle(Key, "0 32012 3 ..###....##.##.###.#..#.##....###.#..#.##..#.#.##.###..#..##.....##.####.#...##..", "72c6593712d37a58")]
    private static IEnumerable<string> Field(ISeededRandom random, ISeededRandom _)
    {
        var field = new HopField(12, random);
        for (var i = 0; i < 12; i++)
        {
            // The field was given the same random source, so an extra draw or another order of
            // calls in this loop can change the lines that follow and no longer match the recorded
            // ones.
            var (turns, right) = HopField.Question(random);
            var safe = string.Concat(field.Layout().Select(tile => tile ? '#' : '.'));
            // The first recorded line starts with "0 32012 3": the direction is 0, the turns are
            // 3, 2, 0, 1 and 2, and the answer is 3. The layout follows, with # for a safe tile.
            yield return $"{field.CorrectDirection} {string.Join("", turns)} {right} {safe}";
            field.Go();
        }
    }

    /// <summary>The hero stands on a safe tile in every direction, and will do so after the next step.</summary>
    [Fact]
    public void The_path_is_always_safe_and_visible_tiles_do_not_change()
    {
        for (var seed = 0; seed < 2000; seed++)
        {
            var field = new HopField(15, Seeds.Random($"{seed}"));
            for (var step = 0; step < 15; step++)
            {
                var before = field.Layout();
                var direction = field.CorrectDirection;
                const int hero = HopField.HeroRow * HopField.Columns + HopField.HeroColumn;
                // The layout is stored row by row, so adding Columns goes one row ahead and adding
                // the direction shifts the column.
                Assert.True(before[hero] && before[hero + HopField.Columns + direction]);
                var (rows, columns) = field.End;
                // End is counted from the hero, so it can be looked up only while it lies inside
                // the layout.
                if (HopField.HeroRow + rows < HopField.Rows && Math.Abs(columns) <= HopField.HeroColumn)
                    Assert.True(before[hero + rows * HopField.Columns + columns], "The path does not end on a safe tile");
                field.Go();
                var after = field.Layout();
                // The visible tiles only move.
                for (var row = 0; row < HopField.Rows - 1; row++)
                {
                    // A step moves the hero one row ahead and direction columns aside. With
                    // direction 1, column 1 afterwards was column 2 of the next row before. The
                    // outer columns are left out because a sideways step may bring them in from
                    // outside the old layout.
                    var above = before.AsSpan((row + 1) * HopField.Columns + 1 + direction, HopField.Columns - 2);
                    Assert.Equal(above, after.AsSpan(row * HopField.Columns + 1, HopField.Columns - 2));
                }
            }
            // A field made for 15 steps must have its end under the hero after 15 steps.
            Assert.Equal((0, 0), field.End);
        }
    }

    /// <summary>Compares a careful player, a blind one and one who never swipes.</summary>
    [Fact]
    public void A_careful_player_earns_more()
    {
        var chance = new Random(3);
        var careful = Play(0.9, right => right);
        // Down is never the way of the arrow, so a blind swipe is right about one time in four at
        // best. The short pause gives this player more tries than the careful one.
        var blind = Play(0.15, _ => new[] { SwipeWay.Left, SwipeWay.Right, SwipeWay.Up, SwipeWay.Down }[chance.Next(4)]);
        Assert.Equal(careful.achieved.Of, careful.achieved.Right);
        Assert.True(careful.userScore > 2 * blind.userScore, $"careful {careful.userScore}, blind {blind.userScore}");
        Assert.Equal(0, Play(1, _ => SwipeWay.None).userScore);
    }

    private GameRound Play(double pause, Func<SwipeWay, SwipeWay> answer)
    {
        using var stage = new Stage(Host, Key);
        while (stage.Finished.Count == 0)
        {
            Host.StepFor(pause);
            // None means no swipe. The round must then end by itself, as the loop waits for a
            // finished round.
            if (stage.Game.GamePlaying && answer(BlueArrow(stage.Get<MG_quantum>())) is not SwipeWay.None and var direction)
                Swipe(direction);
        }
        return stage.Finished[0];
    }

    /// <summary>Direction of the blue arrow on the screen. Its picture points to the right.</summary>
    private static SwipeWay BlueArrow(MG_quantum game)
    {
        var angle = game.Arrows.Single(arrow => arrow.Color == game.pathArrowColor).Node.WorldAngle;
        // Single throws unless exactly one way matches within 1, so an arrow at any other angle
        // fails the test instead of being guessed.
        return new[] { SwipeWay.Left, SwipeWay.Right, SwipeWay.Up }.Single(way => MathF.Abs(way.Angle() - angle) < 1);
    }

    private void Swipe(SwipeWay way) => Host.Drag(Vector2.Zero, 160 * way.Direction());

    [Fact]
    public void After_a_mistake_the_same_step_is_asked_again()
    {
        using var stage = new Stage(Host, Key);
        var game = stage.Get<MG_quantum>();
        var asked = game.CorrectDir;
        // The arrow never points down, so this is a mistake whatever was asked.
        Swipe(SwipeWay.Down);
        Host.StepFor(0.3);
        Assert.True(game.solution.Node.On);
        stage.WaitForTurn();
        Assert.Equal(asked, game.CorrectDir);
        Assert.Equal(0, game.ScoreEarned);

        // A quick player swipes before the field stops moving.
        for (var i = 0; i < 4; i++)
        {
            Swipe(game.CorrectDir);
            stage.WaitForTurn();
        }
        Host.StepFor(1);
        Assert.Equal(Vector2.Zero, game._grid.Node.Position);
        Assert.True(game.Cells[HopField.HeroRow * HopField.Columns + HopField.HeroColumn].Safe);
        // The hops must leave the hero exactly at rest, or small remainders would add up from step
        // to step.
        Assert.Equal((Vector2.Zero, Vector2.One, 0f), (game._heroTF.Position, game._heroTF.Scale, game._heroTF.Angle));
    }

    [Theory]
    [InlineData("""{"timer": 0, "questions": -5, "heroAsset": null, "safeAsset": {"key": "no such thing"}}""")]
    [InlineData("""{"questions": 1000000, "dangerAsset": {"key": "SH_10"}, "backgroundAsset": null}""")]
    public void Hostile_options_can_be_played(string config)
    {
        using var stage = new Stage(Host, Key, config);
        Swipe(stage.Get<MG_quantum>().CorrectDir);
        Host.StepFor(0.5);
        // One correct swipe has to earn points even with a timer of 0, a negative or huge number
        // of questions, or assets that are null or unknown.
        Assert.True(stage.Game.ScoreEarned > 0);
    }
}
