/*
 * Shows a whole discovery list or genre as a scrolling grid, with optional filter tabs, paging,
 * edit mode and a closing message. Init stores what to show and calls StartOver, which empties the
 * grid and asks _answer to load; LoadPage fetches, ShowGames lays out the first page and AddGames
 * appends later ones. The column count set by Arrange also decides which pool items come from, so
 * Arrange has to run before items are created. Filter and scroll position can outlive a hide, if
 * the next Init is told to keep them.
 */
using System.Numerics;

namespace Velmora;

/// <summary>All games of a list as a grid. It loads more while the player scrolls.</summary>
public sealed class MiniGameSurfacingList_Full : MiniGameSurfacingList
{
    private const int PageSize = 20;
    private const float BottomPadding = 160,
        ClosingHeight = 300,
        NudgeHeight = 100,
        NudgeTime = 0.25f;
    /// <summary>
    /// Seconds that the first page waits for a renewed list.
    /// </summary>
    private const double Patience = 1;

    /// <summary>Up to this number of games they are shown as posters, two in a row.</summary>
    private const int MaxPosters = 9;

    [Inject]
    private readonly MiniGameSurfacingListItem_Default.LargeFactory _itemFactory = null!;

    [Inject]
    private readonly MiniGameSurfacingListItem_Default.PosterFactory _posterFactory = null!;

    private PillTabController _filterTabs = null!;
    private FromServer _answer = null!;
    private InfiniteGridLayoutGroup _grid = null!;
    private Node _closing = null!;
    private Label _closingLine = null!;
    private Action<SurfacingItemInfo>? _onClickCallback;
    /// <summary>
    /// Written on hide and used up by the next ShowGames. Null means the list starts afresh, with
    /// the entrance animation.
    /// </summary>
    private Vector2? _lastScrollPosition;
    private int _currentFilter;
    /// <summary>
    /// _followsProfile keeps repeated Init calls from subscribing again while the list stays shown.
    /// </summary>
    private bool _isEditMode,
        _followsProfile;

    public MinigameGenre? Genre { get; private set; }

    public static MiniGameSurfacingList_Full On(Node node)
    {
        var size = node.Box.Size;
        var list = node.Add<MiniGameSurfacingList_Full>();
        var tabs = node.Put("Filters", 0, 0, size.X, 72);
        list._filterTabs = PillTabController.On(tabs);
        list._answer = FromServer.On(
            node.Put("Games", 0, 0, size.X, size.Y),
            "critters/fox",
            "No games here yet",
            "Have a look at the other tabs.",
            rowHeight: 0
        );
        var window = list._answer.Content.Put("Window", 0, 0, size.X, size.Y);
        var grid = window.AddScrolling<InfiniteGridLayoutGroup>();
        grid.constraint = InfiniteGridLayoutGroup.Constraint.FixedColumnCount;
        list._grid = grid;
        (list.ScrollRect, list.Layout) = (window.Get<ScrollView>(), grid);
        list.VerticalVisibilityBuffer = 200;

        list._createGameButton = CreateGameButton.On(
            grid.Node,
            MiniGameSurfacingListItem_Default.FullSide,
            GameLabCreateStartLocation.SeeAllGamesPanel
        );
        // The message is a child of the grid node but is placed by hand in ShowClosing; it is as
        // wide as a poster, so it can take the place of one.
        var closing = list._closing = grid.Node.Put("Closing", 0, 0, MiniGameSurfacingListItem_Default.PosterSize.X, ClosingHeight);
        closing.Sprite("critters/fox", 96, 20, 150, 150);
        closing.Text("Which one is first?", TextStyle.Head.At(34), 0, 186, 342, 44, Align.Middle).OneLine().OnSky();
        list._closingLine = closing
            .Text("More under the other tabs.", TextStyle.Body, 0, 232, 342, 36, Align.Middle)
            .Tone(Look.Mist)
            .OneLine()
            .OnSky();
        closing.On = false;
        list.Arrange(posters: false);
        return list;
    }

    /// <summary>
    /// Two columns stand for the poster layout and three for tiles, as set in Arrange.
    /// </summary>
    protected override MiniGameSurfacingListItem InstantiateListItem(Node parent, DataElement dataElement) =>
        _grid.constraintCount == 2 ? _posterFactory.Create(parent) : _itemFactory.Create(parent);

    /// <summary>
    /// Sets all grid measures together. secondLines makes tiles taller for long titles and has no
    /// effect on posters.
    /// </summary>
    private void Arrange(bool posters, bool secondLines = false)
    {
        const float side = MiniGameSurfacingListItem_Default.FullSide;
        _grid.cellSize = posters ? MiniGameSurfacingListItem_Default.PosterSize : MiniGameWidget.SizeOf(side, secondLines);
        _grid.spacing = posters ? new(16, 16) : new(14, 18);
        _grid.constraintCount = posters ? 2 : 3;
        // Posters reserve room for a message below them: 160 + 300 = 460. ShowClosing takes the
        // 300 back when the message fits beside the last game.
        _grid.padding = new((int)Look.Margin, (int)Look.Margin, 20, (int)(BottomPadding + (posters ? ClosingHeight : 0)));
    }

    /// <summary>Adds a message at the end of a short list.</summary>
    private void ShowClosing()
    {
        var count = Data!.Count;
        _closing.On = count > 0 && _grid.constraintCount == 2;
        if (!_closing.On)
            return;
        _closingLine.Text = _filterTabs.Node.On ? "More under the other tabs." : "Pick one and make it yours.";
        // With an odd number of games the message fills the free place beside the last one. Otherwise it is centred below.
        var (poster, odd) = (MiniGameSurfacingListItem_Default.PosterSize, count % 2);
        // Integer division counts the full rows. Five games give 20 + 2 * (350 + 16) = 752, and
        // the odd case adds (350 - 300) / 2 = 25 to centre the message beside the fifth poster.
        var top = 20 + count / 2 * (poster.Y + 16);
        _closing.At(
            odd == 1 ? Look.Margin + poster.X + 16 : (Look.Width - poster.X) / 2,
            top + (odd == 1 ? (poster.Y - ClosingHeight) / 2 : 0),
            poster.X,
            ClosingHeight
        );
        var padding = (int)(BottomPadding + (odd == 1 ? 0 : ClosingHeight));
        // Assigned only on a real change, since ShowClosing also runs after each removal.
        if (_grid.padding.Bottom != padding)
            _grid.padding = new((int)Look.Margin, (int)Look.Margin, 20, padding);
    }

    /// <summary>
    /// After a removal the empty state and the closing message are worked out again. Going from six
    /// games to five moves the message from below the grid to the free place beside the last
    /// poster.
    /// </summary>
    public override void RemoveItem(SurfacingItemInfo dataItem, bool recalculateLayout = true)
    {
        base.RemoveItem(dataItem, recalculateLayout);
        _answer.Arrived(Data!.Count > 0);
        ShowClosing();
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
        // The filter index points into the genre's filters, so it goes back to 0 when there are
        // none or when the caller does not ask to keep it.
        if (filters.Length == 0 || !keepLastFilter)
            _currentFilter = 0;
        if (!keepLastFilter)
            _lastScrollPosition = null;
        _filterTabs.Node.On = filters.Length > 0;
        // The tab row is 72 high, so the scroll window gives up 84 while tabs are shown and
        // nothing otherwise.
        ScrollRect!.Node.Box.InsetMax = new(ScrollRect.Node.Box.InsetMax.X, filters.Length > 0 ? -84 : 0);
        if (filters.Length > 0)
            _filterTabs.Setup(filters.Select(filter => new PillTab.TabData(filter.displayName ?? "")), ChangeFilter, _currentFilter);
        StartOver();
        // Favourites can change while they are on screen, so that list alone follows the local
        // player's profile.
        if (listData.listType != MinigameSurfacingListType.Favorites || _followsProfile)
            return;
        _followsProfile = true;
        _signalBus
            .Subscribe<PlayerProfileUpdateSignal>(signal =>
            {
                // Edit mode holds the reload back, so the grid is not rebuilt under the player's
                // finger while games are being removed. The reload itself uses keepLastFilter
                // false and so starts again from the first filter.
                if (signal.player.isLocalPlayer && !_isEditMode)
                    Init(ListData!, _onClickCallback!, Genre);
            })
            .In(UntilHidden);
    }

    private void ChangeFilter(int filter)
    {
        _currentFilter = filter;
        StartOver();
    }

    private void StartOver()
    {
        // The inherited Init empties the grid and routes taps through OnListItemClicked, so the
        // selection signal is fired ahead of the caller's callback.
        Init([], OnListItemClicked);
        _closing.On = false;
        ScrollRect!.Position = new(0, 1);
        _answer.Ask(this, LoadPage, ShowGames, AddGames, about: new object());
    }

    protected override void OnHide()
    {
        _followsProfile = _isEditMode = false;
        // Read before the base call, which clears the list data and with it the content being
        // scrolled.
        _lastScrollPosition = ScrollRect!.Position;
        base.OnHide();
    }

    /// <summary>
    /// Fetches the page that follows the games already here. Null means that no answer was had,
    /// while an empty page means that the list is complete and has no more games.
    /// </summary>
    private async Task<Page<SurfacingItemInfo>?> LoadPage(IReadOnlyList<SurfacingItemInfo> here)
    {
        // A genre builds its path from the current filter; without a genre the list's own subType
        // is used.
        var path = Genre?.BuildGenrePathString(_currentFilter) ?? ListData!.subType;
        if (path == SurfacingListData.DefaultSubType)
            path = "";
        // Only the first page asks for renewed data. WhenAny returns after one second at the
        // latest and does not throw if the Renew task fails, so the fetch below goes ahead either
        // way.
        if (here.Count == 0)
            await Task.WhenAny(_minigameSurfacingManager.Renew(ListData!, path), Task.Delay(TimeSpan.FromSeconds(Patience), App.Timers));
        var (entries, complete) = await _minigameSurfacingManager.GetMinigameSurfacingList(ListData!, PageSize, here.Count, path);
        if (entries.Count == 0 && !complete)
            return null;
        // Locked games are left out but still count for the offset, so the next page may repeat games.
        var known = here.Select(item => item.key).ToHashSet();
        // Add returns false for a key seen before, which drops repeats from earlier pages and
        // within this one. If 20 places gave 18 games, the next request starts at 18 and meets the
        // last two places again.
        return new(entries.Where(item => known.Add(item.key)).ToList(), More: !complete);
    }

    private void ShowGames(Page<SurfacingItemInfo> page)
    {
        var own = ListData!.listType == MinigameSurfacingListType.MyCreations;
        // Posters need a first page that is also the last, with at most nine games. This comes
        // before UpdateData because new items pick their pool by the column count.
        Arrange(posters: !page.More && page.Entries.Count <= MaxPosters && !own, secondLines: page.Entries.Any(NeedsSecondLine) && !own);
        UpdateData(page.Entries);
        // The button to create a game is shown even without games.
        if (own)
            _answer.Arrived(true);
        // Index 0 puts the button ahead of the games, so it is in view without scrolling. For
        // other lists the call hides it.
        PlaceCreateButton(own, 0);
        ShowClosing();
        if (_lastScrollPosition is not { } remembered)
        {
            PlayEntrance();
            return;
        }
        // The remembered position serves one load; a later filter change then starts with the
        // entrance again.
        _lastScrollPosition = null;
        ScrollRect!.Position = remembered;
        UpdateItemVisibility();
    }

    private void AddGames(Page<SurfacingItemInfo> page)
    {
        // Tiles only ever grow taller here, so rows already shown keep room for their titles.
        // Three columns are right because a list with more to come is never laid out as posters.
        if (page.Entries.Any(NeedsSecondLine))
            Arrange(posters: false, secondLines: true);
        AddItems(page.Entries);
        ShowThatMoreCame();
    }

    private static bool NeedsSecondLine(SurfacingItemInfo item) =>
        MiniGameWidget.NeedsSecondLine(item.minigameDetails!, MiniGameSurfacingListItem_Default.FullSide);

    /// <summary>
    /// Scrolls on by 100 units to let the player see that new rows have arrived below.
    /// </summary>
    private void ShowThatMoreCame()
    {
        var scroll = ScrollRect!;
        var goal = scroll.Offset + new Vector2(0, NudgeHeight);
        // Ends a nudge still running from an earlier page, so that two do not pull at the same
        // offset.
        Tweens.Kill(this);
        TweenExtensions.Value(
            this,
            () => scroll.Offset,
            offset =>
            {
                // Stop the animation when the player drags the list.
                if (scroll.Dragging)
                    Tweens.Kill(this);
                else
                    scroll.Offset = offset;
            },
            goal,
            NudgeTime
        );
    }

    /// <summary>
    /// Builds the placement from list type, genre and filter: a Favorites list without a genre
    /// gives "Favorites-All", and a genre tagged "puzzle" with a filter tagged "new" gives
    /// "Favorites-puzzle-new". A genre without filters ends after its own tag.
    /// </summary>
    private void OnListItemClicked(SurfacingItemInfo item)
    {
        var type = ListData!.listType.ToString();
        var filter = Genre?.filters is { Length: > 0 } filters ? "-" + filters[_currentFilter].tag : "";
        _signalBus.Fire(new GameSelectionSourceSignal { PlacementId = Genre != null ? $"{type}-{Genre.tag}{filter}" : type + "-All" });
        _onClickCallback?.Invoke(item);
    }

    protected override void InitListItem(MiniGameSurfacingListItem listItem, SurfacingItemInfo data)
    {
        // Items created while scrolling in edit mode need the mode as well; SetEditMode reaches
        // just the ones that exist when it is called.
        listItem.SetEditMode(_isEditMode);
        base.InitListItem(listItem, data);
    }

    public void SetEditMode(bool isEditMode)
    {
        _isEditMode = isEditMode;
        foreach (var item in ListItems ?? [])
            item.SetEditMode(isEditMode);
    }
}
