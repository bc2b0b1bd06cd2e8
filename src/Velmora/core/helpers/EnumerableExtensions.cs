namespace Velmora;

public static class EnumerableExtensions
{
    /// <summary>The first element for each key, in order of appearance.</summary>
    public static IEnumerable<T> DistinctBy<T, TKey>(this IEnumerable<T> items, Func<T, TKey> property) =>
        Enumerable.DistinctBy(items, property);

    /// <summary>The element with the highest score. The first one wins a tie.</summary>
    public static T? Highest<T>(this IEnumerable<T> source, Func<T, int> selector)
    {
        T? best = default;
        var highest = int.MinValue;
        foreach (var item in source)
        {
            var score = selector(item);
            if (score <= highest)
                continue;
            (best, highest) = (item, score);
        }
        return best;
    }

    /// <summary>The element with the lowest score. The first one wins a tie.</summary>
    public static T? Lowest<T>(this IEnumerable<T> source, Func<T, int> selector)
    {
        T? best = default;
        var lowest = int.MaxValue;
        foreach (var item in source)
        {
            var score = selector(item);
            if (score >= lowest)
                continue;
            (best, lowest) = (item, score);
        }
        return best;
    }
}
