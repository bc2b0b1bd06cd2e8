using System.Numerics;

namespace Velmora;

public abstract class ObstacleConfig : MinigameAssetConfig
{
    /// <summary>Position along the course.</summary>
    public float xPos;

    /// <summary>Whether each round chooses the gap at random.</summary>
    public bool randomize;
}

public interface IObstacle : IMinigameAsset
{
    /// <summary>Points at which the squid can pass, in the coordinates of the course.</summary>
    List<Vector2> GapPositions { get; }

    bool IsFixedPosition { get; }

    /// <summary>Called at the start of play, for all obstacles from left to right.</summary>
    /// <param name="previousObstacle">The previous obstacle, or null for the first one.</param>
    void Init(MG_RereRazov.RereRazovConfig gameConfig, IObstacle? previousObstacle);

    void UpdateConfig(ObstacleConfig config);

    /// <summary>Called when the squid hits the obstacle.</summary>
    void Shake();
}

/// <summary>An obstacle of the course. It stands on the middle line and is as high as the course.</summary>
public abstract class Obstacle<T> : ConfigurableMinigameAsset<T>, IObstacle, IHasWorkspaceItem
    where T : ObstacleConfig, new()
{
    private const float ShakeTime = 0.3f,
        ShakeWay = 9,
        Reach = 2 * RereRazovTemplate.Height;

    [Inject]
    protected readonly ISeededRandom MG_Random = null!;

    private readonly List<Vector2> _gapPositions = [];

    /// <summary>Parts that shake. The colliders keep still.</summary>
    internal List<Node> Art { get; } = [];

    /// <summary>Maximum slope of the path to a gap that the round chooses.</summary>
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

    /// <summary>Limits a height or position from a level. A column without end would take for ever to draw.</summary>
    protected static float Within(float value) => float.IsNaN(value) ? 0 : Math.Clamp(value, -Reach, Reach);

    protected abstract void PopulateGaps();
    public abstract GameLabWorkspaceItem SetupWorkspaceItem();

    /// <summary>Adds the points at which the squid can pass a gap.</summary>
    protected void AddGap(Node gap)
    {
        var area = gap.Box.Area;
        foreach (var y in GapChoice.SplitGap(gap.Position.Y, area.Y, area.Height))
            _gapPositions.Add(new(config!.xPos, y));
    }

    /// <summary>Replaces the insets of a part by anchors, so that the parts beside it can be anchored to its edges.</summary>
    protected virtual void AdjustAnchors(Node child)
    {
        var (box, size) = (child.Box, Node.Box.Size);
        if (size.X == 0 || size.Y == 0)
            return;
        var (min, max) = (box.AnchorMin + box.InsetMin / size, box.AnchorMax + box.InsetMax / size);
        (box.AnchorMin, box.AnchorMax) = (min, max);
        box.InsetMin = box.InsetMax = Vector2.Zero;
    }

    /// <summary>Creates an empty obstacle as high as the course.</summary>
    internal static TAsset New<TAsset>(string name, float width)
        where TAsset : Obstacle<T>, new()
    {
        var node = new Node(name);
        node.Box.Size = new(width, RereRazovTemplate.Height);
        return node.Add<TAsset>();
    }
}
