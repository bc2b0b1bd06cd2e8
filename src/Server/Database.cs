using System.Diagnostics;
using System.Globalization;
using Engine;
using Microsoft.Data.Sqlite;
using Microsoft.Win32.SafeHandles;
using SQLitePCL;

namespace Velmora.Server;

/// <summary>
/// The one file that holds every player's state. Work runs one transaction at a time on one connection;
/// with statements prepared once, a call takes some ten microseconds here, so a second writer would gain nothing.
/// </summary>
internal sealed class Database : IDisposable
{
    // 20 MB, a twentieth of a second; and 1 GB, some fifteen seconds. The file's version has been free for other use since its steps have names.
    private const int MostPagesAtOnce = 5000,
        MostPagesAtStart = 250_000,
        HasPieces = 1000;

    /// <summary>It is emptied when it is full, which takes a while on a slow disk, and longer while somebody else reads.</summary>
    private const int FullLog = 4 * 1024 * 1024,
        LongLog = 100 * 1024 * 1024,
        LongestLog = 1024 * 1024 * 1024;

    /// <summary>Everybody may wait for the disk so long once in a while.</summary>
    private static readonly TimeSpan Short = TimeSpan.FromSeconds(0.2);

    /// <summary>The log's content belongs to the old file and must not reach the new one.</summary>
    private static readonly string[] WithLog = ["-wal", "-shm", ""];

    private readonly SqliteConnection _connection;
    private readonly string _log;
    private readonly string? _copy;
    private readonly Dictionary<string, SqliteCommand> _prepared = [];
    private readonly SemaphoreSlim _turn = new(1, 1);

    // Open until the end: whoever closes a file on Linux gives up all that his process has locked of it.
    private readonly SafeFileHandle? _file;
    private Task _emptied = Task.CompletedTask;
    private bool _mustBeEmptied,
        _hasErased;

    private Database(string path, bool check, IReadOnlyCollection<DatabaseStepAttribute> steps, ILogger log)
    {
        PrivateFiles.ClaimDatabase(path);
        _log = path + "-wal";
        _connection = new SqliteConnection(
            new SqliteConnectionStringBuilder
            {
                DataSource = path,
                Pooling = false,
                // Seconds to wait for another server on the same file, while everybody here waits too. It takes some microseconds.
                DefaultTimeout = 1,
            }.ToString()
        );
        try
        {
            _connection.Open();
            // It would open, and every call fail.
            if (raw.sqlite3_db_readonly(_connection.Handle, "main") == 1)
                throw new SqliteException("This is a readonly database.", raw.SQLITE_READONLY);
            // With a write-ahead log a finished commit survives the death of the process without waiting for the disk.
            First("PRAGMA journal_mode = WAL", r => r.GetString(0));
            Execute("PRAGMA synchronous = NORMAL");
            Execute("PRAGMA foreign_keys = ON");
            // Whatever has a LIMIT that is given would be planned anew each time, which takes longer than most answers.
            raw.sqlite3_db_config(_connection.Handle, raw.SQLITE_DBCONFIG_ENABLE_QPSG, 1, out _);
            // In kilobytes, or nearly every page of a large file is read anew for each call.
            Execute("PRAGMA cache_size = -65536");
            // What is deleted is overwritten, not only let go.
            Number("PRAGMA secure_delete = ON");
            if (check && First("PRAGMA quick_check(1)", r => r.GetString(0)) is { } found and not "ok")
                throw new SqliteException(found, raw.SQLITE_CORRUPT);
            Schema.Update(this, steps);
            if (Number("PRAGMA user_version") == HasPieces)
                Shrink(log);
            if (check)
                _copy = CopyOf(path);
            // From now on it would be done within some player's call, and everybody would wait.
            Number("PRAGMA wal_autocheckpoint = 0");
            _file = File.OpenHandle(path, access: FileAccess.ReadWrite, share: FileShare.ReadWrite | FileShare.Delete);
        }
        catch
        {
            Dispose();
            throw;
        }
    }

    /// <param name="startAnew">
    /// Looks through the whole file, and puts a damaged one aside for its last copy, or for an empty one.
    /// Without it damage is an error: whoever runs a server for many has backups to go back to.
    /// </param>
    public static Database Open(string path, bool startAnew, IReadOnlyCollection<DatabaseStepAttribute> steps, ILogger log)
    {
        // An empty file opens like a new database, whose copy would take the place of what everybody had.
        if (startAnew && File.Exists(CopyOf(path)) && new FileInfo(path) is { Exists: false } or { Length: 0 })
        {
            log.LogError("There is no database, or nothing in it: its last copy takes its place");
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
                "The database's log cannot be read. It is kept as {File}-wal; what was played last may be missing",
                PutAside(path, "-wal", "-shm")
            );
            return Open(path, startAnew, steps, log);
        }
        catch (SqliteException damage)
            when (startAnew && (damage.SqliteErrorCode is raw.SQLITE_CORRUPT or raw.SQLITE_NOTADB || IsLost(damage, path)))
        {
            log.LogError(
                damage,
                "The database is damaged. It is kept as {File}; its last copy or a new one takes its place",
                PutAside(path, WithLog)
            );
            if (!File.Exists(CopyOf(path)))
                return new(path, check: true, steps, log);
            return Open(path, startAnew, steps, log);
        }
    }

    /// <summary>SQLite says the same of a full disk, on which nothing is lost.</summary>
    private static bool IsLost(SqliteException failure, string path) => failure.SqliteErrorCode == raw.SQLITE_IOERR && BadSector.IsIn(path);

    private static string PutAside(string path, params ReadOnlySpan<string> parts)
    {
        // The copy may be damaged too, and is put aside right after it.
        var aside = string.Create(CultureInfo.InvariantCulture, $"{path}.damaged-{DateTime.UtcNow:yyyyMMdd-HHmmss-ffffff}");
        foreach (var part in parts)
        {
            if (File.Exists(path + part))
                File.Move(path + part, aside + part, overwrite: true);
        }
        return aside;
    }

    private static string CopyOf(string path) => path + ".copy";

    /// <summary>
    /// Without a copy one bad place on a disk would take everything that somebody has played for. Nobody waits while it is made; only the log
    /// is emptied later.
    /// </summary>
    public void Copy()
    {
        if (_copy is not { } copy)
            return;
        var emptied = _emptied;
        _emptied = Task.Run(async () =>
        {
            await Task.WhenAny(emptied);
            _hasErased = false;
            var unfinished = copy + ".part";
            try
            {
                if (Write(unfinished))
                    await InTurn(() => Finish(unfinished, copy));
            }
            catch (Exception failure) when (failure is SqliteException or IOException or UnauthorizedAccessException)
            {
                // The one from before stays. What a full disk holds of this one is in the way.
                File.Delete(unfinished);
            }
        });
    }

    /// <returns>False when the disk has damaged the database since it was opened.</returns>
    private bool Write(string copy)
    {
        using var beside = OpenBeside();
        using var command = beside.CreateCommand();
        command.CommandText = "PRAGMA quick_check(1)";
        if (command.ExecuteScalar() is not "ok")
            return false;
        File.Delete(copy);
        PrivateFiles.ClaimDatabase(copy);
        command.CommandText = "VACUUM INTO ?1";
        command.Parameters.Add(new SqliteParameter { ParameterName = "?1", Value = copy });
        command.ExecuteNonQuery();
        // Or a power cut could leave half of it under the name of the one before.
        using var file = File.OpenHandle(copy, access: FileAccess.ReadWrite);
        RandomAccess.FlushToDisk(file);
        return true;
    }

    private bool Finish(string unfinished, string copy)
    {
        // It may hold somebody who has left meanwhile.
        if (_hasErased)
            File.Delete(unfinished);
        else
            File.Move(unfinished, copy, overwrite: true);
        return true;
    }

    // It needs as much room on the disk as the database has. Without it everything still works, so the next start tries again.
    private void Shrink(ILogger log)
    {
        // Nobody could play for minutes, at each start after somebody has left.
        if (Number("PRAGMA page_count") - Number("PRAGMA freelist_count") > MostPagesAtStart)
        {
            log.LogWarning(
                "The database is too large to be written anew at a start. What deleted accounts left in it stays until you do it"
            );
            return;
        }
        try
        {
            Execute("VACUUM");
            Execute("PRAGMA user_version = 0");
            // Or the disk holds all of it twice until the server stops.
            EndLog();
        }
        catch (SqliteException failure) when (failure.SqliteErrorCode is not (raw.SQLITE_CORRUPT or raw.SQLITE_NOTADB))
        {
            log.LogWarning("What deleted accounts left in the database stays until the next start: {Reason}", failure.Message);
            // The attempt itself has filled the disk.
            EndLog();
        }
    }

    /// <summary>Runs the work as one transaction: applied whole, or not at all when it throws.</summary>
    /// <param name="committed">Runs right after it and before the next one, so that players hear of changes in their order.</param>
    public Task<T> Transaction<T>(Func<T> work, Action? committed = null) =>
        InTurn(() =>
        {
            var result = Atomically(work);
            committed?.Invoke();
            return result;
        });

    /// <summary>Runs any number of transactions without waiting for each of them anew.</summary>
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
    /// Leaves nothing in the file of what was deleted. It is overwritten at once, but pages that were rearranged keep pieces until
    /// the file is written anew: a larger one at the next start, since everybody would wait, and a very large one by whoever runs the server.
    /// Not inside a transaction.
    /// </summary>
    /// <param name="atOnce">Or at the next start, however small it is.</param>
    public void Erase(bool atOnce)
    {
        if (!atOnce || Number("PRAGMA page_count") > MostPagesAtOnce)
            Execute($"PRAGMA user_version = {HasPieces}");
        else
            Execute("VACUUM");
        // The log holds the old pages until it is emptied.
        _mustBeEmptied |= atOnce;
        _hasErased = true;
        if (_copy != null)
            File.Delete(_copy);
    }

    /// <summary>
    /// While a backup reads the database, all that is written stays in the log: some two hundred kilobytes a round, for minutes. On a slow
    /// disk much of it does at other times too.
    /// </summary>
    public bool HasLongLog => LogLength > LongLog;

    public long LogLength => new FileInfo(_log) is { Exists: true } log ? log.Length : 0;

    /// <summary>
    /// What players call for takes its time while the log is long, the more of it is written the longer. A place has a few turns at once: a
    /// handful of crowds would fill the disk meanwhile.
    /// </summary>
    /// <param name="written">How much longer it has made the log.</param>
    public Task Rest(long written = 0) => HasLongLog ? Task.Delay((int)Math.Clamp(written / 400, 250, 5000)) : Task.CompletedTask;

    /// <summary>
    /// Puts into the file what the log holds. It belongs to a thousand places there, for which a slow disk takes many seconds: so players
    /// write on meanwhile, and wait only for the last of it. A short log stays, but reaches the disk: a power cut would take what everybody has
    /// played for half a minute, and their games would never send it again. Does nothing while somebody else reads.
    /// </summary>
    /// <param name="all">A short one too.</param>
    public void EmptyLog(bool all)
    {
        if (!_emptied.IsCompleted || LogLength == 0)
            return;
        if (LogLength <= FullLog && !_mustBeEmptied && !all)
        {
            _emptied = Task.Run(() =>
            {
                using var log = File.OpenHandle(_log, access: FileAccess.ReadWrite, share: FileShare.ReadWrite | FileShare.Delete);
                RandomAccess.FlushToDisk(log);
            });
            return;
        }
        _emptied = Task.Run(async () =>
        {
            MoveLog(once: all);
            return await InTurn(() => _mustBeEmptied &= !EndLog());
        });
    }

    /// <param name="once">A player writes little meanwhile, and waits for it when she closes the game.</param>
    private void MoveLog(bool once)
    {
        using var beside = OpenBeside();
        using var move = beside.CreateCommand();
        move.CommandText = "PRAGMA wal_checkpoint(PASSIVE)";
        long begun;
        // What was written meanwhile is less each time, unless the disk is too slow for the players there are.
        do
        {
            begun = Stopwatch.GetTimestamp();
            move.ExecuteNonQuery();
            // Otherwise that is left for the end.
            RandomAccess.FlushToDisk(_file!);
        } while (Stopwatch.GetElapsedTime(begun) > Short && LogLength < LongestLog && !once);
    }

    private SqliteConnection OpenBeside()
    {
        var beside = new SqliteConnection(_connection.ConnectionString);
        beside.Open();
        return beside;
    }

    /// <summary>Not inside a transaction.</summary>
    private bool EndLog() => Number("PRAGMA wal_checkpoint(TRUNCATE)") == 0;

    /// <summary>Parameters are ?1, ?2 and so on. Returns the number of rows changed.</summary>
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
        // It may have failed on a full disk.
        Task.WaitAny(_emptied);
        _turn.Wait();
        foreach (var command in _prepared.Values)
            command.Dispose();
        _connection.Dispose();
        _file?.Dispose();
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
