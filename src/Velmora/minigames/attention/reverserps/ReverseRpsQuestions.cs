namespace Velmora;

/// <summary>Shows a hand and asks for the one that beats it, or for the one that loses to it.</summary>
/// <param name="moves">The answers change places before every question but the first.</param>
public sealed class ReverseRpsQuestions(bool moves, ISeededRandom random)
{
    /// <summary>Each beats the next one, and the last the first.</summary>
    public static readonly string[] Hands = ["rock", "scissors", "paper"];

    /// <summary>The right hand for each question: first the three that ask for the winner, then those that ask for the loser.</summary>
    private static readonly int[] _answers = [2, 0, 1, 1, 2, 0];

    private bool _first = true;

    /// <param name="Wins">The hand that beats the shown one is asked for.</param>
    /// <param name="Moved">This place in the row of answers comes to the front; 0: none.</param>
    public readonly record struct Question(int Shown, bool Wins, int Correct, int Moved);

    public Question Next()
    {
        var number = random.Next(_answers.Length);
        var moved = moves && !_first ? random.Range(1, Hands.Length) : 0;
        _first = false;
        return new(number % Hands.Length, number < Hands.Length, _answers[number], moved);
    }
}
