using Material.Icons;

namespace Velmora;

/// <summary>The controls that all level editors share, and the page that contains them.</summary>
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

    /// <summary>Covers the editor with a message while the player has to wait.</summary>
    public void Block(string label) => (_blockerLabel.Text, _blockerGroup.On) = (label, true);

    public void Unblock() => _blockerGroup.On = false;

    /// <summary>Shows the title of the game and whether it is saved, in the header of the page.</summary>
    public void ShowGame(string title, bool saved)
    {
        (_title.Text, _saved.Text) = (title, saved ? "Saved" : "Not saved yet");
        _saved.Color = saved ? Look.Mist : Look.Gold;
        _savedDot.Style = saved ? Kept : Changed;
    }

    /// <summary>Adds a toggle above the drawer, to the left of the usual buttons.</summary>
    public Toggle AddToggle(MaterialIconKind sign)
    {
        var slab = AddTool(sign);
        slab.Node.Index = 0;
        var toggle = slab.Node.Add<Toggle>();
        toggle.Shown += on => slab.Kind = on ? ButtonKind.Positive : ButtonKind.Light;
        return toggle;
    }

    /// <summary>Adds a button in place of the one that starts a trial round.</summary>
    public RaisedButton AddMainButton(MaterialIconKind sign) =>
        RaisedButton.On(_lowBar.Put(Glyph.Name(sign), 637, 0, 88, 84), ButtonKind.Positive, "", TextStyle.Button, sign, corner: 30);

    /// <summary>Adds a joystick that moves the view, for courses that are much longer than the screen.</summary>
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

    /// <summary>Keeps the buttons directly above the drawer.</summary>
    protected override void OnLate()
    {
        // The level covers the animated background, so pause it.
        Idle.Lives();
        _lowBar.Box.Place = new(0, Workspace.CoveredHeight + 22);
    }

    // ---- the page

    /// <summary>
    /// Builds an editor page without a level. The game adds its world to <c>Controls.Workspace.SceneContent</c> and sets the spawner of
    /// the workspace. The tabs of the drawer are found by their attribute.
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
