using SkiaSharp;

namespace Engine;

/// <summary>
/// Finds the part of the screen that has changed since the last frame, without drawing it. Only that part is drawn again, so
/// that a resting screen costs nothing.
/// </summary>
public sealed class ScreenWatch
{
    // Graphics that stop moving get their final, sharper bitmaps within this many frames.
    private const int FramesToSettle = 8;

    // With fewer graphics than this below a layer, drawing them is as fast as copying a picture of them.
    private const int FewThings = 10;

    private readonly record struct Item(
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
        public bool LooksLike(in Item other) =>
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

    /// <summary>A layer, and the number of items below it.</summary>
    private readonly record struct LayerStart(CanvasLayer Layer, int Under);

    private readonly StillGround _ground = new();
    private readonly List<LayerStart> _layers = [];
    private readonly Action<SKCanvas> _drawGround;
    private List<Item> _before = [],
        _now = [];
    private int _sameFirst,
        _sameLast;
    private SKNoDrawCanvas? _canvas;
    private SKRectI _changes;
    private View _view;

    // The surface that shows the last frame.
    private SKSurface? _window;

    public ScreenWatch() =>
        _drawGround = canvas => Renderer.Draw(canvas, _view.Scale, _view.Left, _view.Top, _view.PictureScale, until: _ground.Under);

    /// <summary>The part of the screen, in pixels, that must be drawn again. Empty when nothing has changed.</summary>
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
        _layers.Clear();
        Renderer.Show(this, _canvas, scale, left, top, pictureScale);
        _changes = Compare();
        if (finer)
            _changes = new(0, 0, width, height);
        if (_ground.Under != null)
            FollowGround();
        return _changes;
    }

    /// <summary>
    /// Draws the screen as it was at the last call of <see cref="Changes"/>, over the last frame. Graphics that rest below a
    /// moving layer come from a picture.
    /// </summary>
    public void Draw(SKCanvas canvas)
    {
        var (width, height, scale, left, top, pictureScale) = _view;
        // Small changes are cheap to draw, so a picture of the whole screen would not pay.
        if (_ground.Under == null && !IsLittle(_changes))
            BeginGround(canvas.Surface);
        if (!_ground.Stale.IsEmpty)
            _ground.Renew(_drawGround);
        Renderer.Draw(canvas, scale, left, top, pictureScale, _ground);
        (_window, _changes) = (canvas.Surface, SKRectI.Empty);
    }

    private void BeginGround(SKSurface? window)
    {
        for (var i = _layers.Count - 1; i >= 0 && _layers[i].Under >= FewThings; i--)
        {
            var (layer, under) = _layers[i];
            if (under == _now.Count)
                continue;
            // Before a popup opens, the window shows exactly what will be below it, so its pixels can be copied.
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
        foreach (var (layer, under) in _layers)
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

    /// <summary>
    /// The part where a picture of the first <paramref name="shown"/> old items differs from the first <paramref
    /// name="wanted"/> new ones.
    /// </summary>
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

    private static bool Settles(in Item item) => App.Clock.Frame - item.Changed <= FramesToSettle;

    private bool IsLittle(SKRectI part) => part.Width * part.Height <= _view.Width * _view.Height / 4;

    internal void Reach(CanvasLayer layer) => _layers.Add(new(layer, _now.Count));

    internal void See(SKCanvas canvas, object what, int looks, bool tells, float width, float height, float alpha, float reach)
    {
        var place = canvas.TotalMatrix;
        var bounds = canvas.DeviceClipBounds;
        if (reach >= 0)
        {
            // Two more pixels for soft edges and for graphics that are aligned to whole pixels.
            var seen = SKRectI.Ceiling(place.MapRect(new SKRect(-reach, -reach, width + reach, height + reach)), outwards: true);
            seen.Inflate(2, 2);
            bounds.Intersect(seen);
        }
        _now.Add(new(what, looks, tells, place, width, height, alpha, bounds, 0));
    }

    private SKRectI Compare()
    {
        // Only the items between an unchanged start and an unchanged end were added or removed.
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

    /// <summary>Index of the item in the last frame, or -1 when it is new.</summary>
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

    /// <summary>Walks through the scenes as if drawing, but only reports the graphics to the watch.</summary>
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

    /// <summary>Draws a frame that uses the picture of the resting part.</summary>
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
