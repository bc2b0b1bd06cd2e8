namespace Velmora.Server;

/// <summary>Logs what went wrong. Whoever has found a fault may call for it as fast as he likes, and must not fill the disk with that.</summary>
[Service]
internal sealed class Faults(TimeProvider clock, ILogger log)
{
    private readonly Attempts _logged = new(20, TimeSpan.FromHours(1), clock);

    /// <param name="where">Nothing that a player could choose.</param>
    public void Log(Exception failure, string where, string whose)
    {
        if (_logged.Take($"{where} {failure.GetType()}"))
            log.LogError(failure, "{Where} failed for {Whose}", where, whose);
    }
}
