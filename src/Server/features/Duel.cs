using System.Text.Json;
using System.Text.Json.Nodes;
using Microsoft.Data.Sqlite;

namespace Velmora.Server;

/// <summary>A duel as the database stores it. The two players play one game after the other in it: see <see cref="DuelGame"/>.</summary>
[DatabaseStep(
    "duel",
    """
        CREATE TABLE duel (
            id TEXT PRIMARY KEY,
            one TEXT NOT NULL REFERENCES player ON DELETE CASCADE, two TEXT NOT NULL REFERENCES player ON DELETE CASCADE,
            active TEXT, finished TEXT, selector TEXT NOT NULL, updated INTEGER NOT NULL,
            -- When the robot makes its next move, in Unix milliseconds; null while it has none to make.
            robot_at INTEGER
        ) WITHOUT ROWID;
        CREATE INDEX duel_one ON duel (one);
        CREATE INDEX duel_two ON duel (two);
        CREATE INDEX duel_robot ON duel (robot_at) WHERE robot_at IS NOT NULL;

        CREATE TABLE duel_member (
            player TEXT NOT NULL REFERENCES player ON DELETE CASCADE, duel TEXT NOT NULL REFERENCES duel ON DELETE CASCADE,
            accepted INTEGER NOT NULL, muted INTEGER NOT NULL DEFAULT 0,
            -- When the player last reminded the opponent, in Unix milliseconds.
            nudged INTEGER NOT NULL DEFAULT 0,
            PRIMARY KEY (player, duel)
        ) WITHOUT ROWID;
        CREATE INDEX duel_member_duel ON duel_member (duel);

        -- The latest "updated" of a player's deleted duels. Records of new duels must be newer.
        CREATE TABLE duel_ended (player TEXT PRIMARY KEY REFERENCES player ON DELETE CASCADE, updated INTEGER NOT NULL) WITHOUT ROWID;
        CREATE TRIGGER duel_ended_now AFTER DELETE ON duel BEGIN
            INSERT INTO duel_ended SELECT id, old.updated FROM player WHERE id IN (old.one, old.two)
                ON CONFLICT DO UPDATE SET updated = max(updated, excluded.updated);
        END;
        """
)]
internal sealed class Duel
{
    /// <summary>Unanswered invitations to strangers that a player may send in a day.</summary>
    private const int MaxToStrangers = 20;

    public required string Id { get; init; }

    /// <summary>The player whose id comes first.</summary>
    public required string One { get; init; }

    public required string Two { get; init; }

    /// <summary>Id of the running game; null while a player has to pick one.</summary>
    public string? Active { get; set; }

    /// <summary>Id of the game that ended last.</summary>
    public string? Finished { get; set; }

    /// <summary>The player who picks the next game.</summary>
    public required string Selector { get; set; }

    /// <summary>
    /// Time of the last change, in Unix milliseconds. The client keeps the record with the higher time, so it grows with each change, also when the
    /// clock is set back or the two players begin a new duel.
    /// </summary>
    public long Updated { get; private set; }

    public string Other(string player) => player == One ? Two : One;

    public bool Has(string player) => player == One || player == Two;

    /// <summary>Whether the player may invite another stranger today.</summary>
    public static bool MayInviteStranger(Call call)
    {
        var now = call.Now.ToUnixTimeMilliseconds();
        return call.Database.Number(
                $"""
                SELECT count(*) FROM duel_member own JOIN duel d ON d.id = own.duel
                JOIN duel_member invited ON invited.duel = d.id AND invited.player <> own.player AND NOT invited.accepted
                WHERE own.player = ?1 AND d.updated BETWEEN ?2 AND ?3 AND NOT {Contacts.Knows("invited.player", "own.player")}
                """,
                call.Player,
                now - (long)TimeSpan.FromDays(1).TotalMilliseconds,
                now
            ) < MaxToStrangers;
    }

    /// <summary>SQL for whether a duel d has a played turn. Before that the invited player does not see it.</summary>
    public const string IsBegun = "EXISTS (SELECT 1 FROM duel_turn t WHERE t.game = d.active)";

    /// <summary>The ID of the duel of two players. The client builds the same one.</summary>
    public static string IdOf(string player, string other) =>
        string.CompareOrdinal(player, other) < 0 ? $"{player}.{other}" : $"{other}.{player}";

    public static bool Exists(Database database, string player, string other) =>
        database.Number("SELECT count(*) FROM duel WHERE id = ?1", IdOf(player, other)) > 0;

    public static Duel? Find(Database database, string? id) =>
        database.First("SELECT id, one, two, active, finished, selector, updated FROM duel WHERE id = ?1", Read, id);

    /// <summary>The duels with these IDs, in this order. Missing ones are left out.</summary>
    public static List<Duel> Find(Database database, IEnumerable<string> ids) =>
        database.All(
            """
            SELECT d.id, one, two, active, finished, selector, updated
            FROM json_each(?1) j CROSS JOIN duel d ON d.id = j.value ORDER BY j.key
            """,
            Read,
            JsonSerializer.Serialize(ids)
        );

    /// <summary>A page of the player's duels, the latest first.</summary>
    /// <param name="updated">Time of the last duel on the page before.</param>
    /// <param name="last">Id of that duel.</param>
    public static List<Duel> Of(Call call, long updated, string last, int entries) =>
        call.Database.All(
            """
            SELECT id, one, two, active, finished, selector, updated FROM duel_member m JOIN duel d ON d.id = m.duel
            WHERE m.player = ?1 AND (updated, id) < (?2, ?3)
            ORDER BY updated DESC, id DESC LIMIT ?4
            """,
            Read,
            call.Player,
            updated,
            last,
            entries
        );

    private static Duel Read(SqliteDataReader row) =>
        new()
        {
            Id = row.GetString(0),
            One = row.GetString(1),
            Two = row.GetString(2),
            Active = row.Text(3),
            Finished = row.Text(4),
            Selector = row.GetString(5),
            Updated = row.GetInt64(6),
        };

    /// <summary>Begins a duel. An older one of the same two players is deleted.</summary>
    /// <param name="accepted">Whether the opponent takes part without accepting first, as robots do.</param>
    public static Duel Create(Work work, string creator, string opponent, bool accepted)
    {
        var id = IdOf(creator, opponent);
        Find(work.Database, id)?.Delete(work);
        var players = id.Split('.');
        var duel = new Duel
        {
            Id = id,
            One = players[0],
            Two = players[1],
            Selector = creator,
            Updated = work.Database.Number("SELECT max(updated) FROM duel_ended WHERE player IN (?1, ?2)", creator, opponent),
        };
        work.Database.Execute(
            "INSERT INTO duel (id, one, two, selector, updated) VALUES (?1, ?2, ?3, ?4, 0)",
            id,
            duel.One,
            duel.Two,
            creator
        );
        work.Database.Execute(
            "INSERT INTO duel_member (player, duel, accepted) VALUES (?1, ?3, 1), (?2, ?3, ?4)",
            creator,
            opponent,
            id,
            accepted
        );
        duel.Save(work);
        return duel;
    }

    public void Save(Work work)
    {
        Updated = Math.Max(work.Now.ToUnixTimeMilliseconds(), Updated + 1);
        work.Database.Execute(
            "UPDATE duel SET active = ?2, finished = ?3, selector = ?4, updated = ?5, robot_at = ?6 WHERE id = ?1",
            Id,
            Active,
            Finished,
            Selector,
            Updated,
            RobotDuels.NextMove(work, this)
        );
    }

    /// <summary>Makes the duel's record newer, without moving the duel up in the players' lists.</summary>
    public static Duel Renew(Work work, string id)
    {
        work.Database.Execute("UPDATE duel SET updated = updated + 1 WHERE id = ?1", id);
        return Find(work.Database, id)!;
    }

    public void Delete(Work work) => work.Database.Execute("DELETE FROM duel WHERE id = ?1", Id);

    /// <summary>Tells a player which duels are over. A record that is newer than "removedTime" belongs to a new duel.</summary>
    /// <param name="data">Gets the new members; null for a new object.</param>
    public static JsonObject Ended(Call viewer, IEnumerable<string> duels, JsonObject? data = null)
    {
        data ??= [];
        data["removedRelationships"] = duels.ToJson();
        data["removedTime"] = viewer.Database.Number("SELECT max(updated) FROM duel_ended WHERE player = ?1", viewer.Player);
        return data;
    }

    public bool HasAccepted(Database database, string player) =>
        database.Number("SELECT accepted FROM duel_member WHERE player = ?1 AND duel = ?2", player, Id) > 0;

    /// <summary>The duels as the viewer's client gets them.</summary>
    public static IEnumerable<JsonObject> SeenBy(Call viewer, IReadOnlyCollection<Duel> duels)
    {
        var ids = JsonSerializer.Serialize(duels.Select(duel => duel.Id));
        var members = viewer
            .Database.All(
                """
                SELECT duel, player, accepted, muted FROM duel_member WHERE duel IN (SELECT value FROM json_each(?1)) ORDER BY player
                """,
                r => (Duel: r.GetString(0), Player: r.GetString(1), Accepted: r.GetBoolean(2), Muted: r.GetBoolean(3)),
                ids
            )
            .ToLookup(member => member.Duel);
        var weeks = DuelWeeks.Tracking(viewer, duels);
        return duels.Select(duel => new JsonObject
        {
            ["relationshipId"] = duel.Id,
            ["playerOneId"] = duel.One,
            ["playerTwoId"] = duel.Two,
            ["weeklyTracking"] = weeks(duel),
            ["activePingPongGameId"] = duel.Active,
            ["pendingRewardsGameId"] = duel.Finished,
            ["nextGameSelector"] = duel.Selector,
            ["lastUpdateTime"] = duel.Updated,
            ["acceptedPlayerIds"] = members[duel.Id].Where(member => member.Accepted).Select(member => member.Player).ToJson(),
            ["muted"] = members[duel.Id].Any(member => member.Muted && member.Player == viewer.Player),
        });
    }
}
