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

    /// <summary>All games with numbers, from any page with the bar below.</summary>
    internal static void ShowNumbers(Player player)
    {
        // By its place: beside the picture of some games the word cannot be read.
        player.See("Duels", 60);
        player.TapAt(225, 1490);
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
        // A wrong answer stands for a moment, so every tap meets a new question.
        for (var question = 0; question < 10; question++)
        {
            player.TapAt(yes.X, yes.Y);
            Thread.Sleep(1300);
        }
    }

    [Play]
    private static void Right_answers_count_in_a_round(Table table)
    {
        var player = table.Exhibit("games/reflex");
        for (var questions = 0; Score(player) == 0; questions++)
        {
            if (questions == 10)
                throw new Disappointment("No answer was right");
            player.Tap("Yes");
        }
    }

    /// <summary>A bulb above the board is mint: for grounds on which the score is hard to read.</summary>
    internal static bool AnyRight(Player player)
    {
        using var screen = player.Picture();
        var scale = screen.Width / Look.Width;
        for (var x = 20; x < Look.Width - 20; x += 4)
        {
            if (screen.GetPixel((int)(x * scale), (int)(195 * scale)) is { Red: < 190, Green: > 235, Blue: > 210 })
                return true;
        }
        return false;
    }

    internal static int Score(Player player) =>
        int.TryParse(player.Read(300, 20, 170, 80), NumberStyles.AllowThousands, CultureInfo.InvariantCulture, out var points) ? points : 0;
}
