namespace Velmora;

/// <summary>Hears of links that are opened while the game runs.</summary>
[Service(InMainScene = true, Eager = true)]
public sealed class PopupListener : IDisposable
{
    private const int KnowsTheApp = 3;

    private readonly IDisposable _links;

    public PopupListener(ISocial social, SignalBus signalBus, DisplayManager displayManager, ILocalUser localUser) =>
        _links = signalBus.Subscribe<LoginContextSignal>(signal =>
        {
            // The first steps come first, and an invitation alone has nothing to open.
            if (localUser.basicMinigameStats.allTime.roundCount < KnowsTheApp || string.IsNullOrEmpty(signal.context.MinigameKey))
                social.ClearLoginContext(LoginContextField.All);
            else
                displayManager.OpenPopup<DeepLinkPopup>();
        });

    public void Dispose() => _links.Dispose();
}
