using System.Numerics;

namespace Velmora;

/// <summary>For decorative animations: they pause behind a popup, and the background pauses while something in front of it moves.</summary>
public static class Idle
{
    private static long _moved = -10;

    /// <summary>Called in each frame by an animation on a page, so that the one in the background pauses.</summary>
    public static void Lives() => _moved = App.Clock.Frame;

    public static bool IsLively => Math.Abs(App.Clock.Frame - _moved) <= 1;

    /// <summary>Whether a popup covers the node, measured at its lower left corner.</summary>
    public static bool IsCovered(this Node node) =>
        HitTest.Topmost(node.ToWorld(node.Box.Area.Min + Vector2.One))?.FindParent<Popup>() is { } popup
        && node.FindParent<Popup>() != popup;
}
