namespace Velmora;

/// <summary>The pictures and collections that belong to the player.</summary>
[Service]
public sealed class PlayerAssetLibraryManager
{
    /// <summary>In the order of the server; new ones at the end.</summary>
    public List<PlayerAsset> allAssets { get; } = [];

    public IEnumerable<PlayerImageAsset> playerImageAssets => allAssets.OfType<PlayerImageAsset>();
    public IEnumerable<PlayerImageCollectionAsset> PlayerImageCollectionAssets => allAssets.OfType<PlayerImageCollectionAsset>();
}

public static class PlayerAssetOrder
{
    /// <summary>What was used last comes first, of equals the newest.</summary>
    public static IEnumerable<T> LastUsedFirst<T>(this IEnumerable<T> assets) where T : PlayerAsset =>
        assets.OrderByDescending(asset => asset.used).ThenByDescending(asset => asset.created);
}
