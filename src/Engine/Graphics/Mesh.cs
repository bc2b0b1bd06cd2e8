/*
 * Draws coloured triangles, directly while anything changes and from a screen-sized copy once they
 * rest. Set builds the vertices, without which Draw shows nothing. Each Draw asks Rests to compare
 * matrix, clip and tone with the stored ones; Paint and Picture then work from those stored
 * values.
 */
using System.Numerics;
using SkiaSharp;

namespace Engine;

/// <summary>
/// Triangles with a colour at each corner, in the node's own coordinates. While it does not move, it is kept as a bitmap:
/// blending the colours takes ten times as long as copying them.
/// </summary>
public sealed class Mesh : Graphic
{
    /// <summary>
    /// The draw that notices a change sets the count to 0, the next four still paint directly, and
    /// the fifth uses the bitmap.
    /// </summary>
    private const int FramesAtRest = 4;
    /// <summary>
    /// In pixels, both axes added. Measured from the stored position, not the last frame's, so a
    /// slow drift adds up and is noticed.
    /// </summary>
    private const float Still = 0.05f;

    private static readonly SKPaint Brush = new();

    private SKVertices? _made;
    private SKImage? _picture;
    private SKMatrix _transform;
    private SKRectI _clip;
    private SKColor _tone;
    private int _rested;

    public Mesh() => Hits = false;

    public IReadOnlyList<Vector2> Vertices { get; private set; } = [];

    /// <summary>Indices into <see cref="Vertices"/>, three for each triangle.</summary>
    public IReadOnlyList<int> Triangles { get; private set; } = [];

    // Negative means unlimited: the vertices may lie anywhere.
    public override float Overflow => -1;
    protected override bool TellsChanges => true;

    public void Set(Vector2[] vertices, Rgba[] colors, int[] triangles)
    {
        (Vertices, Triangles) = (vertices, triangles);
        Touch();
        Forget();
        _made?.Dispose();
        // Y is negated because the canvas counts downwards.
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
        // The bitmap is already in device pixels, so the node's matrix must not apply to it again.
        canvas.ResetMatrix();
        canvas.DrawImage(_picture, clip.Left, clip.Top, SKSamplingOptions.Default);
        canvas.SetMatrix(in matrix);
    }

    private bool Rests(in SKMatrix transform, SKRectI clip, SKColor tone)
    {
        var moved = MathF.Abs(transform.TransX - _transform.TransX) + MathF.Abs(transform.TransY - _transform.TransY);
        if (
            moved < Still
            && clip == _clip
            && tone == _tone
            && transform with { TransX = _transform.TransX, TransY = _transform.TransY } == _transform
        )
        {
            // An empty clip never counts as rest, so Picture is not asked for a surface without
            // pixels.
            return clip.Width > 0 && clip.Height > 0 && ++_rested > FramesAtRest;
        }

        Forget();
        (_transform, _clip, _tone) = (transform, clip, tone);
        return false;
    }

    private SKImage Picture()
    {
        using var surface = SKSurface.Create(new SKImageInfo(_clip.Width, _clip.Height));
        surface.Canvas.Clear();
        // Moves the clip's corner to the bitmap's origin: with a clip starting at 100, pixel 130
        // lands at 30, and Draw puts it back at 130.
        surface.Canvas.SetMatrix(_transform.PostConcat(SKMatrix.CreateTranslation(-_clip.Left, -_clip.Top)));
        Paint(surface.Canvas);
        return surface.Snapshot();
    }

    private void Paint(SKCanvas canvas)
    {
        Brush.Color = _tone;
        var area = Node.Rect?.Area ?? default;
        canvas.Save();
        // From the rectangle's upper left corner to the node's origin: with X -50 and Top 20,
        // vertex (10, 5) lands at (60, 15).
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
