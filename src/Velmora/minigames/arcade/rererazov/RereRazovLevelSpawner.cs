namespace Velmora;

/// <summary>Puts what is in the way into the water and the scenery behind and before it.</summary>
public sealed class RereRazovLevelSpawner : GameLabLevelSpawner
{
    internal Node _obstacleLayer = null!;
    internal List<Node> _decorationLayers = [];

    protected override void OnAssetSpawned(ConfigurableMinigameAsset asset)
    {
        if (asset is IDecorationAsset decoration)
            decoration.ProvideLayers(_decorationLayers);
        else if (asset is IObstacle or SquidItem)
            asset.Node.SetParent(_obstacleLayer, Keep.Place);
        else
            return;
        _ = asset.ProcessConfig();
    }
}
