using Nakama;

namespace Velmora;

/// <summary>One failed backend call, as its caller receives it. Callers tell the special kinds by type.</summary>
public class Error
{
    public string errorKey { get; set; } = "";

    /// <summary>Can be shown to the player.</summary>
    public string readableDescription { get; set; } = "";

    public string originalJSON { get; set; } = "";

    /// <summary>What a caller gets in place of an answer that will not come.</summary>
    public static Error NoReply =>
        new() { errorKey = nameof(NoReply), readableDescription = "Hmm, connection error...\nPlease try again later." };

    /// <summary>Nobody knows whether the call was carried out: the server has not said.</summary>
    public bool IsNoReply => this is Timeout || errorKey == nameof(NoReply);

    /// <summary>The server counts, and says when to come again.</summary>
    public bool IsTooOften => errorKey == "429";

    public override string ToString() => readableDescription;

    /// <summary>Why a call did not bring what it should; null when it did.</summary>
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

    /// <summary>What the "error" record of a reply says to the player; the record itself is for the log.</summary>
    public static string MessageOf(RLData? errorData) =>
        errorData?.GetString("message") is { Length: > 0 } message ? message : "Something went wrong. Please try again.";

    /// <summary>For a call that the server refused with a status.</summary>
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

    /// <summary>Asked for again together with the current password, it is done.</summary>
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
