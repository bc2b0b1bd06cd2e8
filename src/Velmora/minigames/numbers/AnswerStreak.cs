namespace Velmora;

/// <summary>Keeps one of two answers from being right more than four times in a row.</summary>
public sealed class AnswerStreak
{
    private const int Longest = 4;
    private int _repeats;

    /// <summary>The answer before. A game that had no choice sets it itself, which leaves the count as it is.</summary>
    public bool? Previous { get; set; }

    /// <summary>The answer that chance wants, or the other one.</summary>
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
