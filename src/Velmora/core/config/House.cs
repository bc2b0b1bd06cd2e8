namespace Velmora;

/// <summary>The name under which the game itself publishes. The server does not let players use it.</summary>
internal static class House
{
    public const string Maker = "zingoriginals";
}
