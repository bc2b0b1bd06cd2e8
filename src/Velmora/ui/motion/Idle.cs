using System.Numerics;

namespace Velmora;

/// <summary>What moves only to make a page lively rests while a popup lies over it.</summary>
public static class Idle
{
    /// <summary>Whether another popup takes the taps at the node's lower left corner.</summary>
    public static bool IsCovered(this Node node) =>
        HitTest.Topmost(node.ToWorld(node.Box.Area.Min + Vector2.One))?.Above<Popup>() is { } popup && node.Above<Popup>() != popup;
}
