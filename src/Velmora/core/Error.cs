using Nakama;

namespace Velmora;

/// <summary>A failed server call. Callers recognise special cases by their type.</summary>
public class Error
{
    public string errorKey { get; set; } = "";

    /// <summary>Text for the player.</summary>
    public string readableDescription { get; set; } = "";

    public string originalJSON { get; set; } = "";

    /// <summary>The error of a call without a reply.</summary>
    public static Error NoReply =>
        new() { errorKey = nameof(NoReply), readableDescription = "Hmm, connection error...\nPlease try again later." };

    /// <summary>The server did not reply, so the call may or may not have been carried out.</summary>
    public bool IsNoReply => this is Timeout || errorKey == nameof(NoReply);

    /// <summary>The rate limit was reached. The server's message says when to try again.</summary>
    public bool IsTooOften => errorKey == "429";

    public override string ToString() => readableDescription;

    /// <summary>The error of a reply, or null if the call succeeded. A null reply gives <see cref="NoReply"/>.</summary>
    public static Error? Of(RLTypedResponse? reply) =>
        reply switch
        {
            null => NoReply,
            { HasErrors: true } => FromRLData(reply.Errors ?? new()),
            _ => null,
        };

    /// <summary>Reads the "error" record of a reply.</summary>
    public static Error FromRLData(RLData errorData)
    {
        var json = errorData.JSON;
        if (json.Contains("timeout", StringComparison.Ordinal))
            return new Timeout(json);
        var details = RLDataUtilities.GetStringIfContainsKey(errorData, "DETAILS");
        if (details == "UNRECOGNISED")
            return new InvalidNameOrPassword(json);
        if (RLDataUtilities.GetStringIfContainsKey(errorData, "USERNAME") == "TAKEN")
            return new UsernameAlreadyTaken(json);
        if (RLDataUtilities.GetStringIfContainsKey(errorData, "PASSWORD") == "NEEDED")
            return new PasswordNeeded(json, MessageOf(errorData));
        if (details == "LOCKED")
            return new AccountLocked(json);
        return new Error
        {
            errorKey = "Unknown",
            readableDescription = MessageOf(errorData),
            originalJSON = json,
        };
    }

    /// <summary>The message for the player in the "error" record of a reply. The rest of the record is only logged.</summary>
    public static string MessageOf(RLData? errorData) =>
        errorData?.GetString("message") is { Length: > 0 } message ? message : "Something went wrong. Please try again.";

    /// <summary>The error for a call that the server refused with an HTTP status.</summary>
    public static Error FormNKApiResponseException(ApiResponseException exception) =>
        new()
        {
            errorKey = $"{exception.StatusCode}",
            readableDescription = exception.Message,
            originalJSON = Json.WriteFull(new { exception.StatusCode, exception.Message }),
        };

    public sealed class Timeout : Error
    {
        public Timeout(string json) => Set(nameof(Timeout), "Request timed out", json);
    }

    public sealed class InvalidNameOrPassword : Error
    {
        public InvalidNameOrPassword(string json) =>
            Set(nameof(InvalidNameOrPassword), "No player with that username/password combination found.", json);
    }

    public sealed class UsernameAlreadyTaken : Error
    {
        public UsernameAlreadyTaken(string json) => Set(nameof(UsernameAlreadyTaken), "Email address is already in use.", json);
    }

    /// <summary>The call needs the current password. Send it again with the password.</summary>
    public sealed class PasswordNeeded : Error
    {
        public PasswordNeeded(string json, string message) => Set(nameof(PasswordNeeded), message, json);
    }

    public sealed class AccountLocked : Error
    {
        public AccountLocked(string json) => Set(nameof(AccountLocked), "Account locked! Please reset your password and try again.", json);
    }

    void Set(string key, string description, string json) => (errorKey, readableDescription, originalJSON) = (key, description, json);
}
