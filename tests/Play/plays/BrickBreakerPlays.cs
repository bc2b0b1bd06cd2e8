using System.Diagnostics;
using System.Globalization;
using SkiaSharp;

namespace Velmora.Play;

internal static class BrickBreakerPlays
{
    private const float Left = 60,
        Right = 690,
        Steer = 700;

    /// <summary>By eye and hand: aims, lets go, and keeps a ball in the air for twenty seconds.</summary>
    [Play]
    private static void A_ball_stays_in_the_air(Table table)
    {
        var player = table.Exhibit("games/brickbreaker");
        player.See("+1000");
        player.Drag(375, 900, 450, 900);
        player.Hold(375, Steer);
        // The paddle comes where the hand wants it.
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
        if (Number(player.Read(300, 20, 170, 80)) < 1000)
            throw new Disappointment("Hardly a brick was hit");
    }

    private static int Number(string text) =>
        int.TryParse(text, NumberStyles.AllowThousands, CultureInfo.InvariantCulture, out var number) ? number : 0;

    /// <summary>Where the lowest thing in the colour of the ball is, below the bricks and above the paddle.</summary>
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
