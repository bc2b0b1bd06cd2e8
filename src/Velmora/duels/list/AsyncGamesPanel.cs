/*
 * Builds the home screen from two pages that share one panel: a grid of duels below a carousel,
 * and a list of all duels in rows. Changes of page go through Navigate, which switches the group,
 * updates the top bar and calls InitRelationshipList. That fills the list of the open page once
 * the duels are loaded, and the list's Refreshed event then updates the count, the empty state and
 * the foot of the page. While the screen is shown, signals and tournament updates can offer
 * popups, and these subscriptions end when it hides. Muting or declining a duel removes its row
 * first and asks the server afterwards.
 */
using Material.Icons;
using R3;

namespace Velmora;

/// <summary>The home screen: today's activities and the player's duels. A second page lists all duels in rows.</summary>
[Screen("Main", Ahead = true)]
public sealed class AsyncGamesPanel : AppPanel
{
    private const string SwipeToMuteTipKey = "SWIPE_TO_MUTE_TIP";
    /// <summary>
    /// The buttons beside the heading end at 446 + 56 = 502, which leaves 26 before the first duel
    /// at 528. ListTop is also the upper padding of the grid, so the header fits in that room.
    /// </summary>
    private const float CarouselTop = 128,
        HeadTop = 446,
        ListTop = 528,
        RowsTop = 130;

    [Inject]
    private readonly PingPongManager _pingPongManager = null!;

    [Inject]
    private readonly ExperimentManager _experimentManager = null!;

    [Inject]
    private readonly AchievementManager _achievementManager = null!;

    [Inject]
    private readonly TournamentManager _tournamentManager = null!;

    private ActivityCarouselWidget _activityCarouselWidget = null!;
    private AnimatedFlairController _animatedFlairController = null!;
    private GroupNavController _groupNavController = null!;
    private Node _groupMain = null!,
        _groupSeeAll = null!;
    private PingPongRelationshipList _pingPongRelationshipList = null!,
        _pingPongRelationshipListSeeAll = null!;
    private GenericTipMessageBanner _seeAllMessageBanner = null!;
    /// <summary>
    /// Each page has its own, and InitRelationshipList pairs it with the list of the same page.
    /// </summary>
    private FromServer _answer = null!,
        _answerSeeAll = null!;
    private RaisedButton _goalsButton = null!;
    private LeaguesButton _leaguesButton = null!;
    private Label _waitingCount = null!;
    /// <summary>
    /// The page that was open when the screen was last hidden, or null before the first time.
    /// </summary>
    private Node? _currentGroup;
    /// <summary>
    /// The number of unclaimed rewards at the last look. OfferPrizes compares with it to notice new
    /// ones.
    /// </summary>
    private int _prizes;

    public override string AnalyticsName => "AsyncGamesPanel";
    public override NavToggleButton.ToggleState toggleState => NavToggleButton.ToggleState.HOME;
    /// <summary>
    /// The answer changes with the open page, so Navigate has to refresh the top bar after each
    /// switch.
    /// </summary>
    public override bool wantsTopBar => _groupNavController.GetCurrentGroup() != _groupSeeAll;

    protected override void OnCreate()
    {
        base.OnCreate();
        _activityCarouselWidget.NotifyOnCardCentered(card =>
        {
            if (card.AnimatedFlair is { } flair)
                _animatedFlairController.ForcePlayFlair(flair);
        });
        _goalsButton.Node.On = !_experimentManager.gamesAreHome;
        _pingPongRelationshipList.Refreshed += ShowWaitingCount;
    }

    protected override void OnShow()
    {
        _signalBus.Fire<GameSelectionSourceSignal>();
        _signalBus.Subscribe<AchievementUpdateSignal>(ShowGoals).In(UntilHidden);
        _signalBus.Subscribe<RewardedVideoAvailableSignal>(() => Celebrate(OfferDailyReward)).In(UntilHidden);
        if (!_experimentManager.gamesAreHome)
            _signalBus.Subscribe<LeagueWeekComplete>(CelebrateLater<LeaguesCompletePopup>).In(UntilHidden);
        // Taken before the handler is attached, so rewards that are already waiting do not count
        // as new.
        _prizes = _tournamentManager.unclaimedRewardCount;
        _tournamentManager.OnLocalPlayerTournamentsUpdated += OfferPrizes;
        // OnLocalPlayerTournamentsUpdated is a plain event, so its removal is wrapped for
        // UntilHidden. Otherwise each OnShow would add one more handler.
        UntilHidden.Add(Disposable.Create(() => _tournamentManager.OnLocalPlayerTournamentsUpdated -= OfferPrizes));
        ShowGoals();
        // The list of all duels is restored only when the player comes back to it. In other cases,
        // and at the first show, the main page opens.
        if (_currentGroup == _groupSeeAll && isOpenedFromBack)
            NavigateToSeeAllGroup(GroupNavController.NavDirection.None);
        else
            NavigateToMainGroup(GroupNavController.NavDirection.None);
    }

    protected override void OnHide()
    {
        base.OnHide();
        // Kept for the next OnShow, which uses it to return to the same page.
        _currentGroup = _groupNavController.GetCurrentGroup();
        Node.Position = default;
    }

    public override void PresentOverlaysAndPopups()
    {
        // While another overlay is present, neither the base class nor this screen presents
        // anything.
        if (currentOverlay != OverlayTypes.none)
            return;
        base.PresentOverlaysAndPopups();
        if (!_experimentManager.gamesAreHome)
            CelebrateAtHome();
    }

    // The daily reward offers a video, so its popup may have waited for one to load.
    private void OfferDailyReward()
    {
        // The signal can come at any moment while the screen is open, so the offer is dropped if a
        // popup is open or the player is being guided.
        if (!_experimentManager.gamesAreHome && _displayManager.CurrentPopup == null && !IsGuided)
            ShowConditionalPopup<DailyRewardsPopup>();
    }

    // A tournament may end while this screen is open.
    private void OfferPrizes(IReadOnlyList<ITournament> rooms)
    {
        // Only a growing count leads to an offer. If it goes from 2 to 1 after a claim, the stored
        // value follows, so a later rise to 2 counts as new again.
        var isNew = _tournamentManager.unclaimedRewardCount > _prizes;
        _prizes = _tournamentManager.unclaimedRewardCount;
        if (isNew && !_experimentManager.gamesAreHome)
            CelebrateLater<TournamentCollectRewardsPopup>();
    }

    // ---- the two pages

    public void NavigateToSeeAllGroup(GroupNavController.NavDirection direction)
    {
        Navigate(_groupSeeAll, direction);
        // The key alone marks the tip as shown, whatever its value. It is stored before the
        // message appears, so the tip comes once for each store.
        if (VelmoraPrefs.Store.Has(SwipeToMuteTipKey))
            return;
        VelmoraPrefs.Store.Set(SwipeToMuteTipKey, 1);
        _seeAllMessageBanner.ShowMessage("Swipe left to Mute a match");
    }

    public void NavigateToMainGroup(GroupNavController.NavDirection direction) => Navigate(_groupMain, direction);

    private void Navigate(Node group, GroupNavController.NavDirection direction)
    {
        // This has to come first, because wantsTopBar and InitRelationshipList both ask the
        // controller for the current group.
        _groupNavController.NavigateToGroup(group, direction);
        // The top bar is left alone while another panel is the current one.
        if (_displayManager.CurrentPanel == this)
            _displayManager.RefreshTopBar();
        InitRelationshipList();
    }

    public void OnClick_SeeAll() => NavigateToSeeAllGroup(GroupNavController.NavDirection.Forward);

    public void OnClick_Back() => NavigateToMainGroup(GroupNavController.NavDirection.Backward);

    /// <summary>Fills the list of the open page as soon as the duels are loaded.</summary>
    public void InitRelationshipList()
    {
        var main = _groupNavController.GetCurrentGroup() == _groupMain;
        // The list and its answer are picked together before the wait. A change of page during
        // loading therefore cannot mix the two pages.
        var (list, answer) = main ? (_pingPongRelationshipList, _answer) : (_pingPongRelationshipListSeeAll, _answerSeeAll);
        answer.Expect(() => Fill(list, answer));
    }

    /// <summary>
    /// Waits for the duels and then starts the list or reports the answer as lost. Callers do not
    /// wait for it.
    /// </summary>
    private async void Fill(PingPongRelationshipList list, FromServer answer)
    {
        var here = await _pingPongManager.HasDuels();
        // The player may have left the page during the wait. Nothing is lost by stopping here,
        // because opening a page runs InitRelationshipList again.
        if (!list.Node.OnInTree)
            return;
        if (here)
            list.Init();
        else
            answer.Lost();
    }

    private void ShowGoals()
    {
        // Counts only daily goals. A goal without a config does not match the pattern and is left
        // out too.
        var today = _achievementManager
            .playerProgress.Where(goal => _achievementManager.getAchievementConfig(goal.key) is { details.isDailyAchievement: true })
            .ToList();
        // With three daily goals, one of them completed, the text is "Goals 1/3". Without daily
        // goals it is just "Goals" and not "Goals 0/0".
        _goalsButton.Text = today.Count > 0 ? $"Goals {today.Count(goal => goal.isCompleted)}/{today.Count}" : "Goals";
    }

    private void ShowWaitingCount(int count) => _waitingCount.Count(count, Align.Start);

    // ---- actions of the rows

    public void MutePlayer(PingPongRelationship relationship)
    {
        // Keeps a repeated swipe from asking a second time while a confirmation is open.
        if (_displayManager.CurrentPopup is GenericConfirmationPopup)
            return;
        // The row stays in the list until the player confirms. Cancelling has no callback and
        // changes nothing.
        _signalBus.Fire(
            new ConfirmationPopupSignal(
                "Mute This Match?",
                "If you change your mind, you can unmute this player from the Manage Opponents option in the side menu.",
                "Mute",
                "Cancel",
                () => Remove(relationship, _pingPongManager.MuteRelationship),
                null,
                popup => popup.SetDismissable()
            )
        );
    }

    public void OnRelationshipDeclined(PingPongRelationship relationship)
    {
        var name = relationship.Opponent?.name;
        Remove(relationship, _pingPongManager.DeclineRelationship);
        // Remove hands back control at its first wait, so this message does not wait for the
        // server's answer. A refusal shows its own message when it arrives.
        _seeAllMessageBanner.ShowMessage("Declined invite from " + name);
    }

    // Removes the row at once and restores it when the server refuses.
    private async void Remove(PingPongRelationship relationship, Func<string, Action<Error>?, Task<bool>> request)
    {
        _pingPongRelationshipListSeeAll.RemoveItem(relationship);
        // The request returns only success or failure and gives the reason through the callback.
        // If it gives none, this stays null and WhyNot gets the text about the connection to fall
        // back on.
        Error? why = null;
        if (await request(relationship.RelationshipId, reason => why = reason))
            return;
        _seeAllMessageBanner.ShowMessage(Refusals.WhyNot(why, "Connection error. Please try again later."));
        // Fetches the removed row back. A list that is not active is skipped, because
        // InitRelationshipList fills it when its page opens again.
        if (_pingPongRelationshipListSeeAll.ActiveAndEnabled)
            _pingPongRelationshipListSeeAll.RefreshList();
    }

    private void OpenWeekReward() => _displayManager.OpenPopup<PingPongWeeklyRewardPopup>();

    private void NewDuel() => _displayManager.PushGeneric<SelectOpponentPanel>();

    private void OpenGames() => _displayManager.SetRootPanelGeneric<PvpGameSelectorPanel>();

    // ---- template

    [Template]
    private static Node Build()
    {
        var page = new Node("AsyncGamesPanel");
        page.Ground();
        page.Add<OpacityGroup>();
        var panel = page.Add<AsyncGamesPanel>();
        panel._groupNavController = page.Add<GroupNavController>();
        panel._animatedFlairController = page.Add<AnimatedFlairController>();
        panel.BuildMain(panel._groupMain = page.Fill("Main"));
        panel.BuildSeeAll(panel._groupSeeAll = page.Fill("SeeAll"));
        // Both pages start hidden, and OnShow navigates to one of them.
        panel._groupMain.On = panel._groupSeeAll.On = false;
        // The guides need the list, the leagues button and the carousel card, so they are attached
        // after BuildMain has created these.
        FTUE_AcceptInvite.On(page, panel._pingPongRelationshipList);
        FTUE_Leagues.On(page, panel._leaguesButton.Node);
        FTUE_Tournaments.On(page, panel._activityCarouselWidget.Node.FindChild<TournamentCarouselCard>(true)!);
        FTUE_Photo.On(page);
        return page;
    }

    /// <summary>
    /// Builds the header, the grid of duels and the foot inside one scrolling content. The handler
    /// of Refreshed at the end decides which of the extra cards are visible.
    /// </summary>
    private void BuildMain(Node group)
    {
        var window = group.Put("Duels", 0, 0, Look.Width, Look.Height);
        var grid = window.AddScrolling<InfiniteGridLayoutGroup>();
        (grid.constraint, grid.constraintCount) = (InfiniteGridLayoutGroup.Constraint.FixedColumnCount, 2);
        // The duels stand in two columns with 16 between them. The upper padding leaves room for
        // the header, and the lower one lets the last cards scroll clear of the navigation bar.
        grid.cellSize = new(PingPongRelationshipListItem.Width, PingPongRelationshipListItem.Height);
        (grid.spacing, grid.padding) = (new(16, 16), new((int)Look.Margin, (int)Look.Margin, (int)ListTop, (int)Look.NavHeight + 60));
        var list = _pingPongRelationshipList = window.Add<PingPongRelationshipList>();
        list.VerticalVisibilityBuffer = 40;

        // The header of the page scrolls with the list.
        var content = grid.Node;
        // Put in before the rest of the header, so that it lies behind it.
        PutDusk(content);
        _activityCarouselWidget = ActivityCarouselWidget.On(
            content.Put("Today", 0, CarouselTop, Look.Width, ActivityCarouselCard.Height),
            DailyRewardCarouselCard.On,
            SuggestedMatchCarouselCard.On,
            GameLabCarouselCard.On,
            FavoriteGameCarouselCard.On,
            RandomMatchCarouselCard.On,
            InviteCarouselCard.On,
            TournamentCarouselCard.On
        );
        var title = content.Text("Your duels", TextStyle.Head.At(44), Look.Margin, HeadTop, 240, 54).OneLine();
        // The badge follows the measured width of the title. A width of 200.3 is rounded up to
        // 201, which puts the badge 213 to the right of the margin.
        _waitingCount = content.AddBadge("0", Look.Margin + MathF.Ceiling(title.Measure().X) + 12, HeadTop + 10);
        _waitingCount.Count(0);
        var goals = content.AddButton("Goals", ButtonKind.Secondary, 424, HeadTop, 178, 56);
        // Index 0 moves the icon in front of the label.
        goals.Label!.Node.Parent!.Sign(MaterialIconKind.Bullseye, Look.Mint, 0, 0, 32).Node.Index = 0;
        AchievementsButton.On(goals.Node, 156, -12);
        goals.Clicked += () => _displayManager.PushGeneric<AchievementsPanel>();
        _goalsButton = goals;
        // Ends at 336 + 72 = 408, which leaves 16 before the goals button at 424.
        var leagues = content.Put("Leagues", 336, HeadTop, 72, 56).AddButton("", ButtonKind.Secondary);
        _leaguesButton = LeaguesButton.On(leagues.Node, leagues.Face.Put("Lamp", 12, 1, 48, 48));
        content.AddLink("See all", Look.Width - Look.Margin, HeadTop - 4).Clicked += OnClick_SeeAll;

        _answer = FromServer.On(
            content.Put("State", 0, ListTop, Look.Width, 620),
            "avatars/robot-1003",
            "Nobody to beat yet",
            "Pick a game and challenge somebody.",
            "To the games",
            OpenGames,
            // Same distance as between the duels' cards.
            PingPongRelationshipListItem.Height + 10,
            columns: 2
        );
        // These cards sit in the same scrolling content as the duels and are handed to the list
        // through its fields.
        list._randomMatchRelationshipCard = RandomMatchRelationshipCard.On(content);
        list._endOfWeekCard = EndOfWeekCard.On(content, OpenWeekReward);
        list._freeSlot = StartMatchSlotWidget.On(content);
        var free = list._freeRow = StartMatchSlotWidget.Low(content);
        // The position and the height of 300 are provisional, since PlaceFoot sets both.
        var today = TodaysGoals.On(content.Put("Goals", Look.Margin, ListTop, Look.Content, 300));
        today.Node.On = false;
        // The height of the goals can change on its own, without a refresh of the list, and the
        // foot has to be laid out again then.
        today.Changed += () => PlaceFoot(grid, free.Node, today);
        var suggestion = SmartMatchCard.On(content.Put("Suggested", Look.Margin, ListTop, Look.Content, 840)).Node;
        suggestion.On = false;
        list.Refreshed += _ =>
        {
            // Reports success even without duels, because the suggestion then fills the page. The
            // handler in BuildSeeAll passes whether there are duels. Below, Data has to be an
            // empty list for the suggestion to show: null does not count, and neither does an
            // empty list while the end-of-week card is visible.
            _answer.Arrived(true);
            // A player without duels gets a suggestion in place of an empty list.
            suggestion.On = list.Data is { Count: 0 } && !list._endOfWeekCard.Node.On;
            // The suggestion takes the place of the card for a random match, so both are not
            // offered together.
            if (suggestion.On)
                list._randomMatchRelationshipCard.Node.On = false;
            // Set before PlaceFoot, which reads this flag to decide how much room the goals need.
            today.Node.On = !suggestion.On && !_experimentManager.gamesAreHome;
            PlaceFoot(grid, free.Node, today);
        };
    }

    /// <summary>Places the goals below the duels: with few duels they are visible at once.</summary>
    private static void PlaceFoot(InfiniteGridLayoutGroup grid, Node free, TodaysGoals goals)
    {
        const float gap = 24;
        // Each visible part takes its height plus one gap, and a hidden one takes nothing. With
        // the free slot hidden and goals 200 high, FootRoom is 0 + 200 + 24 = 224.
        var forFree = free.On ? StartMatchSlotWidget.LowHeight + gap : 0;
        var height = goals.Node.On ? goals.Height : 0;
        grid.FootRoom = (int)(forFree + (height > 0 ? height + gap : 0));
        // The layout has to be worked out with the new FootRoom before preferredHeight is read, or
        // the foot would land at the old place.
        grid.ForceLayoutCalculations();
        // Goes back from the lower end of the content to the end of the duels and adds one gap.
        // With a FootRoom of 224 the foot starts 200 above the lower padding.
        var top = grid.preferredHeight - grid.padding.Bottom - grid.FootRoom + gap;
        free.At(Look.Margin, top, Look.Content, StartMatchSlotWidget.LowHeight);
        // Without the free slot forFree is 0, so the goals move up into its place.
        goals.Node.At(Look.Margin, top + forFree, Look.Content, height);
    }

    private static void PutDusk(Node content)
    {
        // The picture starts 600 above the content and reaches 640 into it, so there is still
        // colour when the list is pulled down past its start.
        const float above = 600;
        var dusk = content.Put("Dusk", 0, -above, Look.Width, above + 640);
        dusk.AddBox(
            new BoxStyle { Gradient = new([new("#2B2C86", 0), new("#2B2C86", 0.5f), new("#7A4AA6", 0.82f), new("#1A1F57", 1)]) }
        ).Hits = false;
        // Positions here count from the top of the picture. Adding above turns them into distances
        // from the top of the content, so the glow starts 300 below it. The stars do the same.
        dusk.Put("Glow", 75, above + 300, 600, 300).Add<Lamp>().Tone = "#FFB36B";
        foreach (
            var (x, y, side) in new[]
            {
                (41f, 168f, 5f),
                (103f, 150f, 4f),
                (645f, 147f, 4f),
                (701f, 165f, 5f),
                (20f, 206f, 4f),
                (734f, 210f, 4f),
            }
        )
        {
            // A corner of half the side makes each star a round dot.
            dusk.Put("Star", x, above + y, side, side).AddBox(new BoxStyle { Fill = Look.Cream, Corner = side / 2 }).Hits = false;
        }
    }

    /// <summary>
    /// Builds the page that lists the duels in rows. It has its own list, empty state and message
    /// banner, and its heading and buttons stay in place because they are outside the scrolling
    /// window.
    /// </summary>
    private void BuildSeeAll(Node group)
    {
        group.AddPageHead("All duels", "Those that wait for you come first").Clicked += OnClick_Back;
        group.AddIconButton(MaterialIconKind.PlusThick, ButtonKind.Positive, 653, 24).Clicked += NewDuel;
        var window = group.Put("Duels", 0, RowsTop, Look.Width, Look.Height - RowsTop);
        window.AddScrollingColumn(12, new((int)Look.Margin, (int)Look.Margin, 8, (int)Look.NavHeight + 50));
        var list = _pingPongRelationshipListSeeAll = window.Add<PingPongRelationshipList>();
        // Makes the shared list class produce rows for this page. The main page leaves the style
        // at its default.
        list._itemStyle = PingPongRelationshipList.Style.Row;
        ListClosing.On(
            window,
            "helpers/red-panda-greeting",
            "Who is next?",
            "There is always room for one more duel.",
            "New duel",
            NewDuel
        );
        _answerSeeAll = FromServer.On(
            group.Put("State", 0, RowsTop + 8, Look.Width, 900),
            "avatars/robot-1003",
            "Nobody to beat yet",
            "Pick a game and challenge somebody.",
            "To the games",
            OpenGames,
            PingPongRelationshipRowItem.Height
        );
        // Null and an empty list both report false here, since this page has no suggestion to show
        // instead of the duels.
        list.Refreshed += _ => _answerSeeAll.Arrived(list.Data is { Count: > 0 });
        // The banner ends 50 above the navigation bar: it starts 130 above it and is 80 high.
        // MutePlayer and OnRelationshipDeclined also report here through Remove.
        _seeAllMessageBanner = GenericTipMessageBanner.On(
            group.Put("Tip", Look.Margin, Look.Height - Look.NavHeight - 130, Look.Content, 80)
        );
    }
}
