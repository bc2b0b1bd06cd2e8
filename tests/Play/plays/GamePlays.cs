using System.Globalization;

namespace Velmora.Play;

internal static class GamePlays
{
    private const float SwitchX = 647;

    [Play]
    private static void A_new_player_is_welcomed_and_gets_on_the_board(Table table)
    {
        var player = table.Game();
        Arrive(player);
        // The third round reaches level 2, which is shown directly after the result.
        for (var round = 0; round < 3; round++)
        {
            PlayRound(player);
            player.Tap("Claim");
            if (round < 2)
                player.Miss("Claim");
        }
        player.See("Your Rewards");
        player.Tap("Claim");
        player.Tap("See who is waiting");
        // After the first new level, the game returns to the home screen.
        player.See("Your duels");
        player.End();

        player = table.Game();
        player.See("Game Lab");
        player.Miss("Welcome to the fair");
    }

    /// <summary>Starts the first game of a new player and reads its instructions.</summary>
    internal static void Arrive(Player player)
    {
        player.See("Welcome to the fair", 40);
        player.TapAt(SwitchX, player.See("I agree to the", 30).Y);
        player.Tap("Let's start");
        player.Tap("Bottom");
        player.Tap("Play");
        player.See("The same?");
        player.Tap("Next");
        player.See("Not the same?");
    }

    /// <summary>
    /// Opens the list of games. Taps the position of the button, because its text is sometimes hard to read and also appears elsewhere on
    /// the page.
    /// </summary>
    internal static void OpenGames(Player player)
    {
        player.See("Duels", 60);
        player.TapAt(225, 1490);
    }

    /// <summary>Shows all games with numbers. Works on each page with the navigation bar.</summary>
    internal static void ShowNumbers(Player player)
    {
        OpenGames(player);
        player.See("For you");
        // Tap the position, because the names of some games contain the same word.
        player.TapAt(310, 161);
    }

    internal static void PlayRound(Player player)
    {
        player.Tap("Play");
        player.Miss("Play");
        Answer(player);
    }

    /// <summary>Answers every question of a round with "Yes".</summary>
    internal static void Answer(Player player)
    {
        var yes = player.See("Yes", 30);
        var face = Face();
        // Wait after each tap, because a wrong answer stays visible for a moment. Stop when the button is gone: on a busy machine some
        // questions time out, and another tap would hit the screen after the round.
        for (var question = 0; question < 10 && (IsThere() || IsThere()); question++)
        {
            player.TapAt(yes.X, yes.Y);
            Thread.Sleep(1300);
        }

        SkiaSharp.SKColor Face() => player.ColorAt(yes.X, yes.Y - 50);

        bool IsThere() => Player.Alike(Face(), face);
    }

    [Play]
    private static void Right_answers_count_in_a_round(Table table)
    {
        var player = table.Exhibit("games/reflex");
        var yes = player.See("Yes");
        for (var questions = 0; RightAnswers(player) == 0; questions++)
        {
            if (questions == 10)
                throw new Disappointment("No answer was right");
            player.TapAt(yes.X, yes.Y);
            Thread.Sleep(1300);
        }
        player.Until(10, "it gives points", () => Score(player) > 0 ? "" : null);
    }

    /// <summary>
    /// Counts the green lamps above the board. This is much faster than reading the score, which takes seconds on a busy machine.
    /// </summary>
    internal static int RightAnswers(Player player)
    {
        using var screen = player.Picture();
        var scale = screen.Width / Look.Width;
        var (bulbs, last) = (0, float.NegativeInfinity);
        for (var x = 0f; x < Look.Width; x += 2)
        {
            if (screen.GetPixel((int)(x * scale), (int)(195 * scale)) is not { Red: < 190, Green: > 235, Blue: > 210 })
                continue;
            if (x - last > 12)
                bulbs++;
            last = x;
        }
        return bulbs;
    }

    internal static int Score(Player player) =>
        int.TryParse(player.Read(300, 20, 170, 80), NumberStyles.AllowThousands, CultureInfo.InvariantCulture, out var points) ? points : 0;
}
