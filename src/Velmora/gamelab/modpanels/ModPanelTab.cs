using Material.Icons;

namespace Velmora;

/// <summary>A tab of the option panel; it shows its content while it is on. The row it stands in shares out its width.</summary>
public sealed class ModPanelTab : AbstractInjectableWidget
{
    private const float Height = 64,
        Lip = 6,
        SignSide = 32,
        Gap = 10,
        Margin = 12;

    private readonly List<Label> _nameTargets = [];
    private readonly List<Glyph> _signs = [];
    private ToggleController _toggleController = null!;
    private LayoutElement _place = null!;
    private Box _quiet = null!;
    private Node? _contentGroup;
    private bool _hasSign;

    public Toggle Toggle { get; private set; } = null!;

    public void Setup(ToggleGroup toggleGroup, string title, Node? contentGroup, MaterialIconKind? sign = null)
    {
        Toggle.Group = toggleGroup;
        _quiet.Style = Styles.QuietTabOn(toggleGroup.Node);
        foreach (var name in _nameTargets)
            name.Text = title;
        foreach (var glyph in _signs)
            glyph.Kind = sign ?? glyph.Kind;
        _hasSign = sign != null;
        _contentGroup = contentGroup;
        if (contentGroup != null)
            _toggleController.OnItems.Add(contentGroup);
    }

    /// <summary>Room for the whole name.</summary>
    public float Needs => _nameTargets.Max(label => label.Measure().X) + 2 * Margin;

    /// <summary>As wide as that; the sign stands before the name where both find room.</summary>
    public void Fit(float width)
    {
        _place.PreferredWidth = width;
        var name = _nameTargets[0].Measure().X;
        var free = width - SignSide - Gap - name;
        var fits = _hasSign && free >= 2 * Margin;
        foreach (var sign in _signs)
        {
            sign.Node.On = fits;
            sign.Node.Box.Place = new(free / 2 + SignSide / 2, sign.Node.Box.Place.Y);
        }
        foreach (var box in _nameTargets.Select(label => label.Node.Box))
        {
            box.InsetMin = new(fits ? SignSide + Gap : Margin, box.InsetMin.Y);
            box.InsetMax = new(fits ? 0 : -Margin, 0);
        }
    }

    public override void Reset()
    {
        Toggle.Group = null;
        Toggle.IsOn = false;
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
        node.Add<TapArea>();
        tab.Toggle = node.Add<Toggle>();
        node.Add<ClickReaction>().PulseOnClick = false;
        tab._toggleController = node.Add<ToggleController>();
        tab._toggleController.FadeDuration = 0;
        var off = tab.AddSide("Off", Styles.QuietTab, 0, Look.Cream, Look.Mist);
        tab._quiet = off.Get<Box>()!;
        tab._toggleController.OffItems.Add(off);
        var on = tab.AddSide("On", Slab.StyleOf(SlabKind.Positive, Lip, 24), Lip, Look.Ink, Look.Ink);
        tab._toggleController.OnItems.Add(on);
        on.On = false;
        return node;
    }

    private Node AddSide(string name, BoxStyle style, float lip, Rgba ink, Rgba signInk)
    {
        var side = Node.Fill(name);
        side.Dress(style).Hits = false;
        var label = side.Fill("Name");
        (label.Box.InsetMin, label.Box.InsetMax) = (new(Margin, lip), new(-Margin, 0));
        _nameTargets.Add(label.Write("", TextStyle.Strong, Align.Middle).OneLine().Shrink(20).Tone(ink));
        _signs.Add(side.Sign(MaterialIconKind.Tune, signInk, 0, (Height - lip - SignSide) / 2, SignSide));
        return side;
    }
}
