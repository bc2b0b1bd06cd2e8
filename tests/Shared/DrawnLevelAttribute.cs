namespace Velmora.Tests;

/// <summary>Marks what makes a game's level of its drawing: text in, configuration out. "gallery levels" finds it.</summary>
[AttributeUsage(AttributeTargets.Method)]
public sealed class DrawnLevelAttribute(string game) : Attribute
{
    public string Game => game;
}
