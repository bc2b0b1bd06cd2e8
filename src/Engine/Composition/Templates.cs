using System.Collections.Concurrent;
using System.Reflection;

namespace Engine;

/// <summary>
/// Marks a static function that builds a template: <c>[Template("Injected/Panels/Main/HomePanel")] static Node Build()</c>.
/// </summary>
[AttributeUsage(AttributeTargets.Method, AllowMultiple = true)]
public sealed class TemplateAttribute(string? key = null) : Attribute
{
    /// <summary>Null when an attribute of the class gives the key: see <see cref="INamesTemplate"/>.</summary>
    public string? Key => key;
}

/// <summary>For attributes that give the key of the template which the marked class builds.</summary>
public interface INamesTemplate
{
    string TemplateOf(Type type);
}

/// <summary>
/// Functions that build templates, by key. An instance is built hidden, gets its members injected, moves under its parent and
/// only then becomes active, so that its first hooks find everything ready.
/// </summary>
public static class Templates
{
    private static readonly Dictionary<string, Func<Node>> Builders = [];
    private static readonly Dictionary<string, Node> Samples = [];
    private static readonly ConcurrentDictionary<Assembly, Lazy<(string Key, Func<Node> Build)[]>> Marked = new();

    public static IEnumerable<string> Keys => Builders.Keys;

    /// <summary>A later builder replaces an earlier one with the same key.</summary>
    public static void Register(string key, Func<Node> build) => Builders[key] = build;

    public static void RegisterAll(Assembly assembly)
    {
        foreach (var (key, build) in FindAll(assembly))
            Register(key, build);
    }

    /// <summary>
    /// All marked builders of an assembly. Searched once, on any thread, because it takes long: there are thousands of methods.
    /// </summary>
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
    /// The component of a shared, hidden instance. Use it to read sizes and spacings of a template without creating an
    /// instance. Null when there is none.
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
    /// Builds an instance under an inactive holder and names it by the last part of its key. <see cref="Release"/> activates
    /// it. Null, with a log line, when it cannot be built.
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

    /// <summary>Runs a builder under an inactive parent, so that no hook runs yet.</summary>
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

    /// <summary>Marks the inactive parent of an instance that is still being prepared.</summary>
    private sealed class Holder : Component;
}
