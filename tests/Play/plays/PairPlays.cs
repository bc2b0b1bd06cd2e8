namespace Velmora.Play;

/// <summary>Two people on one server, each before a window of their own.</summary>
internal static class PairPlays
{
    [Play]
    private static void Two_people_duel_each_other(Table table)
    {
        foreach (var name in new[] { "Mei", "Ben" }) table.Host().Invite(name);
        var (mei, ben) = (table.GameOf("Mei"), table.GameOf("Ben"));
        foreach (var player in new[] { mei, ben })
        {
            // The first daily reward explains what coins are for.
            player.Tap("Claim", 60);
            player.See("decorate your profile");
            player.TapAt(375, 1250);
            player.Miss("decorate your profile");
        }

        // Mei chooses the game.
        mei.Tap("Games");
        mei.Tap("Bottom");
        mei.Tap("Duel");
        mei.Tap("Ben");
        mei.Tap("Play");
        Thread.Sleep(3000);
        throw new Disappointment("look");
    }
}
