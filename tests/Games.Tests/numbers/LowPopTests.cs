/*
 * Checks the game in which numbered balloons are popped from the lowest to the highest. Grid is
 * tested alone for its numbers and cells, and stages are used for the size and position of the
 * balloons and for the popping itself. Several tests rely on Cells being in ascending order of
 * number, so that the first cell is the right start and the last one is a mistake.
 */
namespace Games.Tests;

public sealed class LowPopTests : TestApp
{
    /// <summary>
    /// The first balloon that can still be tapped has the lowest number left, because the cells are
    /// sorted.
    /// </summary>
    [CarefulPlayer("lowpop", 2, 3)]
    private static Node Tap(IMiniGameController game) => ((MG_LowPop)game).Cells.First(cell => cell.Button.Interactable).Node;

    [SeededPuzzle(
        "lowpop",
        "-9 at 3/1 in 3, -7 at 3/0 in 3, -4 at 3/3 in 2, -3 at 2/1 in 4, -2 at 0/0 in 1, 2 at 1/2 in 1, 3 at 0/1 in 1, 4 at 0/2 in 0, 6 at 0/3 in 0, 8 at 3/2 in 4",
        "b1f40b5957f576cc"
    )]
    private static IEnumerable<string> Puzzle(ISeededRandom random, ISeededRandom forms)
    {
        for (var i = 0; i < 6; i++)
        {
            var cells = MG_LowPop.Grid(new() { x = 10, z = 10 }, random);
            yield return string.Join(", ", cells.Select(cell => $"{cell.Number} at {cell.Column}/{cell.Row} in {cell.Color}"));
        }
    }

    [Theory, InlineData(10, 10), InlineData(1, 16), InlineData(int.MaxValue, 99), InlineData(0, 0)]
    public void Different_numbers_are_in_different_cells(int range, int count)
    {
        var config = new MG_LowPop.LowPopConfig { x = range, z = count };
        config.Clamp();
        for (var seed = 0; seed < 100; seed++)
        {
            var cells = MG_LowPop.Grid(config, Seeds.Random($"{seed}"));
            // Compared with the clamped value, because inputs such as 99 or 0 need not survive
            // Clamp.
            Assert.Equal(config.z, cells.Length);
            // One comparison finds both duplicates and a wrong order: 3, 3, 5 differs from 3, 5 in
            // length, and 5, 3 differs from it in order.
            Assert.Equal(cells.Select(cell => cell.Number).Distinct().Order(), cells.Select(cell => cell.Number));
            Assert.Equal(cells.Length, cells.Select(cell => (cell.Column, cell.Row)).Distinct().Count());
        }
    }

    /// <summary>A single balloon is large, and sixteen fit too.</summary>
    [Theory, InlineData(1, 240), InlineData(5, 162), InlineData(16, 162)]
    public void The_balloons_fill_the_sky_and_stay_inside(int count, float smallest)
    {
        for (var minute = 0; minute < 4; minute++)
        {
            // The clock is set before the stage is created, so each of the four stages starts at
            // another minute.
            Host.Clock.SetCalendar(new(2026, 3, 1, 12, minute, 0, TimeSpan.Zero));
            using var stage = new Stage(Host, "lowpop", $$"""{"timer":10,"questions":1,"x":10,"z":{{count}}}""");
            Host.StepFor(0.5);
            foreach (var balloon in stage.Get<MG_LowPop>().Cells)
            {
                var (middle, side) = (PointerSystem.ToScreen(balloon.Node.WorldPosition), balloon.Node.Box.Size.X);
                Assert.True(side >= smallest, $"{side}");
                // The middle has to keep half a side from each edge for the whole balloon to be
                // visible. With a side of 162 its height on the screen must be between 461 and
                // 1219.
                Assert.InRange(middle.X, side / 2, Look.Width - side / 2);
                Assert.InRange(middle.Y, 380 + side / 2, 1300 - side / 2);
            }
        }
    }

    /// <summary>The balloons swing most in the last question.</summary>
    [Fact]
    public void No_balloon_swings_out_of_reach()
    {
        using var stage = new Stage(Host, "lowpop");
        var game = stage.Get<MG_LowPop>();
        // Tapping the highest number first is a mistake that ends the question. The loop stops one
        // penalty short of the number of questions, so the last one is still open for the checks.
        while (game.penaltyCount < game.MG_numberOfQuestions - 1)
        {
            stage.Tap(game.Cells[^1].Node);
            stage.WaitForTurn();
            Host.StepFor(0.4);
        }
        // Samples the swing 40 times at steps of 0.1, since a single look could miss its widest
        // point.
        for (var time = 0; time < 40; time++)
        {
            Host.StepFor(0.1);
            foreach (var balloon in game.Cells)
            {
                var half = balloon.Node.Box.Size.X / 2;
                Assert.InRange(PointerSystem.ToScreen(balloon.Node.WorldPosition).X, half, Look.Width - half);
            }
        }
    }

    [Fact]
    public void Balloons_are_popped_in_order_and_a_mistake_ends_the_question()
    {
        using var stage = new Stage(Host, "lowpop", """{"timer":10,"questions":2,"x":5,"z":4}""");
        var game = stage.Get<MG_LowPop>();
        Host.StepFor(0.4);
        // The loop runs over a copy, so a change to Cells during the taps can't disturb it.
        foreach (var balloon in game.Cells.ToList())
        {
            stage.Tap(balloon.Node);
            Host.StepFor(0.05);
        }
        stage.WaitForTurn();
        Assert.True(game.ScoreEarned > 800);

        Host.StepFor(0.4);
        stage.Tap(game.Cells[0].Node);
        // Skips the second lowest number, so this tap is the mistake after a correct start.
        stage.Tap(game.Cells[2].Node);
        stage.WaitForTurn();
        Assert.Equal(1, game.penaltyCount);
        Assert.Single(stage.Finished);
    }
}
