using System.Numerics;

namespace Velmora;

/// <summary>A whole list of games as a grid that grows while the player scrolls.</summary>
public sealed class MiniGameSurfacingList_Full : MiniGameSurfacingList
{
    private const int PageSize = 20;
    private const double EdgeOfListCooldown = 0.5, MinLoadTime = 0.5;
    private const float BottomPadding = 160, ClosingHeight = 300, NudgeHeight = 100, NudgeTime = 0.25f;

    /// <summary>So many games stand as posters, two in a row, and fill the page.</summary>
    private const int MostPosters = 6;

    [Inject] private readonly MiniGameSurfacingListItem_Default.LargeFactory _itemFactory = null!;
    [Inject] private readonly MiniGameSurfacingListItem_Default.PosterFactory _posterFactory = null!;

    private readonly HashSet<string> _games = [];
    private PillTabController _filterTabs = null!;
    private BulbRun _loadingIndicator = null!;
    private InfiniteGridLayoutGroup _grid = null!;
    private Node _closing = null!, _empty = null!, _failed = null!;
    private Action<SurfacingItemInfo>? _onClickCallback;
    private double _nextRefreshTime;
    private Vector2? _lastScrollPosition;
    private int _currentPage, _currentFilter, _load;
    private bool _isFullyLoaded, _loading, _isEditMode, _followsProfile;

    public MinigameGenre? Genre { get; private set; }

    public static MiniGameSurfacingList_Full On(Node node)
    {
        var size = node.Box.Size;
        var list = node.Add<MiniGameSurfacingList_Full>();
        var tabs = node.Put("Filters", 0, 0, size.X, 72);
        list._filterTabs = PillTabController.On(tabs);
        var window = node.Put("Window", 0, 0, size.X, size.Y);
        var grid = window.AddScrolling<InfiniteGridLayoutGroup>();
        grid.constraint = InfiniteGridLayoutGroup.Constraint.FixedColumnCount;
        list._grid = grid;
        (list.ScrollRect, list.Layout) = (window.Get<ScrollView>(), grid);
        list.VerticalVisibilityBuffer = 200;
        var loading = node.Put("Loading", 0, size.Y - 150, size.X, 60);
        list._loadingIndicator = loading.AddLoading();
        loading.On = false;

        list._createGameButton = CreateGameButton.On(
            grid.Node,
            MiniGameSurfacingListItem_Default.FullSide,
            GameLabCreateStartLocation.SeeAllGamesPanel
        );
        var closing = list._closing = grid.Node.Put("Closing", 0, 0, MiniGameSurfacingListItem_Default.PosterSize.X, ClosingHeight);
        closing.Sprite("critters/fox", 96, 20, 150, 150);
        closing.Text("That's all of them", TextStyle.Head.At(34), 0, 186, 342, 44, Align.Middle).OneLine();
        closing.Text("Which one is first?", TextStyle.Body, 0, 232, 342, 36, Align.Middle).Tone(Look.Mist).OneLine();
        list._empty = node.Put("NoGames", 75, 230, 600, 480);
        list._empty.AddEmpty("critters/owl", "No games here yet", "Have a look at the other tabs.");
        list._failed = node.Put("Failed", 75, 230, 600, 480);
        list
            ._failed.AddEmpty("critters/panda", "The games got lost on the way", "Check your connection and try again.", "Try again")!
            .Clicked += list.StartOver;
        list.ShowState();
        list.Arrange(posters: false);
        return list;
    }

    protected override MiniGameSurfacingListItem InstantiateListItem(Node parent, DataElement dataElement) =>
        _grid.constraintCount == 2 ? _posterFactory.Create(parent) : _itemFactory.Create(parent);

    private void Arrange(bool posters, bool makers = false)
    {
        const float side = MiniGameSurfacingListItem_Default.FullSide;
        _grid.cellSize = posters ? MiniGameSurfacingListItem_Default.PosterSize : MiniGameWidget.SizeOf(side, makers);
        _grid.spacing = posters ? new(16, 16) : new(14, 18);
        _grid.constraintCount = posters ? 2 : 3;
        _grid.padding = new((int)Look.Margin, (int)Look.Margin, 20, (int)(BottomPadding + (posters ? ClosingHeight : 0)));
    }

    /// <summary>What stands beside the games, or in their place.</summary>
    private void ShowState(bool answered = false)
    {
        var count = Data?.Count ?? 0;
        _empty.On = answered && count == 0 && _isFullyLoaded;
        _failed.On = answered && count == 0 && !_isFullyLoaded;
        _closing.On = answered && count > 0 && _grid.constraintCount == 2;
        if (!_closing.On) return;
        // The last words take the free place beside an odd game, else the middle below.
        var (poster, odd) = (MiniGameSurfacingListItem_Default.PosterSize, count % 2);
        var top = 20 + count / 2 * (poster.Y + 16);
        _closing.At(
            odd == 1 ? Look.Margin + poster.X + 16 : (Look.Width - poster.X) / 2,
            top + (odd == 1 ? (poster.Y - ClosingHeight) / 2 : 0),
            poster.X,
            ClosingHeight
        );
        var padding = (int)(BottomPadding + (odd == 1 ? 0 : ClosingHeight));
        if (_grid.padding.Bottom != padding) _grid.padding = new((int)Look.Margin, (int)Look.Margin, 20, padding);
    }

    public override void RemoveItem(SurfacingItemInfo dataItem, bool recalculateLayout = true)
    {
        base.RemoveItem(dataItem, recalculateLayout);
        ShowState(answered: true);
    }

    public void Init(
        SurfacingListData listData,
        Action<SurfacingItemInfo> onClickCallback,
        MinigameGenre? genre = null,
        bool keepLastFilter = false
    )
    {
        (ListData, Genre, _onClickCallback) = (listData, genre, onClickCallback);
        var filters = genre?.filters ?? [];
        if (filters.Length == 0 || !keepLastFilter) _currentFilter = 0;
        if (!keepLastFilter) _lastScrollPosition = null;
        _filterTabs.Node.On = filters.Length > 0;
        ScrollRect!.Node.Box.InsetMax = new(ScrollRect.Node.Box.InsetMax.X, filters.Length > 0 ? -84 : 0);
        if (filters.Length > 0)
            _filterTabs.Setup(filters.Select(filter => new PillTab.TabData(filter.displayName ?? "")), ChangeFilter, _currentFilter);
        StartOver();
        if (listData.listType != MinigameSurfacingListType.Favorites || _followsProfile) return;
        _followsProfile = true;
        _signalBus.Subscribe<PlayerProfileUpdateSignal>(signal =>
        {
            if (signal.player.isLocalPlayer && !_isEditMode) Init(ListData!, _onClickCallback!, Genre);
        }).In(UntilHidden);
    }

    private void ChangeFilter(int filter)
    {
        _currentFilter = filter;
        StartOver();
    }

    // A load for what was shown before may still be running; its answer no longer counts.
    private void StartOver()
    {
        _load++;
        _loading = false;
        _currentPage = -1;
        _isFullyLoaded = false;
        _games.Clear();
        Init([], OnListItemClicked);
        ShowState();
        ScrollRect!.Position = new(0, 1);
        OnEndOfList();
    }

    protected override void OnShow()
    {
        base.OnShow();
        ScrollRect!.Moved += WatchScroll;
    }

    protected override void OnHide()
    {
        ScrollRect!.Moved -= WatchScroll;
        _followsProfile = _isEditMode = false;
        _lastScrollPosition = ScrollRect.Position;
        _load++;
        base.OnHide();
    }

    private void WatchScroll(Vector2 position)
    {
        if (App.Clock.RawTime < _nextRefreshTime || ScrollRect!.Velocity.Y <= 0) return;
        if (ScrollRect.Content.Box.Size.Y * position.Y <= BottomPadding) OnEndOfList();
    }

    private void OnEndOfList()
    {
        _nextRefreshTime = App.Clock.RawTime + EdgeOfListCooldown;
        if (!_loading && !_isFullyLoaded) _ = LoadNextPage();
    }

    private async Task LoadNextPage()
    {
        var load = ++_load;
        var started = App.Clock.RawTime;
        _currentPage++;
        _loading = true;
        // A page that is there within the frame shows no bulbs.
        Frames.End(() => _loadingIndicator.Node.Parent!.On = _loading && load == _load);
        var path = Genre?.BuildGenrePathString(_currentFilter) ?? ListData!.subType;
        if (path == SurfacingListData.DefaultSubType) path = "";
        var (entries, complete) = await _minigameSurfacingManager.GetMinigameSurfacingList(ListData!, PageSize, _games.Count, path);
        var left = _loadingIndicator.Node.OnInTree ? started + MinLoadTime - App.Clock.RawTime : 0;
        if (left > 0) await Task.Delay(TimeSpan.FromSeconds(left), App.Timers);
        if (load != _load || !this.Exists()) return;
        _loading = false;
        _loadingIndicator.Node.Parent!.On = false;
        _isFullyLoaded = complete;
        ShowPage(entries.Where(entry => _games.Add(entry.key)).ToList());
    }

    private void ShowPage(List<SurfacingItemInfo> entries)
    {
        if (_currentPage == 0)
        {
            var own = ListData!.listType == MinigameSurfacingListType.MyCreations;
            Arrange(posters: _isFullyLoaded && entries.Count <= MostPosters && !own, makers: entries.Any(IsByPlayer) && !own);
            UpdateData(entries);
            PlaceCreateButton(own, 0);
            if (_lastScrollPosition == null) PlayEntrance();
        }
        else
        {
            if (entries.Any(IsByPlayer)) Arrange(posters: false, makers: true);
            for (var i = 0; i < entries.Count; i++) AddItem(entries[i], recalculateLayout: i == entries.Count - 1);
            ShowThatMoreCame();
        }
        ShowState(answered: true);
        if (_lastScrollPosition is not { } remembered) return;
        _lastScrollPosition = null;
        ScrollRect!.Position = remembered;
        UpdateItemVisibility();
    }

    private static bool IsByPlayer(SurfacingItemInfo item) => item.minigameDetails!.IsPlayerGame;

    private void ShowThatMoreCame()
    {
        var scroll = ScrollRect!;
        var goal = scroll.Offset + new Vector2(0, NudgeHeight);
        Tweens.Kill(this);
        TweenExtensions.Value(this, () => scroll.Offset, offset =>
        {
            // A finger on the list wins.
            if (scroll.Dragging) Tweens.Kill(this);
            else scroll.Offset = offset;
        }, goal, NudgeTime);
    }

    private void OnListItemClicked(SurfacingItemInfo item)
    {
        var type = ListData!.listType.ToString();
        var filter = Genre?.filters is { Length: > 0 } filters ? "-" + filters[_currentFilter].tag : "";
        _signalBus.Fire(new GameSelectionSourceSignal { PlacementId = Genre != null ? $"{type}-{Genre.tag}{filter}" : type + "-All" });
        _onClickCallback?.Invoke(item);
    }

    protected override void InitListItem(MiniGameSurfacingListItem listItem, SurfacingItemInfo data)
    {
        listItem.SetEditMode(_isEditMode);
        base.InitListItem(listItem, data);
    }

    public void SetEditMode(bool isEditMode)
    {
        _isEditMode = isEditMode;
        foreach (var item in ListItems ?? []) item.SetEditMode(isEditMode);
    }
}
