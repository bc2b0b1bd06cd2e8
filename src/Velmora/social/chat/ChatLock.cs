namespace Velmora;

/// <summary>
/// A padlock on a button that says something to others, until the player's level opens the chat. The button can be pressed all
/// the same, and then says what opens it.
/// </summary>
public sealed class ChatLock : Component
{
    [Inject]
    private readonly ChatManager _chatManager = null!;

    [Inject]
    private readonly SignalBus _signalBus = null!;

    private Node _sign = null!;

    protected override void OnShow()
    {
        _signalBus.Subscribe<LocalUserLevelUpSignal>(Refresh).In(UntilHidden);
        Refresh();
    }

    private void Refresh() => _sign.On = !_chatManager.IsChatAvailable;

    public static void On(RaisedButton button) => button.Node.Add<ChatLock>()._sign = Cover(button);

    /// <summary>The padlock alone, for whoever has further reasons.</summary>
    public static Node Cover(RaisedButton button)
    {
        var side = button.Node.Box.Size.X;
        var cover = button.Node.Put("Locked", 0, 0, side, side - 8);
        cover.AddBox(new BoxStyle { Fill = Look.Night7.WithAlpha(0.62f), Corner = side * 0.36f }).Hits = false;
        // In the corner, so that one sees what is locked.
        cover.Sprite("icons/lock", side * 0.54f, side * 0.46f, side * 0.5f, side * 0.5f);
        return cover;
    }
}
