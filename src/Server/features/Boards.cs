using System.Text.Json.Nodes;

namespace Velmora.Server;

/// <summary>Boards hold one score for each player, best first; of equal scores the older one stands higher.</summary>
[DatabaseStep("score", """
    -- One row for each player on each board.
    CREATE TABLE score (
        board TEXT NOT NULL, player TEXT NOT NULL REFERENCES player ON DELETE CASCADE, score INTEGER NOT NULL, at INTEGER NOT NULL,
        PRIMARY KEY (board, player)
    ) WITHOUT ROWID;
    CREATE INDEX score_rank ON score (board, score DESC, at, player);
    CREATE INDEX score_player ON score (player);
    """)]
internal static class Boards
{
    private const string Entries =
        "SELECT s.player, p.name, s.score, s.at FROM score s JOIN player p ON p.id = s.player WHERE s.board = ?1 ";

    public static void Enter(Call call, string board, long score) =>
        call.Database.Execute(
            "INSERT INTO score VALUES (?1, ?2, ?3, ?4) ON CONFLICT (board, player) DO UPDATE SET score = excluded.score, at = excluded.at WHERE excluded.score > score",
            board,
            call.Player,
            score,
            call.Now.ToUnixTimeMilliseconds()
        );

    public static List<JsonObject> Page(Database database, string board, int entries, int offset)
    {
        var page = database.All(Entries + "ORDER BY s.score DESC, s.at, s.player LIMIT ?2 OFFSET ?3", Entry, board, entries, offset);
        for (var i = 0; i < page.Count; i++)
            page[i]["rank"] = offset + i + 1;
        return page;
    }

    public static JsonObject? Own(Database database, string board, string player)
    {
        var own = database.First(Entries + "AND s.player = ?2", Entry, board, player);
        if (own != null)
        {
            own["rank"] = 1 + database.Number(
                """
                SELECT (SELECT count(*) FROM score b WHERE b.board = s.board AND b.score > s.score)
                     + (SELECT count(*) FROM score b WHERE b.board = s.board AND b.score = s.score AND (b.at, b.player) < (s.at, s.player))
                FROM score s WHERE s.board = ?1 AND s.player = ?2
                """, board, player);
        }
        return own;
    }

    /// <summary>The week's name: the Sunday it began on.</summary>
    public static string Week(DateTimeOffset time, int weeksAgo = 0)
    {
        var sunday = time.UtcDateTime.Date.AddDays(-(int)time.UtcDateTime.DayOfWeek - 7 * weeksAgo);
        return $"week.{sunday.Year}_{sunday.Month}_{sunday.Day}";
    }

    public static string Month(DateTimeOffset time) => $"month.{time.UtcDateTime.Month}_{time.UtcDateTime.Year}";

    private static JsonObject Entry(Microsoft.Data.Sqlite.SqliteDataReader row) => new()
    {
        ["userId"] = row.GetString(0),
        ["userName"] = row.Text(1),
        ["score"] = row.GetInt64(2),
        ["when"] = DateTimeOffset.FromUnixTimeMilliseconds(row.GetInt64(3)).ToString("yyyy-MM-ddTHH:mm:ssZ"),
    };
}
