using System.Globalization;
using System.Numerics;
using SkiaSharp;

namespace Velmora.Play;

internal static class BubbleShooterPlays
{
    private static readonly Vector2 Shooter = new(375, 1240);

    /// <summary>Aims at a free bubble of the loaded colour, and repeats until bubbles pop.</summary>
    [Play]
    private static void Three_of_a_colour_pop(Table table)
    {
        var player = table.Exhibit("games/bubbleshooter");
        player.SeeColor(645, 1325, Look.Cream, 20);
        Thread.Sleep(1500);
        var chance = new Random(1);
        for (var shots = 1; ; shots++)
        {
            using var seen = player.Picture();
            var goal = FindLike(seen) ?? new(chance.Next(100, 650), 500);
            player.Hold(Shooter.X, 1000);
            player.MoveTo((Shooter.X + goal.X) / 2, (Shooter.Y + goal.Y) / 2);
            Thread.Sleep(100);
            player.MoveTo(goal.X, goal.Y);
            Thread.Sleep(400);
            player.LetGo();
            Thread.Sleep(1800);
            // Read the score only after every fourth shot, because it may still be counting up.
            if (shots % 4 != 0)
                continue;
            var score = string.Concat(player.Read(300, 20, 170, 80).Where(char.IsDigit));
            if (int.TryParse(score, CultureInfo.InvariantCulture, out var points) && points >= 100)
                return;
            if (shots == 24)
                throw new Disappointment($"Hardly a bubble has popped: {score}");
        }
    }

    /// <summary>One stroke paints a row of bubbles, and another one erases it.</summary>
    [Play]
    private static void A_finger_paints_a_wall(Table table)
    {
        var player = table.Exhibit("editors/bubbles");
        player.See("Switch", 20);
        Thread.Sleep(1500);
        // Choose mint, and paint the free cells at the left of the last row but one.
        player.TapAt(665, 970);
        player.Drag(168, 544, 240, 544);
        player.SeeColor(177, 535, Look.Mint);
        player.SeeColor(228, 535, Look.Mint);
        player.TapAt(140, 697);
        player.Drag(168, 544, 240, 544);
        Thread.Sleep(600);
        using var seen = player.Picture();
        if (At(seen, new(168, 544)) is { Green: > 180 })
            throw new Disappointment("The wall could not be rubbed out");
    }

    /// <summary>Builds a wall with a power bubble, completes a trial round and publishes it. Another player finds it.</summary>
    [Play]
    private static void A_wall_is_painted_cleared_and_published(Table table)
    {
        var amara = LabPlays.InviteMakers(table);
        LabPlays.Make(amara, "Bubble Shooter", "From scratch");
        amara.See("Publish", 40);
        amara.SeeColor(665, 983, Look.Mint, 40);
        Thread.Sleep(3000);

        // Paint one row of coral bubbles with a bomb in the middle.
        amara.Drag(100, 208, 650, 208);
        amara.SeeColor(103, 214, Look.Coral);
        amara.SeeColor(647, 214, Look.Coral);
        amara.TapAt(160, 840);
        amara.See("Rainbow");
        amara.TapAt(375, 208);

        LabPlays.TryChanges(amara);
        // All bubbles have the same colour, so one shot is enough.
        amara.SeeColor(645, 1325, Look.Cream, 60);
        Thread.Sleep(1500);
        amara.Drag(Shooter.X, 1000, Shooter.X, 600);
        amara.Tap("Continue", 60);
        LabPlays.PublishTried(amara, "Coral Row", "One shot is enough");

        LabPlays.Discover(table.GameOf("Kofi"), "Coral Row", "One shot is enough");
    }

    private static Vector2? FindLike(SKBitmap seen)
    {
        var loaded = At(seen, Shooter);
        for (var y = 900; y > 200; y -= 13)
        {
            for (var x = 40; x < 710; x += 13)
            {
                var (place, there) = (new Vector2(x, y), At(seen, new(x, y)));
                var isAlike =
                    Math.Abs(there.Red - loaded.Red) + Math.Abs(there.Green - loaded.Green) + Math.Abs(there.Blue - loaded.Blue) < 40;
                if (isAlike && IsFree(seen, place))
                    return place;
            }
        }
        return null;
    }

    /// <summary>Whether the path to the target is free. The background is blue, and no bubble is.</summary>
    private static bool IsFree(SKBitmap seen, Vector2 goal)
    {
        var direction = Vector2.Normalize(goal - Shooter);
        var side = new Vector2(-direction.Y, direction.X) * 45;
        for (var at = 120f; at < Vector2.Distance(goal, Shooter) - 70; at += 15)
        {
            foreach (
                var place in (ReadOnlySpan<Vector2>)
                    [Shooter + direction * at - side, Shooter + direction * at, Shooter + direction * at + side]
            )
            {
                if (At(seen, place) is { Green: > 170 } or { Red: > 170 })
                    return false;
            }
        }

        return true;
    }

    private static SKColor At(SKBitmap seen, Vector2 place)
    {
        var scale = seen.Width / Look.Width;
        return seen.GetPixel((int)(place.X * scale), (int)((place.Y + 10) * scale));
    }
}
