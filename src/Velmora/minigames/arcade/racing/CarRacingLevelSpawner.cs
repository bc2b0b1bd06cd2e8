namespace Velmora;

/// <summary>Makes the car, and what lies on the track and beside it.</summary>
public sealed class CarRacingLevelSpawner : GameLabLevelSpawner
{
    internal Racetrack _racetrack = null!;
    internal Node _obstacleLayer = null!;
    internal List<Node> _decorationLayers = [];
    internal CarRacingHero? _hero;

    public CarRacingHero? Hero => _hero;

    /// <summary>Levels come from other players: whatever their car is, there is one.</summary>
    public async Task CreateHero(ConfigurableMinigameAssetInfo info)
    {
        try
        {
            if (await Create(info).Submit() is { } made and not CarRacingHero) made.Node.Destroy();
        }
        catch (Exception e)
        {
            Log.Error($"The car '{info.key}' could not be made", e);
        }
        if (!_hero.Exists()) await Create(CarRacingHero.Stock).Submit();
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
            case CarRacingHero car:
                if (_hero.Exists()) _hero.Node.Destroy();
                _hero = car;
                break;
        }
    }
}
