using System.Numerics;

namespace Engine;

public enum PointerButton
{
    Left,
    Right,
    Middle,
}

/// <summary>State of a pointer, as its handlers see it. Positions are in screen units from the lower left corner.</summary>
public sealed class PointerEvent
{
    public int Id { get; init; }
    public PointerButton Button { get; set; }
    public Vector2 Position { get; set; }
    public Vector2 PressPosition { get; set; }

    /// <summary>Movement since the last event.</summary>
    public Vector2 Delta { get; set; }

    /// <summary>Wheel steps. Up is positive.</summary>
    public Vector2 Wheel { get; set; }
    public bool Dragging { get; set; }

    /// <summary>Whether a drag starts only after <see cref="PointerSystem.DeadZone"/>.</summary>
    public bool UseThreshold { get; set; } = true;

    /// <summary>The topmost node under the pointer.</summary>
    public Node? Over { get; set; }

    /// <summary>The topmost node at the time of the press.</summary>
    public Node? RawPressed { get; set; }

    /// <summary>The node whose handler received the press.</summary>
    public Node? Pressed { get; set; }
    public Node? Dragged { get; set; }

    /// <summary>Whether it is pressed or dragging. A lifted finger never becomes true again.</summary>
    public bool IsDown { get; internal set; }

    public Vector2 World => PointerSystem.ToWorld(Position);

    /// <summary>All nodes under the pointer that received an enter event, the innermost first.</summary>
    internal List<Node> Inside { get; } = [];
    internal Vector2? MovedTo { get; set; }
    internal double LastClick { get; set; } = double.NegativeInfinity;

    /// <summary>Whether it can only drag, never click.</summary>
    public bool OnlyDrags { get; internal init; }
}

public interface IPointerDown
{
    void OnPointerDown(PointerEvent e);
}

/// <summary>
/// Can also be pressed by a finger that was already down before the node appeared, or that moves onto it from an empty place.
/// </summary>
public interface IHoldable : IPointerDown;

public interface IPointerUp
{
    void OnPointerUp(PointerEvent e);
}

public interface IPointerClick
{
    void OnPointerClick(PointerEvent e);
}

public interface IPointerEnter
{
    void OnPointerEnter(PointerEvent e);
}

public interface IPointerExit
{
    void OnPointerExit(PointerEvent e);
}

public interface IPotentialDrag
{
    void OnPotentialDrag(PointerEvent e);
}

public interface IBeginDrag
{
    void OnBeginDrag(PointerEvent e);
}

public interface IDrag
{
    void OnDrag(PointerEvent e);
}

public interface IEndDrag
{
    void OnEndDrag(PointerEvent e);
}

public interface IWheel
{
    void OnWheel(PointerEvent e);
}

/// <summary>Decides whether its node is hit at a world point. When it refuses, the node below is hit.</summary>
public interface IHitFilter
{
    bool Accepts(Vector2 world);
}

/// <summary>A node under a point, with the name of its layer or of the nearest parent that has one.</summary>
public readonly record struct Hit(Node Node, string Layer);
