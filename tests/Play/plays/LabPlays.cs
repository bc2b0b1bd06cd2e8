namespace Velmora.Play;

internal static class LabPlays
{
    private const int LevelFive = 200;

    /// <summary>Builds a game, completes a trial round and publishes it. Another player finds it and makes a remix.</summary>
    [Play]
    private static void A_game_is_made_published_found_and_remixed(Table table)
    {
        var amara = InviteMakers(table);

        Make(amara, "Brick Breaker", "Big Fish");
        Publish(amara, "Fish Soup", "It swims past");

        var kofi = table.GameOf("Kofi");
        Discover(kofi, "Fish Soup", "It swims past");
        kofi.Tap("Remix");
        kofi.Tap("Create Remix");
        // The tutorial opens, because Kofi has not used an editor before.
        kofi.SeeStill("Pick a brick", 40);
        kofi.TapAt(680, 202);
        kofi.Miss("Pick a brick");
        kofi.TapAt(61, 59);
        kofi.See("Save your changes");
        kofi.TapAt(375, 809);
        kofi.See("Made by players", 40);
        kofi.Tap("Fish Soup");
        kofi.See("Remix of");
        kofi.See("Edit");
    }

    /// <summary>Builds and publishes a puzzle. Another player finds it, solves it and makes a remix.</summary>
    [Play(Long = true)]
    private static void A_jigsaw_is_made_tried_published_solved_and_remixed(Table table)
    {
        var amara = InviteMakers(table);

        Make(amara, "Jigsaw", "Wild Friends");
        amara.See("Publish", 40);
        amara.Miss("Loading", 40);
        amara.TapAt(680, 1390);
        LogicPlays.PutTogetherFourPieces(amara);
        Publish(amara, "Who Hides Here", "Four large pieces");

        var kofi = table.GameOf("Kofi");
        Discover(kofi, "Who Hides", "Four large pieces");
        kofi.Tap("Play");
        // Kofi has not seen the instructions of this game yet.
        kofi.Tap("Next", 40);
        kofi.See("No idea");
        kofi.Tap("Play");
        LogicPlays.PutTogetherFourPieces(kofi);
        kofi.Tap("Claim", 40);
        kofi.Tap("Remix");
        kofi.Tap("Create Remix");
        kofi.See("Choose the pictures", 60);
        kofi.TapAt(680, 202);
        kofi.Miss("Choose the pictures");
    }

    /// <summary>
    /// Makes a puzzle from a photo and saves it on a real server. It must still be there after the editor was opened again.
    /// </summary>
    [Play(Long = true)]
    private static void A_photo_becomes_a_jigsaw_and_stays_one(Table table)
    {
        table.Host().Invite("Amara", LevelFive);
        OptionPlays.PutPhoto(Path.Combine(table.Home, "Amara"));
        var player = table.GameOf("Amara");
        Make(player, "Jigsaw", "Your Photos");
        player.Tap("Add pictures", 40);
        player.Tap("holiday.png");
        player.Tap("Use this photo");
        player.Miss("Cut it to size");
        player.Tap("Use this one");
        player.SeeColor(210, 200, "#FF0000", 15);
        player.SeeColor(540, 200, "#0000FF");
        player.TapAt(443, 58);
        // The mark at the top that shows that the game is saved. It is visible when no popup covers it.
        player.SeeColor(120, 81, Look.Mint, 40);
        player.TapAt(61, 58);
        player.See("Made by players", 40);
        player.Tap("My new game");
        player.Tap("Edit");
        player.See("Publish", 40);
        player.SeeColor(110, 400, "#FF0000", 15);
        player.SeeColor(640, 400, "#0000FF");
    }

    /// <summary>Builds a level from nothing and publishes it. The maker deletes it while another player is playing it.</summary>
    [Play(Long = true)]
    private static void A_level_from_nothing_is_played_by_others_until_it_is_deleted(Table table)
    {
        var amara = InviteMakers(table);
        Make(amara, "Brick Breaker", "From scratch");
        amara.See("Publish", 60);
        amara.Miss("Loading", 60);
        amara.TapAt(62, 1500);
        amara.Tap("Mint", 40);
        amara.TapAt(375, 177);
        amara.SeeColor(400, 180, Look.Mint, 40);
        amara.TapAt(680, 1097);
        amara.Miss("Special", 40);

        amara.TapAt(680, 1390);
        amara.Miss("Publish", 40);
        HitTheBrick(amara);
        amara.See("Publish", 60);
        Thread.Sleep(2000);
        Publish(amara, "One Brick", "Hit it");

        var kofi = table.GameOf("Kofi");
        Discover(kofi, "One Brick", "Hit it");
        kofi.Tap("Play");
        kofi.Tap("Next", 40);

        amara.TapAt(680, 474);
        amara.Tap("Edit", 40);
        amara.Tap("Delete", 40);
        amara.See("Keep it", 40);
        amara.TapAt(375, 1053);
        amara.See("What will you make", 40);

        // Kofi can finish his round, and its result counts.
        kofi.Tap("Play");
        HitTheBrick(kofi);
        kofi.Tap("Claim", 40);
        kofi.Glimpse("This game is gone");
        kofi.See("Made by players");
        kofi.Miss("One Brick");
    }

    /// <summary>Shoots straight up at the only brick.</summary>
    private static void HitTheBrick(Player player)
    {
        player.SeeColor(400, 180, Look.Mint, 40);
        // Wait until the ball lies on the paddle.
        Thread.Sleep(3000);
        player.Drag(375, 900, 375, 960);
        player.See("Continue", 60);
        Thread.Sleep(1000);
        player.Tap("Continue");
    }

    /// <summary>Creates two players who can use the Game Lab, and starts Amara's game.</summary>
    internal static Player InviteMakers(Table table)
    {
        table.Host().Invite("Amara", LevelFive);
        table.Host().Invite("Kofi", LevelFive);
        return table.GameOf("Amara");
    }

    /// <summary>Publishes a game from its editor. The game was not saved before.</summary>
    private static void Publish(Player player, string title, string description)
    {
        player.Tap("Publish", 40);
        player.See("to enable Publishing", 40);
        player.TapAt(375, 878);
        PublishTried(player, title, description);
    }

    /// <summary>Tries to publish a changed level, which leads to a trial round.</summary>
    internal static void TryChanges(Player player)
    {
        player.Tap("Publish");
        player.SeeStill("You have made changes");
        Thread.Sleep(150);
        player.TapAt(375, 878);
        player.Miss("Publish");
    }

    /// <summary>Publishes a game after its trial round was completed.</summary>
    internal static void PublishTried(Player player, string title, string description)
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

    /// <summary>Finds a published game in the lists.</summary>
    /// <param name="title">The readable part of the title. The portrait of the maker covers the letters from the tenth on.</param>
    internal static void Discover(Player player, string title, string description)
    {
        GamePlays.OpenGames(player);
        player.See("Worth a visit", 30);
        player.Wheel(375, 900, 9);
        player.See(title, 30);
        // Wait until the list stops scrolling.
        Thread.Sleep(1000);
        player.Tap(title);
        player.See("Best this week", 30);
        player.See(description);
    }

    /// <summary>Creates a first game, from the home screen to its editor.</summary>
    /// <param name="theme">Name of the theme. Null for the theme that is selected already.</param>
    internal static void Make(Player player, string kind, string? theme = null)
    {
        // Tap the position of the button, because a banner also contains the words "Game Lab".
        player.See("Duels", 60);
        player.TapAt(675, 1490);
        player.See("Build your own game");
        for (var page = 0; page < 3; page++)
        {
            player.Tap("Next");
            Thread.Sleep(500);
        }
        player.Tap("Let's build");
        player.Tap(kind);
        if (theme != null)
            player.Tap(theme);
        player.Tap("Create Game");
    }
}
