using System.Numerics;

namespace Engine;

public enum Key
{
    None,
    Left,
    Right,
    Up,
    Down,
    Home,
    End,
    Backspace,
    Delete,
    Enter,
    Escape,
    Tab,
    Space,
    F1,
    A,
    C,
    D,
    V,
    W,
    X,
    Y,
    Z,
}

/// <summary>Receives typed text while it has the focus.</summary>
public interface ITextTarget
{
    void OnText(string text);

    /// <summary>Returns true when the key was used here. Then nothing else receives it.</summary>
    bool OnKey(Key key, bool shift, bool command);

    /// <summary>Text that the input method is still composing. Empty when it is finished.</summary>
    void OnComposing(string text);
    void OnFocus();

    void OnFocusLost();

    /// <summary>Position of the caret in world units. The input method shows its suggestions there.</summary>
    Area CaretArea { get; }
}

/// <summary>Something that covers others for a short time, such as a message. Typing continues below it.</summary>
public interface IPassing
{
    /// <summary>Whether it disappears by itself.</summary>
    bool Passes { get; }
}

/// <summary>The held and pressed keys, the selected control, and the element that receives typed text.</summary>
public sealed class Keyboard
{
    private abstract record Event;

    private sealed record KeyEvent(Key Key, bool Down, bool Shift, bool Command) : Event;

    private sealed record TextEvent(string Text, bool Composing) : Event;

    private readonly Queue<Event> _events = [];
    private readonly HashSet<Key> _held = [];
    private readonly HashSet<Key> _pressed = [];
    private Node? _selected;
    private long _handled;

    /// <summary>Number of events since the start, including those that are not handled yet.</summary>
    internal long Received => _handled + _events.Count;

    public ITextTarget? Focus { get; private set; }

    /// <summary>The window uses this to open and close the input method.</summary>
    public event Action<ITextTarget?>? FocusChanged;

    public bool Held(Key key) => _held.Contains(key);

    /// <summary>Whether the key was pressed in this frame. Escape is the back key.</summary>
    public bool Pressed(Key key) => _pressed.Contains(key);

    public void KeyDown(Key key, bool shift = false, bool command = false)
    {
        App.Host.LastPress = App.Clock.UtcNow;
        _events.Enqueue(new KeyEvent(key, true, shift, command));
    }

    public void KeyUp(Key key) => _events.Enqueue(new KeyEvent(key, false, false, false));

    public void Type(string text) => _events.Enqueue(new TextEvent(text, false));

    public void Compose(string text) => _events.Enqueue(new TextEvent(text, true));

    public void SetFocus(ITextTarget? target)
    {
        if (Focus == target)
            return;
        var old = Focus;
        Focus = target;
        old?.OnFocusLost();
        // OnFocusLost may have moved the focus already.
        if (Focus != target)
            return;
        FocusChanged?.Invoke(target);
        target?.OnFocus();
    }

    // ---- selection

    /// <summary>The last selected control. Null when there is none or it was destroyed.</summary>
    public Node? Selected => _selected.Exists() ? _selected : null;

    /// <summary>Selects a control, or nothing for null. A text field gets the focus too.</summary>
    public void Select(Node? control)
    {
        _selected = control;
        SetFocus(control?.Get<ITextTarget>());
    }

    /// <summary>Selects the nearest control below the selected one. False when there is none.</summary>
    public bool SelectBelow() => SelectNearest(-1);

    public bool SelectAbove() => SelectNearest(1);

    private bool SelectNearest(int up)
    {
        if (Selected?.Rect == null)
            return false;
        var area = Selected.Box.Area;
        var from = Selected.ToWorld(new(area.Center.X, up > 0 ? area.Top : area.Y));
        Node? best = null;
        var bestScore = 0f;
        foreach (var control in App.Scenes.All<IControl>())
        {
            var node = ((Component)control).Node;
            if (
                node == Selected
                || node.Rect == null
                || !control.Interactable
                || !PointerSystem.Interactable(node)
                || !HitTest.Reaches(node)
            )
            {
                continue;
            }

            var distance = node.ToWorld(node.Box.Area.Center) - from;
            // Near controls score higher, and those straight ahead higher than those to the side.
            var score = up * distance.Y / distance.LengthSquared();
            if (score <= bestScore)
                continue;
            (best, bestScore) = (node, score);
        }
        if (best == null)
            return false;
        Select(best);
        return true;
    }

    /// <summary>Selects the pressed control. A press outside the text field ends the typing.</summary>
    internal void Pressed(Node? over)
    {
        _selected = PointerSystem.Handler<IControl>(over);
        if (Focus is Component field && !PointerSystem.Within(over, field.Node))
            SetFocus(null);
    }

    // ---- every frame

    /// <summary>The focused element. Null while something covers it that needs an answer first.</summary>
    private ITextTarget? Listening => Focus is Component box && !HitTest.Hears(box.Node) ? null : Focus;

    internal void BeginFrame() => _pressed.Clear();

    /// <param name="until">Value of <see cref="Received"/> at which to stop.</param>
    internal void Run(long until = long.MaxValue)
    {
        while (_handled < until && _events.TryDequeue(out var next))
        {
            _handled++;
            switch (next)
            {
                case KeyEvent { Down: true } key:
                    if (Listening?.OnKey(key.Key, key.Shift, key.Command) == true)
                        break;
                    if (_held.Add(key.Key))
                        _pressed.Add(key.Key);
                    break;
                case KeyEvent key:
                    _held.Remove(key.Key);
                    break;
                case TextEvent { Composing: true } text:
                    Listening?.OnComposing(text.Text);
                    break;
                case TextEvent text:
                    Listening?.OnText(text.Text);
                    break;
            }
        }
    }

    /// <summary>Releases all keys, for example when the window is minimized.</summary>
    internal void LetGo()
    {
        _handled += _events.Count;
        _events.Clear();
        _held.Clear();
        _pressed.Clear();
    }
}

/// <summary>The system's clipboard. The window provides the real one.</summary>
public interface IClipboard
{
    string Text { get; set; }
}

internal sealed class OwnClipboard : IClipboard
{
    public string Text { get; set; } = "";
}
