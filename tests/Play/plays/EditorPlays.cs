namespace Velmora.Play;

internal static class EditorPlays
{
    /// <summary>By eye and hand, in the corner of the stock level that is free.</summary>
    [Play]
    private static void A_level_is_built_and_tried(Table table)
    {
        var player = table.Exhibit("editors/brickbreaker");
        player.See("+1000");
        PlaceMintBrick(player);

        player.TapAt(100, 177);
        player.Drag(100, 177, 100, 1127);
        player.SeeColor(125, 1130, Look.Mint);
        // Wider by its right handle, then away with it.
        player.Drag(159, 1127, 209, 1127);
        player.SeeColor(175, 1130, Look.Mint);
        player.TapAt(65, 1212);
        // What is left can be tried.
        player.TapAt(680, 1390);
        player.Miss("Publish");
        player.Drag(375, 900, 450, 900);
        player.TapAt(60, 60);
        // Until a first level has been saved, the way to build one is shown.
        player.SeeStill("Pick a brick");
        player.TapAt(680, 202);
        player.See("Publish");
    }

    /// <summary>On a real server: saved, left, opened again.</summary>
    [Play]
    private static void A_level_waits_for_its_maker(Table table)
    {
        table.Host().Invite("Amara", 200);
        var player = table.GameOf("Amara");
        LabPlays.Make(player, "Brick Breaker");
        player.See("Publish", 40);
        Thread.Sleep(3000);

        PlaceMintBrick(player);

        // Another colour, and a star for it.
        player.TapAt(100, 177);
        Thread.Sleep(500);
        player.TapAt(135, 291);
        player.See("Hit Count");
        player.TapAt(318, 1320);
        player.SeeColor(125, 180, Look.Gold);
        player.TapAt(68, 1122);
        Thread.Sleep(700);
        player.TapAt(229, 1122);
        player.See("Saved");
        player.TapAt(443, 58);
        Thread.Sleep(3000);
        player.TapAt(61, 58);
        player.See("New game");
        player.Tap("My new game");
        player.Tap("Edit");
        player.See("Publish", 40);
        player.SeeColor(125, 180, Look.Gold, 15);
        // Nothing was changed: the way out asks nothing.
        Thread.Sleep(3000);
        player.TapAt(61, 58);
        player.See("New game");
    }

    /// <summary>Nobody was asked whether to save it.</summary>
    [Play]
    private static void A_closed_window_loses_no_level(Table table)
    {
        table.Host().Invite("Amara", 200);
        var player = table.GameOf("Amara");
        LabPlays.Make(player, "Brick Breaker");
        player.See("Publish", 40);
        player.Miss("Loading", 40);
        Thread.Sleep(2000);
        PlaceMintBrick(player);
        player.End();

        player = table.GameOf("Amara");
        player.See("It was not saved", 60);
        player.TapAt(375, 852);
        player.See("Publish", 60);
        player.SeeColor(125, 180, Look.Mint, 40);
    }

    private static void PlaceMintBrick(Player player)
    {
        player.TapAt(62, 1500);
        player.Tap("Mint");
        // The whole grid comes into view.
        Thread.Sleep(1000);
        player.TapAt(75, 177);
        player.SeeColor(125, 180, Look.Mint);
        // The check mark ends the placing and puts the drawer away.
        player.TapAt(680, 1097);
        player.Miss("Special");
    }
}
