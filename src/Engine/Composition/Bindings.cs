using System.Reflection;
using Autofac;

namespace Engine;

/// <summary>The objects of a scope. Each is created once, when it is first requested.</summary>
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

    /// <summary>Binds the class as itself and as every interface it implements.</summary>
    /// <param name="eager">Created with the scope instead of on the first request.</param>
    public void Single<T>(bool eager = false)
        where T : class => Single(typeof(T), null, eager);

    /// <summary>Binds the class as the contract only.</summary>
    public void Single<TContract, T>()
        where TContract : class
        where T : class, TContract => Single(typeof(T), typeof(TContract));

    /// <summary>For classes that are found by an attribute.</summary>
    /// <param name="contract">The type to bind it as. Null binds it as itself and as every interface it implements.</param>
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

    /// <summary>Binds an existing object. The scope does not dispose it.</summary>
    /// <param name="id">Distinguishes several objects of one type. Request it with <c>[Inject(id)]</c>.</param>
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

    /// <summary>Binds a new component on a new node with this name.</summary>
    public void Component<T>(string? name = null)
        where T : Component, new() => SceneObject<T>(() => Templates.Hidden(() => new Node(name ?? typeof(T).Name)).Add<T>());

    /// <summary>Binds the component of a new template instance.</summary>
    /// <param name="onlyFor">The only class that may request it. For all others nothing is bound.</param>
    public void FromTemplate<T>(string template, Type? onlyFor = null)
        where T : Component, new() =>
        SceneObject(
            () =>
            {
                var instance = Templates.Open(template) ?? Templates.Hidden(() => new Node(typeof(T).Name));
                if (instance.FindChild<T>(true) is { } found)
                    return found;
                // An incomplete template gives a plain screen: one fault in the content must not stop the app.
                Log.Error($"The template '{template}' has no {typeof(T).Name}; the screen is shown without its content");
                return instance.Add<T>();
            },
            onlyFor
        );

    /// <summary>
    /// Binds a factory (see <see cref="Factory{T}"/> and its variants) as its own class and by its product:
    /// <c>WidgetFactory&lt;Row&gt;</c>.
    /// </summary>
    /// <param name="template">The template that contains the product. Null when the product is a plain class.</param>
    /// <param name="ahead">Number of products that a pool creates in advance.</param>
    /// <param name="idleParent">Hidden parent of a pool's unused widgets.</param>
    public void Factory<T>(string? template = null, int ahead = 0, Node? idleParent = null)
        where T : Factory, new() => Factory(typeof(T), template, ahead, idleParent);

    /// <summary>For factories that are found by an attribute.</summary>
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

    /// <summary>For classes that are found by an attribute.</summary>
    public void Signal(Type type) => _scope.Signals.Declare(type);

    // The scope knows the instance before its members are injected, so that two screens can refer to each other.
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

    // Uses reflection because the container would compile code for each constructor, and each of these runs only once.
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
