namespace Velmora.Play;

internal static class LabPlays
{
    private const int LevelFive = 200;

    /// <summary>The whole road: built, played, published, found by somebody else, and made into another one.</summary>
    [Play]
    private static void A_game_is_made_published_found_and_remixed(Table table)
    {
        table.Host().Invite("Amara", LevelFive);
        table.Host().Invite("Kofi", LevelFive);
        var amara = table.GameOf("Amara");

        ChooseBricks(amara);
        amara.Tap("Big Fish");
        amara.Tap("Create Game");
        amara.Tap("Publish", 40);
        amara.See("to enable Publishing");
        amara.TapAt(375, 795);
        amara.See("Preview of Your Game", 40);
        Thread.Sleep(1000);
        amara.TapAt(450, 932);
        amara.Type("Fish Supper");
        amara.TapAt(375, 1190);
        amara.Type("It swims past");
        amara.TapAt(375, 1456);
        amara.See("Ready to Launch", 40);
        amara.Tap("Publish");
        amara.See("Your stall is open", 40);

        var kofi = table.GameOf("Kofi");
        kofi.Tap("Games", 60);
        kofi.See("Puzzle corner", 30);
        kofi.Wheel(375, 900, 6);
        kofi.See("Fish Supper", 30);
        // The rows glide to their rest.
        Thread.Sleep(1000);
        kofi.Tap("Fish Supper");
        kofi.See("Top scores", 30);
        kofi.See("It swims past");
        kofi.Tap("Remix");
        kofi.Tap("Create Remix");
        // His first time in an editor.
        kofi.See("Pick a brick", 40);
        kofi.TapAt(680, 202);
        kofi.Miss("Pick a brick");
        kofi.TapAt(61, 59);
        kofi.See("Save your changes");
        kofi.TapAt(375, 864);
        kofi.See("Made by players", 40);
        kofi.Tap("Fish Supper");
        kofi.See("Remix of");
        kofi.See("Edit");
    }

    internal static void ChooseBricks(Player player) => Choose(player, "Brick Breaker");

    /// <summary>The first visit to the Game Lab, up to the themes for a game of that kind.</summary>
    internal static void Choose(Player player, string kind)
    {
        player.Tap("Game Lab", 60);
        player.See("Build your own game");
        for (var page = 0; page < 3; page++)
        {
            player.Tap("Next");
            Thread.Sleep(500);
        }
        player.Tap("Let's build");
        player.Tap(kind);
    }
}
