namespace Velmora;

/// <summary>Makes the things of a level, for play and for the editor. Each game says where they belong.</summary>
public abstract class GameLabLevelSpawner : Component
{
    /// <summary>That many are begun in a frame, so that a large level holds up none.</summary>
    internal const int Batch = 10;

    [Inject]
    protected readonly ConfigurableMinigameAssetManager _assetManager = null!;

    /// <summary>One more thing; nothing happens until the request is submitted.</summary>
    public AssetRequest<ConfigurableMinigameAsset> Create(ConfigurableMinigameAssetInfo info) =>
        _assetManager.Create(info, Node).OnComplete(OnAssetSpawned);

    /// <summary>The thing exists and knows its configuration: put it where its kind belongs. What has no place in the game goes.</summary>
    protected abstract void OnAssetSpawned(ConfigurableMinigameAsset asset);

    /// <summary>
    /// There is one hero. Its maker may choose another one. Else the first stays, which the round or the editor listens to, whatever
    /// other ones a level of somebody else holds.
    /// </summary>
    protected static bool MayReplace(ConfigurableMinigameAsset? hero, ConfigurableMinigameAsset another) =>
        !hero.Exists() || another.IsChosen;

    /// <summary>
    /// Makes a whole saved level. The order of its list is the order in which it is drawn, whatever was finished first. What
    /// cannot be made is left out: levels come from other players.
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

    /// <summary>One thing; none when it cannot be made.</summary>
    /// <param name="preSetup">Before the thing takes its configuration.</param>
    public async Task<ConfigurableMinigameAsset?> Make(
        ConfigurableMinigameAssetInfo info,
        Action<ConfigurableMinigameAsset>? preSetup = null
    )
    {
        try
        {
            var asset = await Create(info).OnPreSetup(asset => preSetup?.Invoke(asset)).Submit();
            // Nobody would ever see it, and whoever is sent to it would not come back.
            if (asset.Exists() && asset.Node.Position.Length() <= LevelLimits.Farthest)
                return asset;
            asset?.Node.Destroy();
            return null;
        }
        catch (Exception e)
        {
            Log.Error($"'{info.key}' of a level could not be made and is left out", e);
            return null;
        }
    }
}
