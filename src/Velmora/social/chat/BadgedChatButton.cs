namespace Velmora;

/// <summary>Shows the number of unread messages on a button: from one player, or in total.</summary>
public sealed class BadgedChatButton : Component
{
    [Inject]
    private readonly SignalBus _signalBus = null!;

    [Inject]
    private readonly ILocalUser _localUser = null!;

    private Label _count = null!;

    /// <summary>The player whose messages are counted; null for all conversations.</summary>
    public IPlayer? RepresentedPlayer
    {
        get;
        set
        {
            field = value;
            UpdateUI();
        }
    }

    protected override void OnStart()
    {
        UpdateUI();
        _signalBus.Subscribe<ChatUpdateSignal>(UpdateUI).In(UntilDestroyed);
        _signalBus.Subscribe<PlayerProfileUpdateSignal>(UpdateUI).In(UntilDestroyed);
        _signalBus.Subscribe<PanelWasPresentedSignal>(UpdateUI).In(UntilDestroyed);
    }

    private void UpdateUI()
    {
        if (_localUser == null)
            return;
        // The list itself shows them, so its button needs no badge.
        var isHere = Node.Get<NavToggleButton>() is { Active: true };
        _count.Count(isHere ? 0 : (RepresentedPlayer ?? _localUser).newMessageCount);
    }

    /// <param name="x">Position of the badge on the button.</param>
    public static BadgedChatButton On(Node button, float x, float y)
    {
        var badge = button.Add<BadgedChatButton>();
        badge._count = button.AddBadge("0", x, y);
        return badge;
    }
}
