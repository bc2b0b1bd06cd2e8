using System.Reflection;
using System.Text.RegularExpressions;
using Microsoft.Data.Sqlite;
using Velmora.Server;

namespace Server.Tests;

/// <summary>
/// Looks, when a test's server ends, at everything that was asked of its database: whoever reads a whole table there is quick among three
/// players, and holds everybody up among a hundred thousand.
/// </summary>
[Service]
internal sealed partial class Plans(Database database) : ICalls, IDisposable
{
    /// <summary>These never have many rows, or are read whole at the start and from time to time.</summary>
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

    // An index that says no more than an order is read whole too, unless it holds few rows of the table. And in a week everybody plays.
    [GeneratedRegex(
        @"^(SCAN (?<table>\w+)(?! (VIRTUAL|USING (COVERING )?INDEX (lab_game_listed|duel_game_running)))\b|SEARCH (?<table>\w+) USING .*\(week=\?\))"
    )]
    private static partial Regex Whole { get; }

    /// <summary>
    /// What lists of made games need lies in the index. Each level has up to a megabyte, and all of it would be passed over for what stands
    /// behind it in its row.
    /// </summary>
    [GeneratedRegex(@"USING INDEX lab_game_(listed|remixable)\b")]
    private static partial Regex Levels { get; }

    public void AddTo(Functions functions) { }

    // The server may still be busy with something that it does from time to time.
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
                throw new InvalidOperationException($"This reads and sorts all that one of two may be: {sql}");
            }
            if (steps.Exists(Levels.IsMatch))
                throw new InvalidOperationException($"This passes over the levels of a whole list: {sql}");
            foreach (var read in steps.Select(step => Whole.Match(step)).Where(step => step.Success))
            {
                // A table may have a short name there.
                var name = read.Groups["table"].Value;
                var table = Regex
                    .Matches(sql, $@"(\w+) (AS )?{name}\b")
                    .Select(named => named.Groups[1].Value)
                    .Prepend(name)
                    .FirstOrDefault(tables.Contains);
                if (table != null && !Small.Any(small => small == table || sql.StartsWith(small, StringComparison.Ordinal)))
                    throw new InvalidOperationException($"This reads all of {table}: {sql}");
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
            // The test has taken it away, to see what happens then.
        }
        return steps;
    }
}
