namespace Velmora;

/// <summary>A tile of the field. It holds a safe and a dangerous look and shows one of them.</summary>
public sealed class HopCell : Component
{
    private Node? _safe,
        _danger;
    private Sleeper? _sleeper;

    public bool Safe { get; private set; }

    public bool Awake
    {
        set => _sleeper?.Awake = value;
    }

    /// <summary>Copies the loaded tiles into this cell.</summary>
    internal void Dress(Node safe, Node danger)
    {
        _safe?.Destroy();
        _danger?.Destroy();
        (_safe, _danger) = (safe.Clone(Node), danger.Clone(Node));
        foreach (var tile in (ReadOnlySpan<Node>)[_safe, _danger])
            tile.StretchToParent();
        _sleeper = _danger.FindChild<Sleeper>(true);
    }

    internal void Show(bool safe, int index)
    {
        Safe = safe;
        Node.Name = $"{(safe ? "safe" : "danger")}Cell_{index:D2}";
        (_safe!.On, _danger!.On) = (safe, !safe);
    }
}
