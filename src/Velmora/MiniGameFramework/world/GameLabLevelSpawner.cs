namespace Velmora;

/// <summary>
/// Creates the objects of a level for a round and for the editor. Each game has a subclass that decides where they belong.
/// </summary>
public abstract class GameLabLevelSpawner : Component
{
    /// <summary>Number of objects that are started per frame, so that a large level does not delay a frame.</summary>
    internal const int Batch = 10;

    [Inject]
    protected readonly ConfigurableMinigameAssetManager _assetManager = null!;

    /// <summary>Prepares a request for one object. It is created when the request is submitted.</summary>
    public AssetRequest<ConfigurableMinigameAsset> Create(ConfigurableMinigameAssetInfo info) =>
        _assetManager.Create(info, Node).OnComplete(OnAssetSpawned);

    /// <summary>Called when an object is ready. Add it to the right part of the game, or destroy it if it does not belong there.</summary>
    protected abstract void OnAssetSpawned(ConfigurableMinigameAsset asset);

    /// <summary>
    /// True if there is no hero yet or the creator has just chosen the new one. Other players' levels may contain several heroes,
    /// and only the first is used.
    /// </summary>
    protected static bool MayReplace(ConfigurableMinigameAsset? hero, ConfigurableMinigameAsset another) =>
        !hero.Exists() || another.IsChosen;

    /// <summary>
    /// Creates all objects of a saved level. They are drawn in the order of the list, whichever is ready first. Invalid objects
    /// are skipped, because levels come from other players.
    /// </summary>
    public async Task<IReadOnlyList<ConfigurableMinigameAsset>> Load(IReadOnlyList<ConfigurableMinigameAssetInfo> level)
    {
        var tasks = new List<Task<ConfigurableMinigameAsset?>>();
        for (var i = 0; i < level.Count; i++)
        {
            if (i % Batch == 0)
                await Task.Yield();
            tasks.Add(Make(level[i], OverdrawLimit.Hide));
        }
        var assets = (await Task.WhenAll(tasks)).OfType<ConfigurableMinigameAsset>().Where(asset => asset.Exists()).ToList();
        foreach (var asset in OverdrawLimit.TooMuch(assets))
            asset.Node.Destroy();
        assets.RemoveAll(asset => !asset.Exists());
        foreach (var asset in assets)
        {
            OverdrawLimit.Show(asset);
            asset.Node.Index = int.MaxValue;
        }
        return assets;
    }

    /// <summary>Creates one object. Null if it is invalid.</summary>
    /// <param name="preSetup">Called before the configuration is applied.</param>
    public async Task<ConfigurableMinigameAsset?> Make(
        ConfigurableMinigameAssetInfo info,
        Action<ConfigurableMinigameAsset>? preSetup = null
    )
    {
        try
        {
            var asset = await Create(info).OnPreSetup(asset => preSetup?.Invoke(asset)).Submit();
            // Skip objects that are too far away to be seen. The hero could not return from there.
            if (asset.Exists() && asset.Node.Position.Length() <= LevelLimits.Farthest)
                return asset;
            asset?.Node.Destroy();
            return null;
        }
        catch (Exception e)
        {
            Log.Error($"The object '{info.key}' of a level could not be created and is skipped", e);
            return null;
        }
    }
}
