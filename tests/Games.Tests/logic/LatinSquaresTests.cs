/*
 * Checks the latinsquares number grid on two levels: boards built directly from a seeded random
 * source, and a running game driven through a stage. Tap chooses one right move from the game's
 * present state, and the drag test reuses it to finish a game. Carry drags and then steps the
 * host, so the outcome can be asserted straight afterwards.
 */
namespace Games.Tests;

public sealed class LatinSquaresTests : TestApp
{
    [CarefulPlayer("latinsquares", 0.7, 2)]
    private static Node Tap(IMiniGameController playing)
    {
        // Filling a blank takes two calls: the first returns the button of its number, the next
        // returns the cell, because Selected now equals its intTag. Buttons are in number order,
        // so number 3 is at index 2.
        var game = (MG_latinSquares)playing;
        var blanks = game.Cells.Where(cell => !cell.isVisible).ToList();
        if (blanks.Count == 0)
            return game.Cells[0].Node;
        return (blanks.Find(cell => cell.intTag == game.Selected) ?? game.UserButtons[blanks[0].intTag - 1]).Node;
    }

    [SeededPuzzle("latinsquares", "11 20? 30? 21 32 10? 31 12 22?", "29dcb618061d7775")]
    private static IEnumerable<string> Puzzle(ISeededRandom random, ISeededRandom _) =>
        new[] { 3, 4, 3 }.Select(size =>
        {
            // All three grids draw from the same random source, so changing the order 3, 4, 3
            // changes the text.
            var grid = new LGrid(size, random);
            grid.hideNumbers(4, random);
            return string.Join(" ", grid.cellList.Select(cell => $"{cell.number}{cell.color}{(cell._value == LGrid.Blank ? "?" : "")}"));
        });

    [Theory]
    [InlineData(3)]
    [InlineData(4)]
    public void No_number_appears_twice_and_some_are_missing(int size)
    {
        var random = Seeds.Random($"{size}");
        for (var i = 0; i < 2000; i++)
        {
            var grid = new LGrid(size, random);
            grid.hideNumbers(4, random);
            Assert.InRange(grid.cellList.Count(cell => cell._value == LGrid.Blank), 1, 4);
            // Cells lie row by row: with size 3, index 5 is column 2 of row 1. Colours are grouped
            // as a third kind of line, so each number must also occur once per colour.
            var cells = grid.cellList.Index().ToList();
            var (columns, rows) = (cells.GroupBy(cell => cell.Index % size), cells.GroupBy(cell => cell.Index / size));
            foreach (var group in new[] { columns, rows, cells.GroupBy(cell => cell.Item.color) })
                Assert.All(group, line => Assert.Equal(Enumerable.Range(1, size), line.Select(cell => cell.Item.number).Order()));
        }
    }

    [Fact]
    public void Numbers_can_be_dragged_or_tapped_into_their_right_cell_only()
    {
        using var stage = new Stage(Host, "latinsquares");
        var game = stage.Get<MG_latinSquares>();
        Host.StepFor(0.6);
        var blank = game.Cells.First(cell => !cell.isVisible);
        // Gives a wrong button on a board of three numbers: 1 leads to index 1, which is number 2,
        // and 3 leads to index 0, which is number 1.
        Carry(game.UserButtons[blank.intTag % 3].Node, blank.Node);
        Assert.False(blank.isVisible);
        Assert.Equal(0, game.penaltyCount);
        Carry(game.UserButtons[blank.intTag - 1].Node, blank.Node);
        Assert.True(blank.isVisible);
        while (game.GamePlaying)
        {
            stage.Tap(Tap(game));
            Host.StepFor(0.4);
        }
        Assert.InRange(game.ScoreEarned, 800, 1000);
    }

    private void Carry(Node thing, Node to)
    {
        Host.Drag(thing.WorldPosition, to.WorldPosition);
        Host.StepFor(0.6);
    }

    /// <summary>
    /// A grid size of 0 ends up as 3 by 3 and 4000 as 4 by 4; unknown or null items must not stop
    /// the game from finishing.
    /// </summary>
    [Theory]
    [InlineData("{\"timer\": 1, \"questions\": 0, \"gridSize\": 0, \"blankCellCount\": 0}", 9)]
    [InlineData("{\"timer\": 1, \"gridSize\": 4000, \"gridItems\": [{\"key\": \"Shape_Star\"}, {\"key\": \"gone\"}]}", 16)]
    [InlineData("{\"timer\": 1, \"gridItems\": [null, {\"key\": \"Shape_Star\"}]}", 9)]
    public void Invalid_options_are_limited_to_playable_ones(string options, int cells)
    {
        using var stage = new Stage(Host, "latinsquares", options);
        Assert.Equal(cells, stage.Get<MG_latinSquares>().Cells.Count);
        Assert.True(Host.StepUntil(() => stage.Finished.Count > 0, 10));
    }
}
