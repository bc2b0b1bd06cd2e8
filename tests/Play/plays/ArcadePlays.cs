/*
 * Plays games of the gallery by reading a few pixels and reacting to them. Each play opens an
 * exhibit and gives player.Until a step that takes a fresh picture, decides, and taps, drags or
 * moves the finger. A step returns null while the goal is not reached and an empty string once it
 * is. Positions use the layout's units, which At converts to pixels of the picture.
 */
using Engine;
using SkiaSharp;

namespace Velmora.Play;

/// <summary>Plays quick arcade games by reading colours from the screen.</summary>
internal static class ArcadePlays
{
    [Play]
    private static void Darts_go_into_the_gaps(Table table)
    {
        var player = table.Exhibit("games/knivesout");
        player.Until(
            60,
            "four darts in the wheel",
            () =>
            {
                using (var screen = player.Picture())
                {
                    // Check a range around the lowest point of the wheel, because the wheel turns while the dart is flying.
                    for (var angle = -42; angle <= 42; angle += 4)
                    {
                        // Angle 0 is the lowest point, (375, 940). The 22 samples reach 42 degrees
                        // to each side, and a single hit ends the step without a throw.
                        var (sin, cos) = MathF.SinCos(angle * MathF.PI / 180);
                        if (At(screen, 375 + 290 * sin, 650 + 290 * cos) is { Red: > 220, Blue: < 235 })
                            return null;
                    }
                }
                player.TapAt(375, 1150);
                return GamePlays.RightAnswers(player) > 3 ? "" : null;
            }
        );
    }

    [Play]
    private static void The_squid_follows_the_blue_arrow(Table table)
    {
        var player = table.Exhibit("games/quantum");
        player.Until(
            60,
            "four hops",
            () =>
            {
                SKPoint? direction;
                using (var screen = player.Picture())
                    direction = BlueArrow(screen);
                if (direction is not { } step)
                    return null;
                // The drag covers 160 units along the arrow: a left arrow ends at (215, 1000), an
                // up arrow at (375, 840).
                player.Drag(375, 1000, 375 + 160 * step.X, 1000 + 160 * step.Y);
                return GamePlays.RightAnswers(player) > 3 ? "" : null;
            }
        );
    }

    /// <summary>
    /// Finds the direction of the blue arrow, which can be anywhere around the squid. The arrow is wider at its head. Null when there is
    /// none.
    /// </summary>
    private static SKPoint? BlueArrow(SKBitmap screen)
    {
        var arrow = SKRect.Empty;
        for (var y = 700; y < 1500; y += 4)
        {
            for (var x = 0; x < 750; x += 4)
            {
                // The first blue point must replace the empty rectangle, because a union with it
                // would stretch the box to the corner of the screen.
                if (Blue(x, y))
                    arrow = arrow.IsEmpty ? new(x, y, x + 1, y + 1) : SKRect.Union(arrow, new(x, y, x + 1, y + 1));
            }
        }
        if (arrow.IsEmpty)
            return null;
        // Left, right and up are tried. If none fits, the result is null and the step looks again
        // at a new picture.
        foreach (var direction in (ReadOnlySpan<SKPoint>)[new(-1, 0), new(1, 0), new(0, -1)])
        {
            if (Wide(direction, 10) && !Wide(direction, -14))
                return direction;
        }
        return null;

        bool Blue(float x, float y) => At(screen, x, y) is { Blue: > 235, Red: < 65 };

        // Tests one point 20 units beside the arrow's axis. For a right arrow, the point 10 ahead
        // of the middle must be blue and the one 14 behind it must not.
        bool Wide(SKPoint direction, float ahead) =>
            Blue(arrow.MidX + direction.X * ahead + direction.Y * 20, arrow.MidY + direction.Y * ahead + direction.X * 20);
    }

    [Play]
    private static void The_cannon_comes_to_the_finger_and_clears_the_first_fleet(Table table)
    {
        var player = table.Exhibit("games/shootup");
        player.SeeColor(375, 1460, Look.Coral, 20);
        player.Hold(75, 1400);
        player.SeeColor(75, 1460, Look.Coral);
        // Counts sightings, not different ducks. It keeps an empty sky before the fleet arrives
        // from passing as a cleared one.
        var ducks = 0;
        player.Until(
            12,
            "no duck is left",
            () =>
            {
                using var screen = player.Picture();
                for (var column = 0; column < 5; column++)
                {
                    for (var y = 430; y < 1000; y += 4)
                    {
                        // The brown underside of the ducks is a colour that nothing else in the sky has.
                        if (At(screen, 80 + 150 * column, y) is not { Red: > 180 and < 220, Green: > 100 and < 145, Blue: < 50 })
                            continue;
                        ducks++;
                        // The finger stays down from Hold to LetGo and only slides to the leftmost
                        // column with a duck, such as x 375 for column 2.
                        player.MoveTo(75 + 150 * column, 1400);
                        return null;
                    }
                }
                return ducks > 0 ? "" : null;
            }
        );
        player.LetGo();
    }

    /// <summary>
    /// One scale serves both axes: in a picture twice as wide as Look.Width, (375, 650) is read at
    /// pixel (750, 1300).
    /// </summary>
    private static SKColor At(SKBitmap screen, float x, float y)
    {
        var scale = screen.Width / Look.Width;
        return screen.GetPixel((int)(x * scale), (int)(y * scale));
    }
}
