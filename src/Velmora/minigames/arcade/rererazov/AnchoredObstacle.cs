/*
 * Builds and lays out columns that leave one opening at the far edge of the course. The height of
 * the gap is the only measure that is set; the column takes whatever is left, because its inner
 * edge is tied to the gap's anchors. Build creates the nodes for a template, Init may draw a
 * random gap height that suits the previous obstacle, and ProcessConfig turns the config into a
 * layout. The sealed classes at the end bind the generic base to a config and register the
 * templates.
 */
namespace Velmora;

/// <summary>A column with one gap, between its free end and the opposite edge of the course.</summary>
public abstract class AnchoredObstacle<T> : Obstacle<T>
    where T : AnchoredObstacle.AnchoredObstacleConfig, new()
{
    private Node obstacle = null!,
        gap = null!,
        _cap = null!;

    public Node Obstacle => obstacle;
    public Node Gap => gap;

    /// <summary>The free end.</summary>
    public Node Cap => _cap;

    /// <summary>Whether the column hangs from the surface.</summary>
    public bool IsAnchoredTop => gap.Box.Pivot.Y == 0;

    public override bool IsFixedPosition => !config!.randomize;

    /// <summary>
    /// Applies the config to the nodes. The gap needs its height before AdjustAnchors runs, because
    /// the column is fitted to the gap.
    /// </summary>
    public override Task ProcessConfig()
    {
        Node.Position = new(config!.xPos, 0);
        gap.Box.Height = Within(config.gapHeight);
        AdjustAnchors(gap);
        return base.ProcessConfig();
    }

    public override void Init(MG_RereRazov.RereRazovConfig gameConfig, IObstacle? previousObstacle)
    {
        base.Init(gameConfig, previousObstacle);
        if (config!.randomize)
        {
            // The pivot of the gap lies on the edge of the course that the column does not touch,
            // so this value does not depend on the gap's height.
            var edge = gap.Position.Y;
            // The gap grows away from that edge: upwards from it under a hanging column, so the
            // offset is 0, and downwards over a standing one, so it is minus the height. At an
            // edge of 900, a height of 300 starts at 600.
            var height = GapChoice.DrawHeight(
                MG_Random,
                previousObstacle?.GapPositions,
                config.xPos,
                maxSlope,
                height => GapChoice.SplitGap(edge, IsAnchoredTop ? 0 : -height, height)
            );
            // Null means that no height was drawn, and the configured one stays.
            config.gapHeight = height ?? config.gapHeight;
        }
        // Needed in both cases, since a drawn height has so far only changed the config.
        _ = ProcessConfig();
    }

    /// <summary>
    /// Joins the column to the gap. If the gap's anchors span 0 to 0.3 under a hanging column, the
    /// column starts at 0.3. Over a standing column a gap from 0.7 to 1 ends the column at 0.7. The
    /// base call must come first, because the anchors are read after it.
    /// </summary>
    protected override void AdjustAnchors(Node child)
    {
        base.AdjustAnchors(child);
        if (IsAnchoredTop)
            obstacle.Box.AnchorMin = new(child.Box.AnchorMin.X, child.Box.AnchorMax.Y);
        else
            obstacle.Box.AnchorMax = new(child.Box.AnchorMax.X, child.Box.AnchorMin.Y);
    }

    protected override void PopulateGaps() => AddGap(gap);

    /// <param name="kind">Kind of the column's sprites.</param>
    internal static Node Build<TAsset>(string kind, bool hangs, bool tinted = false)
        where TAsset : AnchoredObstacle<T>, new()
    {
        var asset = New<TAsset>("Column", ColumnArt.Width);
        asset.obstacle = asset.Node.Fill("Obstacle");
        asset.gap = asset.Node.Fill("Gap");
        // Edge 0 is the bottom and 1 the top. A hanging column has its gap at the bottom, with
        // pivot 0, and IsAnchoredTop later reads the direction back from that pivot.
        var (edge, box) = (hangs ? 0 : 1, asset.gap.Box);
        (box.AnchorMin, box.AnchorMax, box.Pivot) = (new(0, edge), new(1, edge), new(0.5f, edge));
        var art = ColumnArt.On(asset.obstacle, kind, hangs, tinted);
        asset.Art.Add(art.Node);
        asset._cap = asset.obstacle.Fill("Cap");
        (asset._cap.Box.AnchorMin, asset._cap.Box.AnchorMax, asset._cap.Box.Pivot) = (
            new(0, 1 - edge),
            new(1, 1 - edge),
            new(0.5f, 1 - edge)
        );
        (asset._cap.Box.Height, asset._cap.Box.Place) = (ColumnArt.Width, default);
        if (tinted)
            asset.Node.Add<ConfigurableComponent_Tint>().ColoredGraphics = [new(art)];
        asset.DetectChildComponents();
        return asset.Node;
    }
}

public sealed class AnchoredObstacle : AnchoredObstacle<AnchoredObstacle.AnchoredObstacleConfig>
{
    /// <summary>
    /// Nested in the class without a type parameter, so that the generic base can name it in its
    /// constraint. It is left open because the tinted config derives from it.
    /// </summary>
    public class AnchoredObstacleConfig : ObstacleConfig
    {
        /// <summary>
        /// Overwritten by Init when the obstacle is randomized and a height was drawn.
        /// </summary>
        public float gapHeight = 300;
    }

    public override GameLabWorkspaceItem SetupWorkspaceItem() => Node.Add<AnchoredObstacleWorkspaceItem>().Setup(this);

    /// <summary>
    /// Bottom and top in the template names tell where the column is attached, not where its gap
    /// is.
    /// </summary>
    [Template("RR_Reef_Bottom")]
    private static Node BuildReef() => Build<AnchoredObstacle>("reef", hangs: false);

    [Template("RR_Reef_Top")]
    private static Node BuildHangingReef() => Build<AnchoredObstacle>("reef", hangs: true);

    [Template("RR_Pier_Bottom")]
    private static Node BuildPier() => Build<AnchoredObstacle>("pier", hangs: false);

    [Template("RR_Pier_Top")]
    private static Node BuildHangingPier() => Build<AnchoredObstacle>("pier", hangs: true);
}

public sealed class TintedAnchoredObstacle : AnchoredObstacle<TintedAnchoredObstacle.TintedAnchoredObstacleConfig>
{
    public sealed class TintedAnchoredObstacleConfig : AnchoredObstacle.AnchoredObstacleConfig, ITintConfig
    {
        public Rgba[]? tintColors { get; set; } = [];
    }

    public override GameLabWorkspaceItem SetupWorkspaceItem() => Node.Add<TintedAnchoredObstacleWorkspaceItem>().Setup(this);

    public override bool IsFixedPosition => true;

    [Template("RR_Rings_Bottom")]
    private static Node BuildRings() => Build<TintedAnchoredObstacle>("rings", hangs: false, tinted: true);

    [Template("RR_Rings_Top")]
    private static Node BuildHanging() => Build<TintedAnchoredObstacle>("rings", hangs: true, tinted: true);
}
