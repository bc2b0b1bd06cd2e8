/*
 * Lays out the player's games in a grid whose columns and cell size depend on how many there are,
 * with a button for a new game either in the first cell or in a row of its own. Init calls Arrange
 * first, then lets the base class create the items, and then puts the small button in front of
 * them. Each item scales its picture to the cell it gets and draws the state of its game. The list
 * remembers when it was last hidden and marks games changed since then, and the item turns that
 * mark into one jump.
 */
using System.Numerics;
using Material.Icons;

namespace Velmora;

/// <summary>The player's own games. Games that have changed since the last visit jump once.</summary>
public sealed class GameLabGameList : InfiniteList<MinigameDetails, GameLabGameListItem>
{
    private const float Appear = 0.3f,
        Apart = 0.025f,
        Gap = 41,
        WideHeight = 180;
    private const int Top = 20,
        RowGap = 38;

    [Inject]
    private readonly GameLabManager _gameLabManager = null!;

    [Inject]
    private readonly MiniGameManager _miniGameManager = null!;

    [Inject]
    private readonly Config _config = null!;

    /// <summary>
    /// Keeps a game from jumping again when its item is set up a second time during scrolling. Init
    /// clears it, so a jump that Reset stopped can start again after a reload.
    /// </summary>
    private readonly HashSet<string> _recentEditsAlreadyShown = [];
    private readonly InfiniteLayoutElement _addElement = new();
    private ListClosing _closing = null!;
    private Node _addButton = null!,
        _addWide = null!,
        _addFrame = null!,
        _addName = null!;
    /// <summary>
    /// Null until the list has been hidden once. A comparison with null is false, so no game jumps
    /// on the first visit.
    /// </summary>
    private DateTime? _lastClosedTime;
    /// <summary>
    /// Limits the entrance animation to the first Init of a visit, so the later answer from the
    /// server doesn't replay it. OnHide clears it.
    /// </summary>
    private bool _appeared;

    /// <summary>Whether the list begins with a button for a new game.</summary>
    public bool ShowAddButton { private get; set; } = true;

    public override void Init(
        IEnumerable<MinigameDetails> dataSet,
        Action<MinigameDetails>? onItemClicked = null,
        Action<List<MinigameDetails>>? onSelectionChanged = null
    )
    {
        _recentEditsAlreadyShown.Clear();
        // The query is run once here, because the count is needed before the base class gets the
        // games.
        var games = dataSet.ToList();
        // Without games, the page shows how to start instead of this hint.
        _closing.Node.On = games.Count > 0;
        // Must come before base.Init, so that the items are created for the new columns and cell
        // size. It also decides whether _addButton is on, which is checked below.
        Arrange(games.Count);
        base.Init(games, onItemClicked, onSelectionChanged);
        if (_addButton.On)
        {
            _addElement.Transform = _addButton;
            // Index 0 moves each game on by one cell, so the layout and the visible items are
            // updated right after it.
            Layout.AddChild(_addElement, 0);
            Layout.ForceLayoutCalculations();
            UpdateItemVisibility();
        }
        if (_appeared)
            return;
        _appeared = true;
        var delay = 0f;
        // The delay grows before it is used: the first item starts after 0.025 seconds, the second
        // after 0.05, and the eighth after 0.2.
        foreach (var item in ListItems ?? [])
            item.Node.ScaleTo(1, Appear).From(default).Ease(Ease.OutBack).Delay(delay += Apart);
    }

    /// <summary>
    /// Uses larger cells for a few games. If a game would be alone in the last row, the button for a new game gets its own row at the
    /// top.
    /// </summary>
    private void Arrange(int games)
    {
        // With three columns, 6 games and the button would be 7 cells and leave one alone, so the
        // button becomes wide. With 5 games it fills the sixth cell. Below four games the test is
        // for pairs: 2 games give a wide button, 1 or 3 share the grid with the small one. Zero
        // games also give the wide button.
        var wide = _addWide.On = ShowAddButton && games % (games < 4 ? 2 : 3) == 0;
        _addButton.On = ShowAddButton && !wide;
        var cells = games + (_addButton.On ? 1 : 0);
        // One or two cells use two columns, so a single game is not stretched over the full width.
        var columns = cells <= 2 ? 2 : InfiniteGridLayoutGroup.ColumnsFor(cells, 3);
        // For a content width of 700, three columns give (700 - 82) / 3 = 206, the size the items
        // are built at, and two columns give 329.5.
        var side = (Look.Content - (columns - 1) * Gap) / columns;
        var grid = (InfiniteGridLayoutGroup)Layout;
        // Calculated from the constant and not from the current padding, so repeated calls don't
        // add up. The top is 20, or 20 + 180 + 38 = 238 to make room for the wide button.
        grid.padding = grid.padding with { Top = Top + (wide ? (int)WideHeight + RowGap : 0) };
        (grid.constraintCount, grid.cellSize) = (columns, new(side, side + GameLabGameListItem.NameHeight));
        GameLabGameListItem.Fit(_addFrame, _addName, side);
    }

    protected override void InitListItem(GameLabGameListItem listItem, MinigameDetails data)
    {
        listItem.Node.Name =
            $"{(data.recentlyUnlocked ? "new" : "prev")}_{(_miniGameManager.IsLocked(data.key) ? "locked" : "avail")}_0_{data.key}_BT";
        // The item's Refresh reads both flags, so they are set before the base class sets up the
        // item.
        listItem.WasRecentlyPublished = _gameLabManager.GamesPublishedThisSession.Any(game => game.key == data.key);
        // Add runs only if the game changed after the last visit, and returns true the first time.
        // The order of the two conditions matters.
        listItem.WasRecentlyEdited = data.modified > _lastClosedTime && _recentEditsAlreadyShown.Add(data.key);
        base.InitListItem(listItem, data);
    }

    protected override void OnHide()
    {
        base.OnHide();
        ClearListData();
        _appeared = false;
        // Takes the server's time from the config instead of the device's clock. InitListItem
        // compares it with the time of each game's last change.
        _lastClosedTime = DateUtilities.DateTimeFromUnixTimeMilliseconds(_config.serverTime);
    }

    public static GameLabGameList On(Node node, Action create)
    {
        var grid = node.AddScrolling<InfiniteGridLayoutGroup>();
        (grid.constraint, grid.spacing) = (InfiniteGridLayoutGroup.Constraint.FixedColumnCount, new(Gap, RowGap));
        grid.padding = new((int)Look.Margin, (int)Look.Margin, Top, 40);
        // Centre a single game.
        grid.childAlignment = Corner.Upper;
        // The grid has to be on the node already, because Arrange casts Layout to it.
        var list = node.Add<GameLabGameList>();
        const float side = GameLabGameListItem.Side;
        // Built at the standard size. Arrange fits the frame and the name to the actual cell, and
        // the layout places the button through _addElement.
        var add = list._addButton = grid.Node.Put("New", Look.Margin, Top, side, GameLabGameListItem.Height);
        var frame = list._addFrame = add.Put("Frame", 0, 0, side, side);
        var slab = RaisedButton.On(frame.Put("Plus", 0, 0, side, side), ButtonKind.Primary, "", TextStyle.Button, lip: 12, corner: 48);
        slab.Face.Sign(MaterialIconKind.PlusThick, Look.Ink, 58, 50, 90);
        slab.Clicked += create;
        // The name below the button can be tapped too, as on the games beside it.
        add.Add<TapArea>();
        add.Add<ClickReaction>().Clicked += create;
        list._addName = add.Text("New game", TextStyle.Name, 0, side + 10, side, 34).OnSky().Node;
        // Not part of the grid. It stands in the space that Arrange reserves with the top padding.
        var wide = list._addWide = grid.Node.Put("NewGame", Look.Margin, Top, Look.Content, WideHeight);
        RaisedButton.On(wide, ButtonKind.Primary, "New game", TextStyle.Title, MaterialIconKind.PlusThick, lip: 12, corner: 48).Clicked +=
            create;
        list._closing = ListClosing.On(
            node,
            "helpers/red-panda-pointing-right",
            "The next stall is free",
            "Play your game to the end, save it and publish it."
        );
        return list;
    }
}

/// <summary>One of the player's games, with the player's awning above it.</summary>
public sealed class GameLabGameListItem : InfiniteListItem<MinigameDetails>
{
    public const float Side = 206,
        NameHeight = 44,
        Height = Side + NameHeight;
    private const float JumpAfter = 0.5f,
        TagLeft = 12,
        TagHeight = 32,
        // Overlap the lower edge of the frame, just above the name, so that the picture stays visible.
        TagBelow = 3;

    [WidgetPool("GameLab/GameLabGameListItem", 8)]
    public sealed class Factory : WidgetFactory<GameLabGameListItem>;

    [Inject]
    private readonly Config _config = null!;

    private GamePicture _icon = null!;
    private Awning _roof = null!;
    private Label _nameLabel = null!;
    private Node _publishedBadge = null!,
        _recentlyPublishedGroup = null!,
        _iconGroup = null!,
        _frame = null!;
    private Node[] _tags = [];
    private IDisposable? _jump;

    public bool WasRecentlyPublished { private get; set; }
    public bool WasRecentlyEdited { private get; set; }

    /// <summary>
    /// Items are built at 206 wide, so the size of the actual cell is applied when they appear.
    /// </summary>
    protected override void OnShow() => OnResize();

    protected override void OnResize()
    {
        // Must come before the loop, which reads the new scale of the frame.
        Fit(_frame, _nameLabel.Node, Node.Box.CurrentSize.X);
        foreach (var tag in _tags)
        {
            // Cancels the scale of the frame, so the tags keep their size. In a cell 309 wide the
            // frame has scale 1.5 and a tag 2/3. Its lower edge is then 206 + 3 * 2/3 = 208 down
            // in the frame, which is 312 on the page, still 3 below the picture.
            tag.Scale = new Vector2(1) / _frame.Scale;
            var half = tag.Box.Size * tag.Scale / 2;
            tag.Box.Place = new(TagLeft + half.X, half.Y - Side - TagBelow * tag.Scale.Y);
        }
    }

    /// <summary>Scales the frame. The text keeps its size.</summary>
    internal static void Fit(Node frame, Node name, float side)
    {
        frame.Scale = new(side / Side);
        // The frame scales around its centre, so it is moved by half the difference to keep its
        // corner at 0. For a side of 309 that is 51.5.
        frame.At((side - Side) / 2, (side - Side) / 2, Side, Side);
        name.At(0, side + 10, side + 10, 34);
    }

    public override void Refresh()
    {
        var game = Data!;
        _nameLabel.Text = game.ShownTitle;
        _icon.Fit = string.IsNullOrEmpty(game.previewImageUrl);
        _icon.Art = MinigameArt.Icon(game, _config);
        _roof.Tone = MinigameArt.RoofOf(game);
        var published = game.state == MinigameState.Published;
        // A published game shows exactly one of the two badges, and other games show neither.
        _recentlyPublishedGroup.On = published && WasRecentlyPublished;
        _publishedBadge.On = published && !WasRecentlyPublished;
        if (!WasRecentlyEdited)
            return;
        // Cleared at once, so another Refresh doesn't start a second jump.
        WasRecentlyEdited = false;
        _jump = App.Timers.After(JumpAfter, () => _iconGroup.PunchPlace(new(0, 20), 0.3f, 0, 0)).In(UntilHidden);
    }

    public override void Reset()
    {
        _jump?.Dispose();
        // Completes the animations instead of stopping them midway. Otherwise the next game to use
        // this item could start out shifted or too small.
        Tweens.Complete(_iconGroup);
        Tweens.Complete(Node);
        _icon.Art = "";
        base.Reset();
    }

    [Template("Injected/Widgets/GameLab/GameLabGameListItem")]
    private static Node Build()
    {
        var node = new Node("Game");
        node.Box.Size = new(Side, Height);
        node.Add<TapArea>();
        var item = node.Add<GameLabGameListItem>();
        item._frame = node.Put("Frame", 0, 0, Side, Side);
        var icon = item._iconGroup = item._frame.Put("Icon", 0, 0, Side, Side);
        item._icon = GamePicture.On(icon, "");
        item._roof = Awning.Over(icon, AwningSize.Tile, Look.Coral);
        item._nameLabel = node.Text("", TextStyle.Name.At(24), 0, Side + 10, Side + 10, 34).Shrink(20).OneLine().OnSky();
        item._publishedBadge = icon.AddTag("Published", Look.Mint, TagLeft, Side + TagBelow - TagHeight, TagHeight);
        var party = item._recentlyPublishedGroup = icon.Fill("JustPublished");
        var news = party.AddTag("Just published", Look.Sky, TagLeft, Side + TagBelow - TagHeight, TagHeight);
        news.Angle = 4;
        // OnResize corrects the scale of the tags listed here. A tag missing from it would grow
        // with the frame.
        item._tags = [item._publishedBadge, news];
        (float X, float Y, string Form, Rgba Tone)[] paper =
        [
            (-18, 70, "chip", Look.Gold),
            (-22, 132, "ribbon", Look.Sky),
            (206, 56, "ribbon", Look.Mint),
            (204, 118, "dot", Look.Coral),
            (208, 170, "chip", "#FF9AC8"),
            (-20, 182, "dot", Look.Mint),
        ];
        foreach (var (x, y, form, tone) in paper)
            party.Sprite("shapes/confetti-" + form, x, y, 22, 22).Color = tone;
        node.Add<ClickReaction>().Scaled = icon;
        return node;
    }
}
