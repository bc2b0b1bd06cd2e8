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
        // The third round brings the second level, which is celebrated right after its result.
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
        // The first new level leads home.
        player.See("Your duels");
        player.End();

        player = table.Game();
        player.See("Game Lab");
        player.Miss("Welcome to the fair");
    }

    /// <summary>A new player comes to the page of the first game and reads what it is about.</summary>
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
    /// By the bar's place: beside the picture of some games the word cannot be read, and the day's goals speak of games too.
    /// </summary>
    internal static void OpenGames(Player player)
    {
        player.See("Duels", 60);
        player.TapAt(225, 1490);
    }

    /// <summary>All games with numbers, from any page with the bar below.</summary>
    internal static void ShowNumbers(Player player)
    {
        OpenGames(player);
        player.See("For you");
        // By its place: a game may be called after numbers too.
        player.TapAt(310, 161);
    }

    internal static void PlayRound(Player player)
    {
        player.Tap("Play");
        player.Miss("Play");
        Answer(player);
    }

    /// <summary>Says yes to every question of a round.</summary>
    internal static void Answer(Player player)
    {
        var yes = player.See("Yes", 30);
        var face = Face();
        // A wrong answer stands for a moment, so every tap meets a new question. On a busy machine some of them run out before their tap: one
        // too many would meet what comes after the round.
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
    /// How many bulbs above the board are mint. A glance is enough for that; reading a score takes seconds on a busy machine,
    /// in which a quick game runs on.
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
