namespace Velmora.Play;

internal static class FriendPlays
{
    // Of the card in the player browser.
    private const float BlockX = 592, BlockY = 764;

    [Play]
    private static void Two_players_meet_talk_about_a_game_and_part(Table table)
    {
        table.Host().Invite("Amara");
        table.Host().Invite("Kofi");
        var (amara, kofi) = (table.GameOf("Amara"), table.GameOf("Kofi"));
        // The day begins with its reward.
        foreach (var player in new[] { amara, kofi }) player.Tap("Claim", 40);
        amara.Miss("Daily rewards");
        // Its coins fly, and then a word about them comes and goes.
        Thread.Sleep(5000);
        amara.Tap("Friends");
        amara.Tap("Meet players");
        amara.See("Kofi");
        amara.Tap("Follow");
        amara.See("You are now following");
        amara.Miss("You are now following");

        // What she says about one of his games, he reads on its page.
        amara.Tap("Sheep");
        amara.Tap("Talk");
        amara.Tap("Say something");
        amara.Type("Count them twice");
        amara.Press("Return");
        kofi.Tap("Games", 40);
        kofi.Tap("Sheep");
        kofi.TapAt(330, kofi.See("Share").Y);
        kofi.See("Count them twice");

        amara.TapAt(375, 60);
        amara.Miss("Say something");
        amara.TapAt(61, 60);
        amara.See("Meet players");
        amara.TapAt(BlockX, BlockY);
        amara.Tap("Block Kofi");
        amara.Tap("Done");
        amara.See("Kofi Blocked");
        amara.Miss("Kofi Blocked");
    }
}
