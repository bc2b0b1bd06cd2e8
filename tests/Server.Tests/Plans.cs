using System.Reflection;
using System.Text.RegularExpressions;
using Microsoft.Data.Sqlite;
using Velmora.Server;

namespace Server.Tests;

/// <summary>
/// Checks the query plans of all SQL that a test's server has run, when the server stops. A query that reads a whole table is fast in a test with
/// three players, but would delay everyone with a hundred thousand.
/// </summary>
[Service]
internal sealed partial class Plans(Database database) : ICalls, IDisposable
{
    /// <summary>Tables that stay small, and the beginnings of queries that may read a whole table because they run rarely.</summary>
    private static readonly string[] Small =
    [
        "robot",
        "tournament",
        "tournament_room",
        "SELECT id FROM tournament WHERE ends",
        "leaving",
        "server_day",
        "applied_step",
        "sqlite_schema",
        "wave",
        "SELECT DISTINCT week, division, cohort FROM league_member",
        "DELETE FROM round_count WHERE period",
        "DELETE FROM score WHERE at",
        "DELETE FROM score WHERE board IN",
    ];

    [GeneratedRegex("^(SELECT|INSERT|UPDATE|DELETE|WITH)[^;]*$")]
    private static partial Regex Asks { get; }

    // Finds steps that read a whole table, or an index with all of its rows. A search by week alone counts too: all players have rows there.
    [GeneratedRegex(
        @"^(SCAN (?<table>\w+)(?! (VIRTUAL|USING (COVERING )?INDEX (lab_game_listed|duel_game_running)))\b|SEARCH (?<table>\w+) USING .*\(week=\?\))"
    )]
    private static partial Regex Whole { get; }

    /// <summary>
    /// Finds queries for lists of made games that read the table's rows besides the index. A row holds a level of up to a megabyte, which would
    /// have to be skipped.
    /// </summary>
    [GeneratedRegex(@"USING INDEX lab_game_(listed|remixable)\b")]
    private static partial Regex Levels { get; }

    public void AddTo(Functions functions) { }

    // Periodic work may still be running.
    public void Dispose() => database.InTurn(Check).GetAwaiter().GetResult();

    private bool Check()
    {
        var tables = database.All("SELECT name FROM sqlite_schema WHERE type = 'table'", r => r.GetString(0)).ToHashSet();
        var prepared =
            (Dictionary<string, SqliteCommand>)
                typeof(Database).GetField("_prepared", BindingFlags.Instance | BindingFlags.NonPublic)!.GetValue(database)!;
        foreach (var (sql, command) in prepared.Where(one => Asks.IsMatch(one.Key)).ToList())
        {
            var steps = Steps(sql, command);
            if (
                steps.Contains("MULTI-INDEX OR")
                && steps.Contains("USE TEMP B-TREE FOR ORDER BY")
                && !Small.Any(small => sql.Contains($"FROM {small} ", StringComparison.Ordinal))
            )
            {
                throw new InvalidOperationException($"This query reads and sorts all rows that match an OR: {sql}");
            }
            if (steps.Exists(Levels.IsMatch))
                throw new InvalidOperationException($"This query for a list reads the long rows of lab_game, not only the index: {sql}");
            foreach (var read in steps.Select(step => Whole.Match(step)).Where(step => step.Success))
            {
                // The plan names a table by its alias.
                var name = read.Groups["table"].Value;
                var table = Regex
                    .Matches(sql, $@"(\w+) (AS )?{name}\b")
                    .Select(named => named.Groups[1].Value)
                    .Prepend(name)
                    .FirstOrDefault(tables.Contains);
                if (table != null && !Small.Any(small => small == table || sql.StartsWith(small, StringComparison.Ordinal)))
                    throw new InvalidOperationException($"This query reads the whole table {table}: {sql}");
            }
        }
        return true;
    }

    private static List<string> Steps(string sql, SqliteCommand prepared)
    {
        using var ask = prepared.Connection!.CreateCommand();
        ask.CommandText = "EXPLAIN QUERY PLAN " + sql;
        foreach (SqliteParameter parameter in prepared.Parameters)
            ask.Parameters.AddWithValue(parameter.ParameterName, DBNull.Value);
        var steps = new List<string>();
        try
        {
            using var plan = ask.ExecuteReader();
            while (plan.Read())
                steps.Add(plan.GetString(3));
        }
        catch (SqliteException gone) when (gone.Message.Contains("no such table"))
        {
            // The test has deleted the table on purpose.
        }
        return steps;
    }
}
