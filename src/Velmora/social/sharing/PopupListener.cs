namespace Velmora;

/// <summary>Hears of links that are opened while the game runs.</summary>
public sealed class PopupListener : Component
{
    private const int KnowsTheApp = 3;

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

    protected override void OnShow() =>
        _signalBus.Subscribe<LoginContextSignal>(signal => HandleLoginContext(signal.context)).In(UntilHidden);

    private async void HandleLoginContext(LoginContext context)
    {
        // The first steps come first, and an invitation alone has nothing to open.
        if (_localUser.basicMinigameStats.allTime.roundCount < KnowsTheApp || string.IsNullOrEmpty(context.MinigameKey))
            _social.ClearLoginContext(LoginContextField.All);
        else if (await _miniGameManager.GetMinigameDetails(context.MinigameKey) != null && ActiveAndEnabled)
            _displayManager.OpenPopup<DeepLinkPopup>();
    }
}
