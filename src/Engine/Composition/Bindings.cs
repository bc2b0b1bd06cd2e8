using System.Reflection;
using Autofac;

namespace Engine;

/// <summary>What a scope holds. Everything is made once, the first time something asks for it.</summary>
public sealed class Bindings
{
    private readonly Scope _scope;
    private readonly List<Action<ContainerBuilder>> _registrations = [];

    internal Bindings(Scope scope) => _scope = scope;

    internal List<Type> Eager { get; } = [];

    internal void Apply(ContainerBuilder builder)
    {
        foreach (var register in _registrations)
            register(builder);
    }

    /// <summary>Reachable as itself and as every interface it implements.</summary>
    /// <param name="eager">Made with the scope, before anything asks.</param>
    public void Single<T>(bool eager = false)
        where T : class => Single(typeof(T), null, eager);

    /// <summary>Reachable as the contract only.</summary>
    public void Single<TContract, T>()
        where TContract : class
        where T : class, TContract => Single(typeof(T), typeof(TContract));

    /// <summary>For classes that are found by a mark.</summary>
    /// <param name="contract">What it is reachable as; without one as itself and as every interface it implements.</param>
    public void Single(Type type, Type? contract, bool eager = false)
    {
        _registrations.Add(builder =>
        {
            Type[] contracts =
                contract != null ? [contract] : [type, .. type.GetInterfaces().Where(reachable => reachable != typeof(IDisposable))];
            builder.Register(Maker(type)).As(contracts).SingleInstance().OnActivated(e => Finish(e.Instance));
        });
        if (eager)
            Eager.Add(contract ?? type);
    }

    /// <summary>An object that exists already and is not disposed with the scope.</summary>
    /// <param name="id">Tells several of one type apart; asked for by <c>[Inject(id)]</c>.</param>
    public void Instance<T>(T instance, object? id = null)
        where T : class =>
        _registrations.Add(builder =>
        {
            var registration = builder.RegisterInstance(instance).ExternallyOwned();
            if (id == null)
                registration.As<T>();
            else
                registration.Keyed<T>(id);
        });

    /// <summary>A new component on a new object of that name.</summary>
    public void Component<T>(string? name = null)
        where T : Component, new() => SceneObject<T>(() => Templates.Hidden(() => new Node(name ?? typeof(T).Name)).Add<T>());

    /// <summary>The component in a new instance of a template.</summary>
    /// <param name="onlyFor">The one class that gets it; all others find nothing bound.</param>
    public void FromTemplate<T>(string template, Type? onlyFor = null)
        where T : Component, new() =>
        SceneObject(
            () =>
            {
                var instance = Templates.Open(template) ?? Templates.Hidden(() => new Node(typeof(T).Name));
                if (instance.FindChild<T>(true) is { } found)
                    return found;
                // A screen without its component is shown plain: one fault in the content must not stop the app.
                Log.Error($"The template '{template}' has no {typeof(T).Name}; a bare one takes its place");
                return instance.Add<T>();
            },
            onlyFor
        );

    /// <summary>
    /// A factory (see <see cref="Factory{T}"/> and its relatives), reachable by its own class and by what it makes:
    /// <c>WidgetFactory&lt;Row&gt;</c>.
    /// </summary>
    /// <param name="template">The template whose component is the product; without one the product is constructed.</param>
    /// <param name="ahead">How many a pool makes in advance.</param>
    /// <param name="idleParent">Where a pool's idle widgets wait, hidden.</param>
    public void Factory<T>(string? template = null, int ahead = 0, Node? idleParent = null)
        where T : Factory, new() => Factory(typeof(T), template, ahead, idleParent);

    /// <summary>For factories that are found by a mark.</summary>
    public void Factory(Type type, string? template = null, int ahead = 0, Node? idleParent = null) =>
        _registrations.Add(builder =>
            builder
                .Register(Maker(type))
                .As(type, type.BaseType!)
                .SingleInstance()
                .OnActivating(e =>
                {
                    var factory = (Factory)e.Instance;
                    factory.Scope = _scope;
                    factory.Template = template;
                    factory.Ahead = ahead;
                    factory.IdleParent = idleParent;
                })
                .OnActivated(e => Finish(e.Instance))
        );

    public void Signal<T>() => Signal(typeof(T));

    /// <summary>For classes that are found by a mark.</summary>
    public void Signal(Type type) => _scope.Signals.Declare(type);

    // The instance is known to the scope before its members are filled, so two screens can name each other.
    private void SceneObject<T>(Func<T> create, Type? onlyFor = null)
        where T : Component =>
        _registrations.Add(builder =>
        {
            var registration = builder
                .Register(_ => create())
                .SingleInstance()
                .ExternallyOwned()
                .OnActivated(e =>
                {
                    var root = Templates.RootOf(e.Instance.Node);
                    _scope.Ending.Add(new NodeEnd(root));
                    _scope.Inject(root);
                    (e.Instance as IInitialize)?.Initialize();
                    Templates.Release(root, null);
                });
            if (onlyFor != null)
                registration.Keyed<T>(onlyFor);
            else
                registration.AsSelf().AsImplementedInterfaces();
        });

    // By reflection: the container itself compiles code for each constructor, and every one of these runs once.
    private static Func<IComponentContext, object> Maker(Type type)
    {
        var constructor = type.GetConstructors().MaxBy(constructor => constructor.GetParameters().Length)!;
        var parameters = constructor.GetParameters();
        return context =>
        {
            var values = Array.ConvertAll(
                parameters,
                parameter =>
                    parameter.HasDefaultValue
                        ? context.ResolveOptional(parameter.ParameterType) ?? parameter.DefaultValue
                        : context.Resolve(parameter.ParameterType)
            );
            return constructor.Invoke(BindingFlags.DoNotWrapExceptions, null, values, null);
        };
    }

    private void Finish(object made)
    {
        _scope.Inject(made);
        (made as IInitialize)?.Initialize();
    }

    private sealed class NodeEnd(Node node) : IDisposable
    {
        public void Dispose() => node.Destroy();
    }
}
