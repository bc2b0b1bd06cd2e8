using SkiaSharp;

namespace Velmora.Play;

internal static class SquidPlays
{
    /// <summary>By eye and hand: taps whenever the squid has sunk below the middle.</summary>
    [Play]
    private static void A_squid_swims_through_the_reef(Table table)
    {
        var player = table.Exhibit("games/rererazov");
        player.SeeColor(375, 1500, "#FFDF9E", 20);
        // Until the first reef lies behind it.
        player.Until(20, "the first reef was passed", () =>
        {
            using var seen = player.Picture();
            if (Height(seen) > 820) player.TapAt(560, 1100);
            var scale = seen.Width / Look.Width;
            return seen.GetPixel((int)(60 * scale), (int)(1330 * scale)) is { Red: > 240, Green: > 125 and < 160, Blue: > 70 and < 120 }
                ? "" : null;
        });
    }

    /// <summary>Where its pink head is to be seen, from above; nowhere in the middle of a stroke.</summary>
    private static float Height(SKBitmap seen)
    {
        var scale = seen.Width / Look.Width;
        for (var y = 200; y < 1450; y += 8)
        {
            for (var x = 230; x < 350; x += 8)
            {
                var color = seen.GetPixel((int)(x * scale), (int)(y * scale));
                if (color is { Red: > 240, Green: > 110 and < 145, Blue: > 140 and < 175 }) return y;
            }
        }
        return 0;
    }
}
