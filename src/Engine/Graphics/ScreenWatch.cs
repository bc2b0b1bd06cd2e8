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

    // Fewer things are drawn as fast as a picture of them.
    private const int FewThings = 10;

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

    private readonly record struct View(int Width, int Height, float Scale, float Left, float Top, float? PictureScale);

    /// <summary>A layer, how many sights lie under it, and since which frame they have been as they are.</summary>
    private readonly record struct Storey(CanvasLayer Layer, int Under, long Since);

    private readonly StillGround _ground = new();
    private List<Sight> _before = [],
        _now = [];
    private List<Storey> _storeysBefore = [],
        _storeys = [];
    private SKNoDrawCanvas? _canvas;
    private SKRectI _changes;
    private CanvasLayer? _resting;
    private View _view;

    /// <summary>The part of a picture of that size that must be drawn anew; empty when all is as it was.</summary>
    public SKRectI Changes(int width, int height, float scale, float left = 0, float top = 0, float? pictureScale = null)
    {
        if (_canvas == null || _view.Width != width || _view.Height != height)
        {
            _canvas?.Dispose();
            _canvas = new(width, height);
            _before.Clear();
        }
        var view = new View(width, height, scale, left, top, pictureScale);
        var finer = PaintCache.FinerCame();
        if (view != _view || finer)
            _storeysBefore.Clear();
        _view = view;
        _now.Clear();
        _storeys.Clear();
        Renderer.Show(this, _canvas, scale, left, top, pictureScale);
        _changes = Compare();
        (_before, _now) = (_now, _before);
        (_storeysBefore, _storeys) = (_storeys, _storeysBefore);
        _resting = null;
        var kept = false;
        foreach (var (layer, under, since) in _storeysBefore)
        {
            if (under < FewThings || App.Clock.Frame - since <= FramesToSettle)
                continue;
            _resting = layer;
            kept |= layer == _ground.Under;
        }
        if (!kept)
            _ground.Forget();
        return finer ? new(0, 0, width, height) : _changes;
    }

    /// <summary>
    /// Draws the screen as it was looked at last, exactly as the renderer does; what lies still under moving layers comes from a
    /// picture.
    /// </summary>
    public void Draw(SKCanvas canvas)
    {
        var (width, height, scale, left, top, pictureScale) = _view;
        // Where little changes little is drawn, and a picture of the whole screen would not pay.
        if (_resting != null && _resting != _ground.Under && _changes.Width * _changes.Height > width * height / 4)
        {
            Renderer.DrawOnce(_ground.Begin(width, height), scale, left, top, pictureScale, _resting);
            _ground.End(_resting);
        }
        Renderer.Draw(canvas, scale, left, top, pictureScale, _ground);
    }

    internal void Reach(CanvasLayer layer) => _storeys.Add(new(layer, _now.Count, 0));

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

        var (changes, frame, still) = (SKRectI.Empty, App.Clock.Frame, from);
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
            if (!same)
                still = Math.Min(still, i);
            if (!same && old >= 0)
                changes = Join(changes, _before[old].Bounds);
            if (frame - _now[i].Changed <= FramesToSettle)
                changes = Join(changes, now.Bounds);
        }
        for (var i = 0; i < _storeys.Count; i++)
        {
            var storey = _storeys[i];
            _storeys[i] = storey with { Since = storey.Under <= still ? SinceWhen(storey) ?? frame : frame };
        }
        return changes;
    }

    private long? SinceWhen(in Storey storey)
    {
        foreach (var before in _storeysBefore)
        {
            if (before.Layer == storey.Layer && before.Under == storey.Under)
                return before.Since;
        }
        return null;
    }

    private static SKRectI Join(SKRectI a, SKRectI b) =>
        a.IsEmpty ? b
        : b.IsEmpty ? a
        : SKRectI.Union(a, b);
}

public static partial class Renderer
{
    private static ScreenWatch? _watching;
    private static StillGround? _ground;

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

    /// <summary>A frame in which a picture stands for what it shows.</summary>
    internal static void Draw(SKCanvas canvas, float scale, float left, float top, float? pictureScale, StillGround ground)
    {
        _ground = ground.Under == null ? null : ground;
        try
        {
            Draw(canvas, scale, left, top, pictureScale);
        }
        finally
        {
            _ground = null;
        }
    }
}
