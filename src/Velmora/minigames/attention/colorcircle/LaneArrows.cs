/*
 * Draws as many arrows as fit the lane's height and lets a wave of light climb through them with
 * the clock.
 */
using SkiaSharp;

namespace Velmora;

/// <summary>Arrows of light that run up the lane from the ball to the ring.</summary>
public sealed class LaneArrows : Graphic
{
    private const float Step = 76,
        HalfWidth = 30,
        Rise = 26,
        Seconds = 1.2f;

    private static readonly SKPaint Paint = new()
    {
        IsAntialias = true,
        IsStroke = true,
        StrokeWidth = 13,
        StrokeCap = SKStrokeCap.Round,
    };

    public LaneArrows() => Hits = false;

    public override void Draw(SKCanvas canvas, float width, float height, float alpha)
    {
        var count = (int)(height / Step);
        // Centres the column: height 300 gives 3 arrows with tips at 213, 137 and 61, leaving 61
        // units free at both ends.
        var (middle, first) = (width / 2, (height + (count - 1) * Step - Rise) / 2);
        var time = (float)(App.Clock.Time / Seconds % 1);
        for (var i = 0; i < count; i++)
        {
            // Higher arrows peak later, so the light moves upwards.
            var light = 0.5f + 0.5f * MathF.Cos((time - (float)i / (count + 1)) * MathF.Tau);
            Paint.Color = Color.ToSkColor(alpha * (0.2f + 0.7f * light));
            var y = first - i * Step;
            canvas.DrawLine(middle - HalfWidth, y + Rise, middle, y, Paint);
            canvas.DrawLine(middle, y, middle + HalfWidth, y + Rise, Paint);
        }
    }
}
