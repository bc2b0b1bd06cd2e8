namespace Velmora;

/// <summary>Hears of links that are opened while the game runs.</summary>
[Service(InMainScene = true, Eager = true)]
public sealed class PopupListener : IDisposable
{
    private const int KnowsTheApp = 3;

    private readonly IDisposable _links;
    private bool _disposed;

    public PopupListener(
        ISocial social, SignalBus signalBus, DisplayManager displayManager, ILocalUser localUser, MiniGameManager miniGameManager) =>
        _links = signalBus.Subscribe<LoginContextSignal>(async signal =>
        {
            // The first steps come first, and an invitation alone has nothing to open.
            if (localUser.basicMinigameStats.allTime.roundCount < KnowsTheApp || string.IsNullOrEmpty(signal.context.MinigameKey))
                social.ClearLoginContext(LoginContextField.All);
            else if (await miniGameManager.GetMinigameDetails(signal.context.MinigameKey) != null && !_disposed)
                displayManager.OpenPopup<DeepLinkPopup>();
        });

    public void Dispose()
    {
        _disposed = true;
        _links.Dispose();
    }
}
