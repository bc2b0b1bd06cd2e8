using System.Reflection;

namespace Velmora.Tests;

/// <summary>
/// Stands in for any interface: members answer what a test gave them, else their type's default. A manager is ready when
/// the test says so.
/// </summary>
public class Stub : DispatchProxy
{
    private readonly Dictionary<string, object?> _values = [];
    private readonly List<Action<bool>> _waiting = [];
    private bool _ready;

    public static T Of<T>(params (string Member, object? Value)[] values) where T : class
    {
        object proxy = Create<T, Stub>();
        foreach (var (member, value) in values) ((Stub)proxy)._values[member] = value;
        return (T)proxy;
    }

    public static void Ready(object manager)
    {
        var stub = (Stub)manager;
        stub._ready = true;
        foreach (var callback in stub._waiting.ToArray()) callback(true);
        stub._waiting.Clear();
    }

    protected override object? Invoke(MethodInfo? method, object?[]? args)
    {
        var member = method!.Name.StartsWith("get_") ? method.Name[4..] : method.Name;
        if (member == nameof(IRLConfig.initComplete)) return _ready;
        if (member == nameof(IRLConfig.NotifyOnInitComplete))
        {
            var callback = (Action<bool>)args![0]!;
            if (_ready) callback(true);
            else _waiting.Add(callback);
            return null;
        }
        if (method.Name.StartsWith("set_"))
        {
            _values[method.Name[4..]] = args![0];
            return null;
        }
        if (_values.TryGetValue(member, out var value)) return value is Func<object?[], object?> answer ? answer(args!) : value;
        var type = method.ReturnType;
        if (type == typeof(string)) return "";
        if (type.IsGenericType && type.GetGenericTypeDefinition() == typeof(Task<>))
            return typeof(Task).GetMethod(nameof(Task.FromResult))!.MakeGenericMethod(type.GenericTypeArguments).Invoke(null, [null]);
        return type != typeof(void) && (type.IsValueType || type.GetConstructor([]) != null) ? Activator.CreateInstance(type) : null;
    }
}
