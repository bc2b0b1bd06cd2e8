using System.Numerics;

namespace Velmora;

/// <summary>A player's picture, cut, turned and mirrored by the player.</summary>
public class AdvancedPlayerImageConfig : PlayerImageConfig
{
    /// <summary>Of the frame.</summary>
    public Rgba[] tintColors = [Rgba.White];

    public bool showFrame;

    /// <summary>The picture's rectangle in shares of its window. Both zero: it fills the window.</summary>
    public Vector2 anchorMin,
        anchorMax;

    public bool flipx,
        flipy;

    /// <summary>Degrees, against the clock.</summary>
    public float rotation;

    /// <summary>The shape is as wide as this share of its height, in place of its own proportions.</summary>
    public bool overrideAspectRatio;
    public float aspectRatio;
}

/// <summary>A shape that players offer their pictures in.</summary>
public sealed class AdvancedPlayerImageMinigameAssetPreset : ConfigurableMinigameAssetPreset<AdvancedPlayerImageConfig>;

/// <summary>A player's picture behind a window of some shape.</summary>
public sealed class AdvancedPlayerImageMinigameAsset : PlayerImageMinigameAsset<AdvancedPlayerImageConfig>, IMultiTintable
{
    private Node? _frame;

    public GraphicSet[] ColoredGraphics { get; private set; } = [];
    public bool HasFrame => _frame != null;
    public bool HasTintTargets => ColoredGraphics.Length > 0;

    /// <summary>The window that the picture is seen through.</summary>
    public Node ViewportRect { get; private set; } = null!;

    /// <summary>What shows the picture: a child of the window.</summary>
    public Node Graphic => Picture.Node;

    /// <summary>How the picture lies on the screen; mirrored, it turns the other way.</summary>
    public float Angle => config!.flipx == config.flipy ? config.rotation : -config.rotation;

    public List<Rgba> GetColors() => [.. config?.tintColors ?? []];

    public void SetColors(List<Rgba> colors)
    {
        config!.tintColors = [.. colors];
        GraphicSet.Tint(ColoredGraphics, config.tintColors);
    }

    public override Task ProcessConfig()
    {
        if (_frame != null)
            _frame.On = config!.showFrame;
        SetColors(GetColors());
        if (config!.anchorMin == Vector2.Zero && config.anchorMax == Vector2.Zero)
            config.anchorMax = Vector2.One;
        var box = Graphic.Box;
        (box.AnchorMin, box.AnchorMax, box.InsetMin, box.InsetMax) = (config.anchorMin, config.anchorMax, default, default);
        Graphic.Scale = new(config.flipx ? -1 : 1, config.flipy ? -1 : 1);
        Graphic.Angle = Angle;
        return base.ProcessConfig();
    }

    /// <param name="window">The outline of the window for a size, and that of the frame around it.</param>
    internal static Node Build(Func<float, float, SkiaSharp.SKPath> window, Func<float, float, SkiaSharp.SKPath>? frame)
    {
        var node = PictureAsset.Square(out AdvancedPlayerImageMinigameAsset asset);
        if (frame != null)
        {
            var edge = Outlined(asset._frame = node.Fill("Frame"), frame, Rgba.White);
            asset.ColoredGraphics = [new(edge)];
        }
        var view = asset.ViewportRect = node.Fill("Window");
        view.Add<Mask>().Outline = window;
        Outlined(asset.EmptyGroup = view.Fill("Empty"), window, Look.Mist);
        asset.Picture = ModPicture.On(view.Fill("Picture"));
        asset.DetectSpriteRenderers();
        return node;
    }

    private static Shape Outlined(Node node, Func<float, float, SkiaSharp.SKPath> outline, Rgba color)
    {
        var shape = node.Add<Shape>();
        (shape.Outline, shape.Color, shape.Hits) = (outline, color, false);
        return shape;
    }
}
