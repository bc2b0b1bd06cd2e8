using System.Numerics;

namespace Engine;

public enum PointerButton
{
    Left,
    Right,
    Middle,
}

/// <summary>What a pointer does, as its receivers see it. Positions are screen units, the origin is the lower left corner.</summary>
public sealed class PointerEvent
{
    public int Id { get; init; }
    public PointerButton Button { get; set; }
    public Vector2 Position { get; set; }
    public Vector2 PressPosition { get; set; }

    /// <summary>Movement since the last event.</summary>
    public Vector2 Delta { get; set; }

    /// <summary>Wheel notches, up is positive.</summary>
    public Vector2 Wheel { get; set; }
    public bool Dragging { get; set; }

    /// <summary>Off, a drag starts without the dead zone.</summary>
    public bool UseThreshold { get; set; } = true;

    /// <summary>The topmost node under the pointer.</summary>
    public Node? Over { get; set; }

    /// <summary>The topmost node when the button went down.</summary>
    public Node? RawPressed { get; set; }

    /// <summary>The node whose handler took the press.</summary>
    public Node? Pressed { get; set; }
    public Node? Dragged { get; set; }

    /// <summary>Pressed or dragging; false for good once a finger is lifted.</summary>
    public bool IsDown { get; internal set; }

    public Vector2 World => PointerSystem.ToWorld(Position);

    /// <summary>Everything the pointer has entered and not left, the innermost first.</summary>
    internal List<Node> Inside { get; } = [];
    internal Vector2? MovedTo { get; set; }
    internal double LastClick { get; set; } = double.NegativeInfinity;

    /// <summary>Takes part in drags, never clicks.</summary>
    public bool OnlyDrags { get; internal init; }
}

public interface IPointerDown
{
    void OnPointerDown(PointerEvent e);
}

/// <summary>Is also held by a finger that was there before it, or comes from where there is nothing to hold.</summary>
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

/// <summary>Decides whether its node is hit at a world point; what is refused falls through to the next thing below.</summary>
public interface IHitFilter
{
    bool Accepts(Vector2 world);
}

/// <summary>One thing under a point, with the nearest layer that was named for it or above it.</summary>
public readonly record struct Hit(Node Node, string Layer);
