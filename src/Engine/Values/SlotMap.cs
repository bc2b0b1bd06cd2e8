using System.Collections;
using System.Diagnostics.CodeAnalysis;

namespace Engine;

/// <summary>
/// A map with a fixed order, because seeded random draws of the game loop over it. A new entry takes the slot that was freed
/// last, or a new one at the end. The order of the runtime's own maps may change with its version.
/// </summary>
public sealed class SlotMap<TKey, TValue> : IEnumerable<KeyValuePair<TKey, TValue>>
    where TKey : notnull
{
    private readonly List<(bool Used, TKey Key, TValue Value)> _slots = [];
    private readonly Stack<int> _free = new();
    private readonly Dictionary<TKey, int> _places = [];

    public int Count => _places.Count;

    public TValue this[TKey key]
    {
        get => _slots[_places[key]].Value;
        set
        {
            if (_places.TryGetValue(key, out var place))
            {
                _slots[place] = (true, key, value);
            }
            else if (_free.TryPop(out place))
            {
                _places[key] = place;
                _slots[place] = (true, key, value);
            }
            else
            {
                _places[key] = _slots.Count;
                _slots.Add((true, key, value));
            }
        }
    }

    public bool ContainsKey(TKey key) => _places.ContainsKey(key);

    public bool TryGetValue(TKey key, [MaybeNullWhen(false)] out TValue value)
    {
        var found = _places.TryGetValue(key, out var place);
        value = found ? _slots[place].Value : default;
        return found;
    }

    public bool Remove(TKey key)
    {
        if (!_places.Remove(key, out var place))
            return false;
        _slots[place] = default;
        _free.Push(place);
        return true;
    }

    public void Clear()
    {
        _slots.Clear();
        _free.Clear();
        _places.Clear();
    }

    public IEnumerator<KeyValuePair<TKey, TValue>> GetEnumerator()
    {
        foreach (var (used, key, value) in _slots)
        {
            if (used)
                yield return new(key, value);
        }
    }

    IEnumerator IEnumerable.GetEnumerator() => GetEnumerator();
}
