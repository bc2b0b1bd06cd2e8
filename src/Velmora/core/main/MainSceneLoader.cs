/*
 * Takes the player from the loaded account to the first screen. OnStart runs InitRoutine, which
 * waits for the games and the connection, creates common screens in small portions and then calls
 * ShowFirstPanel. That method collects the facts in AtStart, lets FirstScreens.Choose pick a
 * screen and opens it. If the terms are still open, the screen calls TermsAccepted, and the choice
 * is made a second time. Alerts, lists and the painting of hidden pages follow after the first
 * choice.
 */
using System.Diagnostics;

namespace Velmora;

/// <summary>Opens the first screen when the games and the account are loaded.</summary>
public sealed class MainSceneLoader : Component
{
    // Milliseconds per frame for creating screens. Most take one or two.
    private const int MaxOfFrame = 14;

    // Screens that are created in advance, so that they open quickly.
    private static readonly Type[] MadeAhead =
    [
        // Popups that may open together with the home screen.
        typeof(DailyRewardsPopup),
        typeof(LevelUpPopup),
        typeof(LeaguesCompletePopup),
        typeof(TournamentCollectRewardsPopup),
        typeof(SlidingMenuPopup),
        typeof(StorePanel),
        typeof(SocialPanel),
        typeof(PvpGameSelectorPanel),
        typeof(AsyncGamesPanel),
        typeof(TermsAgreementPanel),
        typeof(Welcome),
        typeof(SoloPlayScoreToaster),
        typeof(ChangePhotoPanel),
        typeof(GameDetailsPanel),
        typeof(TutorialSwipePopup),
        typeof(RateUsPopup),
    ];

    [Inject]
    private readonly DisplayManager _displayManager = null!;

    [Inject]
    private readonly ILocalUser _localUser = null!;

    [Inject]
    private readonly IService _service = null!;

    [Inject]
    private readonly SignalBus _signalBus = null!;

    [Inject]
    private readonly MiniGameManager _miniGameManager = null!;

    [Inject]
    private readonly IConnectionManager _connectionManager = null!;

    [Inject]
    private readonly Config _config = null!;

    [Inject]
    private readonly PingPongManager _pingPongManager = null!;

    [Inject]
    private readonly ISocial _social = null!;

    [Inject]
    private readonly ExperimentManager _experimentManager = null!;

    [Inject]
    private readonly ChatManager _chatManager = null!;

    [Inject]
    private readonly GiftManager _giftManager = null!;

    [Inject]
    private readonly EmojiManager _emojiManager = null!;

    [Inject]
    private readonly Notifications _notifications = null!;

    /// <summary>
    /// Set when the player accepts during this run. AtStart takes it as enough, so the second
    /// choice gets past the terms even if the account doesn't show the new version yet.
    /// </summary>
    private bool _termsAreAccepted;

    protected override void OnStart()
    {
        // Subscribe before the routine starts, so that a sign-out during loading is heard too. The
        // subscription ends with this component.
        _signalBus.Subscribe<SignedOutSignal>(AskWhoIsPlaying).In(UntilDestroyed);
        Run(InitRoutine());
    }

    /// <summary>
    /// Reached in two ways: by the signal while the app runs, and from InitRoutine if BecameAnother
    /// is already set at the start.
    /// </summary>
    private void AskWhoIsPlaying() =>
        _signalBus.Fire(
            new QueryAlertSignal(
                "You have been signed out.\n\nPlease sign in again.",
                "Sign in",
                "",
                _ =>
                {
                    // Reset this only now, so that a player who closes the game to look up the password sees the message again.
                    _connectionManager.BecameAnother = false;
                    _displayManager.SetRootPanelGeneric<SignupPanel>();
                }
            )
        );

    /// <summary>
    /// The flag is cleared only by the player's answer, not by showing the message.
    /// </summary>
    private void TellOfLostSaves() =>
        _signalBus.Fire(
            new QueryAlertSignal(
                "Your saves could not be read, and there is no copy of them.\n\nYou start as a new player.",
                "OK",
                "",
                _ => _connectionManager.HasLostSaves = false
            )
        );

    private IEnumerator<Wait> InitRoutine()
    {
        // AtStart reads the account, its statistics and the duels, so no screen can be chosen
        // before both managers are ready.
        yield return Wait.Until(() => _miniGameManager.initComplete && _connectionManager.initComplete);
        FairVideo.Prepare();
        var frame = Stopwatch.StartNew();
        foreach (var screen in MadeAhead)
        {
            // Called only to have the screen created; the result isn't needed here.
            _displayManager.FindPanel(screen);
            if (frame.ElapsedMilliseconds < MaxOfFrame)
                continue;
            // The time is checked after each screen, so a slow one can exceed the limit. With
            // screens of 5 ms each, the pause comes after the third, at 15 ms. The watch restarts
            // after the pause, so that the waiting isn't counted.
            yield return Wait.Frame;
            frame.Restart();
        }
        ShowFirstPanel();
        _service.TellOfOtherDevice();
        if (_connectionManager.BecameAnother)
            AskWhoIsPlaying();
        if (_connectionManager.HasLostSaves)
            TellOfLostSaves();
        VelmoraApp.ReadyPages(MadeAhead);
        _giftManager.LoadList();
        _emojiManager.LoadList();
        _notifications.SendPushToken();
        // Prepare the images of the next screens one by one while the player looks at the first one.
        foreach (var screen in MadeAhead)
        {
            // One page at most per 0.1 seconds, so the 16 screens take at least 1.6 seconds.
            yield return Wait.Seconds(0.1f);
            // Only pages that are switched off are painted. One that the player has already opened
            // is skipped.
            if (_displayManager.FindPanel(screen) is Component { Node: { On: false } page })
                Renderer.PaintAhead(page);
        }
    }

    /// <summary>
    /// Runs once at the start and again after the terms are accepted. A new player without a link,
    /// for example, gets Welcome first and the stock games the second time.
    /// </summary>
    public void ShowFirstPanel()
    {
        Bootstrapper.LogTimeFromStart("ReadyToShowFirstPanel");
        var player = AtStart();
        switch (FirstScreens.Choose(player))
        {
            case FirstScreen.Welcome:
                var welcome = _displayManager.FindPanel<Welcome>();
                welcome.NotifyAcceptedTerms = TermsAccepted;
                welcome.Node.On = true;
                // Welcome becomes the root only when its carousel reports that it has loaded, so
                // the code after the switch can't rely on it as the current panel.
                welcome.CarouselWidget.Preload(() => _displayManager.SetRootPanel(welcome));
                break;
            case FirstScreen.Terms:
                _displayManager.SetRootPanelGeneric<TermsAgreementPanel>().NotifyAcceptedTerms = TermsAccepted;
                break;
            case FirstScreen.LinkedGame:
                // LoginContext can't be null here: this case is chosen only if AtStart found a
                // game key in it.
                _displayManager.SetRootPanelGeneric<GameDetailsPanel>().Setup(_social.LoginContext!.MinigameKey, MiniGameContext.Discover);
                // Keep the link of a new player: it still names the friend who sent it.
                if (player.Rounds > 0)
                    _social.ClearLoginContext(LoginContextField.All);
                break;
            case FirstScreen.StockGames:
                _displayManager.SetRootPanelGeneric<PvpGameSelectorPanel>().ShowFirstGames();
                break;
            case FirstScreen.BotDuel:
                // BotDuel searches again at each read. The case is chosen only after the search in
                // AtStart found a duel.
                _displayManager.SetRootPanelGeneric<PingPongPvpSummaryPanel>(completion: panel => panel.SetRelationship(BotDuel!));
                break;
            case FirstScreen.Games:
                _displayManager.SetRootPanelGeneric<PvpGameSelectorPanel>(animate: false);
                Bootstrapper.LogTimeFromStart("ShowFirstPanel");
                break;
            case FirstScreen.SignUp:
                _displayManager.SetRootPanelGeneric<SignupPanel>();
                break;
            case FirstScreen.Name:
                _displayManager.SetRootPanelGeneric<GuestDetailsPanel>();
                break;
            case FirstScreen.Photo:
                // Set this before the panel opens, so that it already knows that it is part of
                // creating an account.
                _displayManager.FindPanel<ChangePhotoPanel>().CreatingAccount = true;
                _displayManager.SetRootPanelGeneric<ChangePhotoPanel>();
                break;
            default:
                // Covers FirstScreen.Duels, both after the first round and when no other rule
                // matches.
                _displayManager.GoHome(animate: false);
                Bootstrapper.LogTimeFromStart("ShowFirstPanel");
                break;
        }
        // While Welcome or the terms are showing, the chat stays off. It is started by the second
        // pass, after the player has accepted.
        if (player.TermsAccepted)
            _chatManager.Init(_displayManager.CurrentPanel);
        // Fired on each pass, so listeners can get it twice in one run.
        _signalBus.Fire<FirstPanelShownSignal>();
    }

    private void TermsAccepted()
    {
        _termsAreAccepted = true;
        ShowFirstPanel();
    }

    /// <summary>The first duel with a bot in which the player chooses the next game, or null.</summary>
    private PingPongRelationship? BotDuel =>
        _config
            .botIds.Select(_pingPongManager.GetRelationshipByOpponent)
            .FirstOrDefault(duel => duel?.CurrentState == PingPongRelationship.State.PlayerChoice);

    /// <summary>
    /// Takes a fresh snapshot for each choice. A robot picture counts as no photo, so a named
    /// player who has it still gets the photo screen after round one.
    /// </summary>
    private PlayerAtStart AtStart() =>
        new()
        {
            TermsAccepted = _termsAreAccepted || _localUser.AcceptedTOSVersion == _config.currentTOSVersion,
            Level = _localUser.iq,
            Rounds = _localUser.basicMinigameStats.allTime.roundCount,
            HasName = !string.IsNullOrEmpty(_localUser.name),
            LoggedOut = _connectionManager.LoggedOutFlag,
            HasPhoto = !string.IsNullOrEmpty(_localUser.photoUrl) && !_localUser.photoUrl.Contains(Player.RobotPhoto),
            IsGuest = GuestDetailsPanel.IsUnnamed(_localUser),
            BotWaitsForChoice = BotDuel != null,
            LinkedGame = _social.LoginContext?.MinigameKey != null,
            GamesAreHome = _experimentManager.gamesAreHome,
        };
}
