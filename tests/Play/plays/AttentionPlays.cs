using Engine;
using SkiaSharp;

namespace Velmora.Play;

/// <summary>Quick games played by eye, or blindly where only luck could help.</summary>
internal static class AttentionPlays
{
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
    private static void Blind_taps_are_sometimes_right(Table table)
    {
        foreach (
            var (game, columns, rows, top) in (ReadOnlySpan<(string, int, int, int)>)
                [
                    ("speedcolor", 2, 2, 560),
                    ("brainshift", 2, 1, 1070),
                ]
        )
        {
            var player = table.Exhibit("games/" + game);
            var taps = 0;
            player.Until(60, $"{game} gives points", () =>
            {
                player.TapAt((taps % columns + 0.5f) * 750 / columns, top + (taps / columns % rows + 0.5f) * (1510 - top) / rows);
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
