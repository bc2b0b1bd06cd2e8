using System.Numerics;
using SkiaSharp;

namespace Engine;

/// <summary>The way that a node has come, as a band that fades behind it.</summary>
public sealed class Trail : Graphic
{
    private static readonly SKPaint Paint = new() { IsAntialias = true };

    /// <summary>A place in the world; a gap lies before the first one after a pause.</summary>
    private readonly record struct Step(Vector2 Place, double Time, bool First);

    private readonly List<Step> _steps = [];
    private bool _wasEmitting;

    public Trail() => Hits = false;

    /// <summary>Seconds until a place on the way is forgotten.</summary>
    public float Life { get; set; } = 0.4f;

    public float StartWidth { get; set; } = 20;
    public float EndWidth { get; set; }

    /// <summary>Colour at the node; the far end has <see cref="EndColor"/>.</summary>
    public Rgba StartColor { get; set; } = Rgba.White;
    public Rgba EndColor { get; set; } = Rgba.White.WithAlpha(0);

    /// <summary>Off: what is there fades, nothing is added.</summary>
    public bool Emitting { get; set; } = true;

    /// <summary>Steps that still show.</summary>
    public int Count => _steps.Count;

    // The way leads anywhere.
    public override float Overflow => -1;

    public void Clear() => _steps.Clear();

    protected override void OnShow()
    {
        _steps.Clear();
        _wasEmitting = false;
    }

    protected override void OnLate()
    {
        var now = App.Clock.Time;
        var gone = 0;
        while (gone < _steps.Count && now - _steps[gone].Time > Life) gone++;
        _steps.RemoveRange(0, gone);
        var place = Node.WorldPosition;
        if (Emitting && (!_wasEmitting || _steps.Count == 0 || Vector2.DistanceSquared(_steps[^1].Place, place) > 1))
            _steps.Add(new(place, now, !_wasEmitting || _steps.Count == 0));
        _wasEmitting = Emitting;
    }

    public override void Draw(SKCanvas canvas, float width, float height, float alpha)
    {
        if (_steps.Count < 2 || !Matrix3x2.Invert(Node.World, out var toLocal)) return;
        var area = Node.Rect?.Area ?? default;
        canvas.Save();
        canvas.Translate(-area.X, area.Top);
        for (int from = 0, to; from < _steps.Count; from = to)
        {
            for (to = from + 1; to < _steps.Count && !_steps[to].First;) to++;
            if (to - from > 1) DrawBand(canvas, from, to, toLocal, alpha);
        }
        canvas.Restore();
        Paint.Shader = null;
    }

    private void DrawBand(SKCanvas canvas, int from, int to, in Matrix3x2 toLocal, float alpha)
    {
        var places = new Vector2[to - from];
        for (var i = 0; i < places.Length; i++) places[i] = Vector2.Transform(_steps[from + i].Place, toLocal);
        var outline = new Vector2[places.Length * 2];
        for (var i = 0; i < places.Length; i++)
        {
            var way = places[Math.Min(i + 1, places.Length - 1)] - places[Math.Max(i - 1, 0)];
            var length = way.Length();
            var side =
                length == 0
                    ? Vector2.Zero
                    : new Vector2(-way.Y, way.X) / length * (float.Lerp(EndWidth, StartWidth, Freshness(from + i)) / 2);
            outline[i] = places[i] + side;
            outline[^(i + 1)] = places[i] - side;
        }
        using var path = new SKPathBuilder();
        path.AddPoly(Array.ConvertAll(outline, p => new SKPoint(p.X, -p.Y)), close: true);
        using var band = path.Detach();
        using var shader = SKShader.CreateLinearGradient(new(places[0].X, -places[0].Y), new(places[^1].X, -places[^1].Y),
            [ColorOf(from).ToSkColor(alpha), ColorOf(to - 1).ToSkColor(alpha)], SKShaderTileMode.Clamp);
        Paint.Shader = shader;
        canvas.DrawPath(band, Paint);
        if (to == _steps.Count && Emitting)
            canvas.DrawCircle(places[^1].X, -places[^1].Y, float.Lerp(EndWidth, StartWidth, Freshness(to - 1)) / 2, Paint);
    }

    private Rgba ColorOf(int step) => Rgba.Lerp(EndColor, StartColor, Freshness(step)) * Color;
    private float Freshness(int step) => 1 - Math.Clamp((float)(App.Clock.Time - _steps[step].Time) / Life, 0, 1);
}
