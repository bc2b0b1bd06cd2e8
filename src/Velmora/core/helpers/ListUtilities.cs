namespace Velmora;

public static class ListUtilities
{
    /// <summary>
    /// Grows a list of reusable items to a size and shows each its index and whether it is needed. Never removes any,
    /// so a caller hides the ones that are not needed.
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
