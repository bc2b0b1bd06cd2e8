using Newtonsoft.Json;
using Newtonsoft.Json.Linq;

namespace Velmora;

/// <summary>The stock catalogue as it is stored and sent.</summary>
public sealed class VersionedMiniGameList
{
    public string? version;
    public List<MinigameDetails> miniGameList = [];

    /// <summary>The games of this build, for whoever has no server to ask. Read anew each time.</summary>
    public static VersionedMiniGameList Shipped => Json.Read<VersionedMiniGameList>(Text.Value ?? "{}") ?? new();

    private static readonly Lazy<string?> Text = new(() =>
        new ShippedRecords(ShippedRecords.Folder, problem => Log.Error(problem)).Read("minigamesInventory")?.Text
    );
}

/// <summary>A configuration that lies on the server and is played by its id.</summary>
public sealed class InstantGameConfig
{
    [JsonProperty("id")]
    public string Id { get; private set; } = "";

    [JsonProperty("minigame")]
    public string? Minigame { get; private set; }

    [JsonProperty("configJson")]
    public string? ConfigJson { get; private set; }

    [JsonProperty("favorite")]
    public bool Favorite { get; private set; }
}

/// <summary>
/// Live counters of a game and what the player owns for it. There is one object for each game, updated in place.
/// </summary>
public sealed class DynamicDetails
{
    public long playCount;
    public long likeCount;
    public long commentCount;

    /// <summary>Keys of the Game Lab pieces the player owns for this game.</summary>
    public List<string> unlockedAssets = [];

    /// <summary>When they were fetched, in Unix milliseconds.</summary>
    [JsonIgnore]
    public long timeStamp;

    /// <summary>The last answer was a refusal.</summary>
    [JsonIgnore]
    public bool failed;
}

public sealed class MinigameGenre
{
    public string tag = "";
    public string? displayName;
    public string? iconUrl;
    public MinigameGenreFilter[]? filters;

    /// <summary>The genre's list path; with a valid filter index that filter's.</summary>
    public string BuildGenrePathString(int filterIndex) =>
        filters is not null && filterIndex >= 0 && filterIndex < filters.Length ? $"{tag}/{filters[filterIndex].tag}" : tag;
}

public sealed class MinigameGenreFilter
{
    public string tag = "";
    public string? displayName;
}

/// <summary>How a Game Lab piece or a decoration is unlocked.</summary>
public enum UnlockType
{
    free,
    coins,
    gems,
    video,
    league,
    calendar,
    iq,
    none,
}

/// <summary>A Game Lab piece on sale.</summary>
public sealed class GameAssetStoreItem
{
    public string key = "";
    public UnlockType unlockType;

    /// <summary>The price.</summary>
    public int unlockValue;
}

/// <summary>A row of a game's leaderboard.</summary>
public sealed class MinigameLeaderboardData(RLData record) : LeaderboardDataResponse._LeaderboardData(record)
{
    public long? score => GetNumberValue("score");
}

/// <summary>The pages of one leaderboard that are here already.</summary>
public sealed class MinigameLeaderboardInfo
{
    private readonly List<MinigameLeaderboardData> _entries = [];

    public IReadOnlyList<MinigameLeaderboardData> Entries => _entries;
    public bool IsFullyLoaded { get; set; }
    public string? PagingToken { get; set; }

    public void AddEntries(IEnumerable<MinigameLeaderboardData> entries) => _entries.AddRange(entries);

    public void Reset()
    {
        _entries.Clear();
        PagingToken = null;
        IsFullyLoaded = false;
    }
}

/// <summary>The player's own record of one game.</summary>
public sealed class PlayerMinigameInfo
{
    private List<MinigameLeaderboardData>? _leaderboardData;

    [JsonProperty]
    public string? minigame { get; private set; }

    [JsonProperty("allTime")]
    public long bestScore { get; private set; }

    [JsonProperty("weekly")]
    private JArray? _weekly { get; set; }

    /// <summary>The entries of the weekly leaderboards.</summary>
    [JsonIgnore]
    public IReadOnlyList<MinigameLeaderboardData> LeaderboardData =>
        _leaderboardData ??=
            _weekly
                ?.OfType<JObject>()
                .Select(entry => new MinigameLeaderboardData(RLObject.FromJson(entry.ToString(Formatting.None))!))
                .ToList()
            ?? [];
}
