namespace Velmora;

/// <summary>The colours of one question as indices of items: one for each pail, and one for each drop in order.</summary>
public sealed record PaintPails(List<int> Pails, List<int> Drops)
{
    /// <param name="colors">Number of different colours, at most the number of pails and of items.</param>
    public static PaintPails Make(int colors, int pails, int items, ISeededRandom random)
    {
        var distinct = new List<int>();
        while (distinct.Count < colors)
        {
            var item = random.Range(0, items);
            if (!distinct.Contains(item))
                distinct.Add(item);
        }
        var all = distinct.ToList();
        while (all.Count < pails)
            all.Add(random.GetRandomFromList(distinct));
        var order = random.RandomizeList(all);
        return new(order, random.RandomizeList(order));
    }
}
