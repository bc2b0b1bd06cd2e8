using System.Numerics;

namespace Velmora;

/// <summary>Lets the player drag a sheet down. It closes after a long drag, and returns after a short one.</summary>
public sealed class SheetPull : Component, IBeginDrag, IDrag, IEndDrag
{
    private const float Far = 160,
        Back = 0.15f;

    private Vector2 _rest;

    public event Action? PulledAway;

    protected override void OnCreate() => _rest = Node.Box.Place;

    public void OnBeginDrag(PointerEvent e) => Tweens.Kill(Node);

    public void OnDrag(PointerEvent e) => Node.Box.Place = _rest - new Vector2(0, Pulled(e));

    public void OnEndDrag(PointerEvent e)
    {
        if (Pulled(e) > Far)
            PulledAway?.Invoke();
        else
            Node.PlaceTo(_rest, Back);
    }

    private static float Pulled(PointerEvent e) => MathF.Max(0, e.PressPosition.Y - e.Position.Y);

    protected override void OnHide() => Node.Box.Place = _rest;
}
