/*
 * Plays the account pages like a user: signing up, changing the photo, setting and changing a
 * password, logging out and logging in again. Each play starts the game through its Table, and a
 * second start continues with the data saved by the first, which is how the sign-up after a
 * finished round is reached. The steps build on each other, so each needs the page and the account
 * state that the previous ones left. The long play ends with a search for secrets in the saved
 * files and in the output of its runs.
 */
using System.Text;

namespace Velmora.Play;

internal static class AccountPlays
{
    /// <summary>
    /// BackX and MenuX are both used with TopY. PasswordY is the height of the password field on
    /// the login page.
    /// </summary>
    private const float BackX = 61,
        MenuX = 708,
        TopY = 50,
        PasswordY = 1165;

    [Play]
    private static void A_newcomer_is_asked_for_a_name_and_a_face(Table table)
    {
        var player = table.Game();
        GamePlays.Arrive(player);
        GamePlays.PlayRound(player);
        player.Tap("Claim");
        player.End();

        player = table.Game();
        player.See("What's your name", 40);
        player.Type("mia");
        player.Tap("Continue");
        player.Tap("Pick a portrait");
        // Wait until the next page has opened.
        player.TapAt(675, 720);
        player.Tap("Start Playing");
        player.Tap("Accept", 60);
        // The next tap goes to a fixed position and names no text to look for, so the page gets a
        // second to settle first.
        Thread.Sleep(1000);
        player.TapAt(689, 869);
        GamePlays.OpenGames(player);
        player.See("Play again");

        // Outside the sign-up, the same page has a button to go back.
        player.TapAt(MenuX, TopY);
        player.See("Mia");
        player.Tap("Change photo");
        player.See("Show your best face");
        player.TapAt(BackX, TopY);
        player.See("Play again");
    }

    [Play(Long = true)]
    private static void A_player_finds_an_account_again_after_leaving_it(Table table)
    {
        var player = table.Game();
        GamePlays.Arrive(player);
        GamePlays.PlayRound(player);
        player.Tap("Claim");
        player.See("Best this week");
        player.TapAt(BackX, TopY);
        // The robot's invitation opens first.
        player.Tap("Accept", 30);
        Thread.Sleep(1000);
        player.TapAt(689, 869);
        GamePlays.OpenGames(player);
        player.See("Play again");

        player.TapAt(MenuX, TopY);
        player.Tap("Account");
        player.Tap("you@example.com");
        player.Type("marzipan@example.com");
        player.Press("Tab");
        player.Type("nougat moon");
        player.Press("Tab");
        player.Type("nougat moon");
        player.Press("Return");
        player.Miss("Your account");

        player.TapAt(MenuX, TopY);
        player.Tap("Account");
        player.See("marzipan@example.com");
        // The address stays as it is and only the password changes. Saving this leads to a
        // question that takes the old password, answered wrongly first and then correctly.
        player.Tap("Leave empty to keep it");
        player.Type("toffee moon");
        player.Press("Tab");
        player.Type("toffee moon");
        player.Press("Return");
        player.See("Is it you");
        player.Type("wrong");
        player.Press("Return");
        // After the wrong password, the question opens again.
        Thread.Sleep(3000);
        // The first question shows the same words. Without the pause, this check could succeed on
        // the old one and the typing could start too early.
        player.See("Is it you");
        player.Type("nougat moon");
        player.Press("Return");
        player.Miss("Your account");

        player.TapAt(MenuX, TopY);
        player.Tap("Account");
        player.Tap("Log out");
        player.Tap("I have an account", 30);
        player.See("Welcome back");
        player.Type("marzipan@example.com");
        // Return moves on to the password, which is why the next text is typed without a tap.
        player.Press("Return");
        player.Type("wrong");
        player.Press("Return");
        player.Glimpse("do not match");
        player.Miss("do not match");

        player.Tap("I forgot my password");
        player.See("This game sends no mail");
        player.Tap("Done");
        player.Miss("This game sends no mail");
        player.TapAt(375, PasswordY);
        // The field may still hold the wrong password, so everything is selected and the typing
        // replaces it. Logging in with the new password then proves that the change was saved.
        player.Press("ctrl+a");
        player.Type("toffee moon");
        player.Press("Return");
        player.See("wants to play", 30);
        player.End();

        // A new player is asked for a name and a photo after the first round.
        player = table.Game();
        player.Tap("Later", 30);
        player.See("best face", 30);
        player.End();
        // The search comes after the last End, when the run has written its files and output.
        FindNoSecret(table);
    }

    /// <summary>Passwords, session tokens and keys must appear neither in the logs nor in any file except their own.</summary>
    private static void FindNoSecret(Table table)
    {
        // These files may contain their own secret. They are left out of the search, and their
        // whole content is searched for in all other files. A name that does not occur adds no
        // secret.
        string[] own = ["device", "server.key", "token.key"];
        var files = Directory.GetFiles(table.Home, "*", SearchOption.AllDirectories).ToLookup(file => own.Contains(Path.GetFileName(file)));
        var keys = files[true].ToLookup(file => Path.GetFileName(file), File.ReadAllText);
        string[] secrets = ["nougat moon", "toffee moon", "eyJ", .. own.SelectMany(name => keys[name])];
        // Latin1 turns every byte into one character, so binary files such as databases can be
        // searched as text too.
        var texts = files[false]
            .Select(file => (Name: file, Text: File.ReadAllText(file, Encoding.Latin1)))
            .Concat(table.Players.Select((player, run) => (Name: $"the output of run {run + 1}", Text: player.Output)));
        foreach (var (name, text) in texts)
        {
            foreach (var secret in secrets)
            {
                // The id of a device is the login of a guest account, so the server's database contains it.
                if (text.Contains(secret) && !(keys["device"].Contains(secret) && name.Contains("game.db")))
                    throw new Disappointment($"'{secret}' stands in {name}");
            }
        }
    }
}
