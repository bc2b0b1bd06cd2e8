namespace Velmora;

/// <summary>The player's own pictures and collections, as confirmed by the server.</summary>
[Service(Eager = true)]
public sealed class PlayerAssetLibraryManager : RLConfig
{
    private readonly IService _service;
    private readonly ILocalUser _localUser;

    public PlayerAssetLibraryManager(IService service, ILocalUser localUser, SignalBus signalBus)
        : base(signalBus)
    {
        (_service, _localUser) = (service, localUser);
        WaitForPlayer();
    }

    /// <summary>In the order of the server. New ones are added at the end.</summary>
    public List<PlayerAsset> allAssets { get; } = [];

    public IEnumerable<PlayerImageAsset> playerImageAssets => allAssets.OfType<PlayerImageAsset>();
    public IEnumerable<PlayerImageCollectionAsset> PlayerImageCollectionAssets => allAssets.OfType<PlayerImageCollectionAsset>();

    private void WaitForPlayer() => WaitForRequiredConfigs([_localUser], LoadAssets);

    private async void LoadAssets()
    {
        var reply = await AskUntilAnswered(_service, new LogEventRequest_AssetLibraryRequest().Set_action("List"));
        if (reply == null)
            return;
        if (reply.HasErrors)
            Log.Error("[AssetLibrary] Failed to Load Player Asset Library: " + reply.Errors?.JSON);
        foreach (var entry in reply.ScriptData?.GetRLDataList("playerAssets") ?? [])
        {
            PlayerAsset? asset = entry.GetString("assetType") switch
            {
                nameof(AssetType.Image) => new PlayerImageAsset(),
                nameof(AssetType.ImageCollection) => new PlayerImageCollectionAsset(),
                _ => null,
            };
            if (asset != null && Fill(asset, entry))
                Put(asset);
        }
        RLInitComplete();
    }

    /// <param name="fileName">File name of a picture that the player has uploaded.</param>
    public void AddImage(string fileName) => CreateLibraryAsset(new PlayerImageAsset { fileName = fileName });

    /// <param name="imageIds">File names of pictures in the library.</param>
    public void AddImageCollection(string displayName, string[] imageIds) =>
        CreateLibraryAsset(new PlayerImageCollectionAsset { displayName = displayName, fileNames = imageIds });

    public async void CreateLibraryAsset(PlayerAsset asset)
    {
        if (await Ask("Create", asset, "Failed to add asset to library") is not { } reply)
            return;
        Fill(asset, reply.ScriptData?.GetRLData("libraryAsset"));
        Put(asset);
        _signalBus.Fire(new PlayerAssetAddedSignal(asset));
    }

    // An asset that was created while the list was loading may be in the list already.
    private void Put(PlayerAsset asset)
    {
        if (allAssets.TrueForAll(known => known.id != asset.id))
            allAssets.Add(asset);
    }

    /// <summary>Changes the collection after the server has stored it. If that fails, the collection stays as it was.</summary>
    public async void UpdateImageCollection(PlayerImageCollectionAsset collection, string displayName, string[] imageIds)
    {
        var changed = new PlayerImageCollectionAsset
        {
            id = collection.id,
            displayName = displayName,
            fileNames = imageIds,
        };
        if (await Ask("UpdateCollection", changed, "Failed to update collection") is not { } reply)
            return;
        Fill(collection, reply.ScriptData?.GetRLData("libraryAsset"));
        _signalBus.Fire(new PlayerAssetUpdatedSignal(collection));
    }

    public async void RemoveAsset(PlayerAsset asset)
    {
        if (await Ask("Remove", asset, "Failed to remove asset from library") == null)
            return;
        allAssets.Remove(asset);
        _signalBus.Fire(new PlayerAssetRemovedSignal(asset));
    }

    /// <summary>Returns null after a failure, and tells the player.</summary>
    private Task<LogEventResponse?> Ask(string action, PlayerAsset asset, string failure) =>
        _service
            .AskWithRetry(new LogEventRequest_AssetLibraryRequest().Set_action(action).Set_params(asset.AssetData))
            .OrWhyNot(why => _signalBus.TellWhyNot(why, failure));

    private static bool Fill(PlayerAsset asset, RLData? entry) => entry != null && Json.FillWhatFits(entry.JSON, asset);

    public override void Reset()
    {
        allAssets.Clear();
        InitAgainSoon(WaitForPlayer);
    }
}

public static class PlayerAssetOrder
{
    /// <summary>Sorts by last use, most recent first. Assets with the same time are sorted by age, newest first.</summary>
    public static IEnumerable<T> LastUsedFirst<T>(this IEnumerable<T> assets)
        where T : PlayerAsset => assets.OrderByDescending(asset => asset.used).ThenByDescending(asset => asset.created);
}
