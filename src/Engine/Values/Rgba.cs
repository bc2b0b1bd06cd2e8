/*
 * Holds a colour as four floats, reads it from text and converts it to bytes for Skia. The
 * operators and Lerp work on all four channels, alpha included, and do not clamp, so results may
 * leave the range from 0 to 1 until Channel limits them on output. Parse and the conversion from
 * string both rely on TryParse.
 */
using System.Globalization;
using SkiaSharp;

namespace Engine;

/// <summary>
/// A colour with float channels. Values above 1 are allowed, so that tints can brighten. All zero means "not set".
/// </summary>
public readonly record struct Rgba(float R, float G, float B, float A = 1)
{
    public static readonly Rgba White = new(1, 1, 1);
    public static readonly Rgba Black = new(0, 0, 0);
    public static readonly Rgba Grey = new(0.5f, 0.5f, 0.5f);
    public static readonly Rgba Clear = new(0, 0, 0, 0);

    private static readonly Dictionary<string, string> Names = new(StringComparer.OrdinalIgnoreCase)
    {
        ["red"] = "F00",
        ["green"] = "008000",
        ["blue"] = "00F",
        ["white"] = "FFF",
        ["black"] = "000",
        ["yellow"] = "FF0",
        ["orange"] = "FFA500",
        ["purple"] = "800080",
        ["grey"] = "808080",
        ["gray"] = "808080",
        ["silver"] = "C0C0C0",
        ["cyan"] = "0FF",
        ["aqua"] = "0FF",
        ["magenta"] = "F0F",
        ["fuchsia"] = "F0F",
        ["lime"] = "0F0",
        ["brown"] = "A52A2A",
        ["maroon"] = "800000",
        ["olive"] = "808000",
        ["navy"] = "000080",
        ["teal"] = "008080",
        ["darkblue"] = "0000A0",
        ["lightblue"] = "ADD8E6",
    };

    public Rgba WithAlpha(float alpha) => new(R, G, B, alpha);

    public static Rgba operator +(Rgba a, Rgba b) => new(a.R + b.R, a.G + b.G, a.B + b.B, a.A + b.A);

    public static Rgba operator -(Rgba a, Rgba b) => new(a.R - b.R, a.G - b.G, a.B - b.B, a.A - b.A);

    /// <summary>
    /// Scales the opacity too. Apply WithAlpha afterwards to keep the old one.
    /// </summary>
    public static Rgba operator *(Rgba a, float factor) => new(a.R * factor, a.G * factor, a.B * factor, a.A * factor);

    public static Rgba operator *(Rgba a, Rgba b) => new(a.R * b.R, a.G * b.G, a.B * b.B, a.A * b.A);

    public static Rgba Lerp(Rgba a, Rgba b, float t) =>
        new(a.R + (b.R - a.R) * t, a.G + (b.G - a.G) * t, a.B + (b.B - a.B) * t, a.A + (b.A - a.A) * t);

    public bool Equals(Rgba o)
    {
        float r = R - o.R,
            g = G - o.G,
            b = B - o.B,
            a = A - o.A;
        // Equal means a distance below 0.00001, which absorbs rounding errors. One step of an
        // 8-bit channel is about 0.004 and still counts as different.
        return r * r + g * g + b * b + a * a < 1e-10f;
    }

    /// <summary>
    /// Equal colours must share a hash, and a hash of the channels could differ for two that are
    /// only nearly the same. The price is that all colours land in one bucket of a dictionary.
    /// </summary>
    public override int GetHashCode() => 0;

    /// <summary>
    /// Reads "#RGB", "#RRGGBB" or "#RRGGBBAA", also without "#", or the name of a colour. Everything else gives the fallback.
    /// </summary>
    public static Rgba Parse(string? text, Rgba fallback = default) => TryParse(text, out var colour) ? colour : fallback;

    public static bool TryParse(string? text, out Rgba colour)
    {
        colour = default;
        // Null becomes an empty text, which is no name and fails the length check.
        var hex = text?.Trim() ?? "";
        hex =
            Names.TryGetValue(hex, out var named) ? named
            : hex.StartsWith('#') ? hex[1..]
            : hex;
        // Doubles each digit: F80 becomes FF8800, and the next step makes it FF8800FF, which is
        // opaque.
        if (hex.Length == 3)
            hex = string.Concat(hex.Select(c => new string(c, 2)));
        if (hex.Length == 6)
            hex += "FF";
        if (hex.Length != 8 || !uint.TryParse(hex, NumberStyles.AllowHexSpecifier, CultureInfo.InvariantCulture, out var v))
            return false;
        colour = new((v >> 24) / 255f, (v >> 16 & 255) / 255f, (v >> 8 & 255) / 255f, (v & 255) / 255f);
        return true;
    }

    /// <summary>
    /// Unreadable text does not throw but gives the default, which means "not set".
    /// </summary>
    public static implicit operator Rgba(string hex) => Parse(hex);

    /// <summary>
    /// Clamping lets bright tints saturate: 2 gives 510 and ends as 255.
    /// </summary>
    private static byte Channel(float x) => (byte)Math.Clamp(MathF.Round(x * 255), 0, 255);

    public SKColor ToSkColor(float alpha = 1) => new(Channel(R), Channel(G), Channel(B), Channel(A * alpha));

    /// <summary>
    /// Drops the opacity, so parsing the result gives an opaque colour.
    /// </summary>
    public string ToHex() => $"#{Channel(R):X2}{Channel(G):X2}{Channel(B):X2}";
}
