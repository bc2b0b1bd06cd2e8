namespace Velmora.Server;

/// <summary>The one job that tidies up: once a day, or at the next start if the server was off.</summary>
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
                faults.Log(failure, "Tidying up by " + feature.GetType().Name, "all players");
        }
        if (!options.IsPlayersOwn && options.Free < LittleRoom)
            log.LogWarning("The disk has {Free} MB left. When it is nearly full, players cannot store pictures", options.Free / 1_000_000);
    }
}
