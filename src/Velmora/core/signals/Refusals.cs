using System.Net.NetworkInformation;

namespace Velmora;

/// <summary>
/// How the reason of a refusal reaches the player. Managers answer with what they have, or with none or false, and hand the
/// reason on beside it, to an optional <c>whyNot</c>: it is called exactly when the server refused or did not answer.
/// </summary>
public static class Refusals
{
    private const string NoReply = "Connection error.\nPlease try again later.";
    private const float Seconds = 4;
    private const long MinRoom = 1_000_000;

    /// <summary>For a reward that the server has paid already, or that can be claimed later.</summary>
    public const string RewardIsSafe = "Your reward is not lost.";

    /// <summary>For a password or an address that may have reached the server.</summary>
    public const string MayCount = "What you entered may count already.";

    /// <summary>For what may be paid already.</summary>
    public const string PaidOnce = "You never pay twice.";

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
    /// <param name="safe">A promise that is true whether or not the call was carried out. Shown when no reply came.</param>
    public static void TellWhyNot(
        this SignalBus signals,
        Error? why,
        string noReply = NoReply,
        string? what = null,
        Action? told = null,
        string safe = ""
    ) => signals.Tell(WhyNot(why, noReply, what), why, told, safe);

    /// <summary>For the many small questions about games and talk.</summary>
    public static void TellRequestError(this SignalBus signals, Error why) =>
        signals.Tell(why.IsNoReply ? NoReply : $"Request Error: {Label.Literal(why.readableDescription)}", why);

    // Nobody knows how long the words are: the player may close them earlier.
    private static void Tell(this SignalBus signals, string words, Error? why, Action? told = null, string safe = "") =>
        signals.Fire(new AlertSignal(words, told, alert => alert.Explain(why, safe)) { Sound = "error" }.SetTimer(Seconds));

    /// <summary>Adds the cause and <paramref name="safe"/> to an alert when no reply came. The player can close the alert.</summary>
    public static void Explain(this BaseAlertPopup alert, Error? why, string safe = "")
    {
        alert.SetDismissable();
        if (IsNoReply(why))
            alert.Add($"{WhoIsAway}\n{safe}".TrimEnd());
    }

    public static string WhoIsAway =>
        Cure
        ?? (
            NakamaSettings.Instance.servesItself || NetworkInterface.GetIsNetworkAvailable()
                ? "The server is not answering right now."
                : "This device is offline."
        );

    /// <summary>What the player can do about it when no reply comes, if anything is known.</summary>
    public static string? Cure => FullDisk ?? (NakamaService.IsDateInDoubt ? "Is this device's date right?" : null);

    /// <summary>What to do when the game's own server refuses everything because it cannot save anything.</summary>
    public static string? FullDisk =>
        NakamaSettings.Instance.servesItself
        && new DriveInfo(
            Environment.GetFolderPath(Environment.SpecialFolder.LocalApplicationData, Environment.SpecialFolderOption.Create)
        ).AvailableFreeSpace < MinRoom
            ? "The disk is full. Please make some room."
            : null;

    /// <summary>The same words for a place that shows them itself.</summary>
    public static string WhyNot(Error? why, string noReply = NoReply, string? what = null) =>
        IsNoReply(why) ? noReply
        : what == null ? Label.Literal(why.readableDescription)
        : $"{what}\n{Label.Literal(why.readableDescription)}";

    private static bool IsNoReply([System.Diagnostics.CodeAnalysis.NotNullWhen(false)] Error? why) => why is null or { IsNoReply: true };
}
