using System.Numerics;
using Engine;
using SkiaSharp;

namespace Velmora;

/// <summary>What can be seen of the fair from afar; each has a picture for the night and one for bright boards.</summary>
public enum FarView
{
    Wheel,
    Carousel,
    Balloons,
    Slide,
}

/// <summary>The far fair on a page's ground. It fills what is free: behind a full list only scraps of it would show.</summary>
public sealed class FarFair : Component
{
    private const float Pause = 0.25f,
        Fade = 0.35f;

    // Rows stand at even distances: these places do not all meet the gaps between them.
    private static readonly float[] Across = [70, 310, 655],
        Down = [90, 175, 245, 330, 415, 480];

    private OpacityGroup _group = null!;
    private int _tick = -1;
    private bool _isFree;

    protected override void OnCreate()
    {
        _group = Node.Add<OpacityGroup>();
        _group.Alpha = 0;
    }

    protected override void OnFrame()
    {
        var tick = (int)(App.Clock.RawTime / Pause);
        if (tick != _tick && !Node.IsCovered())
        {
            _tick = tick;
            _isFree = Open() * 4 > Across.Length * Down.Length * 3;
        }
        var wanted = _isFree ? 1 : 0;
        if (_group.Alpha != wanted)
            _group.Alpha = Math.Clamp(_group.Alpha + (_isFree ? 1 : -1) * (float)App.Clock.RawDelta / Fade, 0, 1);
    }

    private int Open()
    {
        var open = 0;
        foreach (var x in Across)
        {
            foreach (var y in Down)
                open += FarLights.IsOpen(Node, new(x, y)) ? 1 : 0;
        }
        return open;
    }
}

/// <summary>The bulbs of the far fair: a light runs along them. None shines through words or from behind an edge.</summary>
public sealed class FarLights : Graphic
{
    public const float Side = 460;
    private const int Apart = 4;
    private const float Radius = 9,
        Pause = 0.4f;

    private static readonly SKPaint Unlit = new() { IsAntialias = true };

    // As the pictures have them, counted from the upper left corner of this part: the ends of the spokes, the rim of the roof, the
    // burners, the edge of the slide.
    private static readonly Dictionary<FarView, Vector2[]> Places = new()
    {
        [FarView.Wheel] =
        [
            .. Enumerable
                .Range(0, 16)
                .Select(i => Vector2.Transform(new(200, 0), Matrix3x2.CreateRotation(i * MathF.Tau / 16)) + new Vector2(270, 230)),
        ],
        [FarView.Carousel] = [.. Enumerable.Range(0, 11).Select(i => new Vector2(25 + i * 41, 226))],
        [FarView.Balloons] = [new(320, 394), new(110, 274)],
        [FarView.Slide] =
        [
            .. Enumerable
                .Range(0, 3)
                .SelectMany(i =>
                    new Vector2[] { new(200, 217), new(244, 243), new(295, 260), new(341, 267) }.Select(at =>
                        at + new Vector2(-7.5f * i, 84 * i)
                    )
                ),
        ],
    };

    private Vector2[] _bulbs = Places[FarView.Wheel];

    // One bit a bulb.
    private int _lit,
        _hidden;
    private int _tick = -1,
        _turn,
        _words;

    public FarLights() => Hits = false;

    public FarView View
    {
        set => Change(ref _bulbs, Places[value]);
    }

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
        for (var i = 0; i < _bulbs.Length; i++)
        {
            if (SkyWords.Cover(InWorld(Node, _bulbs[i]), Radius * 2))
                hidden |= 1 << i;
            else if (i % Apart == _turn && IsFree(_bulbs[i]))
                lit |= 1 << i;
        }
        Change(ref _lit, lit);
        Change(ref _hidden, hidden);
    }

    private bool IsFree(Vector2 bulb)
    {
        const float near = Radius * 1.5f;
        return IsOpen(Node, new(bulb.X, bulb.Y - near))
            && IsOpen(Node, new(bulb.X, bulb.Y + near))
            && IsOpen(Node, new(bulb.X - near, bulb.Y))
            && IsOpen(Node, new(bulb.X + near, bulb.Y));
    }

    /// <summary>Nothing but the ground can be seen there.</summary>
    internal static bool IsOpen(Node node, Vector2 place) =>
        HitTest.Topmost(InWorld(node, place))?.Get<Box>() is not { } surface || surface == node.Above<Box>();

    private static Vector2 InWorld(Node node, Vector2 place)
    {
        var area = node.Box.Area;
        return node.ToWorld(new(area.X + place.X, area.Top - place.Y));
    }

    public override void Draw(SKCanvas canvas, float width, float height, float alpha)
    {
        Unlit.Color = ((Rgba)"#FFC46B").ToSkColor(alpha * 0.24f);
        for (var i = 0; i < _bulbs.Length; i++)
        {
            var (x, y) = (_bulbs[i].X, _bulbs[i].Y);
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
