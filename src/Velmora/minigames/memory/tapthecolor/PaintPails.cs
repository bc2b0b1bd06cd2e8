namespace Velmora;

/// <summary>The colours of one question, by number of the item: of each pail, and of the drops in the order in which they come.</summary>
public sealed record PaintPails(List<int> Pails, List<int> Drops)
{
    /// <param name="colors">Different colours; no more than there are pails or items.</param>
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
