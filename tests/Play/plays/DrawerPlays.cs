namespace Velmora.Play;

internal static class DrawerPlays
{
    private const float Middle = 375, Handle = 786;

    [Play]
    private static void The_drawer_follows_a_finger_and_a_brick_from_it_is_placed(Table table)
    {
        var player = table.Exhibit("editors/brickbreaker");
        player.See("Publish");
        // Closed, only the signs are seen.
        player.TapAt(62, 1500);
        player.See("Special");
        player.Tap("Special");
        player.See("Bomb");

        // A slow pull leaves one row, a push closes.
        player.Drag(Middle, Handle, Middle, 1130, steps: 20);
        player.See("Points");
        player.Miss("Bomb");
        player.Drag(Middle, 1186, Middle, Handle + 40, steps: 20);
        player.See("Bomb");

        player.Tap("Plain");
        player.Tap("Coral");
        player.TapAt(78, 180);
        player.SeeColor(78, 180, Look.Coral);
        player.End();
    }

    /// <summary>Placed, coloured, kept with a star, and placed again from the favourites.</summary>
    [Play]
    private static void A_coloured_brick_becomes_a_favourite(Table table)
    {
        const float sheet = 1060, star = sheet + 64, gold = 316;
        var player = table.Exhibit("editors/brickbreaker");
        player.See("Publish");
        player.TapAt(62, 1500);
        player.Tap("Coral");
        player.TapAt(78, 180);
        player.SeeColor(78, 180, Look.Coral);
        // The check mark ends the placing.
        player.TapAt(680, 698);
        player.Miss("Special");

        player.TapAt(100, 180);
        player.TapAt(135, 294);
        player.See("Save as favorite");
        player.TapAt(gold, sheet + 268);
        player.SeeColor(78, 180, Look.Gold);
        player.TapAt(68, star);
        Thread.Sleep(600);
        player.TapAt(148, star);
        player.See("Saved");
        player.Tap("Coral");
        player.TapAt(78, 230);
        player.SeeColor(78, 230, Look.Gold);
        player.End();
    }
}
