using System.Globalization;
using Engine;
using Microsoft.Data.Sqlite;
using SQLitePCL;

namespace Velmora.Server;

/// <summary>
/// The database file with the data of all players. All transactions run one after the other on one connection: most take about ten
/// microseconds.
/// </summary>
internal sealed class Database : IDisposable
{
    /// <summary>Pages of 4 KB. Rewriting 20 MB takes a twentieth of a second, and 1 GB about 15 seconds.</summary>
    private const int MaxPagesToRewriteNow = 5000,
        MaxPagesToRewriteAtStart = 250_000;

    /// <summary>Value of "user_version" while the next start must rewrite the file.</summary>
    private const int MustBeRewritten = 1000;

    /// <summary>The endings of the database's files. They are moved together: a log would damage another database.</summary>
    private static readonly string[] WithLog = ["-wal", "-shm", ""];

    private readonly SqliteConnection _connection;
    private readonly string _logFile;
    private readonly ILogger _log;
    private readonly string? _copy;
    private readonly Dictionary<string, SqliteCommand> _prepared = [];
    private readonly SemaphoreSlim _turn = new(1, 1);
    private Task _background = Task.CompletedTask;
    private bool _hasErased;

    private Database(string path, bool check, IReadOnlyCollection<DatabaseStepAttribute> steps, ILogger log)
    {
        PrivateFiles.ClaimDatabase(path);
        _logFile = path + "-wal";
        _log = log;
        _connection = new SqliteConnection(
            new SqliteConnectionStringBuilder
            {
                DataSource = path,
                Pooling = false,
                // Seconds to wait while another program writes. All players wait too.
                DefaultTimeout = 1,
            }.ToString()
        );
        try
        {
            _connection.Open();
            // A read-only file opens, but every call would fail.
            if (raw.sqlite3_db_readonly(_connection.Handle, "main") == 1)
                throw new SqliteException("This is a readonly database.", raw.SQLITE_READONLY);
            // With a write-ahead log a commit survives a crash of the server without waiting for the disk.
            First("PRAGMA journal_mode = WAL", r => r.GetString(0));
            Execute("PRAGMA synchronous = NORMAL");
            Execute("PRAGMA foreign_keys = ON");
            // Otherwise a statement whose LIMIT is a parameter is planned again each time, which takes longer than running it.
            raw.sqlite3_db_config(_connection.Handle, raw.SQLITE_DBCONFIG_ENABLE_QPSG, 1, out _);
            // Kilobytes.
            Execute("PRAGMA cache_size = -65536");
            // Overwrites deleted rows.
            Number("PRAGMA secure_delete = ON");
            if (check && First("PRAGMA quick_check(1)", r => r.GetString(0)) is { } found and not "ok")
                throw new SqliteException(found, raw.SQLITE_CORRUPT);
            Schema.Update(this, steps);
            if (Number("PRAGMA user_version") == MustBeRewritten)
                Rewrite();
            if (check)
                _copy = CopyOf(path);
            // Otherwise checkpoints would run within players' calls. See Checkpoint.
            Number("PRAGMA wal_autocheckpoint = 0");
        }
        catch
        {
            Dispose();
            throw;
        }
    }

    /// <param name="startAnew">
    /// For a player's own saves: checks the whole file, and replaces a damaged one by its last copy, or by an empty one. Without it damage is
    /// an error: the operator of a server has backups.
    /// </param>
    public static Database Open(string path, bool startAnew, IReadOnlyCollection<DatabaseStepAttribute> steps, ILogger log)
    {
        // An empty file opens as a new database, which would soon replace the good copy.
        if (startAnew && File.Exists(CopyOf(path)) && new FileInfo(path) is { Exists: false } or { Length: 0 })
        {
            log.LogError("The database is missing or empty. Its last copy takes its place");
            PutAside(path, WithLog);
            File.Move(CopyOf(path), path);
        }
        try
        {
            return new(path, startAnew, steps, log);
        }
        catch (SqliteException failure) when (startAnew && IsLost(failure, path + "-wal"))
        {
            log.LogError(
                failure,
                "The database's log cannot be read. It is kept as {File}-wal, and the last rounds may be missing",
                PutAside(path, "-wal", "-shm")
            );
            return Open(path, startAnew, steps, log);
        }
        catch (SqliteException damage)
            when (startAnew && (damage.SqliteErrorCode is raw.SQLITE_CORRUPT or raw.SQLITE_NOTADB || IsLost(damage, path)))
        {
            log.LogError(
                damage,
                "The database is damaged. It is kept as {File}, and its last copy or a new one takes its place",
                PutAside(path, WithLog)
            );
            if (!File.Exists(CopyOf(path)))
                return new(path, check: true, steps, log);
            return Open(path, startAnew, steps, log);
        }
    }

    /// <summary>Whether the disk cannot read the file. SQLite reports a full disk, on which nothing is lost, by the same error.</summary>
    private static bool IsLost(SqliteException failure, string path) => failure.SqliteErrorCode == raw.SQLITE_IOERR && BadSector.IsIn(path);

    private static string PutAside(string path, params ReadOnlySpan<string> parts)
    {
        // The copy may be damaged too and follow within a millisecond.
        var aside = string.Create(CultureInfo.InvariantCulture, $"{path}.damaged-{DateTime.UtcNow:yyyyMMdd-HHmmss-ffffff}");
        foreach (var part in parts)
        {
            if (File.Exists(path + part))
                File.Move(path + part, aside + part, overwrite: true);
        }
        return aside;
    }

    private static string CopyOf(string path) => path + ".copy";

    /// <summary>Copies a player's own saves in the background. Other databases have backups.</summary>
    public void Copy()
    {
        if (_copy is not { } copy)
            return;
        var unfinished = copy + ".part";
        InBackground(async () =>
        {
            _hasErased = false;
            try
            {
                if (WriteCopy(unfinished))
                    await InTurn(() => Replace(unfinished, copy));
            }
            catch (Exception failure) when (failure is SqliteException or IOException or UnauthorizedAccessException)
            {
                // The disk is probably full. The last copy stays.
                File.Delete(unfinished);
            }
        });
    }

    /// <returns>False when the database was damaged since it was opened.</returns>
    private bool WriteCopy(string path)
    {
        using var beside = OpenBeside();
        using var command = beside.CreateCommand();
        command.CommandText = "PRAGMA quick_check(1)";
        if (command.ExecuteScalar() is not "ok")
            return false;
        File.Delete(path);
        PrivateFiles.ClaimDatabase(path);
        command.CommandText = "VACUUM INTO ?1";
        command.Parameters.Add(new SqliteParameter { ParameterName = "?1", Value = path });
        command.ExecuteNonQuery();
        // Otherwise a power cut could leave half a copy in place of the last one.
        using var file = File.OpenHandle(path, access: FileAccess.ReadWrite);
        RandomAccess.FlushToDisk(file);
        return true;
    }

    private bool Replace(string unfinished, string copy)
    {
        // The new copy may hold an account that was deleted meanwhile.
        if (_hasErased)
            File.Delete(unfinished);
        else
            File.Move(unfinished, copy, overwrite: true);
        return true;
    }

    /// <summary>Runs the work as one transaction: applied whole, or not at all when it throws.</summary>
    /// <param name="committed">Runs before the next transaction, so that players get changes in the right order.</param>
    public Task<T> Transaction<T>(Func<T> work, Action? committed = null) =>
        InTurn(() =>
        {
            var result = Atomically(work);
            committed?.Invoke();
            return result;
        });

    /// <summary>Waits for the transactions before, then runs the work with the database to itself.</summary>
    public async Task<T> InTurn<T>(Func<T> work)
    {
        await _turn.WaitAsync();
        try
        {
            return work();
        }
        finally
        {
            _turn.Release();
        }
    }

    public T Atomically<T>(Func<T> work)
    {
        Execute("BEGIN IMMEDIATE");
        try
        {
            var result = work();
            Execute("COMMIT");
            return result;
        }
        catch
        {
            // A full disk may already have ended the transaction.
            if (raw.sqlite3_get_autocommit(_connection.Handle) == 0)
                Execute("ROLLBACK");
            throw;
        }
    }

    /// <summary>
    /// Removes the last remains of deleted rows, which SQLite may leave in other pages. This rewrites the whole file, so a large one waits
    /// for the next start, and a very large one for the operator. Not inside a transaction.
    /// </summary>
    public void Erase()
    {
        _hasErased = true;
        if (_copy != null)
            File.Delete(_copy);
        Execute($"PRAGMA user_version = {MustBeRewritten}");
        if (Number("PRAGMA page_count") <= MaxPagesToRewriteNow)
            Rewrite();
    }

    private void Rewrite()
    {
        if (Number("PRAGMA page_count") > MaxPagesToRewriteAtStart)
        {
            _log.LogWarning("VACUUM is skipped because the database is over 1 GB. Pieces of deleted accounts stay in it until you run it");
            return;
        }
        try
        {
            Execute("VACUUM");
            Execute("PRAGMA user_version = 0");
        }
        catch (SqliteException failure) when (failure.SqliteErrorCode is not (raw.SQLITE_CORRUPT or raw.SQLITE_NOTADB))
        {
            _log.LogWarning("Pieces of deleted accounts stay in the database until the next start: {Reason}", failure.Message);
        }
        // Otherwise the disk holds the whole database twice.
        EmptyLog();
    }

    /// <summary>
    /// Moves the log into the file in the background. Calls wait only at the end, for the few changes that were written meanwhile. During a
    /// backup the log grows, and the first checkpoint after it moves everything.
    /// </summary>
    public void Checkpoint()
    {
        if (!_background.IsCompleted || new FileInfo(_logFile) is not { Exists: true, Length: > 0 })
            return;
        InBackground(async () =>
        {
            using (var beside = OpenBeside())
            using (var command = beside.CreateCommand())
            {
                command.CommandText = "PRAGMA wal_checkpoint(PASSIVE)";
                command.ExecuteNonQuery();
            }
            await InTurn(EmptyLog);
        });
    }

    /// <returns>False while a backup reads the log.</returns>
    private bool EmptyLog() => Number("PRAGMA wal_checkpoint(TRUNCATE)") == 0;

    private SqliteConnection OpenBeside()
    {
        var beside = new SqliteConnection(_connection.ConnectionString);
        beside.Open();
        return beside;
    }

    private void InBackground(Func<Task> work)
    {
        var before = _background;
        _background = Task.Run(async () =>
        {
            // A checkpoint fails on a full disk. The next one tries again.
            await before.ConfigureAwait(ConfigureAwaitOptions.SuppressThrowing);
            await work();
        });
    }

    /// <summary>Runs a statement with the parameters ?1, ?2 and so on.</summary>
    /// <returns>The number of changed rows.</returns>
    public int Execute(string sql, params ReadOnlySpan<object?> values) => Prepare(sql, values).ExecuteNonQuery();

    public List<T> All<T>(string sql, Func<SqliteDataReader, T> map, params ReadOnlySpan<object?> values)
    {
        var rows = new List<T>();
        Each(sql, row => rows.Add(map(row)), values);
        return rows;
    }

    public void Each(string sql, Action<SqliteDataReader> take, params ReadOnlySpan<object?> values)
    {
        using var reader = Prepare(sql, values).ExecuteReader();
        while (reader.Read())
            take(reader);
    }

    /// <summary>The first row, or the type's default value when there is none.</summary>
    public T? First<T>(string sql, Func<SqliteDataReader, T> map, params ReadOnlySpan<object?> values)
    {
        using var reader = Prepare(sql, values).ExecuteReader();
        return reader.Read() ? map(reader) : default;
    }

    /// <summary>The first number of the first row, 0 when there is none.</summary>
    public long Number(string sql, params ReadOnlySpan<object?> values) => First(sql, r => r.IsDBNull(0) ? 0 : r.GetInt64(0), values);

    public void Dispose()
    {
        Copy();
        // It fails on a full disk.
        Task.WaitAny(_background);
        _turn.Wait();
        foreach (var command in _prepared.Values)
            command.Dispose();
        _connection.Dispose();
        _turn.Dispose();
    }

    private SqliteCommand Prepare(string sql, ReadOnlySpan<object?> values)
    {
        if (!_prepared.TryGetValue(sql, out var command))
        {
            command = _connection.CreateCommand();
            command.CommandText = sql;
            for (var i = 1; i <= values.Length; i++)
                command.Parameters.Add(new SqliteParameter { ParameterName = "?" + i });
            _prepared.Add(sql, command);
        }
        for (var i = 0; i < values.Length; i++)
            command.Parameters[i].Value = values[i] ?? DBNull.Value;
        return command;
    }
}

internal static class DatabaseReading
{
    public static string? Text(this SqliteDataReader reader, int column) => reader.IsDBNull(column) ? null : reader.GetString(column);
}
