namespace Velmora;

/// <summary>
/// Pools of widgets, one for each template key, created on first use. Widgets return to their pool by
/// <see cref="AbstractInjectableWidget.Dispose"/>.
/// </summary>
public sealed class AddressableAssetPool : Component
{
    private readonly Dictionary<string, ObjectPoolMemoryPoolAdapter> _objectPools = [];

    [Inject]
    private Scope _diContainer = null!;

    /// <summary>
    /// Takes a widget from the pool. It has no parent yet. Null, with an error in the log, when the key has no such widget.
    /// </summary>
    public T? Create<T>(string key)
        where T : AbstractInjectableWidget
    {
        if (GetPool<T>(key) is not { } pool)
        {
            Log.Error("Error spawning " + key + " from pool");
            return null;
        }
        if (!pool.ItemType.IsAssignableTo(typeof(T)))
        {
            Log.Error($"Error casting {key} to {typeof(T).Name}");
            return null;
        }
        var widget = (T)pool.Get();
        widget.OnSpawned(null, pool);
        return widget;
    }

    public ObjectPoolMemoryPoolAdapter? GetPool<T>(string key, bool createIfAbsent = true)
        where T : AbstractInjectableWidget
    {
        if (_objectPools.TryGetValue(key, out var pool) || !createIfAbsent)
            return pool;
        if (!Templates.Has(key) || Templates.Sample<T>(key) is not { } template)
            return null;
        return _objectPools[key] = new(template.GetType(), Make, Take, PutAway);

        AbstractInjectableWidget Make() => _diContainer.Instantiate(key, Node)!.FindChild<T>(true)!;
    }

    private static void Take(AbstractInjectableWidget widget) => widget.Node.On = true;

    private void PutAway(AbstractInjectableWidget widget)
    {
        widget.Node.On = false;
        widget.Node.SetParent(Node, Keep.Place);
    }
}

/// <summary>Makes an <see cref="ObjectPool{T}"/> usable as the pool of a widget.</summary>
public sealed class ObjectPoolMemoryPoolAdapter(
    Type itemType,
    Func<AbstractInjectableWidget> create,
    Action<AbstractInjectableWidget> onTake,
    Action<AbstractInjectableWidget> onReturn
) : ObjectPool<AbstractInjectableWidget>(create, onTake, onReturn, static widget => widget.Node.Destroy()), IMemoryPool
{
    public Type ItemType => itemType;
    public int NumTotal => CountAll;
    public int NumActive => CountActive;
    public int NumInactive => CountInactive;

    public void Despawn(object item)
    {
        if (item is AbstractInjectableWidget widget)
            Release(widget);
    }
}
