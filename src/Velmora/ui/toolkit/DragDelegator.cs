/*
 * Decides at the start of a drag whether it is horizontal or vertical, and sends the whole gesture
 * to that target. OnCreate checks both targets through SetupTargets and disables the component if
 * one is unsuitable, so they must be set before that.
 */
namespace Velmora;

/// <summary>Passes a drag to one of two targets, depending on its initial direction.</summary>
public sealed class DragDelegator : Component, IBeginDrag, IDrag, IEndDrag
{
    private bool _isHorizontal;

    /// <summary>Components that implement <see cref="IBeginDrag"/>, <see cref="IDrag"/> and <see cref="IEndDrag"/>.</summary>
    public Component? VerticalTarget { get; set; }
    public Component? HorizontalTarget { get; set; }

    private Component Target => _isHorizontal ? HorizontalTarget! : VerticalTarget!;

    protected override void OnCreate() => Enabled = SetupTargets();

    public bool SetupTargets()
    {
        var error =
            VerticalTarget == null || HorizontalTarget == null ? "Missing Drag Target"
            : !TakesDrags(VerticalTarget) ? "Invalid Vertical Drag Target!"
            : !TakesDrags(HorizontalTarget) ? "Invalid Horizontal Drag Target!"
            : null;
        if (error != null)
            Log.Error(error);
        return error == null;

        static bool TakesDrags(Component target) => target is IBeginDrag and IDrag and IEndDrag;
    }

    public void OnBeginDrag(PointerEvent e)
    {
        if (!Enabled)
            return;
        var distance = e.Position - e.PressPosition;
        // Compares the distances since the press: (12, -5) goes to the horizontal target, and a
        // tie such as (5, -5) to the vertical one. The choice holds until the next drag begins.
        _isHorizontal = MathF.Abs(distance.X) > MathF.Abs(distance.Y);
        ((IBeginDrag)Target).OnBeginDrag(e);
    }

    public void OnDrag(PointerEvent e)
    {
        if (Enabled)
            ((IDrag)Target).OnDrag(e);
    }

    public void OnEndDrag(PointerEvent e)
    {
        if (Enabled)
            ((IEndDrag)Target).OnEndDrag(e);
    }
}
