using System.Numerics;

namespace Velmora;

/// <summary>Puts bricks and decorations into their layers.</summary>
public sealed class BrickBreakerLevelSpawner : GameLabLevelSpawner
{
    /// <summary>Visible shares of the level's picture: on the game's page from the top, and on its tile below the roof.</summary>
    private const float SeenOnPage = 0.82f,
        SeenOnTile = 0.8f;

    /// <summary>Share of a tile that its roof covers.</summary>
    private const float UnderRoof = 0.18f;
    private const float SmallestIcon = 5 * BrickBreakerTemplate.Cell;

    internal Node _bricksLayer = null!;
    internal List<Node> _decorationLayers = [];

    /// <summary>The editor, or null in play.</summary>
    internal BrickBreakerGameLabPanel? _gameLabPanel;

    protected override void OnAssetSpawned(ConfigurableMinigameAsset asset)
    {
        switch (asset)
        {
            case IDecorationAsset decoration:
                decoration.ProvideLayers(_decorationLayers);
                break;
            case IBrickObject brick:
                Place(brick, asset.Node);
                break;
            default:
                asset.Node.Destroy();
                return;
        }
        _ = asset.ProcessConfig();
    }

    private void Place(IBrickObject brick, Node node)
    {
        node.SetParent(_bricksLayer, Keep.Local);
        if (_gameLabPanel == null)
            return;
        brick.brickObjectConfig.KeepToCells();
        if (brick is BallMultiplierBrickObject balls)
            balls.Record.ballConfig = _gameLabPanel.Ball.config;
    }

    /// <summary>Picture of all bricks, as large as the game's page and its tile allow. Null without bricks.</summary>
    internal MinigameScreenshot? PictureOfBricks()
    {
        var bricks = _bricksLayer.Children;
        if (bricks.Count == 0)
            return null;
        var world = WorldRoot.Of(_bricksLayer);
        var origin = world.PlaceOf(_bricksLayer);
        var low = origin + bricks.Select(brick => brick.Position - brick.Box.Size / 2).Aggregate(Vector2.Min);
        var high = origin + bricks.Select(brick => brick.Position + brick.Box.Size / 2).Aggregate(Vector2.Max);
        var room = high - low + new Vector2(BrickBreakerTemplate.Cell);
        var icon = Math.Max(Math.Max(room.X, room.Y / SeenOnTile), SmallestIcon);
        // Show more sky above a high wall.
        var top = Math.Max(Look.Height / 2, high.Y + UnderRoof * icon);
        var side = Math.Clamp((top - low.Y) / SeenOnPage, Look.Width, Look.Height);
        icon = Math.Min(icon, side);
        var focus = new Vector2((low.X + high.X) / 2, low.Y - BrickBreakerTemplate.Cell / 2 + icon / 2);
        return MinigameScreenshot.Of(world, new(0, top - side / 2), side / 2, focus) with { cropSize = icon / side };
    }
}
