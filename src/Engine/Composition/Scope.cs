using Autofac;

namespace Engine;

/// <summary>
/// A graph of objects that live and end together. A child sees what its parents bind, never the reverse.
/// Disposing a scope disposes its children and everything it created, and ends what was put into <see cref="Ending"/>.
/// </summary>
public sealed class Scope : IDisposable
{
    private readonly Scope? _parent;
    private readonly ILifetimeScope _container;
    private readonly List<Scope> _children = [];
    private bool _disposed;

    /// <param name="installers">Name the bindings, in this order.</param>
    public Scope(Scope? parent = null, params Action<Bindings>[] installers)
    {
        _parent = parent;
        Signals = new SignalBus(parent?.Signals);
        var bindings = new Bindings(this);
        bindings.Instance(this);
        bindings.Instance(Signals);
        bindings.Instance(Ending);
        foreach (var install in installers)
            install(bindings);
        _container = parent == null ? Build(bindings.Apply) : parent._container.BeginLifetimeScope(bindings.Apply);
        parent?._children.Add(this);
        try
        {
            foreach (var type in bindings.Eager)
                Get(type);
        }
        catch
        {
            // What was made already must not live on unseen.
            Dispose();
            throw;
        }
    }

    private static IContainer Build(Action<ContainerBuilder> apply)
    {
        var builder = new ContainerBuilder();
        apply(builder);
        return builder.Build();
    }

    /// <summary>The scope's signal bus; what is fired here reaches the declarations of the parents too.</summary>
    public SignalBus Signals { get; }

    /// <summary>
    /// Put subscriptions, timers and the like of the scope's objects here (bound as <see cref="Subscriptions"/>): they end with the scope.
    /// </summary>
    public Subscriptions Ending { get; } = new();

    public T Get<T>(object? id = null)
        where T : class => (T)Resolve(typeof(T), id, false, null)!;

    public object Get(Type type) => Resolve(type, null, false, null)!;

    /// <summary>None when nothing is bound.</summary>
    public T? Find<T>(object? id = null)
        where T : class => (T?)Resolve(typeof(T), id, true, null);

    /// <summary>
    /// Makes an object of a class that needs no binding; arguments go to the constructor's and the injected method's parameters.
    /// </summary>
    public T Create<T>(params object?[] arguments)
        where T : class
    {
        var constructor =
            typeof(T).GetConstructors().MaxBy(candidate => candidate.GetParameters().Length)
            ?? throw new InvalidOperationException($"{typeof(T).Name} has no public constructor");
        var made = constructor.Invoke(
            System.Reflection.BindingFlags.DoNotWrapExceptions,
            null,
            Injector.Arguments(constructor, this, arguments, typeof(T)),
            null
        );
        Inject(made, arguments);
        (made as IInitialize)?.Initialize();
        return (T)made;
    }

    /// <summary>Fills the marked members of an object that exists already.</summary>
    public void Inject(object target) => Inject(target, []);

    /// <summary>Fills the components of a whole tree, hidden ones included.</summary>
    public void Inject(Node tree) => tree.Visit(Inject);

    private void Inject(object target, object?[] arguments)
    {
        Injector.For(target.GetType()).Inject(target, this, arguments);
        if (target is Component component)
            component.FilledBy = this;
    }

    /// <summary>Adds a component that finds its members filled in its first hook.</summary>
    public T Add<T>(Node node)
        where T : Component, new()
    {
        var component = new T();
        Inject(component);
        node.Add(component);
        return component;
    }

    /// <summary>An instance of a template, filled by this scope; none (and a log line) when there is no such template.</summary>
    public Node? Instantiate(string template, Node? parent = null)
    {
        var instance = Templates.Open(template);
        if (instance == null)
            return null;
        Inject(instance);
        Templates.Release(instance, parent);
        return instance;
    }

    internal object? Resolve(Type type, object? id, bool optional, Type? asker)
    {
        if (id != null)
        {
            return _container.TryResolveKeyed(id, type, out var named) || optional
                ? named
                : throw new InvalidOperationException($"No {type.Name} is bound with the id {id}{For(asker)}");
        }

        if (_container.TryResolve(type, out var found))
            return found;
        // What is bound for one class only has that class as its key.
        for (var own = asker; own != null; own = own.BaseType)
        {
            if (_container.TryResolveKeyed(own, type, out var reserved))
                return reserved;
        }

        return optional ? null : throw new InvalidOperationException($"No {type.Name} is bound{For(asker)}");
    }

    private static string For(Type? asker) => asker == null ? "" : $", but {asker.Name} asks for it";

    public void Dispose()
    {
        if (_disposed)
            return;
        _disposed = true;
        while (_children.Count > 0)
            _children[^1].Dispose();
        _parent?._children.Remove(this);
        Signals.Dispose();
        Ending.Dispose();
        _container.Dispose();
    }
}
