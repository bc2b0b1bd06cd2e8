/*
 * Builds the node tree of the bubble shooter and wires its parts into the fields of the
 * MG_BubbleShooter component. BuildController makes the board, then a world with camera, wall,
 * shooter and effects, and last the texts and buttons that lie on the board itself. BuildWall
 * makes the scrolling wall and hands its layer and ceiling back through out parameters. The order
 * counts: the spawner must exist before the aiming line, the wall's end and the animations can
 * refer to it.
 */
using System.Numerics;
using Material.Icons;

namespace Velmora;

public sealed class BubbleShooterTemplate : MinigameAssetLocation
{
    /// <summary>
    /// Shared by the shooter's picture and the node of the loaded bubbles, so that a shot starts
    /// where the shooter is drawn.
    /// </summary>
    internal static readonly Vector2 ShooterPlace = new(0, -470);

    public override string key => "bubbleshooter";
    public override string gameLabPanel => BubbleShooterGameLabPanel.Template;
    public override ModPanelBuilder modPanelBuilder => new ModPanelBuilder_BubbleShooter();

    public override Node BuildController()
    {
        var board = new Node(key);
        board.Box.Stretch();
        board.Add<OpacityGroup>();
        var game = board.Add<MG_BubbleShooter>();
        var world = board.Fill("World");
        game._camera = new Node("Camera", world).Add<Camera>();
        game._touchInputs = board.Add<MiniGameTouchInputs>();
        game._touchInputs.PreventTouchOnUI = true;
        game._streakAssist = board.Add<StreakAssist>();

        game._background = BubbleShooterBackground.Build(world);
        var spawner = game._levelSpawner = BuildWall(world, out game._bubblesLayer, out game._ceilingAsset);
        // The aiming line hangs under the same node as the bubbles, so it scrolls with them.
        var parent = game._bubblesParent = spawner.Node.Parent!;
        game._shooterBubbleLine = BubbleShooterLine.Build(parent);

        spawner._bubblesLayer.Add<WallEnd>()._ceiling = game._ceilingAsset;

        game._shooterAsset = BubbleShooterShooterAsset.Build(world, ShooterPlace);
        game._shooterBubbleSpawnPosition = new Node("Loaded", world) { Position = ShooterPlace };
        // These bubbles may differ in a duel, because each player shoots other colours.
        game._shooterBubbleSpawnPosition.Add<Decoration>();
        game._bubbleShooterAnimations = BubbleShooterAnimations.Build(world);
        game._bubbleShooterAnimations._levelSpawner = spawner;
        game._particlesBurstSprites = new Node("Bursts", world).Add<ParticlesBurst_Sprites>();
        game._trailParticleSpawner = new Node("Trails", world).Add<ParticleTrailSpawner>();
        game._praise = Praise.Build(world);

        game._bubblesLeftText = board.Text("", TextStyle.BigNumber, 199, 1323, 80, 64, Align.Middle);
        game._powersQueueDisplay = BubbleShooterPowersDisplay.Build(board);
        game._swapShooterBubblesButton = board.AddIconButton(MaterialIconKind.SwapHorizontalBold, ButtonKind.Light, 628, 1307, 96);
        // Hidden until ShowSwap finds a second bubble and more than one shot left.
        game._swapShooterBubblesButton.Node.On = false;
        game._levelSummaryWidget = BubbleShooterSummaryWidget.New(board);
        return board;
    }

    /// <summary>Builds the wall. Its cells are counted from the lower left corner, and it hangs in a layer that scrolls.</summary>
    internal static BubbleShooterLevelSpawner BuildWall(Node world, out Node layer, out CeilingMinigameAsset ceiling)
    {
        var scenery = new Node("Decorations", world);
        scenery.Add<SortingGroup>();
        // Half a screen to the left, so that x = 0 inside the layer is the left edge of the wall.
        layer = new Node("BubblesLayer", world) { Position = new(-Look.Width / 2, MG_BubbleShooter.ScrollRest) };
        var parent = new Node("BubblesParent", layer);
        var spawner = new Node("Level", parent).Add<BubbleShooterLevelSpawner>();
        spawner._decorationLayers = [scenery];
        spawner._bubblesLayer = new Node("Bubbles", parent);
        ceiling = CeilingMinigameAsset.Build(parent);
        spawner._lineLayer = new Node("Line", parent);
        return spawner;
    }
}
