/*
 * Checks the parts of the server that features build on: discovery of their code, periodic work,
 * database steps and experiment groups. The first tests use a feature from the test assembly,
 * which TestServer passes to GameServer.Start, and move the clock to make its work due. The schema
 * tests open temporary databases with sets of steps and compare the results as sorted text lines
 * from Tables. Two others ask SQLite itself how it plans queries.
 */
using System.Reflection;
using Microsoft.Data.Sqlite;
using Microsoft.Extensions.Logging.Abstractions;
using SQLitePCL;
using Velmora.Server;

namespace Server.Tests;

/// <summary>A feature needs only its own class, and old databases get its tables.</summary>
public sealed class FeatureTests
{
    [Fact]
    public async Task A_feature_is_found_with_its_calls_table_pushes_and_periodic_work()
    {
        await using var server = await TestServer.Start();
        var (mei, ben) = (await server.Join("mei"), await server.Join("ben"));
        await ben.OpenSocket();

        await mei.Ask("WaveRequest", new() { ["player"] = ben.Id });

        Assert.Equal(mei.Id, (string?)(await ben.Pushed("Wave"))["data"]!["from"]);
        // Taken before the restart, as the base for the coin that the periodic work adds.
        var before = await ben.Call("AccountDetailsRequest");
        Assert.Equal(1, (int)before["scriptData"]!["waves"]!);
        Assert.NotNull(await mei.Refused("WaveRequest", new() { ["player"] = "nobody" }));

        // Work that became due while the server was off runs once, before the first answer.
        await server.Stop();
        // Set while the server is stopped, so the work becomes due with nobody there to run it.
        server.Clock.Ahead = TimeSpan.FromDays(1);
        await server.Restart();
        // The same device name signs in to the same account, through a client made for the
        // restarted server.
        ben = await server.Join("ben");
        // Five calls at once compete to be the first answer. Each must already see the waves reset
        // to 0 and exactly one more coin: work done late would show the old values, work done
        // twice two coins.
        var after = await Task.WhenAll(Enumerable.Range(0, 5).Select(_ => ben.Call("AccountDetailsRequest")));
        Assert.All(
            after,
            details =>
            {
                Assert.Equal(0, (int)details["scriptData"]!["waves"]!);
                Assert.Equal((int)before["currency1"]! + 1, (int)details["currency1"]!);
            }
        );
    }

    [Fact]
    public async Task Periodic_work_needs_no_call()
    {
        await using var server = await TestServer.Start();
        var (mei, ben) = (await server.Join("mei"), await server.Join("ben"));
        await mei.Ask("WaveRequest", new() { ["player"] = ben.Id });
        await ben.OpenSocket();

        // Nobody calls the server after this, so the push can come only from work that it starts
        // itself.
        server.Clock.Ahead = TimeSpan.FromDays(1);

        Assert.Equal("Waved at", (string?)(await ben.Pushed("WalletUpdate"))["data"]!["reason"]);
    }

    [Fact]
    public void Steps_give_the_same_tables_in_any_order_of_merging()
    {
        var today = Schema.StepsOf(typeof(GameServer).Assembly);
        // The dependent step stands first on purpose. Run in this order it would alter a table
        // that doesn't exist yet, so After must decide the order.
        DatabaseStepAttribute[] letters =
        [
            new("letter gift", "ALTER TABLE letter ADD COLUMN gift TEXT") { After = "letter" },
            new("letter", "CREATE TABLE letter (player TEXT REFERENCES player, text TEXT)"),
        ];
        // Depends on a step of the server's own assembly, not on one from this test.
        DatabaseStepAttribute[] stars = [new("stars", "ALTER TABLE player ADD COLUMN stars INTEGER") { After = "player" }];

        var merged = Tables([.. today, .. letters, .. stars]);

        Assert.Contains("letter.gift TEXT", merged);
        Assert.Contains("player.stars INTEGER", merged);
        // Reverses the server's steps and puts the new ones in front, yet the tables must be the
        // same.
        Assert.Equal(merged, Tables([.. stars, .. letters, .. today.Reverse()]));
        // A database that already has the letters gets the stars later, as after merging two
        // branches.
        Assert.Equal(merged, Tables([.. today, .. letters], [.. today, .. stars, .. letters]));
        // The last set lacks the stars that the database already has. Opening it must still work
        // and keep the column.
        Assert.Equal(merged, Tables([.. today, .. stars], [.. today, .. stars, .. letters], [.. today, .. letters]));
    }

    /// <summary>A reference to players without an index would read the whole table, while all players wait.</summary>
    [Fact]
    public async Task Deleting_a_player_reads_no_whole_table()
    {
        await using var server = await TestServer.Start();
        using var database = server.OpenDatabase();
        using var ask = database.CreateCommand();
        // SQLite checks references only with foreign_keys on, and only then does the plan include
        // the searches in tables that refer to a player. EXPLAIN QUERY PLAN deletes nothing, so no
        // such player is needed.
        ask.CommandText = "PRAGMA foreign_keys = ON; EXPLAIN QUERY PLAN DELETE FROM player WHERE id = ''";
        using var plan = ask.ExecuteReader();
        // Column 3 holds the description of a step: SCAN goes through a whole table or index,
        // SEARCH looks up only matching rows.
        while (plan.Read())
            Assert.DoesNotContain("SCAN", plan.GetString(3));
    }

    /// <summary>Planning a query takes longer than running most of them.</summary>
    [Fact]
    public void A_repeated_query_is_not_planned_again()
    {
        // Selects the counter that sqlite3_stmt_status returns: how often SQLite prepared the
        // statement again by itself.
        const int TimesPlannedAnew = 5;
        var folder = Directory.CreateTempSubdirectory("velmora-plans-").FullName;
        using (var database = Database.Open(Path.Combine(folder, "game.db"), startAnew: false, [], NullLogger.Instance))
        {
            // The test needs the very connection that Database.Open has set up, and reaches the
            // private field by its name. Renaming the field breaks this test only when it runs.
            var connection = typeof(Database).GetField("_connection", BindingFlags.Instance | BindingFlags.NonPublic)!.GetValue(database);
            raw.sqlite3_prepare_v2(((SqliteConnection)connection!).Handle, "SELECT name FROM applied_step LIMIT ?1", out var question);
            using (question)
            {
                // The limit changes on each pass, 1, 2, 3, since a new value could be a reason to
                // plan again. The reset is required before the next value can be bound.
                for (var most = 1; most <= 3; most++)
                {
                    raw.sqlite3_bind_int(question, 1, most);
                    raw.sqlite3_step(question);
                    raw.sqlite3_reset(question);
                }
                Assert.Equal(0, raw.sqlite3_stmt_status(question, TimesPlannedAnew, 0));
            }
        }
        Directory.Delete(folder, recursive: true);
    }

    [Fact]
    public void A_failed_step_leaves_the_database_unchanged()
    {
        var today = Schema.StepsOf(typeof(GameServer).Assembly);
        // The first step is valid, and so is the first half of the second. The failure therefore
        // comes after two tables have been created, and both must disappear again.
        DatabaseStepAttribute[] broken =
        [
            new("letter", "CREATE TABLE letter (text TEXT)"),
            new("stars", "CREATE TABLE star (id TEXT); ALTER TABLE nowhere ADD COLUMN star TEXT"),
        ];
        var folder = Directory.CreateTempSubdirectory("velmora-steps-").FullName;
        var path = Path.Combine(folder, "game.db");
        Database.Open(path, startAnew: true, today, NullLogger.Instance).Dispose();
        var before = Tables(path);

        Assert.Throws<SqliteException>(() => Database.Open(path, startAnew: true, [.. today, .. broken], NullLogger.Instance));

        Assert.Equal(before, Tables(path));
        // Shows that the valid step wasn't recorded as applied either. A leftover record would
        // skip it, and a leftover table would make CREATE TABLE fail.
        Database.Open(path, startAnew: true, [.. today, broken[0]], NullLogger.Instance).Dispose();
        Assert.Contains("letter.text TEXT", Tables(path));
        Directory.Delete(folder, recursive: true);
    }

    /// <summary>Opens one database with each of the sets in turn.</summary>
    private static List<string> Tables(params DatabaseStepAttribute[][] sets)
    {
        var folder = Directory.CreateTempSubdirectory("velmora-steps-").FullName;
        var path = Path.Combine(folder, "game.db");
        try
        {
            // Each database is closed before the next set opens the same file, so later sets meet
            // the tables of earlier ones.
            foreach (var steps in sets)
                Database.Open(path, startAnew: false, steps, NullLogger.Instance).Dispose();
            return Tables(path);
        }
        finally
        {
            Directory.Delete(folder, recursive: true);
        }
    }

    private static List<string> Tables(string path)
    {
        // Without pooling, disposing closes the file, so that the caller can delete the folder.
        using var database = new SqliteConnection($"Data Source={path};Pooling=False");
        database.Open();
        using var command = database.CreateCommand();
        // Gives one line per column, such as "letter.gift TEXT", with NOT NULL and the default
        // added if present, and the SQL of each index. Indexes that SQLite makes itself have no
        // SQL and are left out. Sorting hides the order in which columns were added, which may
        // differ between merges.
        command.CommandText = """
            SELECT t.name || '.' || c.name || ' ' || c.type || iif(c."notnull", ' NOT NULL', '') || coalesce(' ' || c.dflt_value, '')
            FROM sqlite_schema t JOIN pragma_table_info(t.name) c WHERE t.type = 'table'
            UNION ALL SELECT sql FROM sqlite_schema WHERE type = 'index' AND sql IS NOT NULL ORDER BY 1
            """;
        using var reader = command.ExecuteReader();
        var tables = new List<string>();
        while (reader.Read())
            tables.Add(reader.GetString(0));
        return tables;
    }

    [Fact]
    public void Experiments_get_their_share_of_players_and_keep_them()
    {
        (string, int)[] groups = [("A", 10), ("B", 30)];
        // Of 5000 players, 10% is 500 and 30% is 1500; the ranges allow for uneven spreading. For
        // the other experiment, about 50 of the 500 in A should be in A again, and far more would
        // mean that both choose the same players.
        var players = Enumerable.Range(0, 5000).Select(i => $"player{i}").ToList();
        string? Group(string player) => Experiments.GroupOf(player, "Swap", groups);
        Assert.InRange(players.Count(player => Group(player) == "A"), 400, 600);
        Assert.InRange(players.Count(player => Group(player) == "B"), 1300, 1700);
        // A larger share adds players and removes none.
        var first = players.Where(player => Group(player) == "A").ToList();
        Assert.All(first, player => Assert.Equal("A", Experiments.GroupOf(player, "Swap", [("A", 20)])));
        // Another experiment has other players.
        Assert.InRange(first.Count(player => Experiments.GroupOf(player, "Other", groups) == "A"), 10, 100);
    }
}
