using System.Text.Json.Nodes;

namespace Velmora.Server;

/// <summary>Whom players keep away from themselves, and what they report to whoever runs the server.</summary>
[Service]
[DatabaseStep(
    "block",
    """
        CREATE TABLE block (
            player TEXT NOT NULL REFERENCES player ON DELETE CASCADE, blocked TEXT NOT NULL REFERENCES player ON DELETE CASCADE,
            since INTEGER NOT NULL, reported INTEGER NOT NULL, PRIMARY KEY (player, blocked)
        ) WITHOUT ROWID;
        CREATE INDEX block_blocked ON block (blocked);

        CREATE TABLE report (
            id INTEGER PRIMARY KEY, at INTEGER NOT NULL, player TEXT REFERENCES player ON DELETE SET NULL,
            reported TEXT NOT NULL REFERENCES player ON DELETE CASCADE, explanation TEXT NOT NULL
        );
        CREATE INDEX report_player ON report (player);
        CREATE INDEX report_reported ON report (reported);
        """,
    After = "player"
)]
[DatabaseStep(
    "block today",
    """
        -- When a player has blocked somebody. It stays until the next day though he has left: the next guest may be the same one.
        CREATE TABLE block_today (
            player TEXT NOT NULL REFERENCES player ON DELETE CASCADE, since INTEGER NOT NULL, PRIMARY KEY (player, since)
        ) WITHOUT ROWID;
        """,
    After = "player"
)]
[DatabaseStep(
    "block today near",
    """
        -- Whether whoever was blocked came from the player's own place.
        ALTER TABLE block_today ADD COLUMN near INTEGER NOT NULL DEFAULT 1;
        """,
    After = "block today"
)]
[DatabaseStep(
    "block place",
    """
        -- From where somebody came whom a player has blocked, '' from the player's own place. It stays though he has left: the next guest may be the
        -- same one.
        CREATE TABLE block_place (
            player TEXT NOT NULL REFERENCES player ON DELETE CASCADE, place TEXT NOT NULL, blocked TEXT NOT NULL, since INTEGER NOT NULL,
            PRIMARY KEY (player, place, blocked)
        ) WITHOUT ROWID;
        INSERT INTO block_place SELECT player, '', since, since FROM block_today WHERE near;
        DROP TABLE block_today;
        """,
    After = "block today near"
)]
[DatabaseStep("block place since", "CREATE INDEX block_place_since ON block_place (player, place, since)", After = "block place")]
internal sealed class Blocks(TimeProvider clock, ILogger log) : ICalls
{
    private const int Most = 1000,
        Handful = 5;

    /// <summary>That one block counts at.</summary>
    private const int MostPlaces = 5;

    private const long Day = 86_400_000;

    private const string Blocked = "SELECT 1 FROM block WHERE block.player = ?1 AND blocked = ?2";

    private readonly Attempts _reports = new(100, TimeSpan.FromHours(1), clock);

    // Of each player a line a day: nobody fills the disk with them.
    private readonly Attempts _logged = new(1, TimeSpan.FromDays(1), clock);

    public void AddTo(Functions functions)
    {
        functions.Add("BlockListRequest", "List", List);
        functions.Add("BlockListRequest", "Add", Add);
        functions.Add("BlockListRequest", "Remove", Remove);
    }

    /// <summary>Whether the player wants to hear nothing from the other one.</summary>
    public static bool Has(Work work, string player, string other) =>
        work.Database.Number($"SELECT EXISTS ({Blocked}) OR {KeepAway("?1", "?2", "?3")}", player, other, work.Now.ToUnixTimeMilliseconds())
        != 0;

    /// <summary>SQL that says whether one of two players has blocked the other.</summary>
    public static string AreApart(string player, string other) =>
        $"""
            (
                EXISTS (SELECT 1 FROM block WHERE block.player = {player} AND blocked = {other})
                OR EXISTS (SELECT 1 FROM block WHERE block.player = {other} AND blocked = {player})
            )
            """;

    /// <summary>
    /// SQL that says whether a player's blocks keep another one away too. Somebody comes as another guest each time, also as some who came long ago: so
    /// the second who is blocked at a place takes along, for a week, all who are there and whom the player neither follows nor has written to. He may
    /// have accepted a duel of each. Not the first, and no longer: half a town may be there. Those where the player is himself stay: it may be his
    /// class.
    /// </summary>
    /// <param name="now">The parameter that holds the time.</param>
    /// <param name="at">
    /// When the other one did what it is about: what came in the two weeks before the blocks does not come back. What he had done before does: there
    /// are others where two were rude.
    /// </param>
    /// <param name="from">SQL for where he did it, when that is known: he may have gone to where all are kept away, so that she sees nobody to block.</param>
    public static string KeepAway(string player, string other, string now, string? at = null, string? from = null)
    {
        // Older rows don't tell.
        var place = from == null ? Places.Of(other) : $"coalesce({from}, {Places.Of(other)})";
        var before = at == null ? "" : $"OR {HasBlockedTwo(player, place, at)}";
        return $"""
            (
                ({HasBlockedTwo(player, place, now)} {before})
                AND {place} <> {Places.Of(player)} AND NOT {Strangers.TalksTo(player, other)}
            )
            """;
    }

    /// <summary>
    /// SQL that says whether a reader sees another one in a list of a player's: whom the player keeps away calls him no names there for others to
    /// read. Whom the reader knows he sees, unless one of them has blocked him.
    /// </summary>
    public static string LetSee(string reader, string player, string other, string now, string at, string from) =>
        $"""
            (
                {other} = {reader}
                OR NOT EXISTS (SELECT 1 FROM block WHERE block.player IN ({reader}, {player}) AND blocked = {other}) AND (
                    {Strangers.TalksTo(reader, other)}
                    OR NOT ({KeepAway(reader, other, now, at, from)} OR {KeepAway(player, other, now, at, from)})
                )
            )
            """;

    /// <summary>SQL that says whether a player blocked two at a place in the week before a time or the two weeks after it.</summary>
    private static string HasBlockedTwo(string player, string place, string time) =>
        $"""
            EXISTS (
                SELECT 1 FROM block_place away WHERE away.player = {player} AND away.place = {place}
                    AND away.since BETWEEN {time} - {Newcomers.Week} AND {time} + 2 * {Newcomers.Week} LIMIT 1 OFFSET 1
            )
            """;

    /// <summary>
    /// Whether a player has peace from strangers at his own place: once he has blocked a handful there, no other whom he does not know reaches him
    /// until the next day. The player still turns to whom he likes.
    /// </summary>
    public static bool HasPeace(Call stranger, string player) =>
        Places.AreSame(stranger.Database, stranger.Player, player)
        && stranger.Database.Number(
            "SELECT count(*) FROM block_place WHERE player = ?1 AND place = '' AND abs(?2 - since) < ?3",
            player,
            stranger.Now.ToUnixTimeMilliseconds(),
            Day
        ) >= Handful;

    /// <summary>
    /// SQL that says whether a player's blocks let through what a stranger has sent him, of a row whose column "near" tells whether both were at the
    /// same place then.
    /// </summary>
    /// <param name="now">The parameter that holds the time.</param>
    /// <param name="at">When it was sent.</param>
    /// <param name="from">SQL for where he sent it.</param>
    public static string LetThrough(string player, string stranger, string now, string at, string from) =>
        $"iif(near, {at} > {PeaceSince(player, now)}, NOT {KeepAway(player, stranger, now, at, from)})";

    /// <summary>
    /// SQL for the time until which the player has had enough of what strangers at his own place say unasked: when he blocked the last handful there.
    /// One by one he would have to block hundreds.
    /// </summary>
    /// <param name="now">The parameter that holds the time.</param>
    private static string PeaceSince(string player, string now) =>
        $"""
            coalesce((
                SELECT since FROM block_place WHERE player = {player} AND place = '' AND since <= {now}
                ORDER BY since DESC LIMIT 1 OFFSET {Handful - 1}
            ), 0)
            """;

    /// <summary>Whom the player keeps away, the latest first.</summary>
    public static List<string> Of(Call call) =>
        call.Database.All("SELECT blocked FROM block WHERE player = ?1 ORDER BY since DESC", r => r.GetString(0), call.Player);

    private static JsonObject List(Call call) => Reply.Data(new() { ["blockList"] = Of(call).ToJson() });

    private JsonObject Add(Call call)
    {
        var other = call.Params.Need("playerId");
        if (!Profiles.IsAnother(call, other))
            throw new Refusal("This player has left the fair.");
        var (now, reports) = (call.Now.ToUnixTimeMilliseconds(), call.Params.Number("reportAbuse") == 1);
        if (call.Database.Number($"SELECT EXISTS ({Blocked})", call.Player, other) == 0)
        {
            // From where he did what she blocks him for, as her lists are looked through, or else what he did to her. Not where he is or was besides: he
            // would look in at a school once, and its pupils could write to nobody. There he could follow a thousand players too, so that is forgotten
            // soon. What came from the next desk counts there too, also when it is read at home.
            call.Database.Execute(
                $"""
                WITH own (place) AS (
                    SELECT place FROM chat WHERE player = ?1 AND partner = ?2
                    UNION SELECT place FROM duel_member WHERE duel = ?4 AND player = ?2
                    UNION SELECT place FROM follow WHERE player = ?2 AND followed = ?1 AND since > ?3 - 2 * {Newcomers.Week}
                    UNION SELECT * FROM (
                        SELECT place FROM comment
                        WHERE player = ?2 AND 1000 * at > ?3 - 2 * {Newcomers.Week} AND game IN (SELECT key FROM lab_game WHERE creator = ?1)
                        ORDER BY id DESC LIMIT 1
                    )
                ), seen (place) AS (
                    SELECT * FROM (SELECT place FROM comment WHERE player = ?2 AND at = ?5 LIMIT 1)
                    UNION SELECT place FROM lab_game WHERE key = ?6 AND creator = ?2
                    UNION SELECT place FROM own WHERE coalesce(?5, ?6) IS NULL
                )
                INSERT OR REPLACE INTO block_place (player, place, blocked, since)
                SELECT ?1, place, ?2, ?3 FROM seen WHERE place IS NOT NULL
                -- Of an invitation that nobody has played she has seen nothing.
                UNION SELECT ?1, '', ?2, ?3 WHERE coalesce(
                    (SELECT near FROM duel d WHERE id = ?4 AND {Duel.IsBegun}), (SELECT near FROM chat WHERE player = ?1 AND partner = ?2),
                    {Places.AreSame("?1", "?2")}
                )
                """,
                call.Player,
                other,
                now,
                Duel.IdOf(call.Player, other),
                call.Params.Number("commentTime"),
                call.Params.Text("gameId")
            );
        }
        call.Database.Execute(
            "INSERT INTO block VALUES (?1, ?2, ?3, ?4) ON CONFLICT DO UPDATE SET reported = max(reported, excluded.reported)",
            call.Player,
            other,
            now,
            reports
        );
        // A crowd would come until the player could keep nobody away any more.
        foreach (var (table, most) in new[] { ("block", Most), ("block_place", Most * MostPlaces) })
        {
            call.Database.Execute(
                $"""
                DELETE FROM {table} WHERE player = ?1
                    AND since <= (SELECT since FROM {table} WHERE player = ?1 ORDER BY since DESC LIMIT 1 OFFSET ?2)
                """,
                call.Player,
                most
            );
        }
        if (reports)
        {
            if (!_reports.Take(call.Player))
                throw new Refusal("You have reported much already. Please try again later.");
            if (_logged.Take(other))
                log.LogWarning("{Player} reports {Reported}: the table report says why", call.Player, other);
            call.Database.Execute(
                "INSERT INTO report (at, player, reported, explanation) VALUES (?1, ?2, ?3, ?4)",
                now,
                call.Player,
                other,
                // One line each, or a report could hold what looks like those of many others.
                Texts.Fold(call.Params.Text("explanation") ?? "", 1, Limits.Reason.Taken)
            );
        }
        return List(call);
    }

    private static JsonObject Remove(Call call)
    {
        foreach (var table in new[] { "block", "block_place" })
            call.Database.Execute($"DELETE FROM {table} WHERE player = ?1 AND blocked = ?2", call.Player, call.Params.Need("playerId"));
        return List(call);
    }
}
