namespace Velmora;

/// <summary>
/// Fills the cells with one item and hides a similar one among them. Items 0 and 1 are similar, so are 2 and 3, and so on.
/// </summary>
public sealed class ImposterQuestions(int cells, ISeededRandom random)
{
    private int colorIndex = random.Range(0, TextCardCollection.TextColorPairs.Length);

    /// <param name="Place">Cell of the different item.</param>
    public readonly record struct Question(int Imposter, int Crowd, int Place, LabelCardDetails Colors);

    /// <param name="items">Number of items to choose from. If it is odd, the last item is not used because it has no partner.</param>
    public Question Next(int items)
    {
        var first = random.Range(0, items / 2 * 2) / 2 * 2;
        var side = random.Next(100) % 2;
        var place = random.Range(0, cells);
        var colors = TextCardCollection.TextColorPairs[colorIndex];
        colorIndex = (colorIndex + 1) % TextCardCollection.TextColorPairs.Length;
        return new(first + side, first + 1 - side, place, colors);
    }
}
