namespace Velmora;

/// <summary>One failed backend call, as its caller receives it. Callers tell the special kinds by type.</summary>
public class Error
{
    public string errorKey { get; set; } = "";

    /// <summary>Can be shown to the player.</summary>
    public string readableDescription { get; set; } = "";

    public string originalJSON { get; set; } = "";

    public override string ToString() => readableDescription;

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

    public sealed class AccountLocked : Error
    {
        public AccountLocked(string json) =>
            Set(nameof(AccountLocked), "Account locked! Please reset your password and try again.", json);
    }

    void Set(string key, string description, string json) =>
        (errorKey, readableDescription, originalJSON) = (key, description, json);
}
