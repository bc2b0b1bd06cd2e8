using Newtonsoft.Json;
using Newtonsoft.Json.Linq;

namespace Velmora;

/// <summary>The catalogue of built-in games, as it is stored and sent.</summary>
public sealed class VersionedMiniGameList
{
    public string? version;
    public List<MinigameDetails> miniGameList = [];

    /// <summary>The games of this build, for use without a server. The record is parsed again at each call.</summary>
    public static VersionedMiniGameList Shipped => Json.Read<VersionedMiniGameList>(Text.Value ?? "{}") ?? new();

    private static readonly Lazy<string?> Text = new(() =>
        new ShippedRecords(ShippedRecords.Folder, problem => Log.Error(problem)).Read("minigamesInventory")?.Text
    );
}

/// <summary>A configuration that is stored on the server and played by its id.</summary>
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

/// <summary>Counters of a game, and the player's purchases for it. There is one object for each game, which is updated in place.</summary>
public sealed class DynamicDetails
{
    public long playCount;
    public long likeCount;
    public long commentCount;

    /// <summary>Keys of the Game Lab assets that the player owns for this game.</summary>
    public List<string> unlockedAssets = [];

    /// <summary>Time of the last update in Unix milliseconds.</summary>
    [JsonIgnore]
    public long timeStamp;

    /// <summary>The server refused the last request.</summary>
    [JsonIgnore]
    public bool failed;
}

public sealed class MinigameGenre
{
    public string tag = "";
    public string? displayName;
    public string? iconUrl;
    public MinigameGenreFilter[]? filters;

    /// <summary>Path of the genre's list. A valid filter index adds that filter.</summary>
    public string BuildGenrePathString(int filterIndex) =>
        filters is not null && filterIndex >= 0 && filterIndex < filters.Length ? $"{tag}/{filters[filterIndex].tag}" : tag;
}

public sealed class MinigameGenreFilter
{
    public string tag = "";
    public string? displayName;
}

/// <summary>How the player can unlock a Game Lab asset or a decoration.</summary>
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

/// <summary>A Game Lab asset that is for sale.</summary>
public sealed class GameAssetStoreItem
{
    public string key = "";
    public UnlockType unlockType;

    /// <summary>The price.</summary>
    public int unlockValue;
}

/// <summary>One row of a game's leaderboard.</summary>
public sealed class MinigameLeaderboardData(RLData record) : LeaderboardDataResponse._LeaderboardData(record)
{
    public long? score => GetNumberValue("score");
}

/// <summary>The loaded pages of a leaderboard.</summary>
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

/// <summary>The player's own results in one game.</summary>
public sealed class PlayerMinigameInfo
{
    private List<MinigameLeaderboardData>? _leaderboardData;

    [JsonProperty]
    public string? minigame { get; private set; }

    [JsonProperty("allTime")]
    public long bestScore { get; private set; }

    [JsonProperty("weekly")]
    private JArray? _weekly { get; set; }

    /// <summary>The player's rows in the weekly leaderboards.</summary>
    [JsonIgnore]
    public IReadOnlyList<MinigameLeaderboardData> LeaderboardData =>
        _leaderboardData ??=
            _weekly
                ?.OfType<JObject>()
                .Select(entry => new MinigameLeaderboardData(RLObject.FromJson(entry.ToString(Formatting.None))!))
                .ToList()
            ?? [];
}
