/*
 * Changes case by the rules of the current culture, so results can differ between devices. Null
 * gives an empty text.
 */
using System.Globalization;

namespace Velmora;

public static class Miscellaneous
{
    /// <summary>"hELLO" becomes "Hello".</summary>
    public static string Capitalize(string? text) =>
        string.IsNullOrEmpty(text) ? "" : text.ToUpper(CultureInfo.CurrentCulture)[0] + text.ToLower(CultureInfo.CurrentCulture)[1..];
}
