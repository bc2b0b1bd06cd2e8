using System.Globalization;

namespace Velmora;

/// <summary>Counts on a button the messages that wait: those of one player, or all.</summary>
public sealed class BadgedChatButton : Component
{
    [Inject] private readonly SignalBus _signalBus = null!;
    [Inject] private readonly ILocalUser _localUser = null!;

    private Label _count = null!;

    /// <summary>None: all conversations together.</summary>
    public IPlayer? RepresentedPlayer
    {
        get;
        set
        {
            field = value;
            UpdateUI();
        }
    }

    protected override void OnShow()
    {
        UpdateUI();
        _signalBus.Subscribe<ChatUpdateSignal>(UpdateUI).In(UntilHidden);
        _signalBus.Subscribe<PlayerProfileUpdateSignal>(UpdateUI).In(UntilHidden);
    }

    private void UpdateUI()
    {
        if (_localUser == null) return;
        var count = (RepresentedPlayer ?? _localUser).newMessageCount;
        _count.Node.Parent!.On = count > 0;
        _count.Text = count > 99 ? "99+" : count.ToString(CultureInfo.InvariantCulture);
    }

    /// <param name="x">The badge's place on the button.</param>
    public static BadgedChatButton On(Node button, float x, float y)
    {
        var badge = button.Add<BadgedChatButton>();
        badge._count = button.AddBadge("99", x, y);
        return badge;
    }
}
