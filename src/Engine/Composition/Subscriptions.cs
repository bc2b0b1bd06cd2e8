namespace Engine;

/// <summary>Subscriptions that end together. Can be used again after <see cref="Dispose"/>.</summary>
public sealed class Subscriptions : IDisposable
{
    private readonly List<IDisposable> _items = [];

    public int Count => _items.Count;

    public void Add(IDisposable item)
    {
        // Remove finished timers. A screen that stays open for days adds one every few seconds.
        if (_items.Count == _items.Capacity)
            _items.RemoveAll(static old => old is Timers.Timer { Ended: true });
        _items.Add(item);
    }

    public void Dispose()
    {
        while (_items.Count > 0)
        {
            var item = _items[^1];
            _items.RemoveAt(_items.Count - 1);
            try
            {
                item.Dispose();
            }
            catch (Exception e)
            {
                Log.Error("A subscription could not be disposed; the others still are", e);
            }
        }
    }
}

public static class SubscriptionsExtensions
{
    public static T In<T>(this T item, Subscriptions bag)
        where T : IDisposable
    {
        bag.Add(item);
        return item;
    }
}
