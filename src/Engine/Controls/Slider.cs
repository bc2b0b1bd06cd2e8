using System.Numerics;

namespace Engine;

/// <summary>
/// A slider between two limits. The right anchor of <see cref="Fill"/> and the position of <see cref="Handle"/> follow the
/// value.
/// </summary>
public sealed class Slider : Component, IControl, IPointerDown, IDrag, IPotentialDrag, IPointerUp
{
    private float _min,
        _max = 1,
        _value;

    public event Action<float>? Changed;
    public event Action<bool>? Held;

    /// <summary>Reaches from the left edge to the value.</summary>
    public Node? Fill { get; set; }
    public Node? Handle { get; set; }
    public bool WholeNumbers { get; set; }
    public bool Interactable { get; set; } = true;

    public float Min
    {
        get => _min;
        set
        {
            _min = value;
            Value = _value;
            Place();
        }
    }
    public float Max
    {
        get => _max;
        set
        {
            _max = value;
            Value = _value;
            Place();
        }
    }

    public float Value
    {
        get => _value;
        set
        {
            if (Put(value))
                Changed?.Invoke(_value);
        }
    }

    /// <summary>The value as a share (0 to 1) of the range.</summary>
    public float Share => _max > _min ? (_value - _min) / (_max - _min) : 0;

    public void SetSilently(float value) => Put(value);

    private bool Put(float value)
    {
        if (WholeNumbers)
            value = MathF.Round(value);
        value = Math.Clamp(value, _min, MathF.Max(_min, _max));
        if (value == _value)
            return false;
        _value = value;
        Place();
        return true;
    }

    protected override void OnShow() => Place();

    private void Place()
    {
        if (Fill != null)
            Fill.Box.AnchorMax = new(Share, Fill.Box.AnchorMax.Y);
        if (Handle != null)
        {
            Handle.Box.AnchorMin = new(Share, Handle.Box.AnchorMin.Y);
            Handle.Box.AnchorMax = new(Share, Handle.Box.AnchorMax.Y);
        }
    }

    void IPotentialDrag.OnPotentialDrag(PointerEvent e) => e.UseThreshold = false;

    void IPointerDown.OnPointerDown(PointerEvent e)
    {
        if (!Reacts)
            return;
        Held?.Invoke(true);
        Follow(e.World);
    }

    void IPointerUp.OnPointerUp(PointerEvent e) => Held?.Invoke(false);

    protected override void OnHide() => Held?.Invoke(false);

    /// <summary>Sets the value from the event's position, which a caller may have changed.</summary>
    public void OnDrag(PointerEvent e) => Follow(e.World);

    private bool Reacts => Interactable && PointerSystem.Interactable(Node);

    private void Follow(Vector2 world)
    {
        var area = Node.Box.Area;
        if (Reacts && area.Width > 0)
            Value = _min + Math.Clamp((Node.ToLocal(world).X - area.X) / area.Width, 0, 1) * (_max - _min);
    }
}
