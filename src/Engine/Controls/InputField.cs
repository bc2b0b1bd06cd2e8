using System.Numerics;
using SkiaSharp;

namespace Engine;

/// <summary>
/// Typed text with caret, selection, clipboard and input method. Shows itself in a label; draws caret and selection behind it.
/// </summary>
public sealed class InputField : Graphic, ITextTarget, IPointerDown, IPointerClick, IPotentialDrag, IDrag
{
    private static readonly SKPaint Paint = new() { IsAntialias = true };

    private string _text = "", _composing = "";
    private int _caret, _anchor;
    private double _blinkFrom;

    /// <summary>Shows the text; set with the template.</summary>
    public Label Label { get; set; } = null!;
    public Label? Placeholder { get; set; }
    public int Limit { get; set; }
    public bool Password { get; set; }
    public bool MultiLine { get; set; }
    public bool Interactable { get; set; } = true;
    public Rgba CaretColor { get; set; } = Rgba.White;
    public Rgba SelectionColor { get; set; } = new(0.23f, 0.86f, 0.75f, 0.4f);

    /// <summary>May replace or drop (with "") each typed character.</summary>
    public Func<string, string>? Replace { get; set; }
    /// <summary>Where Tab leads.</summary>
    public InputField? Next { get; set; }

    public event Action<string>? Changed;
    public event Action<string>? Submitted;
    public event Action<string>? EditEnded;
    public event Action<bool>? Focused;

    public bool HasFocus => App.Host.Keyboard.Focus == this;

    public string Text
    {
        get => _text;
        set
        {
            if (Put(value)) Changed?.Invoke(_text);
        }
    }

    public void SetSilently(string value) => Put(value);

    private bool Put(string value)
    {
        if (Limit > 0 && value.Length > Limit) value = value[..Limit];
        var changed = value != _text;
        _text = value;
        _caret = Math.Min(_caret, value.Length);
        _anchor = Math.Min(_anchor, value.Length);
        Show();
        return changed;
    }

    protected override void OnCreate() => Show();

    protected override void OnHide()
    {
        if (HasFocus) App.Host.Keyboard.SetFocus(null);
    }

    private void Show()
    {
        if (Label == null) return;
        var shown = _text.Insert(_caret, _composing);
        Label.Rich = false;
        Label.Text = Password ? new string('•', shown.Length) : shown;
        if (Placeholder != null) Placeholder.Enabled = shown.Length == 0;
        _blinkFrom = App.Clock.RawTime;
        KeepCaretInView();
    }

    public void Select()
    {
        if (!Interactable || HasFocus) return;
        _caret = _anchor = _text.Length;
        App.Host.Keyboard.SetFocus(this);
        Focused?.Invoke(true);
        Show();
    }

    public void SelectAll()
    {
        Select();
        (_anchor, _caret) = (0, _text.Length);
    }

    // ---- keyboard

    void ITextTarget.OnText(string text)
    {
        _composing = "";
        if (!MultiLine) text = text.Replace("\r", "").Replace('\n', ' ');
        if (Replace != null) text = string.Concat(text.EnumerateRunes().Select(rune => Replace(rune.ToString())));
        Insert(text);
    }

    void ITextTarget.OnComposing(string text)
    {
        _composing = text;
        Show();
    }

    void ITextTarget.OnFocusLost()
    {
        _composing = "";
        _anchor = _caret;
        Show();
        Focused?.Invoke(false);
        EditEnded?.Invoke(_text);
    }

    private (int From, int To) Selection => (Math.Min(_caret, _anchor), Math.Max(_caret, _anchor));

    private void Insert(string text)
    {
        var (from, to) = Selection;
        if (Limit > 0)
        {
            var room = Math.Max(0, Limit - (_text.Length - (to - from)));
            if (text.Length > room) text = text[..room];
            if (text.Length > 0 && char.IsHighSurrogate(text[^1])) text = text[..^1];
        }
        var value = _text.Remove(from, to - from).Insert(from, text);
        _caret = _anchor = from + text.Length;
        Text = value;
    }

    void ITextTarget.OnKey(Key key, bool shift, bool command)
    {
        var (from, to) = Selection;
        switch (key)
        {
            case Key.Left: Go(from != to && !shift ? from : command ? WordBefore(_caret) : Before(_caret), shift); break;
            case Key.Right: Go(from != to && !shift ? to : command ? WordAfter(_caret) : After(_caret), shift); break;
            case Key.Up when MultiLine: GoLine(-1, shift); break;
            case Key.Down when MultiLine: GoLine(1, shift); break;
            case Key.Home or Key.Up: Go(0, shift); break;
            case Key.End or Key.Down: Go(_text.Length, shift); break;
            case Key.Backspace:
                if (from == to) _anchor = command ? WordBefore(_caret) : Before(_caret);
                Insert("");
                break;
            case Key.Delete:
                if (from == to) _anchor = command ? WordAfter(_caret) : After(_caret);
                Insert("");
                break;
            case Key.A when command: (_anchor, _caret) = (0, _text.Length); break;
            case Key.C or Key.X when command && !Password && from != to:
                App.Host.Clipboard.Text = _text[from..to];
                if (key == Key.X) Insert("");
                break;
            case Key.V when command: ((ITextTarget)this).OnText(App.Host.Clipboard.Text); break;
            case Key.Enter when MultiLine && !command: Insert("\n"); break;
            case Key.Enter:
                App.Host.Keyboard.SetFocus(null);
                Submitted?.Invoke(_text);
                break;
            case Key.Tab when Next != null: Next.Select(); break;
            case Key.Escape: App.Host.Keyboard.SetFocus(null); break;
        }
    }

    private void Go(int caret, bool select)
    {
        _caret = caret;
        if (!select) _anchor = caret;
        Show();
    }

    private void GoLine(int lines, bool select)
    {
        var at = Label.CaretAt(_caret);
        Go(CharacterAt(new(at.X, at.Top + at.Height * (lines + 0.5f))), select);
    }

    private int Before(int at) => at <= 0 ? 0 : at > 1 && char.IsLowSurrogate(_text[at - 1]) ? at - 2 : at - 1;
    private int After(int at) => at >= _text.Length ? _text.Length : char.IsHighSurrogate(_text[at]) && at + 1 < _text.Length ? at + 2 : at + 1;

    private int WordBefore(int at)
    {
        while (at > 0 && _text[at - 1] == ' ') at--;
        while (at > 0 && _text[at - 1] != ' ') at--;
        return at;
    }

    private int WordAfter(int at)
    {
        while (at < _text.Length && _text[at] != ' ') at++;
        while (at < _text.Length && _text[at] == ' ') at++;
        return at;
    }

    // ---- pointer

    void IPointerDown.OnPointerDown(PointerEvent e)
    {
        if (!Interactable) return;
        var wasFocused = HasFocus;
        Select();
        if (wasFocused || _text.Length > 0) Go(CharacterUnder(e.World), false);
    }

    void IPointerClick.OnPointerClick(PointerEvent e) { }
    void IPotentialDrag.OnPotentialDrag(PointerEvent e) { }

    void IDrag.OnDrag(PointerEvent e)
    {
        if (HasFocus) Go(CharacterUnder(e.World), true);
    }

    private int CharacterUnder(Vector2 world)
    {
        var area = Label.Node.Box.Area;
        var local = Label.Node.ToLocal(world);
        return CharacterAt(new(local.X - area.X, area.Top - local.Y));
    }

    private int CharacterAt(Vector2 point)
    {
        var best = 0;
        var nearest = float.MaxValue;
        for (var i = 0; i <= _text.Length; i++)
        {
            var at = Label.CaretAt(i);
            var lineAway = point.Y < at.Top ? at.Top - point.Y : MathF.Max(0, point.Y - at.Top - at.Height);
            var distance = lineAway * 1000 + MathF.Abs(point.X - at.X);
            if (distance >= nearest) continue;
            nearest = distance;
            best = i;
        }
        return best;
    }

    // A single line longer than its field slides under it.
    private void KeepCaretInView()
    {
        if (MultiLine || Label == null || Node.Rect == null) return;
        var view = Label.Node.Parent?.Box.Size.X ?? Node.Box.Size.X;
        var caret = Label.CaretAt(_caret + _composing.Length).X;
        var shift = Label.Node.Position.X - LabelHome;
        if (caret + shift > view - 8) shift = view - 8 - caret;
        if (caret + shift < 0) shift = -caret;
        if (!HasFocus) shift = 0;
        Label.Node.Position = new(LabelHome + MathF.Min(0, shift), Label.Node.Position.Y);
    }

    private float? _labelHome;
    private float LabelHome => _labelHome ??= Label.Node.Position.X;

    public override void Draw(SKCanvas canvas, float width, float height, float alpha)
    {
        if (!HasFocus || Label == null) return;
        var own = Node.Box.Area;
        var (from, to) = Selection;
        if (from != to)
        {
            Paint.Color = SelectionColor.ToSkColor(alpha);
            for (var i = from; i < to; i++)
            {
                var (left, right) = (Label.CaretAt(i), Label.CaretAt(i + 1));
                if (right.Top > left.Top + 1) continue;
                var place = Own(left.X, left.Top);
                canvas.DrawRect(place.X, place.Y, right.X - left.X + 0.5f, left.Height, Paint);
            }
        }
        if ((App.Clock.RawTime - _blinkFrom) % 1 > 0.55) return;
        var at = Label.CaretAt(_caret + _composing.Length);
        var caret = Own(at.X, at.Top);
        Paint.Color = CaretColor.ToSkColor(alpha);
        canvas.DrawRoundRect(caret.X - 1.5f, caret.Y + at.Height * 0.08f, 3, at.Height * 0.84f, 1.5f, 1.5f, Paint);

        Vector2 Own(float x, float y)
        {
            var area = Label.Node.Box.Area;
            var local = Node.ToLocal(Label.Node.ToWorld(new(area.X + x, area.Top - y)));
            return new(local.X - own.X, own.Top - local.Y);
        }
    }
}
