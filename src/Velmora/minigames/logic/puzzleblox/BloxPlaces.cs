using SkiaSharp;

namespace Velmora;

/// <summary>The cells behind the blocks, so that two squares can be compared cell by cell.</summary>
public sealed class BloxPlaces : PaintedGraphic
{
    private const float Gap = 0.06f,
        Round = 0.18f;

    public BloxPlaces() => Hits = false;

    /// <summary>Number of cells in each row and column.</summary>
    public int Size
    {
        get;
        set
        {
            field = value;
            Repaint();
        }
    }

    protected override object Look => (typeof(BloxPlaces), Size);

    protected override void Paint(SKCanvas canvas, float width, float height)
    {
        using var paint = new SKPaint { IsAntialias = true, Color = SKColors.White.WithAlpha(22) };
        var (cell, round) = (width / Size, width / Size * Round);
        for (var i = 0; i < Size * Size; i++)
        {
            var place = SKRect.Create(i % Size * cell, i / Size * cell, cell, cell);
            place.Inflate(-cell * Gap, -cell * Gap);
            canvas.DrawRoundRect(place, round, round, paint);
        }
    }
}
