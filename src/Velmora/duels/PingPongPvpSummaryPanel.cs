/*
 * Drives the screen of one duel as an asynchronous sequence. SetRelationship stores the duel and,
 * once the screen is active, Begin opens a new pass and runs Present: show the duel, wait for
 * scores and overlays, give the turn's reward, claim a finished game's reward, hold a finished
 * week, arm the main button. Signals go through Changed to ShowAgain, which repeats the sequence.
 * Steps that waited check whether their pass is stale, since another duel may own the shared
 * fields by then. Rewards are promised first, then given with an animation or landed at once.
 */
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
    private const float ButtonGrows = 0.4f;
    /// <summary>
    /// In seconds. RewardDelay precedes both the turn's reward and the game's reward. A claim
    /// answered within 0.25 s shows no bulbs.
    /// </summary>
    private const double RewardDelay = 0.5,
        ResultSoundDelay = 0.775,
        WaitBeforeBulbs = 0.25,
        ShortestBulbs = 0.75;

    [Inject]
    private readonly PingPongManager _pingPongManager = null!;

    [Inject]
    private readonly ISoundManager _soundManager = null!;

    [Inject]
    private readonly Config _config = null!;

    /// <summary>
    /// Begin hands out a token for each run of the sequence. Code that resumes after an await must
    /// check Stale before it touches the screen.
    /// </summary>
    private readonly Latest _pass;

    // Games whose reward was granted, and those whose reward was claimed during this visit. Neither is claimed again.
    private readonly HashSet<string> _landedGames = [],
        _claimedGames = [];

    private DuelPlayers _players = null!;
    private DuelWords _gameStateLabel = null!;
    private DuelSocialControls _social = null!;
    private DuelWeekSheet _week = null!;
    private OpacityGroup _footer = null!;
    private RaisedButton _actionButton = null!;

    private DuelRewards _rewards = null!;
    /// <summary>
    /// What a tap on the main button does. Null means taps are ignored, and ShowWaitingDuels also
    /// reads null as "button not ready".
    /// </summary>
    private Action? _nextAction;
    /// <summary>
    /// The turn whose play reward is still to be shown. Present gives that reward whenever this is
    /// set, so it must be cleared before the sequence repeats.
    /// </summary>
    private GameRound? _gameRound;
    /// <summary>
    /// _due: a duel was set and its sequence has not begun. _changed: an update arrived during the
    /// sequence. _weekHeld: a finished week stays on screen until the player starts the new one.
    /// </summary>
    private bool _due,
        _initializing,
        _changed,
        _weekHeld;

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

    /// <summary>
    /// Needs the controls that Build assigns, so it must run after Build. The callbacks read the
    /// live state at each call.
    /// </summary>
    protected override void OnCreate()
    {
        base.OnCreate();
        _rewards = new(_signalBus);
        _social.IsBusy = () => IsInitializing || ClaimingReward;
        _actionButton.Clicked += () => _nextAction?.Invoke();
        _week.IsBusy = () => IsInitializing;
        _week.HasResult = HasResult;
        _week.Filled += _social.ShowNudge;
    }

    // ---- the duel

    /// <summary>Shows a duel, as soon as the screen itself is visible.</summary>
    /// <param name="gameRound">The turn that was just played, if any: its reward is shown first.</param>
    public void SetRelationship(PingPongRelationship relationship, GameRound? gameRound = null)
    {
        // The order matters. The running sequence is stopped first, then rewards still promised
        // for the previous duel are credited, before the new turn's reward is promised below;
        // otherwise LandRest would credit that one without its animation.
        _pass.Dispose();
        _rewards.LandRest();
        // Must be read before Clear resets _weekHeld, or the blocking overlay set by HoldWeek
        // would stay over the new duel.
        if (_weekHeld)
            currentOverlay = OverlayTypes.none;
        Clear();
        (CurrentPingPongRelationship, _gameRound) = (relationship, gameRound);
        if (gameRound != null)
            _rewards.Promise(_config.pingPongPlayReward);
        // If the screen is not active yet, OnShow finds this flag and begins.
        _due = true;
        if (ActiveAndEnabled)
            Begin();
    }

    protected override void OnShow()
    {
        _signalBus
            .Subscribe<PingPongRelationshipUpdateSignal>(signal =>
            {
                // Any update also leads here if the shown duel is gone, so the screen can leave
                // it. Updates of other duels can only alter the main button.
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
        // The opener sets the duel right after this. When the player returns to the screen, it is still set.
        Frames.Next(() =>
        {
            // _initializing is already true if SetRelationship or the _due check below started the
            // sequence meanwhile, so it does not start twice.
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
        _claimedGames.Clear();
        // The duel itself is kept, so a return to the screen shows it again, but without the
        // reward for the turn.
        _gameRound = null;
        _due = false;
        Clear();
    }

    private void Clear()
    {
        (_initializing, _changed, _weekHeld, ClaimingReward) = (false, false, false, false);
        _week.Clear();
        _gameStateLabel.Clear();
        HideActionButton();
    }

    // Changes that arrive during the animations are shown right after them.
    private void Changed()
    {
        // Nothing is lost here: StartNewWeek ends with ShowAgain, which reads the duel afresh.
        if (_weekHeld)
            return;
        if (_initializing)
            _changed = true;
        else
            Frames.EndOfNext(ShowAgain);
    }

    private void ShowAgain()
    {
        // The state may have changed since this was scheduled. With two updates in one frame, the
        // first call starts the sequence and the second stops here because _initializing is set.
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
            // A stale pass must leave the flag alone, as it may now belong to a newer sequence.
            // The finally block also frees the screen when Present throws.
            if (!pass.Stale)
                _initializing = false;
        }
        if (!pass.Stale && _changed)
            ShowAgain();
    }

    private async Task Present(PingPongRelationship duel, Latest.Token pass)
    {
        // After a result the button leads elsewhere.
        if (HasReward(duel))
            HideActionButton();
        await ShowDuel(duel, pass);
        // Taken after ShowDuel and awaited only below, so the scores go on counting while the loop
        // checks every 0.1 s for a closed overlay.
        var counted = _week.Counted;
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
            await _rewards.Give(_config.pingPongPlayReward, _week.Newest, pass);
            if (pass.Stale)
                return;
        }
        // Must be computed before ShowResult: the claim puts the game into _claimedGames, and from
        // then on HasReward is false and the step no longer carries the game's result.
        var step = NextStep(duel);
        if (duel.PendingRewardsGame is { } game && HasReward(duel))
        {
            await ShowResult(game, step, pass);
            // For a gone duel this returns with _changed untouched. If the removal signal has set
            // it, Begin calls ShowAgain, which then leads back to the list.
            if (pass.Stale || IsGone)
                return;
            // The ShowDuel below already shows what arrived so far, so only later changes need
            // another run.
            _changed = false;
            _gameRound = null;
            await ShowDuel(duel, pass);
            if (pass.Stale)
                return;
            step = NextStep(duel);
        }
        if (step.Way == DuelWay.NewWeek)
            HoldWeek(duel, step);
        await ShowActionButton(step, pass);
    }

    private Task ShowDuel(PingPongRelationship duel, Latest.Token pass)
    {
        _players.Show(duel, HasResult(duel));
        _social.Show(duel);
        return _week.Show(duel, turnPlayed: HasGameRound, pass);
    }

    /// <summary>The duel was declined, withdrawn or ended: the screen returns to the list.</summary>
    private bool IsGone => CurrentPingPongRelationship is { } duel && _pingPongManager.GetRelationship(duel.RelationshipId) != duel;

    private static Task Pause(double seconds) => Task.Delay(TimeSpan.FromSeconds(seconds), App.Timers);

    /// <summary>
    /// False without a pending game, since the pattern then fails. The two sets are needed because
    /// the duel's own flag can still be true after the claim.
    /// </summary>
    private bool HasReward(PingPongRelationship duel) =>
        duel is { HasGameReward: true, PendingRewardsGame.GameId: var id } && !_landedGames.Contains(id) && !_claimedGames.Contains(id);

    private bool HasResult(PingPongRelationship duel) => duel.HasWeeklySummary || HasReward(duel);

    /// <summary>
    /// Passes null for the game result when no reward is open, and null for the wins when no
    /// finished week is unseen. Compute it again after a claim.
    /// </summary>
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
        _week.Lower();
        var reward =
            game.PlayerSurrendered ? new()
            : game.PlayerWonGame ? _config.pingPongGameWinReward
            : _config.pingPongGameLostReward;
        // Started but not awaited, so sound and words play while the server answers. ClaimReward
        // runs up to its first await at once, so the game is already marked as claimed here.
        var claim = ClaimReward(game, reward, pass);
        _soundManager.PlayOneShot(game.PlayerWonGame ? "win" : "defeat");
        await _gameStateLabel.Show(step, game.PlayerWonGame, hide: true);
        // Runs alongside the claim and the reward. If those take longer than Stay, the final await
        // adds no time; if they are quicker, it fills the rest.
        var read = Pause(DuelWords.Stay);
        if (!pass.Stale && await WaitForClaim(claim, pass) && reward.coins != 0)
        {
            _week.Newest.Get<MatchRecordWidget>()?.ShowReward(reward.coins);
            await Pause(RewardDelay);
            await _rewards.Give(reward, _week.Newest, pass);
        }
        // Without a reward the sheet would cover the result at once.
        await read;
    }

    /// <summary>Claims the reward. It is credited once the server has granted it, even if the player has left the screen.</summary>
    private async Task<bool> ClaimReward(PingPongGame game, RewardConfig reward, Latest.Token pass)
    {
        Log.Info("claiming game reward");
        ClaimingReward = true;
        // Stays in the set even if the claim fails, so the sequence does not retry it until OnHide
        // empties the set.
        _claimedGames.Add(game.GameId);
        Error? why = null;
        var claimed = await _pingPongManager.ClaimGameReward(game.GameId, reason => why = reason);
        Log.Info("claim game reward complete");
        // OnHide empties _claimedGames, so a second claim can start while the first is still open.
        // Add returns true only once per game, so the reward is promised once.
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
            // The screen has moved on or stopped waiting, so no animation will follow and the
            // promised reward is credited directly.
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
        await _week.WaitFor(claim, ShortestBulbs, pass);
        // Signals ClaimReward that nobody waits any more: a late success then lands its reward at
        // once, and a late refusal shows no message.
        if (!claim.IsCompleted && !pass.Stale)
            ClaimingReward = false;
        return claim.IsCompleted && claim.Result;
    }

    // ---- a finished week

    /// <summary>Shows the week's result until the player starts the new week.</summary>
    private void HoldWeek(PingPongRelationship duel, DuelStep step)
    {
        // Read before WeekSummaryViewed is set below. After that the finished week is no longer
        // the active record, so a 3:1 result would turn into the wins of the current week.
        var (mine, theirs) = (duel.LocalPlayerWinCount, duel.OpponentWinCount);
        _week.Lower();
        _players.Crown(mine, theirs);
        currentOverlay = OverlayTypes.block;
        _weekHeld = true;
        Log.Info("viewing weekly summary");
        _ = _pingPongManager.ViewWeeklyRelationshipSummary(duel.RelationshipId);
        duel.WeekSummaryViewed = true;
        // A tie counts as won for the sound only: 2:2 plays "weekWon", while the words below get
        // false.
        App.Timers.After(ResultSoundDelay, () => _soundManager.PlayOneShot(mine >= theirs ? "weekWon" : "weekLost")).In(UntilHidden);
        _ = _gameStateLabel.Show(step, mine > theirs, hide: false);
    }

    private void StartNewWeek()
    {
        _weekHeld = false;
        currentOverlay = OverlayTypes.none;
        HideActionButton();
        _gameStateLabel.Clear();
        _week.Clear();
        _players.PopWins();
        ShowAgain();
    }

    // ---- the main button

    private void HideActionButton()
    {
        _nextAction = null;
        // Running tweens are stopped before the values are set, or the fade could raise the
        // footer's alpha again.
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
        // Must be compared before text and visibility are overwritten. A visible button with the
        // same text stays as it is instead of growing from zero again.
        var stays = _actionButton.Node.On && _actionButton.Text == step.Button;
        _actionButton.Text = step.Button;
        _actionButton.Sign!.Node.On = step.Way == DuelWay.PlayTurn;
        _actionButton.Node.On = true;
        _ = _footer.FadeTo(1, ButtonGrows);
        if (!stays)
            await _actionButton.Node.ScaleTo(1, ButtonGrows).From(Vector2.Zero).Ease(Ease.OutBack);
        // A stale pass must not arm the button, or a tap would follow the step of an earlier run.
        if (!pass.Stale)
            _nextAction = () => Go(step.Way);
    }

    private void ShowWaitingDuels()
    {
        // During the sequence nothing is needed, because NextStep counts the waiting duels when it
        // runs.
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
            // The list is read again at the tap. If it has become empty since the button was
            // shown, the guard fails and the next case opens the game selector.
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
        // The "or" belongs to the pattern, so the overlay check applies to both states. Without a
        // duel the state is null and matches neither.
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
        page.Put("Sky", 0, 0, Look.Width, DuelWeekSheet.Low + 120).Add<EveningSky>();
        panel._players = DuelPlayers.On(page);
        page.AddIconButton(MaterialIconKind.ChevronLeft, ButtonKind.OnBright, Look.Margin, 24).Clicked += panel.OnClick_Back;
        var follow = page.AddIconButton(MaterialIconKind.Star, ButtonKind.OnBright, 653, 24);
        panel._social = DuelSocialControls.On(page.Put("Social", 171, 520, 406, 88), follow);
        panel._gameStateLabel = DuelWords.On(page.Put("Words", 25, 622, 700, 470));

        panel._week = DuelWeekSheet.On(page);
        panel._footer = page.AddFooter().Add<OpacityGroup>();
        panel._actionButton = page.AddButton("Play", ButtonKind.Primary, 32, Kit.MainTop, 686, 88, MaterialIconKind.Play);
        // Needs both _footer and _actionButton, so it comes after them. Starting hidden makes the
        // first ShowActionButton play its growing animation.
        panel.HideActionButton();
        FTUE_GameCompleted2.On(page, panel, panel._actionButton);
        FTUE_GameCompleted3.On(page, panel);
        FTUE_GameCompleted4.On(page, panel);
        return page;
    }
}
