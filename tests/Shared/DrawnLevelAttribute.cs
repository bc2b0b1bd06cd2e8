using System.Reflection;

namespace Velmora.Tests;

/// <summary>Marks what makes a game's level of its drawing: text in, configuration out. "gallery levels" finds it.</summary>
[AttributeUsage(AttributeTargets.Method)]
public sealed class DrawnLevelAttribute(string game) : Attribute
{
    public string Game => game;

    /// <summary>What a record holds for the drawing.</summary>
    public static string Read(string game, string drawing) =>
        Json.Write(
            typeof(DrawnLevelAttribute)
                .Assembly.GetTypes()
                .SelectMany(type => type.GetMethods())
                .First(method => method.GetCustomAttribute<DrawnLevelAttribute>()?.Game == game)
                .CreateDelegate<Func<string, BaseGameConfig>>()(drawing)
        );
}
