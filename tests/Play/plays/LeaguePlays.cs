/*
 * Walks one new player through the leagues: below the entry level, unlocking them with a round,
 * and rising after the week has ended. Time is not waited for. Instead, the play ends the game,
 * rewrites the database through the table and opens a new game that finds the changed state. Each
 * step therefore relies on the rows and screens that the steps before it left behind.
 */
using System.Globalization;

namespace Velmora.Play;

internal static class LeaguePlays
{
    private const float LampX = 366,
        LampY = 475;

    [Play(Long = true)]
    private static void A_player_comes_to_the_leagues_and_rises_on_monday(Table table)
    {
        var player = table.Game();
        GamePlays.Arrive(player);
        player.End();

        // Give the player slightly too few points for the leagues.
        table.Change(
            """
            UPDATE player SET xp = 325, photo_url = 'profileStockPhotos/mei' WHERE id NOT IN (SELECT player FROM robot);
            INSERT OR IGNORE INTO player_game (player, game, tutorial_seen) SELECT id, 'reflex', 1 FROM player;
            INSERT INTO round_count SELECT id, 'all', 'all', 20 FROM player WHERE id NOT IN (SELECT player FROM robot);
            INSERT INTO login_calendar (player, claimed, last) SELECT id, 1, unixepoch() / 86400 FROM player;
            """
        );
        player = table.Game();
        player.Tap("Later", 40);
        GoToLeagues(player);
        player.See("Level 7");
        player.Tap("Keep playing");
        player.Miss("Level 7");

        // The next round reaches the level and earns the first league points.
        GamePlays.OpenGames(player);
        player.Tap("Bottom");
        player.Tap("Play");
        player.See("Make it yours");
        GamePlays.PlayRound(player);
        player.Tap("Claim");
        player.See("Leagues Unlocked");
        player.Tap("Claim");
        player.Miss("Leagues Unlocked");
        player.End();
        player = table.Game();
        player.See("leagues are", 40);
        player.TapAt(LampX, LampY);
        player.Tap("Let's go");
        player.See("Copper");
        player.TapAt(61, 60);
        player.Tap("Got it");
        player.See("Promotion");
        player.End();

        // Simulate the end of the week.
        var monday = DateTime.UtcNow.Date.AddDays(-(((int)DateTime.UtcNow.DayOfWeek + 6) % 7));
        // Gives the year and week as they stand in board names. The ISO year is needed because the
        // last days of December can already belong to week 01 of the next year. The Monday passed
        // in is found by going back (day + 6) % 7 days: 0 on a Monday, 2 on a Wednesday, 6 on a
        // Sunday.
        static string Week(DateTime day) =>
            string.Create(CultureInfo.InvariantCulture, $"{ISOWeek.GetYear(day)}-{ISOWeek.GetWeekOfYear(day):00}");
        // The scores are copied to last week's boards before this week's rows are deleted, or they
        // would be lost. The members move back one week as well, so that they match the boards.
        table.Change(
            $"""
            UPDATE score SET score = 5000 WHERE board LIKE 'LeaguePoints.%' AND player NOT IN (SELECT player FROM robot);
            INSERT INTO score SELECT replace(board, '{Week(monday)}', '{Week(monday.AddDays(-7))}'), player, score, at
                FROM score WHERE board LIKE 'LeaguePoints.%';
            DELETE FROM score WHERE board LIKE 'LeaguePoints.%{Week(monday)}';
            UPDATE league_member SET week = week - 1;
            """
        );
        player = table.Game();
        player.See("The week is over", 40);
        player.See("You rise to Tin");
        player.Tap("Final standings");
        player.See("5,000");
        player.Tap("Claim Rewards");
        player.See("promoted");
        player.Tap("Claim");
        player.Miss("promoted");
        player.See("A new week begins");
        player.End();

        // Opens the game once more to check that the new week is still shown after a restart.
        player = table.Game();
        GoToLeagues(player);
        player.See("A new week begins");
    }

    private static void GoToLeagues(Player player)
    {
        player.See("Duels", 40);
        player.TapAt(708, 46);
        player.Tap("Leagues");
    }
}
