/*
 * Draws white circles whose places are recomputed in each Draw from the clock and the camera
 * position, so no particle keeps state between frames. Places holds their fixed scatter as
 * fractions of the drawing area, shared by all instances.
 */
using System.Numerics;
using SkiaSharp;

namespace Velmora;

/// <summary>Particles between the player and a game world, such as snow. Near ones move faster when the camera moves.</summary>
public sealed class Flakes : Graphic
{
    private const int Count = 60;
    private const float Sway = 24,
        Depth = 0.2f,
        MinNear = 0.4f;

    private static readonly SKPaint Paint = new() { IsAntialias = true };
    private static readonly (float X, float Y, float Near)[] Places = Scatter();

    internal Camera _camera = null!;

    /// <summary>Speed of the particles in units per second, without the camera movement.</summary>
    internal Vector2 _drift;

    internal float _strength = 1;

    public Flakes() => Hits = false;

    private static (float, float, float)[] Scatter()
    {
        var random = new Random(3);
        return
        [
            .. Enumerable
                .Range(0, Count)
                .Select(_ => (random.NextSingle(), random.NextSingle(), MinNear + (1 - MinNear) * random.NextSingle())),
        ];
    }

    public override void Draw(SKCanvas canvas, float width, float height, float alpha)
    {
        // A float gets coarser as it grows, so the time wraps at 3600 to keep the motion smooth.
        var time = (float)(App.Clock.Time % 3600);
        var gone = time * _drift - _camera.Node.Position * Depth;
        Paint.Color = SKColors.White.WithAlpha((byte)(220 * _strength * alpha));
        foreach (var (x, y, near) in Places)
        {
            // Canvas y grows downwards, so the vertical shift is subtracted.
            var (left, top) = (x * width + gone.X * near + MathF.Sin(time + 9 * y) * Sway * near, y * height - gone.Y * near);
            canvas.DrawCircle(Wrap(left, width), Wrap(top, height), 2 + 4.5f * near, Paint);
        }

        // The remainder keeps the sign of a negative place, so the length is added: -30 with
        // length 400 gives 370.
        static float Wrap(float place, float length) => (place % length + length) % length;
    }
}
