namespace Velmora.Play;

internal static class DrawerPlays
{
    private const float Middle = 375,
        Handle = 786;

    [Play]
    private static void The_drawer_follows_a_finger_and_a_brick_from_it_is_placed(Table table)
    {
        var player = table.Exhibit("editors/brickbreaker");
        player.See("Publish");
        // The closed drawer shows only icons.
        player.TapAt(62, 1500);
        player.See("Special");
        player.Tap("Special");
        player.See("Bomb");

        // Drag the drawer down to one row, and up again.
        player.Drag(Middle, Handle, Middle, 1130, steps: 20);
        player.See("Points");
        player.Miss("Bomb");
        player.Drag(Middle, 1186, Middle, Handle + 40, steps: 20);
        player.See("Bomb");

        player.Tap("Plain");
        player.Tap("Coral");
        // Wait until the camera shows the whole grid.
        Thread.Sleep(1000);
        player.TapAt(78, 180);
        player.SeeColor(78, 180, Look.Coral);
        player.TapAt(78, 980);
        player.SeeColor(78, 980, Look.Coral);
        player.End();
    }
}
