using System.Numerics;

namespace Velmora;

/// <summary>Configuration of a player's picture that the player can crop, rotate and mirror.</summary>
public class AdvancedPlayerImageConfig : PlayerImageConfig
{
    /// <summary>Colours of the frame.</summary>
    public Rgba[] tintColors = [Rgba.White];

    public bool showFrame;

    /// <summary>Corners of the picture as fractions of its window. If both are zero, it fills the window.</summary>
    public Vector2 anchorMin,
        anchorMax;

    public bool flipx,
        flipy;

    /// <summary>Degrees, counter-clockwise.</summary>
    public float rotation;

    /// <summary>Uses <see cref="aspectRatio"/> (width divided by height) instead of the shape's own proportions.</summary>
    public bool overrideAspectRatio;
    public float aspectRatio;
}

/// <summary>A shape for players' pictures.</summary>
public sealed class AdvancedPlayerImageMinigameAssetPreset : ConfigurableMinigameAssetPreset<AdvancedPlayerImageConfig>;

/// <summary>A player's picture that is cut to a shape.</summary>
public sealed class AdvancedPlayerImageMinigameAsset : PlayerImageMinigameAsset<AdvancedPlayerImageConfig>, IMultiTintable
{
    private Node? _frame;

    public GraphicSet[] ColoredGraphics { get; private set; } = [];
    public bool HasFrame => _frame != null;
    public bool HasTintTargets => ColoredGraphics.Length > 0;

    /// <summary>The window that shows a part of the picture.</summary>
    public Node ViewportRect { get; private set; } = null!;

    /// <summary>The node of the picture, inside the window.</summary>
    public Node Graphic => Picture.Node;

    /// <summary>Rotation on the screen. A mirrored picture turns in the other direction.</summary>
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

    /// <param name="window">Creates the outline of the window from its width and height. <c>frame</c> does the same for the frame.</param>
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
