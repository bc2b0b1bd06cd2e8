/*
 * Drives InputField through simulated taps, keys, typing and clipboard content, then checks its
 * text, focus, events and caret geometry. Make builds the nodes a field needs and records its
 * events in _seen, while Seen measures how far the label has scrolled inside its window. Input
 * sent directly to Keyboard or Pointers is followed by a Step, which lets a test put several
 * inputs into one frame; the host's own Tap, Type, Press and Drag need no extra Step. The last two
 * tests check when a saved window position may be restored.
 */
using System.Numerics;

namespace Engine.Tests;

public sealed class InputFieldTests : IDisposable
{
    /// <summary>
    /// xUnit creates a new instance of the class for each test, so no host or event list carries
    /// over to another test.
    /// </summary>
    private readonly AppHost _host = new();
    private readonly List<string> _seen = [];

    public void Dispose() => _host.Dispose();

    /// <summary>
    /// Nests the label in a window node inside the field, so that the label can shift against the
    /// window when text is too long. A larger y lies higher on the screen: a field at 100 is above
    /// one at 0.
    /// </summary>
    private InputField Make(string name = "field", float y = 0, float width = 200, float height = 60)
    {
        var node = new Node(name);
        node.Box.Size = new(width, height);
        node.Box.Place = new(0, y);
        node.Add<Box>();
        var window = new Node("window", node);
        window.Box.Stretch();
        var field = node.Add<InputField>();
        field.Label = new Node("text", window).Add<Label>();
        field.Label.Node.Box.Stretch();
        field.Label.Wrap = false;
        field.Focused += focused => _seen.Add($"{name} {(focused ? "in" : "out")}");
        field.EditEnded += text => _seen.Add($"{name} ended {text}");
        field.Submitted += text => _seen.Add($"{name} submitted {text}");
        return field;
    }

    // Positions of the caret and of the window's edges, relative to the start of the label.
    private static (float Caret, float Left, float Right) Seen(InputField field)
    {
        var label = field.Label.Node;
        var window = label.Parent!.Box.Corners;
        // The label's left edge in world space, the origin for all three results. Left is
        // therefore 0 while the text is unscrolled and grows as the label moves left.
        var left = label.ToWorld(new(label.Box.Area.X, 0)).X;
        return (((ITextTarget)field).CaretArea.X - left, window[0].X - left, window[2].X - left);
    }

    [Fact]
    public void A_press_elsewhere_ends_the_edit_and_tab_goes_to_the_field_below()
    {
        var (first, second) = (Make("first", 100), Make("second"));
        _host.Tap(first.Node);
        _host.Type("one");
        _host.Press(Key.Tab);
        _host.Type("two");
        // No field lies below the second one, so this Tab must leave the focus where it is.
        _host.Press(Key.Tab);
        Assert.True(second.HasFocus);
        Assert.False(_host.Keyboard.Pressed(Key.Tab));
        // Start and end are the same point, which makes this a plain press away from both fields.
        _host.Drag(new(0, 500), new(0, 500), 1);
        Assert.Equal(("one", "two"), (first.Text, second.Text));
        // The order matters: a field loses focus before its edit ends, and both happen before the
        // next field gains focus. Leaving by Tab or a press does not submit.
        Assert.Equal(["first in", "first out", "first ended one", "second in", "second out", "second ended two"], _seen);
    }

    /// <summary>On a slow machine all of this happens within one frame.</summary>
    [Fact]
    public void Letters_typed_before_a_press_on_another_field_stay_in_theirs()
    {
        var (first, second) = (Make("first", 100), Make("second"));
        _host.Tap(first.Node);
        _host.Keyboard.Type("one");
        // No Step comes before this press, so the frame has to handle letters and presses in the
        // order they arrived, or both words would end up in one field.
        _host.Pointers.PressAt(0, PointerSystem.ToScreen(second.Node.WorldPosition));
        _host.Keyboard.Type("two");
        _host.Step();
        Assert.Equal(("one", "two"), (first.Text, second.Text));
    }

    [Fact]
    public void Keys_typed_into_a_field_do_not_reach_the_game()
    {
        _host.Tap(Make().Node);
        _host.Keyboard.KeyDown(Key.A);
        _host.Keyboard.KeyDown(Key.F1);
        _host.Step();
        // The field takes the letter, whereas F1 means nothing to it and passes through.
        Assert.False(_host.Keyboard.Held(Key.A));
        Assert.True(_host.Keyboard.Pressed(Key.F1));
        // Enter ends the edit of a single-line field, after which the same letter reaches the
        // game.
        _host.Press(Key.Enter);
        _host.Keyboard.KeyDown(Key.A);
        _host.Step();
        Assert.True(_host.Keyboard.Held(Key.A));
    }

    /// <summary>
    /// A web page may have put this much on the clipboard. Inserting all of it would freeze the window for many seconds.
    /// </summary>
    [Fact]
    public void A_huge_pasted_text_is_cut()
    {
        var field = Make();
        _host.Tap(field.Node);
        _host.Clipboard.Text = "mei@fair.example " + new string('x', 3_000_000);
        _host.Keyboard.KeyDown(Key.V, command: true);
        _host.Step();
        Assert.StartsWith("mei@fair.example", field.Text);
        // The range is loose on purpose: it demands a cut far below three million characters
        // without fixing the exact limit.
        Assert.InRange(field.Text.Length, 1000, 20_000);
    }

    [Fact]
    public void Long_text_scrolls_to_keep_the_caret_visible()
    {
        var field = Make();
        _host.Tap(field.Node);
        _host.Type("a rather long line of text that does not fit ");
        var (caret, left, right) = Seen(field);
        // The field is only 200 wide, so the text is more than twice too long. It ends in a space,
        // which must count towards the caret position and the label's width.
        Assert.True(caret > 400);
        Assert.InRange(caret, left, right);
        Assert.InRange(field.Label.Node.Box.Size.X, caret, caret + 10);
        _host.Press(Key.Home);
        Assert.Equal((0f, 0f), (Seen(field).Caret, Seen(field).Left));
        // End scrolls the text away again, so that the next check shows that finishing the edit
        // returns it to its start.
        _host.Press(Key.End);
        _host.Press(Key.Enter);
        Assert.Equal(0, Seen(field).Left);
    }

    [Fact]
    public void Caret_positions_and_characters_match_on_every_line()
    {
        var field = Make(width: 300, height: 200);
        field.MultiLine = field.Label.Wrap = true;
        (field.Label.Down, field.Label.Across) = (Align.Start, Align.Start);
        _host.Tap(field.Node);
        _host.Type("first \nsecond line that has to be wrapped somewhere\n");
        // The text ends with a line break, so the caret stands at the start of an empty last line.
        Assert.Equal(0, Seen(field).Caret);
        // Includes the position after the last character. Aiming at half the caret's height keeps
        // the point clearly within one row, so each index has to survive the round trip.
        for (var i = 0; i <= field.Text.Length; i++)
        {
            var at = field.Label.CaretAt(i);
            Assert.Equal(i, field.Label.CharacterAt(new(at.X, at.Top + at.Height / 2)));
        }
        // A space moves the caret even when no letter follows.
        Assert.True(field.Label.CaretAt(6).X > field.Label.CaretAt(5).X + 3);
        _host.Press(Key.Up);
        _host.Press(Key.Up);
        // The wrapped line fills several rows and the caret has moved up into it. End must go to
        // the line break, not merely to the end of the row.
        _host.Press(Key.End);
        _host.Type("!");
        Assert.EndsWith("somewhere!\n", field.Text);
    }

    [Fact]
    public void In_Hebrew_the_caret_moves_to_the_left()
    {
        var field = Make(width: 400);
        _host.Tap(field.Node);
        _host.Type("\u05D0\u05D1\u05D2 ab");
        // Six characters have seven caret positions. Positions 0 to 3 run leftwards through the
        // Hebrew letters; 4 to 6 run rightwards through "ab", which as a whole lies to the left of
        // them.
        var places = Enumerable.Range(0, 7).Select(i => field.Label.CaretAt(i).X).ToArray();
        Assert.True(places[0] > places[1] && places[1] > places[2] && places[2] > places[3]);
        Assert.True(places[4] < places[5] && places[5] < places[6] && places[6] < places[3]);
        _host.Press(Key.Home);
        // From the right edge, Left moves forward in the text to index 1, behind the first letter.
        _host.Press(Key.Left);
        _host.Type("!");
        Assert.Equal("\u05D0!\u05D1\u05D2 ab", field.Text);
    }

    [Fact]
    public void A_growing_field_asks_for_the_height_of_its_text()
    {
        var field = Make(width: 300, height: 60);
        field.MultiLine = field.Label.Wrap = field.Grows = true;
        field.Label.Node.Box.Stretch(10);
        field.Node.Add<FitContent>();
        field.Text = "one";
        var one = field.Node.Box.Size.Y;
        field.Text = "one\ntwo\nthree";
        Assert.Equal(field.Label.Measure().Y, field.Label.Node.Box.Size.Y, 1);
        // Two more lines add 2 * 32.64 = 65.28. Comparing with the one-line height cancels out the
        // margins around the label.
        Assert.Equal(one + 2 * 24 * 1.36f, field.Node.Box.Size.Y, 1);
        field.Text = "one";
        Assert.Equal(one, field.Node.Box.Size.Y, 1);
    }

    [Theory]
    // limit, typed text, expected text
    [InlineData(5, "abcdefg", "ABCDE")]
    [InlineData(4, "ab👩‍👩‍👧c", "AB")]
    [InlineData(0, "a\r\nb\tc\u0007", "A BC")]
    public void Characters_are_replaced_and_never_cut_in_two(int limit, string typed, string expected)
    {
        var field = Make();
        // Limit 0 means unlimited. With 4, "ab" leaves room for two UTF-16 units but the emoji
        // takes eight, so it is dropped whole, and the "c" after it is not let in either. In the
        // last row the line break becomes one space, while the tab and the control character
        // vanish.
        field.Limit = limit;
        field.Replace = c => c.ToUpperInvariant();
        _host.Tap(field.Node);
        _host.Type(typed);
        Assert.Equal(expected, field.Text);
    }

    [Fact]
    public void Backspace_deletes_a_whole_emoji_and_passwords_are_not_copied()
    {
        var field = Make();
        field.Text = "a👩‍👩‍👧";
        _host.Tap(field.Node);
        _host.Press(Key.End);
        _host.Press(Key.Backspace);
        Assert.Equal("a", field.Text);
        field.Password = true;
        field.Text = "secret";
        _host.Clipboard.Text = "before";
        // Selects everything, so the copy that follows has something to take and an unchanged
        // clipboard really shows a refusal.
        _host.Press(Key.A, command: true);
        _host.Press(Key.C, command: true);
        Assert.Equal(("before", "••••••"), (_host.Clipboard.Text, field.Label.Text));
    }

    [Fact]
    public void A_double_press_selects_a_word_and_composed_text_is_shown()
    {
        var field = Make(width: 600);
        field.Label.Across = Align.Start;
        field.Text = "three little words";
        // Index 9 lies in the middle of "little", which starts at 6.
        var word = field.Label.CaretAt(9);
        var at = field.Label.Node.ToWorld(new(field.Label.Node.Box.Area.X + word.X, 0));
        _host.Drag(at, at, 1);
        // The second press at the same spot makes it a double press and selects the word.
        _host.Drag(at, at, 1);
        _host.Keyboard.Compose("に");
        _host.Step();
        Assert.Contains("に", field.Label.Text);
        // Composed text appears only in the label until it is committed; the selected word is
        // still there for "big" to replace.
        Assert.Equal("three little words", field.Text);
        _host.Type("big");
        Assert.Equal("three big words", field.Text);
    }

    [Fact]
    public void Typing_can_be_undone_and_redone()
    {
        var field = Make(width: 600);
        _host.Tap(field.Node);
        _host.Type("h");
        _host.Type("i");
        _host.Type(" ");
        _host.Type("you");
        _host.Press(Key.A, command: true);
        _host.Press(Key.Delete);
        List<string> seen = [field.Text];
        foreach (var key in (ReadOnlySpan<Key>)[Key.Z, Key.Z, Key.Z, Key.Z, Key.Z, Key.Y, Key.Y])
        {
            _host.Press(key, command: true);
            seen.Add(field.Text);
        }
        // The first entry is the text after Delete. Five undos bring back the deleted text, then
        // remove "you", the space and "hi", and the fifth finds nothing left. "h" and "i" form one
        // step although they were typed separately. Two redos restore "hi" and the space.
        Assert.Equal(["", "hi you", "hi ", "hi", "", "", "hi", "hi "], seen);
    }

    [Fact]
    public void Tab_and_the_mouse_skip_covered_fields()
    {
        var (first, covered, free) = (Make("first", 200), Make("covered", 100), Make("free"));
        var lid = new Node("lid");
        lid.Box.Size = new(200, 60);
        // Made later and placed exactly over the middle field, the lid hides it from both the
        // pointer and Tab.
        lid.Box.Place = covered.Node.Box.Place;
        lid.Add<Box>();
        _host.Tap(first.Node);
        Assert.Equal(PointerLook.Beam, _host.Pointers.Look);
        _host.Press(Key.Tab);
        Assert.True(free.HasFocus);
        _host.Tap(lid);
        Assert.Equal(PointerLook.Arrow, _host.Pointers.Look);
    }

    /// <summary>
    /// The corner at (100, 50) is on the screen, but a height of 1040 cannot fit into 768, so a
    /// visible corner alone is not enough.
    /// </summary>
    [Fact]
    public void A_saved_window_higher_than_the_screen_is_not_restored() =>
        Assert.False(new WindowPlace(100, 50, 506, 1040, false).StandsOn([(0, 0, 1366, 768)]));

    /// <summary>
    /// The window is 506 by 1040. At x = 1900 only 20 units of it remain on the first screen, at x
    /// = -450 only 56, and at y = 1050 only 30. A small overhang is accepted: at y = 50 the bottom
    /// is at 1090 on a screen ending at 1080.
    /// </summary>
    [Theory]
    [InlineData(100, 50, true)]
    [InlineData(1900, 50, false)] // too little of it would be visible
    [InlineData(-450, 50, false)]
    [InlineData(100, 1050, false)]
    [InlineData(2500, 300, true)] // on the second screen
    public void A_window_position_is_restored_only_on_a_connected_screen(int x, int y, bool stands) =>
        Assert.Equal(stands, new WindowPlace(x, y, 506, 1040, false).StandsOn([(0, 0, 1920, 1080), (1920, 200, 1280, 1100)]));
}
