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

/// <summary>One list of games: a row or a tab of the discovery screen.</summary>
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

    /// <summary>
    /// Keys that start with "g_" are genres, names of this enum are the type itself, and all others are lists on the server.
    /// </summary>
    public static MinigameSurfacingListType ParseListType(string listKey) =>
        listKey.StartsWith("g_", StringComparison.Ordinal) ? MinigameSurfacingListType.Genre
        : Enum.TryParse<MinigameSurfacingListType>(listKey, out var type) && Enum.IsDefined(type) ? type
        : MinigameSurfacingListType.Remote;
}

/// <summary>One game of a list, with the text that promotes it.</summary>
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
