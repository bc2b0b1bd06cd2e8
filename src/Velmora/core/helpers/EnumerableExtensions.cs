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
        var most = int.MinValue;
        foreach (var item in source)
        {
            var score = selector(item);
            if (score <= most)
                continue;
            (best, most) = (item, score);
        }
        return best;
    }

    /// <summary>The element with the lowest score. The first one wins a tie.</summary>
    public static T? Lowest<T>(this IEnumerable<T> source, Func<T, int> selector)
    {
        T? best = default;
        var least = int.MaxValue;
        foreach (var item in source)
        {
            var score = selector(item);
            if (score >= least)
                continue;
            (best, least) = (item, score);
        }
        return best;
    }
}
