namespace Velmora.Play;

internal static class FriendPlays
{
    [Play]
    private static void Two_players_meet_talk_about_a_game_and_part(Table table)
    {
        table.Host().Invite("Amara");
        var friend = table.Host().Invite("Kofi");
        var profile = friend.Ask("PlayerProfiles", new() { ["playerIDs"] = friend.Id }).Result["scriptData"]!["profiles"]![0]!;
        var (amara, kofi) = (table.GameOf("Amara"), table.GameOf("Kofi"));

        amara.Tap("Friends", 60);
        amara.See("Meet players");
        amara.TapAt(683, 42);
        amara.See("Your player ID");
        amara.TapAt(300, 730);
        amara.Type((string)profile["pvpId"]!);
        amara.Press("Return");
        amara.Tap("Follow");
        amara.See("You are now following");
        amara.Miss("You are now following");

        // What she says about one of his games, he reads on its page.
        amara.Tap("Bottom");
        amara.TapAt(330, amara.See("Share").Y);
        amara.Tap("Say something");
        amara.Type("Count them twice");
        amara.Press("Return");
        kofi.Tap("Games");
        kofi.Tap("Bottom");
        kofi.TapAt(330, kofi.See("Share").Y);
        kofi.See("Count them twice");

        amara.TapAt(375, 60);
        amara.Miss("Say something");
        amara.TapAt(61, 60);
        amara.Tap("Following");
        amara.Tap("Kofi");
        amara.See("Favourite games");
        amara.TapAt(632, 756);
        amara.Tap("Block Kofi");
        amara.Tap("Done");
        amara.See("Kofi Blocked");
    }
}
