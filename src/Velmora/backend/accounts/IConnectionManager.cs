using System.Net.Mail;

namespace Velmora;

/// <summary>
/// The account on this device: signing in, and everything that the player can do with the account. A method with callbacks calls
/// exactly one of them, even if the server cannot be reached.
/// </summary>
public interface IConnectionManager : IRLConfig
{
    /// <summary>Preference key of the signed-in player's id.</summary>
    string IDSaveKey { get; }
    string emailAddress { get; }
    bool HasAccount { get; }
    bool hasEmailAddress { get; }
    string LoggedInUserID { get; }
    bool InitComplete { get; }

    /// <summary>The device is online and has a session.</summary>
    bool HasConnection { get; }

    /// <summary>The player has logged out and not signed in since.</summary>
    bool LoggedOutFlag { get; set; }

    /// <summary>The previous player was signed out, and this device signed in as another one by itself.</summary>
    bool BecameAnother { get; set; }

    /// <summary>The built-in server no longer knows the player of this device, so there is no account to sign in to.</summary>
    bool HasLostSaves { get; set; }

    void AuthenticateWithDevice();

    /// <summary>Restarts the app as a new player. Only an e-mail address and password lead back to the current account.</summary>
    void StartAsNewPlayer();

    /// <summary>Like <see cref="HasConnection"/>, but logs when there is no connection.</summary>
    bool CheckConnectivity();

    /// <summary>Deletes the account and its data on this device, then ends the app.</summary>
    /// <param name="needsPassword">Called if the server requires the current password.</param>
    void DeleteAccount(string? currentPassword = null, Action? needsPassword = null);

    /// <param name="socialSystemId">"AP" or "GP".</param>
    void DisconnectSocial(string socialSystemId);

    void ServiceAvailable();
    void ResetPassword(MailAddress email, Action? onSuccess, Action<Error>? onError);
    void SignInWithEmail(MailAddress email, string password, Action? onSuccess, Action<Error>? onError);

    /// <summary>Changes only the given details. An empty name or password and a null address or gender stay unchanged.</summary>
    /// <param name="currentPassword">
    /// Needed to change an existing password or address. Without it the call fails with <see cref="Error.PasswordNeeded"/>.
    /// </param>
    /// <param name="takesAddress">
    /// Takes the address from the account that has it. This needs a new password that was sent to the address.
    /// </param>
    void UpdateDetails(
        string? displayName,
        MailAddress? newEmail,
        Gender? gender,
        string? profilePhoto,
        string? newPassword,
        Action? onSuccess = null,
        Action<Error>? onError = null,
        string? currentPassword = null,
        bool takesAddress = false
    );

    void UploadPhotoUrl(string? photoURL, string uiLocation, Action<bool>? callback = null, Action<Error>? whyNot = null);
}
