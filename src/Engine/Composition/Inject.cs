using System.Collections.Concurrent;
using System.Reflection;

namespace Engine;

/// <summary>
/// Marks fields, properties and methods that a <see cref="Scope"/> injects: members before methods, base classes first. Two
/// classes that need each other can both use it (or request a <see cref="Lazy{T}"/>).
/// </summary>
[AttributeUsage(AttributeTargets.Field | AttributeTargets.Property | AttributeTargets.Method)]
public sealed class InjectAttribute(object? id = null) : Attribute
{
    public object? Id => id;

    /// <summary>Gives null when nothing is bound, instead of an error.</summary>
    public bool Optional { get; set; }
}

/// <summary>Called once on an object that a scope created, after its members were injected.</summary>
public interface IInitialize
{
    void Initialize();
}

/// <summary>Knows the members of a class that need injection. Built once per class.</summary>
internal sealed class Injector
{
    private readonly record struct Member(Type Type, InjectAttribute Wish, Action<object, object?> Set);

    private const BindingFlags Declared = BindingFlags.Instance | BindingFlags.Public | BindingFlags.NonPublic | BindingFlags.DeclaredOnly;
    private static readonly ConcurrentDictionary<Type, Injector> Known = new();

    private readonly List<Member> _members = [];
    private readonly List<MethodInfo> _methods = [];

    public static Injector For(Type type) => Known.GetOrAdd(type, static type => new Injector(type));

    private Injector(Type type)
    {
        if (type.BaseType is { } above && above != typeof(object))
        {
            var inherited = For(above);
            _members.AddRange(inherited._members);
            _methods.AddRange(inherited._methods);
        }
        foreach (var field in type.GetFields(Declared))
        {
            if (field.GetCustomAttribute<InjectAttribute>() is { } wish)
                _members.Add(new(field.FieldType, wish, field.SetValue));
        }

        foreach (var property in type.GetProperties(Declared))
        {
            if (property.GetCustomAttribute<InjectAttribute>() is { } wish)
                _members.Add(new(property.PropertyType, wish, property.SetValue));
        }

        foreach (var method in type.GetMethods(Declared))
        {
            if (method.GetCustomAttribute<InjectAttribute>() != null && method.GetBaseDefinition() == method)
                _methods.Add(method);
        }
    }

    /// <param name="arguments">Passed to the methods' parameters of matching type, in order. The scope supplies the rest.</param>
    public void Inject(object target, Scope scope, object?[] arguments)
    {
        foreach (var member in _members)
            member.Set(target, scope.Resolve(member.Type, member.Wish.Id, member.Wish.Optional, target.GetType()));
        foreach (var method in _methods)
            method.Invoke(target, BindingFlags.DoNotWrapExceptions, null, Arguments(method, scope, arguments, target.GetType()), null);
    }

    public static object?[] Arguments(MethodBase method, Scope scope, object?[] given, Type asker)
    {
        var parameters = method.GetParameters();
        var values = new object?[parameters.Length];
        var next = 0;
        for (var i = 0; i < values.Length; i++)
        {
            var type = parameters[i].ParameterType;
            values[i] =
                next < given.Length && Takes(type, given[next])
                    ? given[next++]
                    : scope.Resolve(type, null, parameters[i].HasDefaultValue, asker) ?? parameters[i].DefaultValue;
        }
        return values;
    }

    private static bool Takes(Type type, object? value) => value == null ? !type.IsValueType : type.IsInstanceOfType(value);
}
