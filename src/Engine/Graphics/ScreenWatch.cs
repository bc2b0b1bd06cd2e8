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

    /// <summary>A layer, and how many sights lie under it.</summary>
    private readonly record struct Storey(CanvasLayer Layer, int Under);

    private readonly StillGround _ground = new();
    private readonly List<Storey> _storeys = [];
    private readonly Action<SKCanvas> _drawGround;
    private List<Sight> _before = [],
        _now = [];
    private int _sameFirst,
        _sameLast;
    private SKNoDrawCanvas? _canvas;
    private SKRectI _changes;
    private View _view;

    // What shows the screen as it was before.
    private SKSurface? _window;

    public ScreenWatch() =>
        _drawGround = canvas => Renderer.Draw(canvas, _view.Scale, _view.Left, _view.Top, _view.PictureScale, until: _ground.Under);

    /// <summary>The part of a picture of that size that must be drawn anew; empty when all is as it was.</summary>
    public SKRectI Changes(int width, int height, float scale, float left = 0, float top = 0, float? pictureScale = null)
    {
        if (!_changes.IsEmpty)
            _window = null;
        (_before, _now) = (_now, _before);
        if (_canvas == null || _view.Width != width || _view.Height != height)
        {
            _canvas?.Dispose();
            _canvas = new(width, height);
            _before.Clear();
        }
        var view = new View(width, height, scale, left, top, pictureScale);
        var finer = PaintCache.FinerCame();
        if (view != _view || finer)
        {
            _ground.Forget();
            _window = null;
        }
        _view = view;
        _now.Clear();
        _storeys.Clear();
        Renderer.Show(this, _canvas, scale, left, top, pictureScale);
        _changes = Compare();
        if (finer)
            _changes = new(0, 0, width, height);
        if (_ground.Under != null)
            FollowGround();
        return _changes;
    }

    /// <summary>
    /// Draws the screen as it was looked at last, exactly as the renderer does, over what was drawn before; what lies still under
    /// moving layers comes from a picture.
    /// </summary>
    public void Draw(SKCanvas canvas)
    {
        var (width, height, scale, left, top, pictureScale) = _view;
        // Where little changes little is drawn, and a picture of the whole screen would not pay.
        if (_ground.Under == null && !IsLittle(_changes))
            BeginGround(canvas.Surface);
        if (!_ground.Stale.IsEmpty)
            _ground.Renew(_drawGround);
        Renderer.Draw(canvas, scale, left, top, pictureScale, _ground);
        (_window, _changes) = (canvas.Surface, SKRectI.Empty);
    }

    private void BeginGround(SKSurface? window)
    {
        for (var i = _storeys.Count - 1; i >= 0 && _storeys[i].Under >= FewThings; i--)
        {
            var (layer, under) = _storeys[i];
            if (under == _now.Count)
                continue;
            // Until a popup opens the window shows just what will lie under it.
            var wrong = Outdated(_before.Count, under);
            var copies = window != null && window == _window && IsLittle(wrong);
            if (!copies && !IsLittle(Outdated(Math.Min(under, _before.Count), under)))
                continue;
            _ground.Begin(layer, under, _view.Width, _view.Height, copies ? window : null);
            if (copies)
                _ground.Stale = wrong;
            return;
        }
    }

    private void FollowGround()
    {
        foreach (var (layer, under) in _storeys)
        {
            if (layer != _ground.Under)
                continue;
            var wrong = Outdated(_ground.Things, under);
            if (under < FewThings || under == _now.Count || !IsLittle(wrong))
                break;
            _ground.Things = under;
            _ground.Stale = Join(_ground.Stale, wrong);
            return;
        }
        _ground.Forget();
    }

    /// <summary>Where a picture of so many things of before is wrong when it should show so many of now.</summary>
    private SKRectI Outdated(int shown, int wanted)
    {
        var wrong = SKRectI.Empty;
        for (var i = 0; i < wanted; i++)
        {
            var old = OldPlace(i);
            if (old < 0 || old >= shown || Settles(_now[i]))
                wrong = Join(wrong, _now[i].Bounds);
        }
        for (var i = 0; i < shown; i++)
        {
            var now =
                i < _sameFirst ? i
                : i >= _before.Count - _sameLast ? i - _before.Count + _now.Count
                : -1;
            if (now < 0 || now >= wanted || _now[now].Changed == App.Clock.Frame)
                wrong = Join(wrong, _before[i].Bounds);
        }
        return wrong;
    }

    private static bool Settles(in Sight sight) => App.Clock.Frame - sight.Changed <= FramesToSettle;

    private bool IsLittle(SKRectI part) => part.Width * part.Height <= _view.Width * _view.Height / 4;

    internal void Reach(CanvasLayer layer) => _storeys.Add(new(layer, _now.Count));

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

        (_sameFirst, _sameLast) = (from, end);

        var (changes, frame) = (SKRectI.Empty, App.Clock.Frame);
        for (var i = from; i < _before.Count - end; i++)
            changes = Join(changes, _before[i].Bounds);
        for (var i = 0; i < _now.Count; i++)
        {
            var (now, old) = (_now[i], OldPlace(i));
            var same = old >= 0 && now.LooksLike(_before[old]);
            _now[i] = now with { Changed = same ? _before[old].Changed : frame };
            if (!same && old >= 0)
                changes = Join(changes, _before[old].Bounds);
            if (Settles(_now[i]))
                changes = Join(changes, now.Bounds);
        }
        return changes;
    }

    /// <summary>Where that thing stood among those of before; negative when it is new.</summary>
    private int OldPlace(int now) =>
        now < _sameFirst ? now
        : now >= _now.Count - _sameLast ? now - _now.Count + _before.Count
        : -1;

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
