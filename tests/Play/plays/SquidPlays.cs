using SkiaSharp;

namespace Velmora.Play;

internal static class SquidPlays
{
    /// <summary>Swims up whenever the squid has sunk below the middle.</summary>
    [Play]
    private static void A_squid_swims_through_the_reef(Table table)
    {
        var player = table.Exhibit("games/rererazov");
        player.SeeColor(375, 1500, "#FFDF9E", 20);
        Swim(player, 20, "the first reef was passed", seen => IsReef(seen, 0, 220, 1330));
    }

    /// <summary>Builds a course, completes a trial round and publishes it. Another player finds and plays it.</summary>
    [Play(Long = true)]
    private static void A_reef_is_built_published_and_swum_through(Table table)
    {
        var amara = LabPlays.InviteMakers(table);
        LabPlays.Make(amara, "Squid Swim", "Lagoon");
        amara.See("Publish", 40);
        Thread.Sleep(3000);

        // Add a gate from the drawer, and drag it forward by its gap.
        amara.TapAt(75, 1500);
        amara.Tap("Reef gate");
        Thread.Sleep(1500);
        amara.Drag(500, 398, 575, 458);
        amara.Until(
            10,
            "the gate stands there",
            () =>
            {
                using var seen = amara.Picture();
                // The buttons of the selected gate cover one half of it.
                return IsReef(seen, 560, 635, 200) || IsReef(seen, 560, 635, 614) ? "" : null;
            }
        );

        LabPlays.TryChanges(amara);
        amara.SeeColor(375, 1530, "#FFDF9E", 40);
        // The sand at the bottom is missing in the editor, which opens after the trial round.
        Swim(amara, 180, "the finish was reached", seen => seen.GetPixel(seen.Width / 2, seen.Height - 6) is { Red: < 100 });
        LabPlays.PublishTried(amara, "Gate Splash", "Mind the reef");

        var kofi = table.GameOf("Kofi");
        LabPlays.Discover(kofi, "Gate Splash", "Mind the reef");
        kofi.Tap("Play");
        kofi.Tap("Next");
        kofi.See("Swim clean");
        // Tap the position, because the page behind the popup has a button with the same text.
        kofi.TapAt(375, 1261);
        kofi.SeeColor(375, 1530, "#FFDF9E", 40);
        Swim(kofi, 60, "the gate was passed", seen => IsReef(seen, 0, 220, 1330));
    }

    /// <summary>Taps whenever the squid has sunk below the middle, until <paramref name="done"/> returns true.</summary>
    private static void Swim(Player player, double seconds, string what, Predicate<SKBitmap> done) =>
        player.Until(
            seconds,
            what,
            () =>
            {
                using var seen = player.Picture();
                if (Height(seen) > 820)
                    player.TapAt(560, 1100);
                return done(seen) ? "" : null;
            }
        );

    /// <summary>Whether there is a reef between two positions at this height.</summary>
    private static bool IsReef(SKBitmap seen, int left, int right, int y)
    {
        var scale = seen.Width / Look.Width;
        for (var x = left; x < right; x += 5)
        {
            if (seen.GetPixel((int)(x * scale), (int)(y * scale)) is { Red: > 240, Green: > 125 and < 160, Blue: > 70 and < 120 })
                return true;
        }
        return false;
    }

    /// <summary>Distance of the squid's pink head from the top. 0 when the head is not visible, which happens during a stroke.</summary>
    private static float Height(SKBitmap seen)
    {
        var scale = seen.Width / Look.Width;
        for (var y = 200; y < 1450; y += 8)
        {
            for (var x = 170; x < 330; x += 8)
            {
                var color = seen.GetPixel((int)(x * scale), (int)(y * scale));
                if (color is { Red: > 240, Green: > 110 and < 145, Blue: > 140 and < 175 })
                    return y;
            }
        }
        return 0;
    }
}
