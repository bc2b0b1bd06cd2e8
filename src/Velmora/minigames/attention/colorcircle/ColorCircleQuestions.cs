namespace Velmora;

/// <summary>Chooses the gate for each question, never the same twice in a row.</summary>
public sealed class ColorCircleQuestions(ISeededRandom random)
{
    public const int Gates = 4;

    private int currentColorIndex;

    /// <param name="Turns">The ring changes its direction with this question.</param>
    public readonly record struct Question(int Gate, bool Turns);

    public Question Next()
    {
        currentColorIndex = (currentColorIndex + random.Range(1, 3)) % Gates;
        return new(currentColorIndex, random.Range(0, 2) == 1);
    }
}
