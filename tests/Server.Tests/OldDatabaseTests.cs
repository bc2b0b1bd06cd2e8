/*
 * Builds databases as older servers left them, updates them and checks what comes out. Old
 * contents come from two sources: numbered SQL files, read by Made, and the list
 * OldDatabases.Changes, cut off at some point by With and ChangesBefore. Make writes them to a
 * file and Update runs the schema steps by opening it, after which the checks read it through a
 * plain connection. Tests that need a running server use Start, which puts the old database in the
 * place of a stopped server's own and restarts it.
 */
using System.Text.Json.Nodes;
using System.Text.RegularExpressions;
using Microsoft.Data.Sqlite;
using Microsoft.Extensions.Logging.Abstractions;
using Velmora.Server;

namespace Server.Tests;

/// <summary>Updates databases of older servers. The folder "databases" holds some of them as SQL.</summary>
public sealed partial class OldDatabaseTests : IDisposable
{
    private readonly string _folder = Directory.CreateTempSubdirectory("velmora-old-").FullName;

    public void Dispose() => Directory.Delete(_folder, recursive: true);

    /// <summary>
    /// Lets SchemaOf compare SQL without regard to layout: CREATE TABLE "a" (x INT) -- note becomes
    /// CREATETABLEa(xINT). Comments have to go in the same pass as line breaks. If the breaks went
    /// first, a comment would swallow the lines after it.
    /// </summary>
    [GeneratedRegex(@"--.*|[\s""]")]
    private static partial Regex CommentsAndSpaces { get; }

    private static SqliteConnection Connect(string path)
    {
        // A pooled connection could keep the file open after Dispose, and the file is copied,
        // opened again and deleted with its folder.
        var database = new SqliteConnection($"Data Source={path};Pooling=False");
        database.Open();
        return database;
    }

    /// <summary>Makes a database from SQL. It may refer to players who do not exist.</summary>
    private static void Make(string path, params IEnumerable<string> sql)
    {
        using var database = Connect(path);
        // The setting belongs to this connection and has to come before the inserts. Otherwise
        // rows that name a missing player could be rejected.
        database.Run("PRAGMA foreign_keys = OFF");
        foreach (var part in sql)
            database.Run(part);
    }

    /// <summary>
    /// The steps run while the database opens, so disposing it at once leaves an updated file that
    /// nobody holds open.
    /// </summary>
    private static void Update(string path) =>
        Database.Open(path, startAnew: false, Schema.StepsOf(typeof(GameServer).Assembly), NullLogger.Instance).Dispose();

    /// <summary>All tables, indexes and triggers as SQL.</summary>
    private static List<string> SchemaOf(string path)
    {
        using var database = Connect(path);
        // Indexes that SQLite makes by itself have no SQL and are left out. Sorting by type and
        // name makes the order of creation irrelevant.
        return Texts(database, "SELECT sql FROM sqlite_schema WHERE sql IS NOT NULL ORDER BY type, name")
            .ConvertAll(sql => CommentsAndSpaces.Replace(sql, ""));
    }

    private static List<string> Texts(SqliteConnection database, string sql)
    {
        using var command = database.CreateCommand();
        command.CommandText = sql;
        using var reader = command.ExecuteReader();
        var texts = new List<string>();
        while (reader.Read())
            texts.Add(reader.GetString(0));
        return texts;
    }

    private static string Made(int version) => File.ReadAllText(Path.Combine(AppContext.BaseDirectory, "databases", $"{version}.sql"));

    /// <summary>SQL for a database that has only the first changes.</summary>
    private static IEnumerable<string> With(IEnumerable<(string Name, string Sql)> changes) =>
        changes
            .SelectMany(change => new[] { change.Sql, $"INSERT INTO database_step VALUES ('{change.Name}')" })
            .Prepend("CREATE TABLE database_step (name TEXT PRIMARY KEY) WITHOUT ROWID");

    /// <summary>
    /// The named change itself is left out, so it is the first one that the update has to make. A
    /// name missing from the list would give all changes, and the test would no longer reach the
    /// step it is about.
    /// </summary>
    private static IEnumerable<(string Name, string Sql)> ChangesBefore(string name) =>
        OldDatabases.Changes.TakeWhile(change => change.Name != name);

    /// <summary>Starts today's server on an old database.</summary>
    private static async Task<TestServer> Start(params IEnumerable<string> sql)
    {
        // The first start creates the server's folder. The server has to stop before its files are
        // replaced, and the pattern with the star also catches SQLite's side files, such as
        // game.db-wal, which must not be applied to the new file.
        var server = await TestServer.Start();
        await server.Stop();
        foreach (var file in Directory.EnumerateFiles(Path.Combine(server.Folder, "data"), "game.db*"))
            File.Delete(file);
        Make(Path.Combine(server.Folder, "data", "game.db"), sql);
        await server.Restart();
        return server;
    }

    [Fact]
    public void Every_old_database_gets_the_tables_of_a_new_one()
    {
        var fresh = Path.Combine(_folder, "new.db");
        Update(fresh);
        var today = SchemaOf(fresh);
        // The first three releases stored a version number. Each file adds the changes of its release.
        List<IEnumerable<string>> old =
        [
            .. Enumerable
                .Range(1, 3)
                .Select(version => Enumerable.Range(1, version).Select(Made).Append($"PRAGMA user_version = {version}")),
            [Made(4)],
            // Databases of the releases in between: they lack the later changes.
            .. Enumerable.Range(1, 13).Select(tens => With(OldDatabases.Changes.Take(tens * 10))),
        ];

        // There are 17 databases: three with a version number, the fourth release, and 13 with the
        // first 10, 20 and so on up to 130 changes. The index only gives each its own file name.
        foreach (var (i, sql) in old.Index())
        {
            var path = Path.Combine(_folder, $"{i}.db");
            Make(path, sql);
            Update(path);
            Assert.Equal(today, SchemaOf(path));
            // Opening an updated database again must work as well, as it happens at each restart.
            Update(path);
        }
    }

    [Fact]
    public void Players_keep_all_their_data()
    {
        var (old, updated) = (Path.Combine(_folder, "old.db"), Path.Combine(_folder, "updated.db"));
        Make(old, Made(4));
        // The copy is made before the update, so that both states can be compared in one
        // connection: the updated one as main, the other as old.
        File.Copy(old, updated);
        Update(updated);

        using var database = Connect(updated);
        database.Run($"ATTACH '{old}' AS old");
        var tables = Texts(database, "SELECT name FROM old.sqlite_schema JOIN main.sqlite_schema USING (type, name) WHERE type = 'table'");
        // Without this check an empty join would let the test pass without comparing a single
        // table.
        Assert.InRange(tables.Count, 50, 100);
        foreach (var table in tables)
        {
            var columns = string.Join(
                ", ",
                // The update changes when robots play.
                Texts(
                    database,
                    $"""
                    SELECT name FROM pragma_table_info('{table}', 'main') JOIN pragma_table_info('{table}', 'old') USING (name)
                    WHERE name <> 'plays_at'
                    """
                )
            );
            // Older servers had second boards, ".unseen", which only players at the same address saw. The update merges them.
            var before = columns.Replace("board", "replace(board, '.unseen', '')");
            // EXCEPT leaves the old rows that are missing or changed after the update, and the
            // result is then the table's name, which the failed assertion shows. Rows and columns
            // that the update adds do not matter.
            Assert.Null(
                database.Value($"SELECT '{table}' FROM (SELECT {before} FROM old.{table} EXCEPT SELECT {columns} FROM main.{table})")
            );
        }
        Assert.Equal("ok", database.Value("PRAGMA main.integrity_check"));
        Assert.Null(database.Value("PRAGMA main.foreign_key_check"));
    }

    [Theory]
    [InlineData(1)]
    [InlineData(2)]
    [InlineData(3)]
    public async Task A_player_of_the_first_servers_can_still_play(int version)
    {
        await using var server = await Start([
            .. Enumerable.Range(1, version).Select(Made),
            $"""
            PRAGMA user_version = {version};
            INSERT INTO player (id, pvp_id, created, coins, gems, replay_tokens) VALUES ('mei', 'MEI22', 0, 77, 1, 1);
            INSERT INTO identity VALUES ('device', 'phone', 'mei');
            """,
        ]);

        // The first round meets the database just after its update, the second after another start
        // on the updated file.
        foreach (var _ in Enumerable.Range(0, 2))
        {
            var player = await server.Join("phone");
            Assert.Equal("mei", player.Id);
            Assert.Equal(77, (int)(await player.Call("AccountDetailsRequest"))["currency1"]!);
            await server.Restart();
        }
    }

    /// <summary>Older servers kept deleted accounts for two weeks.</summary>
    [Fact]
    public async Task Accounts_that_waited_for_their_deletion_are_deleted()
    {
        await using var server = await Start(Made(4));

        using var database = server.OpenDatabase();
        using var patience = new CancellationTokenSource(TestServer.Patience);
        // The deletion runs after the start, so the test asks repeatedly. When patience ends, the
        // cancelled delay throws and the test fails instead of hanging.
        while (database.Value("SELECT id FROM player WHERE id = 'cleo'") != null)
            await Task.Delay(50, patience.Token);
        Assert.Equal("mei", (await server.Join("phone")).Id);
    }

    /// <summary>Older servers left a player's duels behind when the player was deleted while foreign keys were off.</summary>
    [Fact]
    public async Task Duels_with_a_missing_player_end_and_pay_the_opponent()
    {
        var week = DuelWeeks.Start(DateTimeOffset.UtcNow);
        // There is no player row for ben, only his duel rows, which Make can insert because
        // foreign keys are off. The step "leaving" and those after it still have to run. In the
        // one round mei beat ben by 700 to 600.
        await using var server = await Start([
            .. With(ChangesBefore("leaving")),
            $"""
            INSERT INTO player (id, pvp_id, created, coins, gems, replay_tokens) VALUES ('mei', 'MEI22', 0, 77, 1, 1);
            INSERT INTO identity (kind, id, player) VALUES ('device', 'phone', 'mei');
            INSERT INTO duel (id, one, two, finished, selector, updated) VALUES ('ben.mei', 'ben', 'mei', 'round', 'mei', {week});
            INSERT INTO duel_member (player, duel, accepted) VALUES ('ben', 'ben.mei', 1), ('mei', 'ben.mei', 1);
            INSERT INTO duel_game (id, duel, game, kind, picker, winner, week, updated)
                VALUES ('round', 'ben.mei', 'reflex', 'Stock', 'mei', 'mei', {week}, {week});
            INSERT INTO duel_turn VALUES ('round', 'mei', 700, 0, {week}), ('round', 'ben', 600, 0, {week});
            INSERT INTO duel_reward VALUES ('round', 'mei');
            INSERT INTO duel_week (duel, week, player, wins) VALUES ('ben.mei', {week}, 'ben', 0), ('ben.mei', {week}, 'mei', 1);
            """,
        ]);

        var mei = await server.Join("phone");
        using var patience = new CancellationTokenSource(TestServer.Patience);
        async Task<int> Coins() => (int)(await mei.Call("AccountDetailsRequest"))["currency1"]!;
        while (await Coins() == 77)
            await Task.Delay(50, patience.Token);
        // 4 coins for the game, and 7 for the week so far.
        Assert.Equal(77 + 4 + 7, await Coins());
        var duels = await mei.Ask("PingPongRequest", Player.Action("ListRelationships", new() { ["entries"] = 20 }));
        Assert.Empty(duels["relationships"]!.AsArray());
    }

    [Fact]
    public void Photos_and_presets_that_would_be_refused_today_are_removed()
    {
        const string face = "https://images.invalid/PlayerContent/0123456789abcdef0123456789abcdef.png";
        var path = Path.Combine(_folder, "old.db");
        // Each player is a case: mei has a plain address, mal has text added after it, and max
        // owns a picture of 3,000,000 bytes. Both levels have a configuration of 200,000
        // characters, but mal's presets have 160,000 while mei's are an empty list.
        Make(
            path,
            [
                .. With(ChangesBefore("lab game beside")),
                $$"""
                INSERT INTO player (id, pvp_id, created, coins, gems, replay_tokens, photo_url) VALUES
                    ('mei', '1', 0, 0, 0, 0, '{{face}}'), ('mal', '2', 0, 0, 0, 0, '{{face}}?/another.png'), ('max', '3', 0, 0, 0, 0, '{{face}}');
                INSERT INTO picture (name, player, bytes) VALUES ('0123456789abcdef0123456789abcdef', 'max', 3000000);
                INSERT INTO lab_game (key, creator, template, state, remixable, created, modified, record)
                    SELECT id, id, 'skiing', 'Published', 1, 0, 0, json_object(
                        'gameConfigs', json_object('Easy', printf('%.200000c', 'x')),
                        'favoritePresetsJson', iif(id = 'mal', printf('%.160000c', 'x'), '[]')
                    ) FROM player WHERE id IN ('mei', 'mal');
                """,
            ]
        );

        Update(path);

        using var database = Connect(path);
        Assert.Equal("mei", database.Value("SELECT group_concat(id) FROM player WHERE photo_url LIKE 'https:%'"));
        Assert.Equal("mei", database.Value("SELECT group_concat(key) FROM lab_game WHERE record ->> '$.favoritePresetsJson' IS NOT NULL"));
        // Both levels keep their long configuration. Only mal's presets are removed, not the level
        // that held them.
        Assert.Equal(2L, database.Value("SELECT count(*) FROM lab_game WHERE length(record ->> '$.gameConfigs.Easy') = 200000"));
    }
}
