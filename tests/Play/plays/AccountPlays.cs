namespace Velmora.Play;

internal static class AccountPlays
{
    private const float BackX = 61, MenuX = 708, TopY = 50;

    [Play]
    private static void A_player_finds_an_account_again_after_leaving_it(Table table)
    {
        var player = table.Game();
        GamePlays.Arrive(player);
        GamePlays.PlayRound(player);
        player.See("Top scores");
        player.TapAt(BackX, TopY);
        player.Tap("Friends");
        player.Miss("That's all of them");

        player.TapAt(MenuX, TopY);
        player.Tap("Account");
        player.Tap("you@example.com");
        player.Type("marzipan@example.com");
        player.Press("Tab");
        player.Type("nougat");
        player.Press("Tab");
        player.Type("nougat");
        player.Press("Return");
        player.Miss("Your account");

        player.TapAt(MenuX, TopY);
        player.Tap("Account");
        player.See("marzipan@example.com");
        player.Tap("Log out");
        player.Tap("I have an account", 30);
        player.See("Welcome back");
        player.Type("marzipan@example.com");
        player.Press("Return");
        player.Type("wrong");
        player.Press("Return");
        player.See("do not match");
        player.Miss("do not match");
        player.Type("nougat");
        player.Press("Return");
        player.See("Game Lab", 30);
    }
}
