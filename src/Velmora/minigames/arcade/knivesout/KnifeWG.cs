namespace Velmora;

/// <summary>A knife. It waits in the queue, flies, sticks in the wheel or has fallen.</summary>
public sealed class KnifeWG : Component
{
    internal const float NotStuck = -1,
        Fallen = -2;

    /// <summary>Holds the art, which may shake while the knife itself moves.</summary>
    internal Node art = null!;

    /// <summary>Lines of air behind a flying knife.</summary>
    internal Node wind = null!;

    /// <summary>Angle of the wheel when the knife stuck, from 0 to 360. Below 0 the knife does not stick.</summary>
    public float angle { get; internal set; } = NotStuck;

    public bool thrown { get; internal set; }
    public int index { get; internal set; }
    public bool Sticks => angle >= 0;
}
