using System.Globalization;

namespace Velmora;

/// <summary>Makes the questions "does the top equal the bottom?".</summary>
/// <param name="forms">Splits the sums and differences; seeded too, since the texts decide how often is drawn.</param>
public sealed class ReflexQuestions(LegacyGameConfig config, ISeededRandom random, ISeededRandom forms)
{
    private const int MostTries = 20;
    private const int LongestStreak = 4;

    private readonly int _maxNumberRange = config.z;
    private readonly string _topCodes = config.a!;
    private readonly string _bottomCodes = config.b!;
    private int _prevNumber;
    private bool? _prevEqual;
    private int _answerRepeat;

    public readonly record struct Question(string Top, string Bottom, bool Equal);

    public Question Next(int index)
    {
        var number = random.Range(1, _maxNumberRange);
        for (var draws = 1; number == _prevNumber && draws < MostTries; draws++) number = random.Range(1, _maxNumberRange);
        _prevNumber = number;

        var top = TopText(number);
        var equal = NextChoice(index);
        var bottomNumber = equal ? number : (number + random.Range(1, _maxNumberRange)) % _maxNumberRange;
        return new Question(top, BottomText(bottomNumber, index, equal ? top : null), equal);
    }

    private string TopText(int number)
    {
        var text = "";
        for (var i = 0; i < MostTries && text == ""; i++)
        {
            var code = _topCodes[(i + random.Range(0, _topCodes.Length)) % _topCodes.Length];
            text = VelmoraMath.ToComplicatedForm(number, code, false, false, forms);
        }
        return text;
    }

    /// <summary>The first pair always differs, and no answer is right more than four times in a row.</summary>
    private bool NextChoice(int index)
    {
        var equal = index > 0 && random.Next() % 2 == 1;
        if (equal != _prevEqual)
        {
            _answerRepeat = 0;
        }
        else if (++_answerRepeat == LongestStreak)
        {
            equal = !equal;
            _answerRepeat = 0;
        }
        _prevEqual = equal;
        return equal;
    }

    private string BottomText(int number, int index, string? taken)
    {
        var digits = number.ToString(CultureInfo.InvariantCulture);
        if (index == 0 || _bottomCodes == "") return digits;
        var text = "";
        for (var i = 0; i < MostTries; i++)
        {
            var code = _bottomCodes[(random.Range(1, _bottomCodes.Length) + index + i) % _bottomCodes.Length];
            text = VelmoraMath.ToComplicatedForm(number, code, false, false, forms);
            if (text != "" && text != taken) break;
        }
        return text == "" ? digits : text;
    }
}
