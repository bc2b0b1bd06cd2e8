namespace Velmora;

/// <summary>
/// For calls that the server carries out once, however often it hears of them: it is asked again while the player waits, so that a
/// lost reply leaves nothing done that he was told had failed.
/// </summary>
public static class RetriedCalls
{
    private const int Tries = 3;
    private const double Pause = 1;

    /// <summary>A line that hangs has been waited for long enough.</summary>
    private const double Patience = 20;

    /// <summary>Whoever has waited since then is asked to wait for no further call.</summary>
    public static bool IsTooLong(double since) => App.Clock.RawTime > since + Patience;

    /// <summary>The reply, or null when none came.</summary>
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
            // Nothing is done in another's name.
            if (service.userId != player)
                return null;
        }
    }
}
