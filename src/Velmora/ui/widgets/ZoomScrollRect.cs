/*
 * Keeps up to two pointers and sends their events either to the base scroll view, while one is
 * held, or to a pinch that pans and zooms, while two are. OnPotentialDrag fills touchA, then
 * touchB; Forget empties them and hands a remaining drag back to the base. During a pinch, OnDrag
 * compares finger distance and middle with those of the last event. Pinch and wheel both end in
 * Zoom.
 */
using System.Numerics;

namespace Velmora;

/// <summary>A scroll view whose content can be zoomed with two fingers or the mouse wheel.</summary>
public sealed class ZoomScrollRect : ScrollView, IPointerDown, IPointerUp
{
    private const float _scrollSpeed = 2,
        MinChange = 0.01f;

    /// <summary>
    /// touchB is set only while touchA is: when the first finger leaves, Forget moves the second
    /// into touchA.
    /// </summary>
    private PointerEvent? touchA,
        touchB;
    private float _lastDistanceBetweenTouches;
    private Vector2 _lastMiddle;

    /// <summary>The node that is scaled; null for the content.</summary>
    public Node? Target { get; set; }

    /// <summary>The target's longer side never becomes smaller than that of this node.</summary>
    public Node? BoundingRect { get; set; }

    public bool IsMultiTouching => touchA != null && touchB != null;
    public float DistanceBetweenTouches => IsMultiTouching ? Vector2.Distance(touchA!.Position, touchB!.Position) : 0;

    private Vector2 Middle => (touchA!.Position + touchB!.Position) / 2;

    public void OnPointerDown(PointerEvent e) { }

    public void OnPointerUp(PointerEvent e) => Forget(e);

    public override void OnPotentialDrag(PointerEvent e)
    {
        // An aborted press has sent no end event.
        if (touchB is { IsDown: false } second)
            Forget(second);
        // The second finger is checked first, because forgetting touchA would otherwise promote a
        // dead touchB and could resume the drag with it.
        if (touchA is { IsDown: false } first)
            Forget(first);
        // A third finger is ignored.
        if (IsMultiTouching)
            return;
        if (touchA == null)
        {
            base.OnPotentialDrag(e);
            touchA = e;
            return;
        }
        if (Dragging)
            base.OnEndDrag(touchA);
        StopGlide();
        // The distance and middle stored below are the pinch's starting point, so its first OnDrag
        // does not jump.
        touchB = e;
        touchA.UseThreshold = e.UseThreshold = false;
        (_lastDistanceBetweenTouches, _lastMiddle) = (DistanceBetweenTouches, Middle);
    }

    public override void OnBeginDrag(PointerEvent e)
    {
        if (!IsMultiTouching && e == touchA)
            base.OnBeginDrag(e);
    }

    public override void OnDrag(PointerEvent e)
    {
        if (!IsMultiTouching)
        {
            if (e == touchA)
                base.OnDrag(e);
            return;
        }
        if (e != touchA && e != touchB)
            return;
        var (distance, middle) = (DistanceBetweenTouches, Middle);
        // The point between the fingers moves with them.
        Content.Position += Viewport.ToLocal(PointerSystem.ToWorld(middle)) - Viewport.ToLocal(PointerSystem.ToWorld(_lastMiddle));
        // Fingers moving from 200 to 220 apart zoom by 1.1. A last distance of 0 would divide by
        // zero.
        if (MathF.Abs(distance - _lastDistanceBetweenTouches) > MinChange && _lastDistanceBetweenTouches > 0)
            Zoom(distance / _lastDistanceBetweenTouches, middle);
        (_lastDistanceBetweenTouches, _lastMiddle) = (distance, middle);
    }

    public override void OnEndDrag(PointerEvent e) => Forget(e);

    // After one finger is lifted, the other continues the drag.
    private void Forget(PointerEvent e)
    {
        // Pointer up and end of drag both come here; the second call finds the pointer gone and
        // does nothing.
        if (e != touchA && e != touchB)
            return;
        var stays = e == touchA ? touchB : touchA;
        if (Dragging)
            base.OnEndDrag(e);
        (touchA, touchB) = (stays, null);
        if (stays is not { Dragging: true })
            return;
        // Movement from the pinch must not count as scrolling when the drag resumes.
        stays.Delta = default;
        base.OnBeginDrag(stays);
    }

    public override void OnWheel(PointerEvent e) => Zoom(1 + e.Wheel.Y * _scrollSpeed * App.Clock.RawDelta, e.Position);

    /// <param name="zoomPosition">This point of the screen stays in place.</param>
    public void Zoom(float scaleAmount, Vector2 zoomPosition)
    {
        var target = Target ?? Content;
        var (point, area) = (target.ToLocal(PointerSystem.ToWorld(zoomPosition)), target.Box.Area);
        var place = new Vector2(Share(point.X, area.X, area.Width), Share(point.Y, area.Y, area.Height));
        var size = area.Size * scaleAmount;
        if (BoundingRect?.Box.Area.Size is { } minSize)
        {
            // The first check serves tall targets, the second wide ones, and a square passes both:
            // 100x100 with a minimum of 200x150 becomes 150x150, then 200x200.
            if (size.Y >= size.X && size.Y < minSize.Y)
                size *= minSize.Y / size.Y;
            if (size.Y <= size.X && size.X < minSize.X)
                size *= minSize.X / size.X;
        }
        target.Box.Size = size;
        var grown = target.Box.Area;
        // If an area from 0 to 100 doubles around its middle to -50 to 150, the point 25, at share
        // 0.25, lands on 0, so the target moves by 25.
        target.Position += point - (new Vector2(grown.X, grown.Y) + place * grown.Size);
        StopGlide();

        static float Share(float at, float from, float length) => length > 0 ? Math.Clamp((at - from) / length, 0, 1) : 0;
    }

    protected override void OnHide()
    {
        base.OnHide();
        (touchA, touchB) = (null, null);
    }
}
