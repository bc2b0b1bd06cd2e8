/*
 * Checks the options shown before a round: choosing and buying a background, using a photo, and
 * playing a duel on the challenger's photo. Each player first arrives or is invited, then the
 * database or the picture folder is prepared, and a game is opened to make the choice. Results are
 * read from the screen, as coins, as differences between previews or as the two colours of a test
 * photo. Games are closed and opened again to see that a choice was kept.
 */
using SkiaSharp;

namespace Velmora.Play;

internal static class OptionPlays
{
    /// <summary>
    /// Positions in the list of choices, in game units. Cells lie side by side, so the third cell
    /// of a row is at 69 + 2 * 102 = 273.
    /// </summary>
    private const float FirstCellX = 69,
        CellWidth = 102,
        FirstRowY = 866,
        SecondRowY = 1090,
        PhotoX = 553,
        TicketX = 594,
        TicketY = 1342;

    [Play]
    private static void A_player_changes_a_game_buys_a_ground_for_it_and_keeps_it(Table table)
    {
        var player = table.Game();
        GamePlays.Arrive(player);
        player.End();
        // Favour fills its rows from the player table, so it comes after the player has arrived.
        Favour(table);

        player = table.Game();
        OpenOptions(player);
        // The preview must show each choice.
        var stock = Preview(player);
        player.TapAt(FirstCellX + 2 * CellWidth, FirstRowY);
        SeeAnother(player, stock);
        player.Tap("Reset");
        player.Until(5, "the game is as it was", () => Player.Distance(Preview(player), stock) < 0.01 ? "" : null);

        // Wait until the list of choices has opened again.
        Thread.Sleep(1000);

        // A background that the player does not own must be bought first. Several taps on the button must buy it only once.
        player.TapAt(FirstCellX + 6 * CellWidth, SecondRowY);
        player.See("Yours in this game");
        SeeAnother(player, stock);
        player.Tap("Play");
        for (var press = 0; press < 4; press++)
            player.TapAt(TicketX, TicketY);
        player.Miss("Yours in this game");
        // The player had 1000 coins and the background costs 250. A second purchase would leave
        // 500.
        player.Until(5, "750 coins are left", () => Coins(player) == "750" ? "" : null);
        player.Tap("Play");
        player.Miss("Make it yours");
        player.Tap("Yes");
        player.End();

        player = table.Game();
        OpenOptions(player);
        // The bought background is now listed before those for sale.
        player.TapAt(FirstCellX + 5 * CellWidth, SecondRowY);
        SeeAnother(player, stock);
        // Choosing the bought background again must cost nothing.
        if (Coins(player) != "750")
            throw new Disappointment($"{Coins(player)} coins instead of 750");
        player.Tap("Play");
        player.Miss("Make it yours");
        player.End();
    }

    [Play]
    private static void A_player_plays_on_a_picture_of_their_own_and_finds_it_again(Table table)
    {
        // Puts a file that only has the name of a picture next to the real photo. Choosing it must
        // show the loading message for a moment but never lead to cutting.
        File.WriteAllText(Path.Combine(PutPhoto(table.Home), "broken.png"), "no picture at all");
        var player = table.Game();
        GamePlays.Arrive(player);
        player.End();
        Favour(table);

        player = table.Game();
        OpenOptions(player, "Sheep Count");
        player.Tap("Back Image");
        player.See("Your picture here");
        player.TapAt(FirstCellX, FirstRowY);
        player.Tap("broken.png");
        player.Glimpse("loading the image");
        player.Miss("loading the image");
        player.Miss("Cut it to size");
        Thread.Sleep(500);
        TakePhoto(player);
        player.Tap("Play");
        player.Miss("Make it yours");
        SeeBoard(player);
        player.End();

        player = table.Game();
        OpenOptions(player, "Sheep Count");
        player.Tap("Back Image");
        // The photo must be in the list after a restart. Its upper half is red, so the check looks
        // 25 above the middle of the cell.
        player.SeeColor(PhotoX, FirstRowY - 25, "#FF0000");
        player.TapAt(PhotoX, FirstRowY);
        SeeGround(player);
        player.End();
    }

    [Play]
    private static void Somebody_else_plays_on_the_picture_of_the_challenger(Table table)
    {
        foreach (var name in new[] { "Ada", "Bruno" })
            table.Host().Invite(name);
        // Bruno is then the only match, even if the home screen has already suggested him.
        table.Change("DELETE FROM robot");
        // Only Ada gets the photo, so Bruno can see its colours only if it reaches him with the
        // duel.
        PutPhoto(Path.Combine(table.Home, "Ada"));
        var (ada, bruno) = (table.GameOf("Ada"), table.GameOf("Bruno"));
        bruno.See("Your duels", 30);
        GamePlays.ShowNumbers(ada);
        ada.Tap("Sheep");
        ada.Tap("Duel");
        ada.Tap("Bruno");
        ada.Tap("Play");
        ada.See("Make it yours");
        ada.Tap("Back Image");
        ada.See("Your picture here");
        TakePhoto(ada);
        ada.Tap("Play");
        ada.Miss("Make it yours");
        SeeBoard(ada);
        // Let the round run out. The invitation is sent with the score.
        ada.See("Bruno", 120);

        PairPlays.AcceptInvitation(bruno, "Ada");
        SeeBoard(bruno);
    }

    /// <summary>
    /// Saves a photo with a red left and a blue right half, and returns its folder. The two colours
    /// let the checks tell whether it was turned.
    /// </summary>
    internal static string PutPhoto(string home)
    {
        var photos = Path.Combine(home, "pictures");
        using var photo = new SKBitmap(900, 600);
        // After the player turns the photo clockwise, the red half is at the top.
        photo.Erase(SKColors.Red);
        photo.Erase(SKColors.Blue, new SKRectI(450, 0, 900, 600));
        Player.Save(photo, Path.Combine(photos, "holiday.png"));
        return photos;
    }

    /// <summary>
    /// Expects the list of background images to be open. It picks the photo, turns it once and
    /// accepts it, then checks the preview.
    /// </summary>
    private static void TakePhoto(Player player)
    {
        player.TapAt(FirstCellX, FirstRowY);
        player.Tap("holiday.png");
        player.Tap("Turn");
        Thread.Sleep(1000);
        player.Tap("Use this photo");
        player.Miss("Cut it to size");
        SeeGround(player);
    }

    /// <summary>
    /// Checks the preview in the options: red near its top and blue near its bottom prove that the
    /// photo is shown and turned.
    /// </summary>
    private static void SeeGround(Player player)
    {
        player.SeeColor(60, 240, "#FF0000", 15);
        player.SeeColor(60, 620, "#0000FF");
    }

    /// <summary>
    /// Checks the same two colours during the round, at places where the board leaves the
    /// background visible.
    /// </summary>
    private static void SeeBoard(Player player)
    {
        player.SeeColor(260, 205, "#FF0000", 15);
        player.SeeColor(744, 870, "#0000FF");
    }

    /// <summary>Gives the player some experience and coins, and marks the tutorials as seen.</summary>
    internal static void Favour(Table table) =>
        table.Change(
            """
            UPDATE player SET xp = 150, coins = 1000;
            INSERT INTO login_calendar (player, claimed, last) SELECT id, 1, unixepoch() / 86400 FROM player;
            INSERT INTO player_game (player, game, tutorial_seen) SELECT id, column1, 1 FROM player, (VALUES ('reflex'), ('counting')) WHERE true
                ON CONFLICT DO UPDATE SET tutorial_seen = 1;
            """
        );

    /// <summary>
    /// Leaves the player at the options before the round, where the preview and the list of choices
    /// are shown.
    /// </summary>
    private static void OpenOptions(Player player, string game = "Bottom")
    {
        player.Tap(game, 30);
        player.Tap("Play");
        player.See("Make it yours");
    }

    /// <summary>
    /// Reads the coins as text, so callers compare with a string such as "750".
    /// </summary>
    private static string Coins(Player player) => player.Read(510, 36, 100, 48);

    /// <summary>
    /// Copies the area of the preview from (40, 180), 660 wide and 480 high. The copy is needed
    /// because the screen is disposed of on return.
    /// </summary>
    private static SKBitmap Preview(Player player)
    {
        using var screen = player.Picture();
        var scale = screen.Width / Look.Width;
        using var part = new SKBitmap();
        screen.ExtractSubset(part, SKRectI.Round(SKRect.Create(40 * scale, 180 * scale, 660 * scale, 480 * scale)));
        return part.Copy();
    }

    /// <summary>
    /// Waits for a clear difference of more than 0.05. Previews count as equal only below 0.01, so
    /// slight noise passes for neither a change nor a new choice.
    /// </summary>
    private static void SeeAnother(Player player, SKBitmap before) =>
        player.Until(2, "the preview shows the choice", () => Player.Distance(Preview(player), before) > 0.05 ? "" : null);
}
