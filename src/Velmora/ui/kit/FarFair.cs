using System.Numerics;
using Engine;
using SkiaSharp;

namespace Velmora;

/// <summary>The motif of a page's background. Each has a picture for dark pages and one for bright boards.</summary>
public enum FarView
{
    Wheel,
    Carousel,
    Balloons,
    Slide,
}

/// <summary>
/// The picture of a distant fair in a page's background. It fades out when a list covers most of it, and moves down so that its roofs
/// end below the page's texts.
/// </summary>
public sealed class FarFair : Component
{
    public const float Height = 700;
    private const float Pause = 0.25f,
        Fade = 0.35f,
        Gap = 16;

    // Points that are tested for free space. Their distances are uneven: with even ones, all could fall into the gaps between a list's
    // rows.
    private static readonly float[] Across = [70, 310, 655],
        Down = [90, 175, 245, 330, 415, 480];

    private OpacityGroup _group = null!;
    private int _tick = -1;
    private bool _isFree;
    private float _roofs,
        _sunk,
        _toSink;

    public FarView View
    {
        // Distance of the highest roof from the top of the picture.
        set => _roofs = value == FarView.Balloons ? 200 : 84;
    }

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
            var ground = Node.Parent!;
            _toSink = MathF.Max(0, Height - _roofs + Gap - SkyWords.Foot(ground));
            _isFree = IsFree();
        }
        if (_group.Alpha == 0 && _sunk != _toSink)
        {
            _sunk = _toSink;
            (Node.Box.InsetMin, Node.Box.InsetMax) = (new(0, -_sunk), new(0, Height - _sunk));
        }
        var wanted = _isFree && _sunk == _toSink ? 1 : 0;
        if (_group.Alpha != wanted)
            _group.Alpha = Math.Clamp(_group.Alpha + (wanted == 1 ? 1 : -1) * (float)App.Clock.RawDelta / Fade, 0, 1);
    }

    private bool IsFree()
    {
        var (open, all) = (0, 0);
        foreach (var y in Down)
        {
            // There is only sky above the roofs.
            if (_toSink > 0 && y < _toSink + _roofs)
                continue;
            foreach (var x in Across)
            {
                all++;
                open += FarLights.IsOpen(Node, new(x, y - _sunk)) ? 1 : 0;
            }
        }
        // With fewer free points, only the tips of the roofs would be visible.
        return all > Across.Length && open * 4 > all * 3;
    }
}

/// <summary>A light that runs along the bulbs of the fair in the background. Covered bulbs stay dark.</summary>
public sealed class FarLights : Graphic
{
    public const float Side = 460;
    private const int Apart = 4;
    private const float Radius = 9,
        Pause = 0.4f;

    private static readonly SKPaint Unlit = new() { IsAntialias = true };

    // Positions of the bulbs in each picture, from the upper left corner of this node: the ends of the spokes, the rim of the roof, the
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

    // A bit mask of the bulbs that are lit.
    private int _lit;
    private int _tick = -1,
        _turn;

    public FarLights() => Hits = false;

    public FarView View
    {
        set => Change(ref _bulbs, Places[value]);
    }

    protected override bool TellsChanges => true;

    protected override void OnFrame()
    {
        var tick = (int)(App.Clock.RawTime / Pause);
        if (tick == _tick || Node.IsCovered())
            return;
        _tick = tick;
        // While something in front moves, the light doesn't.
        if (!Idle.IsLively)
            _turn = tick % Apart;
        var lit = 0;
        for (var i = 0; i < _bulbs.Length; i++)
        {
            if (i % Apart == _turn && IsFree(_bulbs[i]))
                lit |= 1 << i;
        }
        Change(ref _lit, lit);
    }

    private bool IsFree(Vector2 bulb)
    {
        const float near = Radius * 1.5f;
        return IsOpen(Node, new(bulb.X, bulb.Y - near))
            && IsOpen(Node, new(bulb.X, bulb.Y + near))
            && IsOpen(Node, new(bulb.X - near, bulb.Y))
            && IsOpen(Node, new(bulb.X + near, bulb.Y));
    }

    /// <summary>Whether only the page's background is at that point.</summary>
    internal static bool IsOpen(Node node, Vector2 place)
    {
        var top = HitTest.Topmost(InWorld(node, place));
        return top?.FindParent<Ticket>() == null && (top?.Get<Box>() is not { } surface || surface == node.FindParent<Box>());
    }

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
            canvas.DrawCircle(x, y, Radius, Unlit);
            if ((_lit >> i & 1) != 0)
                Velmora.Bulbs.Draw(canvas, x, y, Radius, Shapes.Bulb.Warm, alpha: alpha * 0.7f);
        }
    }
}

/// <summary>Marks texts and buttons that lie directly on a page's background.</summary>
public sealed class SkyWords : Component
{
    private static readonly List<SkyWords> Shown = [];

    /// <summary>Distance from the lower edge of the page's background to its lowest marked text.</summary>
    public static float Foot(Node ground)
    {
        var foot = float.MaxValue;
        foreach (var words in Shown)
        {
            if (!words.IsOn(ground.Parent!) || words.Node.Get<Label>() is { Text.Length: 0 })
                continue;
            var area = words.Node.Box.Area;
            foot = MathF.Min(foot, ground.ToLocal(words.Node.ToWorld(new(area.Center.X, area.Y))).Y - ground.Box.Area.Y);
        }
        return foot;
    }

    private bool IsOn(Node page)
    {
        for (var node = Node; node != null; node = node.Parent)
        {
            if (node == page)
                return true;
        }
        return false;
    }

    protected override void OnShow() => Shown.Add(this);

    protected override void OnHide() => Shown.Remove(this);
}
