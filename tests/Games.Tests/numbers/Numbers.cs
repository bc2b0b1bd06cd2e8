/*
 * Turns the texts shown by the number games back into integers, so that tests can compare values
 * instead of spellings. Value normalizes the signs, then tries words, roots and powers, and leaves
 * the rest to a pattern for one number or two numbers with an operator.
 */
using System.Globalization;
using System.Text.RegularExpressions;

namespace Games.Tests;

/// <summary>Reads the values of the numbers that the games show.</summary>
internal static partial class Numbers
{
    /// <summary>
    /// The index of a word is its value, so the order matters. The search is case-sensitive.
    /// </summary>
    private static readonly string[] Words = ["Zero", "One", "Two", "Three", "Four", "Five", "Six", "Seven", "Eight", "Nine", "Ten"];

    /// <summary>Value of an expression such as "7", "Seven", "(3 + 4)", "√49" or "2³".</summary>
    public static int Value(string text)
    {
        text = text.Trim('(', ')').Replace('−', '-').Replace('×', 'x').Replace('÷', '/');
        if (Array.IndexOf(Words, text) is >= 0 and var word)
            return word;
        if (text[0] == '√')
            return (int)Math.Sqrt(int.Parse(text[1..], CultureInfo.InvariantCulture));
        // The position in the string is the exponent: "2³" ends with the character at index 3, so
        // the result is 8.
        if ("⁰¹²³⁴⁵".IndexOf(text[^1]) is >= 0 and var power)
            return (int)Math.Pow(int.Parse(text[..^1], CultureInfo.InvariantCulture), power);
        var parts = Expression().Match(text);
        var left = int.Parse(parts.Groups[1].Value, CultureInfo.InvariantCulture);
        if (!parts.Groups[2].Success)
            return left;
        var right = int.Parse(parts.Groups[3].Value, CultureInfo.InvariantCulture);
        // A division has to come out even: "8 / 2" gives 4, but "7 / 2" throws instead of
        // rounding.
        return parts.Groups[2].Value switch
        {
            "+" => left + right,
            "-" => left - right,
            "x" => left * right,
            _ when left % right == 0 => left / right,
            _ => throw new FormatException(text),
        };
    }

    [GeneratedRegex(@"^(-?\d+)(?: ?([-+x/]) ?(\d+))?$")]
    private static partial Regex Expression();
}
