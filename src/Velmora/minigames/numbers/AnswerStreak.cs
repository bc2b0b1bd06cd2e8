namespace Velmora;

/// <summary>Keeps one of two answers from being right more than four times in a row.</summary>
public sealed class AnswerStreak
{
    private const int Longest = 4;
    private int _repeats;

    /// <summary>The previous answer. A game that has no choice sets it directly, which leaves the count unchanged.</summary>
    public bool? Previous { get; set; }

    /// <summary>Returns the answer, or the other one if it would be right for the fifth time in a row.</summary>
    public bool Limit(bool answer)
    {
        if (answer != Previous)
            _repeats = 0;
        else if (++_repeats == Longest)
            (answer, _repeats) = (!answer, 0);
        Previous = answer;
        return answer;
    }
}
