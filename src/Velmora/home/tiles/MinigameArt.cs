namespace Velmora;

/// <summary>
/// Finds the pictures of catalogue games: built-in sprites for stock games, the picture host for all others. Paths can come from other
/// players, so they are not trusted.
/// </summary>
public static class MinigameArt
{
    private static readonly Rgba[] Awnings = [Look.Coral, Look.Gold, Look.Mint, Look.Sky];

    public static string Icon(MinigameDetails details, Config config)
    {
        if (Find("tiles/", details.iconUrl) is { } drawing)
            return drawing;
        return details.IsPlayerGame && !string.IsNullOrEmpty(details.iconUrl)
            ? Address(config, details.iconUrl)
            : Find("tiles/", details.assetId) ?? "";
    }

    /// <summary>The sprite with the objects of a stock game, without a background; null when there is none.</summary>
    public static string? Things(MinigameDetails details) => Find("previews/", details.previewImageUrl);

    public static string Address(Config config, string path) => ImageHost.Below(config.minigameIconURL, path);

    /// <summary>Adds a roof and the maker's face to the picture of a player's game.</summary>
    public static void MadeBy(this GamePicture picture, Player? maker, MinigameDetails details) =>
        picture.MadeBy(maker?.portrait, RoofOf(details));

    /// <summary>The roof colour of a maker. All games of one maker have the same.</summary>
    public static Rgba RoofOf(string? maker) => Awnings[(maker ?? "").Sum(sign => sign) % Awnings.Length];

    public static Rgba RoofOf(MinigameDetails details) => RoofOf(details.creatorId);

    public static void Clear(this GamePicture picture)
    {
        picture.Art = "";
        picture.MadeBy(null, default);
    }

    /// <summary>The key of the sprite in this folder that a path refers to; null when there is none.</summary>
    public static string? Find(string folder, string? path)
    {
        if (string.IsNullOrEmpty(path))
            return null;
        var key = folder + Path.GetFileNameWithoutExtension(path);
        return App.Content.Has(key) ? key : null;
    }
}
