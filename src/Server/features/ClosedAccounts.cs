namespace Velmora.Server;

/// <summary>
/// Whoever has learned a player's password can delete her account. So one with an e-mail address only closes, and is gone two weeks later:
/// until then a sign-in with the password opens it again, also with one that was mailed to her. One that has lost its address closes too: whoever runs
/// the server can give it back.
/// </summary>
[Service]
[DatabaseStep(
    "closed account",
    """
        -- It goes when its last day is over, counted since 1970. Name and face are here meanwhile, where nobody sees them.
        CREATE TABLE closed_account (
            player TEXT PRIMARY KEY REFERENCES player ON DELETE CASCADE, last_day INTEGER NOT NULL, name TEXT, photo_url TEXT
        ) WITHOUT ROWID;
        CREATE INDEX closed_account_last_day ON closed_account (last_day);
        """
)]
internal sealed class ClosedAccounts(ServerOptions options, Database database, Departures departures, AccountMails mails) : IPeriodic
{
    private const int Days = 14;

    /// <summary>At once: they leave one after the other.</summary>
    private const int MostGone = 100;

    public TimeSpan Every => TimeSpan.FromSeconds(1);

    public void Run(Work work) =>
        work.Database.Execute(
            "DELETE FROM player WHERE id IN (SELECT player FROM closed_account WHERE last_day < ?1 LIMIT ?2)",
            Today(work),
            MostGone
        );

    /// <returns>False when it never had an address, and nothing would lead back to it.</returns>
    public bool Close(Call call)
    {
        if (options.IsPlayersOwn)
            return false;
        var lastDay = Today(call) + Days;
        var isClosed =
            call.Database.Execute(
                """
                INSERT INTO closed_account SELECT id, ?2, name, photo_url FROM player
                WHERE id = ?1 AND (email IS NOT NULL OR EXISTS (SELECT 1 FROM former_email WHERE player = ?1))
                """,
                call.Player,
                lastDay
            ) > 0;
        if (isClosed)
        {
            departures.ShutOut(call);
            mails.TellDeleted(call, DateTimeOffset.UnixEpoch.AddDays(lastDay));
        }
        return isClosed;
    }

    /// <returns>Whether it was closed.</returns>
    public bool Open(string player)
    {
        database.Execute(
            "UPDATE player SET name = closed.name, photo_url = closed.photo_url FROM closed_account closed WHERE id = ?1 AND player = ?1",
            player
        );
        return database.Execute("DELETE FROM closed_account WHERE player = ?1", player) > 0;
    }

    private static long Today(Work work) => work.Now.ToUnixTimeSeconds() / 86400;
}
