namespace Velmora;

/// <summary>Draws blocks of rolls. They have several layers, and some rolls are missing at the top of the front one.</summary>
/// <param name="maxMissing">Maximum number of missing rolls. At least half as many are missing.</param>
public sealed class RollCountQuestions(int maxMissing, ISeededRandom random)
{
    public const int Answers = 4;
    private const int MaxDraws = 100;

    private int _prevNumber;

    /// <param name="Missing">Number of rolls missing at the top of each column of the front layer.</param>
    public sealed record Block(int Columns, int Rows, int Layers, IReadOnlyList<int> Missing)
    {
        public int Full => Columns * Rows * Layers;
        public int Count => Full - Missing.Sum();

        /// <summary>All rolls, from the back to the front and from the bottom to the top.</summary>
        public IEnumerable<(int Layer, int Row, int Column)> Rolls =>
            from layer in Enumerable.Range(0, Layers)
            from row in Enumerable.Range(0, Rows)
            from column in Enumerable.Range(0, Columns)
            where row < Height(layer, column)
            select (layer, row, column);

        /// <summary>Number of rolls in a column. Layer 0 is at the back.</summary>
        public int Height(int layer, int column) => layer == Layers - 1 ? Rows - Missing[column] : Rows;
    }

    public sealed record Question(Block Block, IReadOnlyList<int> Options)
    {
        public int Correct => Options.ToList().IndexOf(Block.Count);
    }

    public Question Next()
    {
        var block = NextBlock();
        var below = random.Range(0, Math.Min(Answers, block.Count / 2));
        var slot = random.Next(Answers) + Answers;
        var step = random.Next(100) > 50 ? 1 : -1;
        var options = new int[Answers];
        for (var i = 0; i < Answers; i++, slot += step)
            options[slot % Answers] = block.Count + 2 * (i - below);
        return new(block, options);
    }

    private Block NextBlock()
    {
        int columns,
            rows,
            layers,
            draws = 0;
        do (columns, rows, layers) = (random.Range(3, 5), random.Range(3, 6), random.Range(4, 6));
        while (columns * rows * layers == _prevNumber && ++draws < MaxDraws);
        _prevNumber = columns * rows * layers;

        var missing = new int[columns];
        for (var left = random.Range(maxMissing / 2, Math.Min(maxMissing, columns * rows / 2) + 1); left > 0; )
        {
            var column = random.Next(columns);
            if (missing[column] == rows)
                continue;
            missing[column]++;
            left--;
        }
        return new(columns, rows, layers, missing);
    }
}
