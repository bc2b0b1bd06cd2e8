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
        Publish(amara, "Fish Supper", "It swims past");

        var kofi = table.GameOf("Kofi");
        Find(kofi, "Fish Supper");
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

    /// <summary>From the end of the trial that a game has to stand.</summary>
    internal static void Publish(Player player, string title, string description)
    {
        player.See("Preview of Your Game", 60);
        Thread.Sleep(1000);
        player.TapAt(450, 932);
        player.Type(title);
        player.TapAt(375, 1190);
        player.Type(description);
        player.TapAt(375, 1456);
        player.See("Ready to Launch", 40);
        player.Tap("Publish");
        player.See("Your stall is open", 40);
    }

    /// <summary>Somebody else opens the page of a published game.</summary>
    internal static void Find(Player player, string title)
    {
        player.Tap("Games", 60);
        player.See("Puzzle corner", 30);
        player.Wheel(375, 900, 6);
        player.See(title, 30);
        // The rows glide to their rest.
        Thread.Sleep(1000);
        player.Tap(title);
        player.See("Top scores", 30);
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
