namespace Velmora;

/// <summary>Remixes the shown game. Only visible when the page was opened from the Game Lab.</summary>
public sealed class RemixGameButton : Component, IMinigameContextual
{
    [Inject]
    private readonly SignalBus _signalBus = null!;

    [Inject]
    private readonly DisplayManager _displayManager = null!;

    [Inject]
    private readonly MiniGameManager _miniGameManager = null!;

    private string? _gameKey;

    public static RemixGameButton On(RaisedButton slab)
    {
        var button = slab.Node.Add<RemixGameButton>();
        slab.Clicked += button.OnClick;
        slab.Node.On = false;
        return button;
    }

    public void ApplyContext(MiniGameContext context, MinigameDetails gameDetails, IPlayer? opponent, PingPongGame? pingPongGame)
    {
        _gameKey = gameDetails.key;
        Node.On = context == MiniGameContext.Lab;
    }

    protected override void OnHide() => _gameKey = null;

    private async void OnClick()
    {
        if (string.IsNullOrEmpty(_gameKey))
        {
            _signalBus.Fire(new AlertSignal("Error: Missing Game Info"));
            return;
        }
        if (await _miniGameManager.GetMinigameDetails(_gameKey) is { } game && ActiveAndEnabled)
            _displayManager.AskToRemix(game);
    }
}

public static class Remixing
{
    /// <summary>Asks for the name of the new game. If the player cancels, the previous popup opens again.</summary>
    public static void AskToRemix(this DisplayManager display, MinigameDetails game)
    {
        var open = display.PopupToComeBack;
        display.OpenPopup<RemixOrDuplicateToastPopup>().Setup(game, () => open?.Open());
    }
}
