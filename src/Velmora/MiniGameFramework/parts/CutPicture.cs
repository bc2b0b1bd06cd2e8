using SkiaSharp;

namespace Velmora;

/// <summary>Defines one piece of a picture: its outline and its cell. The outline starts at the upper left corner of the cell.</summary>
public readonly record struct PictureCut(SKPath Outline, SKRect Cell);

/// <summary>The look of a piece.</summary>
public enum PieceState
{
    /// <summary>The piece is in its final position and has no rim.</summary>
    Placed,

    /// <summary>The piece has a cream rim.</summary>
    Loose,

    /// <summary>The player holds the piece. It has a gold rim and a deep shadow.</summary>
    Held,
}

/// <summary>
/// A piece of a picture. Cutting and drawing 25 of them takes longer than a frame, so it runs on another thread: call <c>await
/// CutPicture.Cut(...)</c> and pass each piece to a <see cref="PicturePiece"/>.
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

    /// <summary>A finished image and its position relative to the cell.</summary>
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
        // Half the resolution is enough for a soft shadow.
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

    /// <summary>Distance by which the outline extends beyond the cell.</summary>
    private float Knob { get; }

    /// <param name="size">Size of the whole picture in the units of the cells.</param>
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

    /// <summary>Puts the image into the cache, so that a piece in its original size needs no drawing.</summary>
    private void Keep(PieceState state, Layer layer) =>
        PaintCache.Keep(LookOf(state), Cell.Width, Cell.Height, Reach(state), _scale, layer.Image);

    internal object LookOf(PieceState state) => (this, state);

    private SKRect All(PieceState state) => SKRect.Inflate(SKRect.Create(Cell), Reach(state), Reach(state));

    /// <summary>Distance by which the drawing extends beyond the cell.</summary>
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
        // Where a knob extends beyond the picture, repeat the edge of the picture.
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
