using System.Numerics;
using SkiaSharp;

namespace Velmora;

/// <summary>Dots from the ball towards where it will fly.</summary>
public sealed class AimLine : Graphic
{
    private const float Apart = 24,
        First = 34;
    private static readonly SKPaint Paint = new() { IsAntialias = true };

    /// <summary>From the node, which stands on the ball.</summary>
    public Vector2 Way { get; set; }

    public AimLine() => Hits = false;

    public override float Overflow => -1;

    public override void Draw(SKCanvas canvas, float width, float height, float alpha)
    {
        var length = Way.Length();
        if (length < 1)
            return;
        var way = Way / length;
        // They run along the line, so that it is seen to be a way and not a thing.
        var run = (float)(App.Clock.RawTime % 1) * 2 % 1 * Apart;
        for (var at = First + run; at < length; at += Apart)
        {
            var fresh = 1 - at / length;
            Paint.Color = Look.Cream.ToSkColor(alpha * MathF.Min(1, 0.25f + fresh));
            canvas.DrawCircle(width / 2 + way.X * at, height / 2 - way.Y * at, 4 + 4 * fresh, Paint);
        }
    }
}
