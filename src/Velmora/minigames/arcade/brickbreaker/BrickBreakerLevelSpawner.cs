namespace Velmora;

/// <summary>Puts the bricks into the field and the scenery onto its layers.</summary>
public sealed class BrickBreakerLevelSpawner : GameLabLevelSpawner
{
    internal Node _bricksLayer = null!;
    internal List<Node> _decorationLayers = [];

    /// <summary>The editor that it works for; none in play.</summary>
    internal BrickBreakerGameLabPanel? _gameLabPanel;

    protected override void OnAssetSpawned(ConfigurableMinigameAsset asset)
    {
        if (asset is IDecorationAsset decoration)
            decoration.ProvideLayers(_decorationLayers);
        else if (asset is IBrickObject brick)
            Place(brick, asset.Node);
        else
            return;
        _ = asset.ProcessConfig();
    }

    private void Place(IBrickObject brick, Node node)
    {
        node.SetParent(_bricksLayer, Keep.Local);
        if (_gameLabPanel == null)
            return;
        var record = brick.brickObjectConfig;
        // The editor goes through all cells of a brick.
        (record.xCount, record.yCount) = (
            Math.Min(record.xCount, BrickBreakerTemplate.Columns),
            Math.Min(record.yCount, BrickBreakerTemplate.Rows)
        );
        record.sizeDelta = BrickBreakerTemplate.Cell * new System.Numerics.Vector2(record.xCount, record.yCount);
        if (brick is BallMultiplierBrickObject balls)
            balls.Record.ballConfig = _gameLabPanel.Ball.config;
    }
}
