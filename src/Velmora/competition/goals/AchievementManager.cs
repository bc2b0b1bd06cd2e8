/*
 * Keeps the goal definitions and the local player's progress in two dictionaries that share their
 * keys. Once the leagues are ready, LoadAchievements fetches the permanent goals, and
 * RefreshDailyAchievements then adds the daily ones and sets a timer for the next change. Progress
 * comes from server pushes and from callers of SetLocalUserAchievementProgress. CollectAchievement
 * and RespinDailyAchievement ask the server first and change the local data only afterwards. Reset
 * empties everything and starts the chain again.
 */
using Newtonsoft.Json;

namespace Velmora;

/// <summary>Permanent and daily goals, and the local player's progress.</summary>
[Service]
public sealed class AchievementManager : RLConfig
{
    private const string Pictures = "badges/",
        DefaultPicture = "daily-goals",
        Unknown = "AchievementIcon";
    /// <summary>
    /// Milliseconds added to the remaining time, so that the request goes out after the change and
    /// not just before it.
    /// </summary>
    private const int AfterReset = 100;

    private readonly Leagues _leagues;
    private readonly Config _config;
    private readonly IConfigLoader _configLoader;
    private readonly ILocalUser _localUser;
    private readonly IService _service;
    /// <summary>
    /// Holds permanent and daily goals together. Only isDailyAchievement tells them apart when the
    /// daily ones are replaced.
    /// </summary>
    private readonly Dictionary<string, AchievementConfig> _achievements = [];
    private readonly Dictionary<string, AchievementProgress> _playerProgress = [];
    /// <summary>
    /// The minimum means that no daily goals have loaded. Subtracting the server time from it wraps
    /// around: with a server time of 1 the remaining time is long.MaxValue.
    /// </summary>
    private long _expireTime = long.MinValue;
    private IDisposable? _dailyAchievementUpdate;
    /// <summary>
    /// Lets only one daily request run at a time. Reset must clear it, because a request dropped by
    /// the _start check never reaches the line that does.
    /// </summary>
    private bool _retrievingDailyGoals;
    /// <summary>
    /// Goes up with each Reset and Dispose. The loading methods copy it before they wait and drop
    /// the answer if it has changed since.
    /// </summary>
    private int _start;

    [Inject]
    private readonly Payments _payments = null!;

    public AchievementManager(
        Leagues leagues,
        Config config,
        IConfigLoader configLoader,
        ILocalUser localUser,
        IService service,
        SignalBus signalBus
    )
        : base(signalBus)
    {
        (_leagues, _config, _configLoader, _localUser, _service) = (leagues, config, configLoader, localUser, service);
        WaitForLeagues();
    }

    /// <summary>Milliseconds until the daily goals change. A very large number before the first ones have loaded.</summary>
    public long remainingTime => unchecked(_expireTime - _config.serverTime);

    public bool HasDailyGoals => _expireTime != long.MinValue;

    /// <summary>
    /// Starts from the progress records. A record without a definition is not counted, because null
    /// does not fit the pattern, and rival goals are left out.
    /// </summary>
    public int claimableCnt =>
        _playerProgress.Keys.Count(key => checkCanClaim(key) && getAchievementConfig(key) is { details.isRivalAchievement: false });

    /// <summary>
    /// The list is a copy, but its records are the shared ones.
    /// </summary>
    public List<AchievementProgress> playerProgress => [.. _playerProgress.Values];

    public AchievementConfig? getAchievementConfig(string key) => _achievements.GetValueOrDefault(key);

    public AchievementProgress? getAchievementProgress(string key) => _playerProgress.GetValueOrDefault(key);

    /// <summary>The steps of one goal, in ascending order.</summary>
    public List<AchievementConfig> getAchievementConfigGroup(string group) =>
        [
            .. _achievements
                .Values.Where(achievement => achievement.details.group == group)
                .OrderBy(achievement => achievement.details.count),
        ];

    /// <summary>
    /// Empty for an unknown key as well as for a goal without a trophy. AchievementBadgesList
    /// leaves out both.
    /// </summary>
    public string getCharacterName(string key) => getAchievementConfig(key)?.details.trophy ?? "";

    /// <summary>
    /// A trophy goes first, even for a daily goal. The group counts only for daily goals.
    /// </summary>
    public string getSpriteName(string key) =>
        getAchievementConfig(key)?.details switch
        {
            { trophy: { Length: > 0 } trophy } => trophy,
            { isDailyAchievement: true, group: { } group } => group,
            _ => Unknown,
        };

    /// <summary>The key of the goal's picture.</summary>
    public string GetSprite(string key)
    {
        var name = getSpriteName(key);
        // Picture keys are lower case: the trophy "Ace" gives "badges/ace".
        var picture = Pictures + name.ToLowerInvariant();
        if (App.Content.Has(picture))
            return picture;
        Log.Info($"No achievement icon found with name {name}. Falling back to default");
        return Pictures + DefaultPicture;
    }

    /// <summary>
    /// A goal can also be claimable through a stored "ACH_" value of 1, as long as it is not
    /// completed. With collect 0 and complete 0 that value decides; with complete 1 it is ignored.
    /// Without a progress record the answer is false.
    /// </summary>
    public bool checkCanClaim(string key) =>
        getAchievementProgress(key) is { } progress
        && (progress.canCollect || (!progress.isCompleted && VelmoraPrefs.Store.GetInt("ACH_" + key) == 1));

    public bool checkIsComplete(string key) => getAchievementProgress(key) is { isCompleted: true };

    // ---- loading

    private void WaitForLeagues()
    {
        // Subscribe before loading: a stored score may be sent meanwhile and reach a goal.
        ScriptMessage_AchievementProgress.Subscribe(TakePush).In(UntilReset);
        WaitForRequiredConfigs([_leagues], LoadAchievements);
    }

    public void LoadAchievements()
    {
        var start = _start;
        _configLoader.GetBlob<List<AchievementConfig>>(
            _config.achievementsMetaKey,
            _config.achievementsMetaVersion,
            achievements =>
            {
                if (start != _start)
                    return;
                // This removes the daily goals too, so they are requested again below. A missing
                // list counts as empty and still completes the loading.
                _achievements.Clear();
                AddAchievementConfigs(achievements ?? []);
                // Completes before the daily goals are there. HasDailyGoals tells when they are.
                RLInitComplete();
                RefreshDailyAchievements();
            }
        );
    }

    /// <summary>Requests the daily goals until the server answers.</summary>
    public async void RefreshDailyAchievements()
    {
        if (_retrievingDailyGoals)
            return;
        _retrievingDailyGoals = true;
        var start = _start;
        var reply = await AskUntilAnswered(_service, new LogEventRequest_GetDailyAchievements());
        if (reply != null && start == _start)
            ProcessDailyAchievementConfigs(reply);
    }

    /// <summary>
    /// A reply with errors leaves the goals and _expireTime as they were, but still clears the flag
    /// and fires the signal.
    /// </summary>
    public void ProcessDailyAchievementConfigs(LogEventResponse reply)
    {
        if (!reply.HasErrors)
        {
            // Without a reset time this is 0, which is in the past, so the next request follows
            // after AskAgain.
            _expireTime = reply.ScriptData?.GetLong("resetTime") ?? 0;
            // Collected into a list first, so that the dictionary is not changed while it is being
            // enumerated.
            foreach (var old in _achievements.Values.Where(achievement => achievement.details.isDailyAchievement).ToList())
                _achievements.Remove(old.key);
            AddAchievementConfigs(Definitions(reply));
        }
        // Load again when the goals change. The server decides when that is, whatever this device's clock says.
        _dailyAchievementUpdate?.Dispose();
        // With 5000 ms left the timer waits 5.1 seconds. At 0 or less it waits 60.
        _dailyAchievementUpdate = App
            .Timers.After(remainingTime > 0 ? (remainingTime + AfterReset) / 1000.0 : LoginRewardManager.AskAgain, RefreshDailyAchievements)
            .In(UntilReset);
        // Must be cleared before the timer fires, or the next refresh would return at once.
        _retrievingDailyGoals = false;
        _signalBus.Fire<AchievementUpdateSignal>();
    }

    /// <summary>
    /// Missing data and a missing list both give an empty sequence, so callers need no null check.
    /// </summary>
    private static IEnumerable<AchievementConfig> Definitions(LogEventResponse reply) =>
        reply.ScriptData is { } data ? RLDataUtilities.GetObjectListIfContainsKey<AchievementConfig>(data, "achievements") ?? [] : [];

    /// <summary>
    /// A later goal replaces an earlier one with the same key.
    /// </summary>
    public void AddAchievementConfigs(IEnumerable<AchievementConfig> achievements)
    {
        foreach (var achievement in achievements)
            _achievements[achievement.key] = achievement;
    }

    private void TakePush(ScriptMessage_AchievementProgress message)
    {
        var progress = message.Data is { } data
            ? RLDataUtilities.GetObjectListIfContainsKey<AchievementProgress>(data, "achievements")
            : null;
        // A push is merged into the known records, so goals it does not mention keep their
        // progress.
        SetLocalUserAchievementProgress(progress ?? [], clearProgress: false, updatePlayer: true);
    }

    /// <param name="clearProgress">The list is complete, so delete all other records.</param>
    /// <param name="updatePlayer">Also update the player's own list.</param>
    public void SetLocalUserAchievementProgress(IEnumerable<AchievementProgress> progress, bool clearProgress, bool updatePlayer)
    {
        if (clearProgress)
            _playerProgress.Clear();
        foreach (var record in progress)
        {
            // Replaces the whole record. Whoever holds the old object does not see the new values
            // and has to look it up again.
            _playerProgress[record.key] = record;
            if (updatePlayer)
                _localUser.UpdateAchievement(record);
        }
        _signalBus.Fire<AchievementUpdateSignal>();
    }

    // ---- collecting and exchanging

    /// <summary>Collects the reward of a reached goal. The server grants it; the caller shows it.</summary>
    public async void CollectAchievement(string key, Action<AchievementConfig> onComplete, Action<Error> onError)
    {
        // The definition is fetched before the request, so onComplete still gets it if the goals
        // are reloaded meanwhile.
        if (getAchievementConfig(key) is not { } achievement)
        {
            onError(new() { readableDescription = $"Achievement: {key} Not Found" });
            return;
        }
        if (await _payments.Claim(new LogEventRequest_CollectAchievement().Set_name(key)).OrWhyNot(onError) == null)
            return;
        // Looked up after the wait, because a push may have replaced the record. With collect 0
        // and complete 1, checkCanClaim turns false without waiting for a push.
        if (getAchievementProgress(key) is { } progress)
        {
            (progress.collect, progress.complete) = (0, 1);
            _localUser.UpdateAchievement(progress);
        }
        _signalBus.Fire(new AchievementClaimedSignal { achievement = achievement });
        onComplete(achievement);
    }

    /// <summary>Replaces a daily goal with another one, after the player has watched a video.</summary>
    public async void RespinDailyAchievement(string key, Action<AchievementConfig> onComplete, Action<Error> onError)
    {
        // The reason stays NoReply unless the server gives another one.
        var (why, start) = (Error.NoReply, App.Clock.RawTime);
        var reply = await _payments.Claim(new LogEventRequest_RespinDailyAchievement().Set_key(key)).OrWhyNot(reason => why = reason);
        if (reply == null)
        {
            // The server may have replaced the goal although its reply was lost, so load the daily goals.
            reply = RetriedCalls.IsTooLong(start) ? null : await _service.Ask(new LogEventRequest_GetDailyAchievements());
            if (reply == null)
            {
                // The new goal appears as soon as the server answers.
                RefreshDailyAchievements();
                why = Error.NoReply;
            }
            // The reloaded list shows what happened. If the old key is still in it, the goal was
            // not replaced and the first reason is reported. If the key is gone, the list serves
            // as the reply.
            if (reply is not { HasErrors: false } || Definitions(reply).Any(achievement => achievement.key == key))
            {
                onError(why);
                return;
            }
        }
        _achievements.Remove(key);
        _playerProgress.Remove(key);
        // A reloaded list also holds goals that are already known. If A and B were there, B was
        // replaced and the list has A and C, only C is added and passed to onComplete. ToList
        // finishes the filter before the loop changes the dictionary it reads.
        foreach (var achievement in Definitions(reply).Where(achievement => !_achievements.ContainsKey(achievement.key)).ToList())
        {
            _achievements[achievement.key] = achievement;
            onComplete(achievement);
        }
        _signalBus.Fire<AchievementUpdateSignal>();
    }

    public override void Reset()
    {
        // Ignore replies to earlier requests.
        _start++;
        _achievements.Clear();
        _playerProgress.Clear();
        (_expireTime, _retrievingDailyGoals) = (long.MinValue, false);
        // Goes back to WaitForLeagues and not just to LoadAchievements, because the push
        // subscription lasts only until the reset and has to be made again.
        InitAgainSoon(WaitForLeagues);
    }

    public override void Dispose()
    {
        // Replies that arrive after disposal are dropped like those after a reset.
        _start++;
        base.Dispose();
    }

    // ---- records

    public enum AchievementCategory
    {
        daily,
        pvp,
        round,
        saga,
        social,
        tournament,
        workout,
        quest,
        rival,
    }

    public sealed class AchievementConfig
    {
        public string key = "";
        public string name = "";
        public string description = "";
        public AchievementDetails details = new();
    }

    public sealed class AchievementDetails
    {
        public AchievementCategory category;
        public string? group;
        public string? trophy;
        public string? minigame;
        public string? genre;

        /// <summary>The number to reach.</summary>
        public int count;
        public int respin;
        public List<string>? tags;
        public int enable;
        public RewardConfig? rewards;

        /// <summary>
        /// Needs the tag "daily" and another category: a tagged pvp goal counts, one of the
        /// category daily does not.
        /// </summary>
        [JsonIgnore]
        public bool isDailyAchievement => Has("daily") && category != AchievementCategory.daily;

        [JsonIgnore]
        public bool isRivalAchievement => Has("rival");

        [JsonIgnore]
        public bool isReferral => Has("referral");

        [JsonIgnore]
        public bool isRepeatable => Has("repeatable");

        [JsonIgnore]
        public bool enabled => enable == 1;

        /// <summary>
        /// Compares whole tags with exact case. Without a tag list the answer is false.
        /// </summary>
        private bool Has(string tag) => tags?.Contains(tag) == true;
    }

    /// <summary>
    /// The two flags together give the state: complete 1 and collect 1 is reached with the reward
    /// waiting, complete 1 and collect 0 is collected. CollectAchievement changes the record in
    /// place.
    /// </summary>
    public sealed class AchievementProgress
    {
        public string key = "";
        public int progress;
        public int complete;

        /// <summary>1 when the reward can be collected.</summary>
        public int collect;

        [JsonIgnore]
        public bool isCompleted => complete == 1;

        [JsonIgnore]
        public bool canCollect => collect == 1;
    }
}
