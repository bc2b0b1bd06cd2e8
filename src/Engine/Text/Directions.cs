using System.Buffers;
using System.Globalization;
using System.Text;
using System.Text.RegularExpressions;

namespace Engine;

/// <summary>
/// Finds the reading direction of each part of a text. The first letter gives the direction of the whole text. Words of the
/// other direction and numbers keep their own, and punctuation follows the text around it.
/// </summary>
internal static partial class Directions
{
    private const char Opens = '\u2068',
        Closes = '\u2069';

    private enum Kind : byte
    {
        Sign,
        Rightwards,
        Leftwards,
        Number,
    }

    private static readonly SearchValues<char> LeftwardLetters = SearchValues.Create([
        .. Between('\u0590', '\u08FF'),
        .. Between('\uFB1D', '\uFDFF'),
        .. Between('\uFE70', '\uFEFF'),
    ]);

    [GeneratedRegex("\u2068[^\u2068\u2069]*\u2069")]
    private static partial Regex Names { get; }

    /// <summary>Adds invisible marks around a text, if it needs them to keep its order inside another text.</summary>
    public static string Enclose(string text) =>
        text.AsSpan().ContainsAny(LeftwardLetters) ? Opens + text.Replace($"{Opens}", "").Replace($"{Closes}", "") + Closes : text;

    public static bool Encloses(Rune rune) => rune.Value is Opens or Closes;

    /// <summary>Whether the text as a whole is read from right to left.</summary>
    public static bool IsLeftwards(string text) => text.AsSpan().ContainsAny(LeftwardLetters) && Base(Kinds(text)) == Kind.Leftwards;

    /// <summary>
    /// Nesting level of each character. Even levels are read from left to right, odd ones from right to left, and a higher
    /// level is nested in a lower one. Null when the whole text runs from left to right.
    /// </summary>
    public static byte[]? Levels(string text)
    {
        if (!text.AsSpan().ContainsAny(LeftwardLetters))
            return null;
        // For the text around it, an enclosed text counts as one neutral character.
        var (levels, _) = Within(Names.Replace(text, static name => new(Opens, name.Length)));
        foreach (Match name in Names.Matches(text))
        {
            var (inner, whole) = Within(name.Value);
            var deeper = (levels[name.Index] + (whole == Kind.Rightwards ? 1 : 0)) / 2 * 2;
            for (var i = 0; i < inner.Length; i++)
                levels[name.Index + i] = (byte)(inner[i] + deeper);
        }
        return levels;
    }

    private static (byte[] Levels, Kind Whole) Within(string text)
    {
        var kinds = Kinds(text);
        var whole = Base(kinds);
        for (var i = 0; i < text.Length; i++)
        {
            if (text[i] == '\n')
                kinds[i] = whole;
        }
        JoinNumbers(text, kinds, whole);
        JoinBrackets(text, kinds, whole);
        JoinSigns(kinds, whole);
        var levels = Array.ConvertAll(
            kinds,
            kind =>
                kind == Kind.Number ? (byte)2
                : kind == Kind.Leftwards ? (byte)1
                : whole == Kind.Leftwards ? (byte)2
                : (byte)0
        );
        return (levels, whole);
    }

    private static IEnumerable<char> Between(char first, char last) => Enumerable.Range(first, last - first + 1).Select(c => (char)c);

    private static Kind Base(Kind[] kinds) => kinds.FirstOrDefault(kind => kind is Kind.Leftwards or Kind.Rightwards, Kind.Rightwards);

    private static Kind[] Kinds(string text)
    {
        var kinds = new Kind[text.Length];
        var at = 0;
        foreach (var rune in text.EnumerateRunes())
        {
            var kind =
                Rune.IsDigit(rune) ? Kind.Number
                : rune.IsBmp && LeftwardLetters.Contains((char)rune.Value) ? Kind.Leftwards
                : Rune.IsLetter(rune) ? Kind.Rightwards
                : Rune.GetUnicodeCategory(rune) is UnicodeCategory.NonSpacingMark or UnicodeCategory.SpacingCombiningMark && at > 0
                    ? kinds[at - 1]
                : Kind.Sign;
            kinds.AsSpan(at, rune.Utf16SequenceLength).Fill(kind);
            at += rune.Utf16SequenceLength;
        }
        return kinds;
    }

    // "12:30" and "50%" are one number. The number in "Route 66" belongs to the word before it.
    private static void JoinNumbers(string text, Kind[] kinds, Kind whole)
    {
        for (var i = 0; i < kinds.Length; i++)
        {
            var (follows, leads) = (i > 0 && kinds[i - 1] == Kind.Number, i + 1 < kinds.Length && kinds[i + 1] == Kind.Number);
            if ((follows && leads && ".,:/+-".Contains(text[i])) || ((follows || leads) && "%$€£#°".Contains(text[i])))
                kinds[i] = Kind.Number;
        }
        var word = whole;
        for (var i = 0; i < kinds.Length; i++)
        {
            if (kinds[i] == Kind.Number && word == Kind.Rightwards)
                kinds[i] = Kind.Rightwards;
            else if (kinds[i] is Kind.Rightwards or Kind.Leftwards)
                word = kinds[i];
        }
    }

    // Both brackets get the direction of the text around their content.
    private static void JoinBrackets(string text, Kind[] kinds, Kind whole)
    {
        var open = new Stack<(int At, Kind Before)>();
        var (before, last, lastWhole) = (whole, -1, -1);
        for (var i = 0; i < text.Length; i++)
        {
            if (text[i] is '(' or '[' or '{')
                open.Push((i, before));
            else if (text[i] is ')' or ']' or '}' && open.TryPop(out var bracket) && last > bracket.At)
                kinds[bracket.At] = kinds[i] = lastWhole > bracket.At ? whole : bracket.Before;
            if (kinds[i] == Kind.Sign)
                continue;
            (before, last) = (Strong(kinds[i]), i);
            if (before == whole)
                lastWhole = i;
        }
    }

    private static void JoinSigns(Kind[] kinds, Kind whole)
    {
        for (var i = 0; i < kinds.Length; i++)
        {
            if (kinds[i] != Kind.Sign)
                continue;
            var end = Array.FindIndex(kinds, i, kind => kind != Kind.Sign);
            var before = i > 0 ? Strong(kinds[i - 1]) : whole;
            var after = end > 0 ? Strong(kinds[end]) : whole;
            kinds.AsSpan(i, (end > 0 ? end : kinds.Length) - i).Fill(before == after ? before : whole);
        }
    }

    // For the punctuation beside it, a number counts as a word that is read from right to left.
    private static Kind Strong(Kind kind) => kind == Kind.Number ? Kind.Leftwards : kind;
}
