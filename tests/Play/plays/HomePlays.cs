namespace Velmora.Play;

internal static class HomePlays
{
    [Play(Long = true)]
    private static void A_newcomer_finds_the_robots_invitation_at_home(Table table)
    {
        var player = table.Game();
        GamePlays.Arrive(player);
        GamePlays.PlayRound(player);
        player.Tap("Claim");
        // The page is visible behind the result, which accepts taps until it has closed.
        player.SeeStill("Best this week");
        // The back button of the first game leads to the home screen.
        player.TapAt(61, 60);
        player.See("wants to play", 30);
        player.Tap("Accept");
        player.Tap("Accept");
        GamePlays.Answer(player);
        // The player chooses the next game, whoever has won.
        player.See("Now you choose", 40);
        // Close the popup. The duel must still be listed on the home screen. Tap the position, because the score behind "Later" makes it
        // hard to read.
        player.TapAt(196, 1286);
        player.Miss("Now you choose");
        player.TapAt(61, 60);
        player.TapAt(195, player.See("Your duels").Y + 279);
        player.See("Now you choose", 40);
        player.Tap("Choose Game");
        player.Tap("Sheep");
        player.Tap("How to play");
    }

    [Play]
    private static void A_swipe_offers_to_mute_a_duel(Table table)
    {
        var player = table.Exhibit("home/duels");
        SlideToMute(player, "Jonas");
        player.Tap("Cancel");
        player.Miss("Cancel");
        player.See("Jonas");
    }

    /// <summary>Opens the question whether to mute a duel, starting from the home screen.</summary>
    internal static void SlideToMute(Player player, string opponent)
    {
        player.Tap("See all");
        player.Miss("Goals");
        var row = player.See(opponent);
        player.Drag(500, row.Y, 330, row.Y);
        player.TapAt(650, row.Y);
        player.See("Cancel");
    }
}
