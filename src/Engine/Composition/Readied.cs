using System.Reflection;
using System.Runtime.CompilerServices;

namespace Engine;

/// <summary>
/// Has the runtime find or compile the code of an assembly before it is first called. Else the first opening of a screen waits for
/// thousands of methods, each a few hundredths of a millisecond.
/// </summary>
public static class Readied
{
    private const BindingFlags Own =
        BindingFlags.Instance | BindingFlags.Static | BindingFlags.Public | BindingFlags.NonPublic | BindingFlags.DeclaredOnly;

    private static readonly Type? Nothing = typeof(Task).Assembly.GetType("System.Threading.Tasks.VoidTaskResult");
    private static readonly Type? Kept =
        Nothing == null ? null : typeof(AsyncTaskMethodBuilder<>).GetNestedType("AsyncStateMachineBox`1", BindingFlags.NonPublic);

    /// <summary>On a thread of its own, which leaves the processor to all others.</summary>
    /// <param name="first">Classes whose turn comes before the others'.</param>
    /// <param name="records">What derives from these is kept as text: the ways to its members are found too.</param>
    public static void Begin(IEnumerable<Type> first, Assembly[] assemblies, params Type[] records) =>
        new Thread(() =>
        {
            var soon = first.SelectMany(type => type.GetNestedTypes(Own).Prepend(type)).ToHashSet();
            foreach (var type in soon.Concat(assemblies.SelectMany(assembly => assembly.GetTypes()).Where(type => !soon.Contains(type))))
            {
                if (type.ContainsGenericParameters)
                    continue;
                if (typeof(Component).IsAssignableFrom(type))
                    Try(() => Component.Learn(type));
                if (!type.IsAbstract && Array.Exists(records, record => record.IsAssignableFrom(type)))
                    Try(() => Json.Learn(type));
                foreach (var method in type.GetMethods(Own).Cast<MethodBase>().Concat(type.GetConstructors(Own)))
                {
                    if (!method.IsAbstract && !method.ContainsGenericParameters)
                        Try(() => Ready(method, []));
                }

                if (typeof(IAsyncStateMachine).IsAssignableFrom(type))
                    Try(() => ReadyAsync(type));
            }
        })
        {
            IsBackground = true,
            Priority = ThreadPriority.Lowest,
            Name = "Readied",
        }.Start();

    // Whatever the runtime refuses ahead of time it says again at the first call, to whoever makes that.
    private static void Try(Action ready)
    {
        try
        {
            ready();
        }
        catch (Exception) { }
    }

    // The code that runs an async method belongs to the runtime's library and is made anew for each of them.
    private static void ReadyAsync(Type machine)
    {
        var fields = machine.GetFields(Own);
        if (fields.FirstOrDefault(field => field.Name == "<>t__builder")?.FieldType is not { } builder)
            return;
        var awaiters = fields.Where(field => field.Name.StartsWith("<>u__")).Select(field => field.FieldType).ToArray();
        var result = builder.IsGenericType ? builder.GetGenericArguments() : [];
        // What goes on after an await is kept in one of these. Where the runtime calls it otherwise, it is compiled later as before.
        if (Kept?.MakeGenericType(result.Length > 0 ? result[0] : Nothing!, machine) is { } kept)
        {
            var methods = kept.GetMethods(Own).Where(method => !method.IsAbstract);
            foreach (var method in methods.Cast<MethodBase>().Concat(kept.GetConstructors(Own)))
                Ready(method, kept.GetGenericArguments());
        }
        foreach (var method in builder.GetMethods().Where(method => method.IsGenericMethodDefinition))
        {
            if (method.GetGenericArguments().Length == 1)
            {
                Ready(method.MakeGenericMethod(machine), [.. result, machine]);
            }
            else
            {
                foreach (var awaiter in awaiters)
                    Ready(method.MakeGenericMethod(awaiter, machine), [.. result, awaiter, machine]);
            }
        }
    }

    private static void Ready(MethodBase method, Type[] types) =>
        RuntimeHelpers.PrepareMethod(method.MethodHandle, [.. types.Select(type => type.TypeHandle)]);
}
