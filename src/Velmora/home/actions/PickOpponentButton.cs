/*
 * Passes the key of the shown game to PvpGameConfigPanel when its button is pressed. ApplyContext
 * must supply the key first, and again after each hiding, because OnHide clears it; without a key,
 * Press shows an error instead.
 */
namespace Velmora;

/// <summary>Starts a duel in the shown game. The opponent is chosen next.</summary>
public sealed class PickOpponentButton : Component, IMinigameContextual
{
    [Inject]
    private readonly SignalBus _signalBus = null!;

    [Inject]
    private readonly DisplayManager _displayManager = null!;

    private string? _gameKey;

    public static PickOpponentButton On(RaisedButton slab)
    {
        var button = slab.Node.Add<PickOpponentButton>();
        slab.Clicked += button.Press;
        return button;
    }

    public void ApplyContext(MiniGameContext context, MinigameDetails gameDetails, IPlayer? opponent, PingPongGame? pingPongGame)
    {
        _gameKey = gameDetails.key;
        // In the Lab context the button is hidden, though the key is still stored.
        Node.On = context != MiniGameContext.Lab;
    }

    protected override void OnHide() => _gameKey = null;

    private void Press()
    {
        if (string.IsNullOrEmpty(_gameKey))
            _signalBus.Fire(new AlertSignal("Error: Missing Game Info"));
        else
            _displayManager.PushGeneric<PvpGameConfigPanel>().MiniGameKey = _gameKey;
    }
}
