using System.Numerics;
using Engine;
using SkiaSharp;

namespace Velmora;

/// <summary>The bulbs of the far wheel: a light runs around them. None shines through words or from behind an edge.</summary>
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

    // One bit a bulb.
    private int _lit,
        _hidden;
    private int _tick = -1,
        _turn,
        _words;

    public FarWheel() => Hits = false;

    protected override bool TellsChanges => true;

    protected override void OnFrame()
    {
        var tick = (int)(App.Clock.RawTime / Pause);
        if ((tick == _tick && _words == SkyWords.Changes) || Node.IsCovered())
            return;
        (_tick, _words) = (tick, SkyWords.Changes);
        // Beside something livelier the light stays where it is.
        if (!Idle.IsLively)
            _turn = tick % Apart;
        var (lit, hidden) = (0, 0);
        for (var i = 0; i < Bulbs.Length; i++)
        {
            if (SkyWords.Cover(InWorld(Bulbs[i]), Radius * 2))
                hidden |= 1 << i;
            else if (i % Apart == _turn && IsFree(Bulbs[i]))
                lit |= 1 << i;
        }
        Change(ref _lit, lit);
        Change(ref _hidden, hidden);
    }

    private bool IsFree(Vector2 bulb)
    {
        const float near = Radius * 1.5f;
        return IsOpen(new(bulb.X, bulb.Y - near))
            && IsOpen(new(bulb.X, bulb.Y + near))
            && IsOpen(new(bulb.X - near, bulb.Y))
            && IsOpen(new(bulb.X + near, bulb.Y));
    }

    /// <summary>Nothing but the ground can be seen there.</summary>
    private bool IsOpen(Vector2 place) => HitTest.Topmost(InWorld(place))?.Get<Box>() is not { } surface || surface == Node.Above<Box>();

    private Vector2 InWorld(Vector2 place)
    {
        var area = Node.Box.Area;
        return Node.ToWorld(new(area.X + place.X, area.Top - place.Y));
    }

    public override void Draw(SKCanvas canvas, float width, float height, float alpha)
    {
        Unlit.Color = ((Rgba)"#FFC46B").ToSkColor(alpha * 0.24f);
        for (var i = 0; i < Bulbs.Length; i++)
        {
            var (x, y) = (Bulbs[i].X, Bulbs[i].Y);
            if ((_hidden >> i & 1) != 0)
                continue;
            canvas.DrawCircle(x, y, Radius, Unlit);
            if ((_lit >> i & 1) != 0)
                Velmora.Bulbs.Draw(canvas, x, y, Radius, Shapes.Bulb.Warm, alpha: alpha * 0.7f);
        }
    }
}

/// <summary>Words that stand right on a page's ground, or a sign that belongs to them.</summary>
public sealed class SkyWords : Component
{
    private static readonly List<SkyWords> Shown = [];

    private (string Text, float Room) _measured = ("", 0);
    private float _width;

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
        var area = Node.Box.Area;
        if (Node.Get<Label>() is not { } label)
            return at.X > area.X - near && at.X < area.Right + near && at.Y > area.Y - near && at.Y < area.Top + near;
        if (label.Text.Length == 0)
            return false;
        if (_measured != (label.Text, area.Width))
        {
            _measured = (label.Text, area.Width);
            _width = label.Measure(area.Width).X;
        }
        var left = label.Across switch
        {
            Align.Middle => area.Center.X - _width / 2,
            Align.End => area.Right - _width,
            _ => area.X,
        };
        return at.X > left - near && at.X < left + _width + near && at.Y > area.Y - near && at.Y < area.Top + near;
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
