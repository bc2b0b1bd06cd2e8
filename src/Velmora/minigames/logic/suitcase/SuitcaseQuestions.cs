namespace Velmora;

/// <summary>Draws two suitcases with the same fruit. One is turned, may be mirrored, and lacks one fruit.</summary>
public static class SuitcaseQuestions
{
    /// <param name="Fruit">Index of the item.</param>
    /// <param name="Cell">Index of the cell, row by row from the upper left.</param>
    public readonly record struct Packed(int Fruit, int Cell);

    /// <param name="Fruits">The fruit in the suitcase. The first one is missing.</param>
    /// <param name="Turn">Degrees by which the suitcase is turned further.</param>
    public sealed record Question(IReadOnlyList<Packed> Fruits, float Turn, bool IsMirrored)
    {
        /// <summary>
        /// A second cell that looks equally right; null if there is none. If all other fruit is in the middle column, the player
        /// cannot see if the suitcase is mirrored.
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
