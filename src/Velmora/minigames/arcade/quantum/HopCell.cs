namespace Velmora;

/// <summary>One tile of the field: both of its looks lie ready.</summary>
public sealed class HopCell : Component
{
    private const float Pale = 0.45f;

    private Node? _safe,
        _danger;
    private Sleeper? _sleeper;
    private IReadOnlyList<OpacityGroup> _things = [];

    public bool Safe { get; private set; }

    public bool Awake
    {
        set => _sleeper?.Awake = value;
    }

    /// <summary>What the hero can't reach is scenery, and pale.</summary>
    internal bool Near
    {
        set
        {
            foreach (var thing in _things)
                thing.Alpha = value ? 1 : Pale;
        }
    }

    /// <summary>Takes copies of the finished tiles.</summary>
    internal void Dress(Node safe, Node danger)
    {
        _safe?.Destroy();
        _danger?.Destroy();
        (_safe, _danger) = (safe.Clone(Node), danger.Clone(Node));
        foreach (var tile in (ReadOnlySpan<Node>)[_safe, _danger])
            tile.StretchToParent();
        _sleeper = _danger.Below<Sleeper>(true);
        _things = Node.AllBelow<OpacityGroup>(true);
    }

    internal void Show(bool safe, int index)
    {
        Safe = safe;
        Node.Name = $"{(safe ? "safe" : "danger")}Cell_{index:D2}";
        (_safe!.On, _danger!.On) = (safe, !safe);
    }
}
