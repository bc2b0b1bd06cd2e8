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
internal static class Boards
{
    /// <summary>Behind a board's name: the scores that only their players see on it, who follows them and who is where they are.</summary>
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
                own["rank"] = row.GetInt32(4);
                return own;
            },
            board,
            player,
            among
        );

    // ---- what only its player sees, who follows him and who is where he is

    /// <summary>A player, the best of those whom he follows, and a few of those who are where he is: somebody there may be a crowd.</summary>
    private const int MostUnseen = 30,
        MostNear = 3,
        MostBeside = 5;

    /// <summary>Of those at the player's place. There may be tens of thousands, and everybody waits meanwhile.</summary>
    private const int MostLookedAt = 1000;

    /// <summary>Boards that a player leaves at once.</summary>
    private const int MostLeft = 25;

    /// <summary>The same for who reads a hundred boards at once: a family, of a class some, and nobody whom he follows elsewhere.</summary>
    private const int MostAtOnce = 4,
        MostLookedAtAtOnce = 30,
        MostPassed = 20;

    /// <param name="Place">Among those whom everybody sees, from 0 on.</param>
    /// <param name="Instead">Where everybody else sees the player.</param>
    private sealed record UnseenScore(JsonObject Entry, int Place, int Instead);

    /// <summary>
    /// Enters what the player has got on a board that everybody reads. Programs get more than anybody else, and would be all that is seen of it.
    /// So of a place the best one stands there, and the others only for themselves, who follows them and who is where they are. Whoever came lately
    /// makes room for who was there before.
    /// </summary>
    /// <param name="enter">Enters it on the board of that name.</param>
    /// <returns>Whether the player stands there.</returns>
    public static bool EnterAmongOthers(Call call, string board, Action<string> enter)
    {
        if (call.Database.Number("SELECT count(*) FROM score WHERE board = ?1 AND player = ?2", board, call.Player) > 0)
        {
            enter(board);
            return true;
        }
        enter(board + Unseen);
        var place = Places.Find(call.Database, call.Player);
        // A guest stands for his own home once he is there again, or he would hide his host for as long as the board lasts.
        var guest = call.Database.First(
            "SELECT player FROM score_place WHERE board = ?1 AND place = ?2",
            r => r.GetString(0),
            board,
            place
        );
        if (guest != null && Places.Find(call.Database, guest) is var home && home != place)
        {
            Move(call.Database, guest, board, board + Unseen);
            if (!Stand(call.For(guest), board, home))
                Show(call.Database, guest, board, place);
        }
        return Stand(call, board, place);
    }

    /// <summary>The player takes the place's one place on the board, if he is the best there.</summary>
    private static bool Stand(Call call, string board, string place)
    {
        var best = call.Database.First(
            $"""
            SELECT p.player, (-{Newcomers.Newness("p.player", "?5")}, s.score)
                < (SELECT -{Newcomers.Newness("?4", "?5")}, score FROM score WHERE board = ?3 AND player = ?4)
            FROM score_place p JOIN score s USING (board, player) WHERE p.board = ?1 AND p.place = ?2
            """,
            r => (Player: r.GetString(0), IsLower: r.GetBoolean(1)),
            board,
            place,
            board + Unseen,
            call.Player,
            call.Now.ToUnixTimeMilliseconds()
        );
        if (best.Player != null)
        {
            if (!best.IsLower)
                return false;
            Move(call.Database, best.Player, board, board + Unseen);
        }
        Show(call.Database, call.Player, board, place);
        return true;
    }

    private static void Show(Database database, string player, string board, string place)
    {
        Move(database, player, board + Unseen, board);
        database.Execute("INSERT OR REPLACE INTO score_place VALUES (?1, ?2, ?3)", board, player, place);
    }

    /// <summary>The player leaves some boards on which he stands for his place, and the best one there follows him.</summary>
    /// <returns>Whether there may be more of them.</returns>
    public static bool LeaveSome(Call call)
    {
        var left = call.Database.All(
            "SELECT board, place FROM score CROSS JOIN score_place USING (board, player) WHERE player = ?1 LIMIT ?2",
            r => (Board: r.GetString(0), Place: r.GetString(1)),
            call.Player,
            MostLeft
        );
        foreach (var (board, place) in left)
        {
            call.Database.Execute("DELETE FROM score WHERE board = ?1 AND player = ?2", board, call.Player);
            var next = call.Database.First(
                $"""
                SELECT s.player FROM (SELECT player FROM player_place WHERE place = ?2 LIMIT ?4) p
                CROSS JOIN score s ON s.board = ?1 AND s.player = p.player
                WHERE s.player <> ?5 ORDER BY {Newcomers.Newness("s.player", "?3")}, s.score DESC, s.at LIMIT 1
                """,
                r => r.GetString(0),
                board + Unseen,
                place,
                call.Now.ToUnixTimeMilliseconds(),
                MostLookedAt,
                call.Player
            );
            if (next != null)
                Show(call.Database, next, board, place);
        }
        return left.Count == MostLeft;
    }

    private static void Move(Database database, string player, string from, string to)
    {
        database.Execute(
            """
            INSERT INTO score SELECT ?3, player, score, at FROM score WHERE board = ?2 AND player = ?1
            ON CONFLICT (board, player) DO UPDATE SET score = excluded.score, at = excluded.at WHERE excluded.score > score
            """,
            player,
            from,
            to
        );
        database.Execute("DELETE FROM score WHERE board = ?2 AND player = ?1", player, from);
    }

    /// <summary>The board as the player who calls sees it.</summary>
    /// <param name="amongMany">He reads a hundred boards at once, and everybody waits meanwhile.</param>
    public static List<JsonObject> Page(Call call, string board, int entries, int offset, bool amongMany = false)
    {
        var unseen = FindUnseen(call, board, (long)offset + entries, amongMany);
        if (unseen.Count == 0)
            return Page(call.Database, board, entries, offset);
        var first = Math.Max(0, offset - unseen.Count);
        var page = Page(call.Database, board, offset - first + entries, first);
        page.RemoveAll(entry => unseen.Exists(one => IsOf(one, entry.Text("userId"))));
        foreach (var entry in page)
            MoveDown(entry, unseen.FindAll(one => one.Place <= Place(entry)));
        foreach (var (i, one) in unseen.Index())
            MoveDown(one.Entry, unseen[..i]);
        return
        [
            .. page.Concat(unseen.Select(one => one.Entry))
                .Where(entry => Place(entry) >= offset && Place(entry) - offset < entries)
                .OrderBy(Place),
        ];
    }

    /// <summary>The board without some players. All others keep their places, so the next page begins behind the last one's.</summary>
    public static List<JsonObject> Page(
        Call call,
        string board,
        int entries,
        int offset,
        IReadOnlySet<string> without,
        bool amongMany = false
    ) =>
        [
            .. Page(call, board, entries + (amongMany ? Math.Min(without.Count, MostPassed) : without.Count), offset, amongMany)
                .Where(entry => !without.Contains(entry.Text("userId")!))
                .Take(entries),
        ];

    /// <summary>The place at which the player who calls sees himself.</summary>
    public static JsonObject? Own(Call call, string board, bool amongMany = false)
    {
        var own = new[] { board + Unseen, board }
            .Select(row => Own(call.Database, row, call.Player, among: board))
            .OfType<JsonObject>()
            .MinBy(Place);
        if (own != null)
            MoveDown(own, [.. FindUnseen(call, board, Place(own) + 1, amongMany).TakeWhile(one => !IsOf(one, call.Player))]);
        return own;
    }

    /// <summary>
    /// Those that stand before a place, the best first: whom the player follows, and his neighbours. Of more than a class the best few, and those who
    /// come next before him and after him: a crowd there that gets more than anybody else pushes nobody off a page. Whom he has blocked is no
    /// neighbour.
    /// </summary>
    private static List<UnseenScore> FindUnseen(Call call, string board, long before, bool amongMany)
    {
        var found = call.Database.All(
            $"""
            SELECT player FROM (
                SELECT *, row_number() OVER (PARTITION BY known ORDER BY near DESC, score DESC, at, player) <= {MostNear} AS best,
                    near AND row_number() OVER (PARTITION BY known, near, distance > 0 ORDER BY abs(distance), player) <= {MostBeside} AS beside,
                    near AND count(*) FILTER (WHERE near) OVER () <= {Places.Class} AS classmate
                FROM (
                    SELECT player, score, at, {Places.AreNeighbours("?2", "score.player")} AS near,
                        score - (SELECT total(score) FROM score WHERE player = ?2 AND board IN (?1, ?6)) AS distance,
                        player = ?2 OR EXISTS (SELECT 1 FROM follow f WHERE f.player = ?2 AND followed = score.player) AS known
                    FROM score
                    -- Where nobody is, as on most boards, nobody is looked for.
                    WHERE board = ?1 AND EXISTS (SELECT 1 FROM score WHERE board = ?1) AND player IN (
                        SELECT ?2
                        UNION ALL SELECT followed FROM follow WHERE player = ?2 AND NOT ?5
                        UNION ALL SELECT * FROM (
                            SELECT player FROM player_place WHERE place = {Places.Of("?2")} LIMIT ?4
                        )
                    )
                    AND NOT EXISTS (SELECT 1 FROM block WHERE block.player = ?2 AND blocked = score.player)
                ) ORDER BY player <> ?2, known DESC, best DESC, beside DESC, score DESC LIMIT ?3
            ) WHERE known OR best OR beside OR classmate ORDER BY score DESC, at, player
            """,
            r => r.GetString(0),
            board + Unseen,
            call.Player,
            amongMany ? MostAtOnce : MostUnseen,
            amongMany ? MostLookedAtAtOnce : MostLookedAt,
            amongMany,
            board
        );
        return
        [
            .. found
                .Select(player => (Player: player, Entry: Own(call.Database, board + Unseen, player, among: board)!))
                .TakeWhile(one => Place(one.Entry) < before)
                .Select(one => new UnseenScore(
                    one.Entry,
                    Place(one.Entry),
                    Own(call.Database, board, one.Player) is { } seen ? Place(seen) : int.MaxValue
                ))
                .Where(one => one.Place < one.Instead),
        ];
    }

    /// <summary>Those before an entry move it down, but for those who would stand before it anyway.</summary>
    private static void MoveDown(JsonObject entry, List<UnseenScore> before)
    {
        var place = Place(entry);
        entry["rank"] = place + 1 + before.Count(one => one.Instead >= place);
    }

    private static bool IsOf(UnseenScore one, string? player) => one.Entry.Text("userId") == player;

    private static int Place(JsonObject entry) => (int)entry["rank"]! - 1;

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
