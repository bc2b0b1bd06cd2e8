/*
 * Loads the achievement definitions once the leagues are ready and keeps the local player's
 * progress by key. Progress comes in through SetLocalUserAchievementProgress, called directly or
 * by TakePush for messages from the server. It stores the records, passes them to the local user
 * if asked, and fires AchievementUpdateSignal. Reset empties both dictionaries and starts the
 * loading again.
 */
using Newtonsoft.Json;

namespace Velmora;

/// <summary>The achievements' definitions and the local player's progress on them.</summary>
[Service]
public sealed class AchievementManager : RLConfig
{
    private readonly Leagues _leagues;
    private readonly Config _config;
    private readonly IConfigLoader _configLoader;
    private readonly ILocalUser _localUser;
    private readonly Dictionary<string, AchievementConfig> _achievements = [];
    private readonly Dictionary<string, AchievementProgress> _playerProgress = [];

    public AchievementManager(Leagues leagues, Config config, IConfigLoader configLoader, ILocalUser localUser, SignalBus signalBus)
        : base(signalBus)
    {
        _leagues = leagues;
        _config = config;
        _configLoader = configLoader;
        _localUser = localUser;
        WaitForLeagues();
    }

    /// <summary>
    /// A new list at each read, so changing it does not affect the stored progress; the records in
    /// it are shared, though.
    /// </summary>
    public List<AchievementProgress> playerProgress => [.. _playerProgress.Values];

    /// <summary>
    /// Null for a key without a definition, so callers must check; the progress lookup below does
    /// the same.
    /// </summary>
    public AchievementConfig? getAchievementConfig(string key) => _achievements.GetValueOrDefault(key);
    public AchievementProgress? getAchievementProgress(string key) => _playerProgress.GetValueOrDefault(key);

    private void WaitForLeagues() => WaitForRequiredConfigs([_leagues], LoadAchievements);

    private void LoadAchievements() =>
        _configLoader.GetBlob<List<AchievementConfig>>(_config.achievementsMetaKey, _config.achievementsMetaVersion, achievements =>
        {
            // Replaces the old definitions completely. If a key occurs twice, the later one wins,
            // and a missing blob leaves the list empty but still completes the initialisation.
            _achievements.Clear();
            foreach (var achievement in achievements ?? []) _achievements[achievement.key] = achievement;
            // Removing the handler first keeps it subscribed just once, even when loading runs
            // again after a reset; otherwise each push would be handled twice.
            ScriptMessage_AchievementProgress.Listener -= TakePush;
            ScriptMessage_AchievementProgress.Listener += TakePush;
            RLInitComplete();
        });

    private void TakePush(ScriptMessage_AchievementProgress message)
    {
        var progress = message.Data is { } data
            ? RLDataUtilities.GetObjectListIfContainsKey<AchievementProgress>(data, "achievements")
            : null;
        // Merges the push: keys it does not mention keep their progress. A message without data
        // changes nothing but still fires the signal.
        SetLocalUserAchievementProgress(progress ?? [], clearProgress: false, updatePlayer: true);
    }

    /// <param name="clearProgress">The list is all there is.</param>
    /// <param name="updatePlayer">Also puts the records into the player's own list.</param>
    public void SetLocalUserAchievementProgress(IEnumerable<AchievementProgress> progress, bool clearProgress, bool updatePlayer)
    {
        if (clearProgress) _playerProgress.Clear();
        foreach (var record in progress)
        {
            // Replaces the whole record for this key instead of adding to its numbers.
            _playerProgress[record.key] = record;
            if (updatePlayer) _localUser.UpdateAchievement(record);
        }
        // Fired once after the loop, so listeners see the complete update.
        _signalBus.Fire<AchievementUpdateSignal>();
    }

    public override void Reset()
    {
        // Unsubscribed before clearing, so no push fills the dictionary until the definitions have
        // been loaded again.
        ScriptMessage_AchievementProgress.Listener -= TakePush;
        _achievements.Clear();
        _playerProgress.Clear();
        InitAgainSoon(WaitForLeagues);
    }

    public override void Dispose()
    {
        // The listener belongs to the message type, not to an instance, and would keep this object
        // alive and receiving pushes.
        ScriptMessage_AchievementProgress.Listener -= TakePush;
        base.Dispose();
    }

    // ---- records

    public enum AchievementCategory { daily, pvp, round, saga, social, tournament, workout, quest, rival }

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

        /// <summary>The amount to reach.</summary>
        public int count;
        public int respin;
        public List<string>? tags;
        public int enable;
        public RewardConfig? rewards;

        /// <summary>
        /// True for a "daily" tag on an achievement of another category: pvp tagged "daily" counts,
        /// while category daily itself does not.
        /// </summary>
        [JsonIgnore] public bool isDailyAchievement => Has("daily") && category != AchievementCategory.daily;
        [JsonIgnore] public bool isRivalAchievement => Has("rival");
        [JsonIgnore] public bool isReferral => Has("referral");
        [JsonIgnore] public bool isRepeatable => Has("repeatable");
        [JsonIgnore] public bool enabled => enable == 1;

        /// <summary>
        /// An achievement without a tag list has none of the tags.
        /// </summary>
        private bool Has(string tag) => tags?.Contains(tag) == true;
    }

    public sealed class AchievementProgress
    {
        public string key = "";
        public int progress;
        /// <summary>
        /// The server sends these flags as numbers; only exactly 1 counts as set in isCompleted and
        /// canCollect.
        /// </summary>
        public int complete;

        /// <summary>1: the reward waits to be collected.</summary>
        public int collect;

        [JsonIgnore] public bool isCompleted => complete == 1;
        [JsonIgnore] public bool canCollect => collect == 1;
    }
}
