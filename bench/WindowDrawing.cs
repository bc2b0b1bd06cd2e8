using Engine;
using SkiaSharp;

namespace Velmora.Bench;

/// <summary>Draws frames like the window does: only the part that has changed.</summary>
internal static class WindowDrawing
{
    public const int Width = 540,
        Height = 1109;
    private const float Scale = 0.72f;

    /// <returns>The part that was drawn.</returns>
    public static SKRectI Draw(this ScreenWatch watch, SKSurface surface)
    {
        var changes = watch.Changes(Width, Height, Scale);
        if (changes.IsEmpty)
            return changes;
        surface.Canvas.Save();
        surface.Canvas.ClipRect(changes);
        watch.Draw(surface.Canvas);
        surface.Canvas.Restore();
        return changes;
    }
}
