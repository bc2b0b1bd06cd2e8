/*
 * Sorts each spawned asset by kind: decorations and bubbles go into their layers and then process
 * their configuration, one aim line is kept in Line, and anything else is destroyed.
 */
namespace Velmora;

/// <summary>Puts bubbles and decorations into their layers, and keeps the aim line.</summary>
public sealed class BubbleShooterLevelSpawner : GameLabLevelSpawner
{
    internal Node _bubblesLayer = null!,
        _lineLayer = null!;
    internal List<Node> _decorationLayers = [];

    public BubbleShooterLineAsset? Line { get; private set; }

    protected override void OnAssetSpawned(ConfigurableMinigameAsset asset)
    {
        switch (asset)
        {
            case IDecorationAsset decoration:
                decoration.ProvideLayers(_decorationLayers);
                break;
            case IBubbleObject:
                asset.Node.SetParent(_bubblesLayer, Keep.Local);
                break;
            // A line that MayReplace refuses falls to the default case and is destroyed, so the
            // current one stays.
            case BubbleShooterLineAsset line when MayReplace(Line, line):
                Line?.Node.Destroy();
                Line = line;
                line.Node.SetParent(_lineLayer, Keep.Local);
                return;
            default:
                asset.Node.Destroy();
                return;
        }
        _ = asset.ProcessConfig();
    }
}
