namespace Velmora.Server;

/// <summary>
/// A player leaves the fair with everything that is theirs, and the others get what waits for them. Whoever deletes a row of player by
/// hand has the server do it likewise: nobody's duels or coins hang on somebody who is missing.
/// </summary>
[Service]
[DatabaseStep(
    "leaving",
    """
        -- Who is to leave; ready once the others have theirs.
        CREATE TABLE leaving (player TEXT PRIMARY KEY REFERENCES player ON DELETE CASCADE, ready INTEGER NOT NULL) WITHOUT ROWID;
        CREATE TRIGGER player_leaves BEFORE DELETE ON player
        WHEN NOT EXISTS (SELECT 1 FROM leaving WHERE player = old.id AND ready) BEGIN
            INSERT OR IGNORE INTO leaving VALUES (old.id, 0);
            SELECT RAISE(IGNORE);
        END;

        -- Without "PRAGMA foreign_keys" a deleted player has left all this behind. For a moment he is back, and leaves as one should.
        INSERT INTO player (id, pvp_id, created, coins, gems, replay_tokens)
        SELECT id, id, 0, 0, 0, 0 FROM (
            SELECT one AS id FROM duel UNION SELECT two FROM duel UNION SELECT player FROM chat UNION SELECT partner FROM chat
            UNION SELECT player FROM tournament_member UNION SELECT player FROM league_member UNION SELECT player FROM score
            UNION SELECT player FROM comment UNION SELECT creator FROM lab_game UNION SELECT player FROM follow
            UNION SELECT followed FROM follow
        ) WHERE id NOT IN (SELECT id FROM player);
        INSERT INTO leaving SELECT id, 0 FROM player WHERE pvp_id = id;
        """,
    After = "player, duel, chat, tournament, league, score, comment, lab game, follow"
)]
internal sealed class Departures(Duels duels, Images images, Sessions sessions, Outbox outbox) : IPeriodic
{
    public TimeSpan Every => TimeSpan.FromSeconds(1);

    public void Run(Work work)
    {
        // One at a time: everybody else waits meanwhile.
        if (work.Database.First("SELECT player FROM leaving LIMIT 1", r => r.GetString(0)) is { } player)
            Leave(work.For(player));
    }

    public void Leave(Call call)
    {
        images.DeleteAll(call);
        duels.EndAll(call);
        var left = LabGames.DuelsWithGamesOf(call.Database, call.Player);
        sessions.EndOthers(call, call.Player);
        Delete(call, call.Player);
        duels.TellBoth(call, left);
        call.Afterwards(() => outbox.Delete(call.Player));
        call.Afterwards(call.Database.Erase);
    }

    /// <summary>Of somebody who has nothing with others.</summary>
    public static void Delete(Work work, string player)
    {
        work.Database.Execute("INSERT OR REPLACE INTO leaving VALUES (?1, 1)", player);
        work.Database.Execute("DELETE FROM player WHERE id = ?1", player);
    }
}
