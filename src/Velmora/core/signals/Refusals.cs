using System.Net.NetworkInformation;

namespace Velmora;

/// <summary>
/// Tells the player why a server call failed. Managers return their result, or null or false after a failure. They pass the
/// reason to an optional <c>whyNot</c> callback, which is called exactly when the server refuses or does not reply.
/// </summary>
public static class Refusals
{
    private const string NoReply = "Connection error.\nPlease try again later.";
    private const float Seconds = 4;
    private const long MinRoom = 1_000_000;

    /// <summary>For a reward that the server has already paid or that can be claimed later.</summary>
    public const string RewardIsSafe = "Your reward is not lost.";

    /// <summary>For a password or an address that the server may have received.</summary>
    public const string MayCount = "What you entered may count already.";

    /// <summary>For a purchase that may have succeeded.</summary>
    public const string PaidOnce = "You never pay twice.";

    /// <summary>The reply if the call succeeded. Otherwise null, and <c>whyNot</c> gets the reason.</summary>
    public static async Task<TReply?> OrWhyNot<TReply>(this Task<TReply?> call, Action<Error>? whyNot)
        where TReply : RLTypedResponse
    {
        var reply = await call;
        if (Error.Of(reply) is not { } why)
            return reply;
        whyNot?.Invoke(why);
        return null;
    }

    /// <summary>Tells the player why something failed. Uses the server's message if it refused.</summary>
    /// <param name="noReply">Text if the server did not reply.</param>
    /// <param name="what">A line above the server's message that says what failed.</param>
    /// <param name="told">Called after the player has closed the message.</param>
    /// <param name="safe">
    /// Reassures the player if the server did not reply. It must be true whether or not the call was carried out.
    /// </param>
    public static void TellWhyNot(
        this SignalBus signals,
        Error? why,
        string noReply = NoReply,
        string? what = null,
        Action? told = null,
        string safe = ""
    ) => signals.Tell(WhyNot(why, noReply, what), why, told, safe);

    /// <summary>Tells the player why a request about games or chat failed.</summary>
    public static void TellRequestError(this SignalBus signals, Error why) =>
        signals.Tell(why.IsNoReply ? NoReply : $"Request Error: {Label.Literal(why.readableDescription)}", why);

    // The player can close the alert early, because its text may be short.
    private static void Tell(this SignalBus signals, string words, Error? why, Action? told = null, string safe = "") =>
        signals.Fire(new AlertSignal(words, told, alert => alert.Explain(why, safe)) { Sound = "error" }.SetTimer(Seconds));

    /// <summary>Lets the player close the alert. If there was no reply, also adds the cause and <paramref name="safe"/>.</summary>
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

    /// <summary>What the player can do if the server does not reply. Null if the cause is unknown.</summary>
    public static string? Cure => FullDisk ?? (NakamaService.IsDateInDoubt ? "Is this device's date right?" : null);

    /// <summary>Advice if the disk is full, because the built-in server then refuses all calls. Null otherwise.</summary>
    public static string? FullDisk =>
        NakamaSettings.Instance.servesItself
        && new DriveInfo(
            Environment.GetFolderPath(Environment.SpecialFolder.LocalApplicationData, Environment.SpecialFolderOption.Create)
        ).AvailableFreeSpace < MinRoom
            ? "The disk is full. Please make some room."
            : null;

    /// <summary>The text of <see cref="TellWhyNot"/>, for screens that show it themselves.</summary>
    public static string WhyNot(Error? why, string noReply = NoReply, string? what = null) =>
        IsNoReply(why) ? noReply
        : what == null ? Label.Literal(why.readableDescription)
        : $"{what}\n{Label.Literal(why.readableDescription)}";

    private static bool IsNoReply([System.Diagnostics.CodeAnalysis.NotNullWhen(false)] Error? why) => why is null or { IsNoReply: true };
}
