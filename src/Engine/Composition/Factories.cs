namespace Engine;

/// <summary>
/// Base of all factories. A class that is created on demand declares its own, <c>public sealed class Factory :
/// Factory&lt;string, Player&gt;;</c>, and binds it with <see cref="Bindings.Factory{T}"/>.
/// </summary>
public abstract class Factory
{
    protected internal Scope Scope { get; internal set; } = null!;
    protected internal string? Template { get; internal set; }
    internal int Ahead;
    internal Node? IdleParent;

    private protected T Make<T>(params object?[] arguments)
        where T : class
    {
        if (Template == null)
            return Scope.Create<T>(arguments);
        return Scope.Instantiate(Template)?.FindChild<T>(true)
            ?? throw new InvalidOperationException($"The template '{Template}' contains no {typeof(T).Name}");
    }
}

public class Factory<T> : Factory
    where T : class
{
    public virtual T Create() => Make<T>();
}

public class Factory<TArgument, T> : Factory
    where T : class
{
    public virtual T Create(TArgument argument) => Make<T>(argument);
}

public class Factory<TFirst, TSecond, T> : Factory
    where T : class
{
    public virtual T Create(TFirst first, TSecond second) => Make<T>(first, second);
}

public class Factory<TFirst, TSecond, TThird, T> : Factory
    where T : class
{
    public virtual T Create(TFirst first, TSecond second, TThird third) => Make<T>(first, second, third);
}

/// <summary>The part of a pool that its items use.</summary>
public interface IMemoryPool
{
    Type ItemType { get; }
    int NumTotal { get; }
    int NumActive { get; }
    int NumInactive { get; }

    /// <summary>Returns an item to the pool. Returning it twice only logs an error.</summary>
    void Despawn(object item);

    /// <summary>Call when an item was destroyed while in use.</summary>
    void Forget(object item) { }
}

/// <summary>A reusable object that returns itself to its pool.</summary>
public interface IPoolable<in TArgument>
{
    void OnSpawned(TArgument argument, IMemoryPool pool);
    void OnDespawned();
}

/// <summary>A factory that reuses its products. The pool has no size limit.</summary>
public class PooledFactory<TArgument, T> : Factory, IMemoryPool, IInitialize
    where T : class, IPoolable<TArgument>
{
    private readonly Stack<T> _idle = new();
    private readonly HashSet<T> _active = new(ReferenceEqualityComparer.Instance);

    public Type ItemType => typeof(T);
    public int NumTotal => NumActive + NumInactive;
    public int NumActive => _active.Count;
    public int NumInactive => _idle.Count;

    public void Initialize()
    {
        while (NumInactive < Ahead)
            _idle.Push(MakeIdle());
    }

    public T Create(TArgument argument)
    {
        var item = _idle.Count > 0 ? _idle.Pop() : MakeIdle();
        _active.Add(item);
        item.OnSpawned(argument, this);
        return item;
    }

    public void Despawn(object item)
    {
        if (item is not T known || !_active.Remove(known))
        {
            Log.Error($"A {item.GetType().Name} was returned to a pool in which it is not in use; the call is ignored");
            return;
        }
        known.OnDespawned();
        _idle.Push(known);
    }

    public void Forget(object item)
    {
        if (item is T known)
            _active.Remove(known);
    }

    protected virtual T MakeIdle() => Make<T>();
}

/// <summary>Creates widgets from a template, under the requested parent.</summary>
public class WidgetFactory<T> : PooledFactory<Node?, T>
    where T : AbstractInjectableWidget
{
    protected override T MakeIdle()
    {
        var built = Templates.Open(Template ?? "") ?? throw new InvalidOperationException($"No template for {typeof(T).Name}");
        var widget =
            built.FindChild<T>(true) ?? throw new InvalidOperationException($"The template '{Template}' contains no {typeof(T).Name}");
        Scope.Inject(built);
        built.On = false;
        Templates.Release(built, IdleParent);
        return widget;
    }
}
