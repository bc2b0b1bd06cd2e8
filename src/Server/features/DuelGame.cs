/*
 * Stores the games of duels with their turns and unclaimed rewards, and reads them back as
 * snapshots. The static lookups each hand the tail of an SQL statement to one private reader,
 * which loads the game rows, fetches turns and rewards in two more queries and joins them in
 * memory. ToJson turns such a snapshot into the record that the client gets. Triggers and cascades
 * in the schema clean up what hangs on a game when it ends or is deleted. LostGame covers a
 * running game that has to go: it first frees the duel from the game, then deletes the row.
 */
using System.Text.Json;
using System.Text.Json.Nodes;
using Microsoft.Data.Sqlite;

namespace Velmora.Server;

/// <summary>One game of a duel. The player who picked it plays first, then the opponent.</summary>
[DatabaseStep(
    "duel game",
    """
        CREATE TABLE duel_game (
            id TEXT PRIMARY KEY,
            duel TEXT NOT NULL REFERENCES duel ON DELETE CASCADE,
            game TEXT NOT NULL,
            -- 'Stock', 'Published' or 'Private'.
            kind TEXT NOT NULL,
            -- The id of the changed options; null for the usual ones.
            config TEXT,
            picker TEXT NOT NULL,
            -- Both are null while the game runs. The week is that of the game's end, by its first moment.
            winner TEXT, week INTEGER,
            updated INTEGER NOT NULL
        ) WITHOUT ROWID;
        CREATE INDEX duel_game_newest ON duel_game (duel, updated, week);
        CREATE INDEX duel_game_last ON duel_game (duel, game, updated);
        CREATE INDEX duel_game_running ON duel_game (game) WHERE kind = 'Stock' AND winner IS NULL;
        CREATE INDEX duel_game_made ON duel_game (game) WHERE kind <> 'Stock' AND winner IS NULL;
        -- Changed options are deleted when their game has ended.
        CREATE TRIGGER duel_game_over AFTER UPDATE OF winner ON duel_game WHEN new.winner IS NOT NULL AND new.config IS NOT NULL BEGIN
            DELETE FROM instant_config WHERE id = new.config;
        END;
        CREATE TRIGGER duel_game_gone AFTER DELETE ON duel_game WHEN old.config IS NOT NULL BEGIN
            DELETE FROM instant_config WHERE id = old.config;
        END;

        CREATE TABLE duel_turn (
            game TEXT NOT NULL REFERENCES duel_game ON DELETE CASCADE, player TEXT NOT NULL,
            score INTEGER NOT NULL, surrendered INTEGER NOT NULL, at INTEGER NOT NULL,
            PRIMARY KEY (game, player)
        ) WITHOUT ROWID;

        -- Rewards of finished games that the players have not claimed yet.
        CREATE TABLE duel_reward (
            game TEXT NOT NULL REFERENCES duel_game ON DELETE CASCADE, player TEXT NOT NULL, PRIMARY KEY (game, player)
        ) WITHOUT ROWID;
        """
)]
internal sealed record DuelGame(
    string Id,
    string Duel,
    string Game,
    string Kind,
    string? Config,
    string Picker,
    string? Winner,
    long Updated
)
{
    // One row of duel_turn. The table's primary key is game and player, so a player has at most
    // one turn in a game.
    public sealed record Turn(string Player, int Score, bool Surrendered);

    // Filled by Read in the order of play. Lists compare by reference, so two reads of the same
    // game are not equal as records; compare Id instead.
    public List<Turn> Turns { get; private init; } = [];

    /// <summary>Players who have not claimed the reward yet.</summary>
    private List<string> Rewards { get; init; } = [];

    // The picker may play while there are no turns, the opponent when there is exactly one. With
    // picker A and opponent B, no turns gives A true and B false; after A's turn it is the
    // reverse; after two turns both get false. A player who is not the picker counts as the
    // opponent, so the caller has to pass one of the duel's two players.
    public bool IsTurnOf(string player) =>
        Winner == null && Turns.Count == (player == Picker ? 0 : 1) && !Turns.Exists(turn => turn.Player == player);

    // A null id gives null without a query, so the Active or Finished id of a duel can be passed
    // as it is.
    public static DuelGame? Find(Database database, string? id) =>
        id == null ? null : Read(database, "duel_game g WHERE id = ?1", id).FirstOrDefault();

    /// <summary>The games that ended in a week, the newest first.</summary>
    /// <param name="running">Whether to add the running game, which has no week yet.</param>
    public static List<DuelGame> OfWeek(Database database, string duel, long week, bool running, int entries, int offset) =>
        Read(
            database,
            """
            duel_game g WHERE duel = ?1 AND (week = ?2 OR (?3 AND winner IS NULL)) ORDER BY updated DESC, id LIMIT ?4 OFFSET ?5
            """,
            duel,
            week,
            running,
            entries,
            offset
        );

    /// <summary>The running game of each duel and the one that ended last.</summary>
    public static List<DuelGame> ToShow(Database database, IEnumerable<Duel> duels) =>
        Read(
            database,
            "json_each(?1) j CROSS JOIN duel_game g ON g.id = j.value ORDER BY j.key",
            JsonSerializer.Serialize(duels.SelectMany(duel => new[] { duel.Active, duel.Finished }).OfType<string>())
        );

    // The scores keep the order in which Read put the turns. "winner" is null while the game runs,
    // and "rewardAvailable" names the players who still have to claim.
    public JsonObject ToJson() =>
        new()
        {
            ["pingPongGameId"] = Id,
            ["relationshipId"] = Duel,
            ["playerSelected"] = Picker,
            ["minigame"] = Game,
            ["minigameGameType"] = Kind,
            ["dynamicConfigId"] = Config,
            ["scores"] = new JsonArray([
                .. Turns.Select(turn => new JsonObject
                {
                    ["playerId"] = turn.Player,
                    ["score"] = turn.Score,
                    ["surrendered"] = turn.Surrendered,
                }),
            ]),
            ["winner"] = Winner,
            ["rewardAvailable"] = Rewards.ToJson(),
            ["lastUpdateTime"] = Updated,
        };

    // The text in "from" becomes part of the SQL, so it must be fixed text, with data passed
    // through "values". It has to name duel_game as g, and it also brings the filter, the order
    // and the limit.
    private static List<DuelGame> Read(Database database, string from, params ReadOnlySpan<object?> values)
    {
        // The id is qualified with g because json_each, which ToShow joins, has a column of that
        // name too.
        var games = database.All(
            "SELECT g.id, duel, game, kind, config, picker, winner, updated FROM " + from,
            r => new DuelGame(
                r.GetString(0),
                r.GetString(1),
                r.GetString(2),
                r.GetString(3),
                r.Text(4),
                r.GetString(5),
                r.Text(6),
                r.GetInt64(7)
            ),
            values
        );
        // One JSON array carries all ids, so the two queries below keep the same text for any
        // number of games. Without games it is "[]" and both find nothing.
        var ids = JsonSerializer.Serialize(games.Select(game => game.Id));
        // CROSS JOIN makes SQLite go through the ids first and look up the turns by key. When both
        // turns have the same time, the comparison with the picker is 0 for the picker and 1 for
        // the opponent, so the picker's turn still comes first.
        var turns = database
            .All(
                """
                SELECT t.game, t.player, t.score, t.surrendered
                FROM json_each(?1) CROSS JOIN duel_turn t ON t.game = value JOIN duel_game g ON g.id = value ORDER BY t.at, t.player <> g.picker
                """,
                r => (Game: r.GetString(0), Turn: new Turn(r.GetString(1), r.GetInt32(2), r.GetBoolean(3))),
                ids
            )
            .ToLookup(row => row.Game, row => row.Turn);
        // Sorting by player gives the list a fixed order, so the same state gives the same JSON.
        var rewards = database
            .All(
                "SELECT game, player FROM json_each(?1) CROSS JOIN duel_reward ON game = value ORDER BY player",
                r => (Game: r.GetString(0), Player: r.GetString(1)),
                ids
            )
            .ToLookup(row => row.Game, row => row.Player);
        // A lookup returns an empty sequence for an unknown key, so a game without turns or
        // rewards gets empty lists. The games stay in the order of the first query.
        return [.. games.Select(game => game with { Turns = [.. turns[game.Id]], Rewards = [.. rewards[game.Id]] })];
    }
}

/// <summary>A running game of a duel that can no longer be played, because it was deleted.</summary>
internal sealed record LostGame(string Id, string Duel, string Picker)
{
    /// <summary>Reads the columns id, duel and picker.</summary>
    public static LostGame Read(SqliteDataReader row) => new(row.GetString(0), row.GetString(1), row.GetString(2));

    /// <summary>Lets the player who picked the game pick another one.</summary>
    public void TakeAway(Work work)
    {
        // The duel may be gone or may have moved on to another game; then it is left as it is.
        // "Server." is needed because Duel alone means this record's string property.
        if (Server.Duel.Find(work.Database, Duel) is { } duel && duel.Active == Id)
        {
            (duel.Active, duel.Selector) = (null, Picker);
            // Active and Selector must be set before this call, since Save stores them and works
            // out the robot's next move from the duel. It also raises the duel's time, without
            // which clients would keep their old record.
            duel.Save(work);
        }
        // This runs even when the duel was not changed. The schema removes the turns and rewards
        // with the row, and a trigger deletes the changed options.
        work.Database.Execute("DELETE FROM duel_game WHERE id = ?1", Id);
    }
}
