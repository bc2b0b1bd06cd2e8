namespace Velmora.Play;

internal static class CarRacingPlays
{
    private const float Left = 135,
        Right = 615,
        Arrows = 1430;

    /// <summary>The car starts by itself, the arrow buttons light up when pressed, and the first bend earns points.</summary>
    [Play]
    private static void A_car_takes_the_first_bend(Table table)
    {
        var player = table.Exhibit("games/racing");
        player.SeeColor(Right - 70, Arrows, Look.Cream, 20);
        player.Hold(Right, Arrows);
        player.SeeColor(Right - 70, Arrows, Look.Gold);
        player.LetGo();
        player.SeeColor(Right - 70, Arrows, Look.Cream);
        // Steering left and right in turn keeps the car on the road for a while.
        player.Until(
            20,
            "the car earns points",
            () =>
            {
                for (var turn = 0; turn < 3; turn++)
                {
                    player.Hold(Left, Arrows);
                    player.LetGo();
                    player.Hold(Right, Arrows);
                    player.LetGo();
                }
                return player.Read(300, 20, 170, 80).Trim() is "" or "0" ? null : "";
            }
        );
    }

    /// <summary>In the editor, dragging the golden arrow at the end of the road adds and removes road.</summary>
    [Play]
    private static void A_road_follows_the_finger(Table table)
    {
        var player = table.Exhibit("editors/racing");
        player.SeeColor(350, 962, Look.Gold);
        player.Drag(375, 962, 575, 962);
        player.SeeColor(542, 962, Look.Gold);
        player.SeeColor(375, 962, Look.Mint);
        player.Drag(567, 962, 365, 962);
        player.SeeColor(350, 962, Look.Gold);
    }

    /// <summary>
    /// Builds a race, completes a trial round and publishes it. The road is straight, so that the car reaches the finish without
    /// steering.
    /// </summary>
    [Play]
    private static void A_road_is_drawn_raced_and_published(Table table)
    {
        var amara = LabPlays.InviteMakers(table);
        LabPlays.Make(amara, "Car Race", "Open Field");
        amara.SeeColor(350, 385, Look.Gold, 60);
        Thread.Sleep(2000);
        amara.Drag(375, 385, 375, 178);
        // The view must follow the new end of the road.
        amara.SeeColor(350, 793, Look.Gold, 15);

        LabPlays.TryChanges(amara);
        amara.See("Bonus", 60);
        amara.Tap("Continue");
        LabPlays.PublishTried(amara, "Long Straight", "Hands off the wheel");

        LabPlays.Discover(table.GameOf("Kofi"), "Long Straight", "Hands off the wheel");
    }
}
