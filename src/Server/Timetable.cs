using System.Diagnostics;
using Microsoft.Data.Sqlite;
using SQLitePCL;

namespace Velmora.Server;

/// <summary>
/// Runs periodic work by the server's clock, each in a transaction of its own. Every call lets what is due go first,
/// so that nobody still plays in a week that is over.
/// </summary>
[Service]
internal sealed class Timetable(
    Database database,
    Sockets sockets,
    TimeProvider clock,
    Lazy<IEnumerable<IPeriodic>> periodic,
    Faults faults
) : BackgroundService
{
    private static readonly TimeSpan AtRest = TimeSpan.FromSeconds(1);

    private readonly Lazy<Entry[]> _entries = new(() => [.. periodic.Value.Select(periodic => new Entry(periodic, database))]);

    public async Task CatchUp()
    {
        if (Array.Exists(_entries.Value, entry => entry.IsDue(clock.GetUtcNow())))
            await database.InTurn(() => Array.TrueForAll(_entries.Value, Run));
    }

    protected override async Task ExecuteAsync(CancellationToken stop)
    {
        using var timer = new PeriodicTimer(AtRest, clock);
        while (await timer.WaitForNextTickAsync(stop))
        {
            await CatchUp();
            // Whoever is behind goes on without waiting for calls.
            var next = _entries.Value.Min(entry => entry.Every);
            timer.Period = next < AtRest ? next : AtRest;
        }
    }

    /// <returns>False when the database is not to be had: nobody waits for it once more for each feature.</returns>
    private bool Run(Entry entry)
    {
        var work = new Work(database, clock.GetUtcNow());
        // Another call may have waited for the same work.
        if (!entry.IsDue(work.Now))
            return true;
        var begun = Stopwatch.GetTimestamp();
        try
        {
            database.Atomically(() =>
            {
                entry.Begin(work.Now);
                entry.Periodic.Run(work);
                return true;
            });
            work.Committed(sockets);
            return true;
        }
        catch (Exception failure)
        {
            entry.Failed = true;
            faults.Log(failure, "The periodic work of " + entry.Periodic.GetType().Name, "everybody");
            return failure is not SqliteException { SqliteErrorCode: raw.SQLITE_BUSY };
        }
        finally
        {
            entry.Took = Stopwatch.GetElapsedTime(begun);
        }
    }

    private sealed class Entry(IPeriodic periodic, Database database)
    {
        private long _last;

        public IPeriodic Periodic => periodic;

        /// <summary>Nobody hurries to try again what has just failed.</summary>
        public bool Failed { private get; set; }

        public TimeSpan Took { private get; set; }

        // The results of a week are more at once than a slow disk can take, and it has the players' rounds to write. And on a slow machine each
        // call would wait until some more of them are done. What failed for a moment's trouble does not wait for another day.
        public TimeSpan Every =>
            Failed ? AtRest
            : periodic.Every >= AtRest ? periodic.Every
            : database.HasLongLog ? AtRest
            : TimeSpan.FromTicks(Math.Max(periodic.Every.Ticks, 4 * Took.Ticks));

        // A clock that was set back must not stop the work until it has caught up.
        public bool IsDue(DateTimeOffset now) =>
            now.UtcTicks - Volatile.Read(ref _last) is var passed && (passed < 0 || passed >= Every.Ticks);

        public void Begin(DateTimeOffset now)
        {
            Failed = false;
            Volatile.Write(ref _last, now.UtcTicks);
        }
    }
}
