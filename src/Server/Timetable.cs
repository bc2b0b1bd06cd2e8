using Microsoft.Data.Sqlite;
using SQLitePCL;

namespace Velmora.Server;

/// <summary>
/// Runs the periodic work of all features, each in its own transaction. Every call first runs what is due. Otherwise it could count for a
/// week that has ended.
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
    private static readonly TimeSpan Second = TimeSpan.FromSeconds(1);

    private readonly Lazy<Job[]> _jobs = new(() => [.. periodic.Value.Select(work => new Job(work))]);

    public async Task CatchUp()
    {
        if (Array.Exists(_jobs.Value, job => job.IsDue(clock.GetUtcNow())))
            await database.InTurn(() => Array.TrueForAll(_jobs.Value, Run));
    }

    protected override async Task ExecuteAsync(CancellationToken stop)
    {
        using var timer = new PeriodicTimer(Second, clock);
        while (await timer.WaitForNextTickAsync(stop))
            await CatchUp();
    }

    /// <returns>False when another program has locked the database: each job would wait a second for it.</returns>
    private bool Run(Job job)
    {
        var work = new Work(database, clock.GetUtcNow());
        // Another call may have run it meanwhile.
        if (!job.IsDue(work.Now))
            return true;
        try
        {
            database.Atomically(() =>
            {
                job.Work.Run(work);
                return true;
            });
            work.Committed(sockets);
            job.WaitFor(job.Work.Every, work.Now);
            return true;
        }
        catch (Exception failure)
        {
            job.WaitFor(Second, work.Now);
            faults.Log(failure, "The periodic work of " + job.Work.GetType().Name, "all players");
            return failure is not SqliteException { SqliteErrorCode: raw.SQLITE_BUSY };
        }
    }

    private sealed class Job(IPeriodic work)
    {
        private long _last,
            _wait;

        public IPeriodic Work => work;

        // Also due when the clock was set back. Otherwise the job would wait until the clock reaches its old time.
        public bool IsDue(DateTimeOffset now) =>
            now.UtcTicks - Volatile.Read(ref _last) is var passed && (passed < 0 || passed >= Volatile.Read(ref _wait));

        public void WaitFor(TimeSpan time, DateTimeOffset now)
        {
            Volatile.Write(ref _last, now.UtcTicks);
            Volatile.Write(ref _wait, time.Ticks);
        }
    }
}
