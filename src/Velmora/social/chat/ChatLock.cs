using Material.Icons;

namespace Velmora;

/// <summary>
/// A padlock over a button that says something to others, until the player's level opens the chat. The button can be pressed all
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

    public static void On(Slab button) => button.Node.Add<ChatLock>()._sign = Cover(button);

    /// <summary>The padlock alone, for whoever has further reasons.</summary>
    public static Node Cover(Slab button)
    {
        const float sign = 36;
        var side = button.Node.Box.Size.X;
        var cover = button.Node.Put("Locked", 0, 0, side, side - 8);
        cover.Dress(new BoxStyle { Fill = Look.Night7.WithAlpha(0.62f), Corner = side * 0.36f }).Hits = false;
        cover.Sign(MaterialIconKind.Lock, Look.Cream, (side - sign) / 2, (side - 8 - sign) / 2, sign);
        return cover;
    }
}
