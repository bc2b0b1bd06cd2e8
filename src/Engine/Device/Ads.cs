namespace Engine;

/// <summary>What a watched video earned.</summary>
public readonly record struct AdReward(string Placement, string Name, int Amount);

/// <summary>Videos and full-screen ads by placement. Events come on the main thread; a reward may come before or after the closing.</summary>
public interface IAds
{
    bool RewardedReady { get; }
    bool InterstitialReady { get; }

    event Action? RewardedAvailable;
    event Action<AdReward>? Rewarded;
    event Action? RewardedClosed;
    event Action<string>? RewardedFailed;
    event Action? InterstitialClosed;

    void Start(string userId);
    void ShowRewarded(string placement);
    void ShowInterstitial(string placement);
}

/// <summary>Ads of our own: always a video, never an interstitial.</summary>
/// <param name="show">Shows the video's screen for a placement and tells whether it was watched to the end.</param>
public sealed class OwnAds(Func<string, Task<bool>> show) : IAds
{
    private bool _started, _showing;

    public bool RewardedReady => _started && !_showing;
    public bool InterstitialReady => false;

    public event Action? RewardedAvailable;
    public event Action<AdReward>? Rewarded;
    public event Action? RewardedClosed;
    public event Action<string>? RewardedFailed;
    public event Action? InterstitialClosed;

    public void Start(string userId)
    {
        _started = true;
        App.MainThread.Post(() => RewardedAvailable?.Invoke());
    }

    public async void ShowRewarded(string placement)
    {
        if (!RewardedReady)
        {
            RewardedFailed?.Invoke("No video is ready");
            return;
        }
        _showing = true;
        bool watched;
        try
        {
            watched = await show(placement);
        }
        catch (Exception e)
        {
            Log.Error("The video's screen failed", e);
            _showing = false;
            RewardedFailed?.Invoke(e.Message);
            return;
        }
        _showing = false;
        if (watched) Rewarded?.Invoke(new(placement, "reward", 1));
        RewardedClosed?.Invoke();
        RewardedAvailable?.Invoke();
    }

    /// <summary>There is none to show, so it is over at once.</summary>
    public void ShowInterstitial(string placement) => InterstitialClosed?.Invoke();
}
