/*
 * Makes an item that the squid can collect: a circular trigger around a fixed picture and a slot
 * for other art. The templates share one Build, which wires the node tree. ProcessConfig then
 * prepares the sound and shows the configured art, and OnHeroCollision plays that sound and
 * shrinks the item away.
 */
using System.Numerics;

namespace Velmora;

/// <summary>An item to collect: a treasure or a picture of the player, in a bubble.</summary>
public sealed class SquidItem : DressedMinigameAsset<SquidItem.SquidItemConfig>, IHasWorkspaceItem
{
    public sealed class SquidItemConfig
        : MinigameAssetConfig,
            ILocalPosition2DConfig,
            ISizeConfig,
            IFlipXYConfig,
            IRotation2DConfig,
            ITintConfig,
            IArtInfoContainer
    {
        public Vector2 localPosition { get; set; }
        public Vector2 size { get; set; }
        public bool flipX { get; set; }
        public bool flipY { get; set; }
        public float rotation { get; set; }
        public Rgba[]? tintColors { get; set; } = [];
        public int pointsValue { get; set; }

        /// <summary>Whether players may put a picture into it.</summary>
        public bool canAddImage { get; set; }

        public ModSound? collisionSound { get; set; }
        public ConfigurableMinigameAssetInfo? artAssetInfo;

        public ConfigurableMinigameAssetInfo? ArtAssetInfo
        {
            get => artAssetInfo;
            set => artAssetInfo = value;
        }
    }

    internal const float Side = 110;

    [Inject]
    private readonly ConfigurableMinigameAssetManager _assetManager = null!;

    /// <summary>
    /// Without a sound manager the item is collected silently.
    /// </summary>
    [Inject(Optional = true)]
    private readonly IMiniGameSoundManager? _soundManager = null;

    public override async Task ProcessConfig()
    {
        if (assetContext == AssetContext.Default)
        {
            // A missing sound, or one without a file name, is replaced in the config itself, so
            // that OnHeroCollision later plays the clip loaded here. In other asset contexts the
            // config stays as it is.
            if (config!.collisionSound is null or { fileName: null or "" })
                config.collisionSound = new("SFX_Coins_Scale_05");
            await _assetManager.LoadAudioClip(config.collisionSound);
        }
        await base.ProcessConfig();
        await _artContainer.Show(config!.artAssetInfo);
    }

    public GameLabWorkspaceItem SetupWorkspaceItem() => Node.Add<SquidItemWorkspaceItem>().Setup(this);

    /// <summary>Called when the squid collects the item.</summary>
    public void OnHeroCollision()
    {
        _soundManager?.PlaySound(config!.collisionSound);
        // Stop running tweens first, so that none of them competes with the shrinking. The node is
        // switched off after 0.15 seconds, not destroyed.
        Tweens.KillAll(Node);
        Node.ScaleTo(0, 0.15f).Ease(Ease.InBack).OnEnd(() => Node.On = false);
    }

    [Template("RR_Item_Pearl")]
    private static Node BuildPearl() => Build("squid/item-pearl");

    [Template("RR_Item_Starfish")]
    private static Node BuildStarfish() => Build("squid/item-starfish");

    [Template("RR_Item_Conch")]
    private static Node BuildConch() => Build("squid/item-conch");

    [Template("RR_Item_Bottle")]
    private static Node BuildBottle() => Build("squid/item-bottle");

    [Template("RR_Item_Crown")]
    private static Node BuildCrown() => Build("squid/item-crown");

    [Template("RR_Item_Chest")]
    private static Node BuildChest() => Build("squid/item-chest");

    [Template("RR_Item_Picture")]
    private static Node BuildPicture() => Build("squid/bubble-frame");

    private static Node Build(string sprite)
    {
        var node = new Node("Item");
        node.Box.Size = new(Side);
        var item = node.Add<SquidItem>();
        node.Add<Body>();
        var collider = node.Add<Collider>();
        (collider.Form, collider.Trigger) = (ColliderForm.Circle, true);
        var flip = node.Fill("Flip");
        var art = flip.Fill("Art");
        // Only the art sways. The root node, which holds the collider, keeps still.
        art.Add<Swell>();
        // Add the slot before the item's own picture, so that the bubble frame is drawn over the
        // player's picture.
        item._artContainer = art.Fill("Picture").Add<ArtSlot>();
        art.Fill("Thing").Picture(sprite);
        node.AddPlacement(flip);
        // Call this after the whole tree is built, because it looks for components in the
        // children.
        item.DetectChildComponents();
        return node;
    }
}
