namespace Velmora.Server;

/// <summary>Runs the daily clean-up of all features (<see cref="IDaily"/>), and warns when the disk is nearly full.</summary>
[Service]
internal sealed class Upkeep(ServerOptions options, Lazy<IEnumerable<IDaily>> features, Faults faults, ILogger log) : IPeriodic
{
    /// <summary>Bytes.</summary>
    private const long LittleRoom = 10_000_000_000;

    public TimeSpan Every => TimeSpan.FromDays(1);

    public void Run(Work work)
    {
        foreach (var feature in features.Value)
        {
            if (work.Alone(() => feature.Tidy(work)) is { } failure)
                faults.Log(failure, "The daily clean-up of " + feature.GetType().Name, "all players");
        }
        if (!options.IsPlayersOwn && options.Free < LittleRoom)
            log.LogWarning("The disk has {Free} MB left. When it is nearly full, players cannot store pictures", options.Free / 1_000_000);
    }
}
