namespace Velmora;

/// <summary>Shows a hand and asks for the one that beats it, or for the one that loses to it.</summary>
/// <param name="moves">Reorder the answers before each question except the first.</param>
public sealed class ReverseRpsQuestions(bool moves, ISeededRandom random)
{
    /// <summary>The hands. Each beats the next one, and the last beats the first.</summary>
    public static readonly string[] Hands = ["rock", "scissors", "paper"];

    /// <summary>Right answer to each question: the first three ask for the winner, the others for the loser.</summary>
    private static readonly int[] _answers = [2, 0, 1, 1, 2, 0];

    private bool _first = true;

    /// <param name="Wins">True: the answer is the hand that beats the shown one. False: the one that loses to it.</param>
    /// <param name="Moved">Index of the answer that moves to the front; 0 for none.</param>
    public readonly record struct Question(int Shown, bool Wins, int Correct, int Moved);

    public Question Next()
    {
        var number = random.Next(_answers.Length);
        var moved = moves && !_first ? random.Range(1, Hands.Length) : 0;
        _first = false;
        return new(number % Hands.Length, number < Hands.Length, _answers[number], moved);
    }
}
