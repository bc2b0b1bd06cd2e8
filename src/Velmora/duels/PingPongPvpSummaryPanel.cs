using System.Numerics;
using Material.Icons;
using State = Velmora.PingPongRelationship.State;

namespace Velmora;

/// <summary>
/// One duel: both players, the week's games, its rewards and the next step. After each change the screen runs once from the last result
/// to the button that continues.
/// </summary>
[Screen("PVP")]
public sealed class PingPongPvpSummaryPanel : AppPanel
{
    private const int PageSize = 8;
    private const float SheetOpen = 660,
        SheetLow = 1110,
        SheetHead = 100,
        ButtonRoom = Look.Height - Kit.MainTop + Kit.FooterRoom,
        HelperFrom = 960;
    private const float Face = 216,
        HelperWidth = 260,
        HelperHeight = 325;
    private const int LostWeekRows = 4;
    private const float SlideTime = 0.35f,
        ButtonGrows = 0.4f;
    private const double RewardDelay = 0.5,
        ResultSoundDelay = 0.775,
        WaitBeforeBulbs = 0.25,
        ShortestBulbs = 0.75,
        ShortestFirstBulbs = 0.5,
        ShortestPageBulbs = 1,
        Patience = 4;

    private static readonly Rgba Results = "#E37DF5",
        Invitation = Look.Mint,
        Winner = "#FFAD40";

    [Inject]
    private readonly ILocalUser _localUser = null!;

    [Inject]
    private readonly PingPongManager _pingPongManager = null!;

    [Inject]
    private readonly ISoundManager _soundManager = null!;

    [Inject]
    private readonly Config _config = null!;

    private readonly Latest _pass;

    // Claimed rewards, which are credited only once, and claims of this visit, which are not repeated.
    private readonly HashSet<string> _landedGames = [],
        _refusedGames = [];

    private PlayerDisplayWidget _localPlayerWidget = null!,
        _opponentWidget = null!;
    private Label _opponentName = null!,
        _ourWinCountLabel = null!,
        _theirWinCountLabel = null!;
    private SpritePicture _localPlayerCrown = null!,
        _opponentCrown = null!;
    private Awning _awning = null!;
    private DuelWords _gameStateLabel = null!;
    private DuelSocialControls _social = null!;
    private Node _sheet = null!,
        _helper = null!,
        _loadingGroupRecordList = null!;
    private Label _weekTitle = null!;
    private OpacityGroup _footer = null!;
    private RaisedButton _expandOrRetractButton = null!,
        _actionButton = null!;
    private MatchRecordList _matchRecordList = null!;
    private FromServer _lostWeek = null!;

    private DuelRewards _rewards = null!;
    private List<PingPongGame> _games = [];
    private string? _weekId;
    private Action? _nextAction;
    private GameRound? _gameRound;
    private bool _due,
        _initializing,
        _changed,
        _weekHeld,
        _lowered,
        _loadingPage;

    public PingPongPvpSummaryPanel() => _pass = new(this);

    public PingPongRelationship? CurrentPingPongRelationship { get; private set; }
    public PingPongGame? CurrentPingPongGame => CurrentPingPongRelationship?.ActivePingPongGame;
    public bool HasGameRound => _gameRound != null;
    public bool ClaimingReward { get; private set; }

    /// <summary>The screen is still playing its animations.</summary>
    public override bool IsInitializing => _initializing;

    /// <summary>Other duels in which it is the player's turn.</summary>
    public IEnumerable<PingPongRelationship> nextRelationships =>
        _pingPongManager.ActiveRelationships.Where(duel => duel != CurrentPingPongRelationship);

    public override string AnalyticsName => "PingPongPvpSummaryPanel";
    public override bool wantsNavBar => false;
    public override bool wantsTopBar => false;

    protected override void OnCreate()
    {
        base.OnCreate();
        _rewards = new(_signalBus);
        _social.IsBusy = () => IsInitializing || ClaimingReward;
        _actionButton.Clicked += () => _nextAction?.Invoke();
        _expandOrRetractButton.Clicked += () =>
        {
            if (IsInitializing)
                return;
            _lowered = !_lowered;
            MoveSheet();
        };
        _matchRecordList.BottomReached += LoadNextPage;
    }

    // ---- the duel

    /// <summary>Shows a duel, as soon as the screen itself is visible.</summary>
    /// <param name="gameRound">The turn that was just played, if any: its reward is shown first.</param>
    public void SetRelationship(PingPongRelationship relationship, GameRound? gameRound = null)
    {
        _pass.Dispose();
        _rewards.LandRest();
        if (_weekHeld)
            currentOverlay = OverlayTypes.none;
        if (relationship != CurrentPingPongRelationship)
            Clear();
        (CurrentPingPongRelationship, _gameRound, _weekHeld) = (relationship, gameRound, false);
        if (gameRound != null)
            _rewards.Promise(_config.pingPongPlayReward);
        _due = true;
        if (ActiveAndEnabled)
            Begin();
    }

    protected override void OnShow()
    {
        _signalBus
            .Subscribe<PingPongRelationshipUpdateSignal>(signal =>
            {
                if (signal.updatedRelationship == CurrentPingPongRelationship || IsGone)
                    Changed();
                else
                    ShowWaitingDuels();
            })
            .In(UntilHidden);
        _signalBus
            .Subscribe<PingPongRelationshipRemovedSignal>(signal =>
            {
                if (signal.removedRelationship == CurrentPingPongRelationship)
                    Changed();
            })
            .In(UntilHidden);
        _signalBus
            .Subscribe<PlayerProfileUpdateSignal>(signal =>
            {
                if (signal.player == CurrentPingPongRelationship?.Opponent)
                    ShowPresence(signal.player);
            })
            .In(UntilHidden);
        _signalBus.Subscribe<LocalUserLevelUpSignal>(ShowLevel).In(UntilHidden);
        // The opener sets the duel right after this. When the player returns to the screen, it is still set.
        Frames.Next(() =>
        {
            if (ActiveAndEnabled && !_initializing && CurrentPingPongRelationship != null)
                Begin();
        });
        if (_due)
            Begin();
    }

    protected override void OnHide()
    {
        base.OnHide();
        _rewards.LandRest();
        _refusedGames.Clear();
        _gameRound = null;
        _due = false;
        Clear();
    }

    private void Clear()
    {
        (_initializing, _changed, _weekHeld, _lowered, ClaimingReward) = (false, false, false, false, false);
        _games = [];
        _matchRecordList.Clear();
        _gameStateLabel.Clear();
        HideActionButton();
    }

    // Changes that arrive during the animations are shown right after them.
    private void Changed()
    {
        if (_weekHeld)
            return;
        if (_initializing)
            _changed = true;
        else
            Frames.EndOfNext(ShowAgain);
    }

    private void ShowAgain()
    {
        if (!ActiveAndEnabled || _initializing || _weekHeld || CurrentPingPongRelationship == null)
            return;
        _gameRound = null;
        Begin();
    }

    // ---- the sequence

    private async void Begin()
    {
        var duel = CurrentPingPongRelationship!;
        _due = false;
        if (IsGone)
        {
            _displayManager.SetRootPanelGeneric<AsyncGamesPanel>();
            return;
        }
        _ = duel.Opponent?.RefreshPlayer(false);
        var pass = _pass.Begin();
        (_initializing, _changed) = (true, false);
        try
        {
            await Present(duel, pass);
        }
        finally
        {
            if (!pass.Stale)
                _initializing = false;
        }
        if (!pass.Stale && _changed)
            ShowAgain();
    }

    private async Task Present(PingPongRelationship duel, Latest.Token pass)
    {
        _weekId = duel.ActiveWeeklyRecord?.weekId;
        ShowPlayers(duel);
        // After a result the button leads elsewhere.
        if (HasReward(duel))
            HideActionButton();
        await ShowRecords(duel, pass);
        var counted = _matchRecordList.ScoresCountUp ? Pause(MatchRecordList.CountTime) : Task.CompletedTask;
        // Wait until overlays are closed.
        while (!pass.Stale && currentOverlay != OverlayTypes.none)
            await Pause(0.1);
        if (pass.Stale)
            return;

        // Both scores finish counting first.
        await counted;
        if (pass.Stale)
            return;
        if (_gameRound != null)
        {
            await Pause(RewardDelay);
            await _rewards.Give(_config.pingPongPlayReward, RewardOrigin, pass);
            if (pass.Stale)
                return;
        }
        var step = NextStep(duel);
        if (duel.PendingRewardsGame is { } game && HasReward(duel))
        {
            await ShowResult(game, step, pass);
            if (pass.Stale || IsGone)
                return;
            _changed = false;
            _gameRound = null;
            _weekId = duel.ActiveWeeklyRecord?.weekId;
            ShowPlayers(duel);
            await ShowRecords(duel, pass);
            if (pass.Stale)
                return;
            step = NextStep(duel);
        }
        if (step.Way == DuelWay.NewWeek)
            HoldWeek(duel, step);
        await ShowActionButton(step, pass);
    }

    /// <summary>The duel was declined, withdrawn or ended: the screen returns to the list.</summary>
    private bool IsGone => CurrentPingPongRelationship is { } duel && _pingPongManager.GetRelationship(duel.RelationshipId) != duel;

    private static Task Pause(double seconds) => Task.Delay(TimeSpan.FromSeconds(seconds), App.Timers);

    private bool HasReward(PingPongRelationship duel) =>
        duel is { HasGameReward: true, PendingRewardsGame.GameId: var id } && !_landedGames.Contains(id) && !_refusedGames.Contains(id);

    private DuelStep NextStep(PingPongRelationship duel) =>
        DuelStep.Of(
            duel.CurrentState,
            HasReward(duel) ? duel.PendingRewardsGame!.PlayerWonGame : null,
            duel.HasWeeklySummary ? (duel.LocalPlayerWinCount, duel.OpponentWinCount) : null,
            nextRelationships.Count(),
            draw: duel.PendingRewardsGame?.IsDraw == true
        );

    // ---- a result and its reward

    private async Task ShowResult(PingPongGame game, DuelStep step, Latest.Token pass)
    {
        HideActionButton();
        MoveSheet(low: true);
        var reward =
            game.PlayerSurrendered ? new()
            : game.PlayerWonGame ? _config.pingPongGameWinReward
            : _config.pingPongGameLostReward;
        var claim = ClaimReward(game, reward, pass);
        _soundManager.PlayOneShot(game.PlayerWonGame ? "win" : "defeat");
        await _gameStateLabel.Show(step, game.PlayerWonGame, hide: true);
        if (pass.Stale || !await WaitForClaim(claim, pass) || reward.coins == 0)
            return;
        if (_matchRecordList.ListItems is [var row, ..])
            row.ShowReward(reward.coins);
        await Pause(RewardDelay);
        await _rewards.Give(reward, RewardOrigin, pass);
    }

    /// <summary>Claims the reward. It is credited once the server has granted it, even if the player has left the screen.</summary>
    private async Task<bool> ClaimReward(PingPongGame game, RewardConfig reward, Latest.Token pass)
    {
        Log.Info("claiming game reward");
        ClaimingReward = true;
        _refusedGames.Add(game.GameId);
        Error? why = null;
        var claimed = await _pingPongManager.ClaimGameReward(game.GameId, reason => why = reason);
        Log.Info("claim game reward complete");
        if (claimed && _landedGames.Add(game.GameId))
            _rewards.Promise(reward);
        if (!pass.Stale && ClaimingReward)
        {
            ClaimingReward = false;
            if (!claimed)
                _signalBus.TellWhyNot(why, "Reward Claim Failed", safe: Refusals.RewardIsSafe);
        }
        else
        {
            _rewards.LandRest();
        }
        return claimed;
    }

    /// <summary>
    /// Waits for the claim and shows loading bulbs if it takes longer. After some seconds the screen continues without the answer.
    /// </summary>
    private async Task<bool> WaitForClaim(Task<bool> claim, Latest.Token pass)
    {
        await Task.WhenAny(claim, Pause(WaitBeforeBulbs));
        if (claim.IsCompleted || pass.Stale)
            return claim.IsCompleted && claim.Result;
        _loadingGroupRecordList.On = true;
        var shortest = Pause(ShortestBulbs);
        await Task.WhenAny(claim, Pause(Patience));
        await shortest;
        _loadingGroupRecordList.On = false;
        if (claim.IsCompleted)
            return claim.Result;
        ClaimingReward = false;
        return false;
    }

    private Node RewardOrigin => _matchRecordList.ListItems is [var row, ..] ? row.Node : _matchRecordList.Node;

    // ---- a finished week

    /// <summary>Shows the week's result until the player starts the new week.</summary>
    private void HoldWeek(PingPongRelationship duel, DuelStep step)
    {
        var (mine, theirs) = (duel.LocalPlayerWinCount, duel.OpponentWinCount);
        MoveSheet(low: true);
        _awning.Tone = Results;
        (_localPlayerCrown.Node.On, _opponentCrown.Node.On) = (mine >= theirs, theirs >= mine);
        _ourWinCountLabel.Color = mine >= theirs ? Winner : Look.Cream;
        _theirWinCountLabel.Color = theirs >= mine ? Winner : Look.Cream;
        currentOverlay = OverlayTypes.block;
        _weekHeld = true;
        Log.Info("viewing weekly summary");
        _ = _pingPongManager.ViewWeeklyRelationshipSummary(duel.RelationshipId);
        duel.WeekSummaryViewed = true;
        App.Timers.After(ResultSoundDelay, () => _soundManager.PlayOneShot(mine >= theirs ? "weekWon" : "weekLost")).In(UntilHidden);
        _ = _gameStateLabel.Show(step, mine > theirs, hide: false);
    }

    private void StartNewWeek()
    {
        _weekHeld = false;
        currentOverlay = OverlayTypes.none;
        HideActionButton();
        _gameStateLabel.Clear();
        _matchRecordList.Clear();
        _games = [];
        foreach (var count in new[] { _ourWinCountLabel, _theirWinCountLabel })
            count.Node.ScaleTo(1, SlideTime).From(new(0.3f)).Ease(Ease.OutBack);
        ShowAgain();
    }

    // ---- players and games

    private void ShowLevel() => _localPlayerWidget.Node.Get<Avatar>()!.Level = _localUser.iq;

    private void ShowPlayers(PingPongRelationship duel)
    {
        var opponent = duel.Opponent!;
        _localPlayerWidget.RepresentedPlayer = _localUser;
        Stand(_localPlayerWidget, 5);
        ShowLevel();
        _opponentWidget.RepresentedPlayer = opponent;
        Stand(_opponentWidget, 481);
        ShowPresence(opponent);
        _opponentName.Text = opponent.shortenedName;
        _ourWinCountLabel.Text = $"{duel.LocalPlayerWinCount}";
        _theirWinCountLabel.Text = $"{duel.OpponentWinCount}";
        _ourWinCountLabel.Color = _theirWinCountLabel.Color = Look.Cream;
        _localPlayerCrown.Node.On = _opponentCrown.Node.On = false;
        _awning.Tone = duel switch
        {
            { HasWeeklySummary: true } => Results,
            _ when HasReward(duel) => Results,
            { CurrentState: State.Invited } => Invitation,
            { CurrentState: State.PlayerTurn or State.PlayerChoice } => Look.Gold,
            _ => Look.Violet,
        };
        _weekTitle.Text = duel.HasWeeklySummary ? "Last week" : "This week";
        _social.Show(duel);
    }

    private void ShowPresence(IPlayer opponent) => _opponentWidget.Node.Get<Avatar>()!.Introduce(opponent);

    /// <summary>Shows the week's games. While their list loads slowly, the cached ones are shown.</summary>
    private async Task ShowRecords(PingPongRelationship duel, Latest.Token pass)
    {
        _lostWeek.Node.On = false;
        if (_weekId is not { } week)
        {
            FillRecords(duel, []);
            return;
        }
        var known = _pingPongManager.HasInitialDataLoadedForWeek(week, PageSize);
        var list = List();
        if (!known)
        {
            _loadingGroupRecordList.On = _games.Count == 0;
            // Show the bulbs for a minimum time: a short flash looks like an error.
            var shortest = _loadingGroupRecordList.On ? Pause(ShortestFirstBulbs) : Task.CompletedTask;
            await Task.WhenAny(list, Pause(Patience));
            await shortest;
            _loadingGroupRecordList.On = false;
            if (pass.Stale)
                return;
        }
        if (list.IsCompleted)
        {
            FillRecords(duel, list.Result.games);
            if (!list.Result.success && list.Result.games.Count == 0)
                OfferAgain();
            return;
        }
        FillRecords(duel, [.. new[] { duel.ActivePingPongGame, duel.PendingRewardsGame }.OfType<PingPongGame>()]);
        _ = FillLater();

        Task<(bool success, List<PingPongGame> games)> List() =>
            _pingPongManager.ListRelationshipGames(new(duel.RelationshipId, week, PageSize, 0));

        async Task FillLater()
        {
            var (success, games) = await list;
            if (pass.Stale)
                return;
            if (games.Count > 0)
                FillRecords(duel, games);
            else if (!success && _games.Count == 0)
                OfferAgain();
        }

        // An empty list would look as if no game had been played.
        void OfferAgain()
        {
            _matchRecordList.Clear();
            _lostWeek.Node.On = true;
            MoveSheet();
            var known = true;
            _lostWeek.Ask(
                async () =>
                {
                    // The first attempt uses the answer that has already arrived.
                    if (!known)
                        list = List();
                    known = false;
                    var (success, games) = await list;
                    return success ? games : null;
                },
                games =>
                {
                    _lostWeek.Node.On = false;
                    if (!pass.Stale)
                        FillRecords(duel, games);
                },
                pass
            );
        }
    }

    private void FillRecords(PingPongRelationship duel, List<PingPongGame> games)
    {
        _games = games;
        _matchRecordList.PingPongRelationship = duel;
        _matchRecordList.TargetWeek = _weekId;
        _matchRecordList.HasResult = duel.HasWeeklySummary || HasReward(duel);
        _matchRecordList.HasScoreToAnimate = _gameRound != null;
        _matchRecordList.Init(games);
        if (_matchRecordList.ScoresCountUp)
            _soundManager.PlayOneShot("progressScore");
        // A duel that was idle for too long disappears from both lists. Offer a nudge, as nothing else can bring it back.
        _social.ShowNudge(games.FirstOrDefault() ?? (_pingPongManager.ShownRelationships.Contains(duel) ? null : duel.PendingRewardsGame));
        MoveSheet(low: _matchRecordList.HasResult);
    }

    private async void LoadNextPage()
    {
        if (
            _initializing
            || _loadingPage
            || _weekId is not { } week
            || IsGone
            || CurrentPingPongRelationship is not { } duel
            || _pingPongManager.IsAllDataLoadedForWeek(week)
        )
        {
            return;
        }
        _loadingPage = true;
        _matchRecordList.ShowFoot(more: true);
        var shortest = Pause(ShortestPageBulbs);
        var (success, games) = await _pingPongManager.ListRelationshipGames(new(duel.RelationshipId, week, PageSize, _games.Count));
        await shortest;
        _loadingPage = false;
        if (!ActiveAndEnabled || _initializing || week != _weekId)
            return;
        _matchRecordList.ShowFoot(more: !success, failed: !success);
        _games = games;
        var shown = _matchRecordList.Data!;
        _matchRecordList.AddOlder(games.Where(game => !shown.Contains(game)).ToList());
    }

    /// <summary>Makes the sheet as high as its games need, or moves it down to uncover a result.</summary>
    /// <param name="low">Move it down because a result is shown above. Otherwise the panda fills the room.</param>
    private void MoveSheet(bool low = false)
    {
        var rows = _lostWeek.Node.On ? LostWeekRows : _matchRecordList.Data?.Count ?? 0;
        var open = Math.Clamp(Look.Height - SheetHead - ButtonRoom - rows * MatchRecordList.RowStep, SheetOpen, SheetLow);
        _expandOrRetractButton.Node.On = open < SheetLow;
        var top = low || _lowered ? SheetLow : open;
        var helps = !low && top >= HelperFrom;
        if (helps && !_helper.On)
            RiseHelper();
        _helper.On = helps;
        _helper.At(245, top - 318, HelperWidth, HelperHeight);
        low |= _lowered;
        _expandOrRetractButton.Sign!.Kind = low ? MaterialIconKind.ChevronUp : MaterialIconKind.ChevronDown;
        if (low)
            _matchRecordList.ScrollRect!.Position = new(0, 1);
        var goal = _sheet.Box.Place with { Y = -top };
        Tweens.Kill(_sheet);
        _sheet.PlaceTo(goal, SlideTime).Ease(Ease.InOutSine);
    }

    /// <summary>Lets the panda rise from behind the sheet after the result has faded.</summary>
    private void RiseHelper()
    {
        var panda = _helper.Children[0];
        Tweens.Kill(panda);
        var place = new Vector2(HelperWidth / 2, -HelperHeight / 2);
        panda.PlaceTo(place, SlideTime).From(place with { Y = place.Y - HelperHeight }).Delay(SlideTime).Ease(Ease.OutSine);
    }

    // ---- the main button

    private void HideActionButton()
    {
        _nextAction = null;
        Tweens.Kill(_actionButton.Node);
        Tweens.Kill(_footer);
        _actionButton.Node.On = false;
        // Without the button the list of games reaches the lower edge.
        _footer.Alpha = 0;
    }

    /// <summary>Shows the main button. It takes taps only after its animation.</summary>
    private async Task ShowActionButton(DuelStep step, Latest.Token pass)
    {
        _nextAction = null;
        var stays = _actionButton.Node.On && _actionButton.Text == step.Button;
        _actionButton.Text = step.Button;
        _actionButton.Sign!.Node.On = step.Way == DuelWay.PlayTurn;
        _actionButton.Node.On = true;
        _ = _footer.FadeTo(1, ButtonGrows);
        if (!stays)
            await _actionButton.Node.ScaleTo(1, ButtonGrows).From(Vector2.Zero).Ease(Ease.OutBack);
        if (!pass.Stale)
            _nextAction = () => Go(step.Way);
    }

    private void ShowWaitingDuels()
    {
        if (_initializing || _nextAction == null || _weekHeld || CurrentPingPongRelationship is not { } duel)
            return;
        var step = NextStep(duel);
        if (step.Way is not (DuelWay.NextMatch or DuelWay.NewMatch))
            return;
        _actionButton.Text = step.Button;
        _nextAction = () => Go(step.Way);
    }

    private void Go(DuelWay way)
    {
        var duel = CurrentPingPongRelationship!;
        switch (way)
        {
            case DuelWay.PlayTurn:
                SetSource(PingPongCreateRelationshipPlacement.GameSummaryPlayTurn);
                _displayManager.OpenPopup<PvpStartGameToastPopup>().SetRelationship(duel);
                break;
            case DuelWay.ChooseGame:
                _displayManager
                    .PushGeneric<PvpGameSelectorPanel>()
                    .SetOpponent(duel.Opponent!, PingPongCreateRelationshipPlacement.GameSummaryNew);
                break;
            case DuelWay.NextMatch when nextRelationships.FirstOrDefault() is { } next:
                SetRelationship(next);
                break;
            case DuelWay.NextMatch or DuelWay.NewMatch:
                SetSource(PingPongCreateRelationshipPlacement.GameSummaryNew);
                _displayManager.PushGeneric<PvpGameSelectorPanel>();
                break;
            case DuelWay.NewWeek:
                StartNewWeek();
                break;
        }
    }

    private void SetSource(PingPongCreateRelationshipPlacement placement) =>
        _signalBus.Fire(new PingPongUpdateSourceSignal { PlacementId = placement });

    /// <summary>Credits the rewards that have not been animated yet, then leaves.</summary>
    public void OnClick_Back()
    {
        _pass.Dispose();
        if (IsInitializing)
            _signalBus.Fire(new PanelClosedSignal { panel = this });
        _rewards.LandRest();
        _displayManager.Pop();
    }

    public override void PresentOverlaysAndPopups()
    {
        base.PresentOverlaysAndPopups();
        if (currentOverlay == OverlayTypes.none && CurrentPingPongRelationship?.CurrentState is State.OpponentTurn or State.OpponentChoice)
            ShowConditionalPopup<PushNotificationPopup>(popup => popup.Init("Enable Push Notification\nto know it's your turn to play"));
    }

    [Template]
    private static Node Build()
    {
        var page = new Node("PingPongPvpSummaryPanel");
        page.Ground();
        page.Add<OpacityGroup>();
        var panel = page.Add<PingPongPvpSummaryPanel>();
        page.Put("Sky", 0, 0, Look.Width, SheetLow + 120).Add<EveningSky>();
        foreach (var x in new[] { 306f, 438f })
            page.Put("Cord", x, 40, 6, 190).AddBox(Cord);
        panel._awning = Awning.Over(page.Put("Top", 0, 0, Look.Width, 90), AwningSize.Page, Look.Gold);

        var board = page.Put("Board", 274, 222, 202, 170);
        board.AddBox(Board);
        panel._ourWinCountLabel = board.Text("", TextStyle.Board.At(124), 6, 10, 82, 140, Align.Middle).Shrink(50);
        panel._theirWinCountLabel = board.Text("", TextStyle.Board.At(124), 114, 10, 82, 140, Align.Middle).Shrink(50);
        board.Put("Dash", 91, 74, 20, 9).AddBox(Dash);

        (panel._localPlayerWidget, panel._localPlayerCrown, var you) = Side(page.Put("Me", 29, 216, Face, Face));
        (panel._opponentWidget, panel._opponentCrown, panel._opponentName) = Side(page.Put("Opponent", 505, 216, Face, Face));
        you.Text = "You";

        page.AddIconButton(MaterialIconKind.ChevronLeft, ButtonKind.OnBright, Look.Margin, 24).Clicked += panel.OnClick_Back;
        var follow = page.AddIconButton(MaterialIconKind.Star, ButtonKind.OnBright, 653, 24);
        panel._social = DuelSocialControls.On(page.Put("Social", 171, 520, 406, 88), follow);
        panel._gameStateLabel = DuelWords.On(page.Put("Words", 25, 622, 700, 470));

        panel._helper = page.Put("Helper", 0, 0, HelperWidth, HelperHeight);
        panel._helper.Sprite("helpers/red-panda-greeting", 0, 0, HelperWidth, HelperHeight);
        panel._helper.On = false;

        panel.BuildWeek(page);
        panel._footer = page.AddFooter().Add<OpacityGroup>();
        panel._actionButton = page.AddButton("Play", ButtonKind.Primary, 32, Kit.MainTop, 686, 88, MaterialIconKind.Play);
        panel.HideActionButton();
        FTUE_GameCompleted2.On(page, panel, panel._actionButton);
        FTUE_GameCompleted3.On(page, panel);
        FTUE_GameCompleted4.On(page, panel);
        return page;
    }

    private static readonly BoxStyle Cord = new() { Fill = Look.Ink.WithAlpha(0.8f) },
        Dash = new() { Fill = Look.Line, Corner = 4 };
    private static readonly BoxStyle Board = new()
    {
        Fill = Look.Well,
        Corner = 32,
        Border = 5,
        BorderColor = Look.Line,
        Lip = 10,
        LipColor = "#2A3180",
        Shadow = Styles.CardShadow,
    };

    /// <summary>Builds a player's face with crown and name.</summary>
    private static (PlayerDisplayWidget Face, SpritePicture Crown, Label Name) Side(Node side)
    {
        var figure = side.Put("Figure", 0, 0, Face, Face);
        var face = PlayerDisplayWidget.On(figure.Put("Face", 0, 0, Face, Face));
        face.Node.Add<ProfileTap>();
        var plate = side.Put("Name", (Face - 186) / 2, Face + 10, 186, 52);
        plate.AddBox(Styles.Capsule).Hits = false;
        var name = plate.Fill("Text", 10).Write("", TextStyle.Name.At(28), Align.Middle).Shrink(24).OneLine();
        return (face, figure.Sprite("icons/crown", (Face - 120) / 2, -84, 120, 109), name);
    }

    /// <summary>Scales the face and its accessories to the room beside the board.</summary>
    private static void Stand(PlayerDisplayWidget face, float edge)
    {
        const float room = 264,
            above = 220;
        var (left, right, up) = face.Reach;
        var size = MathF.Min(Face, MathF.Min(room / (left + right), above / up));
        var figure = face.Node.Parent!;
        figure.Scale = new(size / Face);
        var side = figure.Parent!;
        side.Box.Place = side.Box.Place with { X = edge + (room + (left - right) * size) / 2 };
    }

    private void BuildWeek(Node page)
    {
        _sheet = new Node("Week", page);
        _sheet.Box.Pin(0, 1);
        _sheet.Box.Size = new(Look.Width, Look.Height - SheetOpen + 40);
        _sheet.Box.Place = new(0, -SheetLow);
        _sheet.AddBox(Styles.Sheet);
        _sheet.Put("Handle", 333, 14, 84, 8).AddBox(Dash);
        _weekTitle = _sheet.Text("This week", TextStyle.Head, 32, 34, 400, 50);
        _expandOrRetractButton = _sheet.AddIconButton(MaterialIconKind.ChevronDown, ButtonKind.Secondary, 654, 28, 64);
        _matchRecordList = MatchRecordList.On(_sheet.Put("Records", 0, SheetHead - 8, Look.Width, Look.Height - SheetOpen - SheetHead + 8));
        _lostWeek = FromServer.On(
            _sheet.Put("Lost", 0, SheetHead, Look.Width, 480),
            "avatars/robot-1003",
            "Nothing played yet",
            "The first game opens the week.",
            rowHeight: MatchRecordWidget.Height
        );
        _lostWeek.LeavesGold = true;
        _lostWeek.Node.On = false;
        _loadingGroupRecordList = _sheet.Put("Loading", 0, SheetHead + 30, Look.Width, 60);
        _loadingGroupRecordList.AddLoading();
        _loadingGroupRecordList.On = false;
    }
}
