/*
 * Breaks the files of a test server and checks what its players still have after the next start.
 * The usual path is to start a server, let a player join and play, stop it, change a file in its
 * data folder, restart, then join as the same device and compare the id and the XP. The option
 * IsPlayersOwn decides the expected outcome: without it an unreadable database makes the start
 * throw, with it the server goes on with a copy or a new database. Damages and Losses supply the
 * kinds of harm as actions on an open file, and Follow runs the guide's scripts against the test's
 * own folder.
 */
using System.Diagnostics;
using Microsoft.Data.Sqlite;
using Nakama;
using Velmora.Server;

namespace Server.Tests;

/// <summary>Damage by power cuts and bad disks, and the backups against it.</summary>
public sealed class DamageTests
{
    [Theory]
    [InlineData("")]
    [InlineData("0123456789abcdef")]
    [InlineData("\0\0\0\0\0\0\0\0\0\0\0\0\0\0\0\0\0\0\0\0\0\0\0\0\0\0\0\0\0\0\0\0\0\0\0\0\0\0\0\0")]
    public async Task An_empty_or_short_key_is_replaced(string damaged)
    {
        await using var server = await TestServer.Start();
        var before = await server.Join("phone");
        var file = Path.Combine(server.Folder, "data", "token.key");
        await File.WriteAllTextAsync(file, damaged);

        await server.Restart();

        // All the damaged keys are shorter than 64 characters, so this length shows that the file
        // was written anew.
        Assert.Equal(64, (await File.ReadAllTextAsync(file)).Length);
        // The session was issued under the old key, so refreshing it must fail. The account does
        // not depend on the key, and the device gets the same id again.
        await Assert.ThrowsAsync<ApiResponseException>(() => server.Client().SessionRefreshAsync(before.Session));
        Assert.Equal(before.Id, (await server.Join("phone")).Id);
        var key = await File.ReadAllTextAsync(file);
        // A good key must survive a start. If each start made a new one, it would end all
        // sessions.
        await server.Restart();
        Assert.Equal(key, await File.ReadAllTextAsync(file));
    }

    [Fact]
    public async Task A_public_server_does_not_start_with_a_damaged_database()
    {
        await using var server = await TestServer.Start();
        await server.Stop();
        var file = Path.Combine(server.Folder, "data", "game.db");
        // The text lacks the header of an SQLite file, so the first access throws instead of
        // creating new tables.
        await File.WriteAllTextAsync(file, "This is not a database, whatever its name says.");

        await Assert.ThrowsAsync<SqliteException>(() => server.Restart());

        Assert.True(File.Exists(file));
    }

    /// <summary>Runs the scripts of the operator's guide.</summary>
    /// <param name="isOld">Whether it is an older backup, which holds the keys and pictures as single files.</param>
    [Theory]
    [InlineData(false)]
    [InlineData(true)]
    public async Task A_backup_of_a_running_server_can_be_restored_after_weeks_of_failed_backups(bool isOld)
    {
        Assert.SkipUnless(File.Exists("/usr/bin/sqlite3"), "sqlite3 is not installed.");
        await using var server = await TestServer.Start();
        var player = await server.Join("phone");
        await player.Play("reflex", 100);
        // This leaves a row in the duel table, whose time is checked at the end.
        var duel = Player.Action("CreateRelationship", new() { ["opponentId"] = (await server.Join("friend's phone")).Id });
        await player.Ask("PingPongRequest", duel);
        var picture = Path.Combine(Directory.CreateDirectory(Path.Combine(server.Folder, "data", "images")).FullName, "mei.jpg");
        await File.WriteAllTextAsync(picture, "");
        // The backup is taken between the two games while the server runs, so a restored player
        // has 10 XP and not the 20 after the second game.
        await Follow(server, "backup", "2027-01-01-0400");
        await player.Play("reflex", 200);
        // This time is later than the backup. A restored duel can only reach it if the restore
        // moves the duel's time forward.
        var played = DateTimeOffset.UtcNow.ToUnixTimeMilliseconds();
        await server.Stop();
        // The beginning of the file is valid, so the server would still start with it.
        await using (var file = File.Open(Path.Combine(server.Folder, "data", "game.db"), FileMode.Open))
            Damages.Last().Data(file);
        // Fifteen nights, from the 2nd to the 16th, try to back up the damaged database. None may
        // leave an entry of its own or push out the good backup of the 1st.
        for (var day = 2; day < 17; day++)
            await Follow(server, "backup", $"2027-01-{day:00}-0400");
        Assert.Single(Directory.GetFileSystemEntries(Path.Combine(server.Folder, "backup")));
        // The backup is restored on a new machine.
        Directory.Delete(Path.Combine(server.Folder, "data"), recursive: true);
        if (isOld)
        {
            // Unpacking the archive beside the database and deleting it gives the older layout,
            // which the same restore script must accept.
            var backup = Path.Combine(server.Folder, "backup", "2027-01-01-0400");
            System.Formats.Tar.TarFile.ExtractToDirectory(Path.Combine(backup, "others.tar"), backup, overwriteFiles: false);
            File.Delete(Path.Combine(backup, "others.tar"));
        }
        await Follow(server, "restore", "2027-01-01-0400");
        Assert.True(File.Exists(picture));

        await server.Restart();

        // The old session still works, and the player has the XP of the backup.
        var again = new Player(server.Client(), player.Session);
        Assert.Equal(10, (int)(await again.Call("AccountDetailsRequest"))["currency5"]!);
        Assert.Equal(player.Id, (await server.Join("phone")).Id);
        // Clients that stayed open keep the newer record of a duel, so restored duels need a later time.
        using var database = server.OpenDatabase();
        // The upper limit is one hour in milliseconds, so a time far in the future fails too.
        Assert.InRange((long)database.Value("SELECT updated FROM duel")!, played, played + 3_600_000);
    }

    /// <summary>
    /// Runs one script of the guide with its fixed paths turned into paths below the server's
    /// folder. The exit code is not checked, because some callers expect the backup to fail; they
    /// judge by the files that remain.
    /// </summary>
    private static async Task Follow(TestServer server, string script, string night)
    {
        var steps = (await File.ReadAllTextAsync($"guide/{script}"))
            .Replace("/var/lib/velmora/data", $"{server.Folder}/data")
            .Replace("/backup", $"{server.Folder}/backup");
        // The shell functions defined before the steps hide the real commands: date prints the
        // given night, while systemctl and chown do nothing. After the -c text bash takes the next
        // argument as $0, so the backup's folder arrives as $1.
        using var shell = Process.Start(
            "/bin/bash",
            [
                "-c",
                $"date() {{ echo {night}; }}; systemctl() {{ :; }}; chown() {{ :; }}\n{steps}",
                script,
                $"{server.Folder}/backup/{night}",
            ]
        );
        await shell.WaitForExitAsync();
    }

    [Fact]
    public async Task A_second_start_on_the_same_port_does_not_touch_the_database()
    {
        await using var server = await TestServer.Start();
        using var database = server.OpenDatabase();
        // With this number the next start would rewrite the database.
        database.Run("PRAGMA user_version = 1000");
        string[] twice = ["Velmora.Server.dll", "--port", $"{server.Address.Port}", "--data", Path.Combine(server.Folder, "data")];
        using var second = Process.Start(new ProcessStartInfo("dotnet", twice) { RedirectStandardError = true })!;
        // Reading to the end comes before the wait. A process that fills the pipe while nobody
        // reads it would never exit.
        Assert.Contains("in use", await second.StandardError.ReadToEndAsync());
        await second.WaitForExitAsync();
        Assert.Equal(1, second.ExitCode);
        // The number is unchanged, so the second process gave up on the port before it worked on
        // the database.
        Assert.Equal(1000L, database.Value("PRAGMA user_version"));
    }

    /// <summary>
    /// Each access builds a new list, so a caller may add to it. Tests also take the last entry by
    /// its position, because it needs a file that still opens; a new kind of damage belongs before
    /// it.
    /// </summary>
    public static TheoryData<Action<FileStream>> Damages =>
        new(
            file => file.Write(new byte[200]),
            file => file.SetLength(file.Length / 2),
            file => file.SetLength(50),
            file =>
            {
                // The beginning stays valid, so that the file opens.
                file.Position = 8192;
                // The length stays the same: in a file of 20,480 bytes the last 12,288 are
                // overwritten. A file shorter than 8,192 bytes would make the count negative and
                // throw.
                file.Write(Enumerable.Repeat((byte)'x', (int)file.Length - 8192).ToArray());
            }
        );

    /// <summary><see cref="Damages"/>, and a missing or empty file.</summary>
    public static TheoryData<Action<FileStream>> Losses
    {
        get
        {
            var losses = Damages;
            losses.Add(file => file.SetLength(0));
            // Nothing is left to put aside after this, so the test that looks for the damaged file
            // uses Damages instead.
            losses.Add(file => File.Delete(file.Name));
            return losses;
        }
    }

    [Theory]
    [MemberData(nameof(Losses))]
    public async Task A_damaged_database_is_replaced_by_the_copy_from_the_last_closing(Action<FileStream> damage)
    {
        // Each start needs the option again, as a restart without it runs as a public server.
        static ServerOptions Own(ServerOptions options) => options with { IsPlayersOwn = true };
        await using var server = await TestServer.Start(Own);
        var player = await server.Join("phone");
        await player.Play("reflex", 100);
        // Closing writes the copy, so the damage must come after it.
        await server.Stop();
        var database = Path.Combine(server.Folder, "data", "game.db");
        await using (var file = File.Open(database, FileMode.Open))
            damage(file);

        await server.Restart(Own);

        var again = await server.Join("phone");
        Assert.Equal(player.Id, again.Id);
        Assert.Equal(10, (int)(await again.Call("AccountDetailsRequest"))["currency5"]!);
        // No copy keeps a deleted account.
        await server.Restart(Own);
        player = await server.Join("phone");
        await player.Ask("SocialConnect", AccountTests.Email("ann@example.com", "a good password"));
        await player.Ask("DeleteAccount", new() { ["currentPassword"] = "a good password" });
        // A copy left here would bring the deleted account back after the next damage.
        Assert.False(File.Exists(database + ".copy"));
    }

    /// <summary>Many players switch off the PC without closing the game.</summary>
    [Fact]
    public async Task A_game_that_is_never_closed_is_copied_daily_unless_it_is_damaged()
    {
        await using var server = await TestServer.Start(options => options with { IsPlayersOwn = true });
        var database = Path.Combine(server.Folder, "data", "game.db");
        var player = await server.Join("phone");
        // The copy is made while the server runs, so this asks every 20 ms until the XP matches or
        // the patience of the test server runs out.
        async Task<bool> IsCopied(long xp)
        {
            for (var time = Stopwatch.StartNew(); time.Elapsed < TestServer.Patience; await Task.Delay(20))
            {
                if (File.Exists(database + ".copy") && Copied() == xp)
                    return true;
            }
            return false;
        }
        long Copied()
        {
            // Read-only mode keeps the check from changing the copy, and without pooling the file
            // is released at once.
            using var copy = new SqliteConnection($"Data Source={database}.copy;Pooling=False;Mode=ReadOnly");
            copy.Open();
            // Robots have XP too and could hide the player's.
            return (long)copy.Value("SELECT max(xp) FROM player WHERE id NOT IN (SELECT player FROM robot)")!;
        }

        await player.Play("reflex", 100);
        server.Clock.Ahead += TimeSpan.FromSeconds(10);
        Assert.True(await IsCopied(10));
        await player.Play("reflex", 200);
        server.Clock.Ahead += TimeSpan.FromDays(1);
        Assert.True(await IsCopied(20));

        // The pages must be in the main file first, otherwise the damage could miss what is still
        // in the log.
        await server.HasEmptiedLog();
        // The server still has the file open, so the sharing mode must allow its reading and
        // writing.
        await using (var file = File.Open(database, FileMode.Open, FileAccess.ReadWrite, FileShare.ReadWrite))
            Damages.Last().Data(file);
        await server.Stop();
        // Closing normally renews the copy. Here that would replace the good one with damaged
        // data, so it must still show 20 XP.
        Assert.Equal(20, Copied());
    }

    /// <summary>Reading the linked file fails with the same error as a bad disk.</summary>
    [Theory]
    [InlineData("game.db")]
    [InlineData("server.key")]
    [InlineData("token.key")]
    public async Task A_player_keeps_the_account_when_the_disk_cannot_read_a_file(string name)
    {
        Assert.SkipUnless(OperatingSystem.IsLinux(), "Only Linux has such a file.");
        static ServerOptions Own(ServerOptions options) => options with { IsPlayersOwn = true };
        await using var server = await TestServer.Start(Own);
        var player = await server.Join("phone");
        await player.Play("reflex", 100);
        await server.Stop();
        var file = Path.Combine(server.Folder, "data", name);
        File.Delete(file);
        File.CreateSymbolicLink(file, "/proc/self/mem");

        // The operator of a server restores a backup.
        await Assert.ThrowsAnyAsync<Exception>(() => server.Restart());
        // The refused start before this must leave the link in place, since the second start has
        // to meet the same error and recover from it.
        await server.Restart(Own);

        var again = await server.Join("phone");
        Assert.Equal(player.Id, again.Id);
        Assert.Equal(10, (int)(await again.Call("AccountDetailsRequest"))["currency5"]!);
        // The unreadable file is renamed, not deleted. The link target tells it from other files
        // with the same beginning, such as the database's copy.
        Assert.Single(Directory.GetFiles(Path.GetDirectoryName(file)!, name + ".*"), aside => new FileInfo(aside).LinkTarget != null);
    }

    /// <summary>Rewriting it right after the deletion would delay all players.</summary>
    [Fact]
    public async Task A_large_database_is_rewritten_at_the_start_after_an_account_was_deleted()
    {
        await using var server = await TestServer.Start();
        using var database = server.OpenDatabase();
        // The 25 MB table makes the database large enough for the rewrite to be put off.
        database.Run("CREATE TABLE heap AS SELECT zeroblob(25000000)");
        await (await server.Join("phone")).Ask("DeleteAccount");
        // A number other than 0 marks the rewrite as due, and the next start sets it back to 0.
        Assert.NotEqual(0L, database.Value("PRAGMA user_version"));
        await server.Restart();
        Assert.Equal(0L, database.Value("PRAGMA user_version"));
    }

    /// <summary>
    /// A player may end the game at any time and copy the saves of another PC over these. A log that stayed here would damage the copied database.
    /// </summary>
    [Fact]
    public async Task The_log_is_emptied_while_the_game_is_running()
    {
        await using var server = await TestServer.Start(options => options with { IsPlayersOwn = true });
        await (await server.Join("phone")).Play("reflex", 100);
        await server.HasEmptiedLog();
        var copy = Path.Combine(server.Folder, "copy.db");
        // Only the main file is copied, without its log, so the XP must already be in it.
        File.Copy(Path.Combine(server.Folder, "data", "game.db"), copy);
        using var database = new SqliteConnection($"Data Source={copy};Pooling=False");
        database.Open();
        Assert.Equal(10L, database.Value("SELECT max(xp) FROM player WHERE id NOT IN (SELECT player FROM robot)"));
    }

    [Theory]
    [MemberData(nameof(Damages))]
    public async Task A_players_own_server_puts_a_damaged_database_aside(Action<FileStream> damage)
    {
        // Without the option no copy is kept, so the later start has nothing to fall back on and
        // must begin anew.
        await using var server = await TestServer.Start();
        await (await server.Join("phone")).Play("reflex", 100);
        await server.Restart();
        var data = Path.Combine(server.Folder, "data");
        await server.Stop();
        long length;
        await using (var file = File.Open(Path.Combine(data, "game.db"), FileMode.Open))
        {
            damage(file);
            // Taken after the damage, to recognize the file that was put aside.
            length = file.Length;
        }

        await server.Restart(options => options with { IsPlayersOwn = true });

        var player = await server.Join("phone");
        // The same device gets a new account, and the last restart shows that this one is kept.
        Assert.True(player.Session.Created);
        await player.Play("reflex", 200);
        Assert.Equal(length, new FileInfo(Assert.Single(Directory.GetFiles(data, "game.db.damaged-*"))).Length);
        await server.Restart(options => options with { IsPlayersOwn = true });
        Assert.Equal(player.Id, (await server.Join("phone")).Id);
    }
}
