/*
 * Builds the node tree of the skiing round and hands its parts to MG_DownhillSkiing.
 * BuildController makes the camera early, because both the ground and the snowfall take it, then
 * calls BuildGround and BuildSlope, which place their nodes under the shared world node.
 * BuildSlope passes the finish line back through an out parameter. The snowfall, life counter,
 * prompt and summary get the board instead of the world.
 */
using System.Numerics;

namespace Velmora;

public sealed class SkiingTemplate : MinigameAssetLocation
{
    /// <summary>
    /// Height of the start point: 2050 units below the slope's upper edge, which is at 0.
    /// </summary>
    private const float Start = -2050,
        GroundTile = 1500;

    public override string key => "skiing";
    public override string gameLabPanel => DownhillSkiingGameLabPanel.Template;

    public override Node BuildController()
    {
        var board = new Node(key);
        board.Box.Stretch();
        board.Add<OpacityGroup>();
        var game = board.Add<MG_DownhillSkiing>();
        var world = board.Fill("World");
        game.gameCamera = new Node("Camera", world).Add<Camera>();
        game._heroControls = board.Add<DownhillSkiingHeroControls>();
        game._background = BuildGround(world, game.gameCamera);
        game._levelSpawner = BuildSlope(world, out game._finishLine);
        // Must follow BuildSlope, which creates this node. The game and the spawner share it.
        game._heroSpawnPoint = game._levelSpawner._heroSpawnPoint;
        var snow = board.Fill("Snowfall").Add<Flakes>();
        (snow._camera, snow._drift) = (game.gameCamera, new(0, -70));
        game._lifeCounter = DownhillSkiingLifeCounter.Build(board);
        game._textPrompt = SlopePrompt.Build(board);
        game._levelSummaryWidget = DownhillSkiingSummaryWidget.New(board);
        // The rise from 0.1 to 1 over one unit is 0.9, so the last two numbers of each key, taken
        // as slopes, give a straight line: 0.55 halfway.
        game._flagPointEvaluationCurve = new(new(0, 0.1f, 0.9f, 0.9f), new(1, 1, 0.9f, 0.9f));
        return board;
    }

    /// <summary>Builds the snow and the light over it.</summary>
    internal static CarRacingBackground BuildGround(Node world, Camera camera)
    {
        var ground = CarRacingBackground.Under(world, camera, GroundTile);
        var light = ground.Node.Fill("Light").Add<SlopeLight>();
        light._background = ground;
        // Use a shape: a box as large as the view would be painted again in every frame.
        light._shape = light.Node.Add<Shape>();
        (light._shape.Outline, light._shape.Hits) = (Shape.Polygon(new(0, 0), new(1, 0), new(1, 1), new(0, 1)), false);
        return ground;
    }

    /// <summary>Builds the slope. Its upper edge is at height 0, and it runs downwards.</summary>
    internal static DownhillSkiingLevelSpawner BuildSlope(Node world, out FinishLineMinigameAsset finishLine)
    {
        var slope = new Node("Slope", world);
        slope.Add<SortingGroup>();
        var spawner = new Node("Level", slope).Add<DownhillSkiingLevelSpawner>();
        // The skier has order 1, so the first layer, at -1, is drawn behind the skier and the
        // second, at 3, in front.
        spawner._decorationLayers = [Layer("Decorations", SlopeOrder.Below), Layer("Decorations_Front", SlopeOrder.Above)];
        spawner._obstaclesParent = new Node("Obstacles", slope);
        spawner._heroSpawnPoint = new Node("Start", slope) { Position = new(0, Start) };
        finishLine = BuildFinish(slope);
        return spawner;

        Node Layer(string name, int order)
        {
            var layer = new Node(name, slope);
            layer.Add<SortingGroup>().Order = order;
            return layer;
        }
    }

    private static FinishLineMinigameAsset BuildFinish(Node slope)
    {
        var node = new Node("FinishLine", slope);
        node.Box.Size = new(MG_DownhillSkiing.SlopeWidth, 700);
        var finish = node.Add<FinishLineMinigameAsset>();
        finish._visualGroup = node.Fill("Line");
        var strip = finish._visualGroup.PutMiddle("Strip", default, 3000, 90).Add<TiledPicture>();
        (strip.Sprite, strip.Tile, strip.Hits, strip.Order) = (Sprites.Get("ski/finish-strip"), 300, false, SlopeOrder.Lines);
        // The strip at -5 lies under the skier at 1 while the arch at 3 covers the skier, who thus
        // appears to pass through it.
        finish._visualGroup.PutMiddle("Arch", new Vector2(0, 220), 1200, 667).Picture("ski/finish-arch").Order = SlopeOrder.Above;
        return finish;
    }
}
