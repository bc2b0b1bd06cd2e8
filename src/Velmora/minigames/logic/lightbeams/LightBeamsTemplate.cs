/*
 * Builds the node tree of the light beam game and the panel in which its look is changed.
 * BuildController lays out the frame, the dark field, the grid and the tray, and hands the nodes
 * to the MG_lightBeams component through its internal fields, which that class uses without
 * creating them itself. Places on the grid come from MG_lightBeams.PlaceOf, so layout and game
 * agree on where a cell lies. The panel's callbacks write each choice into _moddedConfig.
 */
using System.Numerics;

namespace Velmora;

public sealed class LightBeamsTemplate : MinigameAssetLocation
{
    private const float Left = 25,
        Top = 268,
        Side = Look.Content,
        Cell = MG_lightBeams.Cell,
        Field = (MG_lightBeams.GridSize - 2) * Cell;
    private const float Gun = 100,
        Target = 106,
        Port = 28,
        ToPort = 320;
    private static readonly Rgba Rim = "#D98A4A",
        Deep = "#7E4420",
        Night = "#221C66",
        Hole = "#A8602C";

    public override string key => "lightbeams";

    public override ModPanelBuilder modPanelBuilder => new ModPanelBuilder_lightbeams();

    public override Node BuildController()
    {
        var board = GameBoard.New(key);
        var game = board.Add<MG_lightBeams>();
        game._lightBurst = board.AddBurst();
        board
            .Put("Rim", Left, Top, Side, Side + 18)
            .AddBox(
                new BoxStyle
                {
                    Fill = Rim,
                    Corner = 64,
                    Lip = 18,
                    LipColor = Deep,
                    Shadow = Styles.CardShadow,
                }
            )
            .Hits = false;
        // Centred in the frame and 10 larger on each side than the five inner cells: 5 * 112 =
        // 560, so the field is 580 wide.
        board
            .Put("Field", Left + (Side - Field) / 2 - 10, Top + (Side - Field) / 2 - 10, Field + 20, Field + 20)
            .AddBox(new BoxStyle { Fill = Night, Corner = 36 })
            .Hits = false;

        var grid = board.Put("Grid", Left, Top, Side, Side);
        // The order of creation is the order of the layers: cells, then the ray, then mirrors, gun
        // and target above the light.
        var floor = grid.Fill("Floor");
        game.ray = LightRay.New(grid);
        var above = grid.Fill("Above");
        game._laserCells =
        [
            .. Enumerable
                .Range(0, MG_lightBeams.GridSize * MG_lightBeams.GridSize)
                .Select(i =>
                {
                    // Index and cell must match GridMap, because the game looks cells up by
                    // MapCell.i. For example, 9 gives row 1 and column 2, with its middle at
                    // (-112, -224).
                    var (y, x) = Math.DivRem(i, MG_lightBeams.GridSize);
                    var middle = MG_lightBeams.PlaceOf(x, y);
                    // Inner middles lie at most 224 from the centre, while rim cells are clamped
                    // to 302, so the limit of 280 separates them.
                    var isRim = MathF.Max(MathF.Abs(middle.X), MathF.Abs(middle.Y)) > Field / 2;
                    // The corners have no hole for a gun or a target.
                    if (isRim && MathF.Abs(middle.X) != MathF.Abs(middle.Y))
                        Disc(floor, "Port", MG_lightBeams.PlaceOf(x, y, ToPort), Port, Hole);
                    return LaserCell.New(floor, above, $"LaserCell_{i}", middle, isRim ? Port : Cell);
                }),
        ];
        game._lazerGun = Holder("Gun", Gun);
        game._ufo = Holder("Target", Target);
        // Added after the holder's Thing, so that Children[0] stays the gun or target picture that
        // the game loads and animates.
        game._isHome = game._ufo.Fill("Home", -2);
        var frame = game._isHome.Add<AnswerFrame>();
        (frame.Correct, frame.Corner) = (true, MG_lightBeams.Socket);
        game._userButtonsContainer = board.Put("Tray", 25, 1084, Look.Content, 400);
        board.EndPreview(Top + Side + 54);
        return board;

        // Holder for the gun or the target, which is its first child.
        Node Holder(string name, float side)
        {
            var holder = Disc(above, name, Vector2.Zero, MG_lightBeams.Socket, Deep);
            var thing = new Node("Thing", holder);
            thing.Box.Size = new(side);
            return holder;
        }
    }

    private static Node Disc(Node parent, string name, Vector2 middle, float side, Rgba color)
    {
        var node = new Node(name, parent);
        (node.Box.Size, node.Box.Place) = (new(side), middle);
        node.AddBox(new BoxStyle { Fill = color, Corner = side / 2 }).Hits = false;
        return node;
    }
}

public sealed class ModPanelBuilder_lightbeams : ModPanelBuilder<MG_lightBeams.LightBeamsConfig, MG_lightBeams.IModData>
{
    /// <summary>
    /// The fruits take the place of the first stock theme, which the range leaves out.
    /// </summary>
    private static readonly string[] Targets = [LaserFruits.Collection, .. StockCollection.Themes[1..]];

    public override Task BuildTabs(ModPanelTabBuilder tabs) =>
        Task.WhenAll(
            BuildObjectTab(tabs, "Gun", 0, LaserColor.Guns, gun => _moddedConfig.laserInfo = gun, present: _moddedConfig.laserInfo),
            BuildThemeTab(
                tabs,
                "Target",
                1,
                Targets,
                2,
                targets => _moddedConfig.targetCollectionInfo = targets,
                present: _moddedConfig.targetCollectionInfo
            ),
            BuildObjectTab(tabs, "Bricks", 2, SmallBricks.Keys, brick => _moddedConfig.brickInfo = brick, present: _moddedConfig.brickInfo),
            BuildGroundTabs(tabs, "Back Color", 3, () => _moddedConfig)
        );
}
