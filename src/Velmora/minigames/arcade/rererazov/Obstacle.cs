using System.Numerics;

namespace Velmora;

public abstract class ObstacleConfig : MinigameAssetConfig
{
    /// <summary>Along the course.</summary>
    public float xPos;

    /// <summary>Each round chooses the height of the gap.</summary>
    public bool randomize;
}

public interface IObstacle : IMinigameAsset
{
    /// <summary>Where one gets through, in the coordinates of the course.</summary>
    List<Vector2> GapPositions { get; }

    bool IsFixedPosition { get; }

    /// <summary>At the start of play, from left to right.</summary>
    /// <param name="previousObstacle">The one before it; none for the first.</param>
    void Init(MG_RereRazov.RereRazovConfig gameConfig, IObstacle? previousObstacle);

    void UpdateConfig(ObstacleConfig config);

    /// <summary>Something swam against it.</summary>
    void Shake();
}

/// <summary>Something to swim round. It stands on the middle line of the course and is as high as the course.</summary>
public abstract class Obstacle<T> : ConfigurableMinigameAsset<T>, IObstacle, IHasWorkspaceItem
    where T : ObstacleConfig, new()
{
    private const float ShakeTime = 0.3f,
        ShakeWay = 9,
        Reach = 2 * RereRazovTemplate.Height;

    [Inject]
    protected readonly ISeededRandom MG_Random = null!;

    private readonly List<Vector2> _gapPositions = [];

    /// <summary>What shakes; the hull stays where it is.</summary>
    internal List<Node> Art { get; } = [];

    /// <summary>How steep the way to a gap may be that the round chooses.</summary>
    protected float maxSlope { get; private set; }

    public List<Vector2> GapPositions => _gapPositions;
    public virtual bool IsFixedPosition => true;

    public virtual void Init(MG_RereRazov.RereRazovConfig gameConfig, IObstacle? previousObstacle) =>
        maxSlope = gameConfig.maxGapDifference / GapChoice.SlopeLength;

    public void UpdateConfig(ObstacleConfig config) => _ = Setup((T)config);

    public void Shake()
    {
        foreach (var art in Art)
        {
            Tweens.Complete(art);
            art.Shake(ShakeTime, ShakeWay);
        }
    }

    public override Task ProcessConfig()
    {
        _gapPositions.Clear();
        PopulateGaps();
        return base.ProcessConfig();
    }

    /// <summary>
    /// A height or a place as the level says, but never far outside the course: a column without end would be drawn without end.
    /// </summary>
    protected static float Within(float value) => float.IsNaN(value) ? 0 : Math.Clamp(value, -Reach, Reach);

    protected abstract void PopulateGaps();
    public abstract GameLabWorkspaceItem SetupWorkspaceItem();

    /// <summary>Adds the points of a free band.</summary>
    protected void AddGap(Node gap)
    {
        var area = gap.Box.Area;
        foreach (var y in GapChoice.SplitGap(gap.Position.Y, area.Y, area.Height))
            _gapPositions.Add(new(config!.xPos, y));
    }

    /// <summary>From now on the part is held by its anchors alone, and its neighbours can meet it there.</summary>
    protected virtual void AdjustAnchors(Node child)
    {
        var (box, size) = (child.Box, Node.Box.Size);
        if (size.X == 0 || size.Y == 0)
            return;
        var (min, max) = (box.AnchorMin + box.InsetMin / size, box.AnchorMax + box.InsetMax / size);
        (box.AnchorMin, box.AnchorMax) = (min, max);
        box.InsetMin = box.InsetMax = Vector2.Zero;
    }

    /// <summary>The empty obstacle of a template, as high as the course.</summary>
    internal static TAsset New<TAsset>(string name, float width)
        where TAsset : Obstacle<T>, new()
    {
        var node = new Node(name);
        node.Box.Size = new(width, RereRazovTemplate.Height);
        return node.Add<TAsset>();
    }
}
