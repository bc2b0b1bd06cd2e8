using System.ComponentModel;

namespace Velmora;

public sealed class FinishLineConfig : MinigameAssetConfig
{
    [DefaultValue(true)]
    public bool showVisual = true;

    /// <summary>Position along the course.</summary>
    public float position = 1000;

    /// <summary>The course runs to the right. If false, it runs up or down.</summary>
    [DefaultValue(true)]
    public bool horizontal = true;
}

/// <summary>The line that ends a course. It works even if it is invisible.</summary>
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
