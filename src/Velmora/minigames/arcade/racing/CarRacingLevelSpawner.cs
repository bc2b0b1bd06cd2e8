namespace Velmora;

/// <summary>Creates the car, the items on the track and the decorations beside it.</summary>
public sealed class CarRacingLevelSpawner : GameLabLevelSpawner
{
    internal Racetrack _racetrack = null!;
    internal Node _obstacleLayer = null!;
    internal List<Node> _decorationLayers = [];

    public CarRacingHero? Hero { get; private set; }

    /// <summary>Creates the car of the level, or the default one if that fails. Levels of other players may name any car.</summary>
    public async Task CreateHero(ConfigurableMinigameAssetInfo info)
    {
        if (await Make(info) is { } made and not CarRacingHero)
            made.Node.Destroy();
        if (!Hero.Exists())
            await Create(CarRacingHero.Stock).Submit();
    }

    protected override void OnAssetSpawned(ConfigurableMinigameAsset asset)
    {
        switch (asset)
        {
            case TrackItem item:
                item.Node.SetParent(_obstacleLayer, Keep.Local);
                item.ProvideTrack(_racetrack);
                _ = item.ProcessConfig();
                break;
            case IDecorationAsset decoration:
                decoration.ProvideLayers(_decorationLayers);
                _ = decoration.ProcessConfig();
                break;
            case CarRacingHero car when MayReplace(Hero, car):
                if (Hero.Exists())
                    Hero.Node.Destroy();
                Hero = car;
                break;
            default:
                asset.Node.Destroy();
                break;
        }
    }
}
