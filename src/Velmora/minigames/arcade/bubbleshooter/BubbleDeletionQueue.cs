namespace Velmora;

/// <summary>Reason why a bubble leaves the wall. It also selects the animation.</summary>
public enum BubbleRemoval
{
    Popped,
    Floating,
    Fire,
    NegativePower,
    Bomb,
    HorizontalLine,
    PowerActiveImmediately,
    PowerCollect,
}

/// <summary>Bubbles that leave the wall one after another. Each waits in the queue at most once, and is returned only once.</summary>
public sealed class BubbleDeletionQueue<T>
    where T : class
{
    public readonly record struct DeletionQueueItem(T Bubble, BubbleRemoval AnimationType);

    private readonly List<DeletionQueueItem> _items = [];
    private readonly HashSet<T> _allDeletedBubbles = new(ReferenceEqualityComparer.Instance);

    public int Count => _items.Count;

    /// <param name="insertAtStart">Puts them before the bubbles that already wait.</param>
    public void Add(IEnumerable<T> bubbles, BubbleRemoval animationType, bool insertAtStart = false)
    {
        List<DeletionQueueItem> waiting = insertAtStart ? [.. _items] : [];
        if (insertAtStart)
            _items.Clear();
        foreach (var bubble in bubbles)
            Add(new(bubble, animationType));
        foreach (var item in waiting)
            Add(item);
    }

    private void Add(DeletionQueueItem item)
    {
        if (!_items.Exists(other => other.Bubble == item.Bubble))
            _items.Add(item);
    }

    public bool TryTake(out DeletionQueueItem item)
    {
        while (_items.Count > 0)
        {
            item = _items[0];
            _items.RemoveAt(0);
            if (_allDeletedBubbles.Add(item.Bubble))
                return true;
        }
        item = default;
        return false;
    }
}
