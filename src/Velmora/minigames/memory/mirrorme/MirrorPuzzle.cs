namespace Velmora;

/// <summary>Draws the questions of the mirror games. Tiles are counted row by row, from the left.</summary>
public static class MirrorPuzzle
{
    /// <summary>Draws `count` different tiles of the left half.</summary>
    /// <param name="columns">Number of columns in both halves together.</param>
    public static List<int> Marked(int columns, int rows, int count, ISeededRandom random)
    {
        var marked = new List<int>();
        while (marked.Count < count)
        {
            var tile = random.Range(0, rows * columns);
            if (tile % columns < columns / 2 && !marked.Contains(tile))
                marked.Add(tile);
        }
        return marked;
    }

    /// <summary>Draws the tiles of a half that start turned: all except `toTurn`, which the player has to turn in the other half.</summary>
    public static List<int> Turned(int tilesOfHalf, int toTurn, ISeededRandom random) =>
        random.RandomizeList(random.GetSequenceIntList(tilesOfHalf))[..(tilesOfHalf - toTurn)];
}
