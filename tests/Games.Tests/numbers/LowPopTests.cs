namespace Games.Tests;

public sealed class LowPopTests : TestApp
{
    [SeededPuzzle("lowpop", "Cell { Number = -9, Column = 3, Row = 1, Color = 3 }, Cell { Number = -7, Column = 3, Row = 0, Color = 3 }, Cell { Number = -4, Column = 3, Row = 3, Color = 2 }, Cell { Number = -3, Column = 2, Row = 1, Color = 4 }, Cell { Number = -2, Column = 0, Row = 0, Color = 1 }, Cell { Number = 2, Column = 1, Row = 2, Color = 1 }, Cell { Number = 3, Column = 0, Row = 1, Color = 1 }, Cell { Number = 4, Column = 0, Row = 2, Color = 0 }, Cell { Number = 6, Column = 0, Row = 3, Color = 0 }, Cell { Number = 8, Column = 3, Row = 2, Color = 4 }", "523f743153d8b4e0")]
    private static IEnumerable<string> Puzzle(ISeededRandom random, ISeededRandom forms)
    {
        for (var i = 0; i < 6; i++)
        {
            var cells = MG_LowPop.Grid(new() { x = 10, z = 10 }, random);
            yield return string.Join(", ", cells.Select(cell => $"{cell.Number} at {cell.Column}/{cell.Row} in {cell.Color}"));
        }
    }

    [Theory, InlineData(10, 10), InlineData(1, 16), InlineData(int.MaxValue, 99), InlineData(0, 0)]
    public void Different_numbers_stand_on_different_places(int range, int count)
    {
        var config = new MG_LowPop.LowPopConfig { x = range, z = count };
        config.Clamp();
        for (var seed = 0; seed < 100; seed++)
        {
            var cells = MG_LowPop.Grid(config, Seeds.Random($"{seed}"));
            Assert.Equal(config.z, cells.Length);
            Assert.Equal(cells.Select(cell => cell.Number).Distinct().Order(), cells.Select(cell => cell.Number));
            Assert.Equal(cells.Length, cells.Select(cell => (cell.Column, cell.Row)).Distinct().Count());
        }
    }

    [Fact]
    public void Popped_from_the_lowest_up_and_over_after_one_mistake()
    {
        using var stage = new Stage(Host, "lowpop", """{"timer":10,"questions":2,"x":5,"z":4}""");
        var game = stage.Get<MG_LowPop>();
        Host.StepFor(0.4);
        foreach (var balloon in game.Cells.ToList())
        {
            stage.Tap(balloon.Node);
            Host.StepFor(0.05);
        }
        stage.WaitForTurn();
        Assert.True(game.ScoreEarned > 800);

        Host.StepFor(0.4);
        stage.Tap(game.Cells[0].Node);
        stage.Tap(game.Cells[2].Node);
        stage.WaitForTurn();
        Assert.Equal(1, game.penaltyCount);
        Assert.Single(stage.Finished);
    }
}
