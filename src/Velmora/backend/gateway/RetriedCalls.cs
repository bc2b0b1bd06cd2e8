namespace Velmora;

/// <summary>
/// Retries calls that the server carries out only once, even if it gets them several times. A lost reply then does not look like
/// a failure to the player.
/// </summary>
public static class RetriedCalls
{
    private const int Tries = 3;
    private const double Pause = 1;

    /// <summary>Seconds after which no further try starts.</summary>
    private const double Patience = 20;

    /// <summary>The player has waited too long since then for another call.</summary>
    public static bool IsTooLong(double since) => App.Clock.RawTime > since + Patience;

    /// <summary>The reply, or null if every try has failed.</summary>
    public static Task<TResponse?> AskWithRetry<TRequest, TResponse>(this IService service, RLTypedRequest<TRequest, TResponse> request)
        where TRequest : RLTypedRequest<TRequest, TResponse>
        where TResponse : RLTypedResponse => App.Host.Promise(AskUntilAnswered(service, request));

    private static async Task<TResponse?> AskUntilAnswered<TRequest, TResponse>(
        IService service,
        RLTypedRequest<TRequest, TResponse> request
    )
        where TRequest : RLTypedRequest<TRequest, TResponse>
        where TResponse : RLTypedResponse
    {
        var (player, start) = (service.userId, App.Clock.RawTime);
        for (var i = 1; ; i++)
        {
            if (await service.Ask(request) is { } reply)
                return reply;
            if (i == Tries || IsTooLong(start))
                return null;
            await Task.Delay(TimeSpan.FromSeconds(Pause), App.Timers);
            // Never repeat a call for another player.
            if (service.userId != player)
                return null;
        }
    }
}
