using System.Reflection;

namespace Velmora.Tests;

/// <summary>
/// Marks the method that converts a drawn level into the configuration of a game. The gallery's "levels" command uses it.
/// </summary>
[AttributeUsage(AttributeTargets.Method)]
public sealed class DrawnLevelAttribute(string game) : Attribute
{
    public string Game => game;

    /// <summary>The configuration of a drawn level as JSON, for the record of its game.</summary>
    public static string Read(string game, string drawing) =>
        Json.Write(
            typeof(DrawnLevelAttribute)
                .Assembly.GetTypes()
                .SelectMany(type => type.GetMethods())
                .First(method => method.GetCustomAttribute<DrawnLevelAttribute>()?.Game == game)
                .CreateDelegate<Func<string, BaseGameConfig>>()(drawing)
        );
}
