namespace Velmora;

/// <summary>Finds the pictures of the catalogue in the content. Paths come from records, so only their file names are looked up.</summary>
public static class MinigameArt
{
    public static string Icon(MinigameDetails details) => Find("tiles/", details.iconUrl) ?? Find("tiles/", details.assetId) ?? "";

    /// <summary>The game's things without a ground, to stand freely on its colours.</summary>
    public static string? Preview(MinigameDetails details) => Find("previews/", details.previewImageUrl);

    private static string? Find(string folder, string? path)
    {
        if (string.IsNullOrEmpty(path)) return null;
        var key = folder + Path.GetFileNameWithoutExtension(path[(path.LastIndexOf('/') + 1)..]);
        return App.Content.Has(key) ? key : null;
    }
}
