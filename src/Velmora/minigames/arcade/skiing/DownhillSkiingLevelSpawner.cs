namespace Velmora;

/// <summary>Creates the skier at the start and the items on the slope.</summary>
public sealed class DownhillSkiingLevelSpawner : GameLabLevelSpawner
{
    internal Node _heroSpawnPoint = null!,
        _obstaclesParent = null!;
    internal List<Node> _decorationLayers = [];

    public DownhillSkiingHero? Hero { get; private set; }

    /// <summary>Items that are on the slope now.</summary>
    public IEnumerable<DownhillSkiingTrackItem> TrackItems =>
        _obstaclesParent.Children.Select(node => node.Get<DownhillSkiingTrackItem>()!).Where(item => item.Exists());

    /// <summary>Creates the skier of the level, or the default one if that fails.</summary>
    public async Task CreateHero(ConfigurableMinigameAssetInfo info)
    {
        if (await Make(info) is { } made and not DownhillSkiingHero)
            made.Node.Destroy();
        if (!Hero.Exists())
            await Create(DownhillSkiingHero.Stock).Submit();
    }

    protected override void OnAssetSpawned(ConfigurableMinigameAsset asset)
    {
        switch (asset)
        {
            case DownhillSkiingTrackItem item:
                item.Node.SetParent(_obstaclesParent, Keep.Local);
                _ = item.ProcessConfig();
                break;
            case DownhillSkiingHero hero when MayReplace(Hero, hero):
                if (Hero.Exists())
                    Hero.Node.Destroy();
                Hero = hero;
                hero.Node.SetParent(_heroSpawnPoint, Keep.Local);
                hero.Node.Position = default;
                break;
            case IDecorationAsset decoration:
                decoration.ProvideLayers(_decorationLayers);
                _ = decoration.ProcessConfig();
                break;
            default:
                asset.Node.Destroy();
                break;
        }
    }

    /// <summary>Checkpoints in order from the start to the finish.</summary>
    public List<DownhillSkiingTrackItem> GetLevelCheckpoints() =>
        [.. TrackItems.Where(item => item.IsCheckPoint).OrderByDescending(checkpoint => checkpoint.Node.Position.Y)];
}
