using System.Globalization;

namespace Velmora;

/// <summary>Draws a sequence of numbers, each higher or lower than the one before.</summary>
public sealed class HighOrLowQuestions(LegacyGameConfig config, ISeededRandom random, ISeededRandom forms)
{
    private readonly int _maxNumberRange = config.z;
    private readonly string _codes = config.b!;
    private readonly AnswerStreak _directions = new() { Previous = false };
    private int _number;
    private string _text = "";

    public readonly record struct Question(int Number, string Text, bool Up);

    /// <summary>Draws the first number, in digits.</summary>
    public string First()
    {
        _number = random.Range(0, _maxNumberRange);
        return _text = _number.ToString(CultureInfo.InvariantCulture);
    }

    public Question Next(int index)
    {
        var up = IsUp();
        _number = up ? random.Range(_number + 1, _maxNumberRange) : random.Range(0, _number);
        _text = VelmoraMath.ToOtherForm(_number, _codes, index, _text, forms);
        return new Question(_number, _text, up);
    }

    private bool IsUp()
    {
        if (_number > 0 && _number < _maxNumberRange)
            return _directions.Limit(random.Next() % 2 == 1);
        // The lowest and the highest number allow only one direction.
        _directions.Previous = _number == 0;
        return _number == 0;
    }
}
