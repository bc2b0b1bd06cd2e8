namespace Velmora;

/// <summary>Fills the tiles with one face and hides a similar one among them.</summary>
public sealed class ImposterEmojiQuestions(int numberOfChars, ISeededRandom random)
{
    /// <summary>The faces. Similar ones are next to each other.</summary>
    public static readonly IReadOnlyList<string> Faces =
    [
        "a1",
        "a2",
        "a3",
        "a4",
        "a5",
        "a6",
        "a7",
        "a8",
        "b1",
        "b2",
        "b3",
        "b4",
        "c1",
        "c2",
        "c3",
        "c4",
        "c5",
        "c6",
        "d1",
        "d2",
        "d3",
        "d4",
    ];

    /// <summary>Start of each group of similar faces in `Faces`, and the end of the last group.</summary>
    private static readonly int[] _emojiGroups = [0, 8, 12, 18, 22];

    /// <summary>The face of each group that is easiest to tell from the others.</summary>
    private static readonly int[] _plainest = [7, 11, 16, 19];

    private bool _isFirst = true;

    /// <param name="Spin">Seconds for one rotation.</param>
    public readonly record struct Tile(int Face, int Angle, float Spin);

    /// <param name="Place">Tile of the different face.</param>
    public sealed record Question(int Place, IReadOnlyList<Tile> Tiles);

    public Question Next()
    {
        var last = Faces.Count - 1;
        var common = random.Range(0, last);
        var offset = random.Range(1, last);
        var odd = LookAlike(common) ?? (common + offset) % last;
        // The draw leaves out the last face, so it is used together with the one before it.
        if (common == last - 1)
            odd = last;
        else if (odd == last - 1)
            common = last;
        if (_isFirst)
            odd = Plainest(common) ?? odd;
        _isFirst = false;

        var place = random.Range(0, numberOfChars);
        var tiles = new Tile[numberOfChars];
        for (var i = 0; i < tiles.Length; i++)
            tiles[i] = new(i == place ? odd : common, random.Range(0, 360), random.Range(20, 40) / 10f);
        return new(place, tiles);
    }

    /// <summary>
    /// A partner that is easy to tell from the face, for the first question. Null if the face itself is the easiest of its group.
    /// </summary>
    private static int? Plainest(int face)
    {
        var plain = _plainest[Array.FindIndex(_emojiGroups, start => face < start) - 1];
        return plain == face ? null : plain;
    }

    /// <summary>Another face of the same group; null if the face belongs to no group.</summary>
    private int? LookAlike(int face)
    {
        for (var i = 1; i < _emojiGroups.Length; i++)
        {
            var (start, end) = (_emojiGroups[i - 1], _emojiGroups[i]);
            if (face < end)
                return start + (face - start + random.Range(1, end - start)) % (end - start);
        }
        return null;
    }
}
