namespace Velmora;

/// <summary>Shows a badge on the store button when a free token is available, until the player opens the store.</summary>
public sealed class BadgedStoreButton : Component
{
    [Inject]
    private readonly SignalBus _signalBus = null!;

    [Inject]
    private readonly DailyReplayToken _token = null!;

    [Inject]
    private readonly Lazy<AdManager> _ads = null!;

    private Node _badge = null!;
    private bool _viewedStore;

    public bool IsDailyTokenAvailable => _ads.Value.isRewardedVideoAvailable && _token.IsAvailable;

    protected override void OnStart()
    {
        _signalBus
            .Subscribe<ViewedStoreSignal>(() =>
            {
                _viewedStore = true;
                UpdateUI();
            })
            .In(UntilDestroyed);
        _signalBus.Subscribe<RewardedVideoAvailableSignal>(UpdateUI).In(UntilDestroyed);
        // The next token may have become available meanwhile.
        _signalBus.Subscribe<PanelWasPresentedSignal>(UpdateUI).In(UntilDestroyed);
        UpdateUI();
    }

    public void UpdateUI() => _badge.On = !_viewedStore && IsDailyTokenAvailable;

    public static void On(Node button)
    {
        var component = button.Add<BadgedStoreButton>();
        component._badge = button.AddBadge("1", button.Box.Size.X / 2 + 18, 4).Node.Parent!;
        component._badge.On = false;
    }
}
