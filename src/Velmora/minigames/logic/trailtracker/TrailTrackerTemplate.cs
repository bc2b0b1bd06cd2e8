namespace Velmora;

public sealed class TrailTrackerTemplate : MinigameAssetLocation
{
    /// <summary>So much that dots of any size are round.</summary>
    private const float Round = 400;

    private const float Landmark = 76,
        Paleness = 0.6f;

    private static readonly BoxStyle Island = new()
    {
        Fill = "#A5376B",
        Corner = 64,
        Lip = 16,
        LipColor = "#701D50",
        TopLight = 4,
        TopLightAlpha = 0.3f,
        Shadow = Styles.CardShadow,
    };

    public override string key => "trailtracker";

    public override ModPanelBuilder modPanelBuilder => new ModPanelBuilder_TrailTracker();

    public override Node BuildController()
    {
        var board = GameBoard.New(key, out var background);
        var game = board.Add<MG_trailTracker2>();
        game._background = background;
        board.Put("Island", 4, 250, 742, 942).Dress(Island).Hits = false;
        // They stand above and below the dots, where nobody takes them for a part of the question.
        game.landmarks =
        [
            Stand("race/tree-palm", 44, 264),
            Stand("trailtracker/starfish", 630, 264),
            Stand("squid/crab", 44, 1090),
            Stand("race/tent", 630, 1090),
        ];
        game.owl = Onlooker.New(board, "owl", 320, 1082, 110);
        game.playGrid = board.Put("Dots", 12, 334, 726, 750);
        game.streets = game.playGrid.Fill("Streets");
        game.trail = game.playGrid.Fill("Trail").Add<LineStrip>();
        (game.trail.Width, game.trail.Color) = (14, Look.Gold);
        game._gridCellTemplate = new Node("Dot", board) { On = false };
        game._gridCellTemplate.Box.Size = new(100, 108);
        Slab.On(game._gridCellTemplate, SlabKind.Light, "", TextStyle.Button, null, 8, Round);

        var moves = board.Put("Moves", 8, 1206, 734, 300);
        moves.Dress(new BoxStyle { Fill = Look.Ink.WithAlpha(0.35f), Corner = 48 }).Hits = false;
        game._movesGridSizer = MG_GridSizer.On(moves.Put("Row", 14, 18, 706, 262), ratio: 0, spacing: 0.07f);
        game._moveTemplate = new Node("Move", board) { On = false };
        game._moveTemplate.Dress(Styles.Paper with { Corner = 34 }).Hits = false;
        var arrow = game._moveTemplate.Fill("Arrow", 3);
        arrow.Add<FitAspect>();
        Draw(arrow, Look.Ink);

        game._startPointIndicator = new Node("Start", board) { On = false };
        // Players choose the dot's colour: all of them are bright.
        Draw(game._startPointIndicator, Look.Ink);
        game._endPointIndicator = new Node("End", board) { On = false };
        return board;

        Node Stand(string picture, float x, float y)
        {
            var landmark = board.Sprite(picture, x, y, Landmark, Landmark);
            landmark.Color = Rgba.White.WithAlpha(Paleness);
            return landmark.Node;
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
            BuildThemeTab(tabs, "Target", 0, StockCollection.Themes, 1, targets => _moddedConfig.targetInfo = targets),
            BuildDotColorTab(tabs),
            BuildGroundTabs(tabs, "Back Color", 2, () => _moddedConfig)
        );

    private async Task BuildDotColorTab(ModPanelTabBuilder tabs)
    {
        var palettes = await tabs.AddTab<ColorPaletteList>("Dot Color", 1, ModWidgetKeys.COLOR_PALETTE_LIST);
        palettes?.Init(StockPalettes.Keys, Change<ColorPalette>(palette => _moddedConfig.dotsColor = palette.colors[..3]));
    }
}
