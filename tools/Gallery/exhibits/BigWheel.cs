/*
 * Paints legs, spokes, rim and hub on the canvas, while the cabins are child nodes that Hang
 * moves. Both take their places from On, which adds the shared _angle, so painted and hanging
 * parts turn together. OnFrame advances the angle and then calls Hang. Positions have y pointing
 * up, as the nodes use it; Stroke and Dot flip it for the canvas.
 */
using System.Numerics;
using Engine;
using SkiaSharp;

namespace Velmora.Gallery;

/// <summary>A Ferris wheel with animals in its cabins. The cabins always hang upright.</summary>
internal sealed class BigWheel : Graphic
{
    public const int Cabins = 8;
    private const float Radius = 160,
        Side = 84;

    /// <summary>
    /// Shared by all wheels. Stroke and Ring set colour and width before each use, so neither may
    /// rely on what the last call left.
    /// </summary>
    private static readonly SKPaint Line = new()
    {
        IsAntialias = true,
        IsStroke = true,
        StrokeCap = SKStrokeCap.Round,
    };
    private static readonly Rgba Rim = "#4B3192",
        Warm = "#FFF3C8";
    private static readonly SKPaint Disc = new() { IsAntialias = true };
    /// <summary>
    /// Half as many tones as cabins, so cabins i and i + 4, which face each other, look the same.
    /// </summary>
    private static readonly (Rgba Face, Rgba Lip, string Awning)[] Tones =
    [
        (Look.Coral, Look.CoralLip, "coral"),
        (Look.Mint, Look.MintLip, "mint"),
        (Look.Gold, Look.GoldLip, "gold"),
        (Look.Violet, Look.VioletLip, "violet"),
    ];

    private readonly Node[] _cabins = new Node[Cabins];
    private readonly SpritePicture[] _riders = new SpritePicture[Cabins];
    /// <summary>
    /// Turn of the wheel in degrees, counter-clockwise for a positive Speed.
    /// </summary>
    private float _angle = 11;

    /// <summary>Degrees per second.</summary>
    public float Speed { get; set; } = 12;
    public bool Lit { get; set; } = true;

    public override float Overflow => 120;

    protected override void OnCreate()
    {
        for (var i = 0; i < Cabins; i++)
        {
            var cabin = _cabins[i] = new Node("Cabin" + i, Node);
            cabin.Box.Size = new(Side);
            var (face, lip, awning) = Tones[i % Tones.Length];
            cabin.Put("Back", 10, 14, 64, 44).AddBox(new BoxStyle { Fill = Look.Ink.WithAlpha(0.55f), Corner = 8 });
            // Added empty, so that Seat only has to change the key. The tub comes later and starts
            // at 48, while the rider reaches down to 64, so the animal seems to sit inside.
            _riders[i] = cabin.Sprite("", 14, 8, 56, 56);
            cabin
                .Put("Tub", 3, 48, 78, 38)
                .AddBox(
                    new BoxStyle
                    {
                        Fill = face,
                        Corner = 16,
                        Lip = 7,
                        LipColor = lip,
                        TopLight = 2,
                        Shadow = Styles.ButtonShadow with { Y = 5, Blur = 8 },
                    }
                );
            cabin.Sprite("shapes/awning-tile-" + awning, -3, -3, 90, 20);
        }
        // Places the cabins before the first frame; until then they would all lie in one spot.
        Hang();
    }

    /// <summary>The animal in a cabin. Empty when the cabin is empty.</summary>
    public string Rider(int cabin) => _riders[cabin].Key;

    public void Seat(int cabin, string critter)
    {
        _riders[cabin].Key = critter;
        // Only a new rider makes the cabin bounce; an empty key clears it quietly.
        if (critter.Length > 0)
            _cabins[cabin].PunchScale(0.25f, 0.5f, 2, 0.5f);
    }

    public void Cheer()
    {
        foreach (var rider in _riders)
            rider.Node.PunchPlace(new(0, 16), 0.9f, 6, 0.3f);
    }

    protected override void OnFrame()
    {
        // At the default speed a turn takes 360 / 12 = 30 seconds. Wrapping at 360 causes no jump
        // in the sway either, because its sine repeats every 120 degrees.
        _angle = (_angle + Speed * (float)App.Clock.Delta) % 360;
        Hang();
    }

    private void Hang()
    {
        for (var i = 0; i < Cabins; i++)
        {
            _cabins[i].Position = On(i * 360f / Cabins, Radius) - new Vector2(0, 26);
            // The sway grows with the speed, up to 5 degrees: speed 12 gives 1.44, the limit is
            // reached near 42, and a wheel at rest lets its cabins hang straight.
            _cabins[i].Angle = MathF.Sin((_angle + i * 45) * MathF.PI / 60) * MathF.Min(5, MathF.Abs(Speed) * 0.12f);
        }
    }

    private Vector2 On(float angle, float radius)
    {
        // With _angle = 11, cabin 2 adds 90 and stands at 101 degrees. At radius 160 that is about
        // (-31, 157), just left of the top.
        var (sin, cos) = MathF.SinCos((_angle + angle) * MathF.PI / 180);
        return new Vector2(cos, sin) * radius;
    }

    public override void Draw(SKCanvas canvas, float width, float height, float alpha)
    {
        canvas.Save();
        canvas.Translate(width / 2, height / 2);
        // The order is from back to front, with the hub last to cover the inner ends of legs and
        // spokes. The legs do not use On, so they stand still.
        Stroke(canvas, new(0, 0), new(-104, -290), 18, Look.Cream, alpha);
        Stroke(canvas, new(0, 0), new(104, -290), 18, Look.Cream, alpha);
        // The 45 here and in Hang, and the 11.25 of the bulbs, fit eight cabins. They must change
        // together with Cabins, or spokes and cabins drift apart.
        for (var i = 0; i < Cabins; i++)
            Stroke(canvas, Vector2.Zero, On(i * 45, Radius), 6, Look.Mist, alpha);
        Ring(canvas, Radius - 34, 5, Look.Mist, alpha);
        Ring(canvas, Radius, 16, Rim, alpha);
        for (var i = 0; i < Cabins * 4; i++)
        {
            var at = On(i * 11.25f, Radius);
            Dot(canvas, at, 6, Lit ? Warm : Look.Line, alpha);
        }
        // The darker disc sits 5 lower and shows as a lip beneath the golden one painted over it.
        Dot(canvas, new(0, -5), 30, Look.GoldLip, alpha);
        Dot(canvas, default, 30, Look.Gold, alpha);
        Dot(canvas, default, 12, Look.Cream, alpha);
        canvas.Restore();
    }

    private static void Stroke(SKCanvas canvas, Vector2 from, Vector2 to, float width, Rgba color, float alpha)
    {
        Line.Color = color.ToSkColor(alpha);
        Line.StrokeWidth = width;
        // The canvas counts y downwards, so both ends are flipped; without this the legs would
        // point up.
        canvas.DrawLine(from.X, -from.Y, to.X, -to.Y, Line);
    }

    private static void Ring(SKCanvas canvas, float radius, float width, Rgba color, float alpha)
    {
        Line.Color = color.ToSkColor(alpha);
        Line.StrokeWidth = width;
        // The line is centred on the radius: the rim, 16 wide at 160, covers 152 to 168.
        canvas.DrawCircle(0, 0, radius, Line);
    }

    private static void Dot(SKCanvas canvas, Vector2 at, float radius, Rgba color, float alpha)
    {
        Disc.Color = color.ToSkColor(alpha);
        canvas.DrawCircle(at.X, -at.Y, radius, Disc);
    }
}
