namespace Engine;

/// <summary>Reward for a watched video.</summary>
public readonly record struct AdReward(string Placement, string Name, int Amount);

/// <summary>
/// Rewarded videos and full-screen ads by placement. Events are raised on the main thread. The reward may come before or after
/// the closing event.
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

/// <summary>Ads for our own products. One is always available, and one is shown at a time.</summary>
/// <param name="show">Shows the video, for a reward (true) or without one, and returns whether it was watched to the end.</param>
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
                Log.Error("The video could not be shown", e);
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
