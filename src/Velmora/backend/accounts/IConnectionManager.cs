using System.Net.Mail;

namespace Velmora;

/// <summary>
/// The account on this device: how the app signs in, and what the player can do with the account. Every call with callbacks
/// ends in exactly one of them, also when the server cannot be reached.
/// </summary>
public interface IConnectionManager : IRLConfig
{
    /// <summary>The preference that holds the signed-in player's id.</summary>
    string IDSaveKey { get; }
    string emailAddress { get; }
    bool HasAccount { get; }
    bool hasEmailAddress { get; }
    string LoggedInUserID { get; }
    bool InitComplete { get; }

    /// <summary>There is a network and a session.</summary>
    bool HasConnection { get; }

    /// <summary>The player logged out and has not signed in since.</summary>
    bool LoggedOutFlag { get; set; }

    /// <summary>Whoever played here was signed out, and the device has become somebody else without being asked.</summary>
    bool BecameAnother { get; set; }

    /// <summary>The game's own server knew nobody any more. There is nothing to sign in to.</summary>
    bool HasLostSaves { get; set; }

    void AuthenticateWithDevice();

    /// <summary>Starts the app again as a new player. The present one can only come back by e-mail address and password.</summary>
    void StartAsNewPlayer();

    /// <summary>As <see cref="HasConnection"/>, and says in the log when there is none.</summary>
    bool CheckConnectivity();

    /// <summary>Deletes the account, everything it left on this device, and ends the app.</summary>
    /// <param name="needsPassword">Runs when it is not deleted without the current password.</param>
    void DeleteAccount(string? currentPassword = null, Action? needsPassword = null);

    /// <param name="socialSystemId">"AP" or "GP".</param>
    void DisconnectSocial(string socialSystemId);

    void ServiceAvailable();
    void ResetPassword(MailAddress email, Action? onSuccess, Action<Error>? onError);
    void SignInWithEmail(MailAddress email, string password, Action? onSuccess, Action<Error>? onError);

    /// <summary>Changes what is given; an empty name or password and an absent address or gender stay as they are.</summary>
    /// <param name="currentPassword">Asked for with <see cref="Error.PasswordNeeded"/> when it is to be replaced, or the address is.</param>
    /// <param name="takesAddress">From the account that has it, with a new password that was mailed there.</param>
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
