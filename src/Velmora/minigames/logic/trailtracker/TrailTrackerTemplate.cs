/*
 * Builds the board of the trail game and offers its settings. BuildController makes the island,
 * the layers of the grid, the row for the cards and the marks, and stores them in the fields of
 * MG_trailTracker2. Dot and card are only templates here: they stay switched off, and the game
 * clones them in MG_initGame once the size of the grid is known. The panel builder writes the
 * choices for target, dot colours and background into the modded config.
 */
namespace Velmora;

public sealed class TrailTrackerTemplate : MinigameAssetLocation
{
    /// <summary>Corner radius that makes dots of any size round.</summary>
    private const float Round = 400;

    public override string key => "trailtracker";

    public override ModPanelBuilder modPanelBuilder => new ModPanelBuilder_TrailTracker();

    public override Node BuildController()
    {
        var board = GameBoard.New(key);
        var game = board.Add<MG_trailTracker2>();
        board.EndPreview(1124);
        // The waves are larger than the island and come first, so they stick out around it. Of the
        // two island layers, the darker one lies 12 lower and forms its edge.
        game.surf = Shore(1, 225, 748, 944, Rgba.White.WithAlpha(0.3f));
        Shore(Look.Margin, 252, Look.Content, 908, "#C9705F");
        Shore(Look.Margin, 240, Look.Content, 908, "#F9BE8A");
        game.playGrid = board.Put("Dots", 57, 266, 636, 836);
        // Streets and trail are added before the game clones any dots into the grid, which keeps
        // the lines beneath them.
        game.streets = game.playGrid.Fill("Streets");
        game.trail = game.playGrid.Fill("Trail").Add<LineStrip>();
        (game.trail.Width, game.trail.Color) = (14, Look.Gold);
        game._gridCellTemplate = new Node("Dot", board) { On = false };
        // Replaced for each clone in AddDot, which fits the dot to its cell.
        game._gridCellTemplate.Box.Size = new(100, 108);
        var dot = RaisedButton.On(game._gridCellTemplate, ButtonKind.Light, "", TextStyle.Button, null, 8, Round);
        dot.Face.Fill("Sanddollar", 4).Picture("trailtracker/sanddollar");

        var moves = board.Put("Moves", Look.Margin, 1304, Look.Content, 212);
        moves.AddBox(new BoxStyle { Fill = "#96386A", Corner = 48 }).Hits = false;
        game.owl = Spectator.On(board, "owl", 285, 1304);
        game.chest = TreasureChest.On(board, 460, 1304, 180);
        game._movesGridSizer = MG_GridSizer.On(moves.Put("Row", 14, 16, 672, 176), ratio: 0, spacing: 0.07f);
        game._moveTemplate = new Node("Move", board) { On = false };
        game._moveTemplate.AddBox(MG_trailTracker2.Card).Hits = false;
        var arrow = game._moveTemplate.Fill("Arrow", 3);
        arrow.Add<FitAspect>();
        Draw(arrow, Look.Ink);

        game._startPointIndicator = new Node("Start", board) { On = false };
        // The mark is dark, because all selectable colours of the dots are bright.
        Draw(game._startPointIndicator, Look.Ink);
        // Gets no picture here, because the game loads the target of each question into it.
        game._endPointIndicator = new Node("End", board) { On = false };
        game._guide = new Node("Guide", board) { On = false };
        Draw(game._guide, Look.Ink);
        return board;

        Node Shore(float x, float y, float width, float height, Rgba color)
        {
            var shore = board.Sprite("trailtracker/island", x, y, width, height);
            shore.Color = color;
            return shore.Node;
        }
    }

    private static void Draw(Node node, Rgba color)
    {
        var arrow = node.Add<SpritePicture>();
        (arrow.Key, arrow.Color, arrow.Hits) = ("trailtracker/move", color, false);
    }
}

public sealed class ModPanelBuilder_TrailTracker : ModPanelBuilder<MG_trailTracker2.TrailTracker2Config, MG_trailTracker2.IModData>
{
    public override Task BuildTabs(ModPanelTabBuilder tabs) =>
        Task.WhenAll(
            BuildThemeTab(
                tabs,
                "Target",
                0,
                StockCollection.Themes,
                1,
                targets => _moddedConfig.targetInfo = targets,
                present: _moddedConfig.targetInfo
            ),
            BuildDotColorTab(tabs),
            BuildGroundTabs(tabs, "Back Color", 2, () => _moddedConfig)
        );

    private async Task BuildDotColorTab(ModPanelTabBuilder tabs)
    {
        var palettes = await tabs.AddTab<ColorPaletteList>("Dot Color", 1, ModWidgetKeys.COLOR_PALETTE_LIST);
        // The stock colours come first in the list, ahead of the named palettes. Only the first
        // three colours of a choice are kept: start and end, trail, other dots. If the tab yields
        // no list, nothing is set up.
        palettes?.Init(
            StockPalettes.Keys.Prepend(StockPalettes.EntryOf(_stockConfig.dotsColor)),
            Change<ColorPalette>(palette => _moddedConfig.dotsColor = palette.colors[..3])
        );
        palettes?.ShowPresent(StockPalettes.EntryOf(_moddedConfig.dotsColor));
    }
}
