namespace Velmora.Server;

/// <summary>Puts into the database's file what its log holds, and says when the disk fills up.</summary>
[Service]
internal sealed class Upkeep(ServerOptions options, Database database, TimeProvider clock, ILogger log) : IPeriodic
{
    private readonly Attempts _warned = new(1, TimeSpan.FromDays(1), clock);

    /// <summary>A player's disk may be slow, and all that she has just played is written to it each time.</summary>
    public TimeSpan Every => TimeSpan.FromSeconds(options.IsPlayersOwn ? 5 : 1);

    public void Run(Work work)
    {
        work.Afterwards(() => database.EmptyLog(all: options.IsPlayersOwn));
        if (options.Free / 20 < options.KeptFree && _warned.Take(""))
            log.LogWarning("The disk has {Free} MB left. When it is nearly full, players store no pictures", options.Free >> 20);
    }
}
