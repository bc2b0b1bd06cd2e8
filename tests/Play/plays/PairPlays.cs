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
        // Who is there comes first.
        mei.See("Surprise me");
        Thread.Sleep(2500);
        mei.TapAt(106, 540);
        mei.Tap("Play");
        GamePlays.Answer(mei);
        ben.TapAt(61, 60);
        ben.Tap("Duels");
        ben.See("Your duels");
        Thread.Sleep(2000);
        ben.TapAt(195, 756);
        Thread.Sleep(1500);
        ben.Tap("Accept");
        GamePlays.Answer(ben);
        for (var i = 0; i < 10; i++)
        {
            Thread.Sleep(500);
            ben.MoveTo(700, 1500);
            ben.Film();
            mei.Film();
        }
        mei.Tap("Claim");
        mei.Tap("Keep playing");
        Thread.Sleep(3000);
        throw new Disappointment("look");
    }

    /// <summary>A first round, so that nobody is a stranger to the fair.</summary>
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
