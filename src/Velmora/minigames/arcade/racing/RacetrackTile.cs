/*
 * Builds a race track tile from three nodes: a holder, a visual part for one road type and shape,
 * and a physical part that depends on the shape alone. Setup puts the holder on a track node and
 * swaps a part only when its key differs from the one needed; Carries and BoundaryColliders then
 * answer for the road and its kerbs. The strings from VisualKey and PhysicalKey must equal the
 * template names on the Build methods, because the spawner makes parts by key. Fading goes through
 * SetFaded to the visual part, and Reset gives that part back before the tile forgets its track.
 */
using System.Numerics;

namespace Velmora;

/// <summary>A tile of a track, with a visual and a physical part. Each part is replaced when the shape of the tile changes.</summary>
public sealed class RacetrackTile : ConfigurableMinigameAsset
{
    /// <summary>
    /// The member names become the last part of the template keys, so a renamed or added member
    /// needs matching templates in both part classes.
    /// </summary>
    public enum TileType
    {
        Straight,
        StraightDiagonal,
        Turn,
        TurnRotated,
        TurnWide,
    }

    public const string Key = "RacetrackTile";

    private Racetrack? _track;
    /// <summary>
    /// Last state passed to the visual. It keeps a repeated call from restarting the tween.
    /// </summary>
    private bool _isFaded;

    public TrackNode? TrackNode { get; private set; }
    public RacetrackTileVisual? Visual { get; private set; }
    public RacetrackTilePhysical? Physical { get; private set; }

    public int Layer => TrackNode?.layer ?? 0;

    /// <summary>Colliders that stop the car near this tile: the kerbs, and the items on the road.</summary>
    public List<Collider> BoundaryColliders => Physical?.boundaryColliders ?? [];

    /// <summary>
    /// Type "Boards" with TurnWide gives "RacetrackTileVisual_Boards_TurnWide". The config's Clamp
    /// also uses this key, to test whether a stored road type exists.
    /// </summary>
    public static string VisualKey(string trackType, TileType type) => $"RacetrackTileVisual_{trackType}_{type}";

    public static string PhysicalKey(TileType type) => "RacetrackTilePhysical_" + type;

    /// <summary>Call it only when the parts are in the spawner's pools.</summary>
    public void Setup(TrackNode node, Racetrack track)
    {
        (TrackNode, _track) = (node, track);
        var (spawner, rule) = (track.TileSpawner, node.Rule);
        var look = VisualKey(track.config!.trackType, rule.TileType);
        // With the same key the visual stays, along with its current fade. Otherwise it goes back
        // through _track, which is already set at this point.
        if (Visual != null && Visual.key != look)
            ReleaseVisual();
        Visual ??= spawner.GetTileVisual(look, Node);
        var hull = PhysicalKey(rule.TileType);
        // A part can still be here from an earlier use, as Reset keeps it. The key has no road
        // type in it, so going from one road type to another keeps the kerbs.
        if (Physical is { } physical && physical.key != hull)
        {
            spawner.Release(physical);
            Physical = null;
        }
        Physical ??= spawner.GetTilePhysical(hull, Node);

        (Node.Position, Node.Z, Node.Angle) = (node.position, 0, rule.Angle);
        // A mirrored tile is flipped on its own y axis. The parts are children of this node, so
        // picture and kerbs flip together.
        Node.Scale = new(1, rule.Mirrored ? -1 : 1);
        Visual.overpassGroup.On = node.layer > 0;
        Visual.SetRenderLayer(node.layer == 0 ? 0 : 2);
    }

    /// <summary>Fades a bridge, so that the car below is visible, or shows it again.</summary>
    public void SetFaded(bool isFaded, bool animate)
    {
        // Without a track or a visual the request is dropped, not stored for later: _isFaded
        // changes only when a visual receives the new state.
        if (isFaded == _isFaded || _track == null || Visual == null)
            return;
        _isFaded = isFaded;
        Visual.Fade(isFaded, animate);
    }

    public void DoFullFadeIn() => Visual?.Appear();

    /// <summary>Whether a circle touches the road.</summary>
    public bool Carries(Vector2 place, float radius)
    {
        // The place is in the space of the tile's parent. The inverse matrix takes it into the
        // tile's own space, where RoadShape measures, so rotation and mirroring need no special
        // case. The radius widens the road: a centre less than one radius beyond the edge still
        // counts. An unplaced tile carries nothing.
        if (TrackNode == null || !Matrix3x2.Invert(Node.ToAbove(Node.Parent!), out var inside))
            return false;
        return RoadShape.Distance(TrackNode.Rule.TileType, Vector2.Transform(place, inside)) < RoadShape.HalfWidth + radius;
    }

    /// <summary>Returns the visual part to its pool. The physical part stays for the next use.</summary>
    public override void Reset()
    {
        // Must come before _track is cleared, because both the fade reset and the release need it.
        ReleaseVisual();
        (_track, TrackNode) = (null, null);
        base.Reset();
    }

    private void ReleaseVisual()
    {
        // Undo the fade while the visual is still attached, so that _isFaded is false again for
        // the next visual.
        SetFaded(false, animate: false);
        if (Visual is { } visual)
            _track?.TileSpawner.Release(visual);
        Visual = null;
    }

    public override SegregatedAssetManifest GenerateAssetManifest()
    {
        // The result depends on the current parts: a tile that was never set up adds no key, and
        // after Reset only the physical key is left.
        var manifest = base.GenerateAssetManifest();
        if (Visual != null)
            manifest.assetKeys.Add(Visual.key);
        if (Physical != null)
            manifest.assetKeys.Add(Physical.key);
        return manifest;
    }

    /// <summary>
    /// The template is an empty holder. Setup adds the parts.
    /// </summary>
    [Template(Key)]
    private static Node Build() => new Node(Key).Add<RacetrackTile>().Node;
}

/// <summary>Look of one shape of tile in one type of road.</summary>
public sealed class RacetrackTileVisual : ConfigurableMinigameAsset
{
    /// <summary>
    /// The times are in seconds. Seen is the alpha that remains when Dither is 1.
    /// </summary>
    private const float Side = 1600,
        FadeTime = 2,
        AppearTime = 0.25f,
        Seen = 0.3f;

    private static readonly Rgba Dimmed = new(0.75f, 0.75f, 0.75f);

    /// <summary>Pictures that fade with the tile. The first one also gets darker.</summary>
    internal SpritePicture[] ditherRenderers = [];

    /// <summary>Visible only on a bridge.</summary>
    internal Node overpassGroup = null!;

    /// <summary>0 on the ground, 2 on a bridge.</summary>
    public int sortingOrder { get; private set; }

    /// <summary>
    /// How far the pictures are faded: 0 is opaque and 1 is a fully faded bridge. Values above 1
    /// are allowed, and Appear uses one.
    /// </summary>
    private float Dither
    {
        get;
        set
        {
            field = value;
            // Alpha is 1 - value * 0.7: 0.5 gives 0.65 and 1 gives 0.3. At 1.5 the result would be
            // -0.05, so the clamp makes it 0.
            foreach (var picture in ditherRenderers)
                picture.Color = picture.Color.WithAlpha(Math.Clamp(1 - value * (1 - Seen), 0, 1));
        }
    }

    public void SetRenderLayer(int order)
    {
        sortingOrder = order;
        SetSortingOrder(order);
    }

    internal void Fade(bool away, bool animate)
    {
        var seconds = animate ? FadeTime : 0;
        // Fade and Appear both drive Dither, so a running tween has to stop before another starts.
        Tweens.Kill(this);
        // Fading away starts from opaque, wherever a stopped tween left the value. Fading back
        // starts from the current value: from 0.5, alpha rises from 0.65 to 1.
        if (away)
            Dither = 0;
        // Needs at least one picture, with the road first.
        var road = ditherRenderers[0];
        var (from, to) = (road.Color, away ? Dimmed : Rgba.White);
        var begin = Dither;
        TweenExtensions.Value(
            this,
            () => 0,
            share =>
            {
                // Colour first, then Dither: its setter replaces whatever alpha the blend wrote.
                road.Color = Rgba.Lerp(from, to, share);
                Dither = float.Lerp(begin, away ? 1 : 0, share);
            },
            1,
            seconds
        );
    }

    internal void Appear()
    {
        Tweens.Kill(this);
        // Starts past full fade, at alpha 0. The tile begins to show once Dither falls below about
        // 1.43.
        Dither = 1.5f;
        TweenExtensions.Value(this, () => Dither, v => Dither = v, 0, AppearTime);
    }

    /// <summary>
    /// The arguments only choose the pictures: "boards" and "turn-wide" give
    /// "race/boards-turn-wide" and "race/bridge-turn-wide". The road picture must stay first in the
    /// array, because Fade darkens that one.
    /// </summary>
    private static Node Build(string road, string piece)
    {
        var node = new Node("Road");
        node.Box.Size = new(Side);
        var visual = node.Add<RacetrackTileVisual>();
        visual.overpassGroup = node.Fill("Bridge");
        visual.ditherRenderers = [node.Fill("Road").Picture($"race/{road}-{piece}"), visual.overpassGroup.Picture($"race/bridge-{piece}")];
        visual.DetectSpriteRenderers();
        return node;
    }

    /// <summary>
    /// Each template name must equal VisualKey for its road type and shape. A new road type needs
    /// all five shapes, since the config's Clamp looks only for the Straight one.
    /// </summary>
    [Template("RacetrackTileVisual_Road_Straight")]
    private static Node BuildRoad0() => Build("road", "straight");

    [Template("RacetrackTileVisual_Road_StraightDiagonal")]
    private static Node BuildRoad1() => Build("road", "straight-diagonal");

    [Template("RacetrackTileVisual_Road_Turn")]
    private static Node BuildRoad2() => Build("road", "turn");

    [Template("RacetrackTileVisual_Road_TurnRotated")]
    private static Node BuildRoad3() => Build("road", "turn-rotated");

    [Template("RacetrackTileVisual_Road_TurnWide")]
    private static Node BuildRoad4() => Build("road", "turn-wide");

    [Template("RacetrackTileVisual_Boards_Straight")]
    private static Node BuildBoards0() => Build("boards", "straight");

    [Template("RacetrackTileVisual_Boards_StraightDiagonal")]
    private static Node BuildBoards1() => Build("boards", "straight-diagonal");

    [Template("RacetrackTileVisual_Boards_Turn")]
    private static Node BuildBoards2() => Build("boards", "turn");

    [Template("RacetrackTileVisual_Boards_TurnRotated")]
    private static Node BuildBoards3() => Build("boards", "turn-rotated");

    [Template("RacetrackTileVisual_Boards_TurnWide")]
    private static Node BuildBoards4() => Build("boards", "turn-wide");

    [Template("RacetrackTileVisual_Lights_Straight")]
    private static Node BuildLights0() => Build("lights", "straight");

    [Template("RacetrackTileVisual_Lights_StraightDiagonal")]
    private static Node BuildLights1() => Build("lights", "straight-diagonal");

    [Template("RacetrackTileVisual_Lights_Turn")]
    private static Node BuildLights2() => Build("lights", "turn");

    [Template("RacetrackTileVisual_Lights_TurnRotated")]
    private static Node BuildLights3() => Build("lights", "turn-rotated");

    [Template("RacetrackTileVisual_Lights_TurnWide")]
    private static Node BuildLights4() => Build("lights", "turn-wide");
}

/// <summary>Kerbs of one shape of tile, and the places for a finish line.</summary>
public sealed class RacetrackTilePhysical : ConfigurableMinigameAsset
{
    private const float Side = 1600;

    /// <summary>
    /// The tile's BoundaryColliders hands out this same list, so a collider added there stays with
    /// the part until it is removed.
    /// </summary>
    public List<Collider> boundaryColliders { get; private set; } = [];

    /// <summary>At both ends of the tile, pointing outwards.</summary>
    public List<Node> finishLineLocations { get; private set; } = [];

    private static Node Build(RacetrackTile.TileType type)
    {
        var node = new Node("Hull");
        var physical = node.Add<RacetrackTilePhysical>();
        node.Add<Body>();
        // One kerb on each side of the middle line. Carries uses the same half width, so kerbs and
        // road test agree.
        foreach (var right in (ReadOnlySpan<float>)[-RoadShape.HalfWidth, RoadShape.HalfWidth])
        {
            var kerb = new Node("Kerb", node);
            kerb.Box.Size = new(Side);
            var line = kerb.Add<Collider>();
            (line.Form, line.Friction) = (ColliderForm.Line, 0);
            // The outline is in shares of the box, while the shape is measured from the tile's
            // centre: -800 becomes 0, 0 becomes 0.5 and 800 becomes 1.
            line.Outline = [.. RoadShape.Beside(type, right).Select(place => place / Side + new Vector2(0.5f))];
            physical.boundaryColliders.Add(line);
        }
        foreach (var (place, direction) in RoadShape.Ends(type))
            physical.finishLineLocations.Add(new("FinishLocation", node) { Position = place, Angle = Heading.Of(direction) });
        return node;
    }

    /// <summary>
    /// One template for each shape, shared by all road types. The name must equal PhysicalKey for
    /// the type that is passed.
    /// </summary>
    [Template("RacetrackTilePhysical_Straight")]
    private static Node BuildStraight() => Build(RacetrackTile.TileType.Straight);

    [Template("RacetrackTilePhysical_StraightDiagonal")]
    private static Node BuildDiagonal() => Build(RacetrackTile.TileType.StraightDiagonal);

    [Template("RacetrackTilePhysical_Turn")]
    private static Node BuildTurn() => Build(RacetrackTile.TileType.Turn);

    [Template("RacetrackTilePhysical_TurnRotated")]
    private static Node BuildRotated() => Build(RacetrackTile.TileType.TurnRotated);

    [Template("RacetrackTilePhysical_TurnWide")]
    private static Node BuildWide() => Build(RacetrackTile.TileType.TurnWide);
}
