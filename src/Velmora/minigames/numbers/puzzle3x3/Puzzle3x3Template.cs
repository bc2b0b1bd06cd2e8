/*
 * Builds the board of the number puzzle: equations at the top, a tray with nine slots below, and
 * an owl with a speech bubble between them. BuildController creates the nodes and hands them to
 * MG_puzzle3x3 through its fields, which the controller uses without checks for null. The places
 * are fixed numbers, so a change to one constant may need changes to others.
 */
namespace Velmora;

public sealed class Puzzle3x3Template : MinigameAssetLocation
{
    private const float RowTop = 172,
        RowStep = 180,
        TrayTop = 798;
    private const float TileLeft = 28,
        TileTop = 838,
        TileWidth = 222,
        TileHeight = 210,
        ColumnStep = 236,
        TileStep = 229;

    private static readonly BoxStyle Empty = new() { Fill = Look.Ink.WithAlpha(0.35f), Corner = 40 };

    private static readonly BoxStyle Tray = new()
    {
        Fill = "#0A4470",
        FillTo = "#08355C",
        Corner = 56,
        TopOnly = true,
        TopLight = 4,
        TopLightAlpha = 0.2f,
        Shadow = Styles.CardShadow with { Y = -6 },
    };

    public override string key => "puzzle3x3";

    public override ModPanelBuilder modPanelBuilder => new ModPanelBuilder_puzzle3x3();

    public override Node BuildController()
    {
        var board = GameBoard.New(key);
        var game = board.Add<MG_puzzle3x3>();
        game.rows = Enumerable
            .Range(0, EquationGridPuzzle.Equations)
            .Select(i => EquationRow.New(board, i, RowTop + i * RowStep))
            .ToArray();
        game.speech = Speech(board);
        game.pointsPlace = board.Put("Points", 618, 64, 0, 0);
        game.bonusPlace = board.Put("Bonus", Look.Width / 2, 930, 0, 0);
        var tray = board.Put("Tray", 0, TrayTop, Look.Width, Look.Height - TrayTop + 30);
        tray.AddBox(Tray).Hits = false;
        Awning.Over(tray, AwningSize.Wide, Look.Coral);
        board.EndPreview(TileTop + TileHeight - 20);
        // The owl sits below the last equals sign.
        game.owl = Spectator.On(board, "owl", 510, TrayTop);
        game.selectionSlots = Enumerable
            .Range(0, EquationGridPuzzle.Numbers)
            .Select(i =>
            {
                // Slot 5 is in column 2 and row 1, so it lies at 28 + 2 × 236 = 500 and 838 + 229
                // = 1067.
                var slot = board.Put($"Slot {i}", TileLeft + i % 3 * ColumnStep, TileTop + i / 3 * TileStep, TileWidth, TileHeight);
                slot.AddBox(Empty).Hits = false;
                return slot;
            })
            .ToArray();
        // Fills the board, so tiles can take over the places of the slots without conversion.
        game.tileParent = board.Fill("Tiles");
        game.intro = board.Put("Intro", 225, 620, 300, 300);
        game.intro.AddBox(Styles.Paper).Hits = false;
        game.intro.Sprite("", 50, 43, 200, 200).Color = Look.Ink;
        game.intro.On = false;
        game.particlesBurst = board.AddBurst();
        game.answerCelebrationWG = AnswerCelebrationWG.New(board);
        // 838 + 229 + 105 = 1172 is the middle of the second row of tiles. The subtraction turns
        // this distance from the top into one from the middle of the board.
        game.answerCelebrationWG.Node.Box.Place = new(0, Look.Height / 2 - TileTop - TileStep - TileHeight / 2);
        return board;
    }

    /// <summary>Adds a speech bubble that points to the owl.</summary>
    private static Label Speech(Node board)
    {
        var bubble = board.Put("Speech", 24, 706, 396, 78);
        bubble.Add<Decoration>();
        var tip = bubble.Put("Tip", 378, 24, 30, 30);
        // The square spans 378 to 408 on a bubble 396 wide, so once turned it shows a corner past
        // the right edge.
        tip.Angle = 45;
        foreach (var (part, corner) in new[] { (tip, 6), (bubble.Fill("Paper"), 24) })
            part.AddBox(new BoxStyle { Fill = Look.Cream, Corner = corner }).Hits = false;
        // MG_puzzle3x3.Say finds the bubble as the parent of this label's node.
        return bubble.Fill("Text", 12).Write("", TextStyle.Head.At(35), Align.Middle).Tone(Look.Ink).Shrink(24);
    }
}

public sealed class ModPanelBuilder_puzzle3x3 : BackgroundModPanelBuilder<MG_puzzle3x3.VelmoraConfig, MG_puzzle3x3.IModData>;
