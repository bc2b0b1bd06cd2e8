using System.Reflection;
using System.Runtime.CompilerServices;
using System.Runtime.InteropServices;

namespace Engine;

/// <summary>
/// Has code found or compiled and drawings read before they are first needed. Else the first opening of a screen waits for
/// thousands of methods, each a few hundredths of a millisecond, and for dozens of drawings, each some milliseconds.
/// </summary>
public static class Preloader
{
    private const BindingFlags Own =
        BindingFlags.Instance | BindingFlags.Static | BindingFlags.Public | BindingFlags.NonPublic | BindingFlags.DeclaredOnly;

    private static readonly Type? Nothing = typeof(Task).Assembly.GetType("System.Threading.Tasks.VoidTaskResult");
    private static readonly Type? Kept =
        Nothing == null ? null : typeof(AsyncTaskMethodBuilder<>).GetNestedType("AsyncStateMachineBox`1", BindingFlags.NonPublic);

    /// <summary>On a thread of its own, which leaves the processor to all others.</summary>
    /// <param name="first">Classes whose turn comes before all else.</param>
    /// <param name="sprites">They come next.</param>
    /// <param name="records">What derives from these is kept as text: the ways to its members are found too.</param>
    public static void Begin(IEnumerable<Type> first, IEnumerable<string> sprites, Assembly[] assemblies, params Type[] records) =>
        new Thread(() =>
        {
            // The runtime tells Linux nothing of the priority below. With the very lowest others would wait long for what it holds.
            if (OperatingSystem.IsLinux())
                _ = setpriority(0, 0, 10);
            Glyph.Warm();
            var soon = first.SelectMany(type => type.GetNestedTypes(Own).Prepend(type)).ToHashSet();
            Ready(soon, records);
            foreach (var sprite in sprites)
                Sprites.Get(sprite);
            Ready(assemblies.SelectMany(assembly => assembly.GetTypes()).Where(type => !soon.Contains(type)), records);
        })
        {
            IsBackground = true,
            Priority = ThreadPriority.Lowest,
            Name = "Preloader",
        }.Start();

    // On Linux "nobody in particular" is the thread that asks, not its process.
    [DllImport("libc")]
    private static extern int setpriority(int which, int who, int nice);

    private static void Ready(IEnumerable<Type> types, Type[] records)
    {
        foreach (var type in types)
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
    }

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
        var awaiters = fields
            .Where(field => field.Name.StartsWith("<>u__", StringComparison.Ordinal))
            .Select(field => field.FieldType)
            .ToArray();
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
