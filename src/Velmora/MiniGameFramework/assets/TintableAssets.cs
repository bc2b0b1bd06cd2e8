namespace Velmora;

/// <summary>A stock colour, by key.</summary>
public sealed record ColorAsset(Rgba color);

/// <summary>A stock gradient, by key.</summary>
public sealed record GradientAsset(Gradient gradient);

/// <summary>An asset of one colour.</summary>
public sealed class TintableMinigameAsset : ConfigurableMinigameAsset<TintableMinigameAsset.Config>
{
    public sealed class Config : MinigameAssetConfig
    {
        public Rgba tintColor = Rgba.White;
    }

    public Graphic[] ColoredGraphics { get; set; } = [];

    public void Setup(Rgba color)
    {
        foreach (var graphic in ColoredGraphics)
            graphic.Color = color;
    }

    public override Task ProcessConfig()
    {
        if (config is not null)
            Setup(config.tintColor);
        return Task.CompletedTask;
    }
}

public sealed class TintableMinigameAssetPreset : ConfigurableMinigameAssetPreset<TintableMinigameAsset.Config>;

/// <summary>An asset of several colours.</summary>
public sealed class MultiTintableMinigameAsset : ConfigurableMinigameAsset<MultiTintableMinigameAsset.Config>, IMultiTintable
{
    public sealed class Config : MinigameAssetConfig
    {
        public Rgba[] tintColors = [Rgba.White];
    }

    public GraphicSet[] ColoredGraphics { get; set; } = [];
    public bool HasTintTargets => ColoredGraphics.Length > 0;

    public List<Rgba> GetColors() => [.. config?.tintColors ?? []];

    public void SetColors(List<Rgba> colors) => Setup([.. colors]);

    public List<Graphic> GetGraphics() => [.. ColoredGraphics.SelectMany(set => set.graphics)];

    /// <summary>Every colour stays in the configuration, also one that shows nowhere.</summary>
    public void Setup(Rgba[] colors)
    {
        config ??= new Config();
        config.tintColors = colors;
        GraphicSet.Tint(ColoredGraphics, colors);
    }

    public override Task ProcessConfig()
    {
        Setup(config?.tintColors ?? GraphicSet.White(ColoredGraphics.Length));
        return Task.CompletedTask;
    }
}
