using SkiaSharp;

namespace Velmora;

/// <summary>A die seen from above, with its sign on the front. It keeps its proportions in a cell of any size.</summary>
public sealed class DieWG : PaintedGraphic
{
    private static readonly string[] _dieDotsLayouts = ["000010000", "100000001", "100010001", "101000101", "101010101", "101101101"];

    private int _value;
    private bool _negative;
    private int _taken;

    public DieWG() => Hits = false;

    /// <param name="value">Number of pips, 1 to 6.</param>
    /// <param name="negative">True for a die whose pips are subtracted.</param>
    public void Set(int value, bool negative)
    {
        (_value, _negative, _taken) = (value, negative, 0);
        Repaint();
    }

    /// <summary>Number of pips that are shown only as rings, because they were subtracted.</summary>
    public int Taken
    {
        set
        {
            _taken = Math.Clamp(value, 0, _value);
            Repaint();
        }
    }

    internal int Left => _value - _taken;

    protected override object Look => (typeof(DieWG), _value, _negative, _taken);

    protected override void Paint(SKCanvas canvas, float width, float height)
    {
        if (_value == 0)
            return;
        // The shadow is inside the node's box, so that the cached picture contains it.
        var side = MathF.Min(width, height / 1.08f) * 0.93f;
        var front = side * 0.165f;
        var high = side + front * 0.5f;
        canvas.Translate((width - side) / 2, (height - high) / 2 - side * 0.02f);
        var ink = _negative ? Rgba.White : Velmora.Look.Ink;
        Box.Paint(
            canvas,
            new BoxStyle
            {
                Fill = _negative ? Velmora.Look.Coral : Velmora.Look.Cream,
                Lip = front,
                LipColor = _negative ? Velmora.Look.CoralLip : Velmora.Look.CreamLip,
                Corner = side * 0.25f,
            },
            side,
            high
        );

        using var paint = new SKPaint { IsAntialias = true, Color = ink.ToSkColor(1) };
        using var ring = new SKPaint
        {
            IsAntialias = true,
            Color = (_negative ? Rgba.White : Velmora.Look.Coral).ToSkColor(1),
            IsStroke = true,
            StrokeWidth = side * 0.022f,
        };
        var (middle, dot) = ((high - front) / 2, side * 0.088f);
        for (int i = 0, pip = 0; i < 9; i++)
        {
            if (_dieDotsLayouts[_value - 1][i] == '0')
                continue;
            var place = new SKPoint(side / 2 + (i % 3 - 1) * side * 0.24f, middle + (i / 3 - 1) * side * 0.24f);
            canvas.DrawCircle(place, dot, pip++ < _taken ? ring : paint);
        }

        var (arm, line) = (side * 0.055f, side * 0.03f);
        var y = high - front / 2;
        canvas.DrawRoundRect(side / 2 - arm, y - line / 2, 2 * arm, line, line / 2, line / 2, paint);
        if (!_negative)
            canvas.DrawRoundRect(side / 2 - line / 2, y - arm, line, 2 * arm, line / 2, line / 2, paint);
    }
}
