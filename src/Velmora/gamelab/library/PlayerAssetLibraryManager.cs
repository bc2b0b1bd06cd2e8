namespace Velmora;

/// <summary>The pictures and collections that belong to the player.</summary>
[Service]
public sealed class PlayerAssetLibraryManager(IService _service, SignalBus _signalBus)
{
    /// <summary>In the order of the server; new ones at the end.</summary>
    public List<PlayerAsset> allAssets { get; } = [];

    public IEnumerable<PlayerImageAsset> playerImageAssets => allAssets.OfType<PlayerImageAsset>();
    public IEnumerable<PlayerImageCollectionAsset> PlayerImageCollectionAssets => allAssets.OfType<PlayerImageCollectionAsset>();

    public async void RemoveAsset(PlayerAsset asset)
    {
        var entry = new RLRequestData().AddString("id", asset.id).AddString("assetType", asset.assetType.ToString());
        var reply = await _service.Ask(new LogEventRequest_AssetLibraryRequest().Set_action("Remove").Set_params(entry));
        if (reply is not { HasErrors: false })
        {
            _signalBus.Fire(new AlertSignal("Failed to remove asset from library").SetTimer(2));
            return;
        }
        allAssets.Remove(asset);
        _signalBus.Fire(new PlayerAssetRemovedSignal(asset));
    }
}

public static class PlayerAssetOrder
{
    /// <summary>What was used last comes first, of equals the newest.</summary>
    public static IEnumerable<T> LastUsedFirst<T>(this IEnumerable<T> assets) where T : PlayerAsset =>
        assets.OrderByDescending(asset => asset.used).ThenByDescending(asset => asset.created);
}
