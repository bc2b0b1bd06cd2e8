namespace Engine;

/// <summary>What a watched video earned.</summary>
public readonly record struct AdReward(string Placement, string Name, int Amount);

/// <summary>
/// Videos and full-screen ads by placement. Events come on the main thread; a reward may come before or after the closing.
/// </summary>
public interface IAds
{
    bool RewardedReady { get; }
    bool InterstitialReady { get; }

    event Action? RewardedAvailable;
    event Action<AdReward>? Rewarded;
    event Action? RewardedClosed;
    event Action<string>? RewardedFailed;
    event Action? InterstitialClosed;
    event Action<string>? InterstitialFailed;

    void Start(string userId);
    void ShowRewarded(string placement);
    void ShowInterstitial(string placement);
}

/// <summary>Ads of our own: there is always one, and one at a time.</summary>
/// <param name="show">Shows the video's screen, for a reward or without one, and tells whether it was watched to the end.</param>
public sealed class OwnAds(Func<bool, Task<bool>> show) : IAds
{
    private bool _started,
        _showing;

    public bool RewardedReady => _started && !_showing;
    public bool InterstitialReady => RewardedReady;

    public event Action? RewardedAvailable;
    public event Action<AdReward>? Rewarded;
    public event Action? RewardedClosed;
    public event Action<string>? RewardedFailed;
    public event Action? InterstitialClosed;
    public event Action<string>? InterstitialFailed;

    public void Start(string userId)
    {
        _started = true;
        App.MainThread.Post(() => RewardedAvailable?.Invoke());
    }

    public async void ShowRewarded(string placement)
    {
        if (await Show(forReward: true, RewardedFailed) is not { } watched)
            return;
        if (watched)
            Rewarded?.Invoke(new(placement, "reward", 1));
        RewardedClosed?.Invoke();
        RewardedAvailable?.Invoke();
    }

    public async void ShowInterstitial(string placement)
    {
        if (await Show(forReward: false, InterstitialFailed) is null)
            return;
        InterstitialClosed?.Invoke();
        RewardedAvailable?.Invoke();
    }

    private async Task<bool?> Show(bool forReward, Action<string>? failed)
    {
        var fault = "No video is ready";
        if (RewardedReady)
        {
            _showing = true;
            try
            {
                return await show(forReward);
            }
            catch (Exception e)
            {
                Log.Error("The video's screen failed", e);
                fault = e.Message;
            }
            finally
            {
                _showing = false;
            }
        }
        failed?.Invoke(fault);
        return null;
    }
}
