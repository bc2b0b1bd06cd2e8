namespace Velmora.Server;

/// <summary>Logs failures, each kind at most 20 times an hour: a failure in every call would fill the disk.</summary>
[Service]
internal sealed class Faults(TimeProvider clock, ILogger log)
{
    private readonly RateLimiter _logged = new(20, TimeSpan.FromHours(1), clock);

    /// <param name="where">The part of the server that failed.</param>
    /// <param name="whose">The player it failed for.</param>
    public void Log(Exception failure, string where, string whose)
    {
        if (_logged.Take($"{where} {failure.GetType()}"))
            log.LogError(failure, "{Where} failed for {Whose}", where, whose);
    }
}
