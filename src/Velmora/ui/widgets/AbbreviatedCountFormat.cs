/*
 * Shortens whole numbers when passed to string.Format, which gets this object from GetFormat as
 * its ICustomFormatter and calls Format for the placeholders. Values that don't parse as whole
 * numbers go to HandleOtherFormats.
 */
using System.Globalization;

namespace Velmora;

/// <summary>
/// Abbreviates large numbers: <c>string.Format(new AbbreviatedCountFormat(), "{0} Plays", 48200)</c> gives "48.2K Plays".
/// </summary>
public sealed class AbbreviatedCountFormat : IFormatProvider, ICustomFormatter
{
    public object? GetFormat(Type? formatType) => formatType == typeof(ICustomFormatter) ? this : null;

    public string Format(string? format, object? arg, IFormatProvider? formatProvider)
    {
        // Tests the text, not the type, so the string "48200" is shortened too. A format written
        // in the placeholder counts only when this fails.
        if (!long.TryParse(arg?.ToString(), out var n))
            return HandleOtherFormats(format, arg);
        return n switch
        {
            >= 1_000_000 => (n / 1_000_000.0).ToString("0.#M", CultureInfo.CurrentCulture),
            >= 1_000 => (n / 1_000.0).ToString("0.#K", CultureInfo.CurrentCulture),
            _ => n.ToString("#,0", CultureInfo.CurrentCulture),
        };
    }

    /// <summary>Formats everything except whole numbers in the default way.</summary>
    public static string HandleOtherFormats(string? format, object? arg) =>
        arg is IFormattable formattable ? formattable.ToString(format, CultureInfo.CurrentCulture) : arg?.ToString() ?? "";
}
