/*
 * Caches, separately for each attribute type, which classes of an assembly carry it: InApp walks
 * the app's assemblies, In looks each one up, and Find does the reflection on a miss.
 */
using System.Collections.Concurrent;
using System.Reflection;

namespace Velmora;

/// <summary>Finds the classes with an attribute. Searches each assembly only once. Safe on any thread.</summary>
public static class Marked<TMark>
    where TMark : Attribute
{
    /// <summary>
    /// Racing threads may each create a Lazy, but GetOrAdd stores one, so Find runs once.
    /// </summary>
    private static readonly ConcurrentDictionary<Assembly, Lazy<(Type Type, TMark Mark)[]>> Known = new();

    public static IEnumerable<(Type Type, TMark Mark)> InApp => AppCode.Assemblies.SelectMany(In);

    public static (Type Type, TMark Mark)[] In(Assembly assembly) =>
        Known.GetOrAdd(assembly, static assembly => new(() => Find(assembly))).Value;

    private static (Type Type, TMark Mark)[] Find(Assembly assembly) =>
        [
            .. assembly
                .GetTypes()
                .Where(type => type.IsDefined(typeof(TMark), false))
                .Select(type => (type, type.GetCustomAttribute<TMark>(false)!)),
        ];
}
