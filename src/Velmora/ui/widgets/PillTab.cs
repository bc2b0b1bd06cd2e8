namespace Velmora;

/// <summary>A tab of a <see cref="PillTabController"/>, as wide as its title.</summary>
public sealed class PillTab : AbstractInjectableWidget
{
    /// <param name="iconUrlOn">Empty hides the icon.</param>
    /// <param name="iconUrlOff">Empty uses <paramref name="iconUrlOn"/>.</param>
    /// <param name="callback">Makes the tab a button that is never selected.</param>
    public sealed class TabData(
        string title,
        string? iconUrlOn = null,
        string? iconUrlOff = null,
        int badgeCount = 0,
        Action? callback = null
    )
    {
        public readonly string title = title;
        public readonly string iconUrlOn = iconUrlOn ?? "";
        public readonly string iconUrlOff = string.IsNullOrEmpty(iconUrlOff) ? iconUrlOn ?? "" : iconUrlOff;
        public readonly int badgeCount = badgeCount;
        public readonly Action? callback = callback;
    }

    [WidgetPool("PillTab")]
    public sealed class Factory : WidgetFactory<PillTab>;

    private const float Height = 64,
        Lip = 6,
        IconSide = 34,
        Gap = 8,
        Side = 20;

    private Box _box = null!;
    private Node _content = null!,
        _iconGroup = null!,
        _badge = null!;
    private Label _title = null!;
    private RemoteTexture _iconOn = null!,
        _iconOff = null!;
    private ClickReaction _click = null!;
    private TabData? _data;

    public Toggle Toggle { get; private set; } = null!;

    /// <summary>Raised when the player or code selects the tab.</summary>
    internal Action<PillTab>? Selected;

    [Template("Injected/Widgets/PillTab")]
    private static Node Build()
    {
        var node = new Node("PillTab");
        node.Box.Size = new(120, Height);
        var tab = node.Add<PillTab>();
        tab._box = node.AddBox(Styles.QuietTab);
        tab._content = node.Fill("Content");
        var row = tab._content.Add<Row>();
        (row.Align, row.Spacing) = (Corner.Middle, Gap);
        tab._iconGroup = tab._content.Put("Icon", 0, 0, IconSide, IconSide);
        (tab._iconOn, tab._iconOff) = (Icon("On"), Icon("Off"));
        tab._title = new Node("Title", tab._content).Write("", TextStyle.Strong, Align.Middle);
        tab._title.Wrap = false;
        tab._badge = node.AddDot(0, 0);
        // The badge must stay inside the tab, because a row of tabs is clipped at its edge.
        tab._badge.Box.Pin(1, 1).Place = new(-2, -2);
        tab.Toggle = node.Add<Toggle>();
        tab.Toggle.Shown += tab.Dress;
        tab.Toggle.Changed += on =>
        {
            if (on)
                tab.Selected?.Invoke(tab);
        };
        tab._click = node.Add<ClickReaction>();
        (tab._click.PulseOnClick, tab._click.ClickSound) = (false, "tab");
        tab._click.Clicked += () => tab._data?.callback?.Invoke();
        return node;

        // Both icons stay loaded, so that a tap shows the other one at once.
        RemoteTexture Icon(string name)
        {
            var icon = tab._iconGroup.Fill(name).Add<RemoteTexture>();
            icon.ReleaseOnDisable = false;
            return icon;
        }
    }

    public PillTab Setup(TabData tabData, ToggleGroup toggleGroup)
    {
        _data = tabData;
        Toggle.Group = toggleGroup;
        Toggle.Interactable = tabData.callback == null;
        _title.Text = tabData.title;
        (_iconOn.url, _iconOff.url) = (tabData.iconUrlOn, tabData.iconUrlOff);
        _iconGroup.On = tabData.iconUrlOn.Length > 0;
        _badge.On = tabData.badgeCount > 0;
        // Measured with the bold font of a selected tab, so that a tap doesn't move the neighbours.
        _title.Face = Face.ExtraBold;
        Node.Box.Width = MathF.Ceiling(_title.Measure().X) + (_iconGroup.On ? IconSide + Gap : 0) + 2 * Side;
        Dress(Toggle.IsOn);
        return this;
    }

    private void Dress(bool on)
    {
        _box.Style = on ? RaisedButton.StyleOf(ButtonKind.Positive, Lip, 24) : Styles.QuietTab;
        _content.Box.InsetMin = new(0, on ? Lip : 0);
        _title.Face = on ? Face.ExtraBold : Face.Bold;
        _title.Color = on ? Look.Ink : Look.Cream;
        (_iconOn.Node.On, _iconOff.Node.On) = (on, !on);
    }

    public override void Reset()
    {
        Selected = null;
        Toggle.Group = null;
        Toggle.SetSilently(false);
        Toggle.Interactable = true;
        _data = null;
        _iconOn.url = _iconOff.url = null;
    }
}
