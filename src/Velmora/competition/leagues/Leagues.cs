using Newtonsoft.Json;

namespace Velmora;

public interface ILeagues : IRLConfig
{
    /// <summary>Seconds left in the week; negative before the server has sent it.</summary>
    long LeagueRemainingTime { get; }
    Leagues.LocalLeagueUserData? LocalLeagueData { get; }
    IEnumerable<Leagues.LeagueDivision> DivisionInfoList { get; }
    bool areUnlocked { get; }

    /// <summary>Factor for all XP that the player earns in the current division.</summary>
    float xpBonus { get; }
    Leagues.LeagueReward? pendingReward { get; }
    Leagues.LeagueHistory? pendingHistory { get; }
    Leagues.LeagueDivision? getLeagueDivisionInfo(int divisionId);
    void SetLocalUserLeagueData(RLData? leagueData);

    /// <summary>Name of a group's leaderboard. Without user data it is the very first group.</summary>
    string CreateLeaderboardShortCode(string baseValue, Leagues.LeagueUserData? userData);

    /// <summary>
    /// Tells the server that the player has seen a finished week. With a reward to claim, returns true when it was granted.
    /// </summary>
    Task<bool> UpdateLeaguesStatus(string updateWeek, bool claimReward);
}

/// <summary>The weekly leagues: all divisions, and the local player's standing.</summary>
[Service]
public sealed class Leagues : RLConfig, ILeagues
{
    private const string BoardName = "LeaguePoints",
        Visited = "LandingPage - Leagues";
    private const long Week = 7 * 24 * 3600;

    [Inject]
    private readonly IService _service = null!;

    [Inject]
    private readonly Payments _payments = null!;

    [Inject]
    private readonly Leaderboard _leaderboard = null!;

    private readonly ILocalUser _localUser;
    private readonly Config _config;
    private readonly IConfigLoader _configLoader;
    private readonly PlayerManager _playerManager;
    private readonly List<LeagueDivision> _leagueDivisions = [];
    private bool _hasInitialized;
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
    public long LeagueRemainingTime
    {
        get
        {
            var left = _leagueResetTime - _config.serverTime / 1000;
            // The server sends the new week only with its first points, so count on until then.
            return left > 0 || _leagueResetTime == 0 ? left : Week + left % Week;
        }
    }
    public IEnumerable<LeagueDivision> DivisionInfoList => _leagueDivisions;
    public bool areUnlocked => _localUser.iq >= _config.iqToUnlockLeagues;
    public float xpBonus => LocalLeagueData?.xpBonus ?? 1;
    public LeagueReward? pendingReward => LocalLeagueData?.rewards?.FirstOrDefault(reward => reward.claimed == 0);
    public LeagueHistory? pendingHistory => LocalLeagueData?.history?.FirstOrDefault(week => week.viewed == 0);

    /// <summary>The reward of that week only, because another week may have ended meanwhile.</summary>
    internal LeagueReward? RewardOf(LeagueHistory? week) => pendingReward is { } reward && reward.week == week?.week ? reward : null;

    public LeagueDivision? getLeagueDivisionInfo(int divisionId) => _leagueDivisions.FirstOrDefault(division => division.id == divisionId);

    /// <summary>Whether the player has ever visited the leagues.</summary>
    internal bool WereVisited => LocalLeagueData?.history is { Count: > 0 } || VelmoraPrefs.Store.GetInt(Visited) > 0;

    // ---- boards

    public string CreateLeaderboardShortCode(string baseValue, LeagueUserData? userData) =>
        $"{baseValue}.cohort.{userData?.cohort ?? 0}.division.{userData?.division ?? 0}.week.{userData?.week ?? "2019-09"}";

    /// <param name="leaderboardShortcode">Null for the player's own group.</param>
    public Task<BoardPage<_LeaderboardEntry_LeaguePoints>?> SendLeaderboardRequest(
        string? leaderboardShortcode,
        int entryCnt,
        int offset
    ) =>
        _leaderboard.RetrieveLeaderboard(
            leaderboardShortcode ?? CurrentBoard,
            entryCnt,
            offset,
            record => new _LeaderboardEntry_LeaguePoints(record)
        );

    /// <summary>The player's own entry; empty when the player is not on the board, null when the request failed.</summary>
    public Task<IReadOnlyList<_LeaderboardEntry_LeaguePoints>?> RetrieveMyBoard(string? leaderboardShortcode) =>
        _leaderboard.RetrieveMyBoard(leaderboardShortcode ?? CurrentBoard, record => new _LeaderboardEntry_LeaguePoints(record));

    private string CurrentBoard => CreateLeaderboardShortCode(BoardName, LocalLeagueData);

    public async Task<bool> UpdateLeaguesStatus(string updateWeek, bool claimReward)
    {
        var request = new LogEventRequest_LeaguesStatusUpdate().Set_updateWeek(updateWeek).Set_viewedHistory(1);
        if (claimReward)
            request.Set_claimReward(1);
        if (!claimReward)
            return await _service.Ask(request) is { HasErrors: false };
        if (Error.Of(await _payments.Claim(request)) is not { } why)
            return true;
        Log.Error($"[Leagues] LeaguesStatusUpdate Error: {why} updateWeek: {updateWeek}");
        _signalBus.TellWhyNot(why, "Failed to claim reward: no connection", "Failed to claim reward:", safe: Refusals.RewardIsSafe);
        return false;
    }

    /// <summary>Marks a finished week as seen when it has no reward to claim.</summary>
    internal void See(LeagueHistory week)
    {
        if (week.viewed != 0)
            return;
        week.viewed = 1;
        _ = UpdateLeaguesStatus(week.week, false);
    }

    // ---- data from the server

    private void WaitForPlayers() => WaitForRequiredConfigs([_playerManager], InitIfNecessary);

    private void InitIfNecessary()
    {
        if (!_hasInitialized)
            _configLoader.GetBlob<LeagueDivision[]>(_config.leagueDivisionsKey, _config.leagueDivisionsVersion, TakeDivisions);
    }

    // The game works without the divisions, so retry in the background if they fail to load.
    private void TakeDivisions(LeagueDivision[]? divisions)
    {
        if (_hasInitialized)
            return;
        if (divisions == null)
        {
            AskAgainLater(InitIfNecessary);
        }
        else
        {
            _leagueDivisions.AddRange(divisions);
            _hasInitialized = true;
        }
        if (initComplete)
        {
            _signalBus.Fire<LocalLeaguesDataUpdated>();
            return;
        }
        ScriptMessage_LeaguesStatusUpdate.Subscribe(TakePush).In(UntilReset);
        RLInitComplete();
    }

    private void TakePush(ScriptMessage_LeaguesStatusUpdate message) => SetLocalUserLeagueData(message.Data);

    public void SetLocalUserLeagueData(RLData? leagueData)
    {
        if (leagueData == null)
            return;
        LocalLeagueData = new LocalLeagueUserData(this);
        Json.FillWhatFits(leagueData.JSON, LocalLeagueData);
        _leagueResetTime = RLDataUtilities.GetLongIfContainsKey(leagueData, "leagueResetTime");
        if (pendingHistory != null)
            _signalBus.Fire<LeagueWeekComplete>();
        _signalBus.Fire<LocalLeaguesDataUpdated>();
    }

    public override void Reset()
    {
        _leagueDivisions.Clear();
        _hasInitialized = false;
        LocalLeagueData = null;
        _leagueResetTime = 0;
        InitAgainSoon(WaitForPlayers);
    }

    // ---- records

    public sealed class LeagueDivision
    {
        /// <summary>0 is the lowest division; a promotion adds 1.</summary>
        public int id;
        public string name = "";
        public int promote;
        public int demote;
        public LeaguePerk? perk;
        public RewardTier[] rewardTiers = [];

        [JsonProperty]
        private string? cellColor { get; set; }

        [JsonProperty("starColor")]
        private string? _starColorHex { get; set; }

        [JsonProperty("bannerColor")]
        private string? _bannerColorHex { get; set; }

        [JsonProperty("mainColor")]
        private string? _mainColorHex { get; set; }

        [JsonProperty("fontColor")]
        private string? _statColorHex { get; set; }

        [JsonIgnore]
        public Rgba background => Colour(cellColor);

        [JsonIgnore]
        public Rgba starColor => Colour(_starColorHex);

        [JsonIgnore]
        public Rgba bannerColor => Colour(_bannerColorHex);

        [JsonIgnore]
        public Rgba mainColor => Colour(_mainColorHex);

        [JsonIgnore]
        public Rgba fontColor => Colour(_statColorHex);

        /// <summary>
        /// The last rank that is promoted and the last one that stays. In a group of less than 100 players the two ranks are percentages
        /// of the group.
        /// </summary>
        public (int Promote, int Demote) Lines(int total)
        {
            if (total >= 100)
                return (promote, demote);
            return (
                promote >= 1 ? Math.Max(1, promote * total / 100) : promote,
                demote < 100 ? Math.Min(total, (demote * total + 99) / 100) : demote
            );
        }

        /// <summary>The reward of a rank; null when it has none.</summary>
        public RewardTier? TierOf(long rank) => Array.Find(rewardTiers, tier => tier.minRank >= rank);

        private static Rgba Colour(string? hex) => hex == null ? VelmoraPrefs.randomColor() : VelmoraPrefs.hexToColor(hex);
    }

    public sealed class LeaguePerk
    {
        /// <summary>A fraction: 0.1 adds 10 %.</summary>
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

    public sealed class LocalLeagueUserData(ILeagues leagues) : LeagueUserData
    {
        public List<LeagueReward>? rewards;
        public List<LeagueHistory>? history;
        public LeagueStatus? status;

        [JsonIgnore]
        public float xpBonus => 1 + (leagues.getLeagueDivisionInfo(division)?.perk?.xpBonus ?? 0);
    }

    public sealed class LeagueStatus
    {
        public int rank;
        public int divisionChange;
    }

    public sealed class LeagueReward
    {
        public int claimed;
        public string week = "";
        public RewardTier? tier;
    }

    public sealed class LeagueHistory
    {
        public string week = "";
        public string leaderboardId = "";

        /// <summary>1 when the player was promoted.</summary>
        public int divisionChange;
        public int viewed;
    }
}

/// <summary>An entry on a league's leaderboard.</summary>
public sealed partial class _LeaderboardEntry_LeaguePoints
{
    public long Points => points ?? 0;
    public int Division => (int)(division ?? 0);
}
