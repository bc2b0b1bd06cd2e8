namespace Engine;

public enum Key { None, Left, Right, Up, Down, Home, End, PageUp, PageDown, Backspace, Delete, Enter, Escape, Tab, Space, F1, F5, F11, A, C, D, S, V, W, X, Y, Z }

/// <summary>Takes what is typed while it is the focus.</summary>
public interface ITextTarget
{
    void OnText(string text);
    void OnKey(Key key, bool shift, bool command);
    /// <summary>Text the input method is still composing; empty when it is done.</summary>
    void OnComposing(string text);
    /// <summary>Another element, or none, has the focus now.</summary>
    void OnFocusLost();
}

/// <summary>Keys held and pressed, and the element that text goes to.</summary>
public sealed class Keyboard
{
    private abstract record Event;
    private sealed record KeyEvent(Key Key, bool Down, bool Shift, bool Command) : Event;
    private sealed record TextEvent(string Text, bool Composing) : Event;

    private readonly Queue<Event> _events = [];
    private readonly HashSet<Key> _held = [];
    private readonly HashSet<Key> _pressed = [];

    public ITextTarget? Focus { get; private set; }

    /// <summary>The window opens or closes the input method with this.</summary>
    public event Action<ITextTarget?>? FocusChanged;

    public bool Held(Key key) => _held.Contains(key);

    /// <summary>Went down in this frame. Escape is the back key.</summary>
    public bool Pressed(Key key) => _pressed.Contains(key);

    public void KeyDown(Key key, bool shift = false, bool command = false) => _events.Enqueue(new KeyEvent(key, true, shift, command));
    public void KeyUp(Key key) => _events.Enqueue(new KeyEvent(key, false, false, false));
    public void Type(string text) => _events.Enqueue(new TextEvent(text, false));
    public void Compose(string text) => _events.Enqueue(new TextEvent(text, true));

    public void SetFocus(ITextTarget? target)
    {
        if (Focus == target) return;
        var old = Focus;
        Focus = target;
        old?.OnFocusLost();
        FocusChanged?.Invoke(target);
    }

    internal void Run()
    {
        if (_pressed.Count > 0) _pressed.Clear();
        while (_events.TryDequeue(out var next))
            switch (next)
            {
                case KeyEvent { Down: true } key:
                    if (_held.Add(key.Key)) _pressed.Add(key.Key);
                    Focus?.OnKey(key.Key, key.Shift, key.Command);
                    break;
                case KeyEvent key: _held.Remove(key.Key); break;
                case TextEvent { Composing: true } text: Focus?.OnComposing(text.Text); break;
                case TextEvent text: Focus?.OnText(text.Text); break;
            }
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
