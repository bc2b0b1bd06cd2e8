namespace Velmora.Play;

internal static class EditorPlays
{
    /// <summary>Places, moves, widens and deletes a brick in a free corner of the stock level, and starts a trial round.</summary>
    [Play]
    private static void A_level_is_built_and_tried(Table table)
    {
        var player = table.Exhibit("editors/brickbreaker");
        player.See("+1000");
        PlaceMintBrick(player);

        player.TapAt(100, 177);
        player.Drag(100, 177, 100, 1127);
        player.SeeColor(125, 1130, Look.Mint);
        // Drag the right handle to make it wider, then delete it.
        player.Drag(159, 1127, 209, 1127);
        player.SeeColor(175, 1130, Look.Mint);
        player.TapAt(65, 1212);
        // Start a trial round with the remaining level.
        player.TapAt(680, 1390);
        player.Miss("Publish");
        player.Drag(375, 900, 450, 900);
        player.TapAt(60, 60);
        // The tutorial opens until the player has saved a first level.
        player.SeeStill("Pick a brick");
        player.TapAt(680, 202);
        player.See("Publish");
    }

    /// <summary>Saves a level on a real server, leaves the editor and opens the level again.</summary>
    [Play]
    private static void A_level_waits_for_its_maker(Table table)
    {
        table.Host().Invite("Amara", 200);
        var player = table.GameOf("Amara");
        LabPlays.Make(player, "Brick Breaker");
        player.See("Publish", 40);
        Thread.Sleep(3000);

        PlaceMintBrick(player);

        // Change the colour and add it to the favourites.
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
        // Nothing has changed, so the editor must close without a question.
        Thread.Sleep(3000);
        player.TapAt(61, 58);
        player.See("New game");
    }

    /// <summary>The window closes without asking whether to save.</summary>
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
        player.See("Not saved yet", 60);
        player.TapAt(375, 852);
        player.See("Publish", 60);
        player.SeeColor(125, 180, Look.Mint, 40);
    }

    private static void PlaceMintBrick(Player player)
    {
        player.TapAt(62, 1500);
        player.Tap("Mint");
        // Wait until the camera shows the whole grid.
        Thread.Sleep(1000);
        player.TapAt(75, 177);
        player.SeeColor(125, 180, Look.Mint);
        // The check mark ends the placing of bricks and closes the drawer.
        player.TapAt(680, 1097);
        player.Miss("Special");
    }
}
