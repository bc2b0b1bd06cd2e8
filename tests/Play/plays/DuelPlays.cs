namespace Velmora.Play;

internal static class DuelPlays
{
    [Play(Long = true)]
    private static void A_newcomer_duels_a_robot(Table table)
    {
        var player = table.Game();
        GamePlays.Arrive(player);
        for (var round = 0; round < 2; round++)
        {
            GamePlays.PlayRound(player);
            player.Tap("Claim");
            player.Miss("Claim");
        }
        player.End();

        // A robot has played the same game and sends an invitation.
        player = table.Game();
        player.Tap("Accept", 40);
        player.Tap("Accept");
        GamePlays.Answer(player);
        // The result brings ten points and the next level.
        player.Tap("Claim", 30);
        player.Tap("Keep playing");
        player.Tap("Choose Game", 20);
        player.Tap("Sheep");
        player.Tap("How to play");
        player.Tap("Next");
        player.Tap("Play");
        player.Miss("Play");
        player.End();

        // Leaving a game against a robot must not lose it.
        player = table.Game();
        player.TapAt(195, player.See("Your duels", 40).Y + 279);
        player.See("This week");
        player.TapAt(375, 1458);
        // The popup covers this text.
        player.Miss("This week");
        player.TapAt(375, 1458);
        player.Miss("Play");
        player.End();
    }
}
