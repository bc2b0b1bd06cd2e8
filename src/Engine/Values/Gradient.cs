/*
 * Mixes the colour from one list of keys and the opacity from another, both sorted by time on
 * construction. At joins the two lookups, and the alpha inside a colour key has no effect on its
 * result. Shader samples At at the key times to get the stops for Skia, and Down renders that
 * shader into an image one pixel wide.
 */
using Newtonsoft.Json;
using SkiaSharp;

namespace Engine;

public readonly record struct ColourKey(Rgba Colour, float Time);

public readonly record struct AlphaKey(float Alpha, float Time);

/// <summary>Colours from 0 to 1, with separate keys for the opacity. Immutable; gradients with the same keys are equal.</summary>
public sealed class Gradient : IEquatable<Gradient>
{
    private static readonly AlphaKey[] Opaque = [new(1, 0), new(1, 1)];
    private readonly ColourKey[] _colours;
    private readonly AlphaKey[] _alphas;

    /// <summary>Creates a white gradient.</summary>
    public Gradient()
        : this([new(Rgba.White, 0), new(Rgba.White, 1)]) { }

    /// <summary>
    /// Copies the opacity of both colours into alpha keys, because At drops the alpha of colour
    /// keys.
    /// </summary>
    public Gradient(Rgba from, Rgba to)
        : this([new(from, 0), new(to, 1)], [new(from.A, 0), new(to.A, 1)]) { }

    [JsonConstructor]
    public Gradient(IEnumerable<ColourKey> colours, IEnumerable<AlphaKey>? alphas = null)
    {
        _colours = colours.OrderBy(key => key.Time).ToArray();
        // Missing or empty alphas mean opaque, so AlphaAt can read the first key unchecked.
        // Colours may stay empty, which gives white.
        _alphas = alphas?.OrderBy(key => key.Time).ToArray() ?? Opaque;
        if (_alphas.Length == 0)
            _alphas = Opaque;
    }

    public IReadOnlyList<ColourKey> Colours => _colours;
    public IReadOnlyList<AlphaKey> Alphas => _alphas;

    public Rgba At(float t) => ColourAt(t).WithAlpha(AlphaAt(t));

    private Rgba ColourAt(float t)
    {
        if (_colours.Length == 0)
            return Rgba.White;
        if (t <= _colours[0].Time)
            return _colours[0].Colour;
        for (var i = 1; i < _colours.Length; i++)
        {
            if (t > _colours[i].Time)
                continue;
            // left.Time < t <= right.Time, so the divisor is above 0. Where two keys share a time,
            // the earlier one applies at that time and the later one right after it.
            var (left, right) = (_colours[i - 1], _colours[i]);
            return Rgba.Lerp(left.Colour, right.Colour, (t - left.Time) / (right.Time - left.Time));
        }
        return _colours[^1].Colour;
    }

    private float AlphaAt(float t)
    {
        if (t <= _alphas[0].Time)
            return _alphas[0].Alpha;
        for (var i = 1; i < _alphas.Length; i++)
        {
            if (t > _alphas[i].Time)
                continue;
            var (left, right) = (_alphas[i - 1], _alphas[i]);
            return left.Alpha + (right.Alpha - left.Alpha) * (t - left.Time) / (right.Time - left.Time);
        }
        return _alphas[^1].Alpha;
    }

    /// <summary>A shader that draws the gradient between two points.</summary>
    public SKShader Shader(SKPoint from, SKPoint to)
    {
        // Both lists need their stops: colours at 0 and 1 with alphas at 0, 0.5 and 1 give stops
        // at 0, 0.5 and 1.
        var times = _colours.Select(key => key.Time).Concat(_alphas.Select(key => key.Time)).Distinct().Order().ToArray();
        return SKShader.CreateLinearGradient(from, to, times.Select(t => At(t).ToSkColor()).ToArray(), times, SKShaderTileMode.Clamp);
    }

    /// <summary>
    /// A shader that draws the gradient from the top down to this height. It repeats one column of pixels, because a gradient
    /// in any direction takes five times as long without graphics hardware.
    /// </summary>
    public SKShader Down(SKCanvas canvas, float height)
    {
        // One row for each device pixel: a height of 100 on a canvas scaled by 2 gives 200 rows,
        // which the matrix below shrinks to 100 units again.
        var pixels = Math.Clamp((int)MathF.Ceiling(height * canvas.TotalMatrix.MapRadius(1)), 1, 4096);
        using var column = SKSurface.Create(new SKImageInfo(1, pixels));
        using var paint = new SKPaint { Shader = Shader(default, new(0, pixels)) };
        column.Canvas.DrawPaint(paint);
        using var image = column.Snapshot();
        // Clamping in x stretches the single column over any width.
        return image.ToShader(
            SKShaderTileMode.Clamp,
            SKShaderTileMode.Clamp,
            SKSamplingOptions.Default,
            SKMatrix.CreateScale(1, height / pixels)
        );
    }

    /// <summary>
    /// Colours compare with the tolerance of Rgba.Equals, but times and alphas exactly.
    /// </summary>
    public bool Equals(Gradient? other) =>
        other != null && _colours.AsSpan().SequenceEqual(other._colours) && _alphas.AsSpan().SequenceEqual(other._alphas);

    public override bool Equals(object? other) => Equals(other as Gradient);

    /// <summary>
    /// Gradients that differ only in their colours share a hash, because Rgba gives a constant.
    /// Equals tells them apart.
    /// </summary>
    public override int GetHashCode()
    {
        var hash = new HashCode();
        foreach (var key in _colours)
            hash.Add(key);
        foreach (var key in _alphas)
            hash.Add(key);
        return hash.ToHashCode();
    }
}
