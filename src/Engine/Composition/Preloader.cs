using System.Reflection;
using System.Runtime.CompilerServices;
using System.Runtime.InteropServices;

namespace Engine;

/// <summary>
/// Loads code and drawings in the background before they are first needed. Otherwise the first opening of a screen would
/// compile thousands of methods and read dozens of drawings, which takes many frames.
/// </summary>
public static class Preloader
{
    private const BindingFlags Own =
        BindingFlags.Instance | BindingFlags.Static | BindingFlags.Public | BindingFlags.NonPublic | BindingFlags.DeclaredOnly;

    private static readonly Type? Nothing = typeof(Task).Assembly.GetType("System.Threading.Tasks.VoidTaskResult");
    private static readonly Type? StateBox =
        Nothing == null ? null : typeof(AsyncTaskMethodBuilder<>).GetNestedType("AsyncStateMachineBox`1", BindingFlags.NonPublic);

    /// <summary>Starts a background thread of low priority.</summary>
    /// <param name="first">Classes to prepare before all others.</param>
    /// <param name="sprites">Sprites to load next.</param>
    /// <param name="records">Base classes of JSON records. The serializer's access to the members of derived classes is prepared too.</param>
    public static void Begin(IEnumerable<Type> first, IEnumerable<string> sprites, Assembly[] assemblies, params Type[] records) =>
        new Thread(() =>
        {
            // On Linux the runtime ignores the thread priority below. The lowest one (19) would make other threads wait for
            // locks that this one holds.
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

    // On Linux, "who" 0 means the calling thread, not its process.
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

    // Methods that the runtime cannot compile in advance are skipped. If there is a real fault, their first call reports it.
    private static void Try(Action ready)
    {
        try
        {
            ready();
        }
        catch (Exception) { }
    }

    // The runtime's own code that drives an async method is compiled once for each such method.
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
        // An internal class of the runtime that holds the state of an async method. If a later runtime renames it, it is
        // compiled on the first call as usual.
        if (StateBox?.MakeGenericType(result.Length > 0 ? result[0] : Nothing!, machine) is { } kept)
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
