using System.Numerics;

namespace Engine;

/// <summary>
/// Turns raw pointer movements into events for the nodes under them. The topmost hit wins; an event goes to the nearest node
/// upwards that handles its kind. A finger sends one drag event a frame, with everything it moved.
/// </summary>
public sealed class PointerSystem
{
    /// <summary>Movement in units before a press becomes a drag.</summary>
    public const float DeadZone = 10;

    /// <summary>The mouse, which counts as the first finger.</summary>
    public const int Mouse = 0;

    private const double QuickTaps = 0.25;

    private enum Kind
    {
        Down,
        Move,
        Up,
        Wheel,
    }

    private readonly record struct Raw(Kind What, int Id, Vector2 Position, PointerButton Button, Vector2 Wheel);

    private readonly Queue<Raw> _raw = [];
    private readonly List<PointerEvent> _pointers = [];

    // Two fingers side by side, for screens that are moved with two: the other mouse buttons, or the left one with space held.
    private readonly PointerEvent _second = new() { Id = -1, OnlyDrags = true },
        _third = new() { Id = -2, OnlyDrags = true };
    private PointerButton? _pairButton;
    private double _lastUse;

    /// <summary>The fingers of this frame, for games that watch them.</summary>
    public Touches Touches { get; } = new();

    /// <summary>Where the mouse is in the world; none before it has moved.</summary>
    public Vector2? MouseWorld => Find(Mouse)?.World;

    /// <summary>Seconds since a finger or a mouse button last touched anything.</summary>
    internal double Rested => App.Clock.RawTime - _lastUse;

    /// <summary>What the mouse should look like over what lies under it.</summary>
    public PointerLook Look
    {
        get
        {
            if (Find(Mouse)?.Over is not { } over || !over.Exists() || !over.OnInTree || Handler<IPressable>(over) is not { } node)
                return PointerLook.Arrow;
            for (var i = 0; i < node.Components.Count; i++)
            {
                if (node.Components[i] is IPressable { Interactable: true } pressable && node.Components[i].ActiveAndEnabled)
                {
                    return !Interactable(node) ? PointerLook.Arrow
                        : pressable is ITextTarget ? PointerLook.Beam
                        : PointerLook.Hand;
                }
            }
            return PointerLook.Arrow;
        }
    }

    public static Vector2 ToWorld(Vector2 screen) => screen - new Vector2(Renderer.Width, Renderer.Height) / 2;

    public static Vector2 ToScreen(Vector2 world) => world + new Vector2(Renderer.Width, Renderer.Height) / 2;

    // ---- raw input, from the window or a test

    public void PressAt(int id, Vector2 position, PointerButton button = PointerButton.Left)
    {
        App.Host.LastPress = App.Clock.UtcNow;
        _raw.Enqueue(new(Kind.Down, id, position, button, default));
    }

    public void MoveTo(int id, Vector2 position) => _raw.Enqueue(new(Kind.Move, id, position, default, default));

    public void ReleaseAt(int id, Vector2 position, PointerButton button = PointerButton.Left) =>
        _raw.Enqueue(new(Kind.Up, id, position, button, default));

    public void WheelAt(Vector2 position, Vector2 notches) => _raw.Enqueue(new(Kind.Wheel, Mouse, position, default, notches));

    internal void Run()
    {
        Touches.BeginFrame();
        while (_raw.TryDequeue(out var next))
        {
            var pointer = Find(next.Id) ?? Add(next.Id, next.Position);
            if (pointer.Position != next.Position || pointer.MovedTo != null)
                pointer.MovedTo = next.Position;
            if (next.What != Kind.Move)
                _lastUse = App.Clock.RawTime;
            switch (next.What)
            {
                case Kind.Down when next.Button != PointerButton.Left || (next.Id == Mouse && App.Host.Keyboard.Held(Key.Space)):
                    Travel(pointer);
                    PressPair(pointer.Position, next.Button);
                    break;
                case Kind.Up when next.Id == Mouse && next.Button == _pairButton:
                    Travel(pointer);
                    ReleasePair();
                    break;
                case Kind.Down:
                    Travel(pointer);
                    Touches.Press(next.Id, next.Position);
                    Press(pointer, pointer.Over);
                    break;
                case Kind.Up when next.Button == PointerButton.Left:
                    Travel(pointer);
                    Touches.Release(next.Id);
                    Release(pointer, pointer.Over);
                    if (next.Id != Mouse)
                        Forget(pointer);
                    break;
                case Kind.Wheel:
                    Travel(pointer);
                    pointer.Wheel = next.Wheel;
                    Send<IWheel>(pointer.Over, h => h.OnWheel(pointer));
                    break;
            }
        }
        // Things may have moved under a finger that rests on them.
        for (var i = 0; i < _pointers.Count; i++)
        {
            if (_pointers[i].MovedTo != null || _pointers[i].IsDown)
                Travel(_pointers[i]);
            if (_pointers[i].IsDown)
            {
                _lastUse = App.Clock.RawTime;
                TakeHold(_pointers[i]);
            }
        }
    }

    /// <summary>Lets go of everything without a click, as when the window is put away in the middle of a press.</summary>
    internal void LetGo()
    {
        _raw.Clear();
        ReleasePair();
        for (var i = _pointers.Count - 1; i >= 0; i--)
        {
            var pointer = _pointers[i];
            pointer.MovedTo = null;
            Touches.Release(pointer.Id);
            if (pointer.IsDown)
                Release(pointer, null);
            if (pointer.Id != Mouse)
                Forget(pointer);
        }
    }

    private PointerEvent? Find(int id)
    {
        foreach (var pointer in _pointers)
        {
            if (pointer.Id == id)
                return pointer;
        }

        return null;
    }

    private PointerEvent Add(int id, Vector2 position)
    {
        var pointer = new PointerEvent { Id = id, Position = position };
        _pointers.Add(pointer);
        Hover(pointer);
        return pointer;
    }

    private void Forget(PointerEvent pointer)
    {
        Leave(pointer, null);
        pointer.Over = null;
        _pointers.Remove(pointer);
    }

    // ---- the kinds

    /// <summary>Everything a pointer moved since the last time, at once.</summary>
    private void Travel(PointerEvent pointer)
    {
        if (pointer.MovedTo is not { } position)
        {
            Hover(pointer);
            return;
        }
        pointer.MovedTo = null;
        MoveOne(pointer, position);
        Touches.Move(pointer.Id, position);
        if (pointer.Id != Mouse || _pairButton == null)
            return;
        MoveOne(_second, position);
        MoveOne(_third, position);
    }

    private static void MoveOne(PointerEvent pointer, Vector2 position)
    {
        pointer.Delta = position - pointer.Position;
        pointer.Position = position;
        Hover(pointer);
        Drag(pointer);
    }

    private static void Press(PointerEvent pointer, Node? over)
    {
        pointer.IsDown = true;
        pointer.Button = PointerButton.Left;
        pointer.PressPosition = pointer.Position;
        pointer.Delta = default;
        pointer.UseThreshold = true;
        pointer.Dragging = false;
        pointer.RawPressed = over;
        if (!pointer.OnlyDrags)
            App.Host.Keyboard.Pressed(over);
        pointer.Pressed = Send<IPointerDown>(over, h => h.OnPointerDown(pointer)) ?? Handler<IPointerClick>(over);
        pointer.Dragged = Handler<IDrag>(over);
        if (pointer.Dragged != null)
            Call<IPotentialDrag>(pointer.Dragged, h => h.OnPotentialDrag(pointer));
    }

    /// <summary>A finger that was put down too early holds nothing, until there is something to hold.</summary>
    private static void TakeHold(PointerEvent pointer)
    {
        if (!IsThere(pointer.Pressed) && !IsThere(pointer.Dragged) && Handler<IHoldable>(pointer.Over) != null)
            Press(pointer, pointer.Over);

        static bool IsThere(Node? node) => node.Exists() && node.OnInTree;
    }

    private static void Drag(PointerEvent pointer)
    {
        if (pointer.Dragged == null)
            return;
        if (!pointer.Dragged.Exists() || !pointer.Dragged.OnInTree)
        {
            pointer.Dragged = null;
            pointer.Dragging = false;
            return;
        }
        if (!pointer.Dragging)
        {
            if (pointer.UseThreshold && Vector2.DistanceSquared(pointer.Position, pointer.PressPosition) < DeadZone * DeadZone)
                return;
            pointer.Dragging = true;
            if (pointer.Pressed != pointer.Dragged)
                DropPress(pointer);
            Call<IBeginDrag>(pointer.Dragged, h => h.OnBeginDrag(pointer));
        }
        if (pointer.Dragged != null)
            Call<IDrag>(pointer.Dragged, h => h.OnDrag(pointer));
    }

    /// <summary>Ends the press without a click, as when a drag begins. What is being dragged stays.</summary>
    public static void DropPress(PointerEvent pointer)
    {
        if (pointer.Pressed.Exists())
            Call<IPointerUp>(pointer.Pressed, h => h.OnPointerUp(pointer));
        pointer.Pressed = null;
    }

    private static void Release(PointerEvent pointer, Node? over)
    {
        var pressed = pointer.Pressed;
        var clicked = pointer.Dragging || pointer.OnlyDrags ? null : Handler<IPointerClick>(over);
        if (clicked != Handler<IPointerClick>(pointer.RawPressed))
            clicked = null;
        if (pressed.Exists())
            Call<IPointerUp>(pressed, h => h.OnPointerUp(pointer));
        if (pressed.Exists() && clicked.Exists() && !CameWithLastClick(pointer, clicked))
        {
            Call<IPointerClick>(clicked, h => h.OnPointerClick(pointer));
            pointer.LastClick = App.Clock.SteadyTime;
        }
        if (pointer.Dragging && pointer.Dragged.Exists())
            Call<IEndDrag>(pointer.Dragged, h => h.OnEndDrag(pointer));
        pointer.Pressed = pointer.RawPressed = pointer.Dragged = null;
        pointer.Dragging = pointer.IsDown = false;
    }

    /// <summary>The first of several quick taps brought it under the finger; the others do not mean it.</summary>
    private static bool CameWithLastClick(PointerEvent pointer, Node clicked) =>
        App.Clock.SteadyTime - pointer.LastClick < QuickTaps
        && clicked.Get<IPointerClick>() is Component taker
        && taker.ShownAt >= pointer.LastClick;

    private void PressPair(Vector2 position, PointerButton button)
    {
        if (_pairButton != null)
            return;
        _pairButton = button;
        foreach (var finger in (ReadOnlySpan<PointerEvent>)[_second, _third])
        {
            finger.Position = position;
            finger.Over = HitTest.Topmost(finger.World);
            Press(finger, finger.Over);
        }
    }

    private void ReleasePair()
    {
        if (_pairButton == null)
            return;
        _pairButton = null;
        Release(_second, _second.Over);
        Release(_third, _third.Over);
    }

    private static void Hover(PointerEvent pointer)
    {
        var over = HitTest.Topmost(pointer.World);
        if (over == pointer.Over && (over == null || pointer.Inside.Count > 0))
            return;
        pointer.Over = over;
        if (pointer.OnlyDrags)
            return;
        Leave(pointer, over);
        var at = 0;
        for (var node = over; node != null && !pointer.Inside.Contains(node); node = node.Parent)
        {
            pointer.Inside.Insert(at++, node);
            Call<IPointerEnter>(node, h => h.OnPointerEnter(pointer));
        }
    }

    private static void Leave(PointerEvent pointer, Node? over)
    {
        while (pointer.Inside.Count > 0 && !Within(over, pointer.Inside[0]))
        {
            var left = pointer.Inside[0];
            pointer.Inside.RemoveAt(0);
            if (left.Exists())
                Call<IPointerExit>(left, h => h.OnPointerExit(pointer));
        }
    }

    internal static bool Within(Node? node, Node above)
    {
        for (; node != null; node = node.Parent)
        {
            if (node == above)
                return true;
        }

        return false;
    }

    // ---- sending

    /// <summary>The nearest node upwards with an active handler of that kind.</summary>
    public static Node? Handler<T>(Node? from)
        where T : class
    {
        for (var node = from; node != null; node = node.Parent)
        {
            for (var i = 0; i < node.Components.Count; i++)
            {
                if (node.Components[i] is T && node.Components[i].ActiveAndEnabled)
                    return node;
            }
        }

        return null;
    }

    /// <summary>Hands an event to the nearest handler upwards and says who took it.</summary>
    public static Node? Send<T>(Node? from, Action<T> call)
        where T : class
    {
        var node = Handler<T>(from);
        if (node != null)
            Call(node, call);
        return node;
    }

    private static void Call<T>(Node node, Action<T> call)
        where T : class
    {
        for (var i = 0; i < node.Components.Count; i++)
        {
            if (node.Components[i] is not T handler || !node.Components[i].ActiveAndEnabled)
                continue;
            try
            {
                call(handler);
            }
            catch (Exception e)
            {
                Log.Error($"{handler.GetType().Name} on '{node.Path}' failed at {typeof(T).Name}", e);
            }
        }
    }

    /// <summary>Whether the groups above let controls react.</summary>
    public static bool Interactable(Node node)
    {
        for (var above = node; above != null; above = above.Parent)
        {
            if (above.Get<OpacityGroup>() is { Enabled: true, Interactable: false })
                return false;
        }

        return true;
    }
}
