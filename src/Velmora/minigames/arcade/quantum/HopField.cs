namespace Velmora;

/// <summary>
/// An endless field of safe and dangerous tiles with a safe path upwards. Tiles are counted row by row from the lower left. The hero
/// stands in the middle of the third row.
/// </summary>
public sealed class HopField
{
    public const int Columns = 9,
        Rows = 9,
        HeroColumn = 4,
        HeroRow = 2,
        Arrows = 5;

    private readonly bool[] _landscapeLayout = new bool[Columns * Rows];
    private readonly List<int> _path = [];
    private int _currentColumn;

    /// <param name="steps">Length of the path.</param>
    public HopField(int steps, ISeededRandom random)
    {
        for (var i = 0; i < _landscapeLayout.Length; i++)
            _landscapeLayout[i] = random.Next(100) > 50;
        for (var i = 0; i < steps; i++)
            _path.Add(random.Range(-1, 2));
    }

    /// <summary>Steps taken.</summary>
    public int CurrentIndex { get; private set; }

    /// <summary>The next step: -1 to the left, 0 straight up, 1 to the right.</summary>
    public int CorrectDirection => Step(CurrentIndex);

    /// <summary>Distance from the hero to the end of the path.</summary>
    public (int Rows, int Columns) End => (_path.Count - CurrentIndex, _path.Skip(CurrentIndex).Sum());

    /// <summary>Draws the quarter turns of the arrows, and which arrow shows the path.</summary>
    public static (int[] Turns, int Right) Question(ISeededRandom random) =>
        ([.. Enumerable.Range(0, Arrows).Select(_ => random.Next(100) % 4)], random.Next(Arrows));

    /// <summary>Moves the hero one step along the path.</summary>
    public void Go()
    {
        _currentColumn += Columns + CorrectDirection;
        CurrentIndex++;
    }

    /// <summary>Whether each tile is safe at the hero's current step.</summary>
    public bool[] Layout()
    {
        var safe = new bool[Columns * Rows];
        for (var i = 0; i < safe.Length; i++)
            safe[i] = _landscapeLayout[(i + _currentColumn) % safe.Length];
        var column = HeroColumn - Step(CurrentIndex - 1) - Step(CurrentIndex - 2);
        for (var row = 0; row < Rows; row++)
        {
            var step = CurrentIndex + row - HeroRow;
            if (step > _path.Count)
                break;
            if (column is >= 0 and < Columns)
                safe[row * Columns + column] = true;
            column += Step(step);
        }
        return safe;
    }

    private int Step(int index) => index >= 0 && index < _path.Count ? _path[index] : 0;
}
