/*
 * Builds and lays out obstacles that float between two openings. Build creates the obstacle, its
 * collider, its picture and both gaps for a template. ProcessConfig then sizes and places the
 * obstacle from the config, and AdjustAnchors lets the gaps fill the space that remains above and
 * below it. The picture and the collider share one parent node, so that they are flipped together.
 * The sealed classes at the end supply the config types and the sprites with their collider
 * shares.
 */
using System.Numerics;

namespace Velmora;

/// <summary>An obstacle in open water, with a gap above and a gap below.</summary>
public abstract class FloatingObstacle<T> : Obstacle<T>
    where T : FloatingObstacle.FloatingObstacleConfig, new()
{
    /// <summary>
    /// The last node is the parent of both the collider and the picture. The gaps are siblings of
    /// the obstacle, so flipping does not touch them.
    /// </summary>
    private Node obstacle = null!,
        topGap = null!,
        bottomGap = null!,
        _obstacleArt = null!;

    public Node Obstacle => obstacle;

    public override bool IsFixedPosition => !config!.randomize;

    /// <summary>
    /// Applies the config to the nodes. Size and position must be set before AdjustAnchors, because
    /// the gaps are fitted to the result.
    /// </summary>
    public override Task ProcessConfig()
    {
        Node.Position = new(config!.xPos, 0);
        Node.Box.Width = Within(config.obstacleSize);
        // Counts from the middle of the course, since Build anchors the obstacle at half the
        // height. Its x position is kept.
        obstacle.Position = new(obstacle.Position.X, Within(config.obstaclePosition));
        // Takes the width that Within has already limited, so the obstacle stays square.
        obstacle.Box.Height = Node.Box.Width;
        AdjustAnchors(obstacle);
        // Mirrors the collider along with the picture, which matters for shapes that are not
        // symmetric.
        _obstacleArt.Scale = new(config.flipX ? -1 : 1, config.flipY ? -1 : 1);
        return base.ProcessConfig();
    }

    public override void Init(MG_RereRazov.RereRazovConfig gameConfig, IObstacle? previousObstacle)
    {
        base.Init(gameConfig, previousObstacle);
        // Comes after the base call, so that the layout uses the config as it stands then.
        _ = ProcessConfig();
    }

    /// <summary>
    /// Lets the gaps end where the obstacle begins. If its anchors span 0.4 to 0.6, the top gap
    /// starts at 0.6 and the bottom gap ends at 0.4. The outer edges of the gaps stay as Build made
    /// them.
    /// </summary>
    protected override void AdjustAnchors(Node child)
    {
        base.AdjustAnchors(child);
        topGap.Box.AnchorMin = new(child.Box.AnchorMin.X, child.Box.AnchorMax.Y);
        bottomGap.Box.AnchorMax = new(child.Box.AnchorMax.X, child.Box.AnchorMin.Y);
    }

    protected override void PopulateGaps()
    {
        AddGap(topGap);
        AddGap(bottomGap);
    }

    /// <param name="hull">
    /// Size of the collider as a share of the picture, without spikes and fins. It is a capsule, or a circle when both sides are equal.
    /// </param>
    internal static Node Build<TAsset>(string sprite, Vector2 hull, string? light = null)
        where TAsset : FloatingObstacle<T>, new()
    {
        var asset = New<TAsset>("Floating", 300);
        (asset.topGap, asset.bottomGap, asset.obstacle) = (
            asset.Node.Fill("TopGap"),
            asset.Node.Fill("BottomGap"),
            asset.Node.Fill("Obstacle")
        );
        (asset.obstacle.Box.AnchorMin, asset.obstacle.Box.AnchorMax) = (new(0, 0.5f), new(1, 0.5f));
        asset._obstacleArt = asset.obstacle.Fill("Flip");
        // The anchors centre the collider in the picture. For a share of 0.86 by 0.44 they run
        // from 0.07 to 0.93 across and from 0.28 to 0.72 upwards, so the collider grows with the
        // obstacle.
        var solid = asset._obstacleArt.Fill("Hull");
        (solid.Box.AnchorMin, solid.Box.AnchorMax) = ((Vector2.One - hull) / 2, (Vector2.One + hull) / 2);
        solid.Box.InsetMin = solid.Box.InsetMax = Vector2.Zero;
        (solid.Add<Collider>().Form, solid.Get<Collider>()!.Friction) = (ColliderForm.Capsule, 0);
        var art = asset._obstacleArt.Fill("Art");
        asset.Art.Add(art);
        var picture = art.Fill("Body").Picture(sprite);
        // Sits on the picture's node. The collider is not below that node but in a separate
        // branch.
        picture.Node.Add<Swell>();
        // Only obstacles with a light layer can be tinted. The layer lies over the picture and is
        // not listed among the coloured graphics, so it keeps its own colours.
        if (light != null)
        {
            picture.Node.Fill("Light").Picture(light);
            asset.Node.Add<ConfigurableComponent_Tint>().ColoredGraphics = [new(picture)];
        }
        // Comes last, when all nodes and components above are in place.
        asset.DetectChildComponents();
        return asset.Node;
    }
}

public sealed class FloatingObstacle : FloatingObstacle<FloatingObstacle.FloatingObstacleConfig>
{
    public class FloatingObstacleConfig : ObstacleConfig, IFlipXYConfig
    {
        /// <summary>
        /// Position 0 puts the obstacle at half the height of the course.
        /// </summary>
        public float obstacleSize = 300,
            obstaclePosition;
        public bool obstacleMoves;
        public bool flipX { get; set; }
        public bool flipY { get; set; }
    }

    public override GameLabWorkspaceItem SetupWorkspaceItem() => Node.Add<FloatingObstacleWorkspaceItem>().Setup(this);

    [Template("RR_Puffer")]
    private static Node BuildPuffer() => Build("puffer", 0.72f, 0.72f);

    [Template("RR_Urchin")]
    private static Node BuildUrchin() => Build("urchin", 0.74f, 0.74f);

    [Template("RR_Jellyfish")]
    private static Node BuildJellyfish() => Build("jellyfish", 0.62f, 0.84f);

    [Template("RR_Shark")]
    private static Node BuildShark() => Build("shark", 0.86f, 0.44f);

    [Template("RR_Crab")]
    private static Node BuildCrab() => Build("crab", 0.78f, 0.56f);

    [Template("RR_Buoy")]
    private static Node BuildBuoy() => Build("buoy", 0.76f, 0.76f);

    [Template("RR_Barrel")]
    private static Node BuildBarrel() => Build("barrel", 0.76f, 0.6f);

    [Template("RR_Anchor")]
    private static Node BuildAnchor() => Build("anchor", 0.5f, 0.84f);

    /// <summary>
    /// Adds the sprite folder and passes no light layer, so these obstacles get no tint component.
    /// </summary>
    private static Node Build(string sprite, float width, float height) => Build<FloatingObstacle>("squid/" + sprite, new(width, height));
}

public sealed class TintedFloatingObstacle : FloatingObstacle<TintedFloatingObstacle.TintedFloatingObstacleConfig>
{
    public sealed class TintedFloatingObstacleConfig : FloatingObstacle.FloatingObstacleConfig, ITintConfig
    {
        public Rgba[]? tintColors { get; set; } = [];
    }

    public override GameLabWorkspaceItem SetupWorkspaceItem() => Node.Add<TintedFloatingObstacleWorkspace>().Setup(this);

    /// <summary>
    /// One number sets both shares, so the collider is a circle with anchors from 0.06 to 0.94. The
    /// sprite paths are written in full, because this call goes straight to the generic Build.
    /// </summary>
    [Template("RR_SwimRing")]
    private static Node BuildRing() => Build<TintedFloatingObstacle>("squid/swim-ring", new(0.88f), "squid/swim-ring-light");
}
