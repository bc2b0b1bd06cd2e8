/*
 * Checks the puzzle generators by working out again, with separate arithmetic, what they put on
 * the screen. Value is the centre: it turns a shown form such as a word, a root or a sum back into
 * a number, which the tests compare with what the generator claims. Puzzles come from seeded
 * random sources, usually one for the numbers and one for the way they are written, so a failing
 * seed can be repeated. The tests of equations and of fixed forms use hand-picked numbers instead.
 */
using System.Globalization;
using System.Text.RegularExpressions;

namespace Velmora.Tests;

/// <summary>Reads back what the games show and checks that their answers are true.</summary>
public partial class NumberGameTests
{
    /// <summary>
    /// The position is the value, since Value returns the index of the word it finds; the order
    /// must not change.
    /// </summary>
    private static readonly string[] Words =
        ["Zero", "One", "Two", "Three", "Four", "Five", "Six", "Seven", "Eight", "Nine", "Ten"];

    public static TheoryData<string> Codes => new("n", "t", "+", "-", "x", "/", "s", "p");

    [Theory]
    [MemberData(nameof(Codes))]
    public void Every_form_of_a_number_is_worth_the_number(string code)
    {
        var shown = 0;
        for (var number = -5; number <= 40; number++)
        {
            for (var i = 0; i < 20; i++)
            {
                // The first four rounds already give the four combinations of brackets and compact
                // writing. An empty text means that the number cannot be written with this code,
                // and is skipped.
                var text = VelmoraMath.ToComplicatedForm(number, code[0], i % 2 == 0, i % 3 == 0);
                if (text == "") continue;
                shown++;
                Assert.Equal(number, Value(text));
            }
        }

        // Keeps the test from passing on skipped forms alone: of the 920 tries for a code, more
        // than 100 must give a text.
        Assert.True(shown > 100);
    }

    /// <summary>
    /// An empty text stands for no form: q is not a known code, 13 is prime and so has no product,
    /// and 17 is not a square. Under s, 5 becomes the root of 25, but 9 becomes the square of 3.
    /// </summary>
    [Theory]
    [InlineData(7, 'n', false, false, "7")]
    [InlineData(7, 't', false, false, "Seven")]
    [InlineData(7, 'q', false, false, "")]
    [InlineData(12, 'x', true, true, "(4x3)")]
    [InlineData(12, 'x', false, false, "4 x 3")]
    [InlineData(13, 'x', false, false, "")]
    [InlineData(21, '+', false, false, "")]
    [InlineData(2, '+', false, false, "")]
    [InlineData(11, '-', false, false, "")]
    [InlineData(1, '/', false, false, "")]
    [InlineData(5, 's', false, false, "√25")]
    [InlineData(9, 's', false, false, "3²")]
    [InlineData(17, 's', false, false, "")]
    [InlineData(7, 'p', false, false, "√49")]
    public void Forms_look_like_this(int number, char code, bool brackets, bool compact, string text) =>
        Assert.Equal(text, VelmoraMath.ToComplicatedForm(number, code, brackets, compact));

    [Fact]
    public void Reflex_tells_the_truth_and_never_repeats_an_answer_five_times()
    {
        for (var seed = 0; seed < 50; seed++)
        {
            var questions = new ReflexQuestions(
                new()
                {
                    z = 12,
                    a = "nt+-x/sp",
                    b = "nt+-x/sp",
                },
                Seeds.Random($"{seed}"),
                Seeds.Random("f")
            );
            // With no last answer yet, the first comparison fails and the streak starts at 1,
            // whichever answer comes first.
            var (streak, last) = (0, (bool?)null);
            for (var i = 0; i < 40; i++)
            {
                var question = questions.Next(i);
                Assert.Equal(question.Equal, Value(question.Top) == Value(question.Bottom));
                streak = question.Equal == last ? streak + 1 : 1;
                last = question.Equal;
                Assert.InRange(streak, 1, 4);
                // A round has to open with an unequal pair.
                if (i == 0) Assert.False(question.Equal);
            }
        }
    }

    [Fact]
    public void How_sums_are_split_never_changes_which_numbers_come()
    {
        ReflexQuestions Questions(string forms) =>
            new(new() { z = 10, a = "+-", b = "+-" }, Seeds.Random("duel"), Seeds.Random(forms));
        var (one, same) = (Questions("x"), Questions("x"));
        for (var i = 0; i < 30; i++) Assert.Equal(one.Next(i), same.Next(i));
    }

    [Fact]
    public void One_tile_equals_the_number_above()
    {
        for (var seed = 0; seed < 50; seed++)
        {
            var questions = new Reflex2Questions(new() { z = 12, a = "t+-", b = "n+-x" }, Seeds.Random($"{seed}"), Seeds.Random("f"));
            for (var i = 0; i < 20; i++)
            {
                var question = questions.Next(i);
                var values = question.Tiles.Select(Value).ToList();
                // For the tiles 1, 2, 1 + 2 and 10 - 6 under the word Two, the values are 1, 2, 3,
                // 4 and the correct index is 1. The tiles must be four rising neighbours from 1
                // upwards, so no two can be right.
                Assert.Equal(values.IndexOf(Value(question.Top)), question.Correct);
                Assert.Equal(Enumerable.Range(values[0], 4), values);
                Assert.True(values[0] >= 1);
            }
        }
    }

    [Fact]
    public void Exactly_one_sign_completes_an_equation()
    {
        foreach (var range in (int[])[3, 4, 10, 13])
        {
            var questions = new SpeedSignQuestions(new() { z = range }, Seeds.Random($"{range}"));
            for (var i = 0; i < 500; i++)
            {
                var q = questions.Next();
                // The order must match the numbers of the sign enum, because the index of the
                // first true entry is compared with it. Division is tested by multiplying back: 7
                // / 2 = 3 would hold in whole numbers, but 3 * 2 is not 7. A question such as 2
                // and 2 giving 4 would fit both plus and times and fail the check for a single
                // match.
                bool[] holds =
                [
                    q.Left + q.Right == q.Result, q.Left - q.Right == q.Result,
                    q.Left * q.Right == q.Result, q.Right != 0 && q.Left == q.Result * q.Right,
                ];
                Assert.Equal((int)q.Sign, Array.IndexOf(holds, true));
                Assert.Single(holds, true);
            }
        }
    }

    /// <summary>
    /// The question mark is none of the four signs, yet it too must lead to a puzzle that can be
    /// solved.
    /// </summary>
    [Theory]
    [InlineData("+")]
    [InlineData("-")]
    [InlineData("x")]
    [InlineData("/")]
    [InlineData("?")]
    public void A_grid_of_equations_can_be_solved(string operatorTypes)
    {
        for (var seed = 0; seed < 100; seed++)
        {
            var puzzle = new EquationGridPuzzle(operatorTypes, 10, "-t/sp+x", Seeds.Random($"{seed}"), Seeds.Random("f"));
            var numbers = puzzle.Tiles.Select(tile => tile.Number).ToArray();
            // Tiles are stored three to an equation, so these slices are what is left after the
            // first and after the second equation is solved.
            Assert.True(puzzle.CanFinish(numbers[3..]));
            Assert.True(puzzle.CanFinish(numbers[6..]));
            Assert.Equal(Enumerable.Range(0, 9), puzzle.Tiles.Select(tile => tile.Slot).Order());
            Assert.All(puzzle.Tiles, tile => Assert.Equal(tile.Number, Value(tile.Text)));
        }
    }

    [Fact]
    public void Numbers_that_cannot_fill_the_rows_are_a_dead_end()
    {
        var puzzle = new EquationGridPuzzle("+", 10, "", Seeds.Random("1"), Seeds.Random("f"));
        Assert.False(puzzle.CanFinish([1, 2, 4]));
        // 1 + 2 = 3 works, but it leaves 1, 1 and 7. No two numbers here add up to 7, so one
        // fitting row is not enough.
        Assert.False(puzzle.CanFinish([1, 2, 3, 1, 1, 7]));
        // The order of the numbers does not matter: 2 + 3 = 5 and 1 + 4 = 5 use all six.
        Assert.True(puzzle.CanFinish([5, 2, 3, 1, 4, 5]));
    }

    /// <summary>
    /// When several operators fit, one has to win: 2 and 2 giving 4 counts as addition, not
    /// multiplication. Any comes back when nothing fits, as with 5, 0 and 7.
    /// </summary>
    [Theory]
    [InlineData(8, 2, 4, Equation.Operator.Division)]
    [InlineData(2, 3, 6, Equation.Operator.Multiplication)]
    [InlineData(2, 2, 4, Equation.Operator.Addition)]
    [InlineData(5, 0, 7, Equation.Operator.Any)]
    [InlineData(6, 0, 0, Equation.Operator.Multiplication)]
    public void An_open_equation_finds_its_operator(int x, int y, int result, Equation.Operator found) =>
        Assert.Equal(found, new Equation { op = Equation.Operator.Any }.FittingOperator(x, y, result));

    /// <summary>
    /// Whole-number division by zero throws in C#, so the answer has to be false before any
    /// division takes place.
    /// </summary>
    [Fact]
    public void Nothing_can_be_divided_by_zero() =>
        Assert.False(new Equation { op = Equation.Operator.Division }.isCorrect(6, 0, 0));

    [Theory]
    [InlineData(1)]
    [InlineData(2)]
    [InlineData(9)]
    [InlineData(10)]
    public void Every_sheep_stands_in_the_grid_once(int count)
    {
        for (var seed = 0; seed < 20; seed++)
        {
            var sheep = CountingSheep.Make(count, "n+-x/", Seeds.Random($"{seed}"), Seeds.Random("f"));
            Assert.Equal(Enumerable.Range(1, count), sheep.Select(one => one.Number).Order());
            Assert.All(sheep, one => Assert.Equal(one.Number, Value(one.Text)));
        }
    }

    /// <summary>What an expression is worth: "7", "Seven", "(3 + 4)", "√49", "2³".</summary>
    internal static int Value(string text)
    {
        // Outer brackets go first, since the later steps look at the first and last character.
        // Words, roots and powers are then tried before plain arithmetic, because the pattern
        // below reads none of them.
        text = text.Trim('(', ')');
        if (Array.IndexOf(Words, text) is >= 0 and var word)
            return word;
        if (text[0] == '√')
            return (int)Math.Sqrt(int.Parse(text[1..], CultureInfo.InvariantCulture));
        // The position in this string is the exponent: in 3² the last character is found at 2,
        // which gives 9.
        if ("⁰¹²³⁴⁵".IndexOf(text[^1]) is >= 0 and var power)
            return (int)Math.Pow(int.Parse(text[..^1], CultureInfo.InvariantCulture), power);
        // A text that does not match leaves the first group empty, so the parse throws and the
        // test fails instead of going on with a wrong number.
        var parts = Expression().Match(text);
        var left = int.Parse(parts.Groups[1].Value, CultureInfo.InvariantCulture);
        if (!parts.Groups[2].Success) return left;
        var right = int.Parse(parts.Groups[3].Value, CultureInfo.InvariantCulture);
        // Only a division sign can reach the last two cases. One with a remainder throws, so 7/2
        // cannot pass as 3.
        return parts.Groups[2].Value switch
        {
            "+" => left + right,
            "-" => left - right,
            "x" => left * right,
            _ when left % right == 0 => left / right,
            _ => throw new FormatException(text),
        };
    }

    /// <summary>
    /// The sign and second number are optional together, so a lone 7 or -5 matches too. The
    /// optional spaces let both 4x3 and 4 x 3 through.
    /// </summary>
    [GeneratedRegex(@"^(-?\d+)(?: ?([-+x/]) ?(\d+))?$")]
    private static partial Regex Expression();
}
