namespace Velmora;

/// <summary>
/// Draws a net with faces of different colours, and views of solids, one of which can be folded from it. Face 0 has the faces 1
/// to 4 around it, counterclockwise. Face 5 of a cube is opposite. A view names its top, left and right face.
/// </summary>
public static class SolidQuestions
{
    private static readonly string[] _cubeSideCombos =
    [
        "012",
        "023",
        "034",
        "041",
        "104",
        "145",
        "152",
        "120",
        "215",
        "253",
        "230",
        "201",
        "302",
        "325",
        "354",
        "340",
        "403",
        "435",
        "451",
        "410",
        "514",
        "543",
        "532",
        "521",
    ];

    private static readonly string[] _pyramidSideCombos = ["012", "023", "034", "041"];

    /// <param name="Delay">Seconds before the view appears.</param>
    /// <param name="ShakeDelay">Seconds before the view is shaken.</param>
    public readonly record struct View(string Combo, float Delay, float ShakeDelay);

    /// <param name="Palette">Colour of each face of the net, followed by the unused colours.</param>
    /// <param name="Correct">Index of the right view.</param>
    public sealed record Question(bool IsCube, IReadOnlyList<int> Palette, int Correct, IReadOnlyList<View> Views);

    /// <param name="colors">Number of colours to draw from, at least 6.</param>
    public static Question Next(int colors, int views, ISeededRandom random)
    {
        var isCube = random.Range(0, 2) == 1;
        var palette = random.RandomizeList(random.GetSequenceIntList(colors));
        var valid = isCube ? _cubeSideCombos : _pyramidSideCombos;
        var correct = random.Next(views);
        var shown = new List<View>();
        for (var i = 0; i < views; i++)
        {
            var combo = i == correct ? random.GetRandomFromList(valid) : Wrong();
            shown.Add(new(combo, random.Range(0, 0.2f), random.Range(0.1f, 0.3f)));
        }
        return new(isCube, palette, correct, shown);

        string Wrong()
        {
            while (true)
            {
                // The top face of a pyramid is always its base.
                var faces = Enumerable.Range(isCube ? 0 : 1, colors - 1).OrderBy(_ => random.Next(1f)).ToList();
                var combo = isCube ? $"{faces[0]}{faces[1]}{faces[2]}" : $"0{faces[0]}{faces[1]}";
                if (!valid.Contains(combo) && shown.TrueForAll(view => view.Combo != combo))
                    return combo;
            }
        }
    }
}
