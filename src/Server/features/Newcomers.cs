namespace Velmora.Server;

/// <summary>
/// Anybody can be many players. So everybody is let in to play, but of one address only so many an hour are let in to the others: whoever
/// comes after them writes to no strangers and stores nothing large until there is room again.
/// </summary>
[Service]
[DatabaseStep(
    "player waits",
    """
        ALTER TABLE player ADD COLUMN waits INTEGER NOT NULL DEFAULT 0;
        DROP INDEX player_login_day;
        CREATE INDEX player_here ON player (login_day) WHERE name IS NOT NULL AND NOT waits;
        """,
    After = "last seen"
)]
internal sealed class Newcomers(Database database, TimeProvider clock)
{
    // Enough for a household with all its devices, for a class too.
    private readonly Attempts _letIn = new(30, TimeSpan.FromHours(1), clock);

    // Each leaves a little in the database. Whoever meets this limit is in a minute later.
    private readonly Attempts _waiting = new(10, TimeSpan.FromMinutes(1), clock);

    /// <returns>Whether somebody who comes for the first time waits for room.</returns>
    public bool Receive(string sender) =>
        !_letIn.Take(sender)
        && (
            _waiting.Take(sender) ? true : throw ProtocolError.TooMany("So many new players from your place! Please try again in a minute.")
        );

    /// <summary>Lets a player in to the others who has waited for it, if there is room.</summary>
    /// <returns>Why not; none when he is in.</returns>
    public string? LetIn(string player, string sender)
    {
        if (database.Number("SELECT waits FROM player WHERE id = ?1", player) == 0)
            return null;
        if (!_letIn.Take(sender))
            return "There are many new players at your place right now. You can do this in an hour.";
        database.Execute("UPDATE player SET waits = 0 WHERE id = ?1", player);
        return null;
    }

    public void LetIn(Call call)
    {
        if (LetIn(call.Player, call.Sender) is { } refusal)
            throw new Refusal(refusal);
    }

    /// <summary>Before much is read.</summary>
    public async Task LetIn(Session session)
    {
        var refusal = await database.Transaction(() =>
            Sessions.IsOpen(database, session, clock.GetUtcNow()) ? LetIn(session.Player, session.Sender) : throw ProtocolError.SessionEnded
        );
        if (refusal != null)
            throw ProtocolError.TooMany(refusal);
    }
}
