namespace Velmora;

/// <summary>
/// How the reason of a refusal reaches the player. Managers answer with what they have, or with none or false, and hand the
/// reason on beside it, to an optional <c>whyNot</c>: it is called exactly when the server refused or did not answer.
/// </summary>
public static class Refusals
{
    private const string NoReply = "Connection error.\nPlease try again later.",
        Sound = "error";
    private const float Seconds = 2,
        SecondsToRead = 4;

    /// <summary>The reply to a call that was carried out; else none, and whoever asked hears why not.</summary>
    public static async Task<TReply?> OrWhyNot<TReply>(this Task<TReply?> call, Action<Error>? whyNot)
        where TReply : RLTypedResponse
    {
        var reply = await call;
        if (Error.Of(reply) is not { } why)
            return reply;
        whyNot?.Invoke(why);
        return null;
    }

    /// <summary>Tells the player why something did not work: in the server's own words when it refused.</summary>
    /// <param name="noReply">What to say when no reply came, so that nobody knows why.</param>
    /// <param name="what">A line before the server's words that says what did not work.</param>
    /// <param name="told">Follows when the player has read it.</param>
    public static void TellWhyNot(this SignalBus signals, Error? why, string noReply = NoReply, string? what = null, Action? told = null) =>
        signals.Fire(
            // Nobody knows how long the server's words are: the player may close them earlier.
            IsNoReply(why)
                ? new AlertSignal(noReply, told) { Sound = Sound }.SetTimer(Seconds)
                : new AlertSignal(WhyNot(why, noReply, what), told, alert => alert.SetDismissable()) { Sound = Sound }.SetTimer(
                    SecondsToRead
                )
        );

    /// <summary>For the many small questions about games and talk.</summary>
    public static void TellRequestError(this SignalBus signals, Error why) =>
        signals.Fire(
            new AlertSignal(why.IsNoReply ? NoReply : $"Request Error: {Label.Literal(why.readableDescription)}")
            {
                Sound = Sound,
            }.SetTimer(Seconds)
        );

    /// <summary>The same words for a place that shows them itself.</summary>
    public static string WhyNot(Error? why, string noReply = NoReply, string? what = null) =>
        IsNoReply(why) ? noReply
        : what == null ? Label.Literal(why.readableDescription)
        : $"{what}\n{Label.Literal(why.readableDescription)}";

    private static bool IsNoReply([System.Diagnostics.CodeAnalysis.NotNullWhen(false)] Error? why) => why is null or { IsNoReply: true };
}
