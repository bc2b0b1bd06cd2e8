/*
 * Paints awnings, light rays, tickets, bulbs and score signs straight onto a Skia canvas, with
 * proportions worked out from the given measures. Nothing is kept between calls: paints and paths
 * are made anew, and Ticket hands its path to the caller. Fill and Path are the common helpers,
 * and Glow supplies the light around bulbs. ScoreSign and SignBulbs share the frame constants, so
 * other code can lay something over the painted bulbs by asking for the same width and height.
 */
using Engine;
using SkiaSharp;

namespace Velmora;

/// <summary>Functions that paint the game's typical shapes and signs. Each paints from (0, 0) to (width, height).</summary>
public static class Shapes
{
    /// <summary>
    /// The caller owns the new paint and has to dispose it.
    /// </summary>
    private static SKPaint Fill(SKColor color) => new() { Color = color, IsAntialias = true };

    private static SKPaint Fill(Rgba color, float alpha = 1) => Fill(color.ToSkColor(alpha));

    /// <summary>
    /// Takes a FormattableString so that the numbers are still unformatted here. In a culture with
    /// decimal commas, 0.5 would become "0,5", which SVG reads as two numbers.
    /// </summary>
    private static SKPath Path(FormattableString data) => SKPath.ParseSvgPathData(FormattableString.Invariant(data));

    /// <summary>Mixes the colour with the dark violet of all shadows.</summary>
    public static Rgba Shade(Rgba color, float amount = 0.28f) => Rgba.Lerp(color, "#1B1450", amount).WithAlpha(color.A);

    /// <summary>
    /// The colour in the evening light: darker, more saturated, and its hue shifted a little towards blue. Mixing with a dark colour
    /// would make warm colours look muddy.
    /// </summary>
    /// <param name="amount">From 0 to 1. At 1 it is dark enough for cream text.</param>
    public static Rgba Dusk(Rgba color, float amount)
    {
        const float night = 255,
            yellow = 75;
        // Hue comes in degrees, saturation and value from 0 to 100.
        color.ToSkColor().ToHsv(out var hue, out var saturation, out var value);
        // Red and yellow shift through pink, and further than others, because they would look brown otherwise. Green shifts through
        // blue.
        var turn = (hue < yellow ? 60 : 40) * amount;
        // Signed way to the night hue, at most "turn" degrees of which are used. Red at 0 goes
        // backwards: -105 is cut to -60 at full amount, giving 300, a pink. Green at 120 goes
        // forwards: 135 is cut to 40, giving 160.
        var distance = hue < yellow ? night - 360 - hue : night - hue;
        // Pale colours become more saturated; grey stays grey.
        saturation += (100 - saturation) * 0.4f * amount * MathF.Min(1, saturation / 20);
        // Adding 360 keeps the hue positive after a backward turn, since % would leave a negative
        // number negative.
        hue += Math.Clamp(distance, -turn, turn) + 360;
        var dusk = SKColor.FromHsv(hue % 360, saturation, value * (1 - 0.6f * amount));
        // FromHsv gives an opaque colour, so the alpha is taken from the input.
        return new(dusk.Red / 255f, dusk.Green / 255f, dusk.Blue / 255f, color.A);
    }

    /// <summary>A scalloped awning with equal stripes, in the colour and cream in turn.</summary>
    public static void Awning(
        SKCanvas canvas,
        float width,
        float band,
        float depth,
        int stripes,
        Rgba color,
        Rgba second,
        float corner,
        float light = 0.5f
    )
    {
        var s = width / stripes;
        canvas.Save();
        // The clip is twice as high as the awning, so its lower rounded corners lie below the
        // scallops and only the upper ones cut anything.
        canvas.ClipRoundRect(new SKRoundRect(new SKRect(0, 0, width, (band + depth) * 2), corner), antialias: true);
        // Lies behind the stripes, so that their antialiased joints show this colour and not what
        // is behind the awning.
        using (var ground = Fill(color))
            canvas.DrawRect(0, 0, width, band, ground);
        for (var k = 0; k < stripes; k++)
        {
            var tone = k % 2 == 0 ? color : second;
            var x = k * s;
            using var face = Fill(tone);
            using var rim = Fill(Shade(tone), 0.55f);
            // The arc runs from right to left through the bottom. Its horizontal radius is half a
            // stripe, so the lobe reaches exactly "depth" below the band.
            using var lobe = Path($"M{x} 0H{x + s}V{band}A{s / 2} {depth} 0 0 1 {x} {band}Z");
            canvas.DrawPath(lobe, face);
            var thick = 0.16f * s;
            // A curved strip along the scallop: down the outer arc, then back along the same arc
            // moved up by "thick". A stripe 100 wide gets a strip 16 high.
            using var lower = Path(
                $"M{x} {band}A{s / 2} {depth} 0 0 0 {x + s} {band}V{band - thick}A{s / 2} {depth} 0 0 1 {x} {band - thick}Z"
            );
            canvas.DrawPath(lower, rim);
        }
        using var edge = Fill(Rgba.White, light);
        if (light > 0)
            canvas.DrawRect(0, 0, width, 0.16f * s, edge);
        canvas.Restore();
    }

    /// <summary>Rays of light from a point above the top edge: every second one of 26 wedges.</summary>
    public static void TentRays(SKCanvas canvas, float width, float height, float strength = 0.075f)
    {
        const int wedges = 26;
        // The angles below run from nearly 0 to nearly pi, and y grows downwards, so the rays fan
        // out down from here. The one with k = 13 points straight down.
        var from = new SKPoint(width / 2, -height * 0.123f);
        // Longer than the way to any corner, so the outer ends of the rays stay outside the clip.
        var reach = (width + height) * 1.6f;
        using var light = Fill(SKColors.White.WithAlpha((byte)(255 * strength)));
        using var rays = new SKPathBuilder();
        canvas.Save();
        canvas.ClipRect(new SKRect(0, 0, width, height));
        for (var k = 1; k < wedges; k += 2)
        {
            var a = MathF.PI * (k - 0.5f) / wedges;
            var b = MathF.PI * (k + 0.5f) / wedges;
            rays.MoveTo(from);
            rays.LineTo(from.X + reach * MathF.Cos(a), from.Y + reach * MathF.Sin(a));
            rays.LineTo(from.X + reach * MathF.Cos(b), from.Y + reach * MathF.Sin(b));
            rays.Close();
        }
        using var path = rays.Detach();
        canvas.DrawPath(path, light);
        canvas.Restore();
    }

    /// <summary>The outline of a paper ticket. A wide one has notches in its short sides.</summary>
    public static SKPath Ticket(float width, float height, float corner = 26, float notch = 16)
    {
        using var outline = new SKPathBuilder();
        outline.AddRoundRect(new SKRect(0, 0, width, height), corner, corner, SKPathDirection.Clockwise);
        // Not in a using yet, because a narrow ticket returns this very path. A wide one returns a
        // new path and disposes this one after cutting. The caller disposes the result in both
        // cases.
        var sheet = outline.Detach();
        if (width <= 200)
            return sheet;
        using var holes = new SKPathBuilder();
        // The centre is on the edge, so only half of each circle cuts into the sheet: 16 deep and
        // 32 high by default.
        holes.AddCircle(0, height / 2, notch, SKPathDirection.Clockwise);
        holes.AddCircle(width, height / 2, notch, SKPathDirection.Clockwise);
        using (sheet)
        using (var cut = holes.Detach())
            return sheet.Op(cut, SKPathOp.Difference);
    }

    /// <summary>
    /// Warm and Right share the default branch of DrawBulb and differ only in colour. A value added
    /// here without its own case would be painted like Warm.
    /// </summary>
    public enum Bulb
    {
        Unlit,
        Warm,
        Right,
        Wrong,
    }

    /// <summary>A light bulb on its wire, with its glow.</summary>
    public static void DrawBulb(SKCanvas canvas, float x, float y, float radius, Bulb state, bool current = false)
    {
        if (current)
        {
            Glow(canvas, x, y, radius * 2.6f, Look.Gold, 0.75f);
            using var ring = Fill(Look.Gold);
            // A full disc. The bulb painted over it later leaves a ring 4 wide.
            canvas.DrawCircle(x, y, radius + 4, ring);
        }
        // Reaches from 1.42 to 0.72 radii above the centre. It must come before the bulb, which
        // covers its lower end.
        using (var cap = Fill(Look.Ink))
            canvas.DrawRoundRect(x - radius * 0.42f, y - radius * 1.42f, radius * 0.84f, radius * 0.7f, 2, 2, cap);
        switch (state)
        {
            case Bulb.Unlit:
                // The current bulb is nearly opaque here, or the gold disc below would shine
                // through and make it look lit.
                using (var dark = Fill(Look.Ink, current ? 0.9f : 0.5f))
                    canvas.DrawCircle(x, y, radius, dark);
                using (
                    var rim = new SKPaint
                    {
                        Color = SKColors.White.WithAlpha(70),
                        IsAntialias = true,
                        IsStroke = true,
                        StrokeWidth = MathF.Max(1.5f, radius * 0.12f),
                    }
                )
                {
                    // The gold ring already outlines the current bulb.
                    if (!current)
                        canvas.DrawCircle(x, y, radius, rim);
                }

                break;
            case Bulb.Wrong:
                Glow(canvas, x, y, radius * 2.1f, Look.Coral, 0.5f);
                // Some boards have nearly the same colour, so it needs a rim.
                using (var rim = Fill(Look.Ink, 0.5f))
                    canvas.DrawCircle(x, y, radius * 1.16f, rim);
                using (var body = Fill(Look.Coral))
                    canvas.DrawCircle(x, y, radius, body);
                using (
                    var cross = new SKPaint
                    {
                        Color = Look.Ink.ToSkColor(),
                        IsAntialias = true,
                        IsStroke = true,
                        StrokeWidth = radius * 0.26f,
                        StrokeCap = SKStrokeCap.Round,
                    }
                )
                {
                    // With a radius of 20 the arms reach 7.2 to each side, so the round ends stay
                    // inside the bulb.
                    var d = radius * 0.36f;
                    canvas.DrawLine(x - d, y - d, x + d, y + d, cross);
                    canvas.DrawLine(x - d, y + d, x + d, y - d, cross);
                }
                break;
            default:
                var color = state == Bulb.Right ? Look.BulbOn : (Rgba)"#FFE9B0";
                Glow(canvas, x, y, radius * 2.4f, state == Bulb.Right ? Look.BulbOn : Look.Gold, 0.65f);
                using (var body = Fill(color))
                    canvas.DrawCircle(x, y, radius, body);
                using (var light = Fill(SKColors.White.WithAlpha(170)))
                    canvas.DrawCircle(x - radius * 0.32f, y - radius * 0.35f, radius * 0.24f, light);
                break;
        }
    }

    /// <summary>A soft round light.</summary>
    public static void Glow(SKCanvas canvas, float x, float y, float radius, Rgba color, float strength)
    {
        using var paint = new SKPaint { IsAntialias = true };
        // Fades from full strength to 42% of it at 0.45 of the radius, then to nothing at the
        // edge, so the circle has no visible border.
        paint.Shader = SKShader.CreateRadialGradient(
            new SKPoint(x, y),
            radius,
            [color.ToSkColor(strength), color.ToSkColor(strength * 0.42f), color.ToSkColor(0)],
            [0, 0.45f, 1],
            SKShaderTileMode.Clamp
        );
        canvas.DrawCircle(x, y, radius, paint);
    }

    private const float SignFrame = 32,
        SignCorner = 42,
        SignLip = 8;

    /// <summary>The number of bulbs on a score sign is a multiple of this.</summary>
    public const int SignLights = 4;

    /// <summary>Positions of the bulbs on a score sign, clockwise.</summary>
    public static SKPoint[] SignBulbs(float width, float height)
    {
        // "apart" is the least distance wanted along the line. The corner radius shrinks by half a
        // frame, to 26, so that the line stays in the middle of the frame around the corners.
        const float apart = 36,
            corner = SignCorner - SignFrame / 2;
        using var middle = new SKPathBuilder();
        middle.AddRoundRect(
            new SKRect(SignFrame / 2, SignFrame / 2, width - SignFrame / 2, height - SignLip - SignFrame / 2),
            corner,
            corner,
            SKPathDirection.Clockwise
        );
        using var line = middle.Detach();
        using var measure = new SKPathMeasure(line);
        // Rounds down to whole groups of SignLights, so a running light has no break where the
        // line closes. A length of 1500 gives 10 groups, or 40 bulbs 37.5 apart; below 144 there
        // are none.
        var bulbs = new SKPoint[(int)(measure.Length / apart / SignLights) * SignLights];
        // Dividing by the real count makes the gap from the last bulb to the first as wide as the
        // others.
        for (var i = 0; i < bulbs.Length; i++)
            bulbs[i] = measure.GetPosition(i * measure.Length / bulbs.Length);
        return bulbs;
    }

    /// <summary>A board with light bulbs in its frame, for something won.</summary>
    public static void ScoreSign(SKCanvas canvas, float width, float height)
    {
        const float frame = SignFrame,
            corner = SignCorner,
            lip = SignLip;
        var face = height - lip;
        // The same shape moved down by the lip. The coral face then covers all but its lower edge,
        // which looks like the thickness of the board.
        using (var under = Fill("#8E2A44"))
            canvas.DrawRoundRect(0, lip, width, face, corner, corner, under);
        using (var coral = Fill(Look.Coral))
            canvas.DrawRoundRect(0, 0, width, face, corner, corner, coral);
        using (var well = Fill(Look.Well))
            canvas.DrawRoundRect(frame, frame, width - 2 * frame, face - 2 * frame, 18, 18, well);
        using (
            var rim = new SKPaint
            {
                Color = ((Rgba)"#8E2A44").ToSkColor(),
                IsAntialias = true,
                IsStroke = true,
                StrokeWidth = 5,
            }
        )
        {
            canvas.DrawRoundRect(frame, frame, width - 2 * frame, face - 2 * frame, 18, 18, rim);
        }

        using var bulb = Fill("#FFF3C8");
        foreach (var at in SignBulbs(width, height))
        {
            // The radius is half of the least distance between bulbs, so neighbouring glows hardly
            // overlap.
            Glow(canvas, at.X, at.Y, 18, "#FFD873", 0.9f);
            canvas.DrawCircle(at, 7, bulb);
        }
    }
}
