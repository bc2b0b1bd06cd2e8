namespace Velmora;

/// <summary>Asks for a colour by its name or by its paint. The two never match on the same tile.</summary>
public sealed class SpeedColorQuestions(ISeededRandom random)
{
    public const int Tiles = 4;
    private const int MaxDraws = 20;
    private static readonly string[] colorNames = ["Red", "Green", "Blue", "Yellow"];

    private int prevNumber = -999;

    /// <param name="Color">Index of the paint's colour.</param>
    public readonly record struct Tile(string Word, int Color);

    /// <param name="ByWord">True: find the name of the colour. False: find its paint.</param>
    /// <param name="Color">Name of the colour to find.</param>
    public sealed record Question(bool ByWord, string Color, IReadOnlyList<Tile> Tiles, int Correct)
    {
        public string Kind => ByWord ? "Text" : "Color";
    }

    public Question Next()
    {
        var number = random.Range(0, 2 * Tiles);
        for (var draws = 1; number == prevNumber && draws < MaxDraws; draws++)
            number = random.Range(0, 2 * Tiles);
        prevNumber = number;

        var (byWord, asked) = (number < Tiles, number % Tiles);
        var firstColor = random.Range(0, 3);
        var shift = random.Range(1, Tiles);
        var tiles = new Tile[Tiles];
        var correct = 0;
        for (var i = 0; i < Tiles; i++)
        {
            var (word, color) = ((firstColor + shift + i) % Tiles, (firstColor + i) % Tiles);
            tiles[i] = new(colorNames[word], color);
            if ((byWord ? word : color) == asked)
                correct = i;
        }
        return new(byWord, colorNames[asked], tiles, correct);
    }
}
