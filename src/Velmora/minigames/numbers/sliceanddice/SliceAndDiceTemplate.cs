/*
 * Lays out the tray, the dice grid, the fox, the ten answers and the note with the calculation for
 * MG_SliceAndDice. The dice themselves are not created here; the game adds them to the grid when
 * it starts and when a question needs more.
 */
namespace Velmora;

public sealed class SliceAndDiceTemplate : MinigameAssetLocation
{
    private static readonly BoxStyle Tray = new()
    {
        Fill = "#3B2F8C",
        FillTo = "#483AA2",
        Corner = 56,
    };

    public override string key => "sliceanddice";

    public override ModPanelBuilder modPanelBuilder => new ModPanelBuilder_SliceAndDice();

    public override Node BuildController()
    {
        var board = GameBoard.New(key);
        var game = board.Add<MG_SliceAndDice>();
        var tray = board.Put("Tray", 25, 350, 700, 616);
        tray.AddBox(Tray).Hits = false;
        tray.Add<PreviewEnd>();
        var dice = board.Put("Dice", 40, 364, 670, 588);
        // The pivot is at the top, so that the dice shrink upwards.
        (dice.Box.Pivot, dice.Box.Place) = (new(0.5f, 1), new(375, -364));
        game._diceGrid = MG_GridSizer.On(dice, ratio: 0, spacing: 0.02f);
        game._diceGrid.Grid.CentreLastRow = true;
        game.fox = Spectator.On(board, "fox", 375, 350, 126);
        game.Answers = board.AddAnswers(25, 1010, 700, GameBoard.Bottom - 1010, SliceAndDiceQuestions.Answers, 5, corner: 36);
        // After an answer the game scales the dice to 0.84 from their top edge, so the grid ends
        // at about 364 + 0.84 × 588 = 858, just above this position.
        game._sum = board.AddNote("", 870);
        game._sum.On = false;
        return board;
    }
}

public sealed class ModPanelBuilder_SliceAndDice : BackgroundModPanelBuilder<MG_SliceAndDice.SliceAndDiceConfig, MG_SliceAndDice.IModData>;
