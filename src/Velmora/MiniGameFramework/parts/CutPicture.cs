using SkiaSharp;

namespace Velmora;

/// <summary>Where to cut: an outline that starts at the upper left corner of the piece's cell, and that cell in the picture.</summary>
public readonly record struct PictureCut(SKPath Outline, SKRect Cell);

/// <summary>How a piece lies there.</summary>
public enum PieceState
{
    /// <summary>A part of the picture again.</summary>
    Placed,

    /// <summary>With a cream rim.</summary>
    Loose,

    /// <summary>In the hand: a gold rim and a deep shadow.</summary>
    Held,
}

/// <summary>
/// A part of a picture inside an outline. Cutting and painting 25 of them takes several frames' time, so it happens on another
/// thread: <c>await CutPicture.Cut(...)</c>, then hand each one to a <see cref="PicturePiece"/>.
/// </summary>
public sealed class CutPicture
{
    private const float Blur = 11,
        Lip = 8;

    private static readonly Rgba Shade = new(8 / 255f, 10 / 255f, 40 / 255f, 0.45f);
    private static readonly SKSamplingOptions Smooth = new(SKFilterMode.Linear);

    private readonly Layer _face,
        _soft,
        _loose;
    private readonly float _scale;

    /// <summary>Finished pixels and where they belong, seen from the cell.</summary>
    private readonly record struct Layer(SKImage Image, SKRect Place)
    {
        public static Layer Of(SKRect bounds, float scale, SKColorType colours, Action<SKCanvas> paint)
        {
            var (width, height) = ((int)MathF.Ceiling(bounds.Width * scale), (int)MathF.Ceiling(bounds.Height * scale));
            using var surface = SKSurface.Create(new SKImageInfo(width, height, colours));
            surface.Canvas.Clear();
            surface.Canvas.Scale(scale);
            surface.Canvas.Translate(-bounds.Left, -bounds.Top);
            paint(surface.Canvas);
            return new(surface.Snapshot(), SKRect.Create(bounds.Left, bounds.Top, width / scale, height / scale));
        }

        public void Draw(SKCanvas canvas, SKPaint? paint = null) => canvas.DrawImage(Image, Place, Smooth, paint);
    }

    private CutPicture(SKImage picture, PictureCut cut, float scale)
    {
        (Outline, Cell) = (cut.Outline, cut.Cell.Size);
        _scale = scale;
        var bounds = SKRect.Inflate(Outline.Bounds, 1, 1);
        Knob = new[] { -bounds.Left, -bounds.Top, bounds.Right - Cell.Width, bounds.Bottom - Cell.Height }.Max();
        _face = Layer.Of(
            All(PieceState.Placed),
            scale,
            SKImageInfo.PlatformColorType,
            canvas => PaintFace(canvas, picture, cut.Cell, scale)
        );
        // Half as fine is enough for something that soft.
        _soft = Layer.Of(
            SKRect.Inflate(bounds, 2.5f * Blur, 2.5f * Blur),
            scale / 2,
            SKColorType.Alpha8,
            canvas =>
            {
                using var blur = SKMaskFilter.CreateBlur(SKBlurStyle.Normal, Blur);
                using var paint = new SKPaint { IsAntialias = true, MaskFilter = blur };
                canvas.DrawPath(Outline, paint);
            }
        );
        _loose = Layer.Of(
            All(PieceState.Loose),
            scale,
            SKImageInfo.PlatformColorType,
            canvas => PaintLifted(canvas, 8, Look.Cream, Look.CreamLip, 18, false)
        );
    }

    public SKPath Outline { get; }
    public SKSize Cell { get; }

    /// <summary>How far the outline stands out of its cell.</summary>
    private float Knob { get; }

    /// <param name="size">How large the whole picture lies under the cells.</param>
    public static async Task<CutPicture[]> Cut(Sprite picture, SKSize size, IReadOnlyList<PictureCut> cuts)
    {
        var scale = Renderer.PixelScale;
        var pieces = await Task.Run(() =>
        {
            using var whole = picture.ToImage((int)MathF.Ceiling(size.Width * scale), (int)MathF.Ceiling(size.Height * scale));
            return cuts.Select(cut => new CutPicture(whole, cut, scale)).ToArray();
        });
        foreach (var piece in pieces)
        {
            piece.Keep(PieceState.Placed, piece._face);
            piece.Keep(PieceState.Loose, piece._loose);
        }

        return pieces;
    }

    /// <summary>Shown in the size in which it was cut, a piece is there without any painting.</summary>
    private void Keep(PieceState state, Layer layer) =>
        PaintCache.Keep(LookOf(state), Cell.Width, Cell.Height, Reach(state), _scale, layer.Image);

    internal object LookOf(PieceState state) => (this, state);

    private SKRect All(PieceState state) => SKRect.Inflate(SKRect.Create(Cell), Reach(state), Reach(state));

    /// <summary>How far the painting goes beyond the cell.</summary>
    internal float Reach(PieceState state) =>
        MathF.Ceiling(
            Knob
                + state switch
                {
                    PieceState.Placed => 0,
                    PieceState.Loose => 8 + 2.5f * Blur,
                    _ => 26 + 2.5f * Blur,
                }
        );

    internal void Paint(SKCanvas canvas, PieceState state)
    {
        if (state == PieceState.Placed)
            _face.Draw(canvas);
        else if (state == PieceState.Loose)
            _loose.Draw(canvas);
        else
            PaintLifted(canvas, 26, Look.Gold, Look.GoldLip, 18, glows: true);
    }

    private void PaintFace(SKCanvas canvas, SKImage picture, SKRect cell, float scale)
    {
        // Where a knob leaves the picture, the picture's edge goes on.
        var place = SKMatrix.CreateScaleTranslation(1 / scale, 1 / scale, -cell.Left, -cell.Top);
        using var shader = picture.ToShader(SKShaderTileMode.Clamp, SKShaderTileMode.Clamp, Smooth, place);
        using var paint = new SKPaint { IsAntialias = true, Shader = shader };
        canvas.DrawPath(Outline, paint);
        paint.Shader = null;
        canvas.ClipPath(Outline, antialias: true);
        Line(canvas, paint, -2, -3, 5, Look.Ink.WithAlpha(0.26f));
        Line(canvas, paint, 2, 3, 5, Rgba.White.WithAlpha(0.5f));
    }

    private void PaintLifted(SKCanvas canvas, float shadow, Rgba rim, Rgba lip, float width, bool glows)
    {
        using var paint = new SKPaint { IsAntialias = true, StrokeJoin = SKStrokeJoin.Round };
        paint.Color = Shade.ToSkColor();
        canvas.Translate(0, shadow);
        _soft.Draw(canvas, paint);
        canvas.Translate(0, -shadow);
        paint.Color = rim.ToSkColor();
        if (glows)
            _soft.Draw(canvas, paint);
        Line(canvas, paint, 0, Lip, width, lip);
        Line(canvas, paint, 0, 0, width, rim);
        _face.Draw(canvas);
    }

    private void Line(SKCanvas canvas, SKPaint paint, float right, float down, float width, Rgba colour)
    {
        (paint.IsStroke, paint.StrokeWidth, paint.Color) = (true, width, colour.ToSkColor());
        canvas.Translate(right, down);
        canvas.DrawPath(Outline, paint);
        canvas.Translate(-right, -down);
    }
}
