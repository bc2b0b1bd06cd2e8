namespace Velmora;

public static class Refusals
{
    private const string NoReply = "Connection error.\nPlease try again later.";
    private const float Seconds = 2.5f;

    /// <summary>Tells the player why something did not work: in the server's own words when it refused.</summary>
    /// <param name="noReply">What to say when no reply came, so that nobody knows why.</param>
    /// <param name="what">A line before the server's words that says what did not work.</param>
    public static void TellWhyNot(this SignalBus signals, Error? why, string noReply = NoReply, string? what = null) =>
        signals.Fire(new AlertSignal(WhyNot(why, noReply, what)).SetTimer(Seconds));

    /// <summary>The same words for a place that shows them itself.</summary>
    public static string WhyNot(Error? why, string noReply = NoReply, string? what = null) =>
        why is null or { IsNoReply: true } ? noReply
        : what == null ? Label.Literal(why.readableDescription)
        : $"{what}\n{Label.Literal(why.readableDescription)}";
}
