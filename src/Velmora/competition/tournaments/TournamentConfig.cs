/*
 * Holds one tournament as read from the server's JSON and derives from it what the screens show.
 * Json.NET fills the properties marked JsonProperty, including those with private setters. Config
 * and Payments are not part of the JSON and have to be assigned afterwards. Until then isActive is
 * false and the entry price ignores an entry that is already paid.
 */
using Newtonsoft.Json;

namespace Velmora;

public static class TournamentCategory
{
    public const string PARTICIPANTS_15 = "15 PLAYERS PER ROOM",
        UNLIMITED_PARTICIPANTS = "UNLIMITED PARTICIPANTS";

    /// <summary>Rooms that last less than an hour.</summary>
    public const string Short = "Test";
}

/// <summary>A tournament as the server sends it.</summary>
public sealed class TournamentConfig : ITournamentDescriptor
{
    /// <summary>
    /// One hour in milliseconds, the unit in which duration is compared with it.
    /// </summary>
    private const long ShortestRoom = 3_600_000;

    [JsonProperty("id")]
    public string descriptorId { get; private set; } = "";

    [JsonProperty]
    public string name { get; private set; } = "";

    [JsonProperty]
    public string description { get; private set; } = "";

    [JsonProperty("iconurl")]
    public string iconUrl { get; private set; } = "";

    [JsonProperty]
    private string? cellColor { get; set; }

    [JsonProperty("minLevel")]
    public int minSkillRank { get; private set; }

    [JsonProperty("maxLevel")]
    public int maxSkillRank { get; private set; }

    [JsonProperty]
    private RewardConfig? cost { get; set; }

    [JsonProperty]
    private long startDate { get; set; }

    /// <summary>Unix time in milliseconds; 0 for never.</summary>
    [JsonProperty]
    public long deactivateDate { get; private set; }

    [JsonProperty]
    private long duration { get; set; }

    [JsonProperty("maxEntries")]
    public int maximumPlayersPerRoom { get; private set; }

    [JsonProperty]
    public string ranking { get; private set; } = "";

    [JsonProperty("prizeTiers")]
    private List<TournamentRewardTier> _prizeTiers = [];

    [JsonProperty]
    public TournamentGameInfo[] games { get; private set; } = [];

    /// <summary>Provides the server's time.</summary>
    [JsonIgnore]
    public Config? Config { private get; set; }

    /// <summary>Knows whether the player has paid for an entry without playing its first game.</summary>
    [JsonIgnore]
    public Payments? Payments { private get; set; }

    [JsonIgnore]
    public IReadOnlyList<TournamentRewardTier> prizeTiers => _prizeTiers;

    /// <summary>
    /// An entry that is paid but not yet used makes the next one free. Otherwise the coin price
    /// applies, and a record without a cost counts as 0.
    /// </summary>
    [JsonIgnore]
    public int coinCostForLocalPlayerToEnter =>
        Payments?.IsUnused(TournamentManager.PurchaseOf(descriptorId)) == true ? 0 : cost?.coins ?? 0;

    /// <summary>
    /// Without a cellColor each read draws a new random colour, so a caller that needs a stable one
    /// must keep the result.
    /// </summary>
    [JsonIgnore]
    public Rgba background => cellColor == null ? VelmoraPrefs.randomColor() : VelmoraPrefs.hexToColor(cellColor);

    /// <summary>
    /// Both limits are inclusive. With startDate 1000 and deactivateDate 2000, it is active at 1000
    /// and at 2000 but not at 2001. With deactivateDate 0 it stays active from 1000 on.
    /// </summary>
    [JsonIgnore]
    public bool isActive => Config is { serverTime: var now } && now >= startDate && (deactivateDate == 0 || deactivateDate >= now);

    /// <summary>
    /// The duration is tested first, so a room of 1,800,000 ms is Short even when it has no player
    /// limit.
    /// </summary>
    [JsonIgnore]
    public string category =>
        duration < ShortestRoom ? TournamentCategory.Short
        : maximumPlayersPerRoom < 1 ? TournamentCategory.UNLIMITED_PARTICIPANTS
        : TournamentCategory.PARTICIPANTS_15;
}
