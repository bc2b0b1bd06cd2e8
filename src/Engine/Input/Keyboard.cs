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

/// <summary>Takes what is typed while it is the focus.</summary>
public interface ITextTarget
{
    void OnText(string text);

    /// <summary>True when the key was of use here; nobody else hears of it then.</summary>
    bool OnKey(Key key, bool shift, bool command);

    /// <summary>Text the input method is still composing; empty when it is done.</summary>
    void OnComposing(string text);
    void OnFocus();

    /// <summary>Another element, or none, has the focus now.</summary>
    void OnFocusLost();

    /// <summary>Where the caret stands, in world units: the input method shows its list there.</summary>
    Area CaretArea { get; }
}

/// <summary>Something that lies over others for a moment: whoever types goes on under it.</summary>
public interface IPassing
{
    /// <summary>It goes away by itself.</summary>
    bool Passes { get; }
}

/// <summary>Keys held and pressed, the selected control, and the element that text goes to.</summary>
public sealed class Keyboard
{
    private abstract record Event;

    private sealed record KeyEvent(Key Key, bool Down, bool Shift, bool Command) : Event;

    private sealed record TextEvent(string Text, bool Composing) : Event;

    private readonly Queue<Event> _events = [];
    private readonly HashSet<Key> _held = [];
    private readonly HashSet<Key> _pressed = [];
    private Node? _selected;

    public ITextTarget? Focus { get; private set; }

    /// <summary>The window opens or closes the input method with this.</summary>
    public event Action<ITextTarget?>? FocusChanged;

    public bool Held(Key key) => _held.Contains(key);

    /// <summary>Went down in this frame. Escape is the back key.</summary>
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
        // Its listeners may have moved the focus on already.
        if (Focus != target)
            return;
        FocusChanged?.Invoke(target);
        target?.OnFocus();
    }

    // ---- selection

    /// <summary>The control chosen last, while it is there.</summary>
    public Node? Selected => _selected.Exists() ? _selected : null;

    /// <summary>Selects a control or nothing; one that takes text gets the focus.</summary>
    public void Select(Node? control)
    {
        _selected = control;
        SetFocus(control?.Get<ITextTarget>());
    }

    /// <summary>Goes on to the nearest control below the selected one; false when there is none.</summary>
    public bool SelectBelow() => SelectNearest(-1);

    public bool SelectAbove() => SelectNearest(1);

    private bool SelectNearest(int up)
    {
        if (Selected?.Rect == null)
            return false;
        var area = Selected.Box.Area;
        var from = Selected.ToWorld(new(area.Center.X, up > 0 ? area.Top : area.Y));
        Node? best = null;
        var most = 0f;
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

            var way = node.ToWorld(node.Box.Area.Center) - from;
            // Near counts, and straight on counts more than aside.
            var worth = up * way.Y / way.LengthSquared();
            if (worth <= most)
                continue;
            (best, most) = (node, worth);
        }
        if (best == null)
            return false;
        Select(best);
        return true;
    }

    /// <summary>A press chooses the control under it and ends typing anywhere else.</summary>
    internal void Pressed(Node? over)
    {
        _selected = PointerSystem.Handler<IControl>(over);
        if (Focus is Component field && !PointerSystem.Within(over, field.Node))
            SetFocus(null);
    }

    // ---- every frame

    /// <summary>The focus, unless something has come to lie over it that wants an answer.</summary>
    private ITextTarget? Listening => Focus is Component box && !HitTest.Hears(box.Node) ? null : Focus;

    internal void Run()
    {
        if (_pressed.Count > 0)
            _pressed.Clear();
        while (_events.TryDequeue(out var next))
        {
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

    /// <summary>No key is held any more, as when the window is put away.</summary>
    internal void LetGo()
    {
        _events.Clear();
        _held.Clear();
        _pressed.Clear();
    }
}

/// <summary>The system's clipboard; the window puts the real one here.</summary>
public interface IClipboard
{
    string Text { get; set; }
}

internal sealed class OwnClipboard : IClipboard
{
    public string Text { get; set; } = "";
}
