using System.Globalization;
using System.Text.Json.Nodes;

namespace Velmora.Server;

/// <summary>Boards hold one score for each player, best first; of equal scores the older one stands higher.</summary>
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
internal static class Boards
{
    /// <summary>Behind a board's name: the scores that only their players see on it.</summary>
    public const string Unseen = ".unseen";

    public static void Enter(Call call, string board, long score) =>
        call.Database.Execute(
            "INSERT INTO score VALUES (?1, ?2, ?3, ?4) ON CONFLICT (board, player) DO UPDATE SET score = excluded.score, at = excluded.at WHERE excluded.score > score",
            board,
            call.Player,
            score,
            call.Now.ToUnixTimeMilliseconds()
        );

    /// <summary>For boards on which all that a player earns adds up.</summary>
    public static void Add(Work work, string board, string player, long points) =>
        work.Database.Execute(
            "INSERT INTO score VALUES (?1, ?2, ?3, ?4) ON CONFLICT (board, player) DO UPDATE SET score = score + excluded.score, at = excluded.at",
            board,
            player,
            points,
            work.Now.ToUnixTimeMilliseconds()
        );

    public static int Count(Database database, string board) =>
        (int)database.Number("SELECT coalesce(sum(players), 0) FROM score_band WHERE board = ?1", board);

    /// <summary>No more than so many are counted.</summary>
    public static int Count(Database database, string board, int most) =>
        (int)database.Number("SELECT count(*) FROM (SELECT 1 FROM score WHERE board = ?1 LIMIT ?2)", board, most);

    public static List<JsonObject> Page(Database database, string board, int entries, int offset)
    {
        // Whole bands are passed over, then single players, and only who is on the page is looked up.
        var (below, passed) =
            offset == 0
                ? default
                : database.First(
                    """
                    SELECT 20 * band, passed
                    FROM (SELECT band, sum(players) OVER (ORDER BY band DESC) AS passed FROM score_band WHERE board = ?1)
                    WHERE passed <= ?2 ORDER BY band LIMIT 1
                    """,
                    r => (r.GetInt64(0), r.GetInt64(1)),
                    board,
                    offset
                );
        var page = database.All(
            """
            SELECT s.player, p.name, s.score, s.at
            FROM (
                SELECT * FROM score WHERE board = ?1 AND score < ?2 ORDER BY score DESC, at, player LIMIT ?3 OFFSET ?4
            ) s JOIN player p ON p.id = s.player
            ORDER BY s.score DESC, s.at, s.player
            """,
            Entry,
            board,
            passed == 0 ? long.MaxValue : below,
            entries,
            offset - passed
        );
        for (var i = 0; i < page.Count; i++)
            page[i]["rank"] = offset + i + 1;
        return page;
    }

    public static JsonObject? Own(Database database, string board, string player) => Own(database, board, player, among: board);

    /// <param name="among">Whom the place counts.</param>
    private static JsonObject? Own(Database database, string board, string player, string among) =>
        database.First(
            """
            SELECT s.player, p.name, s.score, s.at, 1
                + (SELECT coalesce(sum(players), 0) FROM score_band b WHERE b.board = ?3 AND b.band > s.score / 20)
                + (SELECT count(*) FROM score b WHERE b.board = ?3 AND b.score > s.score AND b.score < 20 * (s.score / 20 + 1))
                + (SELECT count(*) FROM score b WHERE b.board = ?3 AND b.score = s.score AND (b.at, b.player) < (s.at, s.player))
            FROM score s JOIN player p ON p.id = s.player WHERE s.board = ?1 AND s.player = ?2
            """,
            row =>
            {
                var own = Entry(row);
                own["rank"] = row.GetInt64(4);
                return own;
            },
            board,
            player,
            among
        );

    // ---- what only its player sees

    /// <summary>Enters a score that stands on the board for its player and for nobody else.</summary>
    public static void EnterUnseen(Call call, string board, long score) => Enter(call, board + Unseen, score);

    /// <summary>The board as the player who calls sees it.</summary>
    public static List<JsonObject> Page(Call call, string board, int entries, int offset)
    {
        if (Own(call.Database, board + Unseen, call.Player, among: board) is not { } own)
            return Page(call.Database, board, entries, offset);
        var place = Place(own);
        var seen = Own(call.Database, board, call.Player) is { } other ? Place(other) : int.MaxValue;
        if (seen <= place)
            return Page(call.Database, board, entries, offset);
        // Between the two everybody stands one further down.
        var page = Page(call.Database, board, entries + 1, offset > place && offset <= seen ? offset - 1 : offset);
        page.RemoveAll(entry => entry.Text("userId") == call.Player);
        if (place >= offset && place - offset <= page.Count)
            page.Insert(place - offset, own);
        page = [.. page.Take(entries)];
        for (var i = 0; i < page.Count; i++)
            page[i]["rank"] = offset + i + 1;
        return page;

        static int Place(JsonObject entry) => (int)(long)entry["rank"]! - 1;
    }

    /// <summary>The place at which the player who calls sees himself.</summary>
    public static JsonObject? Own(Call call, string board) =>
        new[] { board + Unseen, board }
            .Select(row => Own(call.Database, row, call.Player, among: board))
            .OfType<JsonObject>()
            .MinBy(own => (long)own["rank"]!);

    /// <summary>The week's name: the Sunday it began on.</summary>
    public static string Week(DateTimeOffset time, int weeksAgo = 0)
    {
        var sunday = Sunday(time).AddDays(-7 * weeksAgo);
        return $"week.{sunday.Year}_{sunday.Month}_{sunday.Day}";
    }

    /// <summary>The day on which the time's week began.</summary>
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
