/*
 * Fades a pulsing hand in after the squid has waited more than 0.9 seconds, and out again when the
 * wait ends.
 */
namespace Velmora;

/// <summary>A tapping hand. It appears while the squid waits for a stroke.</summary>
public sealed class TapHint : Component
{
    private const float Patience = 0.9f,
        Fade = 0.25f,
        Side = 150;

    private OpacityGroup _group = null!;
    private Node _hand = null!;
    private double _since;

    /// <summary>Call it in every frame.</summary>
    public void Show(bool waiting)
    {
        // The start time follows the clock while nothing waits, so each wait counts from zero.
        if (!waiting)
            _since = App.Clock.Time;
        var wanted = waiting && App.Clock.Time - _since > Patience;
        var step = App.Clock.Delta / Fade;
        // A full fade takes 0.25 seconds. A change of direction continues from the current alpha,
        // without a jump.
        _group.Alpha = Math.Clamp(_group.Alpha + (wanted ? step : -step), 0, 1);
        _hand.Scale = new(1 + 0.12f * MathF.Sin((float)(App.Clock.Time % 1) * 2 * MathF.Tau));
    }

    internal static TapHint Build(Node board)
    {
        var node = board.Put("TapHint", (Look.Width - Side) / 2, 1050, Side, Side);
        var hint = node.Add<TapHint>();
        hint._group = node.Add<OpacityGroup>();
        (hint._group.Alpha, hint._group.BlocksHits) = (0, false);
        hint._hand = node.Sprite("hands/tap", 0, 0, Side, Side).Node;
        return hint;
    }
}
