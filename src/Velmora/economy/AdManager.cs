namespace Velmora;

/// <summary>Plays videos for a reward and tells whoever asked, exactly once, whether it was earned.</summary>
public sealed class AdManager : IDisposable
{
    private const double RewardMayFollow = 1;

    private readonly SignalBus _signalBus;
    private readonly IAds _ads;
    private readonly AttributionManager _attribution;
    private readonly Bag _subscriptions = new();
    private AdClosedCallback? _pending;
    private AdReward? _early;

    /// <summary>Called after a rewarded video: above 0 when the reward was earned, 0 when not.</summary>
    public delegate void AdClosedCallback(int reward);

    public AdManager(SignalBus signalBus, IAds ads, AttributionManager attribution)
    {
        (_signalBus, _ads, _attribution) = (signalBus, ads, attribution);
        signalBus.Subscribe<RewardedVideoSignal>(signal => RunRewardedVideoAd(signal.from, signal.placement, signal.adClosedCallback)).In(_subscriptions);
        ads.Rewarded += Rewarded;
        ads.RewardedClosed += Closed;
        ads.RewardedFailed += Failed;
    }

    public bool adPlaying { get; private set; }
    public bool isRewardedVideoAvailable => _ads.RewardedReady;

    public void Dispose()
    {
        _subscriptions.Dispose();
        _ads.Rewarded -= Rewarded;
        _ads.RewardedClosed -= Closed;
        _ads.RewardedFailed -= Failed;
    }

    /// <param name="from">The caller's own label.</param>
    public void RunRewardedVideoAd(string from, string placement, AdClosedCallback? adClosed)
    {
        Log.Info($"A video for {from}");
        _signalBus.Fire<PlayAdSignal>();
        if (_ads.RewardedReady)
        {
            (adPlaying, _pending, _early) = (true, adClosed, null);
            _ads.ShowRewarded(placement);
            return;
        }
        _signalBus.Fire(new AlertSignal("Video not available now.\nPlease try again later.", () => adClosed?.Invoke(0)).SetTimer(2.5f));
        _signalBus.Fire<AdFinishedSignal>();
    }

    /// <summary>True when an advertisement opens now; the change of screens is repeated when it has closed. None is shown on the desktop.</summary>
    public bool showInterstitialIfNeeded(Action retry) => false;

    // The reward is handed over when the screen is free again.
    private void Rewarded(AdReward reward)
    {
        if (adPlaying)
        {
            _early = reward;
            return;
        }
        Answer(1);
        _attribution.RecordEvent("RVAdWatched", "placement", $"{reward.Placement} : {reward.Name} : {reward.Amount}");
    }

    private void Closed()
    {
        adPlaying = false;
        if (_early is { } reward) Rewarded(reward);
        _early = null;
        _signalBus.Fire<AdFinishedSignal>();
        if (_pending is { } waiting)
            App.Host.Timers.After(RewardMayFollow, () =>
            {
                if (_pending == waiting) Answer(0);
            }).In(_subscriptions);
    }

    private void Failed(string why)
    {
        Log.Warn($"The video could not be shown: {why}");
        adPlaying = false;
        Answer(0);
        _signalBus.Fire<AdFinishedSignal>();
    }

    private void Answer(int reward)
    {
        var answer = _pending;
        _pending = null;
        answer?.Invoke(reward);
    }
}
