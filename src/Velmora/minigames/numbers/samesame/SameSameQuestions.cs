/*
 * Decides for each question whether the number stays or changes, then writes it in another form.
 * First must run before Next, because Next compares with the number and text kept from the call
 * before. The numbers and the forms are drawn from two generators passed in separately.
 */
using System.Globalization;

namespace Velmora;

/// <summary>Draws a sequence of numbers. Each is a different one, or the previous one written in another way.</summary>
public sealed class SameSameQuestions(MG_memory.MemoryConfig config, ISeededRandom random, ISeededRandom forms)
{
    private const int MaxDraws = 100;

    private readonly AnswerStreak _answers = new() { Previous = false };
    private int _number;
    private string _text = "";

    public readonly record struct Question(int Number, string Text, bool Same);

    /// <summary>Draws the first number, in digits.</summary>
    public string First()
    {
        _number = random.Range(0, config.maxNumberRange);
        return _text = _number.ToString(CultureInfo.InvariantCulture);
    }

    public Question Next(int index)
    {
        // The result of Limit counts, not the raw draw, so Same always agrees with whether Another
        // was called.
        var same = _answers.Limit(random.Next() % 2 == 1);
        if (!same)
            _number = Another();
        _text = VelmoraMath.ToOtherForm(_number, config.displayModes, index, _text, forms);
        return new Question(_number, _text, same);
    }

    private int Another()
    {
        for (var draws = 0; draws < MaxDraws; draws++)
        {
            if (random.Range(0, config.maxNumberRange) is var number && number != _number)
                return number;
        }

        // Reached after 100 equal draws. With a limit of 2 or more the result still differs: for
        // limit 20, 19 becomes 0.
        return (_number + 1) % config.maxNumberRange;
    }
}
