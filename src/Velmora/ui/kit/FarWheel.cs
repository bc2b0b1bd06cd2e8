using System.Numerics;
using Engine;
using SkiaSharp;

namespace Velmora;

/// <summary>The bulbs of the far wheel: a light runs around them. None shines through words.</summary>
public sealed class FarWheel : Graphic
{
    public const float Side = 460;
    private const int Apart = 4;
    private const float Radius = 9,
        Pause = 0.4f;

    private static readonly SKPaint Unlit = new() { IsAntialias = true };

    // As the picture has its spokes.
    private static readonly Vector2[] Bulbs =
    [
        .. Enumerable
            .Range(0, 16)
            .Select(i => Vector2.Transform(new(200, 0), Matrix3x2.CreateRotation(i * MathF.Tau / 16)) + new Vector2(Side / 2)),
    ];

    private int _turn,
        _words;

    public FarWheel() => Hits = false;

    protected override bool TellsChanges => true;

    protected override void OnFrame()
    {
        Change(ref _words, SkyWords.Changes);
        var turn = (int)(App.Clock.RawTime / Pause) % Apart;
        if (turn != _turn && !Idle.IsLively && !Node.IsCovered())
            Change(ref _turn, turn);
    }

    public override void Draw(SKCanvas canvas, float width, float height, float alpha)
    {
        Unlit.Color = ((Rgba)"#FFC46B").ToSkColor(alpha * 0.3f);
        var corner = Node.Box.Area;
        for (var i = 0; i < Bulbs.Length; i++)
        {
            var (x, y) = (Bulbs[i].X, Bulbs[i].Y);
            if (SkyWords.Cover(Node.ToWorld(new(corner.X + x, corner.Top - y)), Radius * 2))
                continue;
            canvas.DrawCircle(x, y, Radius, Unlit);
            if (i % Apart == _turn)
                Velmora.Bulbs.Draw(canvas, x, y, Radius, Shapes.Bulb.Warm, alpha: alpha * 0.7f);
        }
    }
}

/// <summary>Words that stand right on a page's ground.</summary>
public sealed class SkyWords : Component
{
    private static readonly List<SkyWords> Shown = [];

    /// <summary>Grows when words come or go.</summary>
    public static int Changes { get; private set; }

    /// <summary>Whether words lie over a place in the world, or nearer to it than this.</summary>
    public static bool Cover(Vector2 place, float near)
    {
        foreach (var words in Shown)
        {
            if (words.Lie(words.Node.ToLocal(place), near))
                return true;
        }
        return false;
    }

    private bool Lie(Vector2 at, float near)
    {
        var (label, area) = (Node.Get<Label>()!, Node.Box.Area);
        if (label.Text.Length == 0)
            return false;
        var width = label.Measure(area.Width).X;
        var left = label.Across == Align.Middle ? area.Center.X - width / 2 : area.X;
        return at.X > left - near && at.X < left + width + near && at.Y > area.Y - near && at.Y < area.Top + near;
    }

    protected override void OnShow()
    {
        Shown.Add(this);
        Changes++;
    }

    protected override void OnHide()
    {
        Shown.Remove(this);
        Changes++;
    }
}
