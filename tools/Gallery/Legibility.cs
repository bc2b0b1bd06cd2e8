using Engine;
using SkiaSharp;

namespace Velmora.Gallery;

/// <summary>Finds text that is too small or has too little contrast to its background.</summary>
internal static class Legibility
{
    private const float Smallest = 20,
        Large = 40;
    private const double Contrast = 4.5,
        LargeContrast = 3;

    /// <summary>Describes each such text on the screen. Text that is moving or fading at the moment is listed too.</summary>
    public static IEnumerable<string> Find()
    {
        var labels = App.Scenes.All<Label>().Where(label => label.Node.OnInTree && label.Text.Length > 0).ToList();
        var colors = labels.ConvertAll(label => label.Color);
        var seen = Picture();
        labels.ForEach(label => label.Color = Rgba.Clear);
        var ground = Picture();
        // Draw each text in its own colour, to find out which pixels belong to its visible letters.
        for (var i = 0; i < labels.Count; i++)
            labels[i].Color = Mark(i);
        var marks = Picture();
        for (var i = 0; i < labels.Count; i++)
            labels[i].Color = colors[i];

        var letters = Enumerable.Range(0, seen.Length).Where(pixel => marks[pixel] != ground[pixel]).ToLookup(pixel => marks[pixel]);
        for (var i = 0; i < labels.Count; i++)
        {
            var label = labels[i];
            // An outline can also make letters readable.
            var rim = label.OutlineColor.ToSkColor();
            var ratios = letters[Mark(i).ToSkColor()]
                .Select(pixel => Math.Max(Ratio(seen[pixel], ground[pixel]), label.Outline > 0 ? Ratio(seen[pixel], rim) : 0))
                .Order()
                .ToList();
            if (ratios.Count < 12)
                continue;
            var size = label.FittedSize * MathF.Sqrt(MathF.Abs(label.Node.World.GetDeterminant()));
            // Ignore the worst fifth of the pixels: a few letters may touch the edge of something else.
            var ratio = ratios[ratios.Count / 5];
            if (size < Smallest - 0.5f || ratio < (size < Large ? Contrast : LargeContrast))
                yield return FormattableString.Invariant($"{ratio:0.0}:1, {size:0} units: {label.PlainText}");
        }
    }

    private static Rgba Mark(int index) => new(index % 64 * 4 / 255f, index / 64 * 4 / 255f, 130 / 255f);

    private static SKColor[] Picture()
    {
        var file = Path.GetTempFileName();
        Renderer.SavePng(file, 1.5f);
        using var picture = SKBitmap.Decode(file);
        File.Delete(file);
        return picture.Pixels;
    }

    private static double Ratio(SKColor a, SKColor b)
    {
        var (light, dark) = (Light(a), Light(b));
        return (Math.Max(light, dark) + 0.05) / (Math.Min(light, dark) + 0.05);
    }

    private static double Light(SKColor color)
    {
        return 0.2126 * Linear(color.Red) + 0.7152 * Linear(color.Green) + 0.0722 * Linear(color.Blue);

        static double Linear(byte channel) => channel <= 10 ? channel / 255.0 / 12.92 : Math.Pow((channel / 255.0 + 0.055) / 1.055, 2.4);
    }
}
