/*
 * Turns the pointer events of one finger into grid cells for its listeners: Pressed gives the
 * first cell, Entered each change of cell, and Released the end. While _finger is set, presses of
 * other fingers are ignored. Lifting the finger and hiding the board both go through End, which
 * reports a press only once.
 */
namespace Velmora;

/// <summary>Follows one finger over the letters.</summary>
public sealed class LetterBoard : Component, IPointerDown, IPointerUp, IPotentialDrag, IDrag, IPressable
{
    private PointerEvent? _finger;
    private int _over;

    public event Action<int>? Pressed,
        Entered;
    public event Action? Released;

    void IPointerDown.OnPointerDown(PointerEvent e)
    {
        if (_finger != null)
            return;
        (_finger, _over) = (e, CellAt(e));
        Pressed?.Invoke(_over);
    }

    // Start the drag at once, so that the first letter counts.
    void IPotentialDrag.OnPotentialDrag(PointerEvent e) => e.UseThreshold = false;

    void IDrag.OnDrag(PointerEvent e)
    {
        if (e != _finger || CellAt(e) is var cell && cell == _over)
            return;
        _over = cell;
        Entered?.Invoke(cell);
    }

    void IPointerUp.OnPointerUp(PointerEvent e)
    {
        if (e == _finger)
            End();
    }

    protected override void OnHide() => End();

    private void End()
    {
        if (_finger == null)
            return;
        _finger = null;
        Released?.Invoke();
    }

    private int CellAt(PointerEvent e)
    {
        var area = Node.Box.Area;
        var place = (Node.ToLocal(e.World) - area.Min) / area.Size * WordGrid.Size;
        // Row 0 lies at the largest y, hence the flip. A finger outside the grid counts as on the
        // nearest edge cell.
        return Within(place.X) + WordGrid.Size * Within(WordGrid.Size - place.Y);

        static int Within(float place) => Math.Clamp((int)MathF.Floor(place), 0, WordGrid.Size - 1);
    }
}
