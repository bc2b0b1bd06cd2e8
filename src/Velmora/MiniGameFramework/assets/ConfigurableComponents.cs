/*
 * Applies single parts of an asset's configuration, such as position, size, rotation, mirroring
 * and colours, to nodes and graphics. Each component reads its part through a small interface that
 * the asset's configuration class implements. The asset passes its configuration to SetConfig and
 * then awaits ProcessConfig, one component after the other. Apart from the tint component, the
 * components need a configuration before ProcessConfig runs.
 */
using System.Numerics;

namespace Velmora;

public interface IFlipXYConfig
{
    bool flipX { get; set; }
    bool flipY { get; set; }
}

public interface ILocalPosition2DConfig
{
    Vector2 localPosition { get; set; }
}

public interface IRotation2DConfig
{
    /// <summary>Degrees.</summary>
    float rotation { get; set; }
}

public interface ISizeConfig
{
    Vector2 size { get; set; }
}

public interface ITintConfig
{
    Rgba[]? tintColors { get; set; }
}

public sealed class ConfigurableComponent_FlipXY : ConfigurableComponent<IFlipXYConfig>
{
    /// <summary>
    /// The node to mirror. If it is null, the component mirrors its own node.
    /// </summary>
    public Node? FlipTarget { get; set; }

    /// <summary>
    /// Overwrites the whole scale with 1 or -1 per axis, so a different scale set on the target
    /// before is lost.
    /// </summary>
    public override Task ProcessConfig()
    {
        (FlipTarget ?? Node).Scale = new(config!.flipX ? -1 : 1, config.flipY ? -1 : 1);
        return Task.CompletedTask;
    }
}

public sealed class ConfigurableComponent_LocalPosition2D : ConfigurableComponent<ILocalPosition2DConfig>
{
    public override Task ProcessConfig()
    {
        Node.Position = config!.localPosition;
        return Task.CompletedTask;
    }
}

public sealed class ConfigurableComponent_Rotation2D : ConfigurableComponent<IRotation2DConfig>
{
    public override Task ProcessConfig()
    {
        Node.Angle = config!.rotation;
        return Task.CompletedTask;
    }
}

public sealed class ConfigurableComponent_Size2D : ConfigurableComponent<ISizeConfig>
{
    public override Task ProcessConfig()
    {
        Node.Box.Size = config!.size;
        return Task.CompletedTask;
    }
}

public static class ConfigurablePlacement
{
    /// <summary>
    /// Adds the components for position, size, rotation and mirroring. Use it in templates of objects that players can place.
    /// </summary>
    /// <param name="art">The node that is mirrored.</param>
    public static void AddPlacement(this Node node, Node art)
    {
        // An asset runs only the components in its ChildComponents list, so call
        // DetectChildComponents after these have been added.
        node.Add<ConfigurableComponent_LocalPosition2D>();
        node.Add<ConfigurableComponent_Size2D>();
        node.Add<ConfigurableComponent_Rotation2D>();
        // Only the art gets the negative scale. The node itself keeps its scale and carries the
        // position, size and rotation.
        node.Add<ConfigurableComponent_FlipXY>().FlipTarget = art;
    }
}

/// <summary>An object with several colours.</summary>
public interface IMultiTintable
{
    List<Rgba> GetColors();
    void SetColors(List<Rgba> colors);
    bool HasTintTargets { get; }
}

/// <summary>Graphics that always have the same colour.</summary>
public sealed record GraphicSet(params Graphic[] graphics)
{
    /// <summary>Gives each set the colour with the same index. Sets without one become white.</summary>
    public static void Tint(GraphicSet[] sets, Rgba[] colors)
    {
        // With three sets and two colours, the third set becomes white. Surplus colours are
        // ignored here but stay in the caller's array.
        for (var i = 0; i < sets.Length; i++)
        {
            foreach (var graphic in sets[i].graphics)
                graphic.Color = i < colors.Length ? colors[i] : Rgba.White;
        }
    }

    internal static Rgba[] White(int count) => Enumerable.Repeat(Rgba.White, count).ToArray();
}

public sealed class ConfigurableComponent_Tint : ConfigurableComponent<ITintConfig>, IMultiTintable
{
    /// <summary>
    /// Holds the colours when the component has not received a configuration from an asset.
    /// </summary>
    private sealed class Config : ITintConfig
    {
        public Rgba[]? tintColors { get; set; }
    }

    public GraphicSet[] ColoredGraphics { get; set; } = [];
    public bool HasTintTargets => ColoredGraphics.Length > 0;

    /// <summary>
    /// Returns a new list, so changing it has no effect until it is passed to SetColors.
    /// </summary>
    public List<Rgba> GetColors() => [.. config?.tintColors ?? []];

    public void SetColors(List<Rgba> colors) => Setup([.. colors]);

    public override Task ProcessConfig()
    {
        // Without a configuration, every set starts out white.
        config ??= new Config { tintColors = GraphicSet.White(ColoredGraphics.Length) };
        // If the configuration has no colours, the graphics keep the ones they already have.
        if (config.tintColors is { } colors)
            Setup(colors);
        return Task.CompletedTask;
    }

    private void Setup(Rgba[] colors)
    {
        config ??= new Config();
        // After SetConfig, this is the asset's own configuration object, so the asset's
        // GetConfigJson includes the new colours.
        config.tintColors = colors;
        GraphicSet.Tint(ColoredGraphics, colors);
    }
}
