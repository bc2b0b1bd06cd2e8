using System.Numerics;

namespace Velmora;

/// <summary>What moves only to make a page lively rests while a popup lies over it.</summary>
public static class Idle
{
    private static long _moved = -10;

    /// <summary>One thing at a time: what lives on a page says so in every frame, and the far fair behind it rests.</summary>
    public static void Lives() => _moved = App.Clock.Frame;

    public static bool IsLively => Math.Abs(App.Clock.Frame - _moved) <= 1;

    /// <summary>Whether another popup takes the taps at the node's lower left corner.</summary>
    public static bool IsCovered(this Node node) =>
        HitTest.Topmost(node.ToWorld(node.Box.Area.Min + Vector2.One))?.FindParent<Popup>() is { } popup
        && node.FindParent<Popup>() != popup;
}
