/*
 * Builds and runs one reusable tab, which has a quiet side, a raised side for the selected state
 * and a plain heading for when it is alone. Build creates the nodes once, Setup ties the tab to
 * its group, title and content, and Fit lays it out for a given width. The toggle controller
 * switches the two sides and the content together. Reset undoes Setup, so it belongs between two
 * uses of the same tab.
 */
using Material.Icons;

namespace Velmora;

/// <summary>
/// A tab of the options panel. It shows its content while it is selected. The <see cref="ModPanelTabBuilder"/> sets its width.
/// </summary>
public sealed class ModPanelTab : AbstractInjectableWidget
{
    private const float Height = 64,
        Lip = 6,
        SignSide = 32,
        Gap = 10,
        Margin = 12;

    /// <summary>
    /// The names on the two sides are in both lists; the heading is only in _nameTargets, so it
    /// gets the title but is not measured.
    /// </summary>
    private readonly List<Label> _nameTargets = [],
        _sides = [];
    private readonly List<Glyph> _signs = [];
    private ToggleController _toggleController = null!;
    private LayoutElement _place = null!;
    private Box _quiet = null!;
    private Node? _contentGroup;
    private Node _slab = null!,
        _head = null!;

    public Toggle Toggle { get; private set; } = null!;

    /// <summary>
    /// Adds the content to the items shown while the toggle is on. A second call without Reset
    /// would leave the earlier content there. With a null sign the glyphs keep their kind, and Sign
    /// tells the caller that there is none.
    /// </summary>
    public void Setup(ToggleGroup toggleGroup, string title, Node? contentGroup, MaterialIconKind? sign = null)
    {
        Toggle.Group = toggleGroup;
        _quiet.Style = Styles.QuietTabOn(toggleGroup.Node);
        foreach (var name in _nameTargets)
            name.Text = title;
        foreach (var glyph in _signs)
            glyph.Kind = sign ?? glyph.Kind;
        Sign = sign;
        _contentGroup = contentGroup;
        if (contentGroup != null)
            _toggleController.OnItems.Add(contentGroup);
    }

    /// <summary>The icon beside the name; null for none.</summary>
    public MaterialIconKind? Sign { get; private set; }

    /// <summary>Minimum width for the full name.</summary>
    public float Needs => _sides.Max(label => label.Measure().X) + 2 * Margin;

    /// <summary>
    /// A name 100 wide needs 100 + 2 * 12 = 124, and with the icon 124 + 32 + 10 = 166.
    /// </summary>
    public bool HasRoomForSign(float width) => width >= Needs + SignSide + Gap;

    /// <summary>Sets the width and look of the tab. A single tab is shown as a title instead of a button.</summary>
    /// <param name="width">The width of this tab.</param>
    /// <param name="signs">True shows the icon.</param>
    public void Fit(float width, int tabs, bool signs = false)
    {
        _place.PreferredWidth = width;
        // The tap area sits on the slab, so it goes away together with the button look.
        _slab.On = tabs > 1;
        _head.On = tabs == 1;
        var name = _sides[0].Measure().X;
        // Centres icon and name as one group. With a width of 220 and a name of 100, 78 is free:
        // the icon's centre is at 39 + 16 = 55, so it spans 39 to 71. The name, centred between 42
        // and 220, starts at 81, which leaves the gap of 10.
        var free = width - SignSide - Gap - name;
        foreach (var sign in _signs)
        {
            sign.Node.On = signs;
            sign.Node.Box.Place = new(free / 2 + SignSide / 2, sign.Node.Box.Place.Y);
        }
        foreach (var box in _sides.Select(label => label.Node.Box))
        {
            // The lower inset is kept, because it holds the height of the lip.
            box.InsetMin = new(signs ? SignSide + Gap : Margin, box.InsetMin.Y);
            box.InsetMax = new(signs ? 0 : -Margin, 0);
        }
    }

    public override void Reset()
    {
        // Leaves the group first, so that switching off does not involve the other tabs.
        Toggle.Group = null;
        Toggle.IsOn = false;
        (_slab.On, _head.On) = (true, false);
        // Otherwise the next use of this tab would also show the old content.
        if (_contentGroup != null)
            _toggleController.OnItems.Remove(_contentGroup);
        _contentGroup = null;
    }

    [Template(ModWidgetKeys.TAB)]
    private static Node Build()
    {
        var node = new Node("ModPanelTab");
        node.Box.Size = new(220, Height);
        var tab = node.Add<ModPanelTab>();
        tab._place = node.Add<LayoutElement>();
        tab._place.FlexibleWidth = 1;
        tab._slab = node.Fill("Slab");
        tab._slab.Add<TapArea>();
        tab._head = node.Fill("Head");
        tab._nameTargets.Add(tab._head.Write("", TextStyle.Head).OneLine().Tone(Look.Cream));
        tab._head.On = false;
        tab.Toggle = node.Add<Toggle>();
        var click = node.Add<ClickReaction>();
        (click.PulseOnClick, click.ClickSound) = (false, "tab");
        tab._toggleController = node.Add<ToggleController>();
        // The sides and the content change at once, without fading.
        tab._toggleController.FadeDuration = 0;
        var off = tab.AddSide("Off", Styles.QuietTab, 0, Look.Cream, Look.Mist);
        tab._quiet = off.Get<Box>()!;
        tab._toggleController.OffItems.Add(off);
        var on = tab.AddSide("On", RaisedButton.StyleOf(ButtonKind.Positive, Lip, 24), Lip, Look.Ink, Look.Ink);
        tab._toggleController.OnItems.Add(on);
        // Matches a toggle that starts off.
        on.On = false;
        return node;
    }

    /// <summary>
    /// The lip raises the name and icon to the middle of the visible face: the icon's offset is (64
    /// - 6 - 32) / 2 = 13 on the raised side and 16 on the flat one. The box takes no hits, which
    /// leaves taps to the slab's tap area.
    /// </summary>
    private Node AddSide(string name, BoxStyle style, float lip, Rgba ink, Rgba signInk)
    {
        var side = _slab.Fill(name);
        side.AddBox(style).Hits = false;
        var label = side.Fill("Name");
        (label.Box.InsetMin, label.Box.InsetMax) = (new(Margin, lip), new(-Margin, 0));
        _sides.Add(label.Write("", TextStyle.Strong, Align.Middle).OneLine().Shrink(20).Tone(ink));
        _nameTargets.Add(_sides[^1]);
        _signs.Add(side.Sign(MaterialIconKind.Tune, signInk, 0, (Height - lip - SignSide) / 2, SignSide));
        return side;
    }
}
