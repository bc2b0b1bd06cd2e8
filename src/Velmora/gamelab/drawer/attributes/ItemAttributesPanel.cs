using System.Numerics;
using Material.Icons;

namespace Velmora;

/// <summary>Creates the controls for the editable properties of an object in a level.</summary>
public interface IGameLabAttributesBuilder
{
    /// <summary>Creates the controls as children of <see cref="ItemAttributesPanel.ControlGroup"/>, in the order of their tabs.</summary>
    List<ConfigurableAssetPropertyControl> BuildAttributesPanel(ItemAttributesPanel attributesPanel);
}

/// <summary>
/// The panel for the properties of the selected object: a tab for each property, and a star that saves the object as a favourite.
/// </summary>
public sealed class ItemAttributesPanel : Component
{
    public const float Height = 480;

    private const float SlideTime = 0.25f,
        TabsTop = 126,
        BesideCross = 32,
        TabGap = 12,
        ContentTop = 208;

    private static readonly Vector2 ANCHOR_MIN_CLOSED = new(0, -1),
        ANCHOR_MAX_CLOSED = new(1, 0);
    private static readonly Vector2 ANCHOR_MIN_OPEN = new(0, 0),
        ANCHOR_MAX_OPEN = new(1, 1);

    [Inject]
    private readonly AddressableAssetPool _assetPool = null!;

    [Inject]
    private readonly ISoundManager _soundManager = null!;

    private readonly List<ModPanelTab> _spawnedTabs = [];
    private List<ConfigurableAssetPropertyControl> _propertyControls = [];
    private GameLabWorkspace _workspace = null!;
    private ToggleGroup _toggleGroup = null!;
    private RaisedButton _closeButton = null!;
    private ConfigurableAssetPropertyControl_Favorite _favoriteControl = null!;
    private Tween? _slide;

    public event Action? Closed;

    /// <summary>The parent of the controls.</summary>
    public Node ControlGroup { get; private set; } = null!;

    public bool IsOpen { get; private set; }

    protected override void OnCreate() => _closeButton.Clicked += Close;

    public void Open()
    {
        if (!Node.On)
            (Node.Box.AnchorMin, Node.Box.AnchorMax) = (ANCHOR_MIN_CLOSED, ANCHOR_MAX_CLOSED);
        if (!IsOpen)
            _soundManager.PlayOneShot("popupOpen");
        IsOpen = Node.On = true;
        Slide(ANCHOR_MIN_OPEN, ANCHOR_MAX_OPEN);
    }

    public void Close()
    {
        if (!IsOpen)
            return;
        IsOpen = false;
        Slide(ANCHOR_MIN_CLOSED, ANCHOR_MAX_CLOSED).OnEnd(() => Node.On = false);
        Closed?.Invoke();
    }

    /// <summary>Replaces a running animation.</summary>
    private Tween Slide(Vector2 min, Vector2 max)
    {
        _slide?.Kill();
        return _slide = Node.AnchorTo(min, max, SlideTime);
    }

    /// <summary>Shows the controls. The panel disposes them.</summary>
    public void AssignControls(List<ConfigurableAssetPropertyControl> controls)
    {
        _favoriteControl.Node.On = false;
        GiveBack();
        _propertyControls = controls;
        foreach (var control in controls.Where(control => control.Node.Parent == ControlGroup))
            AddTab(control.Title, control);
        Arrange();
        if (_spawnedTabs is [var first, ..])
            first.Toggle.IsOn = true;
    }

    /// <summary>Without the star, the tabs move up beside the close button.</summary>
    private void Arrange()
    {
        var keeps = _favoriteControl.Node.On;
        // The panel is then lower, so that more of the level is visible.
        var spared = keeps ? 0 : TabsTop - BesideCross;
        Node.Parent!.Box.InsetMax = new(0, Height - spared);
        var width = keeps ? PropertyRow.Width : PropertyRow.Width - 72 - 16;
        _toggleGroup.Node.At(Look.SheetMargin, TabsTop - spared, width, 64);
        ControlGroup.At(0, ContentTop - spared, Look.Width, PropertyRow.Height);
        foreach (var tab in _spawnedTabs)
            tab.Fit((width + TabGap) / _spawnedTabs.Count - TabGap, _spawnedTabs.Count);
    }

    private void AddTab(string tabTitle, AbstractInjectableWidget tabContent)
    {
        tabContent.Node.On = false;
        tabContent.Node.StretchToParent();
        if (_assetPool.Create<ModPanelTab>(ModWidgetKeys.TAB) is not { } tab)
            return;
        tab.Node.SetParent(_toggleGroup.Node, Keep.Local);
        tab.Setup(_toggleGroup, tabTitle, tabContent.Node);
        _spawnedTabs.Add(tab);
    }

    /// <summary>Shows the star that saves the object as a favourite.</summary>
    public void SetupFavoriteControl(ConfigurableMinigameAsset asset, ConfigurableMinigameAssetPreset preset)
    {
        _favoriteControl.Node.On = true;
        Arrange();
        _favoriteControl.Setup(
            "",
            asset,
            () => (GameLabFavoriteIcon.Default, preset.uiIcon),
            chosen =>
            {
                _workspace.AddFavorite(preset.As(chosen.icon, asset.GetConfigJson()));
                Frames.Next(_workspace.OpenFavoritesPanel);
            }
        );
    }

    protected override void OnHide()
    {
        GiveBack();
        _propertyControls = [];
    }

    private void GiveBack()
    {
        foreach (var tab in _spawnedTabs)
            tab.Dispose();
        foreach (var control in _propertyControls)
            control.Dispose();
        _spawnedTabs.Clear();
    }

    /// <summary>Makes the node the panel, which is hidden at first.</summary>
    /// <param name="node">Fills its parent, which is as wide as the screen. The closed panel is just below it.</param>
    public static ItemAttributesPanel On(Node node, GameLabWorkspace workspace)
    {
        node.Box.Stretch();
        var panel = new ItemAttributesPanel { _workspace = workspace };
        node.AddBox(Styles.Sheet);
        panel._favoriteControl = ConfigurableAssetPropertyControl_Favorite.On(node.Put("Favorite", Look.SheetMargin, 28, 554, 72));
        panel._closeButton = node.AddIconButton(MaterialIconKind.CloseThick, ButtonKind.Secondary, Look.Width - Look.SheetMargin - 72, 28);
        var tabs = node.Put("Tabs", Look.SheetMargin, TabsTop, PropertyRow.Width, 64);
        tabs.Add<Row>().Spacing = TabGap;
        panel._toggleGroup = tabs.Add<ToggleGroup>();
        panel.ControlGroup = node.Put("Controls", 0, ContentTop, Look.Width, PropertyRow.Height);
        node.Add(panel);
        node.On = false;
        return panel;
    }
}
