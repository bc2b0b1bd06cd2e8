using Material.Icons;

namespace Velmora;

public sealed class Puzzle3x3Template : MinigameAssetLocation
{
    private const float RowTop = 262, RowStep = 186;
    private const float TileTop = 842, TileWidth = 220, TileHeight = 210, ColumnStep = 240, TileStep = 232;

    private static readonly BoxStyle Empty = new() { Fill = Look.Ink.WithAlpha(0.16f), Corner = 40 };

    public override string key => "puzzle3x3";

    public override ModPanelBuilder modPanelBuilder => new ModPanelBuilder_puzzle3x3();

    public override Node BuildController()
    {
        var board = GameBoard.New(key, out var background);
        var game = board.Add<MG_puzzle3x3>();
        game._bgGradient = background;
        game.rows = Enumerable
            .Range(0, EquationGridPuzzle.Equations)
            .Select(i => EquationRow.New(board, i, RowTop + i * RowStep))
            .ToArray();
        game.selectionSlots = Enumerable
            .Range(0, EquationGridPuzzle.Numbers)
            .Select(i =>
            {
                var slot = board.Put($"Slot {i}", 25 + i % 3 * ColumnStep, TileTop + i / 3 * TileStep, TileWidth, TileHeight);
                slot.Dress(Empty).Hits = false;
                return slot;
            })
            .ToArray();
        game.tileParent = board.Fill("Tiles");
        game.intro = board.Put("Intro", 225, 620, 300, 300);
        game.intro.Dress(Styles.Paper).Hits = false;
        game.intro.Sign(MaterialIconKind.PlusThick, Look.Ink, 50, 42, 200);
        game.intro.On = false;
        game.particlesBurst = board.AddBurst();
        game.answerCelebrationWG = AnswerCelebrationWG.New(board);
        game.answerCelebrationWG.Node.Box.Place = new(0, Look.Height / 2 - TileTop - TileStep - TileHeight / 2);
        return board;
    }
}

public sealed class ModPanelBuilder_puzzle3x3 : BackgroundModPanelBuilder<MG_puzzle3x3.VelmoraConfig, MG_puzzle3x3.IModData>;
