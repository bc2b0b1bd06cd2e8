using System.Numerics;
using SkiaSharp;

namespace Velmora;

/// <summary>Dots from the ball in the direction in which it will fly.</summary>
public sealed class AimLine : Graphic
{
    private const float Apart = 24,
        First = 34;
    private static readonly SKPaint Paint = new() { IsAntialias = true };

    /// <summary>Offset from this node, which is on the ball, to the end of the line.</summary>
    public Vector2 Way { get; set; }

    public AimLine() => Hits = false;

    public override float Overflow => -1;

    public override void Draw(SKCanvas canvas, float width, float height, float alpha)
    {
        var length = Way.Length();
        if (length < 1)
            return;
        var direction = Way / length;
        // The dots move along the line, so that it looks like a path and not like an object.
        var run = (float)(App.Clock.RawTime % 1) * 2 % 1 * Apart;
        for (var at = First + run; at < length; at += Apart)
        {
            var fresh = 1 - at / length;
            Paint.Color = Look.Cream.ToSkColor(alpha * MathF.Min(1, 0.25f + fresh));
            canvas.DrawCircle(width / 2 + direction.X * at, height / 2 - direction.Y * at, 4 + 4 * fresh, Paint);
        }
    }
}
