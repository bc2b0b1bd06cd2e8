namespace Velmora;

/// <summary>Why a bubble leaves the wall, which also says how it goes.</summary>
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

/// <summary>
/// Bubbles on their way out of the wall, one after another. One waits in it at most once, and what it has handed out never comes
/// again.
/// </summary>
public sealed class BubbleDeletionQueue<T>
    where T : class
{
    public readonly record struct DeletionQueueItem(T Bubble, BubbleRemoval AnimationType);

    private readonly List<DeletionQueueItem> _items = [];
    private readonly HashSet<T> _allDeletedBubbles = new(ReferenceEqualityComparer.Instance);

    public int Count => _items.Count;

    /// <param name="insertAtStart">Before what waits already.</param>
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
