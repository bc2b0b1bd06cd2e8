/*
 * Keeps a round button in step with the player's ad-free time. CheckState derives the state from
 * the ad manager and the remaining milliseconds, then switches the two discs and the caption. It
 * runs when the button is shown, on profile and video signals, when the popup closes, and when the
 * time runs out. While time remains, UpdateTimer refreshes the minutes and the ring every second.
 */
using Material.Icons;

namespace Velmora;

/// <summary>Opens <see cref="HideAdsPopup"/>, and shows the remaining minutes while advertisements are hidden.</summary>
public sealed class HideAdsButton : Component
{
    /// <summary>
    /// CheckState picks one of the first three. Only OnClick sets WaitingOnServerUpdate, which
    /// lasts until the next CheckState.
    /// </summary>
    public enum HideAdsState
    {
        Hidden,
        CanHideAds,
        TimerRunning,
        WaitingOnServerUpdate,
    }

    private const int Minute = 60_000;

    [Inject]
    private readonly AdManager _adManager = null!;

    [Inject]
    private readonly ILocalUser _localUser = null!;

    [Inject]
    private readonly DisplayManager _displayManager = null!;

    [Inject]
    private readonly SignalBus _signalBus = null!;

    private Node _button = null!,
        _hideAdsGroup = null!,
        _timerGroup = null!;
    private Label _caption = null!,
        _minutes = null!;
    private Sector _timer = null!;
    private IDisposable? _everySecond;

    public HideAdsState State { get; private set; }

    protected override void OnStart() => _button.Get<ClickReaction>()!.Clicked += OnClick;

    protected override void OnShow()
    {
        _signalBus
            .Subscribe<PlayerProfileUpdateSignal>(signal =>
            {
                if (signal.player.isLocalPlayer)
                    CheckState();
            })
            .In(UntilHidden);
        _signalBus.Subscribe<RewardedVideoAvailableSignal>(CheckState).In(UntilHidden);
        CheckState();
    }

    protected override void OnHide() => _everySecond?.Dispose();

    public void CheckState()
    {
        // Stops the previous timer first, or repeated checks would leave several running side by
        // side.
        _everySecond?.Dispose();
        var left = _localUser.AdHideExpiryRemainsMs;
        // The tests run in order, so without an available video the button is hidden even while
        // time remains. It is also hidden when more time is left than one video gives: at 30
        // minutes per video, anything above 1,800,000 ms.
        State =
            !_adManager.ShowsInterstitials || !_adManager.isRewardedVideoAvailable || left > _localUser.AdHideRewardedTimeMinutes * Minute
                ? HideAdsState.Hidden
            : left < 1 ? HideAdsState.CanHideAds
            : HideAdsState.TimerRunning;
        if (State == HideAdsState.TimerRunning)
        {
            // Called once directly, because the timer would fill in the texts only after a second.
            UpdateTimer();
            _everySecond = App.Timers.Every(1, UpdateTimer).In(UntilHidden);
        }
        _button.On = State != HideAdsState.Hidden;
        _hideAdsGroup.On = State == HideAdsState.CanHideAds;
        _timerGroup.On = State == HideAdsState.TimerRunning;
        _caption.Text = State == HideAdsState.CanHideAds ? "No Ads" : "Min Left";
    }

    public void UpdateTimer()
    {
        var left = _localUser.AdHideExpiryRemainsMs;
        if (left < 1)
        {
            // The time is up: CheckState stops this timer and picks the next state.
            CheckState();
            return;
        }
        // Rounds up to whole minutes: 61,000 ms gives 2, while 60,000 ms or less gives 1 and is
        // shown as "<1".
        var minutes = (left + Minute - 1) / Minute;
        _minutes.Text = minutes == 1 ? "<1" : $"{minutes}";
        // The ring shows the seconds within the current minute: 90,000 ms is 90 s, 90 % 60 = 30,
        // so half a ring.
        _timer.Arc = left / 1000f % 60 / 60;
    }

    public void OnClick()
    {
        if (State != HideAdsState.CanHideAds)
            return;
        // Changing the state before the popup opens makes a second tap return early. CheckState
        // then works out the real state on closing.
        State = HideAdsState.WaitingOnServerUpdate;
        _displayManager.OpenPopup<HideAdsPopup>().NotifyOnClose(CheckState);
    }

    /// <summary>Builds a round button of 64 pixels with its caption below.</summary>
    public static HideAdsButton On(Node node)
    {
        var component = node.Add<HideAdsButton>();
        var button = component._button = node.Put("Button", 0, 0, 96, 96);
        button.Add<TapArea>();
        button.Add<ClickReaction>();
        component._hideAdsGroup = Disc("HideAds");
        component._hideAdsGroup.Sign(MaterialIconKind.TelevisionOff, Look.Gold, 13, 12, 38);
        component._timerGroup = Disc("Timer");
        component._timer = component._timerGroup.Fill("Left").Add<Sector>();
        (component._timer.Ring, component._timer.Color) = (6, Look.Mint);
        component._minutes = component._timerGroup.Fill("Minutes").Write("", TextStyle.Number.At(28), Align.Middle);
        component._caption = button.Text("", TextStyle.Small, -12, 66, 120, 30, Align.Middle).Tone(Look.Mist);
        return component;

        // Both discs take the same place, centred in the 96 wide tap area: (96 - 64) / 2 = 16.
        // CheckState turns on at most one.
        Node Disc(string name) => button.Put(name, 16, 0, 64, 64).AddBox(new BoxStyle { Fill = Look.Well, Corner = 32 }).Node;
    }
}
