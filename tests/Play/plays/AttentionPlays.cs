using Engine;
using SkiaSharp;

namespace Velmora.Play;

/// <summary>Quick games played by eye, or blindly where only luck could help.</summary>
internal static class AttentionPlays
{
    private static readonly (int X, int Y)[] Ways = [(1, 0), (0, -1), (-1, 0), (0, 1)];

    [Play]
    private static void The_odd_shade_is_seen_among_28_tiles(Table table)
    {
        var player = table.Exhibit("games/colorimposter");
        List<SKPoint> tiles = [.. Enumerable.Range(0, 28).Select(i => new SKPoint(109 + i % 4 * 177.5f, 350 + i / 4 * 176.5f))];
        player.Until(40, "five right answers", () =>
        {
            using var screen = player.Picture();
            var shades = tiles.GroupBy(tile => Color(screen, tile.X, tile.Y)).OrderBy(shade => shade.Count()).ToList();
            if (shades.Count == 2 && shades[0].Count() == 1) player.TapAt(shades[0].Single().X, shades[0].Single().Y);
            return GamePlays.Score(player) > 3000 ? "" : null;
        });
    }

    [Play]
    private static void Blue_arrows_are_followed_and_yellow_ones_are_not(Table table)
    {
        const float x = 375, y = 892;
        var player = table.Exhibit("games/swipeme");
        player.Until(40, "seven right answers", () =>
        {
            using var screen = player.Picture();
            var color = Color(screen, x, y);
            // Only the head is as wide as that.
            var way = Array.Find(Ways, way => new[] { -120, 120 }.All(aside =>
                Color(screen, x + 105 * way.X + aside * way.Y, y + 105 * way.Y + aside * way.X) == color));
            var against = color.Red > color.Blue ? -1 : 1;
            if (way != default) player.Drag(x, y, x + 250 * way.X * against, y + 250 * way.Y * against, 5);
            return GamePlays.Score(player) > 3000 ? "" : null;
        });
    }

    [Play]
    private static void Every_quick_game_hears_the_finger(Table table)
    {
        foreach (var (game, columns, rows, top) in (ReadOnlySpan<(string, int, int, int)>)
            [("speedcolor", 2, 2, 560), ("imposteremoji", 3, 5, 300), ("theimposter", 3, 4, 270), ("dontbelong", 3, 3, 270), ("brainshift", 2, 1, 1070), ("arrowswipe", 0, 0, 0)])
        {
            var player = table.Exhibit("games/" + game);
            var taps = 0;
            player.Until(60, $"{game} gives points", () =>
            {
                var way = Ways[taps % Ways.Length];
                if (columns == 0) player.Drag(375, 900, 375 + 250 * way.X, 900 + 250 * way.Y, 5);
                else player.TapAt((taps % columns + 0.5f) * 750 / columns, top + (taps / columns % rows + 0.5f) * (1510 - top) / rows);
                taps++;
                return GamePlays.Score(player) > 0 ? "" : null;
            });
            player.End();
        }
    }

    private static SKColor Color(SKBitmap screen, float x, float y)
    {
        var scale = screen.Width / Look.Width;
        return screen.GetPixel((int)(x * scale), (int)(y * scale));
    }
}
