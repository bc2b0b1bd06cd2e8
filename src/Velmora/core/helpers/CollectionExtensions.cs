/*
 * Counts, tests and finds elements of arrays, lists and dictionaries, and fills string-keyed maps
 * through chained calls. The array and list methods view their collection as a span and hand it to
 * one shared loop in Spans, while the dictionary methods repeat those loops over the dictionary's
 * own enumerator, because a dictionary has no span. Each wraps a collection's struct enumerator so
 * that it can be used directly in foreach. Predicates run in the middle of a loop, so they must
 * not add or remove elements of the collection that is being searched.
 */
using System.Runtime.InteropServices;

namespace Velmora;

// The same methods for arrays, lists and maps. Unlike LINQ, they accept a missing predicate, which matches nothing, and allocate
// no memory, because some run in every frame.

public static class ArrayExtensions
{
    /// <summary>
    /// The array converts implicitly to a span over the same elements, without a copy. A null array
    /// becomes an empty span, so the result is then 0.
    /// </summary>
    public static int Count<T>(this T[] collection, Func<T, bool>? predicate) => Spans.Count(collection, predicate);

    public static bool All<T>(this T[] collection, Func<T, bool>? predicate) => Spans.All(collection, predicate);

    public static bool Any<T>(this T[] collection, Func<T, bool>? predicate) => Spans.Any(collection, predicate);

    /// <summary>
    /// For value types the default can't be told from a stored element: an empty int array and one
    /// that starts with 0 both give 0.
    /// </summary>
    public static T? FirstOrDefault<T>(this T[] collection) => collection.Length > 0 ? collection[0] : default;

    public static T? FirstOrDefault<T>(this T[] collection, Func<T, bool> predicate) => Spans.FirstOrDefault(collection, predicate);

    /// <summary>A copy without the element at the index.</summary>
    public static T[] RemoveAt<T>(this T[] source, int index) => [.. source.AsSpan(0, index), .. source.AsSpan(index + 1)];
}

public static class ListExtensions
{
    /// <summary>
    /// AsSpan exposes the list's internal array, which avoids a copy. The span is not told about
    /// later changes: if the predicate added an element, the loop would go on with the old length
    /// and possibly the old array, and no exception would reveal it.
    /// </summary>
    public static int Count<T>(this List<T> collection, Func<T, bool>? predicate) =>
        Spans.Count(CollectionsMarshal.AsSpan(collection), predicate);

    public static bool All<T>(this List<T> collection, Func<T, bool>? predicate) =>
        Spans.All(CollectionsMarshal.AsSpan(collection), predicate);

    public static bool Any<T>(this List<T> collection, Func<T, bool>? predicate) =>
        Spans.Any(CollectionsMarshal.AsSpan(collection), predicate);

    public static T? FirstOrDefault<T>(this List<T> collection) => collection.Count > 0 ? collection[0] : default;

    public static T? FirstOrDefault<T>(this List<T> collection, Func<T, bool> predicate) =>
        Spans.FirstOrDefault(CollectionsMarshal.AsSpan(collection), predicate);

    public static GCFreeEnumerator<T> Each<T>(this List<T> collection) => new(collection);

    /// <summary>Enumerates a list without allocating memory.</summary>
    public struct GCFreeEnumerator<T>(List<T> list)
    {
        /// <summary>
        /// Must not be readonly. The list's enumerator is a mutable struct, so MoveNext on a
        /// readonly field would advance a temporary copy and the loop would never get past its
        /// start.
        /// </summary>
        private List<T>.Enumerator _items = list.GetEnumerator();

        public readonly T Current => _items.Current;

        /// <summary>
        /// Throws InvalidOperationException if an element was added to or removed from the list
        /// since Each was called.
        /// </summary>
        public bool MoveNext() => _items.MoveNext();

        /// <summary>
        /// Lets foreach accept the struct itself. It returns a copy with its own position, so a
        /// loop over a fresh result of Each starts at the first element.
        /// </summary>
        public readonly GCFreeEnumerator<T> GetEnumerator() => this;
    }

    /// <summary>At most <paramref name="count"/> elements from the index on. Stops at the end of the list.</summary>
    public static List<T> GetRangeSafe<T>(this List<T> collection, int index, int count)
    {
        // Only a negative index is an error. An index past the end is handled below and gives an
        // empty list.
        ArgumentOutOfRangeException.ThrowIfNegative(index);
        // With 5 elements, index 3 and count 4 this is min(4, 2) = 2, so elements 3 and 4 are
        // returned. Index 7 gives -2, and the check below turns that into an empty list, as it
        // does for a negative count.
        count = Math.Min(count, collection.Count - index);
        return count > 0 ? collection.GetRange(index, count) : [];
    }
}

/// <summary>Shared code for arrays and lists.</summary>
file static class Spans
{
    public static int Count<T>(ReadOnlySpan<T> items, Func<T, bool>? predicate)
    {
        var count = 0;
        if (predicate != null)
        {
            foreach (var item in items)
            {
                if (predicate(item))
                    count++;
            }
        }

        return count;
    }

    public static bool All<T>(ReadOnlySpan<T> items, Func<T, bool>? predicate)
    {
        // A missing predicate gives false even for an empty collection, whereas a real predicate
        // on an empty collection gives true, because no element fails it.
        if (predicate == null)
            return false;
        foreach (var item in items)
        {
            if (!predicate(item))
                return false;
        }

        return true;
    }

    public static bool Any<T>(ReadOnlySpan<T> items, Func<T, bool>? predicate)
    {
        if (predicate == null)
            return false;
        foreach (var item in items)
        {
            if (predicate(item))
                return true;
        }

        return false;
    }

    /// <summary>
    /// Stops at the first match, in index order. The predicate is required here. A default result
    /// can mean either no match or a match that equals the default.
    /// </summary>
    public static T? FirstOrDefault<T>(ReadOnlySpan<T> items, Func<T, bool> predicate)
    {
        foreach (var item in items)
        {
            if (predicate(item))
                return item;
        }

        return default;
    }
}

public static class DictionaryExtensions
{
    public static int Count<TKey, TValue>(this Dictionary<TKey, TValue> collection, Func<KeyValuePair<TKey, TValue>, bool>? predicate)
        where TKey : notnull
    {
        var count = 0;
        if (predicate != null)
        {
            foreach (var pair in collection)
            {
                if (predicate(pair))
                    count++;
            }
        }

        return count;
    }

    public static bool All<TKey, TValue>(this Dictionary<TKey, TValue> collection, Func<KeyValuePair<TKey, TValue>, bool>? predicate)
        where TKey : notnull
    {
        // Same rule as for spans: false without a predicate, true for an empty dictionary with
        // one.
        if (predicate == null)
            return false;
        foreach (var pair in collection)
        {
            if (!predicate(pair))
                return false;
        }

        return true;
    }

    public static bool Any<TKey, TValue>(this Dictionary<TKey, TValue> collection, Func<KeyValuePair<TKey, TValue>, bool>? predicate)
        where TKey : notnull
    {
        if (predicate == null)
            return false;
        foreach (var pair in collection)
        {
            if (predicate(pair))
                return true;
        }

        return false;
    }

    public static KeyValuePair<TKey, TValue> FirstOrDefault<TKey, TValue>(this Dictionary<TKey, TValue> collection)
        where TKey : notnull
    {
        // Returns in the first round, since a dictionary has no access by position. Which pair
        // comes first is up to the dictionary, so callers can't rely on insertion order.
        foreach (var pair in collection)
            return pair;
        return default;
    }

    /// <summary>
    /// The result is a struct and can't be compared with null. When nothing matches, both its key
    /// and its value are defaults, so with a string key a null Key shows that there was no match.
    /// </summary>
    public static KeyValuePair<TKey, TValue> FirstOrDefault<TKey, TValue>(
        this Dictionary<TKey, TValue> collection,
        Func<KeyValuePair<TKey, TValue>, bool> predicate
    )
        where TKey : notnull
    {
        foreach (var pair in collection)
        {
            if (predicate(pair))
                return pair;
        }

        return default;
    }

    public static GCFreeEnumerator<TKey, TValue> Each<TKey, TValue>(this Dictionary<TKey, TValue> collection)
        where TKey : notnull => new(collection);

    /// <summary>Enumerates a map without allocating memory.</summary>
    public struct GCFreeEnumerator<TKey, TValue>(Dictionary<TKey, TValue> map)
        where TKey : notnull
    {
        /// <summary>
        /// Must stay writable for the same reason as in the list version: MoveNext changes this
        /// struct in place.
        /// </summary>
        private Dictionary<TKey, TValue>.Enumerator _pairs = map.GetEnumerator();

        public readonly KeyValuePair<TKey, TValue> Current => _pairs.Current;

        /// <summary>
        /// Throws InvalidOperationException if a new key was added to the dictionary during the
        /// loop.
        /// </summary>
        public bool MoveNext() => _pairs.MoveNext();

        public readonly GCFreeEnumerator<TKey, TValue> GetEnumerator() => this;
    }

    public static Dictionary<string, object?> AddField(this Dictionary<string, object?> dict, string key, object? value)
    {
        // The indexer replaces an existing value, where Add would throw on a duplicate key. A null
        // value is stored as it is.
        dict[key] = value;
        // The same dictionary, not a copy, so that calls can be chained.
        return dict;
    }

    /// <summary>
    /// A null value leaves the dictionary untouched, so a value stored earlier under this key
    /// stays.
    /// </summary>
    public static Dictionary<string, object?> AddOptionalField(this Dictionary<string, object?> dict, string key, object? value) =>
        value == null ? dict : dict.AddField(key, value);

    /// <summary>
    /// Takes the first of value, defaultValue and "NA" that is not null, so the stored field is
    /// never null. A null value with a default of 0 stores 0, and without a default it stores "NA".
    /// An empty text is not null and is kept.
    /// </summary>
    public static Dictionary<string, object?> AddFieldSafe(
        this Dictionary<string, object?> dict,
        string key,
        object? value,
        object? defaultValue = null
    ) => dict.AddField(key, value ?? defaultValue ?? "NA");
}
