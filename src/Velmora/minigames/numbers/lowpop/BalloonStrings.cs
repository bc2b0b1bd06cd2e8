using System.Numerics;
using SkiaSharp;

namespace Velmora;

/// <summary>The strings of all balloons, which meet in a knot.</summary>
public sealed class BalloonStrings : PaintedGraphic
{
    private const float Bend = 230;

    private Vector2[] _ends = [];

    public BalloonStrings() => Hits = false;

    /// <param name="knot">Distance of the knot from the upper edge.</param>
    public static BalloonStrings New(Node parent, float knot)
    {
        var node = parent.Put("Strings", 0, 0, Velmora.Look.Width, knot);
        // The pivot is at the knot, because loose strings fall towards it.
        (node.Box.Pivot, node.Box.Place) = (new(0.5f, 0), new(Velmora.Look.Width / 2, -knot));
        return node.Add<BalloonStrings>();
    }

    /// <summary>Lets the string of a popped balloon fall.</summary>
    public void Drop(Vector2 end)
    {
        var loose = New(Node.Parent!, Node.Box.Size.Y);
        loose.Node.Index = Node.Index;
        loose.Ends = [end];
        loose.Node.ScaleTo(new Vector2(1, 0), 0.5f).Ease(Ease.InQuad).OnEnd(loose.Node.Destroy);
    }

    /// <summary>Points where the strings are tied to the balloons, from the upper left corner.</summary>
    public IEnumerable<Vector2> Ends
    {
        set
        {
            _ends = [.. value];
            Repaint();
        }
    }

    protected override object Look => (typeof(BalloonStrings), string.Join(' ', _ends));
    protected override bool PaintsApart => true;

    protected override void Paint(SKCanvas canvas, float width, float height)
    {
        using var pen = new SKPaint
        {
            IsAntialias = true,
            IsStroke = true,
            StrokeWidth = 5,
            StrokeCap = SKStrokeCap.Round,
            Color = Velmora.Look.Cream.ToSkColor(0.8f),
        };
        foreach (var end in _ends)
        {
            using var builder = new SKPathBuilder();
            builder.MoveTo(end.X, end.Y);
            var bend = MathF.Min(Bend, 0.6f * (height - end.Y));
            builder.CubicTo(end.X, end.Y + bend, width / 2, height - bend, width / 2, height);
            using var line = builder.Detach();
            canvas.DrawPath(line, pen);
        }
    }
}
