using System.Numerics;

namespace Velmora;

public sealed class RereRazovTemplate : MinigameAssetLocation
{
    /// <summary>Distance from the sea bed to the surface.</summary>
    public const float Height = 1100;

    /// <summary>Template of the points that rise from the squid. They are small, so that the next gap stays visible.</summary>
    internal const string PointsKey = "Injected/Effects/SquidPoints";

    internal const float Zoom = 1.2f;
    private const float CameraHeight = 17,
        LookAhead = 120,
        FollowSpeed = 2000;

    public override string key => "rererazov";
    public override string gameLabPanel => RereRazovGameLabPanel.Template;

    public override Node BuildController()
    {
        var board = new Node(key);
        board.Box.Stretch();
        board.Add<OpacityGroup>();
        board.Add<TapArea>();
        var game = board.Add<MG_RereRazov>();
        var world = board.Fill("World");
        var camera = game._camera = new Node("Camera", world) { Position = new(0, CameraHeight) }.Add<Camera>();
        // The squid swims a little left of the middle, so that more of the course ahead is visible.
        (camera.Size, camera.Offset, game._followSpeed) = (Look.Height / 2 / Zoom, new(LookAhead, 0), FollowSpeed);

        (game._bgGradient, game._levelSpawner, game._finishLine, game._heroAsset) = BuildScene(world, camera);
        game.Obstacles = game._levelSpawner._obstacleLayer.Add<Body>();
        // The obstacles need a body above them while they are created. Otherwise each collider would get its own and keep it.
        game._levelSpawner.Node.Add<Body>();
        game._roof = Edge(world, "Roof", 1);
        game._ground = Edge(world, "Ground", -1);
        var plankton = board.Fill("Plankton").Add<Flakes>();
        (plankton._camera, plankton._drift, plankton._strength) = (camera, new(-6, 9), 0.35f);
        game._tapHint = TapHint.Build(board);

        // One collision costs most of a section's points, a second one the rest.
        (game._pointsPerCheckpoint, game._collisionPenalty) = (500, 400);
        (game._minCheckpointTime, game._maxCheckpointTime) = (1.4f, 4);
        game._pointEvaluationCurve = new(new(0, 0.2f, 0.8f, 0.8f), new(1, 1, 0.8f, 0.8f));
        return board;
    }

    /// <summary>Builds the sea and everything in it, from back to front.</summary>
    internal static (
        GradientMesh Water,
        RereRazovLevelSpawner Level,
        FinishLineMinigameAsset FinishLine,
        RereRazovHeroMinigameAsset Hero
    ) BuildScene(Node world, Camera camera)
    {
        var sea = Sea.Build(world, camera);
        var behind = Layer(world, "Decorations");
        var finishLine = BuildFinishLine(world);
        var level = new Node("Level", world);
        level.Box.Size = new(0, Height);
        var spawner = level.Add<RereRazovLevelSpawner>();
        spawner._obstacleLayer = new("Obstacles", world);
        spawner._obstacleLayer.Box.Size = new(0, Height);
        sea.BuildEdges(world);
        spawner._decorationLayers = [behind, Layer(world, "Decorations_Front")];
        var hero = RereRazovHeroMinigameAsset.Build(world);
        sea.BuildSurface(world);
        return (sea.Water, spawner, finishLine, hero);
    }

    private static Node Layer(Node world, string name)
    {
        var layer = new Node(name, world);
        layer.Add<SortingGroup>();
        return layer;
    }

    private static FinishLineMinigameAsset BuildFinishLine(Node world)
    {
        const float width = 200,
            inside = 10;
        var node = new Node("FinishLine", world);
        node.Box.Size = new(inside, Height);
        var line = node.Add<FinishLineMinigameAsset>();
        node.Add<Body>();
        node.Add<Collider>().Trigger = true;
        line._visualGroup = node.PutMiddle("Line", default, width, Height);
        line._visualGroup.Picture("squid/finish-line").KeepAspect = false;
        return line;
    }

    /// <summary>A solid edge of the course. The round sets its length.</summary>
    private static Node Edge(Node world, string name, int side)
    {
        const float thick = 400;
        var edge = new Node(name, world) { Position = new(0, side * (Height + thick) / 2) };
        edge.Box.Size = new(0, thick);
        edge.Add<Collider>().Friction = 0;
        return edge;
    }

    [Template(PointsKey)]
    private static Node BuildPoints()
    {
        var node = CarRacingPointsVfx.Build();
        var points = node.Get<CarRacingPointsVfx>()!;
        (points.PlateSize, points.Head) = (0.8f, 100);
        return node;
    }
}
