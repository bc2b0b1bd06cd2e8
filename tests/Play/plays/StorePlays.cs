namespace Velmora.Play;

internal static class StorePlays
{
    private const float BackX = 61,
        TopY = 50;

    [Play(Long = true)]
    private static void A_newcomer_buys_a_token_and_a_hat_and_gets_a_token_for_a_video(Table table)
    {
        var player = table.Game();
        GamePlays.Arrive(player);
        for (var round = 0; round < 2; round++)
        {
            GamePlays.PlayRound(player);
            player.Tap("Claim");
            player.Miss("Claim");
        }
        player.TapAt(BackX, TopY);
        player.Tap("Store");
        player.See("One more go");
        // A new player has 200 coins.
        player.TapAt(604, 704);
        player.Until(10, "160 coins are left", () => player.Read(325, 128, 90, 46, alone: true).StartsWith("160") ? "" : null);

        player.Tap("Look");
        player.See("Get more");
        player.TapAt(112, 880);
        player.See("Party hat");
        player.TapAt(593, 1460);
        player.Miss("Party hat");
        player.Tap("Save");
        player.Miss("Save");
        player.End();

        player = table.Game();
        player.Tap("Store", 30);
        player.Tap("Look");
        player.Tap("My stuff");
        // The gold frame shows that the player wears the hat, which is the last of five items.
        player.SeeColor(268, 1170, Look.Gold);

        player.TapAt(BackX, TopY);
        player.See("Replay tokens");
        player.Drag(600, 360, 150, 360);
        player.Tap("Watch");
        player.Miss("Replay tokens");
        player.See("Replay tokens", 30);
        // The button now shows the time until tomorrow.
        player.Miss("Watch");
    }
}
