using Engine;
using SkiaSharp;

namespace Velmora;

public enum AwningSize
{
    Tile,
    Card,
    Popup,
    Wide,
    Page,
}

/// <summary>A striped awning over a card. It is a little wider than the card.</summary>
public sealed class Awning : PaintedGraphic
{
    private AwningSize _size;
    private Rgba _tone;

    /// <summary>Adds an awning to the upper edge of a card.</summary>
    public static Awning Over(Node card, AwningSize size, Rgba tone)
    {
        var (out_, above) = size switch
        {
            AwningSize.Tile => (7, 8),
            AwningSize.Popup => (11, 16),
            AwningSize.Page => (0, 0),
            _ => (4, 6),
        };
        var node = new Node("Awning", card);
        node.Box.AnchorMin = new(0, 1);
        node.Box.AnchorMax = new(1, 1);
        var width = card.Box.Size.X + 2 * out_;
        var (band, depth, _) = Measures(size);
        node.Box.InsetMin = new(-out_, above - width * (band + depth));
        node.Box.InsetMax = new(out_, above);
        var awning = node.Add<Awning>();
        awning._size = size;
        awning._tone = tone;
        awning.Hits = false;
        return awning;
    }

    private static (float Band, float Depth, int Stripes) Measures(AwningSize size) =>
        size switch
        {
            AwningSize.Tile => (0.105f, 0.08f, 6),
            AwningSize.Card => (0.075f, 0.052f, 10),
            AwningSize.Popup => (0.095f, 0.045f, 12),
            AwningSize.Wide => (0.034f, 0.03f, 14),
            _ => (0.085f, 0.033f, 12),
        };

    protected override object Look => (_size, _tone);
    protected override bool PaintsApart => true;
    public override float Overflow => 24;

    public Rgba Tone
    {
        get => _tone;
        set
        {
            _tone = value;
            Repaint();
        }
    }

    protected override void Paint(SKCanvas canvas, float width, float height)
    {
        var (band, depth, stripes) = Measures(_size);
        var second = _tone == Velmora.Look.Violet ? Velmora.Look.VioletText : Velmora.Look.Cream;
        using var blur = SKImageFilter.CreateDropShadow(0, 8, 7, 7, new SKColor(8, 10, 40, 100));
        using var layer = new SKPaint { ImageFilter = blur };
        canvas.SaveLayer(layer);
        var corner = _size switch
        {
            AwningSize.Page => 0,
            AwningSize.Wide => 0.028f * width,
            _ => 0.05f * width,
        };
        Shapes.Awning(canvas, width, band * width, depth * width, stripes, _tone, second, corner);
        canvas.Restore();
    }
}

/// <summary>The upper edge of the main tabs: a dark awning with light bulbs that slowly change their brightness.</summary>
public sealed class Roof : PaintedGraphic
{
    private const int Stripes = 12;
    private const float Band = 88,
        Depth = 24;

    // Number of brightness levels. Finer ones would not be visible, but would redraw the bar in every frame.
    private const float Steps = 64;

    private float _breath = 1;

    protected override object Look => typeof(Roof);
    protected override bool PaintsApart => true;
    protected override bool TellsChanges => true;
    public override float Overflow => 24;

    protected override void OnFrame()
    {
        Idle.Lives();
        if (Node.IsCovered())
            return;
        var breath = 0.82f + 0.18f * MathF.Sin((float)(App.Clock.RawTime % 2) * MathF.PI);
        Change(ref _breath, MathF.Round(breath * Steps) / Steps);
    }

    protected override void Paint(SKCanvas canvas, float width, float height)
    {
        using var blur = SKImageFilter.CreateDropShadow(0, 8, 8, 8, new SKColor(8, 10, 40, 110));
        using var layer = new SKPaint { ImageFilter = blur };
        canvas.SaveLayer(layer);
        Shapes.Awning(canvas, width, Band, Depth, Stripes, "#343D97", "#2A3180", 0, light: 0);
        canvas.Restore();
    }

    protected override void DrawOver(SKCanvas canvas, float width, float height, float alpha)
    {
        for (var i = 1; i < Stripes; i++)
            Bulbs.Draw(canvas, width / Stripes * i, Band + 13, 7, Shapes.Bulb.Warm, alpha: alpha * _breath);
    }
}

/// <summary>Rays of light in the background of a game.</summary>
public sealed class TentRays : PaintedGraphic
{
    public TentRays() => Hits = false;

    public float Strength { get; set; } = 0.075f;
    protected override object Look => (typeof(TentRays), Strength);
    protected override bool PaintsApart => true;

    protected override void Paint(SKCanvas canvas, float width, float height) => Shapes.TentRays(canvas, width, height, Strength);
}

/// <summary>A paper ticket, for something that costs or gives something.</summary>
public sealed class Ticket : PaintedGraphic
{
    /// <summary>Distance of the dotted line from the left; 0 for none.</summary>
    public float TearAt { get; set; }
    protected override object Look => (typeof(Ticket), TearAt);
    protected override bool PaintsApart => true;
    public override float Overflow => 40;

    protected override void Paint(SKCanvas canvas, float width, float height)
    {
        using var sheet = Shapes.Ticket(width, height, width > 200 ? 26 : 14);
        using var blur = SKImageFilter.CreateDropShadow(0, 8, 7, 7, new SKColor(8, 10, 40, 100));
        using var paper = new SKPaint
        {
            Color = Velmora.Look.Cream.ToSkColor(),
            IsAntialias = true,
            ImageFilter = blur,
        };
        canvas.DrawPath(sheet, paper);
        if (TearAt <= 0)
            return;
        using var dot = new SKPaint { Color = Velmora.Look.CreamLip.ToSkColor(), IsAntialias = true };
        for (var y = 16f; y < height - 10; y += 12)
            canvas.DrawCircle(TearAt, y, 2.6f, dot);
    }
}

/// <summary>A board with light bulbs in its frame, for something won.</summary>
public sealed class ScoreSign : PaintedGraphic
{
    /// <summary>Adds such a board with a light that runs around it, for signs that stay visible.</summary>
    public static void On(Node node)
    {
        node.Add<ScoreSign>().Hits = false;
        var size = node.Box.Size;
        RunningLight.On(node, Shapes.SignBulbs(size.X, size.Y), Shapes.SignLights, 8);
    }

    protected override object Look => typeof(ScoreSign);
    protected override bool PaintsApart => true;

    protected override void Paint(SKCanvas canvas, float width, float height) => Shapes.ScoreSign(canvas, width, height);
}

/// <summary>A light that runs around a sign: its bulbs go out one after another.</summary>
public sealed class RunningLight : Graphic
{
    private const float Pause = 0.4f;
    private static readonly SKPaint Dark = new() { IsAntialias = true };

    /// <summary>Covers a bulb that is out, in a warm dark colour.</summary>
    private static readonly Rgba Unlit = ((Rgba)"#7A3A10").WithAlpha(0.65f);

    private SKPoint[] _bulbs = [];
    private float _radius;
    private int _apart,
        _turn;

    protected override bool TellsChanges => true;

    /// <param name="apart">Distance between the bulbs that are out at the same time. The number of bulbs is a multiple of it.</param>
    public static void On(Node sign, SKPoint[] bulbs, int apart, float radius)
    {
        var light = sign.Fill("Light").Add<RunningLight>();
        (light._bulbs, light._apart, light._radius) = (bulbs, apart, radius);
        (light.Color, light.Hits) = (Unlit, false);
    }

    protected override void OnFrame()
    {
        Idle.Lives();
        var turn = (int)(App.Clock.RawTime / Pause) % _apart;
        if (turn != _turn && !Node.IsCovered())
            Change(ref _turn, turn);
    }

    public override void Draw(SKCanvas canvas, float width, float height, float alpha)
    {
        Dark.Color = Color.ToSkColor(alpha);
        for (var i = _turn; i < _bulbs.Length; i += _apart)
            canvas.DrawCircle(_bulbs[i], _radius, Dark);
    }
}

/// <summary>A soft round light behind something.</summary>
public sealed class Lamp : PaintedGraphic
{
    public Lamp() => Hits = false;

    public Rgba Tone { get; set; } = Rgba.White;
    public float Strength { get; set; } = 0.25f;
    protected override object Look => (typeof(Lamp), Tone, Strength);
    protected override bool PaintsApart => true;

    protected override void Paint(SKCanvas canvas, float width, float height)
    {
        canvas.Save();
        canvas.Scale(1, height / width);
        Shapes.Glow(canvas, width / 2, width / 2, width / 2, Tone, Strength);
        canvas.Restore();
    }
}
