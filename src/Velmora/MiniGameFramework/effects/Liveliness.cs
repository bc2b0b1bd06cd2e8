using System.Numerics;

namespace Velmora;

/// <summary>
/// Simple animations for objects on a board. <see cref="Rock"/> and <see cref="Breathe"/> run until they are called again with
/// false, which also restores the object.
/// </summary>
public static class Liveliness
{
    private const float Period = 0.5f,
        BreathPeriod = 1;

    /// <param name="rest">Angle of the object when it does not move.</param>
    public static void Rock(this Node node, bool on, float degrees = 6, float rest = 0, float period = Period) =>
        Swing(node, "rock", on, period, t => node.Angle = rest + degrees * MathF.Sin(t * MathF.Tau));

    public static void Breathe(this Node node, bool on, float scale = 1.03f, float period = BreathPeriod, float delay = 0) =>
        Swing(node, "breathe", on, period, t => node.Scale = new(1 + (scale - 1) * (1 - MathF.Cos(t * MathF.Tau)) / 2), delay);

    public static void Hop(this Node node, float height = 24, float seconds = 0.3f, float delay = 0) =>
        node.PunchPlace(new Vector2(0, height), seconds, 1, 0).Delay(delay);

    /// <summary>Lets the objects hop one after another.</summary>
    public static void HopInTurn(this IEnumerable<Node> things, float height = 24, float between = 0.06f)
    {
        var delay = 0f;
        foreach (var thing in things)
            thing.Hop(height, delay: delay += between);
    }

    private static void Swing(Node node, string kind, bool on, float period, Action<float> set, float delay = 0)
    {
        Tweens.KillId((node, kind));
        set(0);
        if (on)
            TweenExtensions.Value(node, () => 0f, set, 1, period).Ease(Ease.Linear).Loops(-1).Delay(delay).Id((node, kind));
    }
}
