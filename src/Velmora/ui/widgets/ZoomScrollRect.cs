using System.Numerics;

namespace Velmora;

/// <summary>A scroll view whose content also grows: by two fingers or by the wheel.</summary>
public sealed class ZoomScrollRect : ScrollView, IPointerDown, IPointerUp
{
    private const float _scrollSpeed = 2,
        MinChange = 0.01f;

    private PointerEvent? touchA,
        touchB;
    private float _lastDistanceBetweenTouches;
    private Vector2 _lastMiddle;

    /// <summary>What grows, the content unless another is named.</summary>
    public Node? Target { get; set; }

    /// <summary>The longer side of the target never becomes smaller than this node's.</summary>
    public Node? BoundingRect { get; set; }

    public bool IsMultiTouching => touchA != null && touchB != null;
    public float DistanceBetweenTouches => IsMultiTouching ? Vector2.Distance(touchA!.Position, touchB!.Position) : 0;

    private Vector2 Middle => (touchA!.Position + touchB!.Position) / 2;

    public void OnPointerDown(PointerEvent e) { }

    public void OnPointerUp(PointerEvent e) => Forget(e);

    public override void OnPotentialDrag(PointerEvent e)
    {
        // A press that was dropped has ended without a word.
        if (touchB is { IsDown: false } second)
            Forget(second);
        if (touchA is { IsDown: false } first)
            Forget(first);
        // A third finger does nothing.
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
        // What was between the fingers stays there.
        Content.Position += Viewport.ToLocal(PointerSystem.ToWorld(middle)) - Viewport.ToLocal(PointerSystem.ToWorld(_lastMiddle));
        if (MathF.Abs(distance - _lastDistanceBetweenTouches) > MinChange && _lastDistanceBetweenTouches > 0)
            Zoom(distance / _lastDistanceBetweenTouches, middle);
        (_lastDistanceBetweenTouches, _lastMiddle) = (distance, middle);
    }

    public override void OnEndDrag(PointerEvent e) => Forget(e);

    // The finger that stays goes on alone.
    private void Forget(PointerEvent e)
    {
        if (e != touchA && e != touchB)
            return;
        var stays = e == touchA ? touchB : touchA;
        if (Dragging)
            base.OnEndDrag(e);
        (touchA, touchB) = (stays, null);
        if (stays is not { Dragging: true })
            return;
        stays.Delta = default;
        base.OnBeginDrag(stays);
    }

    public override void OnWheel(PointerEvent e) => Zoom(1 + e.Wheel.Y * _scrollSpeed * App.Clock.RawDelta, e.Position);

    /// <param name="zoomPosition">This point of the screen stays where it is.</param>
    public void Zoom(float scaleAmount, Vector2 zoomPosition)
    {
        var target = Target ?? Content;
        var (point, area) = (target.ToLocal(PointerSystem.ToWorld(zoomPosition)), target.Box.Area);
        var place = new Vector2(Share(point.X, area.X, area.Width), Share(point.Y, area.Y, area.Height));
        var size = area.Size * scaleAmount;
        if (BoundingRect?.Box.Area.Size is { } least)
        {
            if (size.Y >= size.X && size.Y < least.Y)
                size *= least.Y / size.Y;
            if (size.Y <= size.X && size.X < least.X)
                size *= least.X / size.X;
        }
        target.Box.Size = size;
        var grown = target.Box.Area;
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
