namespace Velmora;

/// <summary>
/// Base class of the play modes. It shows a round as a screen of the app and sends signals about it. It also offers the options:
/// play again, give up and read the rules.
/// </summary>
public abstract class AppGameController : BaseGameController, IAppPanel
{
    private const float ReplayAppears = 1,
        PatienceSeconds = 1;

    [Inject]
    protected readonly DisplayManager _displayManager = null!;

    [Inject]
    protected readonly IXPManager _xpManager = null!;

    [Inject]
    protected readonly Config _config = null!;

    [Inject]
    protected readonly MiniGameManager _catalogue = null!;

    [Inject]
    protected readonly ILocalUser _localUser = null!;

    [Inject]
    private readonly ClientAnalytics _analytics = null!;

    /// <summary>Values that are sent with each replay. The play modes fill them.</summary>
    protected readonly Dictionary<string, object?> _replayParams = [];

    private AlertPopup? _waiting;
    private List<IConditionalOverlay>? _conditionalOverlays;
    private TutorialSwipePopup? _rules;
    private bool _roundComplete;
    private int _surrenderPrice;
    private UnfinishedPlay? _unfinished;

    protected AppGameControllerView AppView { get; private set; } = null!;

    /// <summary>The player was offered a replay, or the end of the round has waited for a purchase.</summary>
    protected bool _offeredReplay { get; set; }

    /// <summary>The screen on which the player chose the game.</summary>
    public string? _placementId { get; set; }

    public void SetPlacement(string? placementName) => _placementId = placementName;

    // ---- properties for play modes to override

    /// <summary>Price in coins for giving up now. If below 0, the player cannot give up.</summary>
    protected virtual int SurrenderCost => -1;

    protected virtual bool AllowReplay => false;
    protected virtual bool AllowReport => false;

    /// <summary>The queue that holds the score until the result is shown. Null if the score does not count.</summary>
    private protected virtual RetryQueue? KeptScores => null;

    protected virtual void Report() { }

    protected const string ReportLost = "Your report may not have arrived.\nPlease try again later.";

    // ---- the screen

    public virtual string AnalyticsName => "AppGameController";
    public NavToggleButton.ToggleState toggleState => NavToggleButton.ToggleState.NONE;
    public bool wantsNavBar => false;
    public bool wantsTopBar => false;
    public Node gameObject => Node;
    public bool isOpenedFromBack { get; set; }
    public OverlayTypes currentOverlay { get; set; }

    /// <summary>The round continues while other screens cover it.</summary>
    public bool GoesOnBelow => MgController != null && !RoundHasEnded;

    protected bool IsCovered => _displayManager.IsOpen(this) && _displayManager.CurrentPanel != this;

    public Tween FadeIn(float duration) => View.Chrome.FadeIn(duration);

    public Tween FadeOut(float duration) => View.Chrome.Fade(0, duration);

    public virtual void PresentOverlaysAndPopups()
    {
        _conditionalOverlays ??= [.. Node.FindChildren<IConditionalOverlay>(inactiveToo: true).OrderBy(overlay => overlay.overlayType)];
        foreach (var overlay in _conditionalOverlays)
            currentOverlay = overlay.Display(overlay.shouldShow);
        ResumeHeldEnd();
        if (isOpenedFromBack)
            ResumeBeginning();
        isOpenedFromBack = false;
    }

    public virtual void OnClose()
    {
        (_displayManager.CurrentPanel as BasePanel)?.Rest();
        foreach (var overlay in _conditionalOverlays ?? [])
            overlay.Display(false);
    }

    protected override void OnCreate()
    {
        AppView = Node.Get<AppGameControllerView>()!;
        base.OnCreate();
        View.BackButton.Node.On = false;
        AppView.optionsButton.Node.On = SurrenderCost >= 0;
        foreach (var button in AppView.replayButtons)
            button.Node.On = false;
        AppView.reportButton.Node.On = false;
        AppView.surrenderButton.Clicked += OnClick_Surrender;
        AppView.optionsButton.Clicked += OnClick_Options;
        AppView.reportButton.Clicked += () =>
        {
            AppView.optionsPopup.Close();
            Report();
        };
        AppView.tutorialButton.Clicked += OnClick_Tutorial;
    }

    protected override void OnHide()
    {
        base.OnHide();
        KeptScores?.Release();
    }

    // ---- the round

    /// <param name="what">What the player loses by closing the window now. See <see cref="UnfinishedPlay"/>.</param>
    protected void BeginToCount(string what) => _unfinished = new UnfinishedPlay(what, _signalBus).In(UntilHidden);

    protected override bool DisplayIntro(GameRound round)
    {
        if (_introPanel is not Popup intro)
            return base.DisplayIntro(round);
        intro.Open(false, () => _introPanel.ShowIntro(round, RunAfterIntro));
        return false;
    }

    protected override void RunMiniGame(GameRound round, bool execute)
    {
        _signalBus.Fire(new LocalPlayerStartedRoundSignal { round = round });
        _offeredReplay = _roundComplete = false;
        foreach (var button in AppView.replayButtons)
        {
            button.Node.On = false;
            button.SetReplayParams(round.mode.ToString(), _replayParams, OnReplayPaid);
        }
        AppView.reportButton.Node.On = AllowReport;
        base.RunMiniGame(round, execute);
    }

    private void OnReplayPaid(bool success)
    {
        if (success)
        {
            AppView.optionsPopup.Close();
            ReplayMiniGame();
        }
        else
        {
            ResumeHeldEnd();
        }
    }

    public override void RoundStarted()
    {
        // If this is not a replay, the previous round counts as it was played.
        if (MgController!.currentRound!.isReplay)
            KeptScores?.Forget();
        else
            KeptScores?.Release();
        SendRoundAnalytics("Start");
        CancelCalls(ShowReplayButton);
        CallLater(ShowReplayButton, ReplayAppears);
    }

    private void ShowReplayButton() => AppView.replayButtons[0].Node.On = AllowReplay && !RoundHasEnded;

    protected override void OnRoundFinished(GameRound round)
    {
        _unfinished?.Dispose();
        SendRoundAnalytics(round.isSurrender ? "Surrender" : "Complete", round);
    }

    /// <summary>Delays the end of the round while the player buys something, because that may be a replay of this round.</summary>
    protected override bool ProcessRoundComplete(GameRound round)
    {
        _roundComplete = true;
        // Another screen covers the round. It ends when the player returns.
        if (IsCovered)
            return false;
        // Also wait while a replay is being paid. Then it starts, or the round ends.
        if (_displayManager.FindPanel<BuyMoreCurrencyPopup>() is not { ActiveAndEnabled: true } popup)
            return !AppView.replayButtons.Any(button => button.IsPaying);
        popup.NotifyOnHidden(() =>
            Frames.Next(() =>
            {
                if (popup.Result)
                    return;
                _offeredReplay = true;
                RoundComplete(true);
            })
        );
        return false;
    }

    /// <summary>The player can no longer give up, so the options close.</summary>
    public override void ScoreStands(int score)
    {
        _unfinished?.Dispose();
        if (AppView.optionsPopup.ActiveAndEnabled)
            AppView.optionsPopup.Close();
    }

    /// <summary>Ends a round that waited for a purchase or another screen.</summary>
    private void ResumeHeldEnd()
    {
        if (_roundComplete && !RoundHasEnded)
            RoundComplete(true);
    }

    protected override void ConcludeMiniGame()
    {
        Log.Info("Concluded Minigame???");
        InvokeCompletion();
    }

    protected override void LeaveAfterFailure() => _displayManager.Pop();

    /// <summary>Waits for the task. Shows "Loading" if that takes longer than a second.</summary>
    protected async Task<T> Patiently<T>(Task<T> answer)
    {
        CallLater(ShowWaiting, PatienceSeconds);
        var result = await answer;
        CancelCalls(ShowWaiting);
        _waiting?.Close(false);
        _waiting = null;
        return result;
    }

    private void ShowWaiting() => _waiting = _signalBus.ShowLoading();

    protected virtual void ReplayMiniGame() => SendRoundAnalytics("Replay");

    // ---- the buttons

    protected virtual void OnClick_Surrender() => OnSurrenderSuccess();

    protected virtual void OnSurrenderSuccess()
    {
        if (RoundHasEnded || MgController is not { currentRound: { } round } game)
            return;
        RoundHasEnded = true;
        KeptScores?.Forget();
        round.Complete(0, true, _surrenderPrice, game.ScoreEarned, round.penaltyCount, round.mode == MiniGameModes.Quest ? false : null);
        TellOfEnd(round);
        GridTimer.StopTimer();
        game.MG_abort();
        AppView.optionsPopup.Close();
    }

    protected virtual void OnClick_Options()
    {
        if (_roundComplete || MgController is not { GamePlaying: true })
            return;
        _surrenderPrice = SurrenderCost;
        AppView.surrenderButton.Cost = _surrenderPrice;
        AppView.optionsPopup.Open();
        AppView.replayButtons[1].Node.On = AllowReplay;
    }

    private async void OnClick_Tutorial()
    {
        AppView.optionsPopup.Close();
        if (MgController?.currentRound?.minigameDetails is not { } details)
            return;
        var pages = details.tutorialPages;
        if (pages.Count == 0)
            pages = (await _catalogue.GetMinigameDetails(details.assetId))?.tutorialPages ?? [];
        if (pages.Count > 0)
            (_rules = _displayManager.OpenPopup<TutorialSwipePopup>()).Setup(pages, details, null, true, true);
        else
            TutorialGate.ReportMissingPages(details, _signalBus);
    }

    /// <summary>Pauses the timer while the rules cover the board, but only in practice mode, where no opponent is affected.</summary>
    protected override void OnFrame()
    {
        if (_rules is not { ActiveAndEnabled: true })
            _rules = null;
        GridTimer.Held = _rules != null && MgController is { currentRound.mode: MiniGameModes.Solo };
    }

    protected void SendRoundAnalytics(string action, GameRound? finished = null)
    {
        if ((finished ?? MgController?.currentRound) is not { } round)
            return;
        var data = new Dictionary<string, object?>
        {
            ["action"] = action,
            ["gameMode"] = round.mode.ToString(),
            ["miniGame"] = round.minigameKey,
            ["minigameType"] = round.minigameVersion,
            ["retry"] = round.isReplay,
            ["info"] = round.RoundId,
            ["userLevel"] = _localUser.iq,
        };
        if (action == "Start")
        {
            data["placementId"] = _placementId;
            _signalBus.Fire(new GameSelectionSourceSignal { PlacementId = null! });
        }
        if (round.mode == MiniGameModes.PVP)
            data["pingPongGameID"] = round.matchId;
        if (round.mode == MiniGameModes.Tournament && _replayParams.TryGetValue("roomId", out var room))
            data["roomID"] = room;
        if (action == "Complete")
            data["userScore"] = round.userScore;
        // In practice mode, the score itself is sent with retries, so a normal event is enough.
        if (action == "Complete" && round.mode is MiniGameModes.PVP or MiniGameModes.Tournament)
            _analytics.SendFact("clientRound", data);
        else
            _analytics.SendEvent("clientRound", data);
    }
}
