/*
 * Builds text fields, switches, sliders, tabs and progress bars out of nodes and styled boxes.
 * Each method puts the parts together, adds the component with the behaviour and, where the look
 * depends on its state, subscribes handlers that restyle the parts. Switches and tabs get their
 * first state after these handlers are attached, so that it reaches the look as well.
 * AddMessageInput builds on AddInput and relies on its node structure, and InputBox changes the
 * frame through a delegate that AddInput hands over.
 */
using Engine;
using Material.Icons;

namespace Velmora;

/// <summary>Input controls in the game's style.</summary>
public static class Controls
{
    /// <summary>A text field. <see cref="InputBox.Refuse"/> shows an error below it.</summary>
    public static InputBox AddInput(this Node parent, string hint, float x, float y, float width, float height = 72)
    {
        var node = parent.Put(hint, x, y, width, height);
        var box = node.AddBox(Styles.Input);
        var window = node.Fill("Window");
        // The height decides the kind of field. The default of 72 gives a single line without
        // wrapping; above 130 the text wraps and starts at the top.
        var multi = height > 130;
        // Insets point inwards when they are positive in InsetMin and negative in InsetMax.
        // AddSlider uses the opposite signs to reach beyond its node.
        window.Box.InsetMin = new(22, multi ? 10 : 0);
        window.Box.InsetMax = new(-22, multi ? -12 : 0);
        window.Add<Mask>();
        var text = window.Fill("Text").Write("", TextStyle.Body);
        var placeholder = window.Fill("Hint").Write(hint, TextStyle.Body).Tone(Look.Hint);
        if (multi)
        {
            text.FromTop();
            placeholder.FromTop();
        }
        else
        {
            text.Wrap = false;
        }

        var field = node.Add<InputField>();
        field.Label = text;
        field.Placeholder = placeholder;
        field.MultiLine = multi;
        field.CaretColor = Look.Gold;
        var input = node.Add<InputBox>();
        input.Field = field;
        // The message lies below the frame, outside the node's height, so the layout needs about
        // 32 free units there.
        input.Reason = node.Text("", TextStyle.Small, 22, height + 4, width - 44, 28).Tone(Look.CoralText).OneLine();
        // While the field has focus, the active frame replaces the error frame. The message itself
        // stays, so the error frame returns when the focus leaves.
        field.Focused += active =>
            box.Style =
                active ? Styles.InputActive
                : input.Refused ? Styles.InputRefused
                : Styles.Input;
        input.Dress = style => box.Style = style;
        return input;
    }

    /// <summary>A text field for messages. It grows upwards with its text, up to five lines, and the bar with it. Enter submits.</summary>
    /// <param name="grown">Gets the additional height whenever it changes.</param>
    public static InputField AddMessageInput(this Node bar, float x, float width, Action<float> grown)
    {
        const float height = 72;
        const int maxLines = 5;
        var ground = bar.Fill("Ground");
        ground.Index = 0;
        ground.AddBox(new BoxStyle { Fill = Look.Night7, Shadow = Styles.CardShadow with { Y = -6 } });
        var field = bar.AddInput("Say something nice", x, 25, width, height).Field;
        // The label's parent is the masked window that AddInput creates. A change to that nesting
        // breaks this line.
        var (text, window) = (field.Label, field.Label.Node.Parent!.Box);
        // At a height of 72, AddInput has made a single-line field without wrapping, so both are
        // switched on here.
        field.MultiLine = field.EnterSubmits = text.Wrap = true;
        // The height of one line is the unit for everything below. With a line of 30, the margins
        // are 21 and the window shows exactly 30 of the 72.
        var line = text.Size * text.LineHeight;
        // Only whole lines are visible, also when the text scrolls.
        var margin = (height - line) / 2;
        (window.InsetMin, window.InsetMax) = (new(22, margin), new(-22, -margin));
        field.Changed += _ =>
        {
            // Height beyond the first line. With lines of 30, three lines give 60, and seven are
            // capped at 120, which makes five visible lines. Empty text can't go below 0.
            var more = Math.Clamp(text.Measure(window.Size.X).Y - line, 0, (maxLines - 1) * line);
            // The inset of the background remembers the last height, so typing within a line
            // changes no layout and doesn't call grown.
            if (ground.Box.InsetMax.Y == more)
                return;
            ground.Box.InsetMax = new(0, more);
            // The top moves up by as much as the height grows, so the lower edge stays at 97.
            field.Node.At(x, 25 - more, width, height + more);
            // Comes after the resize, because what is in view depends on the new height.
            field.KeepCaretInView();
            grown(more);
        };
        return field;
    }

    public static Toggle AddSwitch(this Node parent, float x, float y, bool on = false)
    {
        var node = parent.Put("Switch", x, y, 84, 48);
        node.AddBox(Track);
        var handle = node.Put("Handle", 6, 6, 36, 36);
        var knob = handle.AddBox(SwitchOff);
        var toggle = node.Add<Toggle>();
        toggle.ClickSound = "toggle";
        toggle.Shown += value =>
        {
            knob.Style = value ? SwitchOn : SwitchOff;
            // Without this, a quick second tap would leave two tweens moving the handle.
            Tweens.Kill(handle);
            // Middle of the handle: 6 + 18 = 24 when off and 84 - 6 - 18 = 60 when on.
            handle.PlaceTo(new(value ? 60 : 24, -24), 0.15f);
        };
        if (!on)
            return toggle;
        toggle.SetSilently(true);
        // Jumps to the end of the slide, so a switch that starts as on doesn't move when it
        // appears.
        Tweens.Complete(handle);
        return toggle;
    }

    /// <summary>Makes a tap anywhere on the row flip its switch.</summary>
    public static Toggle On(this Toggle toggle, Node row)
    {
        // The row needs a graphic that the pointer can hit. One that it already has is kept.
        if (row.Get<Graphic>() == null)
            row.Add<TapArea>();
        row.Add<RowTap>().Toggle = toggle;
        return toggle;
    }

    private sealed class RowTap : Component, IPointerClick, IPressable
    {
        public Toggle Toggle { get; set; } = null!;
        public bool Interactable => Toggle.Interactable;

        public void OnPointerClick(PointerEvent e)
        {
            if (Toggle.Interactable)
                Toggle.Click();
        }
    }

    private static readonly BoxStyle Track = new()
    {
        Fill = Rgba.Black,
        Corner = 24,
        Border = 3,
        BorderColor = Look.Line,
    };
    private static readonly BoxStyle SwitchOn = new()
    {
        Fill = "#3BDEC2",
        Corner = 18,
        Border = 3,
        BorderColor = Look.Cream,
    };
    /// <summary>
    /// Must stay below SwitchOn: static fields are initialized in the order of the text, and this
    /// one copies the other.
    /// </summary>
    private static readonly BoxStyle SwitchOff = SwitchOn with { Fill = "#424242" };

    /// <param name="words">Text for a value, shown above the finger; null for the number.</param>
    /// <param name="tellsValue">False hides that text, for a value that is shown next to the slider.</param>
    public static Slider AddSlider(
        this Node parent,
        float x,
        float y,
        float width,
        float min,
        float max,
        float value,
        Func<float, string>? words = null,
        bool tellsValue = true
    )
    {
        // Up to two decimals without trailing zeros: 3 becomes "3" and 0.5 stays "0.5".
        words ??= number => $"{number:0.##}";
        var node = parent.Put("Slider", x, y, width, 64);
        // Half of the handle is outside the track at both ends, so the touch area is wider.
        var touch = node.Fill("Touch");
        (touch.Box.InsetMin, touch.Box.InsetMax) = (new(-22, 0), new(22, 0));
        touch.Add<TapArea>();
        var track = node.Put("Track", 0, 25, width, 14);
        track.AddBox(Groove);
        var fill = track.Fill("Fill");
        fill.AddBox(MintBar);
        var handle = new Node("Handle", track);
        handle.Box.Size = new(44, 44);
        // The button only lends its look. Its click is disabled and the group below lets touches
        // through, so that the slider gets them.
        RaisedButton.On(handle, ButtonKind.Light, "", TextStyle.Button, lip: 5, corner: 22).Click.Enabled = false;
        handle.Add<OpacityGroup>().BlocksHits = false;
        var bubble = new Node("Value", handle) { On = false };
        bubble.Box.Size = new(84, 44);
        bubble.Box.Place = new(0, 54);
        bubble.AddBox(GoldBubble);
        var number = bubble.Fill("Number").Write("", TextStyle.SmallButton, Align.Middle).Tone(Look.Ink);
        var slider = node.Add<Slider>();
        slider.Fill = fill;
        slider.Handle = handle;
        // The range comes before the value, so the handle is placed between the right limits.
        slider.Min = min;
        slider.Max = max;
        slider.SetSilently(value);
        // The text is written here too, because it is still empty when the slider is held for the
        // first time without a change.
        slider.Held += held =>
        {
            bubble.On = held && tellsValue;
            number.Text = words(slider.Value);
        };
        slider.Changed += now => number.Text = words(now);
        return slider;
    }

    private static readonly BoxStyle Groove = new() { Fill = Look.Well, Corner = 7 };
    private static readonly BoxStyle MintBar = new() { Fill = Look.Mint, Corner = 7 };
    private static readonly BoxStyle GoldBubble = new() { Fill = Look.Gold, Corner = 14 };

    /// <summary>Tabs with equal widths, one of them always selected.</summary>
    public static ToggleGroup AddTabs(this Node parent, float x, float y, float width, params (string Text, MaterialIconKind? Sign)[] tabs)
    {
        var strip = parent.Put("Tabs", x, y, width, 64);
        var quiet = Styles.QuietTabOn(parent);
        var group = strip.Add<ToggleGroup>();
        var gap = tabs.Length > 3 ? 8 : 12;
        // Width left after the gaps, shared equally: three tabs on 600 get (600 - 24) / 3 = 192,
        // four get (600 - 24) / 4 = 144.
        var each = (width - gap * (tabs.Length - 1)) / tabs.Length;
        for (var i = 0; i < tabs.Length; i++)
            Tab(strip.Put(tabs[i].Text, i * (each + gap), 0, each, 64), tabs[i].Text, tabs[i].Sign, group, quiet);
        // Needs at least one tab. The members come from Tab, which puts each toggle into the
        // group.
        group.Members[0].SetSilently(true);
        return group;
    }

    private static void Tab(Node node, string text, MaterialIconKind? sign, ToggleGroup group, BoxStyle quiet)
    {
        var box = node.AddBox(quiet);
        var content = node.Fill("Content");
        var row = content.Add<Row>();
        (row.Align, row.Spacing) = (Corner.Middle, 10);
        var glyph = sign is { } kind ? content.Sign(kind, Look.Mist, 0, 0, 32) : null;
        var label = new Node("Label", content).Write(text, TextStyle.Strong.At(24), Align.Middle);
        label.Wrap = false;
        var toggle = node.Add<Toggle>();
        toggle.ClickSound = "tab";
        toggle.Shown += on =>
        {
            box.Style = on ? RaisedButton.StyleOf(ButtonKind.Positive, 6, 24) : quiet;
            // The selected style has a lip of 6 at the bottom, so the content's lower edge rises
            // by the same amount to stay centred on the face.
            content.Box.InsetMin = new(0, on ? 6 : 0);
            (label.Color, label.Face) = on ? (Look.Ink, Face.ExtraBold) : (Look.Cream, Face.Bold);
            if (glyph != null)
                glyph.Color = on ? Look.Ink : Look.Mist;
        };
        toggle.Group = group;
    }

    /// <summary>A progress bar that fills from the left.</summary>
    public static Slider AddBar(this Node parent, float x, float y, float width, float height, Rgba color)
    {
        var node = parent.Put("Bar", x, y, width, height);
        node.AddBox(new BoxStyle { Fill = Look.Ink.WithAlpha(0.45f), Corner = height / 2 });
        // Clips the fill to the rounded shape of the bar, also when it is very short.
        node.Add<Mask>().Corner = height / 2;
        var fill = node.Fill("Fill");
        fill.AddBox(
            new BoxStyle
            {
                Fill = color,
                Corner = height / 2,
                TopLight = MathF.Min(height / 4, 5),
                TopLightAlpha = 0.3f,
            }
        );
        var bar = node.Add<Slider>();
        // The slider serves as a display here, so it takes no input.
        bar.Interactable = false;
        bar.Fill = fill;
        return bar;
    }
}

/// <summary>A text field in its frame, with an error message.</summary>
public sealed class InputBox : Component
{
    internal Action<BoxStyle> Dress = null!;
    internal Label Reason = null!;

    public InputField Field { get; internal set; } = null!;
    public string Text
    {
        get => Field.Text;
        set => Field.Text = value;
    }
    /// <summary>
    /// The message is the state: there is no separate flag that could disagree with it.
    /// </summary>
    public bool Refused => Reason.Text.Length > 0;

    /// <summary>Shows the error and colours the frame. An empty text removes both.</summary>
    public void Refuse(string reason)
    {
        Reason.Text = reason;
        // Here the error comes before the focus, so a refused field turns red even while the
        // player is still in it.
        Dress(
            reason.Length > 0 ? Styles.InputRefused
            : Field.HasFocus ? Styles.InputActive
            : Styles.Input
        );
        if (reason.Length > 0)
            Node.PunchPlace(new(-12, 0), 0.5f, 10, 1);
    }
}
