/*
 * Sorts each spawned asset by kind, moving obstacles and squid items under the obstacle layer and
 * handing decorations the list of their layers, before it starts the asset's ProcessConfig.
 */
namespace Velmora;

/// <summary>Puts obstacles and treasures into the water, and decorations behind and in front of them.</summary>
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
                // Other kinds are removed, and the return keeps ProcessConfig from starting on a
                // destroyed node.
                asset.Node.Destroy();
                return;
        }
        _ = asset.ProcessConfig();
    }
}
