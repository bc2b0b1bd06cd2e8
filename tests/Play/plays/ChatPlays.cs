namespace Velmora.Play;

internal static class ChatPlays
{
    [Play]
    private static void Two_players_talk(Table table)
    {
        var (amara, kofi) = (table.Host().Invite("Amara"), table.Host().Invite("Kofi"));
        amara.Duel(kofi);
        var (one, two) = (table.GameOf("Amara"), table.GameOf("Kofi"));
        one.See("Kofi", 40);
        two.See("Amara", 40);
        Thread.Sleep(3000);
        throw new Disappointment("look");
    }
}
