namespace Velmora;

/// <summary>Puts what is in the way into the water and the scenery behind and before it.</summary>
public sealed class RereRazovLevelSpawner : GameLabLevelSpawner
{
    internal Node _obstacleLayer = null!;
    internal List<Node> _decorationLayers = [];

    protected override void OnAssetSpawned(ConfigurableMinigameAsset asset)
    {
        switch (asset)
        {
            case IObstacle:
                Log.Info("We have an obstacle?");
                asset.Node.SetParent(_obstacleLayer, Keep.Place);
                break;
            case IDecorationAsset decoration:
                decoration.ProvideLayers(_decorationLayers);
                break;
            case SquidItem:
                asset.Node.SetParent(_obstacleLayer, Keep.Place);
                Log.Info("Processed Points Asset ");
                break;
            default:
                asset.Node.Destroy();
                return;
        }
        _ = asset.ProcessConfig();
    }
}
