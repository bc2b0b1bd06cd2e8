namespace Velmora.Play;

internal static class TournamentPlays
{
    [Play(Long = true)]
    private static void A_newcomer_plays_a_tournament_and_comes_back_for_the_prize(Table table)
    {
        var player = table.Game();
        GamePlays.Arrive(player);
        GamePlays.PlayRound(player);
        player.See("Claim");
        player.End();
        table.Change(
            """
            UPDATE player SET xp = 260, photo_url = 'profileStockPhotos/mei' WHERE id NOT IN (SELECT player FROM robot);
            INSERT OR IGNORE INTO player_game (player, game, tutorial_seen) SELECT id, 'reflex', 1 FROM player;
            INSERT INTO login_calendar (player, claimed, last) SELECT id, 1, unixepoch() / 86400 FROM player;
            UPDATE round_count SET rounds = 20 WHERE subject = 'all';
            UPDATE tournament SET record = json_set(record, '$.games', json('[{"gameKey":"reflex"},{"gameKey":"counting"}]'))
                WHERE id LIKE 'quick-eyes%';
            """
        );

        player = table.Game();
        player.See("The best total wins", 40);
        player.Tap("Join");
        // The first visit opens an explanation.
        player.Tap("Let's go");
        player.Tap("Quick Eyes");
        player.See("Prizes");
        player.Tap("Enter");
        // Tap the position of the button: the game starts by itself after a while, and reading the screen may take too long.
        player.Glimpse("Current Score");
        player.TapAt(375, 1395);
        GamePlays.Answer(player);
        player.Glimpse("Current Score", 30);
        // Do nothing. The second game must start by itself after its instructions, and end when its time is up.
        player.Tap("Next", 30);
        player.Tap("Play");
        player.See("Final Score", 180);
        player.See("You are");
        player.See("Re-enter");
        player.End();

        // Give the player the best score, and end the tournament.
        table.Change(
            """
            UPDATE score SET score = 90000 WHERE board LIKE 'Tournament.%' AND player NOT IN (SELECT player FROM robot);
            UPDATE tournament_room SET ends = starts + 1;
            """
        );
        player = table.Game();
        player.See("1 Tournament", 40);
        player.Tap("Collect");
        player.See("You are 1");
        player.Tap("Claim");
        player.See("Who is best");
        player.End();

        player = table.Game();
        player.See("Your duels", 40);
        player.Drag(250, 300, 600, 300);
        GoToTournaments(player);
    }

    private static void GoToTournaments(Player player)
    {
        player.Tap("Join");
        player.See("Quick Eyes");
    }
}
