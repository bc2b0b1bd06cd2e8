/*
 * Builds the drawer's nodes in code and switches their looks. On creates the head and the body,
 * then adds a page and a tab for each panel marked for the editor, in the sorted order of Tabs.
 * The drawer component is added to the node last, because its OnCreate subscribes to the tabs and
 * buttons and collects the mode processors below the node. Afterwards SetDrawerMode drives the
 * handle and the full-screen header through SlideHandle and ShowFullHeader.
 */
using System.Numerics;

namespace Velmora;

public sealed partial class GameLabDrawer
{
    public const float FullHeaderHeight = 108;
    private const float HeadHeight = 138,
        TabsTop = 34,
        TabHeight = 100,
        SlabWidth = 78,
        SlabHeight = 66;

    /// <summary>How far the tabs move up when the drawer is closed, because the handle is hidden then.</summary>
    private const float ClosedRise = 28;

    private ToggleGroup _toggleGroup = null!;
    private Node _tabContent = null!,
        _dragHandle = null!,
        _fullHeader = null!;
    private ClickReaction _closeButton = null!,
        _backButton = null!;
    private Label _headerLabel = null!;
    private OpacityGroup _canvasGroup = null!;
    /// <summary>
    /// Null if the editor has no panel that implements IFavoritesDrawerPanel. With several, the
    /// last one added counts.
    /// </summary>
    private Toggle? _favoriteToggle;

    /// <summary>Shows or hides the back button. It replaces the close button, which moves to the other side.</summary>
    public void SetBackButtonActive(bool active)
    {
        _backButton.Node.On = active;
        _closeButton.Node.At(active ? Look.Width - Look.Margin - 72 : Look.Margin, 24, 72, 72);
    }

    public void SetHeaderText(string text) => _headerLabel.Text = text;

    public void SetFavoriteTabActive(bool active)
    {
        if (_favoriteToggle != null)
            _favoriteToggle.Node.On = active;
    }

    /// <summary>
    /// Works by opacity, so the node stays on and the drawer keeps its state. Hits are released
    /// too, or the invisible drawer would still catch taps.
    /// </summary>
    public void Show(bool show) => (_canvasGroup.Alpha, _canvasGroup.BlocksHits) = (show ? 1 : 0, show);

    private void ShowFullHeader(bool full) => (_fullHeader.On, _tabContent.On, _dragHandle.On) = (full, !full, !full);

    private void SlideHandle(bool away, bool instant)
    {
        // Moves the handle down by its own height, 8, which takes it out of the masked window
        // around it.
        Move(_dragHandle, away ? -_dragHandle.Box.CurrentSize.Y : 0);
        Move(_tabContent, away ? ClosedRise : 0);

        void Move(Node node, float y)
        {
            // A slide that is still running would otherwise go on and overwrite the new place.
            Tweens.Kill(node);
            if (instant)
                node.Box.Place = new(0, y);
            else if (node.Box.Place.Y != y)
                node.PlaceTo(new(0, y), HandleTime);
        }
    }

    /// <summary>Makes the node the drawer of an editor, with all panels that are marked for it.</summary>
    /// <param name="node">Fills the editor's page.</param>
    public static GameLabDrawer On(Node node, Type editor)
    {
        node.Box.Stretch();
        // The heights must rise from first to last: SetNormalizedPosition clamps to the two ends,
        // and Swipe takes the first higher or the last lower entry.
        var drawer = new GameLabDrawer
        {
            // Just high enough for one row of objects below the tabs.
            _drawerPositions =
            [
                new(DrawerMode.Closed, 0.05f),
                new(DrawerMode.Small, 0.24f),
                new(DrawerMode.Medium, 0.5f),
                new(DrawerMode.Full, 1),
            ],
        };
        drawer._canvasGroup = node.Add<OpacityGroup>();
        node.AddBox(Styles.Sheet);
        drawer.BuildHead(node);
        // Half the page less the head is the space that the Medium height, 0.5, leaves below the
        // tabs.
        var body = node.Put("Body", 0, HeadHeight, Look.Width, Look.Height / 2 - HeadHeight);
        // Reads the box as it is now for the normal layout, so the body must already be placed. In
        // full-screen mode it fills everything below the 108 high header.
        GameLabDrawerBody.On(body, FullHeaderHeight, Look.Height - FullHeaderHeight);
        foreach (var (type, mark) in Tabs)
        {
            if (mark.Editor.IsAssignableFrom(editor))
                drawer.AddTab(type, mark, body);
        }
        node.Add(drawer);
        return drawer;
    }

    private void BuildHead(Node node)
    {
        var window = node.Put("HandleWindow", 333, 12, 84, 8);
        window.Add<Mask>();
        _dragHandle = window.Fill("Handle");
        _dragHandle.AddBox(new BoxStyle { Fill = Look.Line, Corner = 4 }).Hits = false;

        var head = node.Put("Head", 12, TabsTop, Look.Width - 24, TabHeight);
        _tabContent = head.Fill("Tabs");
        _tabContent.Add<Row>();
        _toggleGroup = _tabContent.Add<ToggleGroup>();
        // The drawer starts closed with no tab selected. Setup and SetDrawerMode change this
        // later.
        _toggleGroup.MayBeEmpty = true;

        _fullHeader = node.Put("FullHeader", 0, 0, Look.Width, FullHeaderHeight);
        _backButton = _fullHeader.AddIconButton(Material.Icons.MaterialIconKind.ChevronLeft, ButtonKind.Secondary, Look.Margin, 24).Click;
        var title = _fullHeader.Fill("Title");
        (title.Box.InsetMin, title.Box.InsetMax) = (new(121, 0), new(-113, -12));
        _headerLabel = title.Write("", TextStyle.Head).OneLine();
        _closeButton = _fullHeader.AddIconButton(Material.Icons.MaterialIconKind.CloseThick, ButtonKind.Secondary, Look.Margin, 24).Click;
        _fullHeader.On = _backButton.Node.On = false;
    }

    private void AddTab(Type type, DrawerTabAttribute mark, Node body)
    {
        // Starts off, so that the panel stays hidden until its tab is selected.
        var page = new Node(type.Name, body) { On = false };
        page.Box.Stretch();
        // A marked class must derive from DrawerPanel and have a public constructor without
        // parameters, or building the editor throws here.
        var panel = (DrawerPanel)page.Add((Component)Activator.CreateInstance(type)!);
        panel.Title = mark.Title;
        panel.Build();

        var tab = new Node(mark.Title, _tabContent);
        tab.Add<LayoutElement>().FlexibleWidth = 1;
        tab.Box.Size = new(100, TabHeight);
        tab.Add<TapArea>();
        var slab = new Node("On", tab) { On = false };
        slab.Box.Pin(0.5f, 1).Size = new(SlabWidth, SlabHeight);
        slab.AddBox(RaisedButton.StyleOf(ButtonKind.Positive, 7, 24)).Hits = false;
        var sign = new Node("Sign", tab);
        sign.Box.Pin(0.5f, 1, pivotToo: false).Size = new(38);
        sign.Box.Place = new(0, -30);
        var glyph = sign.Add<Glyph>();
        (glyph.Kind, glyph.Color, glyph.Hits) = (mark.Sign, Look.VioletText, false);
        var name = tab.PutLow("Name", 30);
        name.Add<DrawerTabTextGroup>();
        var label = name.Write(mark.Title, TextStyle.Label, Align.Middle).Tone(Look.Mist);
        label.Wrap = false;

        var toggle = tab.Add<Toggle>();
        toggle.Group = _toggleGroup;
        toggle.Shown += on =>
        {
            glyph.Color = on ? Look.Ink : Look.VioletText;
            (label.Color, label.Face) = (on ? Look.Cream : Look.Mist, on ? Face.Bold : Face.SemiBold);
        };
        // This ties the page to its tab. OnTabChanged doesn't turn pages on or off, it only
        // handles the height, the callbacks and the workspace.
        var shown = tab.Add<ToggleController>();
        shown.OnItems.AddRange([page, slab]);
        var click = tab.Add<ClickReaction>();
        (click.PulseOnClick, click.ClickSound) = (false, "tab");
        if (panel is IFavoritesDrawerPanel)
        {
            _favoriteToggle = toggle;
            // Hidden until SetFavoriteTabActive(true). Setup and LastPanel skip tabs that are off
            // when they look for the first one.
            tab.On = false;
        }
        // Pairs stay in tab order, which Setup and LastPanel rely on to find the first visible
        // tab.
        _tabPanelPairs.Add((toggle, panel));
    }
}

/// <summary>The title of a tab. It is hidden in a closed drawer, which has no space for it.</summary>
public sealed class DrawerTabTextGroup : Component, IDrawerModeProcessor
{
    /// <summary>
    /// The drawer keeps its processors in a list, so this is still called while its own node is off
    /// and can turn it on again.
    /// </summary>
    public void ProcessDrawerMode(GameLabDrawer.DrawerMode mode) => Node.On = mode != GameLabDrawer.DrawerMode.Closed;
}
