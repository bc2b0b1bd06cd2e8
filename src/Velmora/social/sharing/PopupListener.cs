namespace Velmora;

/// <summary>Hears of links that are opened while the game runs.</summary>
public sealed class PopupListener : Component
{
    private const int KnowsTheApp = 3;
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
        // The first steps come first, and an invitation alone has nothing to open.
        if (_localUser.basicMinigameStats.allTime.roundCount < KnowsTheApp || string.IsNullOrEmpty(context.MinigameKey))
            _social.ClearLoginContext(LoginContextField.All);
        else if (await _miniGameManager.GetMinigameDetails(context.MinigameKey) != null && ActiveAndEnabled)
            OfferGame();
    }

    // The clock of a round runs on below a popup, and an entry to a tournament would be lost: the friend's game waits for the end, and for whatever
    // follows it.
    private void OfferGame()
    {
        _waiting?.Dispose();
        if (_social.LoginContext?.MinigameKey is not { Length: > 0 } game)
            return;
        var isBusy = BackgroundLimit.IsPlaying(_displayManager) || _displayManager.CurrentPopup is not (null or DeepLinkPopup);
        // After a log-out nobody has yet said who is playing.
        if (isBusy || _connectionManager.LoggedOutFlag)
            _waiting = App.Timers.After(LookAgain, OfferGame).In(UntilHidden);
        else
            _displayManager.OpenPopup<DeepLinkPopup>().Offer(game);
    }
}
