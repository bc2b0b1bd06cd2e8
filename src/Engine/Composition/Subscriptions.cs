namespace Engine;

/// <summary>Collects subscriptions that end together; can be used again after it was emptied.</summary>
public sealed class Subscriptions : IDisposable
{
    private readonly List<IDisposable> _items = [];

    public int Count => _items.Count;

    public void Add(IDisposable item)
    {
        // A page that somebody leaves open for days sets a timer every few seconds, and each of them is over by itself.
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
                Log.Error("Something that was to end failed", e);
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
