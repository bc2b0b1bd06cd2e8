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

    /// <summary>Off where a drawing of its own fills the ground.</summary>
    public bool HasRays
    {
        get;
        set
        {
            field = value;
            Repaint();
        }
    } = true;

    /// <summary>The far fair, on the ground itself: the picture that a player chooses covers it.</summary>
    /// <param name="foot">Where the view ends.</param>
    /// <param name="over">How far the ground reaches over the edges of the screen, and the view with it.</param>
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
