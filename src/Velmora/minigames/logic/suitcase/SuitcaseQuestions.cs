namespace Velmora;

/// <summary>Two suitcases, packed alike; one is turned, maybe mirrored, and lacks a fruit.</summary>
public static class SuitcaseQuestions
{
    /// <param name="Fruit">Number of the item.</param>
    /// <param name="Cell">Row by row from the upper left.</param>
    public readonly record struct Packed(int Fruit, int Cell);

    /// <param name="Fruits">The first one is the missing one.</param>
    /// <param name="Turn">Degrees that the suitcase is turned further.</param>
    public sealed record Question(IReadOnlyList<Packed> Fruits, float Turn, bool IsMirrored)
    {
        /// <summary>
        /// A second place that looks just as right: whether the suitcase is mirrored cannot be seen while all fruits in it lie in the
        /// middle column.
        /// </summary>
        public int? Twin(int columns)
        {
            var twin = Mirrored(Fruits[0].Cell);
            return twin != Fruits[0].Cell && Fruits.Skip(1).All(fruit => Mirrored(fruit.Cell) == fruit.Cell) ? twin : null;

            int Mirrored(int cell) => cell - cell % columns + columns - 1 - cell % columns;
        }
    }

    public static Question Next(int items, MG_Suitcase.SuitcaseConfig config, ISeededRandom random)
    {
        var fruits = random.RandomizeList(random.GetSequenceIntList(items));
        var cells = random.RandomizeList(random.GetSequenceIntList(config.numRows * config.numColumns));
        var turn = config.rotationIncrements * random.Range(config.minRotationMultiplier, config.maxRotationMultiplier);
        var isMirrored = random.Next(config.maxMirrorCheckValue) > config.mirrorThreshold;
        return new([.. fruits.Zip(cells, (fruit, cell) => new Packed(fruit, cell)).Take(config.numFruits)], turn, isMirrored);
    }
}
