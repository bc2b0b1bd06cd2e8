/*
 * Paints a wall as a dark base, a lighter face and a striped plate. The drawing depends on nothing
 * but width and height, so one Look value serves for the whole class.
 */
using SkiaSharp;

namespace Velmora;

/// <summary>Hatched stone in any size.</summary>
public sealed class WallFace : PaintedGraphic
{
    public WallFace() => Hits = false;

    protected override object Look => typeof(WallFace);
    protected override bool PaintsApart => true;

    protected override void Paint(SKCanvas canvas, float width, float height)
    {
        using var paint = new SKPaint { IsAntialias = true, Color = new(0x4E, 0x58, 0x92) };
        canvas.DrawRoundRect(2, 2, width - 4, height - 4, 11, 11, paint);
        paint.Color = new(0xA3, 0xAD, 0xDC);
        canvas.DrawRoundRect(2, 2, width - 4, height - 11, 11, 11, paint);
        var plate = new SKRoundRect(new SKRect(9, 10, width - 9, height - 15), 6);
        paint.Color = new(0x66, 0x70, 0xA6);
        canvas.DrawRoundRect(plate, paint);
        canvas.Save();
        canvas.ClipRoundRect(plate, antialias: true);
        (paint.Color, paint.IsStroke, paint.StrokeWidth) = (new(0x77, 0x82, 0xB8), true, 7);
        // A line moves left by the full height on its way down, so the starts must run past the
        // width to fill the lower right corner. At 100 by 50 they go from 0 to 132.
        for (var x = 0f; x < width + height; x += 22)
            canvas.DrawLine(x, 0, x - height, height, paint);
        canvas.Restore();
    }
}
