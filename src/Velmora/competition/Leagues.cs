/*
 * Loads the league divisions once the player manager is ready and holds the local player's league
 * record. Server pushes and direct callers both go through SetLocalUserLeagueData, which replaces
 * the record, stores the end of the week and fires the signals. The bonus, pending reward and
 * pending history are worked out from that record at each read, so they need no updating of their
 * own. Reset drops everything and starts the loading again.
 */
using Newtonsoft.Json;

namespace Velmora;

public interface ILeagues : IRLConfig
{
    /// <summary>Seconds left in the week; negative once it is over.</summary>
    long LeagueRemainingTime { get; }
    Leagues.LocalLeagueUserData? LocalLeagueData { get; }
    IEnumerable<Leagues.LeagueDivision> DivisionInfoList { get; }
    bool areUnlocked { get; }

    /// <summary>Factor on all XP while the player stays in the division.</summary>
    float xpBonus { get; }
    Leagues.LeagueReward? pendingReward { get; }
    Leagues.LeagueHistory? pendingHistory { get; }
    Leagues.LeagueDivision? getLeagueDivisionInfo(int divisionId);
    void SetLocalUserLeagueData(RLData? leagueData);
}

/// <summary>The weekly leagues: their divisions and the local player's standing.</summary>
[Service]
public sealed class Leagues : RLConfig, ILeagues
{
    private readonly ILocalUser _localUser;
    private readonly Config _config;
    private readonly IConfigLoader _configLoader;
    private readonly PlayerManager _playerManager;
    private readonly List<LeagueDivision> _leagueDivisions = [];
    /// <summary>
    /// Set once the divisions are in. It stops a second load, and a second reply from adding them
    /// twice.
    /// </summary>
    private bool _hasInitialized;
    /// <summary>
    /// End of the week in seconds on the server's clock; 0 until league data arrives.
    /// </summary>
    private long _leagueResetTime;

    public Leagues(ILocalUser localUser, Config config, IConfigLoader configLoader, PlayerManager playerManager, SignalBus signalBus)
        : base(signalBus)
    {
        _localUser = localUser;
        _config = config;
        _configLoader = configLoader;
        _playerManager = playerManager;
        WaitForPlayers();
    }

    public LocalLeagueUserData? LocalLeagueData { get; private set; }
    /// <summary>
    /// serverTime is in milliseconds, hence the division: a reset time of 5000 and a server time of
    /// 4,400,000 leave 600 seconds.
    /// </summary>
    public long LeagueRemainingTime => _leagueResetTime - _config.serverTime / 1000;
    public IEnumerable<LeagueDivision> DivisionInfoList => _leagueDivisions;
    public bool areUnlocked => _localUser.iq >= _config.iqToUnlockLeagues;
    /// <summary>
    /// Without league data the factor is 1, which leaves XP unchanged.
    /// </summary>
    public float xpBonus => LocalLeagueData?.xpBonus ?? 1;
    /// <summary>
    /// The first reward in the list not yet claimed, or null. Only one is offered at a time; the
    /// next follows when this one's claimed is no longer 0.
    /// </summary>
    public LeagueReward? pendingReward => LocalLeagueData?.rewards?.FirstOrDefault(reward => reward.claimed == 0);
    public LeagueHistory? pendingHistory => LocalLeagueData?.history?.FirstOrDefault(week => week.viewed == 0);

    /// <summary>
    /// Null for an unknown id, and for every id until the divisions are loaded.
    /// </summary>
    public LeagueDivision? getLeagueDivisionInfo(int divisionId) => _leagueDivisions.FirstOrDefault(division => division.id == divisionId);

    private void WaitForPlayers() => WaitForRequiredConfigs([_playerManager], InitIfNecessary);

    /// <summary>
    /// Also serves as the retry after a failed load, so it checks whether another reply has
    /// succeeded in the meantime.
    /// </summary>
    private void InitIfNecessary()
    {
        if (!_hasInitialized)
            _configLoader.GetBlob<LeagueDivision[]>(_config.leagueDivisionsKey, _config.leagueDivisionsVersion, TakeDivisions);
    }

    private void TakeDivisions(LeagueDivision[]? divisions)
    {
        // A failed load is tried again later, and the service stays uninitialised until then. A
        // reply after a successful one is dropped.
        if (divisions == null) AskAgainLater(InitIfNecessary);
        if (divisions == null || _hasInitialized) return;
        _leagueDivisions.AddRange(divisions);
        _hasInitialized = true;
        // Subscribed only here, behind the _hasInitialized check, so there is one subscription for
        // each initialisation.
        ScriptMessage_LeaguesStatusUpdate.Listener += TakePush;
        RLInitComplete();
    }

    private void TakePush(ScriptMessage_LeaguesStatusUpdate message) => SetLocalUserLeagueData(message.Data);

    public void SetLocalUserLeagueData(RLData? leagueData)
    {
        if (leagueData == null) return;
        // A new object for each update, so fields absent from the new data do not keep last week's
        // values. Objects fetched earlier are not changed.
        LocalLeagueData = new LocalLeagueUserData(this);
        Json.FillWhatFits(leagueData.JSON, LocalLeagueData);
        _leagueResetTime = RLDataUtilities.GetLongIfContainsKey(leagueData, "leagueResetTime");
        // Fired after the record and the reset time are in place, so listeners can read both. An
        // unseen finished week is announced before the general update, and again with each update
        // until it has been viewed.
        if (pendingHistory != null) _signalBus.Fire<LeagueWeekComplete>();
        _signalBus.Fire<LocalLeaguesDataUpdated>();
    }

    public override void Reset()
    {
        ScriptMessage_LeaguesStatusUpdate.Listener -= TakePush;
        _leagueDivisions.Clear();
        // Must be cleared, or InitIfNecessary would skip the reload and leave the division list
        // empty.
        _hasInitialized = false;
        LocalLeagueData = null;
        _leagueResetTime = 0;
        InitAgainSoon(WaitForPlayers);
    }

    public override void Dispose()
    {
        // The listener belongs to the message type and would otherwise keep this object in use
        // after disposal.
        ScriptMessage_LeaguesStatusUpdate.Listener -= TakePush;
        base.Dispose();
    }

    // ---- records

    public sealed class LeagueDivision
    {
        /// <summary>0 is the lowest; a promotion raises it by 1.</summary>
        public int id;
        public string name = "";
        public int promote;
        public int demote;
        public LeaguePerk? perk;
        public RewardTier[] rewardTiers = [];
        /// <summary>
        /// The colours arrive as hex strings in private properties; the public ones below convert
        /// them at each read.
        /// </summary>
        [JsonProperty] private string? cellColor { get; set; }
        [JsonProperty("starColor")] private string? _starColorHex { get; set; }
        [JsonProperty("bannerColor")] private string? _bannerColorHex { get; set; }
        [JsonProperty("mainColor")] private string? _mainColorHex { get; set; }
        [JsonProperty("fontColor")] private string? _statColorHex { get; set; }

        [JsonIgnore] public Rgba background => Colour(cellColor);
        [JsonIgnore] public Rgba starColor => Colour(_starColorHex);
        [JsonIgnore] public Rgba bannerColor => Colour(_bannerColorHex);
        [JsonIgnore] public Rgba mainColor => Colour(_mainColorHex);
        [JsonIgnore] public Rgba fontColor => Colour(_statColorHex);

        /// <summary>
        /// Without a string from the server, randomColor is asked at each read, so two reads of the
        /// same property can differ.
        /// </summary>
        private static Rgba Colour(string? hex) => hex == null ? VelmoraPrefs.randomColor() : VelmoraPrefs.hexToColor(hex);
    }

    public sealed class LeaguePerk
    {
        /// <summary>A share: 0.1 is 10 % more.</summary>
        public float xpBonus;
        public string? minigame;
    }

    public sealed class RewardTier
    {
        public int minRank;
        public int coinReward;
        public int gemReward;
    }

    public class LeagueUserData
    {
        public string? week;
        public int division;
        public int cohort;
    }

    /// <summary>
    /// Takes the leagues to look up its division at read time, so the bonus is right even if the
    /// divisions load after the record.
    /// </summary>
    public sealed class LocalLeagueUserData(ILeagues leagues) : LeagueUserData
    {
        public List<LeagueReward>? rewards;
        public List<LeagueHistory>? history;
        public LeagueStatus? status;

        /// <summary>
        /// Turns the share into a factor: a perk of 0.1 gives 1.1. An unknown division or one
        /// without a perk gives 1.
        /// </summary>
        [JsonIgnore] public float xpBonus => 1 + (leagues.getLeagueDivisionInfo(division)?.perk?.xpBonus ?? 0);
    }

    public sealed class LeagueStatus
    {
        public int rank;
        public int divisionChange;
    }

    public sealed class LeagueReward
    {
        /// <summary>
        /// 0 means still to be claimed; pendingReward looks for that value.
        /// </summary>
        public int claimed;
        public string week = "";
        public RewardTier? tier;
    }

    public sealed class LeagueHistory
    {
        public string week = "";
        public string leaderboardId = "";

        /// <summary>1: promoted.</summary>
        public int divisionChange;
        /// <summary>
        /// 0 means that the player has not seen the result; pendingHistory picks the first such
        /// week.
        /// </summary>
        public int viewed;
    }
}
