using SkiaSharp;

namespace Velmora;

/// <summary>The ground of a game board: its gradient, the rays and a soft light, painted as one picture.</summary>
public sealed class BoardGround : PaintedGraphic
{
    private const float Light = 0.16f;
    private Gradient _gradient = GameBoard.Numbers;

    public BoardGround() => Hits = false;

    public Gradient Gradient
    {
        get => _gradient;
        set
        {
            _gradient = value;
            Repaint();
        }
    }

    protected override object Look => (typeof(BoardGround), _gradient);
    protected override bool PaintsApart => true;

    protected override void Paint(SKCanvas canvas, float width, float height)
    {
        Box.Paint(canvas, new BoxStyle { Gradient = _gradient }, width, height);
        Shapes.TentRays(canvas, width, height);
        Shapes.Glow(canvas, width / 2, height / 2, width * 0.6f, Rgba.White, Light);
    }
}
