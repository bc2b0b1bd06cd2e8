namespace Velmora;

/// <summary>The free replay token that a player can get once a day for a video.</summary>
[Service(InMainScene = true)]
public sealed class DailyReplayToken(Config config, AdManager ads, SignalBus signalBus)
{
    /// <summary>22 hours. The server uses the same time.</summary>
    private const int SecondsBetween = 79_200;

    private const string Placement = "homescreen_dailyToken";

    /// <summary>When the last token was given, in seconds of the server's time; 0 for never.</summary>
    public static long Taken
    {
        get => VelmoraPrefs.Store.GetInt("LastDailyReplayTokenRewarded");
        set => VelmoraPrefs.Store.Set("LastDailyReplayTokenRewarded", (int)value);
    }

    public long SecondsLeft => Taken + SecondsBetween - config.serverTime / 1000;

    public bool IsAvailable => SecondsLeft < 0;

    /// <summary>Plays the video and animates the token from the origin to the balance.</summary>
    public void Watch(Node origin, Action? taken = null) =>
        ads.RunRewardedVideoAd(
            Placement,
            Placement,
            reward =>
            {
                if (reward <= 0)
                {
                    signalBus.Fire(new AlertSignal("Hmm.... Video did not play properly?").SetTimer(2));
                    return;
                }
                signalBus.Fire(new AnimateCurrencySignal(Wallet.CurrencyType.ReplayToken, 1, origin, true));
                Taken = config.serverTime / 1000;
                taken?.Invoke();
            }
        );
}
