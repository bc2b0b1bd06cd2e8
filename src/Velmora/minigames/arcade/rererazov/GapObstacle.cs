/*
 * Builds and runs a wall made of two columns with a gap between them. Build creates the three
 * nodes, ProcessConfig lays them out from the config, and Init, called once the obstacle to the
 * left is ready, may draw a new gap centre and start the swing. AdjustAnchors ties the columns to
 * the edges of the gap, so they follow a changed gap once it has run again. GapPositions is filled
 * in ProcessConfig and keeps the resting place while the gap swings.
 */
namespace Velmora;

/// <summary>A wall with one gap. The round may choose the position of the gap, and the gap may move up and down.</summary>
public abstract class GapObstacle<T> : Obstacle<T>
    where T : GapObstacle.GapObstacleConfig, new()
{
    private const float FirstSwing = 150,
        Swing = 300,
        SwingTime = 4,
        AtHome = 0.01f,
        OutOfReach = Look.Width;

    private Node top = null!,
        gap = null!,
        bottom = null!;
    /// <summary>
    /// _gapYPos is the resting centre, by which AnimatePosition recognises the first movement.
    /// _gapPositionBound is how far the centre may lie from the middle line before the gap crosses
    /// an edge of the course.
    /// </summary>
    private float _gapYPos,
        _gapPositionBound;
    private Tween? _activeTween;

    public Node Gap => gap;

    public override bool IsFixedPosition => !config!.gapMoves && !config.gapScales && !config.randomize;

    public override Task ProcessConfig()
    {
        Node.Position = new(config!.xPos, 0);
        _gapYPos = Within(config.gapPosition);
        gap.Position = new(gap.Position.X, _gapYPos);
        gap.Box.Height = Within(config.gapSize);
        // Must come before base.ProcessConfig, which measures the gap's box to refill
        // GapPositions.
        AdjustAnchors(gap);
        return base.ProcessConfig();
    }

    public override void Init(MG_RereRazov.RereRazovConfig gameConfig, IObstacle? previousObstacle)
    {
        base.Init(gameConfig, previousObstacle);
        // A gap as high as the course or higher gives a bound of 0. A negative bound would make
        // Math.Clamp in DrawCenter throw, because its minimum would exceed its maximum.
        _gapPositionBound = MathF.Max(0, (RereRazovTemplate.Height - Within(config!.gapSize)) / 2);
        if (config.randomize)
        {
            // The drawn centre goes into the config because ProcessConfig reads it from there. If
            // no try fits, the position from the level stays.
            config.gapPosition =
                GapChoice.DrawCenter(MG_Random, previousObstacle?.GapPositions, config.xPos, maxSlope, _gapPositionBound)
                ?? config.gapPosition;
        }
        // The layout and GapPositions are finished when this call returns, because the overrides
        // do their work before they hand over the task. The Init of the next obstacle relies on
        // that.
        _ = ProcessConfig();
        if (!config.gapMoves)
            return;
        // These draws share the round's random numbers, so adding, dropping or reordering one
        // changes the gaps drawn after it.
        var direction = MG_Random.Next() % 2 != 0 ? -1 : 1;
        AnimatePosition(direction, MG_Random.Next(5) * 0.1f);
    }

    /// <summary>Moves the gap a short distance first, then the whole distance back and forth.</summary>
    private void AnimatePosition(int direction, float delay)
    {
        var from = gap.Position.Y;
        // From rest at 0 with direction 1, the gap goes to 150, then to 150 - 300 = -150, then
        // back to 150, in 4 seconds each time. At the ends it is far from _gapYPos, so the whole
        // swing applies.
        var first = MathF.Abs(_gapYPos - from) < AtHome;
        var target = from + direction * (first ? FirstSwing : Swing);
        if (first && MathF.Abs(target) > _gapPositionBound)
            target = _gapPositionBound * direction;
        // Keep the speed when the edge of the course shortens the first movement.
        var time = first ? SwingTime * MathF.Abs(target - from) / FirstSwing : SwingTime;
        // Each end starts the next movement in the opposite direction, so the chain runs until
        // OnDestroy kills the current tween.
        _activeTween = TweenExtensions
            .Value(gap, () => gap.Position.Y, MoveGap, target, time)
            .Ease(Ease.Linear)
            .Delay(delay)
            .OnEnd(() => AnimatePosition(-direction, 0));
    }

    private void MoveGap(float y)
    {
        gap.Position = new(gap.Position.X, y);
        // Skip walls out of view: changing their colliders in every frame is slow on a long course.
        if (MathF.Abs(Node.WorldPosition.X) < OutOfReach)
            AdjustAnchors(gap);
    }

    protected override void OnDestroy() => _activeTween?.Kill();

    protected override void AdjustAnchors(Node child)
    {
        base.AdjustAnchors(child);
        // If the gap covers the anchors 0.4 to 0.6, the top column begins at 0.6 and the bottom
        // column ends at 0.4.
        top.Box.AnchorMin = new(child.Box.AnchorMin.X, child.Box.AnchorMax.Y);
        bottom.Box.AnchorMax = new(child.Box.AnchorMax.X, child.Box.AnchorMin.Y);
    }

    protected override void PopulateGaps() => AddGap(gap);

    /// <param name="kind">Kind of the columns' sprites.</param>
    internal static Node Build<TAsset>(string kind, bool tinted = false)
        where TAsset : GapObstacle<T>, new()
    {
        var asset = New<TAsset>("Wall", ColumnArt.Width);
        (asset.top, asset.bottom, asset.gap) = (asset.Node.Fill("Top"), asset.Node.Fill("Bottom"), asset.Node.Fill("Gap"));
        (asset.gap.Box.AnchorMin, asset.gap.Box.AnchorMax) = (new(0, 0.5f), new(1, 0.5f));
        var (upper, lower) = (ColumnArt.On(asset.top, kind, hangs: true, tinted), ColumnArt.On(asset.bottom, kind, hangs: false, tinted));
        asset.Art.AddRange([upper.Node, lower.Node]);
        if (tinted)
            asset.Node.Add<ConfigurableComponent_Tint>().ColoredGraphics = [new(upper, lower)];
        asset.DetectChildComponents();
        return asset.Node;
    }
}

public sealed class GapObstacle : GapObstacle<GapObstacle.GapObstacleConfig>
{
    /// <summary>
    /// Not sealed, because the tinted obstacle extends it and the generic base accepts derived
    /// configs.
    /// </summary>
    public class GapObstacleConfig : ObstacleConfig
    {
        /// <summary>
        /// gapPosition is the centre measured from the middle line, so 0 is the middle of the
        /// course.
        /// </summary>
        public float gapSize = 300,
            gapPosition;
        public bool gapMoves,
            gapScales;
    }

    public override GameLabWorkspaceItem SetupWorkspaceItem() => Node.Add<GapObstacleWorkspaceItem>().Setup(this);

    [Template("RR_Reef_Gap")]
    private static Node BuildReef() => Build<GapObstacle>("reef");

    [Template("RR_Pier_Gap")]
    private static Node BuildPier() => Build<GapObstacle>("pier");
}

public sealed class TintedGapObstacle : GapObstacle<TintedGapObstacle.TintedGapObstacleConfig>
{
    public sealed class TintedGapObstacleConfig : GapObstacle.GapObstacleConfig, ITintConfig
    {
        public Rgba[]? tintColors { get; set; } = [];
    }

    public override GameLabWorkspaceItem SetupWorkspaceItem() => Node.Add<TintedGapObstacleWorkspaceItem>().Setup(this);

    [Template("RR_Rings_Gap")]
    private static Node BuildRings() => Build<TintedGapObstacle>("rings", tinted: true);
}
