/*
 * Places obstacles, slicks, boosts and pickups on the race track and links each to the tile that
 * carries it. The templates at the end build the nodes with body and collider switched off, and
 * ProcessConfig switches them on in the default context only. After ProvideTrack, each rebuild of
 * the track runs PositionOnTrack, which picks the tile, the depth and the sorting order, while
 * Attach keeps the item's colliders in that tile's list. In a race, a touched pickup shrinks away
 * until Show brings it back.
 */
using System.Numerics;

namespace Velmora;

/// <summary>
/// An item on the track: an obstacle, a slick, a boost or a pickup. It belongs to the tile below it, so that a car under a bridge does
/// not hit it.
/// </summary>
public sealed class TrackItem : ConfigurableMinigameAsset<TrackItem.TrackItemConfig>, IHasWorkspaceItem
{
    /// <summary>Effect on a car. Its value is the duration in seconds, or the number of points.</summary>
    public enum StatusEffect
    {
        None = 0,
        Slick = 5,
        Boost = 10,
        Points = 15,
    }

    public sealed class TrackItemConfig
        : MinigameAssetConfig,
            ILocalPosition2DConfig,
            ISizeConfig,
            IFlipXYConfig,
            IRotation2DConfig,
            ITintConfig
    {
        public Vector2 localPosition { get; set; }
        public Vector2 size { get; set; }
        public bool flipX { get; set; }
        public bool flipY { get; set; }
        public float rotation { get; set; }
        public Rgba[]? tintColors { get; set; } = [];
        public ModSound? collisionSound;
    }

    private const float OffTheRoad = 1,
        FlatDepth = -0.5f,
        StandingDepth = -1.5f;

    [Inject]
    private readonly ConfigurableMinigameAssetManager _assetManager = null!;

    private Racetrack? _racetrack;
    /// <summary>
    /// Null while no tile carries the item. Only PositionOnTrack sets a tile, after its check of
    /// _racetrack, so Show can rely on the track whenever this is set.
    /// </summary>
    private RacetrackTile? _associatedTile;

    public StatusEffect Effect { get; private set; }
    /// <summary>
    /// Seconds for a slick or a boost, points for a prize, and 0 for solid obstacles, whose
    /// template leaves it unset. The numbers of the enum members play no part in it.
    /// </summary>
    public float EffectValue { get; private set; }

    /// <summary>Disappears when the car touches it, and returns in the next lap.</summary>
    public bool IsPickup { get; private set; }

    public ModSound? CollisionSound => config?.collisionSound;

    public override async Task ProcessConfig()
    {
        await base.ProcessConfig();
        if (assetContext != AssetContext.Default)
            return;
        // In other contexts the method has already returned, so the item stays without physics
        // there and loads no sound.
        Node.Get<Body>()!.Enabled = Node.FindChild<Collider>(true)!.Enabled = true;
        // Points items without a sound, or with an empty file name, get the coin sound. It is
        // written into the config, so that the loading below and CollisionSound both use it.
        if (Effect == StatusEffect.Points && config!.collisionSound is null or { fileName: "" })
            config!.collisionSound = new("SFX_Coins_Scale_05");
        await _assetManager.LoadAudioClip(config!.collisionSound);
    }

    public GameLabWorkspaceItem SetupWorkspaceItem() => Node.Add<TrackItemWorkspaceItem>().Setup(this);

    // ---- on the track

    public void ProvideTrack(Racetrack racetrack)
    {
        // Only subscribes; the item is placed at the next rebuild or by a direct call. Call it
        // once for each item, because OnDestroy removes a single subscription.
        _racetrack = racetrack;
        racetrack.OnTrackRebuild += PositionOnTrack;
    }

    /// <summary>Finds the tile below the item and puts the item in front of it. Bridges come first.</summary>
    public void PositionOnTrack()
    {
        if (_racetrack == null)
            return;
        var (place, size) = (Node.ToAbove(_racetrack.Node.Parent!).Translation, Node.Box.Size);
        // The item counts as a circle across its shorter side: a wall of 600 by 130 gets a radius
        // of 65. Abs keeps the radius positive if a side is negative.
        var radius = MathF.Min(MathF.Abs(size.X), MathF.Abs(size.Y)) / 2;
        // The lowest Z is nearest to the viewer, so a bridge wins over the road below it. With no
        // match MinBy gives null, which detaches the item.
        Attach(_racetrack.SpawnedTiles.Where(tile => tile.Carries(place, radius)).MinBy(tile => tile.Node.Z));
        // Flat items lie 0.5 in front of their tile and the others 1.5, so a cone is drawn over a
        // slick. Off the road the base is 1, which gives 0.5 and -0.5.
        Node.Z = (_associatedTile?.Node.Z ?? OffTheRoad) + (Effect is StatusEffect.Slick or StatusEffect.Boost ? FlatDepth : StandingDepth);
        SetSortingOrder(
            _associatedTile == null ? 0
            : _associatedTile.Layer > 0 ? 2
            : 1
        );
    }

    private void Attach(RacetrackTile? tile)
    {
        // Without this return, a rebuild that finds the same tile would add the colliders to its
        // list again.
        if (tile == _associatedTile)
            return;
        var hulls = Node.FindChildren<Collider>(true);
        _associatedTile?.BoundaryColliders.RemoveAll(hulls.Contains);
        _associatedTile = tile;
        tile?.BoundaryColliders.AddRange(hulls);
    }

    public override void SetSortingOrder(int orderInLayer)
    {
        Node.Get<SortingGroup>()!.Order = orderInLayer;
        base.SetSortingOrder(orderInLayer);
    }

    protected override void OnDestroy()
    {
        if (_racetrack != null)
            _racetrack.OnTrackRebuild -= PositionOnTrack;
        // Takes the colliders out of the tile's list, which would otherwise keep those of a
        // destroyed item.
        Attach(null);
    }

    // ---- in a race

    public void OnHeroCollision()
    {
        // Obstacles, slicks and boosts stay where they are and can be hit again.
        if (IsPickup)
            Hide();
    }

    private void Hide()
    {
        Tweens.KillAll(Node);
        // The node goes off only after the 0.15 seconds of shrinking. If Show comes earlier, it
        // ends this tween before it sets On, so the item stays visible.
        Node.ScaleTo(0, 0.15f).Ease(Ease.InBack).OnEnd(() => Node.On = false);
    }

    public void Show()
    {
        Tweens.KillAll(Node);
        Node.On = true;
        Node.ScaleTo(1, 0.1f);
        // Set the collisions again: the item may be on a bridge above the car.
        if (_associatedTile != null)
            _racetrack!.IgnoreCollision(_associatedTile, !_racetrack.HoldsCar(_associatedTile));
    }

    // ---- templates

    [Template("CR_Obstacle_Cone")]
    private static Node BuildCone() => Solid("cone", 90, 90, ColliderForm.Circle);

    [Template("CR_Obstacle_Barrel")]
    private static Node BuildBarrel() => Solid("barrel", 130, 130, ColliderForm.Circle);

    [Template("CR_Obstacle_TyreStack")]
    private static Node BuildStack() => Solid("tyre-stack", 130, 130, ColliderForm.Circle);

    [Template("CR_Obstacle_TyreWall")]
    private static Node BuildWall() => Solid("tyre-wall", 600, 130);

    [Template("CR_Obstacle_HayBale")]
    private static Node BuildBale() => Solid("hay-bale", 200, 140);

    [Template("CR_Obstacle_ArrowBoard")]
    private static Node BuildBoard() => Solid("arrow-board", 300, 110);

    [Template("CR_Obstacle_Block")]
    private static Node BuildBlock() => Solid("block-tint", 160, 160, tintable: true);

    [Template("CR_Slick_Oil")]
    private static Node BuildOil() => Flat("slick-oil", StatusEffect.Slick, 1.2f);

    [Template("CR_Slick_Soap")]
    private static Node BuildSoap() => Flat("slick-soap", StatusEffect.Slick, 1.2f);

    [Template("CR_Boost")]
    private static Node BuildBoost() => Flat("boost", StatusEffect.Boost, 0.8f);

    [Template("CR_Points_Star")]
    private static Node BuildStar() => Prize("points-star", 100);

    [Template("CR_Points_Balloon")]
    private static Node BuildBalloon() => Prize("points-balloon", 250);

    [Template("CR_Points_Cup")]
    private static Node BuildCup() => Prize("points-cup", 500);

    /// <summary>
    /// The collider is no trigger, so the car bumps into these items instead of passing through.
    /// </summary>
    private static Node Solid(string sprite, float width, float height, ColliderForm form = ColliderForm.Box, bool tintable = false)
    {
        var node = Build(sprite, width, height, form, out _);
        if (!tintable)
            return node;
        var art = node.Find("Art")!;
        // Only the base picture takes the tint; the light picture laid over it is not in the list.
        node.Add<ConfigurableComponent_Tint>().ColoredGraphics = [new(art.Get<SpritePicture>()!)];
        art.Fill("Light").Picture($"race/{sprite}-light");
        // Build has already run the detection, before the tint existed, so it has to run again.
        node.Get<TrackItem>()!.DetectChildComponents();
        return node;
    }

    private static Node Flat(string sprite, StatusEffect effect, float seconds)
    {
        var node = Build(sprite, 240, 240, ColliderForm.Circle, out var item);
        (item.Effect, item.EffectValue) = (effect, seconds);
        // As a trigger, the collider reports the car without stopping it.
        node.FindChild<Collider>(true)!.Trigger = true;
        return node;
    }

    private static Node Prize(string sprite, int points)
    {
        var node = Build(sprite, 130, 130, ColliderForm.Circle, out var item);
        (item.Effect, item.EffectValue, item.IsPickup) = (StatusEffect.Points, points, true);
        node.FindChild<Collider>(true)!.Trigger = true;
        return node;
    }

    private static Node Build(string sprite, float width, float height, ColliderForm form, out TrackItem item)
    {
        var node = new Node("TrackItem");
        node.Box.Size = new(width, height);
        node.Add<SortingGroup>();
        item = node.Add<TrackItem>();
        // The body is enabled only in a race.
        node.Add<Body>().Enabled = false;
        var art = node.Fill("Art");
        // The collider sits on the art, which fills the node, while body, sorting group and item
        // sit on the root. Without friction, a car can slide along an obstacle.
        var hull = art.Add<Collider>();
        (hull.Form, hull.Friction, hull.Enabled) = (form, 0, false);
        art.Picture("race/" + sprite).KeepAspect = false;
        node.AddPlacement(art);
        // Runs last, so that the art and its picture already exist when the item looks for its
        // parts.
        item.DetectChildComponents();
        return node;
    }
}
