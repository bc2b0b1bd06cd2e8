using System.Diagnostics;
using System.Globalization;
using SkiaSharp;

namespace Velmora.Play;

internal static class BrickBreakerPlays
{
    private const float Left = 60,
        Right = 690,
        Steer = 700;

    /// <summary>Shoots and keeps a ball in the air for twenty seconds.</summary>
    [Play]
    private static void A_ball_stays_in_the_air(Table table)
    {
        var player = table.Exhibit("games/brickbreaker");
        player.See("+1000");
        player.Drag(375, 900, 450, 900);
        player.Hold(375, Steer);
        // The paddle must follow the finger.
        var paddle = 250f;
        var finger = 250f;
        player.MoveTo(finger, Steer);
        player.SeeColor(paddle, 1388, Look.Cream, 5);
        for (var watch = Stopwatch.StartNew(); watch.Elapsed.TotalSeconds < 21; )
        {
            using var seen = player.Picture();
            if (FindBall(seen) is not { } ball)
                continue;
            var goal = Math.Clamp(ball, Left + 100, Right - 100);
            finger += goal - paddle;
            paddle = goal;
            player.MoveTo(finger, Steer);
        }
        player.LetGo();
        // Without steering, the game gives about 100 points. With it, the game gives between 900 and 3,000, depending on how the ball
        // bounces.
        player.Until(5, "more than a few bricks were hit", () => IsMuch(player.Read(300, 20, 170, 80)) ? "" : null);
    }

    private static bool IsMuch(string points) =>
        points.Contains(',') || (int.TryParse(points.Split(' ')[0], CultureInfo.InvariantCulture, out var number) && number >= 500);

    /// <summary>
    /// Horizontal position of the lowest ball between the bricks and the paddle, found by its colour. Null when there is none.
    /// </summary>
    private static float? FindBall(SKBitmap seen)
    {
        var scale = seen.Width / Look.Width;
        for (var y = (int)(1350 * scale); y > 900 * scale; y -= 3)
        {
            for (var x = (int)(Left * scale); x < Right * scale; x += 3)
            {
                var color = seen.GetPixel(x, y);
                if (color is { Green: > 215, Red: < 170, Blue: > 180 and < 235 })
                    return x / scale;
            }
        }
        return null;
    }
}
