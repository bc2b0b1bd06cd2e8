namespace Velmora;

/// <summary>Asks for one gate after another, never for the same twice in a row.</summary>
public sealed class ColorCircleQuestions(ISeededRandom random)
{
    public const int Gates = 4;

    private int currentColorIndex;

    /// <param name="Turns">The ring turns the other way from now on.</param>
    public readonly record struct Question(int Gate, bool Turns);

    public Question Next()
    {
        currentColorIndex = (currentColorIndex + random.Range(1, 3)) % Gates;
        return new(currentColorIndex, random.Range(0, 2) == 1);
    }
}
