/*
 * Checks the game of finding the one tile whose colour differs. One part draws questions without a
 * board; the others tap the odd tile on a stage and look at the whole grid.
 */
namespace Games.Tests;

public sealed class ColorImposterTests : TestApp
{
    [CarefulPlayer("colorimposter", 0.8, 3)]
    private static Node Tap(IMiniGameController game) => ((MG_ColorImposter)game).CorrectButton;

    [SeededPuzzle("colorimposter", "#E06057 #FF6D63 10", "e19edfdebd06f83f")]
    private static IEnumerable<string> Puzzle(ISeededRandom random, ISeededRandom _)
    {
        // The odd colour is the common one times 0.88: in the expected text, red FF (255) becomes
        // E0 (224).
        var questions = new ColorImposterQuestions([Look.Coral, Look.Gold, Look.Sky], 28, 0.88f, random);
        return Enumerable.Range(0, 5).Select(_ => questions.Next()).Select(q => $"{q.Odd.ToHex()} {q.Others.ToHex()} {q.Place}");
    }

    /// <summary>With any options, one tile can be told from the others.</summary>
    [Theory]
    [InlineData("""{"x": 0, "y": 0, "z": 0}""", 1)]
    [InlineData("""{"x": -3, "y": 4, "z": 100}""", 4)]
    [InlineData("""{"x": 9999, "y": 9999, "z": 5000}""", 84)]
    public void Invalid_options_give_a_board_that_can_be_solved(string config, int tiles)
    {
        using var stage = new Stage(Host, "colorimposter", config);
        var game = stage.Get<MG_ColorImposter>();
        // The sizes of the groups of equal colours show whether one tile stands out: four tiles
        // must give 1 and 3. A single tile has nothing to differ from.
        var colors = game.answerButtons.Select(tile => tile.Button.Color).GroupBy(color => color).Select(group => group.Count());
        Assert.Equal(tiles == 1 ? [1] : [1, tiles - 1], colors.Order());
        Host.StepFor(0.6);
        stage.Tap(game.CorrectButton);
        stage.WaitForTurn();
        Assert.Equal(0, game.penaltyCount);
    }

    [Fact]
    public void After_a_right_answer_the_grid_is_complete_again()
    {
        using var stage = new Stage(Host, "colorimposter");
        var game = stage.Get<MG_ColorImposter>();
        Host.StepFor(1);
        // ToList stores the places now. A lazy query would be read only after the answer and would
        // compare the grid with itself.
        var places = game.answerButtons.Select(tile => tile.Node.WorldPosition).ToList();
        stage.Tap(game.CorrectButton);
        stage.WaitForTurn();
        Host.StepFor(1);
        Assert.Equal(places, game.answerButtons.Select(tile => tile.Node.WorldPosition));
        Assert.All(game.answerButtons, tile => Assert.Equal(1, tile.Group.Alpha));
    }
}
