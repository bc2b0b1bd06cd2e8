/*
 * Hands out the most recently returned idle object, or creates one when none is idle, and keeps no
 * reference to objects in use.
 */
namespace Engine;

/// <summary>Keeps objects for reuse. Returning an object twice only logs an error.</summary>
public class ObjectPool<T>(
    Func<T> create,
    Action<T>? onTake = null,
    Action<T>? onReturn = null,
    Action<T>? onDrop = null,
    int capacity = 10,
    int mostKept = 10000
)
    where T : class
{
    private readonly List<T> _idle = new(capacity);

    /// <summary>Number of objects that were created and not dropped.</summary>
    public int CountAll { get; private set; }
    public int CountActive => CountAll - CountInactive;
    public int CountInactive => _idle.Count;

    public T Get()
    {
        T item;
        if (_idle.Count > 0)
        {
            item = _idle[^1];
            _idle.RemoveAt(_idle.Count - 1);
        }
        else
        {
            item = create();
            // Counted only after creation, so a throwing factory leaves the count unchanged.
            CountAll++;
        }
        onTake?.Invoke(item);
        return item;
    }

    public void Release(T item)
    {
        // Linear search by default equality: an idle object that equals this one also counts as a
        // second return.
        if (_idle.Contains(item))
        {
            Log.Error($"A {item.GetType().Name} was returned to its pool twice; the second call is ignored");
            return;
        }
        // Runs even for an object that is dropped next.
        onReturn?.Invoke(item);
        if (_idle.Count < mostKept)
        {
            _idle.Add(item);
        }
        else
        {
            // With mostKept 2 and two idle, a third return lowers CountAll from 3 to 2.
            CountAll--;
            onDrop?.Invoke(item);
        }
    }

    public void Clear()
    {
        // Objects in use stay counted and can still be returned later.
        foreach (var item in _idle)
            onDrop?.Invoke(item);
        CountAll -= _idle.Count;
        _idle.Clear();
    }
}
