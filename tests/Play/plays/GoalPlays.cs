namespace Velmora.Play;

internal static class GoalPlays
{
    [Play(Long = true)]
    private static void The_first_two_days_of_a_newcomer(Table table)
    {
        var player = table.Game();
        GamePlays.Arrive(player);
        player.End();

        // Prepare the player so that the next round reaches level 3 and a goal of the day.
        table.Change(
            """
            UPDATE player SET xp = 65, photo_url = 'profileStockPhotos/mei' WHERE id NOT IN (SELECT player FROM robot);
            INSERT OR IGNORE INTO player_game (player, game, tutorial_seen) SELECT id, 'reflex', 1 FROM player;
            INSERT INTO round_count SELECT id, 'all', 'all', 20 FROM player WHERE id NOT IN (SELECT player FROM robot);
            UPDATE goal SET progress = CASE key WHEN '1_Daily_Play_Games' THEN 2 ELSE 4 END WHERE key LIKE '%_Daily_Play_Games';
            """
        );
        player = table.Game();
        player.See("Duels", 40);
        player.Miss("Day 1");
        GamePlays.ShowNumbers(player);
        player.Tap("Bottom");
        GamePlays.PlayRound(player);
        // The calendar must not open over a round or its result.
        player.Miss("Day 1");
        player.Tap("Claim");
        player.See("rewards Unlocked");
        player.Tap("Claim");
        player.Miss("rewards Unlocked");
        player.End();

        player = table.Game();
        Greeted(player, "Day 1");
        // A hint about the first coins may be open. The player can continue without closing it.
        GoToGoals(player);
        player.Tap("Collect");
        player.Miss("Collect");
        player.End();

        // Simulate the next day.
        table.Change(
            """
            UPDATE goal SET day = day - 1 WHERE day > 0;
            UPDATE goal_day SET day = day - 1;
            UPDATE login_calendar SET last = last - 1;
            """
        );
        player = table.Game();
        Greeted(player, "Day 2");
    }

    private static void GoToGoals(Player player)
    {
        player.TapAt(708, 46);
        player.Tap("Goals");
        player.See("Resets in");
    }

    private static void Greeted(Player player, string day)
    {
        player.See(day, 40);
        player.Tap("Claim");
        player.Miss(day);
        player.See("Duels");
    }
}
