using System.Numerics;

namespace Engine;

/// <summary>
/// Base of widgets that come from a pool. Their owner gives them back with <see cref="Dispose"/> and never destroys them.
/// </summary>
public abstract class AbstractInjectableWidget : Component, IPoolable<Node?>, IDisposable
{
    private IMemoryPool? _pool;
    private Node? _spawnedParent;

    /// <summary>What hangs on the datum shown now; empty it before the next one is set. Emptied when the widget goes back.</summary>
    public Subscriptions UntilRebound { get; } = new();

    public virtual void OnSpawned(Node? parent, IMemoryPool pool)
    {
        _pool = pool;
        _spawnedParent = Node.Parent;
        Node.SetParent(parent, Keep.Local);
        Node.Scale = Vector2.One;
        Node.On = true;
    }

    public virtual void OnDespawned()
    {
        _pool = null;
        Node.On = false;
        Node.SetParent(_spawnedParent, Keep.Local);
        _spawnedParent = null;
        Node.Name = GetType().Name;
    }

    public void Dispose()
    {
        _pool?.Despawn(this);
        // What it began while it was hidden no hiding ends.
        UntilHidden.Dispose();
        UntilRebound.Dispose();
        Reset();
    }

    /// <summary>A screen may end with widgets still on it.</summary>
    protected override void OnDestroy()
    {
        _pool?.Forget(this);
        _pool = null;
    }

    /// <summary>Clears the widget's own state. May run more than once.</summary>
    public abstract void Reset();
}
