/*
 * Lets the player choose a game, either to look at it or for the next duel with the opponent given
 * to SetOpponent. The page switches between two groups: the rows of the first tab and the full
 * list of one category. SetGridContent fetches the lists and rebuilds rows and tabs, on each show
 * and whenever MinigameListUpdateSignal arrives. While it runs, _isSetup is false and SelectTab
 * does nothing, so a requested list is opened directly. _currentListData tells which list is open
 * and is null on the rows. A pick in either group ends in MinigameSelected, which opens the duel's
 * start popup or the game's details.
 */
using System.Numerics;
using Material.Icons;

namespace Velmora;

/// <summary>The list of games: rows on the first tab, one category on each other tab.</summary>
[Screen("PVP", Ahead = true)]
public sealed class PvpGameSelectorPanel : AppPanel
{
    /// <summary>
    /// Seconds that a rebuild waits if rows are already there, so that several updates in quick
    /// succession lead to one rebuild. An empty page does not wait.
    /// </summary>
    private const double BuildDelay = 0.25;
    /// <summary>
    /// Remote lists and genres stay hidden for players with 0 to 2 rounds in total and appear from
    /// the third round on.
    /// </summary>
    private const int RoundsUntilServerLists = 3,
        GoalsTab = 2;
    private const float RowGap = 26,
        TabsTop = Look.RoofHeight + 18,
        TabsHeight = 78,
        BackWidth = 76;
    private const float SkyHeight = 296,
        Body = TabsTop + TabsHeight,
        BodyHeight = Look.Height - Body;

    // With an opponent the page starts lower and has no bottom bar.
    private const float Lower = SkyHeight + 14 - TabsTop;

    [Inject]
    private readonly ILocalUser _localUser = null!;

    [Inject]
    private readonly ILeagues _leagues = null!;

    [Inject]
    private readonly MiniGameManager _miniGameManager = null!;

    [Inject]
    private readonly MinigameSurfacingManager _surfacingManager = null!;

    [Inject]
    private readonly ExperimentManager _experimentManager = null!;

    [Inject]
    private readonly AchievementManager _achievementManager = null!;

    [Inject]
    private readonly MiniGameSurfacingList_Partial.Factory _surfacingListDefaultFactory = null!;

    [Inject]
    private readonly MiniGameSurfacingList_Banner.Factory _surfacingListBannerFactory = null!;

    /// <summary>
    /// Gives each build a token that turns stale when a newer build begins.
    /// </summary>
    private readonly Latest _latest;
    private readonly List<MinigameSurfacingList_Simple> _spawnedSurfacingLists = [];

    /// <summary>Scroll offset of each row when the page was hidden or rebuilt, by the key of its list.</summary>
    private readonly Dictionary<string, Vector2> _rowsScrolledTo = [];

    /// <summary>The category of each tab; null for the goals, which have their own page.</summary>
    private List<SurfacingListData?> _categoryListDatas = [];
    private Node _slidingMenuButton = null!,
        _coins = null!,
        _headerMain = null!,
        _groupMain = null!,
        _groupSeeAll = null!,
        _lists = null!,
        _loading = null!,
        _moreToCome = null!;
    private RaisedButton _panelBackButton = null!;
    private PillTabController _categoryTabController = null!;
    private MinigameSeeAllWidget _seeAllWidget = null!;
    private MinigameGenreList _genreList = null!;
    private CreatorList _creatorList = null!;
    private GroupNavController _navController = null!;
    private ScrollView _surfacingScrollRect = null!;
    private Vector2 _scrolledTo;
    /// <summary>
    /// _currentListData is the list open in the second group. _listWanted keeps a request that came
    /// while the page was not active; the next OnShow takes it and clears it.
    /// </summary>
    private SurfacingListData? _currentListData,
        _listWanted;
    /// <summary>
    /// _isSetup is true from the end of a build until the next build starts or the page hides.
    /// </summary>
    private bool _isSetup,
        _restoringPreviousState,
        _mustPick;
    private Node _rows = null!,
        _seeAll = null!,
        _opponentDisplay = null!,
        _promotionsDisplay = null!;
    private Avatar _opponentPlayerWidget = null!;
    private Label _opponentLabel = null!;
    private IPlayer? _opponent;
    private PingPongCreateRelationshipPlacement _pvpMatchFoundLocation;

    public PvpGameSelectorPanel() => _latest = new(this);

    public IReadOnlyList<MinigameSurfacingList_Simple> SpawnedSurfacingLists => _spawnedSurfacingLists;

    /// <summary>The first tab with its rows of games is open.</summary>
    public bool ShowsRows => _navController.GetCurrentGroup() == _groupMain;

    /// <summary>The first tile of the first row that is not "recent"; null until it is built.</summary>
    public Node? FirstGame =>
        _isSetup
        && _spawnedSurfacingLists.Find(list => list is { Node.On: true, ListData.listType: not MinigameSurfacingListType.Recent })
            is { ListItems: [var first, ..] }
            ? first.Node
            : null;

    /// <summary>The player must pick a game, so the other buttons are hidden.</summary>
    public bool MustPick
    {
        set
        {
            if (_mustPick == value)
                return;
            _mustPick = value;
            RefreshNavButtons();
        }
    }

    /// <summary>This page is the player's home screen.</summary>
    public bool isInExperimentCohort => _experimentManager.gamesAreHome;

    public override string AnalyticsName => "PvpGameSelectorPanel";
    public override bool wantsNavBar => isRootPanel;
    public override bool wantsTopBar => isInExperimentCohort && _opponent == null;
    public override NavToggleButton.ToggleState toggleState =>
        isRootPanel ? NavToggleButton.ToggleState.GAMES : NavToggleButton.ToggleState.NONE;

    protected override void OnCreate()
    {
        base.OnCreate();
        _panelBackButton.Clicked += OnClick_Back;
    }

    protected override void OnShow()
    {
        // The open list survives only if the player comes back to the page and left it in the
        // second group. Any other way in starts on the rows.
        if (!isOpenedFromBack || _navController.GetCurrentGroup() != _groupSeeAll)
            _currentListData = null;
        // A list requested while the page was not active wins over the one that was open before.
        var wanted = _listWanted ?? _currentListData;
        _listWanted = null;
        _restoringPreviousState = wanted != null && isOpenedFromBack;
        if (!isOpenedFromBack)
        {
            // A new visit starts at the top, while a return uses the offsets that OnHide saved.
            _scrolledTo = default;
            _rowsScrolledTo.Clear();
        }
        ShowOpponent();
        _signalBus.Subscribe<MinigameListUpdateSignal>(() => _ = SetGridContent()).In(UntilHidden);
        if (isInExperimentCohort)
            _signalBus.Subscribe<LeagueWeekComplete>(CelebrateLater<LeaguesCompletePopup>).In(UntilHidden);
        _signalBus.Fire<GameSelectionSourceSignal>();
        if (wanted != null)
            OpenList(wanted);
        else
            Open(_groupMain, GroupNavController.NavDirection.None);
        // Comes after the group is chosen, because the build reads _currentListData to select the
        // matching tab. It is not awaited, so the page appears before its rows.
        _ = SetGridContent();
    }

    protected override void OnHide()
    {
        base.OnHide();
        _isSetup = false;
        // Read before ClearLists removes the rows, since the offset belongs to the full content.
        _scrolledTo = _surfacingScrollRect.Offset;
        // An opponent holds for one visit. The next one is for browsing again unless SetOpponent
        // is called.
        _opponent = null;
        ClearLists();
    }

    public override void PresentOverlaysAndPopups()
    {
        // As home screen the page presents nothing extra while the player picks a game for a duel.
        if (isInExperimentCohort && _opponent != null)
            return;
        base.PresentOverlaysAndPopups();
        if (isInExperimentCohort)
            CelebrateAtHome();
    }

    private void ClearLists()
    {
        foreach (var list in _spawnedSurfacingLists)
        {
            // Saved by key and not by position, so a row finds its offset again even if the next
            // build orders the lists differently.
            _rowsScrolledTo[list.ListData!.key] = list.ScrollRect!.Offset;
            list.Dispose();
        }
        _spawnedSurfacingLists.Clear();
        _genreList.ClearListData();
        _moreToCome.On = false;
    }

    // ---- rows and tabs

    /// <summary>Builds rows and tabs. When called several times in a short time, only the last call runs.</summary>
    public async Task SetGridContent()
    {
        var token = _latest.Begin();
        // Tabs and FirstGame stop working here, but the old rows stay visible until ClearLists, so
        // an update does not blank the page during the fetches.
        _isSetup = false;
        if (_spawnedSurfacingLists.Count > 0)
            await Task.Delay(TimeSpan.FromSeconds(BuildDelay), App.Timers);
        var lists = await _surfacingManager.GetEnabledSurfacingListTypes();
        var categories = await _surfacingManager.GetEnabledCategories();
        var genres = await _surfacingManager.GetEnabledGenres();
        // Checked after the waits and before the first change, so that an overtaken build cannot
        // clear the rows of a newer one.
        if (token.Stale)
            return;

        // Rows that still exist mean a rebuild of an open page, so its present offset is kept.
        // Without rows, _scrolledTo holds what OnShow or OnHide left there.
        if (_spawnedSurfacingLists.Count > 0)
            _scrolledTo = _surfacingScrollRect.Offset;
        ClearLists();
        _loading.On = false;
        // A copy, because entries are removed and inserted below and the fetched list must stay as
        // it is.
        _categoryListDatas = [.. categories];
        // Without favorite games that tab would lead to an empty list, so it is left out.
        if (
            _localUser.favMinigames().Count == 0
            && categories.Find(c => c.listType == MinigameSurfacingListType.Favorites) is { } favorites
        )
        {
            _categoryListDatas.Remove(favorites);
        }
        // New lists may arrive while the player looks at a category: keep its tab selected.
        var tabs = _categoryListDatas.ConvertAll(c => new PillTab.TabData(c!.displayName, c.iconUrlOn, c.iconUrlOff));
        // As home screen the page also needs a tab for the goals.
        if (isInExperimentCohort)
        {
            // With five categories the goals become the third tab (index 2); with only one they go
            // to the end (index 1).
            var place = Math.Min(GoalsTab, tabs.Count);
            tabs.Insert(
                place,
                new(
                    "Goals",
                    "badges/daily-goals",
                    badgeCount: _achievementManager.claimableCnt,
                    callback: () => _displayManager.PushGeneric<AchievementsPanel>()
                )
            );
            // Goes to the same place as in tabs, so that one index means the same tab in both
            // lists. SelectTab skips the null, and the tab's own callback opens the goals.
            _categoryListDatas.Insert(place, null);
        }
        // TabOf gives -1 for a list without a tab, and Max turns that into the first tab, over
        // which such a list is shown.
        _categoryTabController.Setup(tabs, SelectTab, Math.Max(0, _currentListData is { } shown ? TabOf(shown) : 0));
        RefreshNavButtons();

        var isNew = _localUser.basicMinigameStats.allTime.roundCount < RoundsUntilServerLists;
        foreach (var list in lists.Where(list => !isNew || list.listType != MinigameSurfacingListType.Remote))
        {
            AddRow(list);
            // Build one row per frame while the page slides in. A page that was scrolled needs all rows at once.
            if (_scrolledTo != default)
                continue;
            // During this frame a newer build may begin. Going on would then mix the rows of two
            // builds.
            await Frames.Pass();
            if (token.Stale)
                return;
        }
        // The note for new players and the genre row exclude each other: the note needs fewer than
        // three rounds, the genres at least three and a list that is not empty.
        _moreToCome.On = isNew;
        _genreList.Init(genres, OnClick_PickGenre);
        _genreList.Node.Parent!.On = !isNew && genres.Count > 0;
        _creatorList.Init(player => _displayManager.PushGeneric<FullPlayerProfilePanel>().Player = player);
        // The new rows were added behind these fixed nodes, so the fixed ones move to the end
        // again. The assignment runs from right to left: creators first, then genres behind them,
        // and finally the note in the last place.
        _genreList.Node.Parent.Index = _creatorList.Node.Parent!.Index = int.MaxValue;
        _moreToCome.Index = _lists.Children.Count - 1;
        _isSetup = true;
        // Restore the scroll position.
        if (_scrolledTo != default)
            Frames.AfterLayout(() => _surfacingScrollRect.Offset = _scrolledTo);
    }

    private void AddRow(SurfacingListData list)
    {
        MinigameSurfacingList_Simple row;
        if (list.displayType == MinigameSurfacingDisplayType.Banner)
        {
            row = _surfacingListBannerFactory.Create(_lists);
        }
        else
        {
            var tiles = _surfacingListDefaultFactory.Create(_lists);
            // Only rows of tiles get a way to the full list; a banner has none.
            tiles.SetSeeAllCallback(OnClick_SeeAll);
            row = tiles;
        }
        // A list without a saved offset gets (0, 0) and so starts at its first item.
        row.Init(list, MinigameSelected, _rowsScrolledTo.GetValueOrDefault(list.key));
        _spawnedSurfacingLists.Add(row);
    }

    private void SelectTab(int index)
    {
        // Ignores the tabs during a build, when their lists may just be changing, and the goals
        // tab, whose entry is null.
        if (!_isSetup || _categoryListDatas[index] is not { } category)
            return;
        // This key marks the tab that stands for the rows and not for a list of its own.
        if (category.key == "ForYou")
            ShowMainGroup();
        else
            ShowSeeAll(category);
    }

    private void OnClick_SeeAll(MiniGameSurfacingList_Partial list) => SetupSeeAll(list.ListData!);

    /// <summary>Shows all games of a list: on its tab if it has one, otherwise on a separate page.</summary>
    public void SetupSeeAll(SurfacingListData listData)
    {
        // A popup or an advertisement still delays the page.
        if (!ActiveAndEnabled)
        {
            _listWanted = listData;
            return;
        }
        // With a tab on a built page, selecting it is enough, as SelectTab then shows the list.
        // During a build the tab is selected too, but SelectTab returns early, so the list is
        // shown directly. Without a tab (-1) the list opens while the selected tab stays as it is.
        var tab = TabOf(listData);
        if (tab >= 0)
            _categoryTabController.SelectTab(tab);
        // The tabs do not work until the rows are built.
        if (tab < 0 || !_isSetup)
            ShowSeeAll(listData);
    }

    /// <summary>Shows the games for new players.</summary>
    public void ShowFirstGames() =>
        SetupSeeAll(
            new()
            {
                key = "FTUE",
                displayName = "Made By Us",
                listType = MinigameSurfacingListType.Remote,
            }
        );

    /// <summary>Shows the first category of a genre, if there is one.</summary>
    public async void OnClick_PickGenre(MinigameGenre genre)
    {
        var categories = await _surfacingManager.GetEnabledCategories();
        // If the page was hidden during the fetch, SetupSeeAll keeps the category for the next
        // show.
        if (categories.Find(category => category.subType.Contains(genre.tag)) is { } category)
            SetupSeeAll(category);
    }

    /// <summary>
    /// Compares key and subType and not the objects, so a list from an earlier fetch still finds
    /// its tab. Gives -1 if there is none.
    /// </summary>
    private int TabOf(SurfacingListData listData) =>
        _categoryListDatas.FindIndex(category => category?.key == listData.key && category.subType == listData.subType);

    /// <summary>
    /// Used when the list changes on an open page. OnShow calls OpenList itself and so does not
    /// offer the steps a second time.
    /// </summary>
    private void ShowSeeAll(SurfacingListData listData)
    {
        OpenList(listData);
        OfferSteps();
    }

    // If the page is still being built, it opens with this list.
    private void OpenList(SurfacingListData listData)
    {
        // A build that is still running reads this to select the tab of the list.
        _currentListData = listData;
        Open(_groupSeeAll, _isSetup ? GroupNavController.NavDirection.Forward : GroupNavController.NavDirection.None);
        _seeAllWidget.Setup(listData, MinigameSelected, keepLastFilter: _restoringPreviousState);
        // Only the first list after a return keeps its last filter; lists opened later start
        // without it.
        _restoringPreviousState = false;
    }

    private void ShowMainGroup()
    {
        _currentListData = null;
        _signalBus.Fire<GameSelectionSourceSignal>();
        Open(_groupMain, GroupNavController.NavDirection.Backward);
        OfferSteps();
        // The rows stay in place while a category is open, so their items are brought up to date
        // on the way back.
        foreach (var list in _spawnedSurfacingLists)
            list.RefreshItems();
    }

    private void Open(Node group, GroupNavController.NavDirection direction)
    {
        _navController.NavigateToGroup(group, direction);
        RefreshNavButtons();
    }

    // Each list has its own introduction. The first page has already offered the one for the rows.
    private void OfferSteps()
    {
        // Reset first, so that the overlay is chosen anew for the group that is now open.
        currentOverlay = OverlayTypes.none;
        PresentOverlaysAndPopups();
    }

    private void RefreshNavButtons()
    {
        // A page that was pushed always leads back. The root page does so only when a list without
        // its own tab covers the rows, which shows in the first tab still being selected; from
        // other lists the player returns through the tabs.
        var leadsBack = !isRootPanel || (_navController.GetCurrentGroup() == _groupSeeAll && _categoryTabController.SelectedTabIndex == 0);
        _panelBackButton.Node.On = leadsBack && !_mustPick;
        _slidingMenuButton.On = !leadsBack && !_mustPick;
        // When the page leads back, the menu button is hidden and the coins move to the right
        // margin.
        _coins.At(!leadsBack ? 502 : Look.Width - Look.Margin - 138, 24, 138, 44);
        // The back button is above the opponent's picture, or beside the tabs when there is none.
        _panelBackButton.Kind = _opponent != null ? ButtonKind.Light : ButtonKind.Secondary;
        _panelBackButton.Node.At(Look.Margin, _opponent != null ? 24 : TabsTop, 64, 64);
        // Beside the back button the tabs start 76 further right and are narrower by as much, so
        // their right edge stays in place.
        var left = leadsBack && _opponent == null ? BackWidth : 0;
        _categoryTabController.Node.At(left, _opponent != null ? TabsTop + Lower : TabsTop, Look.Width - left, TabsHeight);
    }

    public void OnClick_Back()
    {
        // The same test as in RefreshNavButtons: a list that covers the rows closes first, and
        // only then does Back leave the page.
        if (_navController.GetCurrentGroup() == _groupSeeAll && _categoryTabController.SelectedTabIndex == 0)
            ShowMainGroup();
        else
            _displayManager.Pop();
    }

    // ---- a game was picked

    /// <summary>The opponent for the next game; null when the player only browses.</summary>
    public IPlayer? Opponent => _opponent;

    /// <summary>Selects the opponent for the next game.</summary>
    /// <param name="matcherType">Where the player chose the opponent.</param>
    public async void SetOpponent(IPlayer opponent, PingPongCreateRelationshipPlacement matcherType)
    {
        (_opponent, _pvpMatchFoundLocation) = (opponent, matcherType);
        // Shows at once what is known and again after the refresh. If another opponent was set or
        // the page was hidden meanwhile, _opponent no longer matches and the late reply changes
        // nothing.
        ShowOpponent();
        await opponent.RefreshPlayer(false);
        if (_opponent == opponent)
            ShowOpponent();
    }

    /// <summary>
    /// Brings the page in line with _opponent, also when it is null. OnHide clears the field
    /// without touching the layout, so OnShow has to call this.
    /// </summary>
    private void ShowOpponent()
    {
        // The page's own header shows only if neither the top bar nor the opponent's picture takes
        // its place.
        _headerMain.On = !wantsTopBar && _opponent == null;
        if (_opponentDisplay.On != (_opponent != null))
        {
            _opponentDisplay.On = _opponent != null;
            // Lower puts the tabs 14 below the picture, at 296 + 14 = 310. The lists follow after
            // the tabs' height of 78, at 388.
            var top = _opponent != null ? Body + Lower : Body;
            _rows.At(0, top, Look.Width, BodyHeight);
            _seeAll.At(0, top, Look.Width, BodyHeight);
        }
        _promotionsDisplay.On = _opponent == null;
        RefreshNavButtons();
        // wantsTopBar depends on the opponent, so the bar must be refreshed, but only while this
        // page is the current one.
        if (_displayManager.CurrentPanel == this)
            _displayManager.RefreshTopBar();
        if (_opponent is not { } opponent)
            return;
        _opponentPlayerWidget.Introduce(opponent);
        _opponentLabel.Text = "Your next duel with " + opponent.shortenedName;
        var plate = _opponentLabel.Node.Parent!;
        // Fits the plate to the name, up to 460: a text 300.2 wide gives 301 + 44 = 345, while one
        // of 430 would give 474 and is held at 460.
        plate.At(30, 206, MathF.Min(MathF.Ceiling(_opponentLabel.Measure().X) + 44, 460), 52);
    }

    public void MinigameSelected(MinigameDetails details, SurfacingListData listData)
    {
        // Comes before the signals, so a locked game is not reported as a selection.
        if (_miniGameManager.IsLocked(details.key))
        {
            _displayManager.OfferLeagues(_leagues, _signalBus);
            return;
        }
        _signalBus.Fire(new GameSelectionSourceSignal { PlacementId = "GamePage-" + listData.key });
        if (_opponent != null)
        {
            // SetOpponent stores this place together with the opponent, so it belongs to the duel
            // that starts here.
            _signalBus.Fire(new PingPongUpdateSourceSignal { PlacementId = _pvpMatchFoundLocation });
            _displayManager.OpenPopup<PvpStartGameToastPopup>().SetOpponentAndGame(_opponent, details.key);
            return;
        }
        _displayManager.PushGeneric<GameDetailsPanel>().Setup(details.key, MiniGameContext.Discover);
    }

    [Template]
    private static Node Build()
    {
        var page = new Node("PvpGameSelectorPanel");
        page.Ground();
        page.Add<OpacityGroup>();
        var panel = page.Add<PvpGameSelectorPanel>();

        panel._navController = page.Add<GroupNavController>();
        panel._groupMain = page.Fill("Main");
        var main = panel._rows = panel._groupMain.Put("Rows", 0, Body, Look.Width, BodyHeight);
        main.Add<TapArea>();
        main.Add<Mask>();
        var content = new Node("Content", main);
        content.Box.Pin(0, 1);
        content.Box.Size = new(Look.Width, 100);
        var column = content.Add<Column>();
        (column.Spacing, column.Padding) = (RowGap, new(0, 0, 8, (int)Look.NavHeight + 90));
        content.Add<FitContent>();
        panel._surfacingScrollRect = main.Add<ScrollView>();
        panel._surfacingScrollRect.Content = content;
        var promotions = panel._promotionsDisplay = new Node("Promotions", content);
        promotions.Box.Size = new(Look.Width, 284);
        PromotionsCarousel.On(promotions);
        // The rows go straight into the scrolled column, beside the promotions, genres and
        // creators, which is why SetGridContent has to restore the order after adding them.
        panel._lists = content;
        panel._genreList = MinigameGenreList.On(Row("Genres", 58 + MinigameGenreButton.Height + 10));
        panel._creatorList = CreatorList.On(Row("Creators", 58 + CreatorListItem.Height));
        // A new player's page is short, so tell why.
        var more = panel._moreToCome = new Node("MoreToCome", content);
        more.Box.Size = new(Look.Width, 440);
        more.Put("Words", 75, 60, 600, 380).AddEmpty("critters/fox", "There is more to come", "Play a few rounds and new rows open up.");
        more.On = false;

        panel._groupSeeAll = page.Fill("SeeAll");
        panel._seeAll = panel._groupSeeAll.Put("List", 0, Body, Look.Width, BodyHeight);
        panel._seeAllWidget = MinigameSeeAllWidget.On(panel._seeAll);
        panel._groupSeeAll.On = false;

        // Visible until the first fetch is done. Later builds do not turn it on again.
        panel._loading = panel._groupMain.Put("Loading", 0, 640, Look.Width, 60);
        panel._loading.AddLoading();

        // Tabs, header and picture belong to the page and not to a group, so they stay when the
        // groups change.
        panel._categoryTabController = PillTabController.On(page.Put("Tabs", 0, TabsTop, Look.Width, TabsHeight));
        panel._categoryTabController.Node.Add<Mask>();
        panel._headerMain = page.Put("Header", 0, 0, Look.Width, Look.RoofHeight);
        panel._headerMain.Add<Roof>();
        panel._headerMain.Text("Games", TextStyle.Title, Look.Margin, 14, 400, 64);
        panel._coins = panel._headerMain.Put("Coins", 502, 24, 138, 44);
        CurrencyCounter.On<CurrencyCounter>(panel._coins, Wallet.CurrencyType.Coins, "icons/coin-1");
        panel._slidingMenuButton = SlidingMenuPopup.AddButton(panel._headerMain);
        panel.BuildOpponent(panel._opponentDisplay = page.Put("Opponent", 0, 0, Look.Width, SkyHeight));
        // Place and kind are only initial; RefreshNavButtons sets both, depending on the opponent.
        panel._panelBackButton = page.AddIconButton(MaterialIconKind.ChevronLeft, ButtonKind.Secondary, Look.Margin, TabsTop, 64);
        FTUE_GenreSelected1.On(page, panel._seeAllWidget.GameList);
        FTUE_PongSelectGame.On(page, panel);
        FTUE_Photo.On(page);
        return page;

        Node Row(string name, float height)
        {
            var row = new Node(name, content);
            row.Box.Size = new(Look.Width, height);
            return row;
        }
    }

    private void BuildOpponent(Node sky)
    {
        sky.Add<EveningSky>();
        sky.Put("Glow", 380, -60, 480, 420).Add<Lamp>().Tone = "#FFB36B";
        _opponentPlayerWidget = Avatar.On(sky.Put("Face", 510, 34, 206, 206), "avatars/default-player");
        sky.Text("Pick a game", TextStyle.Hero.At(80), 32, 108, 470, 84).Rim(Look.Violet);
        var plate = sky.Put("Plate", 30, 206, 356, 52);
        plate.AddBox(Styles.Capsule);
        _opponentLabel = plate.Fill("Words").Write("", TextStyle.Strong.At(25), Align.Middle).OneLine();
        // Hidden to match the lists' first position at Body. ShowOpponent compares this state with
        // _opponent and moves the lists only when the two differ.
        sky.On = false;
    }
}
