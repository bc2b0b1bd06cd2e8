using System.Numerics;
using SkiaSharp;

namespace Engine;

/// <summary>
/// Triangles with a colour at each corner, in the node's own coordinates. While it rests on the screen it is kept as it is seen:
/// mixing the colours anew costs the processor ten times as much as copying them.
/// </summary>
public sealed class Mesh : Graphic
{
    private const int FramesAtRest = 4;
    private const float Still = 0.05f;

    private static readonly SKPaint Brush = new();

    private SKVertices? _made;
    private SKImage? _picture;
    private SKMatrix _way;
    private SKRectI _clip;
    private SKColor _tone;
    private int _rested;

    public Mesh() => Hits = false;

    public IReadOnlyList<Vector2> Vertices { get; private set; } = [];

    /// <summary>Three vertices each.</summary>
    public IReadOnlyList<int> Triangles { get; private set; } = [];

    // The corners lie anywhere.
    public override float Overflow => -1;
    protected override bool TellsChanges => true;

    public void Set(Vector2[] vertices, Rgba[] colors, int[] triangles)
    {
        (Vertices, Triangles) = (vertices, triangles);
        Touch();
        Forget();
        _made?.Dispose();
        _made =
            triangles.Length == 0
                ? null
                : SKVertices.CreateCopy(
                    SKVertexMode.Triangles,
                    Array.ConvertAll(vertices, v => new SKPoint(v.X, -v.Y)),
                    null,
                    Array.ConvertAll(colors, c => c.ToSkColor()),
                    Array.ConvertAll(triangles, i => (ushort)i)
                );
    }

    public override void Draw(SKCanvas canvas, float width, float height, float alpha)
    {
        if (_made == null)
            return;
        var (matrix, clip, tone) = (canvas.TotalMatrix, canvas.DeviceClipBounds, Color.ToSkColor(alpha));
        if (!Rests(matrix, clip, tone))
        {
            Paint(canvas);
            return;
        }
        _picture ??= Picture();
        canvas.ResetMatrix();
        canvas.DrawImage(_picture, clip.Left, clip.Top, SKSamplingOptions.Default);
        canvas.SetMatrix(in matrix);
    }

    private bool Rests(in SKMatrix way, SKRectI clip, SKColor tone)
    {
        var moved = MathF.Abs(way.TransX - _way.TransX) + MathF.Abs(way.TransY - _way.TransY);
        if (moved < Still && clip == _clip && tone == _tone && way with { TransX = _way.TransX, TransY = _way.TransY } == _way)
            return clip.Width > 0 && clip.Height > 0 && ++_rested > FramesAtRest;
        Forget();
        (_way, _clip, _tone) = (way, clip, tone);
        return false;
    }

    private SKImage Picture()
    {
        using var surface = SKSurface.Create(new SKImageInfo(_clip.Width, _clip.Height));
        surface.Canvas.Clear();
        surface.Canvas.SetMatrix(_way.PostConcat(SKMatrix.CreateTranslation(-_clip.Left, -_clip.Top)));
        Paint(surface.Canvas);
        return surface.Snapshot();
    }

    private void Paint(SKCanvas canvas)
    {
        Brush.Color = _tone;
        var area = Node.Rect?.Area ?? default;
        canvas.Save();
        canvas.Translate(-area.X, area.Top);
        canvas.DrawVertices(_made, SKBlendMode.Modulate, Brush);
        canvas.Restore();
    }

    private void Forget()
    {
        _picture?.Dispose();
        (_picture, _rested) = (null, 0);
    }

    protected override void OnDestroy()
    {
        Forget();
        _made?.Dispose();
    }
}
