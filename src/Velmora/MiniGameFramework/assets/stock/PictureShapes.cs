/*
 * Builds the picture assets that are cut to a shape, and the presets that offer the framed ones.
 * Each framed shape starts as an SVG outline, which Drawn thickens twice with a round pen: once
 * for the window that shows the picture, and once more widely for the frame. Fit then scales both
 * to the requested size. The background shape takes another path: it is a plain rectangle without
 * a frame, and it has no entry in Presets.
 */
using SkiaSharp;

namespace Velmora;

/// <summary>Shapes for players' pictures. A game offers some of them for its main character.</summary>
public static class PictureShapes
{
    public const string Square = "PictureShape_Square";

    /// <summary>A picture that fills the background of a level.</summary>
    public const string Screen = "PictureShape_Screen";

    /// <summary>
    /// Distance by which the frame extends beyond the window on each side, in the units of the
    /// outlines, so it is scaled together with the shape.
    /// </summary>
    private const float FrameWidth = 7;

    /// <summary>All shapes, with cream frames.</summary>
    public static IReadOnlyList<AdvancedPlayerImageMinigameAssetPreset> Presets { get; } =
    [
        Framed("PictureShape_Circle", "shapes/circle"),
        Framed("PictureShape_Star", "shapes/star"),
        Framed("PictureShape_Heart", "shapes/heart"),
        Framed("PictureShape_Hexagon", "shapes/hexagon"),
        Framed(Square, "shapes/square"),
    ];

    private static AdvancedPlayerImageMinigameAssetPreset Framed(string key, string icon) =>
        new()
        {
            name = key,
            key = key,
            uiIcon = icon,
            config = new() { showFrame = true, tintColors = [Look.Cream] },
        };

    [Template("PictureShape_Circle")]
    private static Node BuildCircle() => Build("M100 40A60 60 0 1 1 99.9 40Z", 20);

    [Template("PictureShape_Star")]
    private static Node BuildStar() =>
        Build("M100 27.4L126.6 66.3 171.9 79.6 143.2 117 144.4 164.2 100 148.4 55.6 164.2 56.8 117 28.1 79.6 73.4 66.3Z", 15);

    [Template("PictureShape_Heart")]
    private static Node BuildHeart() =>
        Build(
            "M100 160.3C73.8 141.6 32.7 109.8 32.7 70.5 32.7 46.2 49.5 31.3 68.2 31.3 83.2 31.3 94.4 38.7 100 51.8 "
                + "105.6 38.7 116.8 31.3 131.8 31.3 150.5 31.3 167.3 46.2 167.3 70.5 167.3 109.8 126.2 141.6 100 160.3Z",
            13
        );

    [Template("PictureShape_Hexagon")]
    private static Node BuildHexagon() => Build("M165.9 96.1L132.9 153.2 67.1 153.2 34.1 96.1 67.1 39 132.9 39Z", 19);

    [Template(Square)]
    private static Node BuildSquare() => Build("M50 50H150V150H50Z", 40);

    [Template(Screen)]
    private static Node BuildScreen()
    {
        // Unlike the other shapes, this one takes the full width and height instead of keeping its
        // proportions.
        var node = AdvancedPlayerImageMinigameAsset.Build(Whole, null);
        node.Box.Size = new(Look.Width / 2, Look.Height / 2);
        return node;

        static SKPath Whole(float width, float height)
        {
            using var path = new SKPathBuilder();
            path.AddRect(new(0, 0, width, height));
            return path.Detach();
        }
    }

    /// <param name="rounding">Width of the round pen that draws the outline.</param>
    private static Node Build(string outline, float rounding)
    {
        // Half of the pen lies outside the outline, so the frame's pen must be wider by twice the
        // frame width. For the circle with radius 60, pens of 20 and 34 give a window with radius
        // 70 and a frame with radius 77.
        var (window, frame) = (Drawn(outline, rounding), Drawn(outline, rounding + 2 * FrameWidth));
        // Both paths are fitted by the bounds of the larger one. With its own bounds, the window
        // would grow to the size of the frame and cover it.
        var bounds = frame.TightBounds;
        return AdvancedPlayerImageMinigameAsset.Build(
            (width, height) => Fit(window, bounds, width, height),
            (width, height) => Fit(frame, bounds, width, height)
        );
    }

    private static SKPath Drawn(string outline, float pen)
    {
        using var path = SKPath.ParseSvgPathData(outline);
        using var paint = new SKPaint
        {
            Style = SKPaintStyle.StrokeAndFill,
            StrokeWidth = pen,
            StrokeJoin = SKStrokeJoin.Round,
        };
        using var drawn = paint.GetFillPath(path);
        // Stroke and fill overlap, and Simplify merges them into one outline without inner
        // contours. The result is not disposed here, because the functions passed on by Build keep
        // using it.
        return drawn.Simplify();
    }

    // Scale to the largest size that fits, without distortion.
    private static SKPath Fit(SKPath path, SKRect bounds, float width, float height)
    {
        // The smaller ratio makes both sides fit, and the translation centres the shape. The
        // square's frame spans 23 to 177, so its bounds are 154 wide. In an area of 308 by 400 the
        // scale is 2, and the shape fills the width from 0 to 308 and the height from 46 to 354.
        var scale = MathF.Min(width / bounds.Width, height / bounds.Height);
        var fitted = new SKPath();
        path.Transform(
            SKMatrix.CreateScaleTranslation(scale, scale, width / 2 - bounds.MidX * scale, height / 2 - bounds.MidY * scale),
            fitted
        );
        return fitted;
    }
}
