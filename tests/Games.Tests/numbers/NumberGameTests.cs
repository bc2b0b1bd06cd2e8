/*
 * Checks how numbers are written in other forms and how games cope with extreme options. The first
 * test has VelmoraMath write numbers in each listed form and reads them back with Numbers.Value,
 * and the second one compares fixed examples with their exact text. The last test starts whole
 * games with options outside the playable range and waits for them to finish.
 */
namespace Games.Tests;

/// <summary>Tests of the code that all number games share.</summary>
public sealed class NumberGameTests : TestApp
{
    public static TheoryData<string> Codes => new("n", "t", "+", "-", "x", "/", "s", "p");

    [Theory]
    [MemberData(nameof(Codes))]
    public void Every_form_of_a_number_has_its_value(string code)
    {
        // Counts the texts that weren't empty. Without the check at the end, a method that
        // returned nothing but empty texts would pass.
        var shown = 0;
        for (var number = -5; number <= 40; number++)
        {
            for (var i = 0; i < 20; i++)
            {
                // The two remainders go through the four combinations of the flags within each six
                // rounds.
                var text = VelmoraMath.ToComplicatedForm(number, code[0], i % 2 == 0, i % 3 == 0);
                if (text == "")
                    continue;
                shown++;
                Assert.Equal(number, Numbers.Value(text));
            }
        }

        Assert.True(shown > 100);
    }

    /// <summary>
    /// An empty text means that the number has no such form: 13 can't be written as a product, and
    /// 'q' gives nothing for 7.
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
    public void Forms_are_written_as_expected(int number, char code, bool brackets, bool compact, string text) =>
        Assert.Equal(text, VelmoraMath.ToComplicatedForm(number, code, brackets, compact));

    public static TheoryData<string, string> Unplayable =>
        new()
        {
            { "reflex", """{"z":-4,"questions":0,"timer":0}""" },
            { "reflex2", """{"z":0,"a":"","questions":-1}""" },
            { "whichsign", """{"z":1}""" },
            { "puzzle3x3", """{"numberRange":0,"operatorTypes":"abc","timer":-5}""" },
            { "counting", """{"numSelection":-2,"equationOperators":"","timer":0}""" },
            { "reflex", """{"z":2147483647,"questions":2147483647,"timer":1}""" },
            { "puzzle3x3", """{"numberRange":2147483647,"timer":5}""" },
            { "counting", """{"numSelection":2147483647}""" },
        };

    /// <summary>Such options can be in games of other players.</summary>
    [Theory]
    [MemberData(nameof(Unplayable))]
    public void Invalid_options_are_limited_to_playable_ones(string key, string options)
    {
        using var stage = new Stage(Host, key, options);
        // Nobody taps here, so the game has to reach its end through its own timer. A huge number
        // of questions that wasn't limited would exceed the 240.
        Assert.True(Host.StepUntil(() => stage.Finished.Count > 0, 240));
    }
}
