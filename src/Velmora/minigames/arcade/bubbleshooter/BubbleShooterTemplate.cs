using System.Numerics;
using Material.Icons;

namespace Velmora;

public sealed class BubbleShooterTemplate : MinigameAssetLocation
{
    private static readonly Vector2 ShooterPlace = new(0, -470);

    public override string key => "bubbleshooter";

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
        var scenery = new Node("Decorations", world);
        scenery.Add<SortingGroup>();

        // Cells count from the lower left corner; the wall hangs in the layer that scrolls.
        var layer = game._bubblesLayer = new Node("BubblesLayer", world) { Position = new(-Look.Width / 2, MG_BubbleShooter.ScrollRest) };
        var parent = game._bubblesParent = new Node("BubblesParent", layer);
        var spawner = game._levelSpawner = new Node("Level", parent).Add<BubbleShooterLevelSpawner>();
        spawner._decorationLayers = [scenery];
        spawner._bubblesLayer = new Node("Bubbles", parent);
        game._ceilingAsset = CeilingMinigameAsset.Build(parent);
        spawner._lineLayer = new Node("Line", parent);
        game._shooterBubbleLine = BubbleShooterLine.Build(parent);

        var veil = world.Put("HeadVeil", 0, 0, Look.Width, 150);
        veil.Dress(new BoxStyle { Gradient = new(Look.Ink, Look.Ink.WithAlpha(0)) }).Hits = false;
        (game._headVeil = veil.Add<OpacityGroup>()).Alpha = 0;

        game._shooterAsset = BubbleShooterShooterAsset.Build(world, ShooterPlace);
        game._shooterBubbleSpawnPosition = new Node("Loaded", world) { Position = ShooterPlace };
        // Each player of a duel shoots colours of his own.
        game._shooterBubbleSpawnPosition.Add<Decoration>();
        game._bubbleShooterAnimations = BubbleShooterAnimations.Build(world);
        game._bubbleShooterAnimations._levelSpawner = spawner;
        game._particlesBurstSprites = new Node("Bursts", world).Add<ParticlesBurst_Sprites>();
        game._trailParticleSpawner = new Node("Trails", world).Add<ParticleTrailSpawner>();
        game._praise = BubbleShooterPraise.Build(world);

        game._bubblesLeftText = board.Text("", TextStyle.BigNumber, 199, 1323, 80, 64, Align.Middle);
        game._powersQueueDisplay = BubbleShooterPowersDisplay.Build(board);
        game._swapShooterBubblesButton = board.AddIconSlab(MaterialIconKind.SwapHorizontalBold, SlabKind.Light, 628, 1307, 96);
        game._swapShooterBubblesButton.Node.On = false;
        game._levelSummaryWidget = BubbleShooterSummaryWidget.New(board);
        return board;
    }
}
