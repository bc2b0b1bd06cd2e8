using System.Globalization;
using System.Text.Json.Nodes;

namespace Velmora.Server;

/// <summary>Boards hold one score for each player, best first. Of equal scores the older one stands higher.</summary>
[DatabaseStep(
    "score",
    """
        -- One row for each player on each board.
        CREATE TABLE score (
            board TEXT NOT NULL, player TEXT NOT NULL REFERENCES player ON DELETE CASCADE, score INTEGER NOT NULL, at INTEGER NOT NULL,
            PRIMARY KEY (board, player)
        ) WITHOUT ROWID;
        CREATE INDEX score_rank ON score (board, score DESC, at, player);
        CREATE INDEX score_player ON score (player);
        """
)]
[DatabaseStep(
    "score band",
    """
        -- How many players stand in each twenty points of a board, so that a place is found without counting everybody above it.
        CREATE TABLE score_band (
            board TEXT NOT NULL, band INTEGER NOT NULL, players INTEGER NOT NULL, PRIMARY KEY (board, band)
        ) WITHOUT ROWID;
        INSERT INTO score_band SELECT board, score / 20, count(*) FROM score GROUP BY 1, 2;
        CREATE TRIGGER score_entered AFTER INSERT ON score BEGIN
            INSERT INTO score_band VALUES (new.board, new.score / 20, 1) ON CONFLICT DO UPDATE SET players = players + 1;
        END;
        CREATE TRIGGER score_raised AFTER UPDATE OF score ON score WHEN new.score / 20 <> old.score / 20 BEGIN
            UPDATE score_band SET players = players - 1 WHERE board = old.board AND band = old.score / 20;
            INSERT INTO score_band VALUES (new.board, new.score / 20, 1) ON CONFLICT DO UPDATE SET players = players + 1;
        END;
        CREATE TRIGGER score_deleted AFTER DELETE ON score BEGIN
            UPDATE score_band SET players = players - 1 WHERE board = old.board AND band = old.score / 20;
        END;
        """,
    After = "score"
)]
[DatabaseStep(
    "score band left",
    """
        -- A player whose points add up passes through all of them.
        DELETE FROM score_band WHERE players = 0;
        CREATE TRIGGER score_band_left AFTER UPDATE ON score_band WHEN new.players = 0 BEGIN
            DELETE FROM score_band WHERE board = new.board AND band = new.band;
        END;
        """,
    After = "score band"
)]
[DatabaseStep(
    "score old",
    """
        -- The old ones of a player are looked for among all that he has, and the robots stand on most boards.
        DROP INDEX score_player;
        CREATE INDEX score_player ON score (player, at);
        """,
    After = "score"
)]
[DatabaseStep(
    "score place",
    """
        -- Where the players were who stand on a board as some of few from there.
        CREATE TABLE score_place (
            board TEXT NOT NULL, player TEXT NOT NULL, place TEXT NOT NULL, PRIMARY KEY (board, player),
            FOREIGN KEY (board, player) REFERENCES score ON DELETE CASCADE
        ) WITHOUT ROWID;
        CREATE INDEX score_place_place ON score_place (board, place);
        """,
    After = "score"
)]
[DatabaseStep(
    "score without bands",
    "DROP TABLE score_band; DROP TRIGGER score_entered; DROP TRIGGER score_raised; DROP TRIGGER score_deleted",
    After = "score band left"
)]
internal static class Boards
{
    /// <summary>Keeps the player's best score.</summary>
    public static void Enter(Call call, string board, long score) =>
        call.Database.Execute(
            "INSERT INTO score VALUES (?1, ?2, ?3, ?4) ON CONFLICT (board, player) DO UPDATE SET score = excluded.score, at = excluded.at WHERE excluded.score > score",
            board,
            call.Player,
            score,
            call.Now.ToUnixTimeMilliseconds()
        );

    /// <summary>For boards on which a player's points add up.</summary>
    public static void Add(Work work, string board, string player, long points) =>
        work.Database.Execute(
            "INSERT INTO score VALUES (?1, ?2, ?3, ?4) ON CONFLICT (board, player) DO UPDATE SET score = score + excluded.score, at = excluded.at",
            board,
            player,
            points,
            work.Now.ToUnixTimeMilliseconds()
        );

    public static int Count(Database database, string board) => (int)database.Number("SELECT count(*) FROM score WHERE board = ?1", board);

    public static List<JsonObject> Page(Database database, string board, int entries, int offset)
    {
        var page = database.All(
            """
            SELECT s.player, p.name, s.score, s.at
            FROM (SELECT * FROM score WHERE board = ?1 ORDER BY score DESC, at, player LIMIT ?2 OFFSET ?3) s JOIN player p ON p.id = s.player
            ORDER BY s.score DESC, s.at, s.player
            """,
            Entry,
            board,
            entries,
            offset
        );
        for (var i = 0; i < page.Count; i++)
            page[i]["rank"] = offset + i + 1;
        return page;
    }

    /// <summary>The player's own entry; null when the player is not on the board.</summary>
    public static JsonObject? Own(Database database, string board, string player) =>
        database.First(
            """
            SELECT s.player, p.name, s.score, s.at, 1
                + (SELECT count(*) FROM score b WHERE b.board = ?1 AND b.score > s.score)
                + (SELECT count(*) FROM score b WHERE b.board = ?1 AND b.score = s.score AND (b.at, b.player) < (s.at, s.player))
            FROM score s JOIN player p ON p.id = s.player WHERE s.board = ?1 AND s.player = ?2
            """,
            row =>
            {
                var own = Entry(row);
                own["rank"] = row.GetInt32(4);
                return own;
            },
            board,
            player
        );

    /// <summary>The week's name: the Sunday on which it begins.</summary>
    public static string Week(DateTimeOffset time, int weeksAgo = 0)
    {
        var sunday = Sunday(time).AddDays(-7 * weeksAgo);
        return $"week.{sunday.Year}_{sunday.Month}_{sunday.Day}";
    }

    /// <summary>The first day of the week.</summary>
    public static DateTime Sunday(DateTimeOffset time) => time.UtcDateTime.Date.AddDays(-(int)time.UtcDateTime.DayOfWeek);

    public static string Month(DateTimeOffset time) => $"month.{time.UtcDateTime.Month}_{time.UtcDateTime.Year}";

    private static JsonObject Entry(Microsoft.Data.Sqlite.SqliteDataReader row) =>
        new()
        {
            ["userId"] = row.GetString(0),
            ["userName"] = row.Text(1),
            ["score"] = row.GetInt64(2),
            ["when"] = DateTimeOffset
                .FromUnixTimeMilliseconds(row.GetInt64(3))
                .ToString("yyyy-MM-ddTHH:mm:ssZ", CultureInfo.InvariantCulture),
        };
}
