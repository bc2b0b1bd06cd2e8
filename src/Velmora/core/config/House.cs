namespace Velmora;

/// <summary>Who the fair is among players. The game shows it, and its server lets nobody take the name.</summary>
internal static class House
{
    public const string Maker = "zingoriginals";
}
