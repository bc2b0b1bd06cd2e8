using SkiaSharp;

namespace Engine;

/// <summary>
/// Finds out where the screen looks different than the last time, without drawing it. Where nothing moves nothing needs to be
/// drawn, and a string of lights costs only the strip that it hangs in.
/// </summary>
public sealed class ScreenWatch
{
    // Things that came to rest get their final, sharper pictures within this time.
    private const int FramesToSettle = 8;

    private readonly record struct Sight(
        object What,
        int Looks,
        bool Tells,
        SKMatrix Place,
        float Width,
        float Height,
        float Alpha,
        SKRectI Bounds,
        long Changed
    )
    {
        public bool LooksLike(in Sight other) =>
            Tells
            && other.Tells
            && Looks == other.Looks
            && Width == other.Width
            && Height == other.Height
            && Alpha == other.Alpha
            && Bounds == other.Bounds
            && Place == other.Place;
    }

    private List<Sight> _before = [],
        _now = [];
    private SKNoDrawCanvas? _canvas;
    private SKSizeI _size;

    /// <summary>The part of a picture of that size that must be drawn anew; empty when all is as it was.</summary>
    public SKRectI Changes(int width, int height, float scale, float left = 0, float top = 0, float? pictureScale = null)
    {
        if (_canvas == null || _size != new SKSizeI(width, height))
        {
            _canvas?.Dispose();
            (_canvas, _size) = (new(width, height), new(width, height));
            _before.Clear();
        }
        _now.Clear();
        Renderer.Show(this, _canvas, scale, left, top, pictureScale);
        var changes = Compare();
        (_before, _now) = (_now, _before);
        return PaintCache.FinerWaits ? new(0, 0, width, height) : changes;
    }

    internal void See(SKCanvas canvas, object what, int looks, bool tells, float width, float height, float alpha, float reach)
    {
        var place = canvas.TotalMatrix;
        var bounds = canvas.DeviceClipBounds;
        if (reach >= 0)
        {
            // A pixel more for soft edges and for what is moved to whole pixels.
            var seen = SKRectI.Ceiling(place.MapRect(new SKRect(-reach, -reach, width + reach, height + reach)), outwards: true);
            seen.Inflate(2, 2);
            bounds.Intersect(seen);
        }
        _now.Add(new(what, looks, tells, place, width, height, alpha, bounds, 0));
    }

    private SKRectI Compare()
    {
        // What came or went lies between a start and an end that are the same as before.
        var (from, end, shared) = (0, 0, Math.Min(_now.Count, _before.Count));
        while (from < shared && _now[from].What == _before[from].What)
            from++;
        while (end < shared - from && _now[^(end + 1)].What == _before[^(end + 1)].What)
            end++;

        var (changes, frame) = (SKRectI.Empty, App.Clock.Frame);
        for (var i = from; i < _before.Count - end; i++)
            changes = Join(changes, _before[i].Bounds);
        for (var i = 0; i < _now.Count; i++)
        {
            var now = _now[i];
            var old =
                i < from ? i
                : i >= _now.Count - end ? i - _now.Count + _before.Count
                : -1;
            var same = old >= 0 && now.LooksLike(_before[old]);
            _now[i] = now with { Changed = same ? _before[old].Changed : frame };
            if (!same && old >= 0)
                changes = Join(changes, _before[old].Bounds);
            if (frame - _now[i].Changed <= FramesToSettle)
                changes = Join(changes, now.Bounds);
        }
        return changes;
    }

    private static SKRectI Join(SKRectI a, SKRectI b) =>
        a.IsEmpty ? b
        : b.IsEmpty ? a
        : SKRectI.Union(a, b);
}

public static partial class Renderer
{
    private static ScreenWatch? _watching;

    /// <summary>Goes through the scenes as for drawing, but only shows the watch what there is.</summary>
    internal static void Show(ScreenWatch watch, SKCanvas canvas, float scale, float left, float top, float? pictureScale)
    {
        _watching = watch;
        try
        {
            DrawOnce(canvas, scale, left, top, pictureScale);
        }
        finally
        {
            _watching = null;
        }
    }
}
