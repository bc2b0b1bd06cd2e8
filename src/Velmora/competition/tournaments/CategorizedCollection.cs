/*
 * Groups items by their category in a list of groups, which allows access by category name as well
 * as by position. Lookups by name search the groups one after another, which suits a small number
 * of categories.
 */
namespace Velmora;

public interface ICategorizable
{
    string category { get; }
}

public interface ICategorizedCollection<T>
    where T : ICategorizable
{
    int categoryCount { get; }
    int CountValues { get; }

    /// <summary>Null when there is no such category.</summary>
    IReadOnlyList<T>? this[string category] { get; }
    /// <summary>
    /// The index must be from 0 to categoryCount - 1, and it refers to the same group as in
    /// CategoryAtIndex.
    /// </summary>
    IReadOnlyList<T> this[int index] { get; }
    string CategoryAtIndex(int index);
    void Add(T item);
}

/// <summary>Items grouped by category. The categories are in the order in which they were first added.</summary>
public sealed class CategorizedCollection<T> : ICategorizedCollection<T>
    where T : class, ICategorizable
{
    private readonly List<(string Category, List<T> Items)> _groups = [];

    public CategorizedCollection(IEnumerable<T> items)
    {
        foreach (var item in items)
            Add(item);
    }

    public int categoryCount => _groups.Count;
    public int CountValues => _groups.Sum(group => group.Items.Count);
    /// <summary>
    /// When nothing matches, Find returns the default tuple, whose Items is null. The list returned
    /// is the live one, so later additions show up in it.
    /// </summary>
    public IReadOnlyList<T>? this[string category] => _groups.Find(group => group.Category == category).Items;
    public IReadOnlyList<T> this[int index] => _groups[index].Items;

    public string CategoryAtIndex(int index) => _groups[index].Category;

    /// <summary>
    /// Searches group by group, not in the order of adding: after a1, b1, a2 the order is a1, a2,
    /// b1.
    /// </summary>
    public T? FirstOrDefault(Func<T, bool> selector) => _groups.SelectMany(group => group.Items).FirstOrDefault(selector);

    public void Add(T item)
    {
        var items = _groups.Find(group => group.Category == item.category).Items;
        // Null means the category is new. The assignment inside the tuple keeps the new list in
        // items, so the line after the branch serves both cases.
        if (items == null)
            _groups.Add((item.category, items = []));
        items.Add(item);
    }
}
