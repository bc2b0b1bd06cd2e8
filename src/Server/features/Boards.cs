/*
 * Stores scores under a board name, which is free text chosen by the caller; Week and Month build
 * such names for periods. Enter is for best scores and changes a row only for a higher one, so an
 * equal score keeps its older time and its rank. Add sums up points and renews the time with each
 * call, so a tie goes to the player who reached the sum first. Page and Own both rank by score
 * descending, then time, then player id, and this order must stay the same in both and in the
 * index score_rank.
 */
using System.Globalization;
using System.Text.Json.Nodes;

namespace Velmora.Server;

/// <summary>Leaderboards. A board holds one score for each player, best first. Of equal scores the older one ranks higher.</summary>
[DatabaseStep(
    "score",
    """
        CREATE TABLE score (
            board TEXT NOT NULL,
            player TEXT NOT NULL REFERENCES player ON DELETE CASCADE,
            score INTEGER NOT NULL,
            -- Unix milliseconds.
            at INTEGER NOT NULL,
            PRIMARY KEY (board, player)
        ) WITHOUT ROWID;
        CREATE INDEX score_rank ON score (board, score DESC, at, player);
        CREATE INDEX score_player ON score (player, at);
        """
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

    /// <summary>Adds points to the player's score, for boards that count the points of a period.</summary>
    public static void Add(Work work, string board, string player, long points) =>
        work.Database.Execute(
            "INSERT INTO score VALUES (?1, ?2, ?3, ?4) ON CONFLICT (board, player) DO UPDATE SET score = score + excluded.score, at = excluded.at",
            board,
            player,
            points,
            work.Now.ToUnixTimeMilliseconds()
        );

    public static int Count(Database database, string board) => (int)database.Number("SELECT count(*) FROM score WHERE board = ?1", board);

    /// <summary>
    /// Ranks are not stored but follow from the position, so an offset has to be the number of
    /// entries skipped. An offset past the end gives an empty list.
    /// </summary>
    public static List<JsonObject> Page(Database database, string board, int entries, int offset)
    {
        // The inner query cuts out the page by the index before names are joined. The outer one
        // sorts again, since a join does not promise to keep the order.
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
        // With an offset of 20 the first entry gets rank 21.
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
                // The fifth column is 1 plus the higher scores plus the equal ones that are older.
                // For scores 90, 80 and 80, the later 80 gets 1 + 1 + 1 = 3, the same rank as in
                // Page.
                var own = Entry(row);
                own["rank"] = row.GetInt32(4);
                return own;
            },
            board,
            player
        );

    /// <summary>Name of a week, by the Sunday on which it begins, such as "week.2026_12_27".</summary>
    public static string Week(DateTimeOffset time, int weeksAgo = 0)
    {
        // Saturday 2 January 2027 goes back 6 days to "week.2026_12_27", so the year is that of
        // the Sunday, not of the given time. With weeksAgo 1 it is "week.2026_12_20".
        var sunday = Sunday(time).AddDays(-7 * weeksAgo);
        return $"week.{sunday.Year}_{sunday.Month}_{sunday.Day}";
    }

    /// <summary>The first day of the week.</summary>
    public static DateTime Sunday(DateTimeOffset time) => time.UtcDateTime.Date.AddDays(-(int)time.UtcDateTime.DayOfWeek);

    /// <summary>
    /// Month first and without a leading zero, such as "month.3_2027", in UTC. These names are keys
    /// of stored rows: in another format, the scores kept so far would no longer be found.
    /// </summary>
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
