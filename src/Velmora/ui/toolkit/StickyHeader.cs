using System.Numerics;

namespace Velmora;

/// <summary>
/// A header that scrolls with a list until it reaches the edge of the window, and stays there. It is drawn above the list; an empty
/// placeholder keeps its space among the rows.
/// </summary>
public sealed class StickyHeader : Component, IPotentialDrag, IBeginDrag, IDrag, IEndDrag, IWheel
{
    private const float Solid = 0.75f;

    /// <summary>The placeholder among the rows.</summary>
    public Node? ReferenceRect { get; set; }

    /// <summary>The header always stays inside this node.</summary>
    public Node? ContainmentRect { get; set; }

    /// <summary>The list that is scrolled by drags on the header.</summary>
    public ScrollView? ScrollRect { get; set; }

    /// <summary>Fades in when the header comes near the upper edge, such as a background that hides the rows below it.</summary>
    public OpacityGroup? TopFadeTarget { get; set; }

    /// <summary>Distance from the edge at which the fade begins.</summary>
    public float FadeStartDelta { get; set; } = 50;

    // Runs after the layout, when the rows have their positions for this frame.
    protected override void OnLaidOut()
    {
        if (ReferenceRect is not { } reference)
            return;
        var box = Node.Box;
        (box.AnchorMin, box.AnchorMax, box.Pivot) = (new(0.5f), new(0.5f), reference.Box.Pivot);
        box.Grow = reference.Box.CurrentSize;
        Node.WorldPosition = reference.WorldPosition;
        if (ContainmentRect is not { } window)
            return;

        var (own, bounds) = (box.Area, window.Box.Area);
        var above = window.ToWorld(new(bounds.X, bounds.Top)).Y - Node.ToWorld(new(own.X, own.Top)).Y;
        var below = Node.ToWorld(own.Min).Y - window.ToWorld(bounds.Min).Y;
        if (TopFadeTarget is { } fading)
        {
            fading.Alpha = FadeStartDelta == 0 ? 0 : Math.Clamp((FadeStartDelta - above) / FadeStartDelta, 0, 1);
            fading.BlocksHits = fading.Alpha > Solid;
        }
        var shift = MathF.Min(above, 0) - MathF.Min(below, 0);
        if (shift != 0)
            Node.WorldPosition += new Vector2(0, shift);
    }

    public void OnPotentialDrag(PointerEvent e) => ScrollRect?.OnPotentialDrag(e);

    public void OnBeginDrag(PointerEvent e) => ScrollRect?.OnBeginDrag(e);

    public void OnDrag(PointerEvent e) => ScrollRect?.OnDrag(e);

    public void OnEndDrag(PointerEvent e) => ScrollRect?.OnEndDrag(e);

    public void OnWheel(PointerEvent e) => ScrollRect?.OnWheel(e);
}
