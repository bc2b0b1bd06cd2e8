using System.ComponentModel;
using System.Text.RegularExpressions;
using Newtonsoft.Json;

namespace Velmora;

/// <summary>State of a player's own game in the Game Lab.</summary>
public enum MinigameState
{
    Modified,
    Saved,
    Complete,
    Published,
    Hidden,
}

/// <summary>How the player can unlock a game.</summary>
public enum MinigameUnlockType
{
    coins,
    gems,
    vip,
    starterpack,
    league,
    free,
}

/// <summary>Release status, in ascending order.</summary>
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

/// <summary>The catalogue record of one game. The game is built-in or made by a player.</summary>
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

    /// <summary>The text about this game in the promotional film. Null if the film does not show the game.</summary>
    public string? filmLine;

    /// <summary>Key of the built-in game that runs this record.</summary>
    public string? assetId;

    /// <summary>Paths relative to the image URL in the configuration.</summary>
    public string? iconUrl;
    public string? previewImageUrl;

    /// <summary>True if the creator has chosen these pictures. Null for older games, which keep the pictures that they have.</summary>
    public bool? iconIsChosen;
    public bool? previewIsChosen;
    public List<TutorialPageData> tutorialPages = [];
    public MinigameState state;
    public string? creatorId;
    public DateTime created;
    public DateTime modified;

    /// <summary>
    /// Id of a save that got no reply. The server may have received it. The id then shows that the save came from this device.
    /// </summary>
    public string? unansweredSave;

    [JsonProperty("isRemixable")]
    private bool? _isRemixable { get; set; }
    public string[]? remixHistory;

    /// <summary>Colour of the tile as "RRGGBB".</summary>
    public string? cellColor;

    [JsonProperty]
    private Dictionary<string, string> gameConfigs = [];

    [JsonProperty]
    private string favoritePresetsJson { get; set; } = "[]";

    /// <summary>The Game Lab assets of the game, each as "kind:name".</summary>
    public string[] assetManifest = [];
    public Dictionary<string, string> presetMapping = [];

    /// <summary>The creator has not changed the generated title.</summary>
    public bool HasDefaultTitle => title is not null && GeneratedTitle().IsMatch(title);

    /// <summary>The title for players. It replaces a generated one.</summary>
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

    /// <summary>Colour of the tile. If the record has none, each call returns another palette colour.</summary>
    [JsonIgnore]
    public Rgba background => cellColor is not null ? VelmoraPrefs.hexToColor(cellColor) : VelmoraPrefs.randomColor();

    public List<GameLabFavoritePreset> favoritePresets
    {
        get => Json.ReadWhatFits<List<GameLabFavoritePreset>>(favoritePresetsJson) ?? [];
        set => favoritePresetsJson = Json.Write(value);
    }

    [JsonIgnore]
    public string JSON => Json.Write(this);

    /// <summary>The data that is sent when the creator saves the game.</summary>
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

    /// <summary>Saves a changed configuration. Does nothing if its text is the same.</summary>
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

    /// <summary>Copies the record. The copy shares its maps and lists.</summary>
    public MinigameDetails Copy() => (MinigameDetails)MemberwiseClone();

    /// <summary>Copies the configuration, title and pictures of another record. Maps and lists are shared.</summary>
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
    /// The level is not in memory: it was left out of a list or removed to save memory. The catalogue loads it before a round and
    /// for the editor.
    /// </summary>
    [JsonIgnore]
    public bool LevelIsForgotten { get; private set; }

    [JsonProperty("levelIsLeftOut")]
    private bool _levelIsLeftOut
    {
        set => LevelIsForgotten = value;
    }

    /// <summary>Approximate number of letters in the level and its data. Short texts count more, because they need extra memory.</summary>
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
