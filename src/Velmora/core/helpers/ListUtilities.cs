namespace Velmora;

public static class ListUtilities
{
    /// <summary>
    /// Adds items until the list has the given size. Then calls <c>populator</c> for each with its index and whether it is
    /// needed. Items are never removed, so the caller must hide those that are not needed.
    /// </summary>
    public static List<T> SizeList<T>(List<T>? list, int toSize, Func<T> generator, Action<T, int, bool> populator)
    {
        list ??= [];
        while (list.Count < toSize)
            list.Add(generator());
        for (var i = 0; i < list.Count; i++)
            populator(list[i], i, i < toSize);
        return list;
    }
}
