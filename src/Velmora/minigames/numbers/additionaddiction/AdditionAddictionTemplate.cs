/*
 * Builds the board of the tile-sum game and fills the fields that MG_additionAddiction uses once
 * it runs. Tiles get only their colours here; the game sizes the grid in MG_awake and gives the
 * tiles values and callback in MG_initGame.
 */
namespace Velmora;

public sealed class AdditionAddictionTemplate : MinigameAssetLocation
{
    private static readonly Rgba[] Columns = [Look.Gold, Look.Sky, Look.Coral];

    private static readonly BoxStyle Ring = new()
    {
        Fill = "#0A5C86",
        FillTo = "#084870",
        Lip = 12,
        LipColor = "#D3BF9B",
        Corner = 118,
        Border = 14,
        BorderColor = Look.Cream,
        Shadow = Styles.CardShadow,
    };

    public override string key => "additionaddiction";

    public override ModPanelBuilder modPanelBuilder => new ModPanelBuilder_additionAddiction();

    public override Node BuildController()
    {
        var board = GameBoard.New(key);
        var game = board.Add<MG_additionAddiction>();
        game.particlesBurst = board.AddBurst();
        game.answerPointer = AnswerPointerWG.New(board);

        game._ring = board.Put("Target", 257, 260, 236, 244);
        game._ring.AddBox(Ring).Hits = false;
        var well = game._ring.Put("Well", 13, 13, 210, 206);
        well.Add<Mask>().Corner = 104;
        well.Add<Decoration>();
        game._level = well.Fill("Level").AddBox(MG_additionAddiction.Enough);
        game._level.Hits = false;
        // Starts empty. ShowLevel moves this top anchor to Sum / Target, so 6 of 12 fills half.
        game._level.Node.Box.AnchorMax = new(1, 0);
        // Shares its middle with the ring, -57 + 432 = 257 + 118 = 375, so the current number, at
        // offset 0, lands inside it.
        game._numberRoot = board.Put("Numbers", -57, 260, 864, 232);
        // Stays off as a pattern; the game clones it per target and switches on the clones in
        // view.
        var number = new Node("Number", game._numberRoot) { On = false };
        number.Box.Size = new(236, 200);
        game._numberTemplate = number.Write("", TextStyle.Board.At(138), Align.Middle);
        game._numberTemplate.Wrap = false;
        board.Sprite("shapes/brace", 25, 512, 700, 72);
        // Above the numbers, so that solved ones leave behind its head.
        game.fox = Spectator.On(board, "fox", 130, 546);

        game._gridSizer = MG_GridSizer.On(board.Put("Tiles", 25, 606, 700, GameBoard.Bottom - 606), ratio: 0, spacing: 0.06f);
        game._gridSizer.Node.Add<PreviewEnd>().Shrinks = true;
        // Order matters: index i becomes value i + 1, and taps look up the tile at value - 1.
        game._buttons = [.. Enumerable.Range(0, 9).Select(i => SumUpButton.New(game._gridSizer.Node, Columns[i % 3]))];
        return board;
    }
}

public sealed class ModPanelBuilder_additionAddiction
    : BackgroundModPanelBuilder<MG_additionAddiction.additionAddictionConfig, MG_additionAddiction.IModData>;
