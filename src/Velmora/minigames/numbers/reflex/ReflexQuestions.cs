using System.Globalization;

namespace Velmora;

/// <summary>Draws questions of the kind "does the top equal the bottom?".</summary>
/// <param name="forms">
/// Random for the terms of sums and differences. It must be seeded too, because the texts influence the number of draws.
/// </param>
public sealed class ReflexQuestions(LegacyGameConfig config, ISeededRandom random, ISeededRandom forms)
{
    private const int MaxTries = 20;

    private readonly int _maxNumberRange = config.z;
    private readonly string _topCodes = config.a!;
    private readonly string _bottomCodes = config.b!;
    private readonly AnswerStreak _answers = new();
    private int _prevNumber;

    /// <param name="Worth">Values of both cards.</param>
    public readonly record struct Question(string Top, string Bottom, bool Equal, (int Top, int Bottom) Worth);

    public Question Next(int index)
    {
        var number = random.Range(1, _maxNumberRange);
        for (var draws = 1; number == _prevNumber && draws < MaxTries; draws++)
            number = random.Range(1, _maxNumberRange);
        _prevNumber = number;

        var top = TopText(number);
        // The answer to the first question is always no.
        var equal = _answers.Limit(index > 0 && random.Next() % 2 == 1);
        var bottomNumber = equal ? number : (number + random.Range(1, _maxNumberRange)) % _maxNumberRange;
        return new Question(top, BottomText(bottomNumber, index, equal ? top : null), equal, (number, bottomNumber));
    }

    private string TopText(int number)
    {
        var text = "";
        for (var i = 0; i < MaxTries && text == ""; i++)
        {
            var code = _topCodes[(i + random.Range(0, _topCodes.Length)) % _topCodes.Length];
            text = VelmoraMath.ToComplicatedForm(number, code, false, false, forms);
        }
        return text;
    }

    private string BottomText(int number, int index, string? taken)
    {
        var digits = number.ToString(CultureInfo.InvariantCulture);
        if (index == 0 || _bottomCodes == "")
            return digits;
        var text = "";
        for (var i = 0; i < MaxTries; i++)
        {
            var code = _bottomCodes[(random.Range(1, _bottomCodes.Length) + index + i) % _bottomCodes.Length];
            text = VelmoraMath.ToComplicatedForm(number, code, false, false, forms);
            if (text != "" && text != taken)
                break;
        }
        return text == "" ? digits : text;
    }
}
