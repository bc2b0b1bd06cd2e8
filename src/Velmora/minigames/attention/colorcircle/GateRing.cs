using System.Numerics;

namespace Velmora;

/// <summary>A turning ring of four coloured arcs, the gates.</summary>
public sealed class GateRing : Component
{
    private const float Quarter = 360f / ColorCircleQuestions.Gates,
        Wide = 61,
        Thick = 88,
        Lip = 20;
    private const float LightWide = 42,
        LightThick = 9,
        LightAt = 24;
    private const int Corners = 24;

    /// <summary>Half a turn leads from the top to the bottom. The full turns keep the difference positive for any `Turn`.</summary>
    private const float HalfTurnAndManyMore = 1000 * 360 + 180;

    private readonly LineStrip[] arcsGR = new LineStrip[ColorCircleQuestions.Gates],
        _lips = new LineStrip[ColorCircleQuestions.Gates];
    private readonly (LineStrip Edge, LineStrip Line)[] _frames = new (LineStrip, LineStrip)[ColorCircleQuestions.Gates];
    private Node _upper = null!,
        _lower = null!,
        _framed = null!;

    /// <param name="radius">Distance from the ring's centre to the middle of the arcs' thickness.</param>
    public static GateRing New(Node parent, float x, float y, float radius)
    {
        var node = parent.Put("Ring", x, y, 0, 0);
        var ring = node.Add<GateRing>();
        ring._framed = node.Put("Frames", 0, Lip / 2, 0, 0);
        ring._lower = node.Put("Lips", 0, Lip, 0, 0);
        ring._upper = node.Put("Gates", 0, 0, 0, 0);
        for (var i = 0; i < ring.arcsGR.Length; i++)
        {
            var middle = Quarter * (i + 1.5f);
            ring._frames[i] = (Frame(44), Frame(24));
            ring._lips[i] = Arc(ring._lower, middle, Wide, radius, Thick);
            ring.arcsGR[i] = Arc(ring._upper, middle, Wide, radius, Thick);
            Arc(ring._upper, middle, LightWide, radius + LightAt, LightThick).Color = Rgba.White.WithAlpha(0.45f);

            LineStrip Frame(float wider) => Arc(ring._framed, middle, Wide, radius, Thick + Lip + wider);
        }
        ring.Mark(null, null);
        return ring;
    }

    /// <summary>Draws a mint frame around the right gate and a coral one around the wrong gate. Null draws none.</summary>
    public void Mark(int? solution, int? mistake)
    {
        for (var i = 0; i < _frames.Length; i++)
        {
            var (edge, line) = _frames[i];
            edge.Node.On = line.Node.On = i == solution || i == mistake;
            (edge.Color, line.Color) = i == solution ? (Look.MintText.WithAlpha(0.45f), Look.MintText) : (Look.Cream, Look.Coral);
        }
    }

    private static LineStrip Arc(Node parent, float middle, float wide, float radius, float thick)
    {
        var arc = parent.Put("Gate", 0, 0, 0, 0).Add<LineStrip>();
        arc.Width = thick;
        var points = new Vector2[Corners + 1];
        for (var i = 0; i <= Corners; i++)
        {
            var (sin, cos) = MathF.SinCos((middle + ((float)i / Corners - 0.5f) * wide) * MathF.PI / 180);
            points[i] = new Vector2(cos, sin) * radius;
        }
        arc.Set(points);
        return arc;
    }

    public void Paint(IReadOnlyList<Rgba> colors)
    {
        for (var i = 0; i < arcsGR.Length; i++)
            (arcsGR[i].Color, _lips[i].Color) = (colors[i], Shapes.Shade(colors[i], 0.45f));
    }

    /// <summary>Angle in degrees, counterclockwise. It may exceed a full turn.</summary>
    public float Turn
    {
        get;
        set => _upper.Angle = _lower.Angle = _framed.Angle = field = value;
    }

    /// <summary>Number of the gate at the bottom, where the ball arrives.</summary>
    public int GateBelow => (int)((HalfTurnAndManyMore - Turn) % 360 / Quarter);
}
