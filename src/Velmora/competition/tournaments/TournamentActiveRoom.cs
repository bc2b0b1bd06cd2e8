/*
 * Holds one tournament room read from JSON and combines it with the tournament it belongs to.
 * After deserializing, Init must be called: it supplies the config, whose serverTime drives status
 * and expiry, and looks up the tournament by _descriptor. Check IsKnown next, because most
 * properties at the end of the class read that tournament without a null check.
 */
using Newtonsoft.Json;

namespace Velmora;

/// <summary>A tournament room as the server sends it. Other properties come from the room's tournament.</summary>
public sealed class TournamentActiveRoom : ITournament
{
    /// <summary>
    /// Milliseconds before the end when entering closes. The rest of the time is for finishing games and sending results.
    /// </summary>
    public const long ResultsTime = 120_000;

    [JsonProperty("roomId")]
    public string tournamentId { get; private set; } = "";

    /// <summary>
    /// Json.NET fills private members only when they carry an attribute, so the JsonProperty on
    /// these must stay.
    /// </summary>
    [JsonProperty("descriptor")]
    private string _descriptor { get; set; } = "";

    [JsonProperty("status")]
    private TournamentStatus _status { get; set; }

    [JsonProperty("startDate")]
    private long _startDate { get; set; }

    /// <summary>
    /// Unix time in milliseconds, like _startDate and the server time it is compared with.
    /// </summary>
    [JsonProperty("endDate")]
    private long _endDate { get; set; }

    /// <summary>
    /// Mind the names: "entryCount" in the JSON is the number of the local player's entries, while
    /// the entryCount property is read from "playerCount".
    /// </summary>
    [JsonProperty("entryCount")]
    public int localPlayerEntryCount { get; private set; }

    /// <summary>The leaderboard updates this number too.</summary>
    [JsonProperty("playerCount")]
    public int entryCount { get; set; } = -1;

    [JsonProperty("rank")]
    public int? localPlayerRanking { get; private set; }

    [JsonProperty("reward")]
    public EarnedReward? rewardData { get; private set; }

    private ITournamentDescriptor? _tournamentConfig;
    private Config _config = null!;

    public sealed class EarnedReward
    {
        /// <summary>
        /// Without attributes, these fields are matched to the JSON by their own names, so renaming
        /// one breaks reading.
        /// </summary>
        public RewardConfig reward = new();

        /// <summary>When the player claimed it, as Unix time in milliseconds; null before.</summary>
        public long? claimed;
    }

    public void Init(TournamentManager manager, Config config)
    {
        _config = config;
        _tournamentConfig = manager.GetTournamentConfig(_descriptor);
    }

    /// <summary>False when the room's tournament is unknown. Such a room cannot be shown.</summary>
    [JsonIgnore]
    public bool IsKnown => _tournamentConfig != null;

    /// <summary>
    /// An active room turns to WaitingForResults once less than ResultsTime is left. With an end at
    /// 1,000,000 it is still Active at 880,000 and changes at 880,001. Other statuses pass through
    /// unchanged.
    /// </summary>
    [JsonIgnore]
    public TournamentStatus status =>
        _status == TournamentStatus.Active && _endDate < _config.serverTime + ResultsTime ? TournamentStatus.WaitingForResults : _status;

    [JsonIgnore]
    public DateTimeOffset startDate => DateTimeOffset.FromUnixTimeMilliseconds(_startDate);

    /// <summary>
    /// Nullable only because the interface is. Here there is always a value.
    /// </summary>
    [JsonIgnore]
    public DateTimeOffset? endDate => DateTimeOffset.FromUnixTimeMilliseconds(_endDate);

    [JsonIgnore]
    public bool isExpired => _config.serverTime >= _endDate;

    /// <summary>
    /// Expiry counts as well, so a room is complete after its end even while the server's last
    /// status is still Active.
    /// </summary>
    [JsonIgnore]
    public bool isComplete => status == TournamentStatus.Complete || isExpired;

    [JsonIgnore]
    public bool doesLocalPlayerHaveScore => localPlayerEntryCount > 0;

    /// <summary>
    /// Dots separate the parts of the code, so those in the descriptor are replaced: descriptor
    /// "a.b" and room "7" give "Tournaments_GDS.id.a_b.room.7".
    /// </summary>
    [JsonIgnore]
    public string leaderboardShortCode => $"Tournaments_GDS.id.{_descriptor.Replace('.', '_')}.room.{tournamentId}";

    /// <summary>
    /// Measured against the config's serverTime. The expiry check comes first, so the remaining
    /// time passed on is above zero.
    /// </summary>
    [JsonIgnore]
    public string formattedExpiration =>
        isExpired ? "Ended" : DateUtilities.FormatTimeSpanExpiration(TimeSpan.FromMilliseconds(_endDate - _config.serverTime)).TrimEnd();

    /// <summary>
    /// Null both when nothing was earned and when it was already claimed. A rank the server did not
    /// send is passed on as -1.
    /// </summary>
    public ITournamentReward? GetLocalPlayerReward() =>
        rewardData is { claimed: null } earned ? new TournamentReward(tournamentId, localPlayerRanking ?? -1, earned.reward) : null;

    // ---- from the tournament

    [JsonIgnore]
    public string descriptorId => _descriptor;

    /// <summary>
    /// Throws for an unknown room, as do the others with "!". JsonIgnore keeps these derived values
    /// out of the JSON.
    /// </summary>
    [JsonIgnore]
    public string category => _tournamentConfig!.category;

    [JsonIgnore]
    public string name => _tournamentConfig!.name;

    [JsonIgnore]
    public string description => _tournamentConfig!.description;

    [JsonIgnore]
    public string iconUrl => _tournamentConfig!.iconUrl;

    [JsonIgnore]
    public Rgba background => _tournamentConfig!.background;

    [JsonIgnore]
    public bool isActive => _tournamentConfig!.isActive;

    /// <summary>
    /// Works for an unknown room too. It then gives 0, which isSingleRoom takes as one room shared
    /// by all.
    /// </summary>
    [JsonIgnore]
    public int maximumPlayersPerRoom => _tournamentConfig?.maximumPlayersPerRoom ?? 0;

    [JsonIgnore]
    public int minSkillRank => _tournamentConfig!.minSkillRank;

    [JsonIgnore]
    public int maxSkillRank => _tournamentConfig!.maxSkillRank;

    [JsonIgnore]
    public int coinCostForLocalPlayerToEnter => _tournamentConfig!.coinCostForLocalPlayerToEnter;

    [JsonIgnore]
    public TournamentGameInfo[] games => _tournamentConfig!.games;

    [JsonIgnore]
    public IReadOnlyList<TournamentRewardTier> prizeTiers => _tournamentConfig!.prizeTiers;

    [JsonIgnore]
    public string ranking => _tournamentConfig!.ranking;
}
