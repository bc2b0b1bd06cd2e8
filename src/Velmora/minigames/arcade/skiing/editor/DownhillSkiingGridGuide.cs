using System.Numerics;
using SkiaSharp;

namespace Velmora;

/// <summary>Grid of diamonds whose lines follow the skier's two directions. Items snap to its corners.</summary>
public sealed class DownhillSkiingGridGuide : Graphic
{
    public const float DiamondWidth = 256,
        DiamondHeight = 440;

    private const float Line = 10,
        Alpha = 0.7f,
        HalfSlope = MG_DownhillSkiing.SlopeWidth / 2;

    private static readonly SKPaint Paint = new()
    {
        IsAntialias = true,
        IsStroke = true,
        StrokeWidth = Line,
    };

    internal FinishLineWorkspaceItem _finish = null!;
    private float _length;

    public DownhillSkiingGridGuide() => (Hits, Order) = (false, SlopeOrder.Lines);

    // Always draw it, because it is as long as the slope.
    public override float Overflow => -1;
    protected override bool TellsChanges => true;

    protected override void OnLate() => Change(ref _length, _finish.Length);

    /// <summary>The nearest corner, or null if that lies beside the slope.</summary>
    public Vector2? Snap(Vector2 place)
    {
        // The corners form two grids, shifted by half a diamond.
        var corner = new[] { Near(new(-HalfSlope, DiamondHeight / 2)), Near(new(-HalfSlope + DiamondWidth / 2, 0)) }.MinBy(candidate =>
            Vector2.DistanceSquared(candidate, place)
        );
        return corner.Y <= 0 && corner.Y >= -_finish.Length && MathF.Abs(corner.X) <= HalfSlope ? corner : null;

        Vector2 Near(Vector2 origin)
        {
            var steps = (place - origin) / new Vector2(DiamondWidth, DiamondHeight);
            return origin + new Vector2(MathF.Round(steps.X) * DiamondWidth, MathF.Round(steps.Y) * DiamondHeight);
        }
    }

    /// <summary>Corners within about one screen, the nearest first.</summary>
    public IEnumerable<Vector2> CornersNear(Vector2 place)
    {
        const int reach = 8;
        return Enumerable
            .Range(-reach, 2 * reach + 1)
            .SelectMany(x => Enumerable.Range(-reach, 2 * reach + 1).Select(y => new Vector2(x * DiamondWidth, y * DiamondHeight) / 2))
            .Select(offset => Snap(place + offset))
            .OfType<Vector2>()
            .Distinct()
            .OrderBy(corner => Vector2.DistanceSquared(corner, place));
    }

    public override void Draw(SKCanvas canvas, float width, float height, float alpha)
    {
        var (seen, length) = (canvas.LocalClipBounds, _finish.Length);
        Paint.Color = Color.ToSkColor(alpha * Alpha);
        canvas.Save();
        canvas.ClipRect(new(-HalfSlope, 0, HalfSlope, length));
        // Units that a line goes down for each unit to the side.
        const float steep = DiamondHeight / DiamondWidth;
        var (top, bottom) = (MathF.Max(0, seen.Top), MathF.Min(length, seen.Bottom));
        if (bottom > top)
        {
            var reach = (bottom - top) / steep;
            // Both sets of lines pass through the corner half a diamond below the upper left one.
            var offset = (top - DiamondHeight / 2) / steep;
            for (
                var i = MathF.Floor(-(reach + MG_DownhillSkiing.SlopeWidth) / DiamondWidth) - 1;
                i * DiamondWidth < 2 * MG_DownhillSkiing.SlopeWidth + reach;
                i++
            )
            {
                var (right, left) = (
                    -HalfSlope + i * DiamondWidth + offset % DiamondWidth,
                    -HalfSlope + i * DiamondWidth - offset % DiamondWidth
                );
                canvas.DrawLine(right, top, right + reach, bottom, Paint);
                canvas.DrawLine(left, top, left - reach, bottom, Paint);
            }
        }
        canvas.Restore();
        canvas.DrawRect(-HalfSlope, 0, MG_DownhillSkiing.SlopeWidth, length, Paint);
    }
}
