using System.Reflection;

namespace Velmora;

/// <summary>The assemblies of the game. Classes are found in them by attribute or base class.</summary>
public static class AppCode
{
    /// <summary>Loads the minigames by name, because this assembly must not reference them.</summary>
    public static readonly Assembly[] Assemblies = [typeof(AppCode).Assembly, Assembly.Load("Velmora.Games")];

    /// <summary>Creates one object of each class that derives from <c>T</c>.</summary>
    public static IEnumerable<T> OneOfEach<T>() =>
        Assemblies
            .SelectMany(assembly => assembly.GetTypes())
            .Where(type => type.IsSubclassOf(typeof(T)) && !type.IsAbstract)
            .Select(type => (T)Activator.CreateInstance(type)!);

    public static void RegisterTemplates()
    {
        foreach (var assembly in Assemblies)
            Templates.RegisterAll(assembly);
    }
}
