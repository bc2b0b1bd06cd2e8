using Autofac;

namespace Engine;

/// <summary>
/// A container of objects that live and end together. A child scope sees the bindings of its parents, never the reverse.
/// Disposing a scope disposes its children, everything it created and the content of <see cref="Ending"/>.
/// </summary>
public sealed class Scope : IDisposable
{
    private readonly Scope? _parent;
    private readonly ILifetimeScope _container;
    private readonly List<Scope> _children = [];
    private bool _disposed;

    /// <param name="installers">Functions that add the bindings, called in this order.</param>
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
            // Objects that were already created must not stay alive without an owner.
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

    /// <summary>The scope's signal bus. Signals fired here also reach declarations in the parents.</summary>
    public SignalBus Signals { get; }

    /// <summary>
    /// Subscriptions, timers and other things that end with the scope. Classes can inject it as <see cref="Subscriptions"/>.
    /// </summary>
    public Subscriptions Ending { get; } = new();

    public T Get<T>(object? id = null)
        where T : class => (T)Resolve(typeof(T), id, false, null)!;

    public object Get(Type type) => Resolve(type, null, false, null)!;

    /// <summary>Null when nothing is bound.</summary>
    public T? Find<T>(object? id = null)
        where T : class => (T?)Resolve(typeof(T), id, true, null);

    /// <summary>
    /// Creates an object of a class that has no binding. The arguments go to the parameters of its constructor and of its
    /// injected method.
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

    /// <summary>Injects the marked members of an existing object.</summary>
    public void Inject(object target) => Inject(target, []);

    /// <summary>Injects all components of a tree, hidden ones included.</summary>
    public void Inject(Node tree) => tree.Visit(Inject);

    private void Inject(object target, object?[] arguments)
    {
        Injector.For(target.GetType()).Inject(target, this, arguments);
        if (target is Component component)
            component.FilledBy = this;
    }

    /// <summary>Adds a component whose members are injected before its first hook runs.</summary>
    public T Add<T>(Node node)
        where T : Component, new()
    {
        var component = new T();
        Inject(component);
        node.Add(component);
        return component;
    }

    /// <summary>
    /// A new instance of a template with injected members. Null, with a log line, when the template does not exist.
    /// </summary>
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
        // A binding for one class only is stored under that class as its key.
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
