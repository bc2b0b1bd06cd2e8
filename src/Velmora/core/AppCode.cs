using System.Reflection;

namespace Velmora;

/// <summary>Where the app's classes lie. What is found by its mark or its base is looked for in all of these.</summary>
public static class AppCode
{
    /// <summary>The games know the app, not the other way round, so theirs is found by its name.</summary>
    public static readonly Assembly[] Assemblies = [typeof(AppCode).Assembly, Assembly.Load("Velmora.Games")];

    /// <summary>One of each class of the app that derives from a base.</summary>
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
