using System.Collections.Concurrent;
using System.Reflection;

namespace Engine;

/// <summary>
/// Marks a static function that builds a template: <c>[Template("Injected/Panels/Main/HomePanel")] static Node Build()</c>.
/// </summary>
[AttributeUsage(AttributeTargets.Method, AllowMultiple = true)]
public sealed class TemplateAttribute(string? key = null) : Attribute
{
    /// <summary>None where the class says it: see <see cref="INamesTemplate"/>.</summary>
    public string? Key => key;
}

/// <summary>A mark of a class that tells the key of the template which the class builds for itself.</summary>
public interface INamesTemplate
{
    string TemplateOf(Type type);
}

/// <summary>
/// Builder functions by path or key. An instance is built hidden, filled by a scope, put under its parent and only then
/// switched on, so that its first hooks find everything in place.
/// </summary>
public static class Templates
{
    private static readonly Dictionary<string, Func<Node>> Builders = [];
    private static readonly Dictionary<string, Node> Samples = [];
    private static readonly ConcurrentDictionary<Assembly, Lazy<(string Key, Func<Node> Build)[]>> Marked = new();

    public static IEnumerable<string> Keys => Builders.Keys;

    /// <summary>A builder registered later under the same key replaces the earlier one.</summary>
    public static void Register(string key, Func<Node> build) => Builders[key] = build;

    /// <summary>Registers every marked builder of an assembly.</summary>
    public static void RegisterAll(Assembly assembly)
    {
        foreach (var (key, build) in FindAll(assembly))
            Register(key, build);
    }

    /// <summary>The marked builders of an assembly. Looked for once, on any thread: there are thousands of methods to see.</summary>
    public static IReadOnlyList<(string Key, Func<Node> Build)> FindAll(Assembly assembly) =>
        Marked.GetOrAdd(assembly, static assembly => new(() => Find(assembly))).Value;

    private static (string Key, Func<Node> Build)[] Find(Assembly assembly) =>
        [
            .. assembly
                .GetTypes()
                .AsParallel()
                .AsOrdered()
                .Where(type => type is { IsInterface: false, IsEnum: false, IsGenericTypeDefinition: false })
                .SelectMany(type =>
                    type.GetMethods(BindingFlags.Static | BindingFlags.Public | BindingFlags.NonPublic | BindingFlags.DeclaredOnly)
                )
                .Where(method => method.ReturnType == typeof(Node) && method.GetParameters().Length == 0)
                .SelectMany(method =>
                    method
                        .GetCustomAttributes<TemplateAttribute>()
                        .Select(mark => (mark.Key ?? KeyOf(method.DeclaringType!), method.CreateDelegate<Func<Node>>()))
                ),
        ];

    private static string KeyOf(Type type) =>
        type.GetCustomAttributes(false).OfType<INamesTemplate>().SingleOrDefault()?.TemplateOf(type)
        ?? throw new InvalidOperationException($"The template in {type} has no key");

    public static bool Has(string key) => Builders.ContainsKey(key);

    /// <summary>
    /// The component of a template, to read its authored values (sizes, spacings) without making an instance. It is never shown.
    /// </summary>
    public static T? Sample<T>(string key)
        where T : class
    {
        if (!Samples.TryGetValue(key, out var sample) || !sample.Exists())
        {
            if (Open(key) is not { } built)
                return null;
            sample = Samples[key] = built;
            App.Scenes.KeepOnLoad(built.Parent!);
        }
        return sample.FindChild<T>(true);
    }

    /// <summary>
    /// An instance under a switched-off holder, named by the last part of its key; <see cref="Release"/> brings it to life.
    /// </summary>
    internal static Node? Open(string key)
    {
        if (!Builders.TryGetValue(key, out var build))
        {
            Log.Error($"There is no template '{key}'");
            return null;
        }
        try
        {
            var instance = Hidden(build);
            instance.Name = key[(key.LastIndexOf('/') + 1)..];
            return instance;
        }
        catch (Exception e)
        {
            Log.Error($"The template '{key}' could not be built", e);
            return null;
        }
    }

    /// <summary>Runs a builder so that nothing it makes is active yet.</summary>
    internal static Node Hidden(Func<Node> build)
    {
        var holder = new Node("Holder") { On = false };
        holder.Add<Holder>();
        try
        {
            using var block = Node.BuildUnder(holder);
            return build();
        }
        catch
        {
            holder.DestroyNow();
            throw;
        }
    }

    internal static Node RootOf(Node node)
    {
        while (node.Parent is { } parent && parent.Get<Holder>() == null)
            node = parent;
        return node;
    }

    internal static void Release(Node instance, Node? parent)
    {
        var holder = instance.Parent;
        if (holder?.Get<Holder>() == null)
            return;
        instance.SetParent(parent, Keep.Local);
        holder.DestroyNow();
    }

    /// <summary>Marks the switched-off parent of an instance that is still being prepared.</summary>
    private sealed class Holder : Component;
}
