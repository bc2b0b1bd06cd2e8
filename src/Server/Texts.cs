using System.Globalization;
using System.Text;
using System.Text.RegularExpressions;

namespace Velmora.Server;

/// <summary>What players write for others to read.</summary>
internal static partial class Texts
{
    public const int LinesInComment = 10,
        LinesInMessage = 20,
        LinesInDescription = 10;

    private const string Breaks = "\n\r\v\f\u0085\u2028\u2029";

    // Letters by their kind, and yet blank.
    private static readonly Rune[] Blanks = [new(0x115F), new(0x1160), new(0x2800), new(0x3164), new(0xFFA0)];

    // Accents stand on one another, as high as somebody likes. No language needs more than five on a letter.
    [GeneratedRegex(@"([\p{M}\p{Cf}]{5})[\p{M}\p{Cf}]+")]
    private static partial Regex Towers { get; }

    // Whoever runs the server reads reports and titles in a terminal, where these move what others have written.
    // The last one is no letter at all, and names with it cannot be compared.
    [GeneratedRegex(@"[\p{Cc}\uFFFE-[\t\n\v\f\r\u0085]]")]
    private static partial Regex Controls { get; }

    /// <summary>
    /// Nobody's text pushes the others' off the screen or covers them: several empty lines become one, breaks beyond the last line
    /// blanks, towers of accents end, and signs for a terminal are blanks.
    /// </summary>
    /// <param name="most">Letters; what is longer is cut first, since everybody waits meanwhile.</param>
    public static string Fold(string text, int lines, int most = int.MaxValue)
    {
        text = Controls.Replace(Towers.Replace(text[..Math.Min(text.Length, most)], "$1"), " ");
        if (text.AsSpan().IndexOfAny(Breaks) < 0)
            return text;
        List<string> kept = [],
            rest = [];
        foreach (var line in text.ReplaceLineEndings("\n").Replace('\v', '\n').Split('\n'))
        {
            var isBlank = !HasVisible(line);
            if (kept.Count < lines && !(isBlank && (kept.Count == 0 || kept[^1].Length == 0)))
                kept.Add(isBlank ? "" : line);
            else if (!isBlank && kept[^1].Length == 0)
                kept[^1] = line;
            else if (!isBlank)
                rest.Add(line);
        }
        return string.Join(' ', rest.Prepend(string.Join('\n', kept))).TrimEnd();
    }

    /// <summary>As the database tells addresses apart, which knows no capitals but A to Z: somebody else may have the one with the other é.</summary>
    public static string InSmallLetters(string text) =>
        string.Concat(text.Select(letter => char.IsAscii(letter) ? char.ToLowerInvariant(letter) : letter));

    public static bool HasVisible(string text) =>
        text.EnumerateRunes()
            .Any(rune =>
                !Blanks.Contains(rune)
                && Rune.GetUnicodeCategory(rune)
                    is not (
                        UnicodeCategory.Control
                        or UnicodeCategory.Format
                        or UnicodeCategory.SpaceSeparator
                        or UnicodeCategory.LineSeparator
                        or UnicodeCategory.ParagraphSeparator
                        or UnicodeCategory.NonSpacingMark
                        or UnicodeCategory.EnclosingMark
                        or UnicodeCategory.OtherNotAssigned
                        or UnicodeCategory.PrivateUse
                    )
            );
}
