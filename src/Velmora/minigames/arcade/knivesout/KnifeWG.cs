namespace Velmora;

/// <summary>One knife: it waits in the queue, flies, sticks in the wheel or has fallen.</summary>
public sealed class KnifeWG : Component
{
    internal const float NotStuck = -1,
        Fallen = -2;

    /// <summary>Holds the art; it may tremble while the knife itself is moved.</summary>
    internal Node art = null!;

    /// <summary>Lines of air behind a flying knife.</summary>
    internal Node wind = null!;

    /// <summary>The wheel's angle when it stuck, from 0 to 360; below 0 it does not stick.</summary>
    public float angle { get; internal set; } = NotStuck;

    public bool thrown { get; internal set; }
    public int index { get; internal set; }
    public bool Sticks => angle >= 0;
}
