/*
 * Builds the node tree of the racing minigame in code and hands each piece to the fields of
 * MG_CarRacing. BuildController makes the world first, with camera, ground, level and run-out, and
 * then the controls, banners and summary on the same board. BuildLevel, BuildGround and BuildTrack
 * need only a parent node, and for the ground a camera, so they also work without the controller.
 */
using Material.Icons;

namespace Velmora;

public sealed class RacingTemplate : MinigameAssetLocation
{
    private const float GroundTile = 600;

    public override string key => "racing";
    public override ModPanelBuilder modPanelBuilder => new ModPanelBuilder_CarRacing();
    public override string gameLabPanel => CarRacingGameLabPanel.Template;

    public override Node BuildController()
    {
        var board = new Node(key);
        board.Box.Stretch();
        board.Add<OpacityGroup>();
        var game = board.Add<MG_CarRacing>();
        var world = board.Fill("World");
        // The camera comes before the ground and the run-out because both take it as an argument.
        var camera = game._camera = new Node("Camera", world).Add<Camera>();
        var follow = camera.Node.Add<CameraFollow>();
        // Half the view is less than a second wide. The camera catches up fast enough to keep the car well inside it, even with a boost.
        var speed = Curve.Through((0, 0), (160, 1500), (500, 4000));
        (follow.LookAhead, follow.Speed) = (0.36f, speed.At);

        game._background = BuildGround(world, camera);
        var spawner = game._levelSpawner = BuildLevel(world);
        game._track = spawner._racetrack;
        // The parent of the spawner's node is the scene from BuildLevel, so the run-out shares a
        // sorting group with the track.
        game._runOut = RaceRunOut.Build(spawner.Node.Parent!, camera);

        // The controls have their own opacity group. The banners and the summary hang on the board
        // instead, so hiding the controls leaves them visible.
        var chrome = board.Fill("Controls");
        game._gameplayUIGroup = chrome.Add<OpacityGroup>();
        game._raceTimeWidget = RaceTimeWidgetPingPong.Build(chrome);
        game._buttonLeft = SteeringButton.Build(chrome, "Left", 25, MaterialIconKind.ArrowLeftThick);
        game._buttonRight = SteeringButton.Build(chrome, "Right", 505, MaterialIconKind.ArrowRightThick);
        game._wrongWay = WrongWaySign.Build(chrome);
        game._perfectLapGroup = LapBanner.Build(board, "Perfect lap");
        game._greatLapGroup = LapBanner.Build(board, "Great lap");
        game._raceSummaryWidget = RaceSummaryWidget.New(board);

        // Full points up to the usual speed, and none for a car that only drifts along.
        game._tilePointCurve = new(new(0, 1, 0, 0), new(0.4f, 1, 0, 0), new(1, 0, -1.6f, 0));
        (game._perfectLapBonus, game._greatLapBonus) = (100, 50);
        (game._endSequenceCameraSize, game._endSequenceCameraAnimationDuration) = (1200, 1.5f);
        return board;
    }

    /// <summary>Builds the track, the layers for items and decorations, and the spawner of the car.</summary>
    internal static CarRacingLevelSpawner BuildLevel(Node world)
    {
        var scene = new Node("Scene", world);
        scene.Add<SortingGroup>();
        // Orders within the scene: this layer is at -1, ground tiles at 0, bridges at 2 and the
        // "Above" layer at 4. A new layer has to fit between these numbers.
        var below = Layer(scene, "Below", -1);
        var track = BuildTrack(scene);
        track._finishLine = FinishLine.Build(track.Node);
        track._startGapBlocker = FinishLine.BuildBarrier(track.Node);
        var spawner = new Node("Level", scene).Add<CarRacingLevelSpawner>();
        spawner._racetrack = track;
        spawner._obstacleLayer = new Node("Obstacles", scene);
        // The order in the list matters to code that picks a layer by index: 0 is below the road
        // and 1 is above it.
        spawner._decorationLayers = [below, Layer(scene, "Above", 4)];
        return spawner;
    }

    private static Node Layer(Node scene, string name, int order)
    {
        var layer = new Node(name, scene);
        layer.Add<SortingGroup>().Order = order;
        return layer;
    }

    internal static CarRacingBackground BuildGround(Node world, Camera camera)
    {
        var ground = CarRacingBackground.Under(world, camera, GroundTile);
        // Cover a square, because pictures of the race are square.
        ground.Node.Get<RectTransformCameraStretch>()!.EnvelopeAsSquare = true;
        return ground;
    }

    internal static Racetrack BuildTrack(Node scene)
    {
        var node = new Node("Track", scene);
        // Unused parts wait under a node that is switched off. The spawner also creates new parts
        // there, so the group must be set before the first tile is requested.
        node.Add<RacetrackTileSpawner>()._poolReleaseGroup = new("Unused", node) { On = false };
        return node.Add<Racetrack>();
    }
}
