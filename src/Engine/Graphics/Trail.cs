using System.Numerics;
using SkiaSharp;

namespace Engine;

/// <summary>A fading band along the path that a node has moved. It stays in place in the world when the camera moves.</summary>
public sealed class Trail : Graphic
{
    private static readonly SKPaint Paint = new() { IsAntialias = true };

    /// <summary>Units that a path may differ from a straight line and still count as one.</summary>
    private const float Tolerance = 0.8f;

    // Vertices have 16-bit indices.
    private const int MaxPoints = 60_000;

    /// <summary>A point of the path. <c>First</c> is set when it starts a new band after a pause.</summary>
    private readonly record struct Step(Vector2 Place, double Time, bool First);

    private readonly List<Step> _steps = [];
    private readonly List<SKPoint> _points = [];
    private readonly List<SKColor> _colors = [];
    private readonly List<ushort> _corners = [];
    private bool _wasEmitting;
    private int _gone;
    private float _scale = 1;

    public Trail() => Hits = false;

    /// <summary>Seconds until a point of the path disappears.</summary>
    public float Life { get; set; } = 0.4f;

    public float StartWidth { get; set; } = 20;
    public float EndWidth { get; set; }

    /// <summary>Colour at the node. The band fades to <see cref="EndColor"/>.</summary>
    public Rgba StartColor { get; set; } = Rgba.White;
    public Rgba EndColor { get; set; } = Rgba.White.WithAlpha(0);

    /// <summary>Whether the path grows. When off, the existing band fades out.</summary>
    public bool Emitting { get; set; } = true;

    /// <summary>Number of points that are still visible.</summary>
    public int Count => _steps.Count - _gone;

    // Negative means unlimited: the path may lead anywhere.
    public override float Overflow => -1;
    protected override bool TellsChanges => Count < 2;

    public void Clear()
    {
        _steps.Clear();
        _gone = 0;
    }

    protected override void OnShow()
    {
        Clear();
        _wasEmitting = false;
    }

    protected override void OnLate()
    {
        var now = App.Clock.Time;
        // Keep one expired point: the band ends between it and the next.
        while (_gone < _steps.Count && now - _steps[Math.Min(_gone + 1, _steps.Count - 1)].Time > Life)
            _gone++;
        if (_gone > 64 || _gone == _steps.Count)
        {
            _steps.RemoveRange(0, _gone);
            _gone = 0;
        }
        if (Emitting)
            Go(WorldDrawing.ToPlace(Node).Translation, now);
        _wasEmitting = Emitting;
    }

    private void Go(Vector2 place, double now)
    {
        var first = !_wasEmitting || Count == 0;
        if (!first && Vector2.DistanceSquared(_steps[^1].Place, place) <= 1)
            return;
        // A straight path needs no points in between. Still add some, because colour and width change with time.
        if (
            !first
            && Count > 1
            && !_steps[^1].First
            && now - _steps[^2].Time < Life / 8
            && Straight(_steps[^2].Place, _steps[^1].Place, place)
        )
        {
            _steps[^1] = new(place, now, false);
            return;
        }
        _steps.Add(new(place, now, first));
    }

    private static bool Straight(Vector2 from, Vector2 over, Vector2 to)
    {
        var (a, b) = (over - from, to - over);
        return Vector2.Dot(a, b) > 0 && MathF.Abs(a.X * b.Y - a.Y * b.X) < Tolerance * (to - from).Length();
    }

    public override void Draw(SKCanvas canvas, float width, float height, float alpha)
    {
        if (Count < 2 || !WorldDrawing.Enter(canvas, Node))
            return;
        // The width of the band follows the scale of the node.
        var transform = WorldDrawing.ToPlace(Node);
        _scale = MathF.Sqrt(MathF.Abs(transform.GetDeterminant()));
        var seen = canvas.LocalClipBounds;
        seen.Inflate((StartWidth + EndWidth) * _scale, (StartWidth + EndWidth) * _scale);
        // One pixel in units, for the soft edge of the band.
        var rim =
            1
            / MathF.Max(
                0.01f,
                MathF.Sqrt(
                    MathF.Abs(canvas.TotalMatrix.ScaleX * canvas.TotalMatrix.ScaleY - canvas.TotalMatrix.SkewX * canvas.TotalMatrix.SkewY)
                )
            );
        for (var i = _gone; i < _steps.Count; i++)
        {
            var joined = i > _gone && !_steps[i].First;
            if (joined && !Shows(seen, _steps[i - 1].Place, _steps[i].Place))
            {
                Flush(canvas);
                continue;
            }
            if (!joined)
                Flush(canvas);
            else if (_points.Count == 0)
                Add(i - 1, rim, alpha);
            if (joined)
                Add(i, rim, alpha);
            if (_points.Count > MaxPoints)
                Flush(canvas);
        }
        Flush(canvas);
        if (Emitting)
        {
            Paint.Color = (StartColor * Color).ToSkColor(alpha);
            canvas.DrawCircle(_steps[^1].Place.X, _steps[^1].Place.Y, StartWidth / 2 * _scale, Paint);
        }
        canvas.Restore();
    }

    private static bool Shows(in SKRect seen, Vector2 a, Vector2 b) =>
        MathF.Max(a.X, b.X) >= seen.Left
        && MathF.Min(a.X, b.X) <= seen.Right
        && MathF.Max(a.Y, b.Y) >= seen.Top
        && MathF.Min(a.Y, b.Y) <= seen.Bottom;

    /// <summary>Adds four vertices across the band, so that both edges fade out over a pixel.</summary>
    private void Add(int i, float rim, float alpha)
    {
        var place = _steps[i].Place;
        var time = _steps[i].Time;
        var next = i + 1 < _steps.Count && !_steps[i + 1].First ? _steps[i + 1].Place : place;
        var before = i > 0 && !_steps[i].First ? _steps[i - 1].Place : place;
        var direction = next - before;
        // Moves the oldest point along the path, so that the band gets shorter smoothly.
        if (App.Clock.Time - time > Life && i + 1 < _steps.Count)
        {
            var share = (float)((App.Clock.Time - Life - time) / (_steps[i + 1].Time - time));
            place = Vector2.Lerp(place, next, Math.Clamp(share, 0, 1));
        }
        var fresh = 1 - Math.Clamp((float)(App.Clock.Time - time) / Life, 0, 1);
        var length = direction.Length();
        var side = length == 0 ? Vector2.Zero : new Vector2(-direction.Y, direction.X) / length;
        var half = float.Lerp(EndWidth, StartWidth, fresh) / 2 * _scale;
        var color = (Rgba.Lerp(EndColor, StartColor, fresh) * Color).ToSkColor(alpha);
        var from = _points.Count;
        Span<float> across = [half + rim / 2, MathF.Max(0, half - rim / 2), -MathF.Max(0, half - rim / 2), -half - rim / 2];
        for (var k = 0; k < 4; k++)
        {
            var point = place + side * across[k];
            _points.Add(new(point.X, point.Y));
            _colors.Add(k is 0 or 3 ? color.WithAlpha(0) : color);
        }
        if (from == 0)
            return;
        for (var k = from; k < from + 3; k++)
        {
            ReadOnlySpan<int> corners = [k - 4, k - 3, k, k - 3, k, k + 1];
            foreach (var corner in corners)
                _corners.Add((ushort)corner);
        }
    }

    private void Flush(SKCanvas canvas)
    {
        if (_corners.Count > 0)
        {
            using var band = SKVertices.CreateCopy(SKVertexMode.Triangles, [.. _points], null, [.. _colors], [.. _corners]);
            canvas.DrawVertices(band, SKBlendMode.Dst, Paint);
        }
        _points.Clear();
        _colors.Clear();
        _corners.Clear();
    }
}
