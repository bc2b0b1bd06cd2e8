using System.Diagnostics;
using Engine;
using SkiaSharp;

namespace Velmora.Play;

/// <summary>Plays quick games by reading colours from the screen, or with random taps where that is not enough.</summary>
internal static class AttentionPlays
{
    [Play]
    private static void The_odd_shade_is_seen_among_28_tiles(Table table)
    {
        var player = table.Exhibit("games/colorimposter");
        List<SKPoint> tiles = [.. Enumerable.Range(0, 28).Select(i => new SKPoint(109 + i % 4 * 177.5f, 350 + i / 4 * 176.5f))];
        (SKColor, SKPoint)? tapped = null;
        player.Until(
            40,
            "five right answers",
            () =>
            {
                using var screen = player.Picture();
                var shades = tiles.GroupBy(tile => Color(screen, tile.X, tile.Y)).OrderBy(shade => shade.Count()).ToList();
                // An answered question stays visible for a moment. Do not tap the same tile again, because the tap might count for the
                // next question.
                if (shades.Count == 2 && shades[0].Count() == 1 && (shades[0].Key, shades[0].Single()) is var odd && odd != tapped)
                {
                    player.TapAt(odd.Item2.X, odd.Item2.Y);
                    tapped = odd;
                }
                return GamePlays.RightAnswers(player) > 4 ? "" : null;
            }
        );
    }

    [Play]
    private static void The_ball_passes_the_gate_in_its_own_color(Table table)
    {
        var player = table.Exhibit("games/colorcircle");
        player.Until(
            60,
            "four balls through their gates",
            () =>
            {
                var look = Stopwatch.StartNew();
                using (var screen = player.Picture())
                {
                    // Compare both sides of the gate, so that it stays in place long enough.
                    var ball = Color(screen, 375, 1390);
                    if (ball != Color(screen, 345, 946) || ball != Color(screen, 405, 946))
                        return null;
                }
                // The gate returns every two seconds. Tap slightly before it does, because the ball needs time to arrive. The time spent
                // on reading the screen is subtracted.
                Thread.Sleep(Math.Max(0, 1850 - (int)look.ElapsedMilliseconds));
                player.TapAt(375, 1200);
                return GamePlays.RightAnswers(player) > 3 ? "" : null;
            }
        );
    }

    [Play]
    private static void A_disc_is_remembered_by_its_place(Table table)
    {
        var player = table.Exhibit("games/background");
        List<SKPoint> cells = [.. Enumerable.Range(0, 15).Select(i => new SKPoint(112.5f + i % 4 * 175, 406 + i / 4 * 317))];
        SKColor[] discs =
        [
            .. new Rgba[] { Look.Violet, Look.Coral, "#8ED645", Look.Sky, "#FF9AE0", "#3A41A6" }.Select(disc => disc.ToSkColor()),
        ];
        List<(SKColor Color, SKPoint Cell)> seen = [];
        player.Until(
            60,
            "three discs found",
            () =>
            {
                using var screen = player.Picture();
                // A point between the cells has the colour of the background, or of the paint that covers everything. Both are slightly
                // lighter because of the rays.
                var ground = Color(screen, 375, 560);
                var asked = seen.OrderBy(disc => Difference(disc.Color, ground)).FirstOrDefault();
                if (seen.Count > 0 && Difference(asked.Color, ground) < 90)
                {
                    player.TapAt(asked.Cell.X, asked.Cell.Y);
                }
                else
                {
                    // The discs disappear before the paint has covered the board: remember only pictures that show all of them.
                    List<(SKColor Color, SKPoint Cell)> found =
                    [
                        .. cells.Select(cell => (Color(screen, cell.X, cell.Y), cell)).Where(one => discs.Contains(one.Item1)),
                    ];
                    if (found.DistinctBy(disc => disc.Color).Count() == discs.Length)
                        seen = found;
                }

                return GamePlays.RightAnswers(player) > 2 ? "" : null;
            }
        );
    }

    [Play]
    private static void Blind_taps_are_sometimes_right(Table table)
    {
        foreach (
            var (game, columns, rows, top) in (ReadOnlySpan<(string, int, int, int)>)[("speedcolor", 2, 2, 560), ("brainshift", 2, 1, 1070)]
        )
        {
            var player = table.Exhibit("games/" + game);
            var taps = 0;
            player.Until(
                60,
                $"{game} gives points",
                () =>
                {
                    player.TapAt((taps % columns + 0.5f) * 750 / columns, top + (taps / columns % rows + 0.5f) * (1510 - top) / rows);
                    taps++;
                    return GamePlays.RightAnswers(player) > 0 ? "" : null;
                }
            );
            player.End();
        }
    }

    internal static int Difference(SKColor a, SKColor b) =>
        Math.Abs(a.Red - b.Red) + Math.Abs(a.Green - b.Green) + Math.Abs(a.Blue - b.Blue);

    internal static SKColor Color(SKBitmap screen, float x, float y)
    {
        var scale = screen.Width / Look.Width;
        return screen.GetPixel((int)(x * scale), (int)(y * scale));
    }
}
