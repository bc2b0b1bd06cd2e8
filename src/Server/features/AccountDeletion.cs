using Microsoft.Data.Sqlite;

namespace Velmora.Server;

/// <summary>
/// Deletes an account with all its data, when the player asks for it or the operator removes the player. A row that the operator deletes from the
/// table "player" is only marked: the running server then deletes the account in the same way, so that opponents still get their unclaimed coins.
/// </summary>
[Service]
[DatabaseStep(
    "leaving",
    """
        -- Players to be deleted. They are ready once their opponents have been paid.
        CREATE TABLE leaving (player TEXT PRIMARY KEY REFERENCES player ON DELETE CASCADE, ready INTEGER NOT NULL) WITHOUT ROWID;
        -- Notes a player whom the operator deletes by hand. Robots stay.
        CREATE TRIGGER player_leaves BEFORE DELETE ON player
        WHEN NOT EXISTS (SELECT 1 FROM leaving WHERE player = old.id AND ready) BEGIN
            INSERT OR IGNORE INTO leaving SELECT old.id, 0 WHERE old.id NOT IN (SELECT player FROM robot);
            SELECT RAISE(IGNORE);
        END;
        """,
    After = "player"
)]
internal sealed class AccountDeletion(Duels duels, Images images, Sessions sessions, Outbox outbox) : IPeriodic
{
    public TimeSpan Every => TimeSpan.FromSeconds(1);

    /// <summary>Deletes players whom the operator has removed.</summary>
    public void Run(Work work)
    {
        if (work.Database.First("SELECT player FROM leaving LIMIT 1", r => r.GetString(0)) is { } player)
            Delete(work.For(player));
    }

    /// <summary>The command "remove": marks a player, whom the running server deletes within seconds, or a stopped one at its next start.</summary>
    /// <param name="id">The player's ID, or the short one that players see.</param>
    /// <returns>False when there is no such player. The server's own robots cannot be removed.</returns>
    public static bool Request(string dataFolder, string id)
    {
        var file = new SqliteConnectionStringBuilder
        {
            DataSource = Path.Combine(dataFolder, "game.db"),
            Mode = SqliteOpenMode.ReadWrite,
            Pooling = false,
        };
        using var database = new SqliteConnection(file.ToString());
        database.Open();
        using var command = database.CreateCommand();
        command.CommandText = """
            INSERT OR REPLACE INTO leaving SELECT id, 0 FROM player
            WHERE (id = $id OR pvp_id = $id) AND id NOT IN (SELECT player FROM robot)
            """;
        command.Parameters.AddWithValue("$id", id);
        return command.ExecuteNonQuery() > 0;
    }

    public void Delete(Call call)
    {
        duels.EndAll(call);
        duels.TakeGames(call);
        images.DeleteAll(call);
        sessions.EndOthers(call, call.Player);
        call.Database.Execute("INSERT OR REPLACE INTO leaving VALUES (?1, 1)", call.Player);
        // The rows in all other tables are deleted through their references to the player.
        call.Database.Execute("DELETE FROM player WHERE id = ?1", call.Player);
        call.Afterwards(() =>
        {
            outbox.Delete(call.Player);
            call.Database.Erase();
        });
    }
}
