using System.Numerics;

namespace Engine;

/// <summary>
/// Turns raw pointer input into events for the nodes under the pointers. The topmost node is hit. An event goes to the first
/// node, from there upwards, that handles its kind. Each finger sends at most one drag event per frame.
/// </summary>
public sealed class PointerSystem
{
    /// <summary>Units that a pointer must move before a press becomes a drag.</summary>
    public const float DeadZone = 10;

    /// <summary>Pointer ID of the mouse, which counts as the first finger.</summary>
    public const int Mouse = 0;

    private const double QuickTaps = 0.25;

    private enum Kind
    {
        Down,
        Move,
        Up,
        Wheel,
    }

    private readonly record struct Raw(Kind What, int Id, Vector2 Position, PointerButton Button, Vector2 Wheel, long KeysBefore = 0);

    private readonly Queue<Raw> _raw = [];
    private readonly List<PointerEvent> _pointers = [];

    // Two simulated fingers side by side, for screens that need two fingers to move. Used by the other mouse buttons, and by
    // the left one while space is held.
    private readonly PointerEvent _second = new() { Id = -1, OnlyDrags = true },
        _third = new() { Id = -2, OnlyDrags = true };
    private PointerButton? _pairButton;
    private double _lastUse;

    /// <summary>The fingers of this frame, for games that read them directly.</summary>
    public Touches Touches { get; } = new();

    /// <summary>Position of the mouse in the world. Null before it has moved.</summary>
    public Vector2? MouseWorld => Find(Mouse)?.World;

    /// <summary>Seconds since the last use of a finger, a mouse button or the wheel.</summary>
    internal double Rested => App.Clock.RawTime - _lastUse;

    /// <summary>Shape of the mouse pointer for the element under it.</summary>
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
        _raw.Enqueue(new(Kind.Down, id, position, button, default, App.Host.Keyboard.Received));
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
            // On a slow machine a frame may get both. The press would move the focus, and the last letters would go to another field.
            if (next.What == Kind.Down)
                App.Host.Keyboard.Run(next.KeysBefore);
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
        // Elements may have moved under a resting finger.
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

    /// <summary>Releases all pointers without a click, for example when the window is minimized during a press.</summary>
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

    // ---- handling each kind

    /// <summary>Handles all movements of a pointer since the last call as one.</summary>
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

    /// <summary>Presses again for a finger that holds nothing, as soon as there is something holdable under it.</summary>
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

    /// <summary>Ends the press without a click, for example when a drag begins. The drag continues.</summary>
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

    /// <summary>Whether a quick tap just before made this element appear. Then the next quick taps are not meant for it.</summary>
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

    /// <summary>The first node, from this one upwards, with an active handler of that kind. Null for none.</summary>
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

    /// <summary>Sends an event to the nearest handler upwards. Returns its node, or null when there is none.</summary>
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

    /// <summary>Whether all parent groups allow input.</summary>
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
