using SkiaSharp;

namespace Velmora;

/// <summary>The paint that goes with a thing: the strongest colour of its picture.</summary>
public static class PaintColor
{
    private const int Side = 24, Hues = 12;

    private static readonly Dictionary<string, Rgba> Known = [];

    public static Rgba Of(Sprite? picture)
    {
        if (picture == null) return Look.Violet;
        if (Known.TryGetValue(picture.Key, out var known) && picture.Key.Length > 0) return known;
        using var image = picture.ToImage(Side, Side);
        using var pixels = SKBitmap.FromImage(image);
        return Known[picture.Key] = Strongest(pixels.Pixels);
    }

    /// <summary>The mean of the hue that covers most; pale and dark places count little.</summary>
    private static Rgba Strongest(SKColor[] pixels)
    {
        var sums = new (float Weight, float R, float G, float B)[Hues];
        foreach (var pixel in pixels)
        {
            if (pixel.Alpha < 200) continue;
            pixel.ToHsv(out var hue, out var saturation, out var value);
            var weight = saturation * value / 10000 + 0.001f;
            ref var sum = ref sums[(int)(hue / 360 * Hues + 0.5f) % Hues];
            sum = (sum.Weight + weight, sum.R + weight * pixel.Red, sum.G + weight * pixel.Green, sum.B + weight * pixel.Blue);
        }
        var most = sums.MaxBy(sum => sum.Weight);
        return most.Weight == 0 ? Look.Violet : new(most.R / most.Weight / 255, most.G / most.Weight / 255, most.B / most.Weight / 255);
    }
}
