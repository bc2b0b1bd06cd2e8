using System.ComponentModel;
using System.Text.RegularExpressions;
using Newtonsoft.Json;

namespace Velmora;

/// <summary>Life of a player-made game in the Game Lab.</summary>
public enum MinigameState
{
    Modified,
    Saved,
    Complete,
    Published,
    Hidden,
}

/// <summary>How a game is unlocked.</summary>
public enum MinigameUnlockType
{
    coins,
    gems,
    vip,
    starterpack,
    league,
    free,
}

/// <summary>Ordered: a higher value is further released.</summary>
public enum MiniGameReleaseStatus
{
    Inactive,
    Internal,
    External,
    Released,
}

public enum MinigameGameType
{
    Stock,
    Private,
    Published,
    Modded,
}

/// <summary>The catalogue's record of one game, stock or player-made.</summary>
public partial class MinigameDetails
{
    private const string DefaultDifficulty = "Easy";
    private const string CustomDifficulty = "Custom";
    private const int ShortText = 30;

    public static readonly IReadOnlyDictionary<string, MiniGameReleaseStatus> ReleaseStatusDictionary = new Dictionary<
        string,
        MiniGameReleaseStatus
    >
    {
        ["inactive"] = MiniGameReleaseStatus.Inactive,
        ["internal"] = MiniGameReleaseStatus.Internal,
        ["external"] = MiniGameReleaseStatus.External,
        ["released"] = MiniGameReleaseStatus.Released,
    };

    [DefaultValue("")]
    public string key = "";
    public string? category;

    [JsonProperty("systemTags")]
    public List<string> genreTags = [];
    public MinigameUnlockType unlockType;
    public string? status;
    public bool recentlyUnlocked;
    public string? title;
    public string? description;

    /// <summary>What the film about the games says of this one; without it the game is not in the film.</summary>
    public string? filmLine;

    /// <summary>Key of the stock game that plays this record.</summary>
    public string? assetId;

    /// <summary>Relative to the image address of the configuration, like the preview.</summary>
    public string? iconUrl;
    public string? previewImageUrl;

    /// <summary>Whether its maker has chosen them himself. Games from before this was noted keep the pictures that they have.</summary>
    public bool? iconIsChosen;
    public bool? previewIsChosen;
    public List<TutorialPageData> tutorialPages = [];
    public MinigameState state;
    public string? creatorId;
    public DateTime created;
    public DateTime modified;

    /// <summary>
    /// The id of a save that has not succeeded. The server may have it all the same, and knows by this id that no other device made it.
    /// </summary>
    public string? unansweredSave;

    [JsonProperty("isRemixable")]
    private bool? _isRemixable { get; set; }
    public string[]? remixHistory;

    /// <summary>Tile colour, "RRGGBB".</summary>
    public string? cellColor;

    [JsonProperty]
    private Dictionary<string, string> gameConfigs = [];

    [JsonProperty]
    private string favoritePresetsJson { get; set; } = "[]";

    /// <summary>Game Lab pieces in use, each "kind:name".</summary>
    public string[] assetManifest = [];
    public Dictionary<string, string> presetMapping = [];

    /// <summary>The title is the generated one, never changed by its maker.</summary>
    public bool HasDefaultTitle => title is not null && GeneratedTitle().IsMatch(title);

    /// <summary>For people: a name that the server made up is none.</summary>
    [JsonIgnore]
    public string ShownTitle => HasDefaultTitle ? "My new game" : title ?? "";

    public bool IsPlayerGame => !string.IsNullOrEmpty(creatorId);

    [JsonIgnore]
    public bool isRemixable => _isRemixable ?? false;

    public MinigameGameType GameType =>
        string.IsNullOrWhiteSpace(creatorId) ? MinigameGameType.Stock
        : state == MinigameState.Published ? MinigameGameType.Published
        : MinigameGameType.Private;

    public bool ContainsCustomImageAsset => assetManifest.Any(entry => entry.StartsWith("image:", StringComparison.Ordinal));

    [JsonIgnore]
    public string? modIconURL => iconUrl?.Replace(".png", "Mod.png");

    public MiniGameReleaseStatus releaseStatus =>
        ReleaseStatusDictionary.GetValueOrDefault(string.IsNullOrEmpty(status) ? "internal" : status, MiniGameReleaseStatus.Inactive);

    public bool isFree => unlockType == MinigameUnlockType.free;

    /// <summary>Tile colour; a record without one gets another palette colour at each reading.</summary>
    [JsonIgnore]
    public Rgba background => cellColor is not null ? VelmoraPrefs.hexToColor(cellColor) : VelmoraPrefs.randomColor();

    public List<GameLabFavoritePreset> favoritePresets
    {
        get => Json.ReadWhatFits<List<GameLabFavoritePreset>>(favoritePresetsJson) ?? [];
        set => favoritePresetsJson = Json.Write(value);
    }

    [JsonIgnore]
    public string JSON => Json.Write(this);

    /// <summary>What the server stores when the maker saves the game.</summary>
    [JsonIgnore]
    public RLData ParamObject =>
        new RLRequestData()
            .Add("key", key)
            .Add("title", title)
            .Add("iconUrl", iconUrl)
            .Add("cellColor", cellColor)
            .Add("previewImageUrl", previewImageUrl)
            .Add("description", description)
            .Add("gameConfigs", gameConfigs)
            .Add("state", state)
            .Add("presetMapping", presetMapping)
            .Add("favoritePresetsJson", favoritePresetsJson)
            .Add("assetManifest", assetManifest)
            .Add("isRemixable", isRemixable);

    public string? GetGameConfigJson() =>
        gameConfigs.TryGetValue(DefaultDifficulty, out var easy) ? easy : gameConfigs.Values.FirstOrDefault();

    public T GetGameConfig<T>()
        where T : new() => DeserializeConfigJson<T>(GetGameConfigJson());

    public static T DeserializeConfigJson<T>(string? json)
        where T : new() => string.IsNullOrEmpty(json) ? new T() : Json.ReadWhatFits<T>(json, LevelLimits.Text) ?? new T();

    /// <summary>Stores a changed configuration; one that writes to the same text changes nothing.</summary>
    public void UpdateConfig<T>(T config)
        where T : notnull
    {
        var json = Json.Write(config);
        if (json == GetGameConfigJson())
            return;
        SetGameConfigJson(json);
        state = MinigameState.Modified;
    }

    public void ApplyTheme(GameLabTemplateTheme theme)
    {
        SetGameConfigJson(theme.config);
        presetMapping = theme.presetMapping;
    }

    /// <summary>For one that is another only by its own members; maps and lists are shared.</summary>
    public MinigameDetails Copy() => (MinigameDetails)MemberwiseClone();

    /// <summary>Copies how the game plays and how it is presented; maps and lists are shared.</summary>
    public void ApplyDetails(MinigameDetails other)
    {
        SetGameConfigJson(other.GetGameConfigJson());
        presetMapping = other.presetMapping;
        title = other.title;
        description = other.description;
        iconUrl = other.iconUrl;
        previewImageUrl = other.previewImageUrl;
        tutorialPages = other.tutorialPages;
    }

    /// <summary>
    /// The level and all that belongs to it did not come with a list, or were given up for others; the catalogue fetches them before a round,
    /// and for the editor.
    /// </summary>
    [JsonIgnore]
    public bool LevelIsForgotten { get; private set; }

    [JsonProperty("levelIsLeftOut")]
    private bool _levelIsLeftOut
    {
        set => LevelIsForgotten = value;
    }

    /// <summary>Letters of the level and of all that belongs to it, roughly: short texts take more room than theirs.</summary>
    [JsonIgnore]
    public int LevelSize =>
        _levelSize ??=
            gameConfigs.Values.Sum(level => level?.Length ?? 0)
            + favoritePresetsJson.Length
            + presetMapping.Sum(preset => ShortText + preset.Key.Length + (preset.Value?.Length ?? 0))
            + assetManifest.Sum(asset => ShortText + (asset?.Length ?? 0));

    private int? _levelSize;

    public void ForgetLevel()
    {
        TakeLevel(new());
        LevelIsForgotten = true;
    }

    public void TakeLevel(MinigameDetails other)
    {
        (gameConfigs, favoritePresetsJson) = (other.gameConfigs, other.favoritePresetsJson);
        (presetMapping, assetManifest, LevelIsForgotten) = (other.presetMapping, other.assetManifest, false);
        _levelSize = null;
    }

    private void SetGameConfigJson(string? json)
    {
        gameConfigs[DefaultDifficulty] = json ?? "";
        gameConfigs.Remove(CustomDifficulty);
    }

    [GeneratedRegex("(New_).*[a-zA-z]_[0-9]{4,5}")]
    private static partial Regex GeneratedTitle();
}
