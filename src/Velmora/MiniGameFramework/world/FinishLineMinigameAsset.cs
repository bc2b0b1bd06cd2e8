using System.ComponentModel;

namespace Velmora;

/// <summary>Where a course ends.</summary>
public sealed class FinishLineConfig : MinigameAssetConfig
{
    [DefaultValue(true)]
    public bool showVisual = true;

    /// <summary>Along the course.</summary>
    public float position = 1000;

    /// <summary>The course runs to the right, otherwise up or down.</summary>
    [DefaultValue(true)]
    public bool horizontal = true;
}

/// <summary>The line that ends a course. Its own node carries the trigger, so it also ends one that nobody sees.</summary>
public sealed class FinishLineMinigameAsset : ConfigurableMinigameAsset<FinishLineConfig>
{
    internal Node _visualGroup = null!;

    public Node VisualGroup => _visualGroup;

    public override Task ProcessConfig()
    {
        _visualGroup.On = config!.showVisual;
        Node.Position = config.horizontal ? new(config.position, 0) : new(0, config.position);
        return base.ProcessConfig();
    }
}
