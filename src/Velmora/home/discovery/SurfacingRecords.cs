using Newtonsoft.Json;

namespace Velmora;

/// <summary>Where the entries of a discovery list come from.</summary>
public enum MinigameSurfacingListType
{
    Remote,
    Favorites,
    Recent,
    MyCreations,
    Stock,
    Genre,
    Remix,
}

public enum MinigameSurfacingDisplayType
{
    Default,
    Banner,
}

/// <summary>One list of games: a row or a tab of the games screen.</summary>
public sealed class SurfacingListData
{
    public const string DefaultSubType = "Default";

    public MinigameSurfacingListType listType;
    public MinigameSurfacingDisplayType displayType;
    public string key = "",
        displayName = "",
        iconUrlOn = "",
        iconUrlOff = "",
        subType = DefaultSubType;
    public int pageSize;

    /// <summary>Keys of genres begin with "g_"; a type's own name is that type; all others are lists of the server.</summary>
    public static MinigameSurfacingListType ParseListType(string listKey) =>
        listKey.StartsWith("g_", StringComparison.Ordinal) ? MinigameSurfacingListType.Genre
        : Enum.TryParse<MinigameSurfacingListType>(listKey, out var type) && Enum.IsDefined(type) ? type
        : MinigameSurfacingListType.Remote;
}

/// <summary>One game of a list, with the words that promote it.</summary>
public sealed class SurfacingItemInfo
{
    public string key = "";
    public string? metadataJson;

    [JsonIgnore]
    public MinigameDetails? minigameDetails;
}

public sealed class PromoItemData
{
    public string? tagText,
        tagColor,
        title,
        bannerImageUrl;

    [JsonIgnore]
    public Rgba TagColor => tagColor == null ? VelmoraPrefs.randomColor() : VelmoraPrefs.hexToColor(tagColor);
}
