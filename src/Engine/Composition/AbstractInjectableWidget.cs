using System.Numerics;

namespace Engine;

/// <summary>Base of pooled widgets. Their owner returns them with <see cref="Dispose"/> and never destroys them.</summary>
public abstract class AbstractInjectableWidget : Component, IPoolable<Node?>, IDisposable
{
    private IMemoryPool? _pool;
    private Node? _spawnedParent;

    /// <summary>
    /// Subscriptions for the data that is shown now. Dispose them before you show other data; returning the widget does it too.
    /// </summary>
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
        // A widget that was already hidden gets no OnHide, so subscriptions made since then end here.
        UntilHidden.Dispose();
        UntilRebound.Dispose();
        Reset();
    }

    /// <summary>A screen may be destroyed while widgets are still on it.</summary>
    protected override void OnDestroy()
    {
        _pool?.Forget(this);
        _pool = null;
    }

    /// <summary>Clears the widget's own state. May run several times.</summary>
    public abstract void Reset();
}
