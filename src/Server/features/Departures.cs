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
[DatabaseStep(
    "robots stay",
    """
        -- Everybody may report one, and whoever runs the server would remove him: nobody could have a duel with him any more.
        DROP TRIGGER player_leaves;
        CREATE TRIGGER player_leaves BEFORE DELETE ON player
        WHEN NOT EXISTS (SELECT 1 FROM leaving WHERE player = old.id AND ready) BEGIN
            INSERT OR IGNORE INTO leaving SELECT old.id, 0 WHERE old.id NOT IN (SELECT player FROM robot);
            SELECT RAISE(IGNORE);
        END;
        """,
    After = "leaving, robot"
)]
internal sealed class Departures(Duels duels, Images images, Sessions sessions, Outbox outbox) : IPeriodic
{
    /// <summary>Of each heap, at once: everybody else waits meanwhile.</summary>
    private const int MostAtOnce = 200;

    /// <summary>What somebody may have any number of, such as whoever lets a program play or write.</summary>
    private static readonly string[] Heaps =
    [
        "DELETE FROM counted_round WHERE player = ?1 AND id IN (SELECT id FROM counted_round WHERE player = ?1 LIMIT ?2)",
        "DELETE FROM solo_round WHERE player = ?1 AND id IN (SELECT id FROM solo_round WHERE player = ?1 LIMIT ?2)",
        "DELETE FROM player_game WHERE player = ?1 AND game IN (SELECT game FROM player_game WHERE player = ?1 LIMIT ?2)",
        """
            DELETE FROM round_count WHERE player = ?1 AND (period, subject) IN (
                SELECT period, subject FROM round_count WHERE player = ?1 LIMIT ?2
            )
            """,
        "DELETE FROM chat_message WHERE one = ?1 AND (two, at) IN (SELECT two, at FROM chat_message WHERE one = ?1 LIMIT ?2)",
        "DELETE FROM chat_message WHERE two = ?1 AND (one, at) IN (SELECT one, at FROM chat_message WHERE two = ?1 LIMIT ?2)",
        "DELETE FROM chat WHERE player = ?1 AND partner IN (SELECT partner FROM chat WHERE player = ?1 LIMIT ?2)",
        "DELETE FROM chat WHERE partner = ?1 AND player IN (SELECT player FROM chat WHERE partner = ?1 LIMIT ?2)",
        "DELETE FROM follow WHERE followed = ?1 AND player IN (SELECT player FROM follow WHERE followed = ?1 LIMIT ?2)",
        "DELETE FROM score WHERE player = ?1 AND board IN (SELECT board FROM score WHERE player = ?1 LIMIT ?2)",
        "DELETE FROM comment WHERE id IN (SELECT id FROM comment WHERE player = ?1 LIMIT ?2)",
        "DELETE FROM payment WHERE player = ?1 AND id IN (SELECT id FROM payment WHERE player = ?1 LIMIT ?2)",
        // What a crowd leaves with a player.
        "DELETE FROM viewed_opponent WHERE opponent = ?1 AND player IN (SELECT player FROM viewed_opponent WHERE opponent = ?1 LIMIT ?2)",
        "DELETE FROM block WHERE blocked = ?1 AND player IN (SELECT player FROM block WHERE blocked = ?1 LIMIT ?2)",
        "DELETE FROM report WHERE id IN (SELECT id FROM report WHERE reported = ?1 LIMIT ?2)",
        // What he has reported himself stays.
        "UPDATE report SET player = NULL WHERE id IN (SELECT id FROM report WHERE player = ?1 LIMIT ?2)",
        "DELETE FROM invitation WHERE host = ?1 AND player IN (SELECT player FROM invitation WHERE host = ?1 LIMIT ?2)",
        // Of the duels that end next, or all would be looked through each time. The games that the others still see or get something for go
        // with them.
        """
            DELETE FROM duel_game WHERE id IN (
                SELECT g.id FROM (SELECT duel FROM duel_member WHERE player = ?1 LIMIT ?2) m
                JOIN duel d ON d.id = m.duel JOIN duel_game g ON g.duel = d.id
                WHERE g.id IS NOT d.active AND g.id IS NOT d.finished LIMIT ?2
            )
            """,
    ];

    /// <summary>Of those who are to leave, at once: looked at whether they are still in, and gone. There may be a crowd of a million.</summary>
    private const int MostLookedAt = 100,
        MostGone = 5;

    private bool _behind;

    // Up to here nobody who is to leave is still in.
    private string _closed = "";

    public TimeSpan Every => TimeSpan.FromSeconds(_behind ? 0.1 : 1);

    public void Run(Work work)
    {
        // A crowd that leaves may take hours, and whoever is removed would play on for as long.
        var next = work.Database.All(
            """
            SELECT player, EXISTS (SELECT 1 FROM session WHERE session.player = leaving.player) FROM leaving
            WHERE player > ?1 ORDER BY player LIMIT ?2
            """,
            r => (Player: r.GetString(0), IsIn: r.GetBoolean(1)),
            _closed,
            MostLookedAt
        );
        _closed = next.Count == MostLookedAt ? next[^1].Player : "";
        foreach (var (player, _) in next.Where(one => one.IsIn))
            Close(work.For(player));
        var players = work.Database.All("SELECT player FROM leaving LIMIT ?1", r => r.GetString(0), MostGone);
        _behind = players.Count > 0;
        foreach (var player in players)
        {
            // Who has much goes little by little.
            if (!Leave(work.For(player)))
                return;
        }
    }

    /// <returns>False while it goes on.</returns>
    public bool Leave(Call call)
    {
        if (!Forget(call))
            return false;
        call.Afterwards(() => outbox.Delete(call.Player));
        call.Afterwards(call.Database.Erase);
        return true;
    }

    private bool HasMore(Call call) =>
        Heaps.Count(some => call.Database.Execute(some, call.Player, MostAtOnce) >= MostAtOnce) > 0
        || duels.EndSome(call)
        || duels.TakeSomeGames(call)
        || LabGames.DeleteSome(call, "TRUE")
        || images.DeleteSome(call, MostAtOnce);

    /// <summary>Nobody comes in any more. The rest goes little by little.</summary>
    private void Close(Call call)
    {
        ShutOut(call);
        call.Database.Execute("UPDATE player SET email = NULL WHERE id = ?1", call.Player);
        call.Database.Execute("INSERT OR IGNORE INTO leaving VALUES (?1, 0)", call.Player);
    }

    /// <summary>No device comes in any more, and others see neither name nor face.</summary>
    public void ShutOut(Call call)
    {
        sessions.EndOthers(call, call.Player);
        call.Database.Execute("DELETE FROM identity WHERE player = ?1", call.Player);
        call.Database.Execute("UPDATE player SET name = NULL, photo_url = NULL WHERE id = ?1", call.Player);
    }

    /// <summary>Leaves some traces in the file, as whoever has not asked to leave may.</summary>
    /// <returns>False while it goes on.</returns>
    public bool Forget(Call call)
    {
        if (HasMore(call))
        {
            Close(call);
            return false;
        }
        sessions.EndOthers(call, call.Player);
        call.Database.Execute("INSERT OR REPLACE INTO leaving VALUES (?1, 1)", call.Player);
        call.Database.Execute("DELETE FROM player WHERE id = ?1", call.Player);
        return true;
    }
}
