namespace Velmora;

/// <summary>Puts the bricks into the field and the scenery onto its layers.</summary>
public sealed class BrickBreakerLevelSpawner : GameLabLevelSpawner
{
    internal Node _bricksLayer = null!;
    internal List<Node> _decorationLayers = [];

    protected override void OnAssetSpawned(ConfigurableMinigameAsset asset)
    {
        if (asset is IDecorationAsset decoration) decoration.ProvideLayers(_decorationLayers);
        else if (asset is IBrickObject) asset.Node.SetParent(_bricksLayer, Keep.Local);
        else return;
        _ = asset.ProcessConfig();
    }
}
