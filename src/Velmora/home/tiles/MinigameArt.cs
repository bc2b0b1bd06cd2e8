namespace Velmora;

/// <summary>
/// Where the pictures of the catalogue are: drawings of stock games in the content, all others at the picture host. Paths may
/// come from other players' records.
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

    /// <summary>The things of a stock game without a ground, to stand freely on its colours.</summary>
    public static string? Things(MinigameDetails details) => Find("previews/", details.previewImageUrl);

    public static string Address(Config config, string path) => ImageHost.Below(config.minigameIconURL, path);

    /// <summary>A player's game has a roof and the face of its maker.</summary>
    public static void MadeBy(this GamePicture picture, Player? maker, MinigameDetails details) =>
        picture.MadeBy(maker?.portrait, RoofOf(details));

    /// <summary>The colour of a player's stalls, the same for all of them.</summary>
    public static Rgba RoofOf(string? maker) => Awnings[(maker ?? "").Sum(sign => sign) % Awnings.Length];

    public static Rgba RoofOf(MinigameDetails details) => RoofOf(details.creatorId);

    public static void Clear(this GamePicture picture)
    {
        picture.Art = "";
        picture.MadeBy(null, default);
    }

    /// <summary>Key of the drawing in that folder that a path names.</summary>
    public static string? Find(string folder, string? path)
    {
        if (string.IsNullOrEmpty(path))
            return null;
        var key = folder + Path.GetFileNameWithoutExtension(path);
        return App.Content.Has(key) ? key : null;
    }
}
