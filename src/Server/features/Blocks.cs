/*
 * Records who has blocked whom, and stores reports for the operator in a table of their own. Add
 * writes the block and, if asked to, a report; Add and Remove both answer with the caller's new
 * list. Other code asks through Has, which looks in one direction, or puts the condition from
 * AreApart into its own SQL, which looks in both. The arguments of AreApart become part of the SQL
 * text, so they must be SQL expressions such as column names or parameters, never values from a
 * call.
 */
using System.Text.Json.Nodes;

namespace Velmora.Server;

/// <summary>Lets players block others, who can then send them no messages or invitations, and report them to the operator.</summary>
[Service]
[DatabaseStep(
    "block",
    """
        -- Times are in Unix milliseconds.
        CREATE TABLE block (
            player TEXT NOT NULL REFERENCES player ON DELETE CASCADE,
            blocked TEXT NOT NULL REFERENCES player ON DELETE CASCADE,
            since INTEGER NOT NULL,
            reported INTEGER NOT NULL,
            PRIMARY KEY (player, blocked)
        ) WITHOUT ROWID;
        CREATE INDEX block_blocked ON block (blocked);

        -- For the operator.
        CREATE TABLE report (
            id INTEGER PRIMARY KEY,
            at INTEGER NOT NULL,
            player TEXT REFERENCES player ON DELETE SET NULL,
            reported TEXT NOT NULL REFERENCES player ON DELETE CASCADE,
            explanation TEXT NOT NULL
        );
        CREATE INDEX report_player ON report (player);
        CREATE INDEX report_reported ON report (reported);
        """
)]
internal sealed class Blocks(TimeProvider clock, ILogger log) : ICalls
{
    /// <summary>
    /// Counted by player id in Report: up to 100 reports an hour from one player, whomever they
    /// concern. Blocking without a report does not use it up.
    /// </summary>
    private readonly RateLimiter _reports = new(100, TimeSpan.FromHours(1), clock);

    public void AddTo(Functions functions)
    {
        functions.Add("BlockListRequest", "List", List);
        functions.Add("BlockListRequest", "Add", Add);
        functions.Add("BlockListRequest", "Remove", Remove);
    }

    /// <summary>Whether a player has blocked another one.</summary>
    public static bool Has(Work work, string player, string other) =>
        work.Database.Number("SELECT count(*) FROM block WHERE player = ?1 AND blocked = ?2", player, other) > 0;

    /// <summary>SQL for whether one of two players has blocked the other.</summary>
    public static string AreApart(string player, string other) =>
        $"""
            (
                EXISTS (SELECT 1 FROM block WHERE block.player = {player} AND blocked = {other})
                OR EXISTS (SELECT 1 FROM block WHERE block.player = {other} AND blocked = {player})
            )
            """;

    /// <summary>Ids of the players whom the caller has blocked, the latest first.</summary>
    public static List<string> Of(Call call) =>
        call.Database.All("SELECT blocked FROM block WHERE player = ?1 ORDER BY since DESC", r => r.GetString(0), call.Player);

    /// <summary>
    /// Also the answer of Add and Remove, which call it after their change so that the client gets
    /// the list as it then stands.
    /// </summary>
    private static JsonObject List(Call call) => Reply.Data(new() { ["blockList"] = Of(call).ToJson() });

    private JsonObject Add(Call call)
    {
        var other = call.Params.Need("playerId");
        if (!Profiles.IsAnother(call, other))
            throw new Refusal("This player has left the fair.");
        // Any other value, or none, blocks without a report.
        var reports = call.Params.Number("reportAbuse") == 1;
        // Blocking someone again keeps the first time, and so the place in the list. With max, a
        // reported block stays marked: 1 stored and 0 sent leaves 1.
        call.Database.Execute(
            "INSERT INTO block VALUES (?1, ?2, ?3, ?4) ON CONFLICT DO UPDATE SET reported = max(reported, excluded.reported)",
            call.Player,
            other,
            call.Now.ToUnixTimeMilliseconds(),
            reports
        );
        if (reports)
            Report(call, other);
        return List(call);
    }

    private void Report(Call call, string other)
    {
        // Comes before the log line and the insert, so a refused report leaves no trace in either.
        if (!_reports.Take(call.Player))
            throw new Refusal("You have sent many reports. Please try again in an hour.");
        log.LogWarning("{Player} reports {Reported}. The reason is in the table \"report\"", call.Player, other);
        call.Database.Execute(
            "INSERT INTO report (at, player, reported, explanation) VALUES (?1, ?2, ?3, ?4)",
            call.Now.ToUnixTimeMilliseconds(),
            call.Player,
            other,
            // In one line: in the operator's terminal a second one could look like another report.
            Texts.Fold(call.Params.Text("explanation") ?? "", 1, Limits.Reason.Taken)
        );
    }

    private static JsonObject Remove(Call call)
    {
        // Removing a block that does not exist deletes nothing and still succeeds, so a retry is
        // harmless. Reports stay in their table.
        call.Database.Execute("DELETE FROM block WHERE player = ?1 AND blocked = ?2", call.Player, call.Params.Need("playerId"));
        return List(call);
    }
}
