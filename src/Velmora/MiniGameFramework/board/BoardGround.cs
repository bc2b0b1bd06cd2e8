using SkiaSharp;

namespace Velmora;

/// <summary>The background of a game board: a gradient, rays and a soft light, drawn as one picture.</summary>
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

    /// <summary>False hides the rays. Use it if another drawing fills the background.</summary>
    public bool HasRays
    {
        get;
        set
        {
            field = value;
            Repaint();
        }
    } = true;

    /// <summary>Shows the fairground in the distance. It is part of the background, so a picture chosen by the player covers it.</summary>
    /// <param name="foot">Lower edge of the view.</param>
    /// <param name="over">Distance by which the background and the view extend beyond the edges of the screen.</param>
    internal void ShowFair(float foot, FarView fair, float over = 0)
    {
        var view = Node.Put("View", over, over, Velmora.Look.Width, foot);
        view.Scale = new(1 + 2 * over / Velmora.Look.Width);
        view.Add<Decoration>();
        view.AddFair("board", fair);
    }

    protected override object Look => (typeof(BoardGround), _gradient, HasRays);
    protected override bool PaintsApart => true;

    protected override void Paint(SKCanvas canvas, float width, float height)
    {
        Box.Paint(canvas, new BoxStyle { Gradient = _gradient }, width, height);
        if (HasRays)
            Shapes.TentRays(canvas, width, height);
        Shapes.Glow(canvas, width / 2, height / 2, width * 0.6f, Rgba.White, Light);
    }
}
