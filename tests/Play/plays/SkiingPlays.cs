using System.Diagnostics;
using SkiaSharp;

namespace Velmora.Play;

internal static class SkiingPlays
{
    /// <summary>Steers the skier for a while and then stops. The run must end in the forest and show its points.</summary>
    [Play]
    private static void A_skier_goes_down_until_nobody_steers(Table table)
    {
        var player = table.Exhibit("games/skiing");
        for (var watch = Stopwatch.StartNew(); watch.Elapsed.TotalSeconds < 12; )
        {
            player.TapAt(375, 900);
            Thread.Sleep(520);
        }
        player.See("Flag Points", 40);
        player.See("Continue");
    }

    /// <summary>Builds a ski slope, completes a trial round and publishes it. Another player finds and plays it.</summary>
    [Play(Long = true)]
    private static void A_slope_is_furnished_published_and_skied(Table table)
    {
        var amara = LabPlays.InviteMakers(table);
        LabPlays.Make(amara, "Ski Slope", "Fresh Snow");
        amara.See("Publish", 40);
        Thread.Sleep(3000);
        amara.TapAt(102, 1500);
        amara.Tap("Cocoa");
        Thread.Sleep(1000);

        LabPlays.TryChanges(amara);
        SkiDown(amara);
        LabPlays.PublishTried(amara, "Cocoa Run", "Drink it hot");

        var kofi = table.GameOf("Kofi");
        LabPlays.Discover(kofi, "Cocoa Run", "Drink it hot");
        kofi.Tap("Play");
        kofi.Tap("Next");
        kofi.See("Race from flag");
        // Tap the position, because the page behind the popup has a button with the same text.
        kofi.TapAt(375, 1261);
        SkiDown(kofi);
        kofi.Tap("Claim", 40);
        kofi.See("Best this week");
    }

    /// <summary>Steers from side to side until the points are shown.</summary>
    private static void SkiDown(Player player)
    {
        float last = 0;
        player.Until(
            60,
            "the run is over",
            () =>
            {
                using var seen = player.Picture();
                if (Skier(seen) is { } x)
                {
                    var outwards = x < last ? x < 300 : x > last && x > 450;
                    if (outwards)
                        player.TapAt(375, 1100);
                    last = x;
                }
                return ShowsPoints(seen) ? "" : null;
            }
        );
        player.Tap("Continue");
    }

    /// <summary>Horizontal position of the skier, found by the purple colour. Null when the skier is not visible.</summary>
    private static float? Skier(SKBitmap seen)
    {
        var scale = seen.Width / Look.Width;
        var places = new List<float>();
        for (var y = 320; y < 470; y += 4)
        {
            for (var x = 0; x < Look.Width; x += 4)
            {
                if (seen.GetPixel((int)(x * scale), (int)(y * scale)) is { Red: > 135 and < 175, Green: > 95 and < 135, Blue: > 210 })
                    places.Add(x);
            }
        }
        return places.Count > 10 ? places.Average() : null;
    }

    /// <summary>Recognises the page with the points by its golden button.</summary>
    private static bool ShowsPoints(SKBitmap seen)
    {
        var scale = seen.Width / Look.Width;
        return Enumerable.Range(115, 30).Any(row => IsGold(110, 10 * row) && IsGold(640, 10 * row));

        bool IsGold(int x, int y) =>
            seen.GetPixel((int)(x * scale), (int)(y * scale)) is { Red: > 240, Green: > 180 and < 215, Blue: < 90 };
    }
}
