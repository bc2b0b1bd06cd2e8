/*
 * Runs two separate flows over IAds. A rewarded video starts in RunRewardedVideoAd, which gets a
 * ticket from the server, shows the video and leaves the rest to the events Rewarded, Closed and
 * Failed; Pay claims the ticket, and Video.End reports the result. For advertisements between
 * rounds, CountRound counts per mode, showInterstitialIfNeeded decides at a change of screens, and
 * GoOn runs the postponed action afterwards. The rates arrive through Init and TakePacing, and
 * until then _ready blocks these advertisements. Each flow keeps its state in fields and handles
 * one request at a time.
 */
namespace Velmora;

/// <summary>
/// Plays videos for a reward and calls the caller back once with the result. Between rounds it also shows advertisements, at a rate that
/// a server record sets.
/// </summary>
[Service(InMainScene = true)]
public sealed class AdManager : IDisposable
{
    /// <summary>
    /// In seconds: how long Closed waits for a late reward, the pause before Reset loads the rates
    /// again, and the pause before an advertisement opens.
    /// </summary>
    private const double RewardMayFollow = 1,
        InitAgainAfter = 0.1,
        InterstitialDelay = 0.6;

    public enum PreInterstitialPopup
    {
        none = 0,
        wouldyourather = 2,
        adremover = 3,
    }

    /// <summary>How often rounds of one mode are followed by an advertisement.</summary>
    public sealed class InterstitialConfig
    {
        public MiniGameModes type;
        /// <summary>
        /// Grows through CountRound and is not set back after an advertisement; StartCountingAnew
        /// returns it to 0.
        /// </summary>
        public int roundsPlayed;
        public int firstInterstitialRound = 1;
        public int frequency = 3;

        /// <summary>What is shown before each advertisement, in turn.</summary>
        public List<PreInterstitialPopup> schedule = [];

        private int Beyond => roundsPlayed - firstInterstitialRound;

        /// <summary>
        /// With the defaults (first round 1, frequency 3) this holds after rounds 1, 4 and 7. A
        /// frequency of 0 means a single time, when the count equals the first round, and must be
        /// tested first because it cannot be a divisor.
        /// </summary>
        public bool IsDue => roundsPlayed >= 1 && (frequency == 0 ? Beyond == 0 : Beyond % frequency == 0);

        /// <summary>
        /// Beyond / frequency numbers the advertisements from 0, and the remainder repeats the
        /// schedule. With the defaults and two entries, rounds 1, 4 and 7 give the entries 0, 1 and
        /// 0. An empty schedule is handled first, as its count cannot be a divisor.
        /// </summary>
        public PreInterstitialPopup Popup =>
            schedule.Count == 0
                ? PreInterstitialPopup.none
                : schedule[(frequency == 0 ? 0 : Math.Max(Beyond / frequency, 0)) % schedule.Count];
    }

    /// <summary>One request for a rewarded video. Its callback is called exactly once.</summary>
    private sealed class Video(AdClosedCallback? closed)
    {
        private AdClosedCallback? _closed = closed;

        /// <summary>The server's ticket that pays the reward after the video was watched.</summary>
        public string Ticket { get; set; } = "";
        public bool Rewarded { get; set; }

        public void End(int reward)
        {
            // The field is cleared before the call, so a later End does nothing, even one that the
            // callback itself sets off. The first result wins.
            var closed = _closed;
            _closed = null;
            closed?.Invoke(reward);
        }
    }

    private readonly SignalBus _signalBus;
    private readonly IAds _ads;
    private readonly IService _service;
    private readonly AttributionManager _attribution;
    private readonly ILocalUser _localUser;
    private readonly Config _config;
    private readonly IConfigLoader _configLoader;
    private readonly Lazy<DisplayManager> _displayManager;
    private readonly Lazy<ISoundManager> _soundManager;
    private readonly Subscriptions _subscriptions = new();
    private readonly Dictionary<MiniGameModes, InterstitialConfig> _pacing = [];
    private Video? _video;
    /// <summary>
    /// A reward that came while the video was still open. Closed passes it on.
    /// </summary>
    private AdReward? _early;
    /// <summary>
    /// Not null while an advertisement, or the offer before it, is under way.
    /// </summary>
    private Action? _interstitialClosed;
    private bool _ready;

    /// <summary>
    /// Called after a rewarded video: above 0 when the reward was earned, 0 when not, below 0 when the server did not reply.
    /// </summary>
    public delegate void AdClosedCallback(int reward);

    [Inject]
    private readonly Payments _payments = null!;

    public AdManager(
        SignalBus signalBus,
        IAds ads,
        IService service,
        AttributionManager attribution,
        ILocalUser localUser,
        Config config,
        IConfigLoader configLoader,
        Lazy<DisplayManager> displayManager,
        Lazy<ISoundManager> soundManager
    )
    {
        (_signalBus, _ads, _service, _attribution, _localUser, _config, _configLoader) = (
            signalBus,
            ads,
            service,
            attribution,
            localUser,
            config,
            configLoader
        );
        (_displayManager, _soundManager) = (displayManager, soundManager);
        signalBus
            .Subscribe<RewardedVideoSignal>(signal => RunRewardedVideoAd(signal.from, signal.placement, signal.adClosedCallback))
            .In(_subscriptions);
        signalBus.Subscribe<InterstialRoundCountSignal>(signal => CountRound(signal.mode)).In(_subscriptions);
        // While advertisements are hidden, each update of the local player's profile clears the
        // counts, so the rates start from 0 once the hiding has run out.
        signalBus
            .Subscribe<PlayerProfileUpdateSignal>(signal =>
            {
                if (signal.player.isLocalPlayer && AdsAreHidden)
                    StartCountingAnew();
            })
            .In(_subscriptions);
        signalBus.Subscribe<ZingwellReloadSignal>(Reset).In(_subscriptions);
        ads.Rewarded += Rewarded;
        ads.RewardedClosed += Closed;
        ads.RewardedFailed += Failed;
        ads.InterstitialClosed += InterstitialClosed;
        ads.InterstitialFailed += InterstitialFailed;
        Init();
    }

    public bool adPlaying { get; private set; }
    public bool isRewardedVideoAvailable => _ads.RewardedReady;
    public bool isInterstitialReady => _ads.InterstitialReady;

    /// <summary>The mode of the last counted round. Its rate decides whether the next change of screens shows an advertisement.</summary>
    public MiniGameModes CurrentInterstitialType { get; private set; } = MiniGameModes.None;

    /// <summary>False when no mode is followed by advertisements, so there is nothing to hide.</summary>
    public bool ShowsInterstitials => _pacing.Count > 0;

    private bool AdsAreHidden => _localUser.AdHideExpiryRemainsMs > 0;

    public void Dispose()
    {
        // A request that still waits for the server then no longer matches _video and opens no
        // video.
        _video = null;
        _subscriptions.Dispose();
        _ads.Rewarded -= Rewarded;
        _ads.RewardedClosed -= Closed;
        _ads.RewardedFailed -= Failed;
        _ads.InterstitialClosed -= InterstitialClosed;
        _ads.InterstitialFailed -= InterstitialFailed;
    }

    private void Init() =>
        _localUser.NotifyOnInitComplete(_ =>
            _configLoader.GetBlob<List<InterstitialConfig>>(_config.AdPacingKey, _config.AdPacingVersion, TakePacing)
        );

    private void TakePacing(List<InterstitialConfig>? records)
    {
        _pacing.Clear();
        foreach (var record in records ?? [])
        {
            if (!_pacing.TryAdd(record.type, record))
            {
                // Leaving here skips the line that sets _ready, so it keeps the false it has had
                // since construction or Reset.
                Log.Error($"The rates of advertisements contain {record.type} twice. No advertisements are shown between rounds");
                return;
            }
        }

        // Null means that no records came. An empty list is accepted, but then no mode has a rate
        // and nothing is shown.
        _ready = records != null;
    }

    public void Reset()
    {
        _ready = adPlaying = false;
        _interstitialClosed = null;
        _pacing.Clear();
        App.Timers.After(InitAgainAfter, Init).In(_subscriptions);
    }

    // ---- rewarded videos

    /// <param name="from">Label of the caller, for the log.</param>
    public async void RunRewardedVideoAd(string from, string placement, AdClosedCallback? adClosed)
    {
        Log.Info($"Requesting a rewarded video for {from}");
        _signalBus.Fire<PlayAdSignal>();
        // Only one request is kept, so an older one that is still open ends with 0 before the new
        // one takes its place.
        _video?.End(0);
        var video = _video = new(adClosed);
        Error? why = null;
        if (_ads.RewardedReady)
        {
            // Ask first, so that the player does not watch a video that the server will not pay for.
            var loading = _signalBus.ShowLoading();
            var reply = await _service
                .Ask(new LogEventRequest_RewardedVideo().Set_action("Start").Set_placement(placement))
                .OrWhyNot(reason => why = reason);
            loading.Close(false);
            // A newer request or Dispose may have replaced this one during the wait, and then it
            // must not open a video.
            if (video != _video)
                return;
            // RewardedReady is asked again because the video may have become unavailable during
            // the wait.
            if (reply?.ScriptData?.GetString("ticket") is { Length: > 0 } ticket && _ads.RewardedReady)
            {
                video.Ticket = ticket;
                (adPlaying, _early) = (true, null);
                // adPlaying has to be true by now: Rewarded uses it to tell a reward during the
                // video from one after it.
                _ads.ShowRewarded(placement);
                return;
            }
        }
        const string unavailable = "Video not available now";
        _signalBus.TellWhyNot(why, $"{unavailable}.\nPlease try again later.", $"{unavailable}.", () => video.End(Unrewarded(why)));
        _signalBus.Fire<AdFinishedSignal>();
    }

    /// <summary>
    /// -1 is kept for a server that did not reply, so the caller can tell that from a refusal or a
    /// missing video, which both give 0.
    /// </summary>
    private static int Unrewarded(Error? why) => why is { IsNoReply: true } ? -1 : 0;

    // The reward is given after the video has closed.
    private void Rewarded(AdReward reward)
    {
        if (adPlaying)
        {
            _early = reward;
            return;
        }
        // The check of Rewarded keeps a repeated event from claiming the same ticket twice.
        if (_video is { Rewarded: false } video)
            Pay(video);
        _attribution.RecordEvent("RVAdWatched", "placement", $"{reward.Placement} : {reward.Name} : {reward.Amount}");
    }

    private async void Pay(Video video)
    {
        // Set before the wait, because Closed reads it right after this method first yields.
        // Otherwise Closed would start its timer and could end the request with 0 while the claim
        // is still under way.
        video.Rewarded = true;
        var watched = new LogEventRequest_RewardedVideo().Set_action("Watched").Set_ticket(video.Ticket);
        const string uncounted = "This video could not be counted.";
        var why = Error.Of(await _payments.Claim(watched));
        if (why != null)
            _signalBus.TellWhyNot(why, $"{uncounted}\nPlease try again later.", uncounted);
        video.End(why == null ? 1 : Unrewarded(why));
    }

    private void Closed()
    {
        // Must come before the call of Rewarded, which would otherwise store the reward again
        // instead of paying it.
        adPlaying = false;
        if (_early is { } reward)
            Rewarded(reward);
        _early = null;
        _signalBus.Fire<AdFinishedSignal>();
        if (_video is not { Rewarded: false } video)
            return;
        // The reward may arrive after the video has closed, so the request stays open for one more
        // second. A reward after that is still claimed, but the caller has already been told 0.
        App.Host.Timers.After(
                RewardMayFollow,
                () =>
                {
                    if (!video.Rewarded)
                        video.End(0);
                }
            )
            .In(_subscriptions);
    }

    private void Failed(string why)
    {
        Log.Warn($"The rewarded video failed and gives no reward: {why}");
        adPlaying = false;
        _video?.End(0);
        _signalBus.Fire<AdFinishedSignal>();
    }

    // ---- advertisements between rounds

    private void CountRound(MiniGameModes mode)
    {
        // Rounds below the level, or played while advertisements are hidden, are not counted and
        // leave the current mode as it was.
        if (_localUser.iq < _config.interstitialLevel || AdsAreHidden)
            return;
        CurrentInterstitialType = mode;
        if (_pacing.TryGetValue(mode, out var pace))
            pace.roundsPlayed++;
    }

    private void StartCountingAnew()
    {
        foreach (var pace in _pacing.Values)
            pace.roundsPlayed = 0;
        CurrentInterstitialType = MiniGameModes.None;
    }

    /// <summary>Returns true when an advertisement, or the offer to hide them, opens now. The action runs after it has closed.</summary>
    public bool showInterstitialIfNeeded(Action onInterstitialClosed)
    {
        // If the player has chosen another screen meanwhile, go there.
        if (_interstitialClosed != null)
        {
            // Only the newest action is kept; the one it replaces is not run.
            _interstitialClosed = onInterstitialClosed;
            return true;
        }
        if (
            AdsAreHidden
            || !_ads.InterstitialReady
            || !_ready
            || !_pacing.TryGetValue(CurrentInterstitialType, out var pace)
            || !pace.IsDue
        )
        {
            // The action was not stored, so the caller has to change the screen itself.
            return false;
        }

        _interstitialClosed = onInterstitialClosed;
        // The offer comes first and the advertisement follows when it closes, unless the player
        // has hidden advertisements in the meantime. Other entries of the schedule lead straight
        // to the advertisement.
        if (pace.Popup == PreInterstitialPopup.adremover)
        {
            var popup = _displayManager.Value.OpenPopup<HideAdsPopup>();
            popup.PopupSource = "Interstitial";
            popup.Rest();
            popup.NotifyOnClose(RunInterstitial);
        }
        else
        {
            RunInterstitial();
        }

        return true;
    }

    private void RunInterstitial()
    {
        // The player has just watched a video to hide them.
        if (AdsAreHidden)
        {
            GoOn();
            return;
        }
        App.Timers.After(
                InterstitialDelay,
                () =>
                {
                    // Fades out only now, so the sound goes on during the delay.
                    // InterstitialClosed and InterstitialFailed both fade it in again.
                    _soundManager.Value.FadeOut();
                    _ads.ShowInterstitial(CurrentInterstitialType.ToString());
                }
            )
            .In(_subscriptions);
    }

    private void InterstitialClosed()
    {
        Log.Info("The advertisement is over");
        _soundManager.Value.FadeIn(false);
        // Must come before GoOn, which sets the mode to None.
        _attribution.RecordEvent("ISAdWatched", "source", CurrentInterstitialType.ToString());
        GoOn();
    }

    private void InterstitialFailed(string why)
    {
        Log.Warn($"The advertisement could not be shown: {why}");
        _soundManager.Value.FadeIn(false);
        // A failure continues like a closed advertisement; otherwise the player's change of
        // screens would be stuck.
        GoOn();
    }

    // Continues the delayed change of screens, without a further advertisement.
    private void GoOn()
    {
        // The count stays due until another round is played, so the mode is cleared to keep the
        // next change of screens free. This and the clearing of the field come before the call,
        // because the action may itself ask showInterstitialIfNeeded and should then be told
        // false.
        CurrentInterstitialType = MiniGameModes.None;
        var next = _interstitialClosed;
        _interstitialClosed = null;
        next?.Invoke();
    }
}
