using System.Globalization;
using System.Text;
using System.Text.RegularExpressions;

namespace Velmora.Server;

/// <summary>Cleans texts that players write for others.</summary>
internal static partial class Texts
{
    public const int LinesInComment = 10,
        LinesInMessage = 20,
        LinesInDescription = 10;

    /// <summary>Characters that are letters in Unicode but show nothing.</summary>
    private static readonly Rune[] Blanks = [new(0x115F), new(0x1160), new(0x2800), new(0x3164), new(0xFFA0)];

    /// <summary>More than five accents on one letter, which would cover the lines above. No language needs them.</summary>
    [GeneratedRegex(@"([\p{M}\p{Cf}]{5})[\p{M}\p{Cf}]+")]
    private static partial Regex TooManyAccents { get; }

    /// <summary>Control characters other than line breaks: operators read reports in a terminal, which would obey them.</summary>
    [GeneratedRegex(@"[\p{Cc}\uFFFE-[\t\n\v\f\r\u0085]]")]
    private static partial Regex Controls { get; }

    [GeneratedRegex(@"\n{3,}")]
    private static partial Regex EmptyLines { get; }

    [GeneratedRegex(@"\n+")]
    private static partial Regex LineBreaks { get; }

    /// <summary>The text with at most one empty line in a row, and without control characters and too many accents.</summary>
    /// <param name="lines">Maximum lines. Further ones are joined to the last.</param>
    /// <param name="max">Maximum letters. The rest is cut off.</param>
    public static string Fold(string text, int lines, int max = int.MaxValue)
    {
        text = Controls.Replace(TooManyAccents.Replace(text[..Math.Min(text.Length, max)], "$1"), " ");
        var visible = text.ReplaceLineEndings("\n").Replace('\v', '\n').Split('\n').Select(line => HasVisible(line) ? line : "");
        var kept = EmptyLines.Replace(string.Join('\n', visible), "\n\n").Trim('\n').Split('\n', lines);
        kept[^1] = LineBreaks.Replace(kept[^1].TrimStart('\n'), " ");
        return string.Join('\n', kept);
    }

    /// <summary>An e-mail address as the database compares it: only the capitals A to Z equal their small letters.</summary>
    public static string InSmallLetters(string text) =>
        string.Concat(text.Select(letter => char.IsAscii(letter) ? char.ToLowerInvariant(letter) : letter));

    /// <summary>Whether the text shows anything at all.</summary>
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
