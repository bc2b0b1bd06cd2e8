namespace Velmora;

/// <summary>Chooses a colour and hides one tile of a slightly different shade among the others.</summary>
/// <param name="darkerRatio">Brightness of the darker shade as a share of the colour's brightness, from 0 to 1.</param>
public sealed class ColorImposterQuestions(IReadOnlyList<Rgba> colors, int numberOfTiles, float darkerRatio, ISeededRandom random)
{
    /// <param name="Odd">The shade of the different tile.</param>
    /// <param name="Others">The shade of all others.</param>
    /// <param name="Place">Cell of the different tile.</param>
    public readonly record struct Question(Rgba Odd, Rgba Others, int Place);

    public Question Next()
    {
        var color = colors[random.Next(colors.Count)];
        var darker = Rgba.Lerp(Rgba.Black, color, darkerRatio);
        var oddIsDarker = random.Range(0, 2) == 1;
        var place = random.Range(0, numberOfTiles);
        return oddIsDarker ? new(darker, color, place) : new(color, darker, place);
    }
}
