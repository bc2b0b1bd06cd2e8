/*
 * Keeps an edited text with its caret and selection, and mirrors it into a label that scrolls
 * inside its parent. Typed and pasted text comes in through OnText and keys through OnKey; apart
 * from undo and redo, both edit through Insert, which records an undo step and assigns Text. Put
 * then stores the value and calls Show, which refreshes the label and ends in KeepCaretInView.
 * Caret moves go through Go, which also ends in Show. Caret and anchor are indexes into the text
 * and must lie within its length before Show runs.
 */
using System.Globalization;
using System.Numerics;
using System.Text;
using SkiaSharp;

namespace Engine;

/// <summary>
/// A text field with caret, selection, clipboard and input method. The text is shown in a label, which scrolls inside its
/// parent when the text does not fit. The field draws caret and selection behind the label.
/// </summary>
public sealed class InputField : Graphic, IControl, ITextTarget, IPreferSize, IPointerDown, IPointerClick, IDrag
{
    private const double DoublePress = 0.35;

    /// <summary>Characters inserted at a time. The clipboard may hold millions from a web page.</summary>
    private const int MaxAtOnce = 10_000;

    /// <summary>
    /// Shared by all fields, so Draw sets the colour before each use.
    /// </summary>
    private static readonly SKPaint Paint = new() { IsAntialias = true };

    /// <summary>
    /// _composing is unfinished input. It is only displayed at the caret and is not part of _text
    /// until OnText delivers the result.
    /// </summary>
    private string _text = "",
        _composing = "";
    /// <summary>
    /// The selection lies between caret and anchor, in either order. Equal values mean that nothing
    /// is selected.
    /// </summary>
    private int _caret,
        _anchor,
        _limit;
    /// <summary>
    /// Negative infinity keeps the first press from counting as the second of a double press.
    /// </summary>
    private double _blinkFrom,
        _lastPress = double.NegativeInfinity;
    private bool _interactable = true,
        _grows;
    /// <summary>
    /// _home holds the label's insets before any scrolling, and _scrolled how far the text has
    /// moved from there: x to the left, y upwards.
    /// </summary>
    private (Vector2 Min, Vector2 Max)? _home;
    private Vector2 _scrolled;

    /// <summary>Shows the text. Set by the template.</summary>
    public Label Label { get; set; } = null!;
    public Label? Placeholder { get; set; }
    public bool Password { get; set; }
    public bool MultiLine { get; set; }

    /// <summary>Makes Enter submit a <see cref="MultiLine"/> field. Its text then has no line breaks.</summary>
    public bool EnterSubmits { get; set; }
    public Rgba CaretColor { get; set; } = Rgba.White;
    public Rgba SelectionColor { get; set; } = new(0.23f, 0.86f, 0.75f, 0.4f);

    /// <summary>Maximum number of characters; 0 for no limit.</summary>
    public int Limit
    {
        get => _limit;
        set
        {
            // Assigning the text again cuts it to the new limit, and raises Changed if that
            // shortened it.
            _limit = value;
            Text = _text;
        }
    }

    /// <summary>Whether the field grows with its text inside a layout group or fitter.</summary>
    public bool Grows
    {
        get => _grows;
        set
        {
            _grows = value;
            if (Node != null)
                LayoutSystem.MarkDirty(Node);
        }
    }

    public bool Interactable
    {
        get => _interactable;
        set
        {
            _interactable = value;
            if (!value && HasFocus)
                App.Host.Keyboard.SetFocus(null);
        }
    }

    /// <summary>Gets each typed character and returns its replacement, or "" to drop it.</summary>
    public Func<string, string>? Replace { get; set; }

    public event Action<string>? Changed;

    /// <summary>Raised by Enter. The field has already lost the focus and may take it again.</summary>
    public event Action<string>? Submitted;
    /// <summary>
    /// Raised whenever the focus is lost, also by Escape and when the text is unchanged.
    /// </summary>
    public event Action<string>? EditEnded;
    public event Action<bool>? Focused;

    public bool HasFocus => App.Host.Keyboard.Focus == this;

    public string Text
    {
        get => _text;
        set
        {
            if (Put(value))
                Changed?.Invoke(_text);
        }
    }

    public void SetSilently(string value)
    {
        // The undo steps belong to the old text.
        _undoSteps.Clear();
        _redoSteps.Clear();
        Put(value);
    }

    private bool TakesLineBreaks => MultiLine && !EnterSubmits;

    private bool Put(string value)
    {
        // Cut before the comparison: with a limit of 3, setting "abcd" over "abc" is no change and
        // raises nothing.
        if (_limit > 0)
            value = Cut(value, _limit);
        var changed = value != _text;
        _text = value;
        // Both indexes must fit the new text before Show, because string.Insert throws for an
        // index behind the end.
        _caret = Math.Min(_caret, value.Length);
        _anchor = Math.Min(_anchor, value.Length);
        Show();
        if (changed && _grows)
            LayoutSystem.MarkDirty(Node);
        return changed;
    }

    /// <summary>The start of a text, at most this long, without splitting a character.</summary>
    private static string Cut(string text, int length)
    {
        // This return also guarantees that the loop ends. At the end of a text the next element
        // has length 0, so the loop would stand still there.
        if (text.Length <= length)
            return text;
        var end = 0;
        while (end + StringInfo.GetNextTextElementLength(text, end) is var next && next <= length)
            end = next;
        return text[..end];
    }

    protected override void OnCreate() => Show();

    protected override void OnHide()
    {
        if (HasFocus)
            App.Host.Keyboard.SetFocus(null);
    }

    float IPreferSize.Preferred(int axis)
    {
        var size = Node.Box.CurrentSize;
        if (axis == 0 || !_grows || Label == null)
            return size[axis];
        // The space around the label is constant. The label's current height is not used, because it may include scrolling.
        var label = Label.Node.Box;
        // For example, a field 40 high has a label 50 high, of which 20 is stretching. The space
        // around the label is 40 - (50 - 20) = 10, so text 60 high asks for 70.
        return size.Y - (label.CurrentSize.Y - Stretched.Y) + Label.Measure(label.CurrentSize.X).Y;
    }

    private void Show()
    {
        if (Label == null)
            return;
        var shown = _text.Insert(_caret, _composing);
        Label.Rich = false;
        // One dot for each char keeps the label's indexes equal to those of the text, on which
        // caret and pointer positions rely.
        Label.Text = Password ? new string('•', shown.Length) : shown;
        if (Placeholder != null)
            Placeholder.Enabled = shown.Length == 0;
        // Restarts the blinking, so the caret is visible right after each edit or move.
        _blinkFrom = App.Clock.RawTime;
        KeepCaretInView();
    }

    /// <summary>Sets the focus, with the caret at the end of the text.</summary>
    public void Select()
    {
        if (!_interactable || HasFocus)
            return;
        // Set before the focus, because OnFocus calls Show, which scrolls to the caret.
        _caret = _anchor = _text.Length;
        App.Host.Keyboard.Select(Node);
    }

    public void SelectAll()
    {
        // Comes first, because it puts caret and anchor at the end when the field gains the focus.
        Select();
        (_anchor, _caret) = (0, _text.Length);
        Show();
    }

    // ---- keyboard

    void ITextTarget.OnFocus()
    {
        Show();
        Focused?.Invoke(true);
    }

    void ITextTarget.OnText(string text)
    {
        _composing = "";
        // With the filter below, "a\r\nb\tc" becomes "a bc" in a field without line breaks: the
        // pair turns into one space and the tab is dropped.
        text = Cut(text, MaxAtOnce).Replace("\r\n", "\n").Replace('\r', '\n');
        var typed = new StringBuilder();
        foreach (var rune in text.EnumerateRunes())
        {
            var character = rune.Value == '\n' && !TakesLineBreaks ? " " : rune.ToString();
            if (rune.Value >= ' ' || rune.Value == '\n')
                typed.Append(Replace == null ? character : Replace(character));
        }
        Insert(typed.ToString());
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

    // ---- undoing

    private readonly Stack<(string Text, int Caret)> _undoSteps = [],
        _redoSteps = [];

    /// <summary>The last change was a typed letter. Letters typed in a row are undone together.</summary>
    private bool _typing;

    private void Remember(string typed)
    {
        // A run of letters pushes only the state before its first one. Typing "ab c" stores "",
        // "ab" and "ab ", because the space is a step of its own. This must run while _text and
        // _caret still have their old values.
        var letter = typed.Length == 1 && typed[0] > ' ' && _caret == _anchor;
        if (!letter || !_typing)
            _undoSteps.Push((_text, _caret));
        _typing = letter;
        _redoSteps.Clear();
    }

    /// <summary>
    /// Serves undo and redo alike: the current state goes onto the opposite stack before the popped
    /// one replaces it.
    /// </summary>
    private void Step(Stack<(string Text, int Caret)> from, Stack<(string Text, int Caret)> to)
    {
        if (!from.TryPop(out var step))
            return;
        to.Push((_text, _caret));
        _typing = false;
        Text = step.Text;
        // The limit may have cut the restored text, so the stored caret can lie behind its end.
        Go(Math.Min(step.Caret, _text.Length), false);
    }

    private void Insert(string text)
    {
        var (from, to) = Selection;
        // Cuts the inserted part here, since Put would cut the end of the whole text instead. With
        // a limit of 5 and two letters of "hello" selected, there is room for 5 - (5 - 2) = 2.
        if (_limit > 0)
            text = Cut(text, Math.Max(0, _limit - (_text.Length - (to - from))));
        var value = _text.Remove(from, to - from).Insert(from, text);
        if (value != _text)
            Remember(text);
        // Moved before Text is assigned, so that Show and the listeners of Changed already find
        // the new caret.
        _caret = _anchor = from + text.Length;
        // Typing "a" over a selected "a" leaves the text as it was, but the selection and any
        // composition must still disappear from view.
        if (value == _text)
            Show();
        else
            Text = value;
    }

    /// <summary>
    /// Returns false only for None and F1. Other keys that match no case do nothing and still
    /// return true.
    /// </summary>
    bool ITextTarget.OnKey(Key key, bool shift, bool command)
    {
        var (from, to) = Selection;
        // In Hebrew and Arabic the text runs to the left, so the arrow keys are swapped.
        if (key is Key.Left or Key.Right && Directions.IsLeftwards(_text))
            key = key == Key.Left ? Key.Right : Key.Left;
        // The order of the cases matters, because a failed condition falls to a later case: Home
        // with command goes to the start of the text, Z with command and shift redoes, and Enter
        // with command submits.
        switch (key)
        {
            case Key.Left:
                // Without shift, a selection collapses to its start and the caret does not move a
                // further step.
                Go(
                    from != to && !shift ? from
                        : command ? WordBefore(_caret)
                        : Before(_caret),
                    shift
                );
                break;
            case Key.Right:
                Go(
                    from != to && !shift ? to
                        : command ? WordAfter(_caret)
                        : After(_caret),
                    shift
                );
                break;
            case Key.Up when MultiLine:
                GoLine(-1, shift);
                break;
            case Key.Down when MultiLine:
                GoLine(1, shift);
                break;
            case Key.Home when MultiLine && !command:
                // Searches backwards from the char before the caret. In "ab\ncd" with the caret at
                // 4 it finds 2 and goes to 3; on the first line it finds -1 and goes to 0.
                Go(_text.LastIndexOf('\n', Math.Max(0, _caret - 1), _caret) + 1, shift);
                break;
            case Key.End when MultiLine && !command:
                Go(_text.IndexOf('\n', _caret) is >= 0 and var end ? end : _text.Length, shift);
                break;
            case Key.Home or Key.Up:
                Go(0, shift);
                break;
            case Key.End or Key.Down:
                Go(_text.Length, shift);
                break;
            case Key.Backspace:
                // Selects what is to be deleted, so that Insert with an empty text removes it. At
                // the start of the text nothing gets selected and no undo step is stored.
                if (from == to)
                    _anchor = command ? WordBefore(_caret) : Before(_caret);
                Insert("");
                break;
            case Key.Delete:
                if (from == to)
                    _anchor = command ? WordAfter(_caret) : After(_caret);
                Insert("");
                break;
            case Key.A when command:
                (_anchor, _caret) = (0, _text.Length);
                Show();
                break;
            // A password never matches here, so it is neither copied nor cut.
            case Key.C or Key.X when command && !Password && from != to:
                App.Host.Clipboard.Text = _text[from..to];
                if (key == Key.X)
                    Insert("");
                break;
            case Key.Z when command && !shift:
                Step(_undoSteps, _redoSteps);
                break;
            case Key.Y or Key.Z when command:
                Step(_redoSteps, _undoSteps);
                break;
            // Pasting takes the same way as typing, so line breaks, Replace and the limit apply to
            // it too.
            case Key.V when command:
                ((ITextTarget)this).OnText(App.Host.Clipboard.Text);
                break;
            case Key.Enter when TakesLineBreaks && !command:
                ((ITextTarget)this).OnText("\n");
                break;
            case Key.Enter:
                App.Host.Keyboard.SetFocus(null);
                Submitted?.Invoke(_text);
                break;
            case Key.Tab when shift:
                App.Host.Keyboard.SelectAbove();
                break;
            case Key.Tab:
                App.Host.Keyboard.SelectBelow();
                break;
            case Key.Escape:
                App.Host.Keyboard.SetFocus(null);
                break;
            case Key.None or Key.F1:
                return false;
        }
        return true;
    }

    private void Go(int caret, bool select)
    {
        // A caret move ends the run of letters, so the next letter starts a new undo step.
        _typing = false;
        _caret = caret;
        if (!select)
            _anchor = caret;
        Show();
    }

    private void GoLine(int lines, bool select)
    {
        // Aims at the middle of the neighbouring line. For a line with top 20 and height 10 that
        // is 15 for up and 35 for down.
        var at = Label.CaretAt(_caret);
        Go(CharacterAt(new(at.X, at.Top + at.Height * (lines + 0.5f))), select);
    }

    private int After(int at) => at >= _text.Length ? _text.Length : at + StringInfo.GetNextTextElementLength(_text, at);

    private int Before(int at)
    {
        // Text elements can only be measured forwards, so this walks from the start of the text.
        // For an "e" with a combining accent, then "x", it goes from 3 to 2 and from 2 to 0.
        var start = 0;
        while (start < at && After(start) < at)
            start = After(start);
        return start;
    }

    private int WordBefore(int at)
    {
        // Spaces first, then the word: in "one two  " it goes from 9 over 7 to 4. WordAfter takes
        // the word first and so stops at the start of the next one.
        while (at > 0 && char.IsWhiteSpace(_text[at - 1]))
            at--;
        while (at > 0 && !char.IsWhiteSpace(_text[at - 1]))
            at--;
        return at;
    }

    private int WordAfter(int at)
    {
        while (at < _text.Length && !char.IsWhiteSpace(_text[at]))
            at++;
        while (at < _text.Length && char.IsWhiteSpace(_text[at]))
            at++;
        return at;
    }

    // ---- pointer

    void IPointerDown.OnPointerDown(PointerEvent e)
    {
        if (!_interactable || !PointerSystem.Interactable(Node))
            return;
        Select();
        var under = CharacterUnder(e.World);
        // Compares with the caret that the previous press left, so it must come before Go and
        // before _lastPress is renewed.
        var again = App.Clock.RawTime - _lastPress < DoublePress && under == _caret;
        _lastPress = App.Clock.RawTime;
        Go(under, false);
        if (!again || Password)
            return;
        // A double press selects the word.
        _anchor = WordBefore(Math.Min(_text.Length, under + 1));
        // In "one two", a press at 5 gives anchor 4 and caret 7. The 1 added above keeps a press
        // at 4, right before the "t", from selecting "one".
        _caret = _anchor;
        while (_caret < _text.Length && !char.IsWhiteSpace(_text[_caret]))
            _caret++;
        Show();
    }

    // Takes the click, so that a button around the field does not get it.
    void IPointerClick.OnPointerClick(PointerEvent e) { }

    void IDrag.OnDrag(PointerEvent e)
    {
        // Only the caret follows the pointer. The anchor stays where the press put it.
        if (HasFocus)
            Go(CharacterUnder(e.World), true);
    }

    private int CharacterUnder(Vector2 world)
    {
        var area = Label.Node.Box.Area;
        var local = Label.Node.ToLocal(world);
        // Local y runs upwards, but the label counts downwards from its upper edge.
        return CharacterAt(new(local.X - area.X, area.Top - local.Y));
    }

    private int CharacterAt(Vector2 point)
    {
        // The label also shows the composition, so its index can exceed the text. An index inside
        // a text element then goes back to the start of that element.
        var at = Math.Min(_text.Length, Label.CharacterAt(point));
        // Never inside a character.
        return at < _text.Length && at > 0
            ? After(Before(at)) is var next && next <= at
                ? next
                : Before(at)
            : at;
    }

    // ---- scrolling

    private Vector2 Stretched => _home is { } home ? Label.Node.Box.Grow - (home.Max - home.Min) : default;

    /// <summary>
    /// Resizes the label to its text and moves it so that the caret stays visible. Call this after the field's size has changed.
    /// </summary>
    public void KeepCaretInView()
    {
        if (Node.Rect == null || Label.Node.Rect == null)
            return;
        var box = Label.Node.Box;
        // Taken once, before Place first changes the insets. Later changes to them from outside
        // are overwritten by Place.
        _home ??= (box.InsetMin, box.InsetMax);
        // The label's size without its stretching, which is the part that is visible.
        var window = box.Size - Stretched;
        var text = Label.Measure(window.X);
        // How far the text exceeds the window: sideways for a single line, downwards for several.
        // The 4 leaves room for the caret, so text 200 wide in a window of 150 gives 54.
        var beyond =
            _grows && MultiLine
                ? default
                : new Vector2(
                    MultiLine ? 0 : MathF.Max(0, text.X + Label.TrailingSpace + 4 - window.X),
                    MultiLine ? MathF.Max(0, text.Y - window.Y) : 0
                );
        if (!HasFocus)
            _scrolled = default;
        // Gives the label its new size before the caret's position is read. The second call only
        // applies the scrolling.
        Place(beyond);
        if (!HasFocus || beyond == default)
            return;
        // Scrolls no further than needed. With a window of 100, 120 beyond it and the caret at
        // 180, the scroll must lie between 84 and 120, so 0 becomes 84 and 100 stays.
        var caret = Label.CaretAt(_caret + _composing.Length);
        // The window may be lower than a line by a rounding error. Then Math.Clamp would throw.
        _scrolled = Vector2.Clamp(
            _scrolled,
            Vector2.Min(beyond, new(caret.X + 4 - window.X, caret.Top + caret.Height - window.Y)),
            Vector2.Max(default, new(caret.X - 4, caret.Top))
        );
        Place(beyond);
    }

    private void Place(Vector2 beyond)
    {
        _scrolled = Vector2.Clamp(_scrolled, Vector2.Zero, beyond);
        var box = Label.Node.Box;
        // The label grows by beyond, whatever the scroll. With 120 beyond and 84 scrolled, its
        // left edge moves by -84 and its right edge by 36.
        box.InsetMin = _home!.Value.Min + new Vector2(-_scrolled.X, _scrolled.Y - beyond.Y);
        box.InsetMax = _home.Value.Max + new Vector2(beyond.X - _scrolled.X, _scrolled.Y);
    }

    // ---- drawing

    Area ITextTarget.CaretArea
    {
        get
        {
            var (x, top, height) = Label.CaretAt(_caret + _composing.Length);
            var area = Label.Node.Box.Area;
            // The lower left corner of the caret: with the label's top at 50, a caret 10 below it
            // and 20 high has its lower edge at 20.
            var corner = Label.Node.ToWorld(new(area.X + x, area.Top - top - height));
            return new(corner.X, corner.Y, 2, height);
        }
    }

    // The caret blinks, so the field is drawn in every frame while it has the focus.
    protected override bool TellsChanges => !HasFocus;

    public override void Draw(SKCanvas canvas, float width, float height, float alpha)
    {
        if (!HasFocus || Label == null)
            return;
        var (own, label) = (Node.Box.Area, Label.Node.Box.Area);
        // The label's upper left corner as seen from the field's, with y upwards. The canvas
        // counts y downwards, hence the minus signs below.
        var start = Node.ToLocal(Label.Node.ToWorld(new(label.X, label.Top))) - new Vector2(own.X, own.Top);
        canvas.Save();
        if (Label.Node.Parent is { Rect: { } window } view && view != Node)
        {
            var corner = Node.ToLocal(view.ToWorld(new(window.Area.X, window.Area.Top))) - new Vector2(own.X, own.Top);
            // Set before Translate, because the window is given in the field's coordinates. The
            // margin of 2 leaves room for half the caret's width at either edge.
            canvas.ClipRect(SKRect.Create(corner.X - 2, -corner.Y, window.Size.X + 4, window.Size.Y));
        }
        canvas.Translate(start.X, -start.Y);
        var (from, to) = Selection;
        Paint.Color = SelectionColor.ToSkColor(alpha);
        if (from != to)
        {
            foreach (var strip in Label.Strips(from, to))
                canvas.DrawRect(strip, Paint);
        }

        // Visible for the first 0.55 of every second since the last Show.
        if ((App.Clock.RawTime - _blinkFrom) % 1 <= 0.55)
        {
            var caret = Label.CaretAt(_caret + _composing.Length);
            Paint.Color = CaretColor.ToSkColor(alpha);
            // Spaces at the end of a full line do not wrap, but the caret behind them stays visible.
            var x = MathF.Max(0, MathF.Min(caret.X, label.Width));
            canvas.DrawRoundRect(x - 1.5f, caret.Top + caret.Height * 0.08f, 3, caret.Height * 0.84f, 1.5f, 1.5f, Paint);
        }
        canvas.Restore();
    }
}
