namespace Velmora;

/// <summary>
/// A padlock on a button for contacting others, until the player's level unlocks the chat. A tap on the locked button tells how to unlock
/// it.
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

    /// <summary>Only the padlock, for buttons that can be locked for other reasons too.</summary>
    public static Node Cover(RaisedButton button)
    {
        var side = button.Node.Box.Size.X;
        var cover = button.Node.Put("Locked", 0, 0, side, side - 8);
        cover.AddBox(new BoxStyle { Fill = Look.Night7.WithAlpha(0.62f), Corner = side * 0.36f }).Hits = false;
        // In the corner, so that the button's icon stays visible.
        cover.Sprite("icons/lock", side * 0.54f, side * 0.46f, side * 0.5f, side * 0.5f);
        return cover;
    }
}
