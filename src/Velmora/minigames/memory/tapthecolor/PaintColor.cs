using SkiaSharp;

namespace Velmora;

/// <summary>Finds the paint for a thing: the strongest colour of its picture.</summary>
public static class PaintColor
{
    private const int Side = 24,
        Hues = 12;

    /// <summary>Distance below which two paints look alike.</summary>
    private const float MinDistance = 0.25f;

    private static readonly Dictionary<string, Rgba> Known = [];

    public static Rgba Of(Sprite? picture)
    {
        if (picture == null)
            return Look.Violet;
        if (Known.TryGetValue(picture.Key, out var known) && picture.Key.Length > 0)
            return known;
        using var image = picture.ToImage(Side, Side);
        using var pixels = SKBitmap.FromImage(image);
        return Known[picture.Key] = Strongest(pixels.Pixels);
    }

    /// <summary>Returns another shade if the paint looks like one of the others: lime and kiwi are both green.</summary>
    public static Rgba Apart(Rgba paint, IReadOnlyCollection<Rgba> others)
    {
        Rgba[] shades =
        [
            paint,
            Rgba.Lerp(paint, Rgba.White, 0.45f),
            // Small angles only: turned further, the yellow of a banana becomes green.
            Turned(paint, 20),
            Turned(paint, -20),
            Turned(paint, 45),
            // Last, because dark yellow looks like mud.
            Rgba.Lerp(paint, Rgba.Black, 0.4f),
        ];
        return shades.Where(shade => Nearest(shade) > MinDistance).Append(shades.MaxBy(Nearest)).First();

        float Nearest(Rgba shade) => others.Select(other => Distance(shade, other)).Append(float.MaxValue).Min();
    }

    /// <param name="degrees">Change of the hue in degrees.</param>
    private static Rgba Turned(Rgba paint, float degrees)
    {
        paint.ToSkColor().ToHsv(out var hue, out var saturation, out var value);
        // More saturation, or pale paint would stay pale.
        var turned = SKColor.FromHsv((hue + degrees + 360) % 360, MathF.Max(saturation, 75), value);
        return new(turned.Red / 255f, turned.Green / 255f, turned.Blue / 255f);
    }

    private static float Distance(Rgba a, Rgba b) => new System.Numerics.Vector3(a.R - b.R, a.G - b.G, a.B - b.B).Length();

    /// <summary>Average colour of the hue that covers the most. Pale and dark pixels count little.</summary>
    private static Rgba Strongest(SKColor[] pixels)
    {
        var sums = new (float Weight, float R, float G, float B)[Hues];
        foreach (var pixel in pixels)
        {
            if (pixel.Alpha < 200)
                continue;
            pixel.ToHsv(out var hue, out var saturation, out var value);
            var light = (0.3f * pixel.Red + 0.6f * pixel.Green + 0.1f * pixel.Blue) / 255;
            var weight = saturation * value * light * light / 10000 + 0.001f;
            ref var sum = ref sums[(int)(hue / 360 * Hues) % Hues];
            sum = (sum.Weight + weight, sum.R + weight * pixel.Red, sum.G + weight * pixel.Green, sum.B + weight * pixel.Blue);
        }
        var strongest = sums.MaxBy(sum => sum.Weight);
        return strongest.Weight == 0
            ? Look.Violet
            : new(strongest.R / strongest.Weight / 255, strongest.G / strongest.Weight / 255, strongest.B / strongest.Weight / 255);
    }
}
