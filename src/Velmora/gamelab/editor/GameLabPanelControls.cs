using Material.Icons;

namespace Velmora;

/// <summary>The parts that every level editor has, and the page that they stand on.</summary>
public sealed class GameLabPanelControls : Component
{
    private const float HeadHeight = 120,
        LowBar = 92,
        Tool = 68;

    private static readonly BoxStyle Changed = new() { Fill = Look.Gold, Corner = 5 },
        Kept = Changed with { Fill = Look.Mint };
    private static readonly BoxStyle Head = new()
    {
        Fill = Look.Night7,
        FillTo = Look.Night8,
        Shadow = Styles.CardShadow,
    };

    private Node _blockerGroup = null!,
        _tools = null!,
        _lowBar = null!;
    private Label _blockerLabel = null!,
        _title = null!,
        _saved = null!;
    private Box _savedDot = null!;

    public GameLabSideMenu GameLabSideMenu { get; private set; } = null!;
    public GameLabWorkspace Workspace { get; private set; } = null!;
    public DrawerPanel_GameInfo GameInfoPanel { get; private set; } = null!;
    public GameLabDrawer GameLabDrawer { get; private set; } = null!;
    public ClickReaction PreviewButton { get; private set; } = null!;
    public ClickReaction SideMenuButton { get; private set; } = null!;
    public ClickReaction ExitButton { get; private set; } = null!;
    public ClickReaction SaveButton { get; private set; } = null!;
    public ClickReaction DuelButton { get; private set; } = null!;
    public ClickReaction PublishButton { get; private set; } = null!;
    public ClickReaction ResetCameraButton { get; private set; } = null!;
    public GameLabToolTips ToolTips => field ??= Node.FindChild<GameLabToolTips>(inactiveToo: true)!;
    public ClickReaction TutorialButton => GameLabSideMenu.TutorialButton;
    public ClickReaction? ThemesButton => GameLabSideMenu.ThemesButton;

    /// <summary>Covers the editor while something is awaited.</summary>
    public void Block(string label) => (_blockerLabel.Text, _blockerGroup.On) = (label, true);

    public void Unblock() => _blockerGroup.On = false;

    /// <summary>The head of the page.</summary>
    public void ShowGame(string title, bool saved)
    {
        (_title.Text, _saved.Text) = (title, saved ? "Saved" : "Not saved yet");
        _saved.Color = saved ? Look.Mist : Look.Gold;
        _savedDot.Style = saved ? Kept : Changed;
    }

    /// <summary>A further switch above the drawer, left of the usual buttons.</summary>
    public Toggle AddToggle(MaterialIconKind sign)
    {
        var slab = AddTool(sign);
        slab.Node.Index = 0;
        var toggle = slab.Node.Add<Toggle>();
        toggle.Shown += on => slab.Kind = on ? ButtonKind.Positive : ButtonKind.Light;
        return toggle;
    }

    /// <summary>A button in the place of the one that tries the level.</summary>
    public RaisedButton AddMainButton(MaterialIconKind sign) =>
        RaisedButton.On(_lowBar.Put(Glyph.Name(sign), 637, 0, 88, 84), ButtonKind.Positive, "", TextStyle.Button, sign, corner: 30);

    /// <summary>For courses that are much longer than the screen.</summary>
    public void AddStick() => VirtualJoystickGameLab.On(_lowBar, 508, -16, Workspace.CameraPanZoom);

    private RaisedButton AddTool(MaterialIconKind sign)
    {
        var node = new Node(Glyph.Name(sign), _tools);
        node.Box.Size = new(Tool);
        return RaisedButton.On(node, ButtonKind.Light, "", TextStyle.Button, sign, corner: 24);
    }

    protected override void OnCreate()
    {
        Workspace.CameraPanZoom.NotifyOnPointerDown(ToolTips.HideToolTip);
        Workspace.OnItemSelected += _ => ToolTips.HideToolTip();
    }

    /// <summary>The buttons ride on the drawer.</summary>
    protected override void OnLate()
    {
        // The fair lies under the level.
        Idle.Lives();
        _lowBar.Box.Place = new(0, Workspace.CoveredHeight + 22);
    }

    // ---- the page

    /// <summary>
    /// A whole editor without a level. The game adds its world to <c>Controls.Workspace.SceneContent</c> and names its spawner there;
    /// its tabs come by their marks.
    /// </summary>
    public static T Build<T>()
        where T : GameLabBasePanel, new()
    {
        var page = new Node(typeof(T).Name);
        page.Ground();
        var panel = page.Add<T>();
        panel._chrome = page.Add<OpacityGroup>();
        var controls = page.Add<GameLabPanelControls>();
        controls.BuildWorkspace();
        controls.BuildHead();
        controls.BuildLowBar();
        controls.GameLabDrawer = controls.Workspace.Drawer = GameLabDrawer.On(new Node("Drawer", page), typeof(T));
        controls.GameInfoPanel = controls.GameLabDrawer.GetPanel<DrawerPanel_GameInfo>()!;
        var attributes = page.PutLow("Attributes", ItemAttributesPanel.Height).Fill("Panel");
        controls.Workspace._itemAttributesPanel = ItemAttributesPanel.On(attributes, controls.Workspace);
        controls.GameLabSideMenu = GameLabSideMenu.On(page.Fill("SideMenu"));
        controls.BuildBlocker();
        return panel;
    }

    private void BuildWorkspace()
    {
        var node = Node.Fill("Workspace");
        node.Add<TapArea>();
        var empty = node.Add<ClickReaction>();
        (empty.PulseOnClick, empty.ClickSound, empty.ClickGuard) = (false, "", 0);
        Workspace = node.Add<GameLabWorkspace>();
        Workspace.CameraPanZoom = node.Add<CameraPanZoom>();
        var world = node.Fill("World");
        Workspace.LevelCamera = new Node("Camera", world).Add<Camera>();
        Workspace.SceneContent = world;
        Workspace._selectionWidget = GameLabSelectionWidget.On(Node.Fill("Selection"), Workspace);
    }

    private void BuildHead()
    {
        var head = Node.Put("Head", 0, 0, Look.Width, HeadHeight);
        head.AddBox(Head);
        ExitButton = head.AddIconButton(MaterialIconKind.CloseThick, ButtonKind.Secondary, Look.Margin, 22).Click;
        _title = head.Text("", TextStyle.Head, 115, 20, 278, 46).OneLine();
        _savedDot = head.Put("Dot", 115, 76, 10, 10).AddBox(Changed);
        _saved = head.Text("", TextStyle.Label.At(21), 133, 66, 260, 30).OneLine();
        SaveButton = head.AddIconButton(MaterialIconKind.ContentSave, ButtonKind.Secondary, 407, 22).Click;
        DuelButton = head.AddIconButton(MaterialIconKind.SwordCross, ButtonKind.Secondary, 491, 22).Click;
        PublishButton = head.AddButton("Publish", ButtonKind.Primary, 575, 22, 150).Click;
    }

    private void BuildLowBar()
    {
        _lowBar = Node.PutLow("LowBar", LowBar);
        _lowBar.Box.Pivot = default;
        _tools = _lowBar.Put("Tools", Look.Margin, 10, 580, Tool);
        _tools.Add<Row>().Spacing = 12;
        ResetCameraButton = AddTool(MaterialIconKind.ImageFilterCenterFocus).Click;
        SideMenuButton = AddTool(MaterialIconKind.Menu).Click;
        PreviewButton = AddMainButton(MaterialIconKind.Play).Click;
        GameLabToolTips.On(_lowBar, 75, -86, 600);
    }

    private void BuildBlocker()
    {
        _blockerGroup = Node.Fill("Blocker");
        _blockerGroup.AddBox(Styles.Dimmer);
        _blockerGroup.Put("Bulbs", 225, 690, 300, 60).AddLoading();
        _blockerLabel = _blockerGroup.Text("", TextStyle.Head, 75, 760, 600, 60, Align.Middle);
        _blockerGroup.On = false;
    }
}
