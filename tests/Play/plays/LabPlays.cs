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

    /// <summary>From an empty field to a game that others play; then it is taken away while somebody plays it.</summary>
    [Play]
    private static void A_level_from_nothing_is_played_by_others_until_it_is_deleted(Table table)
    {
        table.Host().Invite("Amara", LevelFive);
        table.Host().Invite("Kofi", LevelFive);
        var amara = table.GameOf("Amara");
        ChooseBricks(amara);
        amara.Tap("From scratch");
        amara.Tap("Create Game");
        amara.See("Publish", 60);
        amara.Miss("Loading", 60);
        amara.TapAt(62, 1500);
        amara.Tap("Mint", 40);
        amara.TapAt(375, 177);
        amara.SeeColor(400, 180, Look.Mint, 40);
        amara.TapAt(680, 698);
        amara.Miss("Special", 40);

        amara.TapAt(680, 1390);
        amara.Miss("Publish", 40);
        HitTheBrick(amara);
        amara.See("Publish", 60);
        Thread.Sleep(2000);
        amara.Tap("Publish");
        amara.See("to enable Publishing", 40);
        amara.TapAt(375, 795);
        amara.See("Preview of Your Game", 60);
        Thread.Sleep(1000);
        amara.TapAt(450, 932);
        amara.Type("One Brick");
        amara.TapAt(375, 1190);
        amara.Type("Hit it");
        amara.TapAt(375, 1456);
        amara.See("Ready to Launch", 60);
        Thread.Sleep(1000);
        amara.Tap("Publish");
        amara.See("Your stall is open", 60);

        var kofi = table.GameOf("Kofi");
        kofi.Tap("Games", 60);
        kofi.See("Puzzle corner", 60);
        kofi.Wheel(375, 900, 6);
        kofi.See("One Brick", 60);
        Thread.Sleep(1000);
        kofi.Tap("One Brick");
        kofi.See("Top scores", 60);
        kofi.Tap("Play");
        kofi.Tap("Next", 40);

        amara.TapAt(680, 474);
        amara.Tap("Edit", 40);
        amara.Tap("Delete", 40);
        amara.See("Keep it", 40);
        amara.TapAt(375, 1053);
        amara.See("What will you make", 40);

        // His round goes on as if nothing had happened.
        kofi.Tap("Play");
        HitTheBrick(kofi);
        kofi.See("Your best yet", 40);
        kofi.See("3,100");
    }

    /// <summary>Straight up, where the only one is.</summary>
    private static void HitTheBrick(Player player)
    {
        player.SeeColor(400, 180, Look.Mint, 40);
        // The ball lies on the paddle a moment later.
        Thread.Sleep(3000);
        player.Drag(375, 900, 375, 960);
        player.See("Continue", 60);
        Thread.Sleep(1000);
        player.Tap("Continue");
    }

    /// <summary>The first visit to the Game Lab, up to the themes for a level of bricks.</summary>
    internal static void ChooseBricks(Player player)
    {
        player.Tap("Game Lab", 60);
        player.See("Build your own game");
        for (var page = 0; page < 3; page++)
        {
            player.Tap("Next");
            Thread.Sleep(500);
        }
        player.Tap("Let's build");
        player.Tap("Brick Breaker");
    }
}
