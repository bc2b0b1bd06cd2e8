namespace Velmora;

/// <summary>Handles links that are opened while the game is running.</summary>
public sealed class PopupListener : Component
{
    private const int MinRounds = 3;
    private const double LookAgain = 1;

    [Inject]
    private readonly ISocial _social = null!;

    [Inject]
    private readonly SignalBus _signalBus = null!;

    [Inject]
    private readonly DisplayManager _displayManager = null!;

    [Inject]
    private readonly ILocalUser _localUser = null!;

    [Inject]
    private readonly MiniGameManager _miniGameManager = null!;

    [Inject]
    private readonly IConnectionManager _connectionManager = null!;

    private IDisposable? _waiting;

    protected override void OnShow() =>
        _signalBus.Subscribe<LoginContextSignal>(signal => HandleLoginContext(signal.context)).In(UntilHidden);

    private async void HandleLoginContext(LoginContext context)
    {
        // New players finish the introduction first. An invitation without a game has nothing to open.
        if (_localUser.basicMinigameStats.allTime.roundCount < MinRounds || string.IsNullOrEmpty(context.MinigameKey))
            _social.ClearLoginContext(LoginContextField.All);
        else if (await _miniGameManager.GetMinigameDetails(context.MinigameKey) != null && ActiveAndEnabled)
            OfferGame();
    }

    // Wait until the player is neither in a round nor in a popup: a round's time runs on below a popup, and a tournament entry would be
    // lost.
    private void OfferGame()
    {
        _waiting?.Dispose();
        if (_social.LoginContext?.MinigameKey is not { Length: > 0 } game)
            return;
        var isBusy = BackgroundLimit.IsPlaying(_displayManager) || _displayManager.CurrentPopup is not (null or DeepLinkPopup);
        // After a log-out it is not known yet who will play.
        if (isBusy || _connectionManager.LoggedOutFlag)
            _waiting = App.Timers.After(LookAgain, OfferGame).In(UntilHidden);
        else
            _displayManager.OpenPopup<DeepLinkPopup>().Offer(game);
    }
}
