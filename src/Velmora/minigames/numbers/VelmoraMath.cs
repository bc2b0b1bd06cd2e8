using System.Globalization;

namespace Velmora;

/// <summary>Writes whole numbers as digits, words or small expressions.</summary>
/// <remarks>
/// The parts of an expression, such as the terms of a sum, are drawn from the parameter `inner`, never from the random that draws
/// the puzzle. Null draws them without a seed.
/// </remarks>
public static class VelmoraMath
{
    public enum DisplayMode
    {
        Number,
        Text,
        Addition,
        Subtraction,
        Multiplication,
        Division,
        SquareNumber,
        PowerNumber,
    }

    private const int LongestRoot = 1000;

    private static readonly string[] NumberLocalizationKeys =
    [
        "Zero",
        "One",
        "Two",
        "Three",
        "Four",
        "Five",
        "Six",
        "Seven",
        "Eight",
        "Nine",
        "Ten",
    ];

    private static readonly string[] PowerNumbers = ["⁰", "¹", "²", "³", "⁴", "⁵"];

    private static readonly string[] SquareNumbers =
    [
        "√0",
        "1²",
        "√4",
        "√9",
        "2²",
        "√25",
        "√36",
        "√49",
        "√64",
        "3²",
        "√100",
        "√121",
        "√144",
        "√169",
        "√196",
        "√225",
        "4²",
    ];

    private static readonly Dictionary<char, DisplayMode> displayModesForChar = new()
    {
        ['n'] = DisplayMode.Number,
        ['t'] = DisplayMode.Text,
        ['+'] = DisplayMode.Addition,
        ['-'] = DisplayMode.Subtraction,
        ['x'] = DisplayMode.Multiplication,
        ['/'] = DisplayMode.Division,
        ['s'] = DisplayMode.SquareNumber,
        ['p'] = DisplayMode.PowerNumber,
    };

    private static readonly VelmoraRandom Chance = new();

    public static string ToReadableString(int number) => number is >= 0 and <= 10 ? NumberLocalizationKeys[number] : Digits(number);

    public static string ToSquareNumbers(int number) => number is >= 0 and <= 16 ? SquareNumbers[number] : Digits(number);

    /// <summary>Writes the number as a power such as "2³" or as the root of its square. The random decides if both are possible.</summary>
    public static string ToPowerString(int number, ISeededRandom? inner = null)
    {
        if (number < 2)
            return Digits(number);
        for (var exponent = 5; exponent >= 2; exponent--)
        {
            var root = (int)Math.Round(Math.Pow(number, 1.0 / exponent));
            if (Math.Pow(root, exponent) == number && (inner ?? Chance).Range(1, exponent + 5) >= 4)
                return Digits(root) + PowerNumbers[exponent];
        }
        var square = (long)number * number;
        return square >= LongestRoot ? Digits(number) + PowerNumbers[1] : "√" + Digits(square);
    }

    /// <summary>Writes the number in the form of a one-letter code. Empty if the number has no such form or the code is unknown.</summary>
    public static string ToComplicatedForm(int number, char code, bool brackets, bool compact, ISeededRandom? inner = null) =>
        displayModesForChar.TryGetValue(code, out var mode) ? ToComplicatedForm(number, mode, brackets, compact, inner) : "";

    /// <summary>Writes the number as an expression with the operator. Any draws an addition, a subtraction or a multiplication.</summary>
    public static string ToComplicatedForm(int number, Equation.Operator op, bool brackets, bool compact, ISeededRandom? inner = null)
    {
        if (op == Equation.Operator.Any)
            op = (Equation.Operator)(inner ?? Chance).Range(0, 3);
        return ToComplicatedForm(number, (DisplayMode)(op + 2), brackets, compact, inner);
    }

    /// <summary>Writes the number in this form. Empty if it has none.</summary>
    public static string ToComplicatedForm(int number, DisplayMode mode, bool brackets, bool compact, ISeededRandom? inner = null)
    {
        inner ??= Chance;
        switch (mode)
        {
            case DisplayMode.Number:
                return Digits(number);
            case DisplayMode.Text when number is >= 0 and <= 10:
                return ToReadableString(number);
            case DisplayMode.Addition when number is >= 3 and <= 20:
                var part = inner.Range(1, number - 1);
                return Expression(part, '+', number - part);
            case DisplayMode.Subtraction when number <= 10:
                var subtrahend = inner.Range(1, 10);
                return Expression(number + subtrahend, '-', subtrahend);
            case DisplayMode.Multiplication when number >= 4:
                for (var factor = (int)Math.Sqrt(number); factor >= 2; factor--)
                {
                    if (number % factor == 0)
                        return Expression(number / factor, 'x', factor);
                }

                return "";
            case DisplayMode.Division when number is >= 2 and <= 10:
                var divisor = inner.Range(2, 9);
                return Expression(number * divisor, '/', divisor);
            case DisplayMode.SquareNumber when number is >= 2 and <= 16:
                return ToSquareNumbers(number);
            case DisplayMode.PowerNumber when number is >= 2 and <= 16:
                return ToPowerString(number, inner);
            default:
                return "";
        }

        string Expression(int left, char sign, int right)
        {
            var gap = compact ? "" : " ";
            var text = $"{Digits(left)}{gap}{sign}{gap}{Digits(right)}";
            return brackets ? $"({text})" : text;
        }
    }

    /// <summary>Writes the number in the first form that is possible and differs from `taken`, or in digits after ten codes.</summary>
    /// <param name="first">Index of the first code to try. The following ones are tried in order.</param>
    public static string ToOtherForm(int number, string codes, int first, string taken, ISeededRandom inner)
    {
        for (var i = 0; i < 10; i++)
        {
            var text = ToComplicatedForm(number, codes[(first + i) % codes.Length], false, false, inner);
            if (text != "" && text != taken)
                return text;
        }
        return Digits(number);
    }

    public static int Clamp(int value, int min, int max) =>
        value < min ? min
        : value > max ? max
        : value;

    public static int Min(int a, int b) => Math.Min(a, b);

    public static int Max(int a, int b) => Math.Max(a, b);

    private static string Digits(long number) => number.ToString(CultureInfo.InvariantCulture);
}
