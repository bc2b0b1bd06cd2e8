namespace Velmora;

/// <summary>Shows on a button how many duels wait for the player.</summary>
public sealed class BadgedMatchButton : Component
{
    [Inject]
    private readonly SignalBus _signalBus = null!;

    [Inject]
    private readonly PingPongManager _pingPongManager = null!;

    private Label _count = null!;
    private IDisposable? _updating;

    protected override void OnStart()
    {
        // One reply may update dozens of duels.
        void UpdateSoon() => _updating ??= Frames.Next(UpdateUI);
        _signalBus.Subscribe<PingPongRelationshipUpdateSignal>(UpdateSoon).In(UntilDestroyed);
        _signalBus.Subscribe<PingPongRelationshipAddedSignal>(UpdateSoon).In(UntilDestroyed);
        _signalBus.Subscribe<PanelWasPresentedSignal>(UpdateSoon).In(UntilDestroyed);
        UpdateUI();
    }

    public void UpdateUI()
    {
        _updating?.Dispose();
        _updating = null;
        var count = _pingPongManager.ShownRelationships.Count(duel => duel.CurrentState <= PingPongRelationship.State.PlayerChoice);
        // The list itself shows them, so its button needs no badge.
        _count.Node.Parent!.On = count > 0 && Node.Get<NavToggleButton>() is not { Active: true };
        _count.Text = count > 9 ? "9+" : $"{count}";
    }

    public static BadgedMatchButton On(Node button, float x, float y)
    {
        var badge = button.Add<BadgedMatchButton>();
        badge._count = button.AddBadge("0", x, y);
        return badge;
    }
}
