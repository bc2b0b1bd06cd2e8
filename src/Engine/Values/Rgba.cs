using System.Globalization;
using SkiaSharp;

namespace Engine;

/// <summary>A colour as floats without clamping, so that tints may multiply beyond 1. All zero means "not set".</summary>
public readonly record struct Rgba(float R, float G, float B, float A = 1)
{
    public static readonly Rgba White = new(1, 1, 1);
    public static readonly Rgba Black = new(0, 0, 0);
    public static readonly Rgba Clear = new(0, 0, 0, 0);

    public Rgba WithAlpha(float alpha) => new(R, G, B, alpha);

    public static Rgba operator *(Rgba a, Rgba b) => new(a.R * b.R, a.G * b.G, a.B * b.B, a.A * b.A);
    public static Rgba Lerp(Rgba a, Rgba b, float t) => new(a.R + (b.R - a.R) * t, a.G + (b.G - a.G) * t, a.B + (b.B - a.B) * t, a.A + (b.A - a.A) * t);

    public bool Equals(Rgba o)
    {
        float r = R - o.R, g = G - o.G, b = B - o.B, a = A - o.A;
        return r * r + g * g + b * b + a * a < 1e-10f;
    }

    public override int GetHashCode() => 0;

    /// <summary>"#RGB", "#RRGGBB" or "#RRGGBBAA", with or without "#"; anything else gives the fallback (not set).</summary>
    public static Rgba Parse(string? text, Rgba fallback = default)
    {
        var hex = text?.Trim().TrimStart('#') ?? "";
        if (hex.Length == 3) hex = string.Concat(hex.Select(c => new string(c, 2)));
        if (hex.Length == 6) hex += "FF";
        if (hex.Length != 8 || !uint.TryParse(hex, NumberStyles.AllowHexSpecifier, CultureInfo.InvariantCulture, out var v)) return fallback;
        return new((v >> 24) / 255f, (v >> 16 & 255) / 255f, (v >> 8 & 255) / 255f, (v & 255) / 255f);
    }

    public static implicit operator Rgba(string hex) => Parse(hex);

    public SKColorF ToSkia(float alpha = 1) => new(R, G, B, A * alpha);

    private static byte Channel(float x) => (byte)Math.Clamp(MathF.Round(x * 255), 0, 255);

    public SKColor ToSkColor(float alpha = 1) => new(Channel(R), Channel(G), Channel(B), Channel(A * alpha));

    public string ToHex() => $"#{Channel(R):X2}{Channel(G):X2}{Channel(B):X2}";
}
