using System.Reflection;

namespace Velmora.Tests;

/// <summary>Stands in for a wide interface of which a test needs a little. What nobody answers gives nothing.</summary>
public class Fake<T> : DispatchProxy where T : class
{
    private Func<MethodInfo, object?[], object?> _call = null!;

    /// <summary>Every call goes to the function, by its method's name ("get_x" for a property).</summary>
    public static T Make(Func<string, object?[], object?> call) => Make((method, arguments) => call(method.Name, arguments));

    /// <summary>Calls reach the object's own public members of the same name.</summary>
    public static T Over(object behind) => Make((method, arguments) => behind.GetType().GetMethod(method.Name)?.Invoke(behind, arguments));

    private static T Make(Func<MethodInfo, object?[], object?> call)
    {
        var fake = Create<T, Fake<T>>();
        ((Fake<T>)(object)fake)._call = call;
        return fake;
    }

    protected override object? Invoke(MethodInfo? method, object?[]? arguments) =>
        _call(method!, arguments!) ??
        (method!.ReturnType is { IsValueType: true } type && type != typeof(void) ? Activator.CreateInstance(type) : null);
}
