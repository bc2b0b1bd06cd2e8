/*
 * Offers a few values as a row of pooled buttons, of which one is selected. Setup gets a button
 * per option from the injected factory and gives each UpdateSelected as its callback. A tap runs
 * that callback, which hands the selected button to the whole row and then reports its value
 * through ConfigUpdated. Each button compares the selection with itself to choose its look, so the
 * buttons need no on/off flag from the list.
 */
namespace Velmora;

/// <summary>Buttons for a few values side by side. Each setup selects the first one and reports it.</summary>
public sealed class SettingsListToggleWidget : SettingsListWidget
{
    [Inject]
    private readonly ToggleWidget_Button.Factory toggleFactory = null!;

    private readonly List<ToggleWidget_Button> _spawnedObjects = [];

    public override void Setup(ButtonInfo[] buttonInfo, string titleLabel, int defaultIndex)
    {
        // Setup can run again on the same widget, so the earlier buttons go first. Otherwise the
        // new row would be added to the old one.
        GiveBack();
        foreach (var option in buttonInfo)
        {
            var button = toggleFactory.Create(Node);
            button.Init(UpdateSelected, option);
            _spawnedObjects.Add(button);
        }
        // An empty array leaves the row bare and reports no value. Otherwise the report comes
        // during Setup, so a listener must be attached before it.
        if (_spawnedObjects.Count > 0)
            UpdateSelected(_spawnedObjects[0]);
    }

    private void UpdateSelected(ToggleWidget_Button selected)
    {
        foreach (var button in _spawnedObjects)
            button.Selected = selected;
        ConfigUpdated?.Invoke(selected.Data.value);
    }

    private void GiveBack()
    {
        foreach (var button in _spawnedObjects)
            button.Dispose();
        // Disposed buttons must leave the list, or the next selection would still write to them.
        _spawnedObjects.Clear();
    }

    public override void Reset()
    {
        GiveBack();
        base.Reset();
    }

    [Template("SettingsList_ButtonToggleWidget")]
    private static Node Build()
    {
        var node = new Node("Buttons");
        node.Box.Size = new(Look.Content, ToggleWidget_Button.Height);
        node.Add<Row>().Spacing = 12;
        return node.Add<SettingsListToggleWidget>().Node;
    }
}

/// <summary>A button for one value.</summary>
public sealed class ToggleWidget_Button : AbstractInjectableWidget
{
    public const float Height = 72;
    private const float Lip = 6,
        IconSide = 44;

    [WidgetPool("ModPanel/ToggleWidget_Button")]
    public sealed class Factory : WidgetFactory<ToggleWidget_Button>;

    private Node _selectedGroup = null!,
        _nonSelectedGroup = null!;
    private Label _label = null!;
    private RemoteTexture _icon = null!;
    private Action<ToggleWidget_Button>? _clicked;
    private ToggleWidget_Button? _selected;
    private SettingsListWidget.ButtonInfo _data;

    /// <summary>The selected button of the row.</summary>
    public ToggleWidget_Button? Selected
    {
        get => _selected;
        set
        {
            _selected = value;
            Refresh();
        }
    }

    public SettingsListWidget.ButtonInfo Data
    {
        get => _data;
        set
        {
            _data = value;
            Refresh();
        }
    }

    /// <summary>
    /// The callback is stored before Data is set, because the setter of Data repaints the button.
    /// </summary>
    public void Init(Action<ToggleWidget_Button> clicked, SettingsListWidget.ButtonInfo data)
    {
        _clicked = clicked;
        Data = data;
    }

    protected override void OnShow() => Refresh();

    private void Refresh()
    {
        _label.Text = _data.label ?? "";
        var withIcon = !string.IsNullOrEmpty(_data.icon);
        _icon.Node.On = withIcon;
        if (withIcon && _icon.url != _data.icon)
            _icon.url = _data.icon;
        // With an icon the word starts at 44 + 24 = 68, which is 10 after the icon's right edge at
        // 14 + 44 = 58. Without one it starts at 12.
        _label.Node.Box.InsetMin = new(withIcon ? IconSide + 24 : 12, Lip);
        (_selectedGroup.On, _nonSelectedGroup.On) = (Selected == this, Selected != this);
        _label.Color = Selected == this ? Look.Ink : Look.Cream;
    }

    /// <summary>
    /// Writes the fields directly, so nothing is repainted here. The next Init repaints through
    /// Data and, with no selection, shows the button as not selected.
    /// </summary>
    public override void Reset() => (_clicked, _selected) = (null, null);

    [Template("Injected/Widgets/ModPanel/ToggleWidget_Button")]
    private static Node Build()
    {
        var node = new Node("Option");
        node.Box.Size = new(160, Height);
        node.Add<LayoutElement>().FlexibleWidth = 1;
        node.Add<TapArea>();
        var button = node.Add<ToggleWidget_Button>();
        button._nonSelectedGroup = node.Fill("Off");
        button._nonSelectedGroup.AddBox(Styles.QuietTab).Hits = false;
        button._selectedGroup = node.Fill("On");
        button._selectedGroup.AddBox(RaisedButton.StyleOf(ButtonKind.Positive, Lip, 24)).Hits = false;
        button._icon = node.Put("Icon", 14, (Height - Lip - IconSide) / 2, IconSide, IconSide).Add<RemoteTexture>();
        button._icon.ReleaseOnDisable = false;
        var word = node.Fill("Word");
        word.Box.InsetMax = new(-12, 0);
        button._label = word.Write("", TextStyle.Strong, Align.Middle).OneLine().Shrink(20);
        // Wired once when the node is built. It reads _clicked at each tap, so Init can change the
        // receiver, and a tap after Reset does nothing.
        node.Add<ClickReaction>().Clicked += () => button._clicked?.Invoke(button);
        return node;
    }
}
