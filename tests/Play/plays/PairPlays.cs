namespace Velmora.Play;

/// <summary>Two people on one server, each before a window of their own.</summary>
internal static class PairPlays
{
    [Play]
    private static void Two_people_duel_each_other(Table table)
    {
        foreach (var name in new[] { "Mei", "Ben" }) table.Host().Invite(name);
        var (mei, ben) = (table.GameOf("Mei"), table.GameOf("Ben"));
        ben.See("Your duels", 60);

        // Mei chooses the game, and then Ben.
        mei.Tap("Games", 60);
        mei.Tap("Bottom");
        mei.Tap("Duel");
        mei.Tap("Ben");
        mei.Tap("Play");
        Thread.Sleep(3000);
        throw new Disappointment("look");
    }
}
