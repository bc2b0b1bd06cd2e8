namespace Velmora;

/// <summary>A tab of the option panel; it shows its content while it is on. The row it stands in shares out its width.</summary>
public sealed class ModPanelTab : AbstractInjectableWidget
{
    private const float Height = 64, Lip = 6;

    private readonly List<Label> _nameTargets = [];
    private ToggleController _toggleController = null!;
    private Node? _contentGroup;

    public Toggle Toggle { get; private set; } = null!;

    public void Setup(ToggleGroup toggleGroup, string title, Node? contentGroup)
    {
        Toggle.Group = toggleGroup;
        foreach (var name in _nameTargets) name.Text = title;
        _contentGroup = contentGroup;
        if (contentGroup != null) _toggleController.OnItems.Add(contentGroup);
    }

    public override void Reset()
    {
        Toggle.Group = null;
        Toggle.IsOn = false;
        if (_contentGroup != null) _toggleController.OnItems.Remove(_contentGroup);
        _contentGroup = null;
    }

    [Template(ModWidgetKeys.TAB)]
    private static Node Build()
    {
        var node = new Node("ModPanelTab");
        node.Box.Size = new(220, Height);
        node.Add<LayoutElement>().FlexibleWidth = 1;
        var tab = node.Add<ModPanelTab>();
        node.Add<TapArea>();
        tab.Toggle = node.Add<Toggle>();
        node.Add<ClickReaction>().PulseOnClick = false;
        tab._toggleController = node.Add<ToggleController>();
        tab._toggleController.FadeDuration = 0;
        var (off, on) = (node.Fill("Off"), node.Fill("On"));
        off.Dress(Styles.QuietTab).Hits = false;
        on.Dress(Slab.StyleOf(SlabKind.Positive, Lip, 24)).Hits = false;
        tab._nameTargets.Add(Name(off, 0).Tone(Look.Cream));
        tab._nameTargets.Add(Name(on, Lip).Tone(Look.Ink));
        tab._toggleController.OffItems.Add(off);
        tab._toggleController.OnItems.Add(on);
        on.On = false;
        return node;

        static Label Name(Node side, float lip)
        {
            var name = side.Fill("Name");
            (name.Box.InsetMin, name.Box.InsetMax) = (new(10, lip), new(-10, 0));
            return name.Write("", TextStyle.Strong, Align.Middle).OneLine().Shrink(18);
        }
    }
}
