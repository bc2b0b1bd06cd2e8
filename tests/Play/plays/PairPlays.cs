namespace Velmora.Play;

/// <summary>Two people on one server, each before a window of their own.</summary>
internal static class PairPlays
{
    [Play]
    private static void Two_people_duel_each_other(Table table)
    {
        var (mei, ben) = (table.GameOf("mei"), table.GameOf("ben"));
        Parallel.Invoke(() => Settle(mei), () => Settle(ben));
        mei.Tap("Duel");
        mei.See("Surprise me");
        // Who is there comes first among the best matches.
        Thread.Sleep(2500);
        mei.TapAt(106, 540);
        mei.Tap("Play");
        GamePlays.Answer(mei);

        ben.TapAt(61, 60);
        ben.Tap("Duels");
        ben.See("Your duels");
        Thread.Sleep(1500);
        // The latest invitation stands before the robot's.
        ben.TapAt(195, 756);
        ben.See("Decline");
        ben.Tap("Accept");
        GamePlays.Answer(ben);

        // Each had the third round, and with it a new level.
        Parallel.ForEach([mei, ben], player =>
        {
            player.Tap("Claim", 30);
            player.Tap("Keep playing");
        });
        // Both see the same two scores, each their own first.
        mei.Until(15, "both see the same result", () => Scores(mei) is [var hers, var his] && Scores(ben) is [var own, var other]
            && (hers, his) == (other, own) ? "" : null);
    }

    private static string[] Scores(Player player) =>
        [.. player.Read(0, 1180, Look.Width, 200).Split(' ').Where(word => word.Length >= 3 && word.All(char.IsAsciiDigit))];

    /// <summary>Two rounds, so that nobody is a stranger to the fair.</summary>
    private static void Settle(Player player)
    {
        GamePlays.Arrive(player);
        for (var round = 0; round < 2; round++)
        {
            GamePlays.PlayRound(player);
            player.Tap("Claim");
            player.See("Still free");
        }
    }
}
