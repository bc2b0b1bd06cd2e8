namespace Velmora.Play;

internal static class EditorPlays
{
    /// <summary>By eye and hand, in the corner of the stock level that is free.</summary>
    [Play]
    private static void A_brick_is_placed_moved_and_deleted(Table table)
    {
        var player = table.Exhibit("editors/brickbreaker");
        player.See("+1000");
        player.TapAt(62, 1500);
        player.Tap("Mint");
        player.TapAt(75, 177);
        player.SeeColor(125, 180, Look.Mint);
        // The check mark ends the placing and puts the drawer away.
        player.TapAt(680, 698);
        player.Miss("Special");

        player.TapAt(100, 177);
        player.Drag(100, 177, 100, 1127);
        player.SeeColor(125, 1130, Look.Mint);
        // Wider by its right handle, then away with it.
        player.Drag(159, 1127, 209, 1127);
        player.SeeColor(175, 1130, Look.Mint);
        player.TapAt(65, 1212);
        player.See("Not saved yet");
        player.Drag(400, 1200, 400, 1100);
        player.TapAt(160, 1390);
    }
}
