/*
 * Recolours the graphics of an asset from its configuration, either with a single colour or with
 * an array of colours for several sets of graphics. ProcessConfig reads the colours and passes
 * them to Setup, which writes them to ColoredGraphics, so that array must be filled first for a
 * colour to become visible. The two records only wrap a colour or a gradient as loadable content.
 */
namespace Velmora;

/// <summary>A built-in colour.</summary>
public sealed record ColorAsset(Rgba color);

/// <summary>A built-in gradient.</summary>
public sealed record GradientAsset(Gradient gradient);

/// <summary>An asset with one colour.</summary>
public sealed class TintableMinigameAsset : ConfigurableMinigameAsset<TintableMinigameAsset.Config>
{
    public sealed class Config : MinigameAssetConfig
    {
        public Rgba tintColor = Rgba.White;
    }

    public Graphic[] ColoredGraphics { get; set; } = [];

    /// <summary>
    /// Colours the graphics but leaves config unchanged, unlike Setup of the asset with several
    /// colours.
    /// </summary>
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

/// <summary>An asset with several colours.</summary>
public sealed class MultiTintableMinigameAsset : ConfigurableMinigameAsset<MultiTintableMinigameAsset.Config>, IMultiTintable
{
    public sealed class Config : MinigameAssetConfig
    {
        public Rgba[] tintColors = [Rgba.White];
    }

    public GraphicSet[] ColoredGraphics { get; set; } = [];
    public bool HasTintTargets => ColoredGraphics.Length > 0;

    /// <summary>
    /// Builds a new list, so changing it does not affect the configuration. It is empty while there
    /// is no configuration.
    /// </summary>
    public List<Rgba> GetColors() => [.. config?.tintColors ?? []];

    public void SetColors(List<Rgba> colors) => Setup([.. colors]);

    public List<Graphic> GetGraphics() => [.. ColoredGraphics.SelectMany(set => set.graphics)];

    /// <summary>Sets the colours. The configuration keeps all of them, even those that are not visible.</summary>
    public void Setup(Rgba[] colors)
    {
        config ??= new Config();
        config.tintColors = colors;
        GraphicSet.Tint(ColoredGraphics, colors);
    }

    public override Task ProcessConfig()
    {
        // Without colours in a configuration, Setup stores the result of GraphicSet.White in one.
        Setup(config?.tintColors ?? GraphicSet.White(ColoredGraphics.Length));
        return Task.CompletedTask;
    }
}
