/*
 * Signs this device in, keeps the stored sign-in up to date and sends the player's account changes
 * to the server. The service's events drive it: ServiceAvailable picks a way to sign in, SignedIn
 * compares the player id with the stored one, and NakamaAuthenticated loads the account details.
 * Failed attempts go through TryAgain, which keeps one pending timer for all of them. The id, the
 * address and the flags live in the key-value store and the password in the secrets, so they
 * outlast a restart. After Reset, no further retry is scheduled.
 */
using System.Net.Mail;

namespace Velmora;

[Service(typeof(IConnectionManager))]
public sealed class NakamaConnectionManager : RLConfig, IConnectionManager
{
    private const string EmailKey = "localUser_emailAddress";
    private const string PasswordKey = "localUser_password";
    /// <summary>
    /// Set after a successful sign-in by device or e-mail. ServiceAvailable uses it to tell a first
    /// start from a return.
    /// </summary>
    private const string HasAuthedKey = "localUser_hasAuthed";
    private const string LoggedOutKey = "loggedOut";
    private const string BecameAnotherKey = "becameAnother";
    private const string HasLostSavesKey = "hasLostSaves";
    private const double RetryAfter = NakamaService.RetryAfter;

    private readonly ILocalUser _localUser;
    private readonly ISimpleKeyValueStore _kvs;
    private readonly ISecrets _secrets;
    private readonly ILogging _logging;
    private readonly IService _service;
    private readonly IConfigLoader _configLoader;
    private readonly IDevice _device;
    private readonly IAttribution _attribution;
    private readonly Lazy<Notifications> _notifications;
    private readonly ImageDiskCache _pictures;
    /// <summary>
    /// The one pending retry, shared by signing in and loading the details. A new one replaces it,
    /// so two attempts never wait side by side.
    /// </summary>
    private IDisposable? _retry;
    private IDisposable? _conversionData;
    /// <summary>
    /// Set by Reset and not taken back. Replies and failures that arrive later check it, because an
    /// await or a callback may outlive this object.
    /// </summary>
    private bool _ended;

    /// <summary>The stored sign-in is no longer valid, and signing in with the device may lead to another player.</summary>
    private bool _isGuess;

    public NakamaConnectionManager(
        ILocalUser localUser,
        ISimpleKeyValueStore kvs,
        ISecrets secrets,
        ILogging logging,
        IService service,
        IConfigLoader configLoader,
        SignalBus signalBus,
        IDevice device,
        IAttribution attribution,
        Lazy<Notifications> notifications,
        ImageDiskCache pictures
    )
        : base(signalBus)
    {
        _localUser = localUser;
        _kvs = kvs;
        _secrets = secrets;
        _logging = logging;
        _service = service;
        _configLoader = configLoader;
        _device = device;
        _attribution = attribution;
        _notifications = notifications;
        _pictures = pictures;
        // These three handlers keep this object reachable from the service. Reset must remove the
        // same three, so change both lists together.
        _service.OnServiceAvailable += ServiceAvailable;
        _service.OnSignedIn += SignedIn;
        _service.OnServiceAuthenticate += NakamaAuthenticated;
    }

    public string IDSaveKey => "LoggedInUserID";
    public string LoggedInUserID => _kvs.GetString(IDSaveKey, "") ?? "";
    public bool HasAccount => LoggedInUserID.Length > 0;
    public bool hasEmailAddress => emailAddress.Length > 0;
    public bool InitComplete => initComplete;
    public bool HasConnection => _device.Online && _service.authenticated;

    public string emailAddress
    {
        get => _kvs.GetString(EmailKey, "") ?? "";
        private set
        {
            _kvs.SetString(EmailKey, value);
            _kvs.Sync();
        }
    }

    public bool LoggedOutFlag
    {
        get => _kvs.GetInt(LoggedOutKey, 0) == 1;
        set
        {
            _kvs.SetInt(LoggedOutKey, value ? 1 : 0);
            _kvs.Sync();
            // The service has its own copy of this flag, so change the flag through this property
            // and not directly in the store.
            _service.isAway = value;
        }
    }

    public bool BecameAnother
    {
        get => _kvs.GetBool(BecameAnotherKey, false);
        set => _kvs.SetBool(BecameAnotherKey, value);
    }

    public bool HasLostSaves
    {
        get => _kvs.GetBool(HasLostSavesKey, false);
        set => _kvs.SetBool(HasLostSavesKey, value);
    }

    private string Password
    {
        get => _secrets.Get(PasswordKey) ?? "";
        set => _secrets.Set(PasswordKey, value);
    }

    public bool CheckConnectivity()
    {
        if (HasConnection)
            return true;
        VelmoraPrefs.ConnectionErrorMessage();
        return false;
    }

    public override void Reset()
    {
        _ended = true;
        _service.OnServiceAvailable -= ServiceAvailable;
        _service.OnSignedIn -= SignedIn;
        _service.OnServiceAuthenticate -= NakamaAuthenticated;
        _retry?.Dispose();
        _conversionData?.Dispose();
    }

    public override void Dispose()
    {
        Reset();
        base.Dispose();
    }

    // ---- signing in

    public void ServiceAvailable()
    {
        // With a session there is nothing to do. A session that still waits for the server is only
        // reconnected, because a fresh sign-in could lead to another player. Otherwise a device
        // that has signed in before tries its stored sign-in, and a new device signs in by its id.
        if (_service.authenticated)
            return;
        if (_service.sessionAwaitsServer)
        {
            TryAgain(() => _ = _service.Connect());
        }
        else if (_kvs.GetBool(HasAuthedKey, false))
        {
            AttemptAutoReAuth();
        }
        else
        {
            _logging.Log("AUTH", "First time device auth");
            AuthenticateWithDevice();
        }
    }

    internal void AttemptAutoReAuth()
    {
        if (_service.authenticated)
            return;
        string email = emailAddress,
            password = Password;
        _logging.Log("Auth", "RLConnectedWithoutAuthToken", new { hasEmailAddress = email.Length > 0, hasPassword = password.Length > 0 });
        // Both parts are needed. An address alone, as after a refused password, leads to the
        // device sign-in.
        if (email.Length == 0 || password.Length == 0)
        {
            _logging.Log("Auth", "Previously logged in with email but RL unauthenticated and no password saved - re-auth with device");
            // Set this before the call: SignedIn reads it to tell an unintended change of player
            // from one that the player asked for.
            _isGuess = true;
            AuthenticateWithDevice();
            return;
        }
        _logging.Log("Auth", "RLUnauthenticatedButPreviouslyWasWithEmailPass");
        // Only a refusal deletes the stored sign-in. Without an answer, retry the same one, so that the player does not change.
        SignIn(email, password, null, ForgetPassword, () => TryAgain(AttemptAutoReAuth));

        void ForgetPassword(Error error)
        {
            _logging.Error(LogCategory.Auth, "ExistingEmailAccountAuthFailedRL", new { error = $"{error.errorKey}: {error}" });
            Password = "";
            // Before the game has started, go straight on. The password is now empty, so this
            // second call takes the device branch and cannot come back here.
            if (!initComplete)
            {
                AttemptAutoReAuth();
                return;
            }
            // During a session, do not sign in as another player without asking.
            LoggedOutFlag = true;
            _signalBus.Fire<SignedOutSignal>();
        }
    }

    public void AuthenticateWithDevice() =>
        _service.AuthWithDevice(reply =>
        {
            // Once there is a session, the service retries the rest itself. Signing in again would disconnect this device as if
            // it were another one.
            if (!_service.authenticated && (reply.IsEmpty || reply.HasErrors))
            {
                _logging.Error(
                    LogCategory.Auth,
                    "DeviceAuthenticationFailed",
                    new { JSONString = reply.IsEmpty ? null : Json.Masked(reply.JSONString) }
                );
                TryAgain(AuthenticateWithDevice, reply.Errors?.GetString("message"));
            }
            else
            {
                _kvs.SetBool(HasAuthedKey, true);
            }
        });

    public async void StartAsNewPlayer()
    {
        // Forget the device id first, so that the next device sign-in cannot find the current
        // account. The reload is signalled while the old session still exists, and the connection
        // is closed only after the logout has finished.
        _device.ForgetId();
        RetryQueue.ForgetPlayer();
        _signalBus.Fire<ZingwellReloadSignal>();
        await _service.Logout();
        _service.Disconnect();
    }

    public void SignInWithEmail(MailAddress email, string password, Action? onSuccess, Action<Error>? onError)
    {
        _logging.Log("AUTH", "Attempt Email Auth");
        // SafePassword is applied here, and SignIn stores its result. AttemptAutoReAuth therefore
        // passes the stored password on as it is; converting it there again could change it.
        SignIn(email.Address, PasswordUtilities.SafePassword(password), onSuccess, onError);
    }

    private void SignIn(string email, string password, Action? onSuccess, Action<Error>? onError, Action? onNoReply = null) =>
        _service.AuthWithEmail(
            email,
            password,
            _ =>
            {
                // Nothing is stored before the server accepts, so a mistyped password does not
                // replace a working one. An accepted e-mail sign-in is the player's own choice,
                // which ends both the logged-out state and the notice about another player.
                LoggedOutFlag = BecameAnother = false;
                // The first sign-in of this device may have been interrupted.
                _kvs.SetBool(HasAuthedKey, true);
                emailAddress = email;
                Password = password;
                onSuccess?.Invoke();
            },
            onError,
            onNoReply
        );

    /// <summary>Retries once after <see cref="RetryAfter"/>, with a message to the player.</summary>
    private void TryAgain(Action attempt, string? why = null)
    {
        // Cancel the old timer even if this object has ended. Only then decide whether a new one
        // may start.
        _retry?.Dispose();
        if (_ended)
            return;
        _retry = App.Timers.After(RetryAfter, attempt);
        // The message stays as long as the wait lasts. Its text is the given reason, else the
        // known cure, else the general one.
        _signalBus.Fire(new AlertSignal(Label.Literal(why ?? Refusals.Cure ?? "Trying to find server")).SetTimer((float)RetryAfter));
    }

    // ---- signed in

    /// <summary>
    /// Takes over the new player id. If the player has changed, the app restarts at once: anything done until then would count
    /// for the wrong player.
    /// </summary>
    private void SignedIn(string playerId, bool isNew)
    {
        // On a first sign-in no id is stored, so this is false. With "a" stored, a sign-in as "a"
        // is the same player and "b" is another one.
        var otherPlayer = HasAccount && LoggedInUserID != playerId;
        // The order of the cases matters. A new player after a guess on the built-in server means
        // that the old one is gone there, so the player is not treated as logged out. Any other
        // change after a guess logs out and marks the switch. Without a guess, a new account
        // clears the flag, and an existing account leaves it as it was.
        if (otherPlayer && _isGuess && isNew && NakamaSettings.Instance.servesItself)
            (LoggedOutFlag, HasLostSaves) = (false, true);
        else if (otherPlayer && _isGuess)
            LoggedOutFlag = BecameAnother = true;
        // A new account has nothing to protect yet.
        else if (isNew)
            LoggedOutFlag = false;
        // The guess covers one sign-in only. If it stayed set, a later change that the player
        // wants would count as an accident.
        _isGuess = false;
        // Needed even if no case above applied: the flag may come from an earlier run, and then
        // its setter has not told the service yet.
        _service.isAway = LoggedOutFlag;
        if (otherPlayer)
        {
            _notifications.Value.ClearPushRegistration();
            // Reload before the new id is stored: what is saved now still belongs to the previous player.
            _signalBus.Fire<ZingwellReloadSignal>();
        }
        _kvs.SetString(IDSaveKey, playerId);
        // Disconnect last, when the new id is stored, so that the next start compares against the
        // right player.
        if (otherPlayer)
            _service.Disconnect();
    }

    internal void NakamaAuthenticated(string? playerId)
    {
        if (string.IsNullOrEmpty(playerId))
            return;
        // Cancel a waiting sign-in before loading, not after: LoadPlayerDetails may put its own
        // retry into the same field.
        _retry?.Dispose();
        LoadPlayerDetails((_, _) => RLInitComplete());
        // Authentication can happen more than once. Drop the earlier subscription, or the same
        // data would be sent twice.
        _conversionData?.Dispose();
        _conversionData = _signalBus.Subscribe<ConversionDataSignal>(SendConversionData);
    }

    /// <summary>
    /// Asks for the account details and applies them to the config, the local user and the stored
    /// address. The handler runs once for each answered attempt, with false and the errors after a
    /// refusal. Without an answer it is not called, and only a retry can lead to it.
    /// </summary>
    internal async void LoadPlayerDetails(Action<bool, string?> updateHandler)
    {
        var scriptData = new RLRequestData()
            .AddNumber(NakamaService.ApiVersionName, NakamaService.ApiVersionValue)
            .AddString("version", $"{VelmoraPrefs.thisVersion}")
            .AddString("lookalikeId", _device.UniqueId)
            .AddString("afid", _attribution.InstallId);
        var reply = await _service.Ask(new AccountDetailsRequest().SetScriptData(scriptData));
        if (_ended)
            return;
        if (reply is { HasErrors: false })
        {
            _configLoader.LoadConfig(reply.ScriptData?.GetObject("config")?.JSON ?? "{}");
            _localUser.UpdateLocalPlayerDetails(reply);
            // The server's user name need not be an address. If it is missing or not valid, the
            // stored address is emptied, and hasEmailAddress becomes false.
            emailAddress = reply.ScriptData?.GetString("userName") is { } userName && EmailUtilities.IsValidEmail(userName) ? userName : "";
            updateHandler(true, null);
            return;
        }
        if (reply is not null)
            updateHandler(false, reply.Errors?.JSON);
        // The game cannot start without the account details.
        if (!_localUser.initComplete && _service.authenticated)
            TryAgain(() => LoadPlayerDetails(updateHandler));
    }

    private async void SendConversionData(ConversionDataSignal signal)
    {
        // One signal is enough for each authentication. Unsubscribe before the await, so that a
        // second signal cannot start another request meanwhile.
        _conversionData?.Dispose();
        var request = new LogEventRequest_SetStringDataToMyProfile().Set_key("afData").Set_value(signal.data).Set_toPrivateData(1);
        if (await _service.Ask(request) is not { } reply)
            return;
        if (reply.HasErrors)
            Log.Error($"Error LogEventRequest_SetStringDataToMyProfile: {reply.JSONString}");
        else
            Log.Info($"LogEventRequest_SetStringDataToMyProfile: {reply.JSONString}");
    }

    // ---- the player's account

    public async void UpdateDetails(
        string? displayName,
        MailAddress? newEmail,
        Gender? gender,
        string? profilePhoto,
        string? newPassword,
        Action? onSuccess,
        Action<Error>? onError,
        string? currentPassword,
        bool takesAddress
    )
    {
        // The request carries only what differs. If the player saves a new name with the address
        // unchanged, the address is left out, and the server sees no change that needs the current
        // password.
        var request = new ChangeUserDetailsRequest();
        var password = string.IsNullOrEmpty(newPassword) ? null : PasswordUtilities.SafePassword(newPassword);
        if (!string.IsNullOrEmpty(displayName))
            request.SetDisplayName(displayName);
        if (newEmail is not null && newEmail.Address != emailAddress)
            request.SetUserName(newEmail.Address);
        if (password is not null)
            request.SetNewPassword(password);
        if (!string.IsNullOrEmpty(currentPassword))
            request.SetCurrentPassword(PasswordUtilities.SafePassword(currentPassword));
        var scriptData = new RLRequestData();
        if (gender is { } changed && changed != _localUser.genderEnum)
            scriptData.AddString("gender", changed.ToRLGender());
        if (takesAddress)
            scriptData.AddNumber("takesAddress", 1);
        request.SetScriptData(scriptData);

        // Store the password only after the server has accepted it. Otherwise the next sign-in would fail.
        if (await _service.AskWithRetry(request).OrWhyNot(onError) == null)
            return;
        if (newEmail is not null)
            emailAddress = newEmail.Address;
        if (password is not null)
            Password = password;
        if (gender is { } given)
            _localUser.gender = given.ToRLGender();
        if (!string.IsNullOrEmpty(displayName))
            _localUser.name = displayName;
        // Announce once, after all fields are set, so that listeners do not see a half-changed
        // player.
        _localUser.FireUpdate();
        onSuccess?.Invoke();
    }

    /// <summary>
    /// Links an uploaded photo to the profile. An empty URL reports false without a request or a
    /// reason. After a failed request, whyNot gets the reason first and the callback then gets
    /// false, so a caller that passes both hears twice. Profile listeners are told after either
    /// result.
    /// </summary>
    public async void UploadPhotoUrl(string? photoURL, string uiLocation, Action<bool>? callback, Action<Error>? whyNot)
    {
        if (string.IsNullOrEmpty(photoURL))
        {
            callback?.Invoke(false);
            return;
        }
        var request = new LogEventRequest_SetStringDataToMyProfile().Set_key("photoUrl").Set_value(photoURL);
        var done =
            await _service
                .AskWithRetry(request)
                .OrWhyNot(why =>
                {
                    Log.Error($"The new photo could not be linked to the profile: {why}");
                    whyNot?.Invoke(why);
                }) != null;
        if (done)
            _localUser.photoUrl = photoURL;
        callback?.Invoke(done);
        _localUser.FireUpdate();
    }

    public async void ResetPassword(MailAddress email, Action? onSuccess, Action<Error>? onError)
    {
        if (await _service.Ask(new LogEventRequest_ResetPassword().Set_accountEmail(email.Address)).OrWhyNot(onError) != null)
            onSuccess?.Invoke();
    }

    public async void DeleteAccount(string? currentPassword = null, Action? needsPassword = null)
    {
        var request = new LogEventRequest_DeleteAccount().Set_explanation("Player Request");
        if (!string.IsNullOrEmpty(currentPassword))
            request.Set_currentPassword(PasswordUtilities.SafePassword(currentPassword));
        var reply = await _service.Ask(request);
        if (reply is { HasErrors: false })
        {
            // Use the stored id while it still names the deleted player. Quitting comes last,
            // after the queue, the flag and the pictures are dealt with.
            RetryQueue.ForgetPlayer(deleted: LoggedInUserID);
            // Log out: the device may now sign in as another player, whose account a second tap would delete.
            LoggedOutFlag = true;
            _pictures.Clear();
            AppControl.Quit();
        }
        else if (Error.Of(reply) is Error.PasswordNeeded && needsPassword != null)
        {
            needsPassword();
        }
        else
        {
            // This also covers a missing reply, after which it is unknown whether the server
            // deleted the account. Nothing on the device is cleared, and the app goes on.
            _signalBus.Fire(
                new AlertSignal(
                    Refusals.WhyNot(Error.Of(reply), Error.NoReply.readableDescription),
                    referenceCallback: alert => alert.Explain(Error.Of(reply), "Your account may still be there.")
                )
            );
        }
    }

    public void DisconnectSocial(string socialSystemId)
    {
        Log.Info($"[NakamaConnectionManager] DisconnectSocial for: {socialSystemId}");
        // Other ids are only logged.
        if (socialSystemId == "AP")
            _service.UnlinkApple();
        else if (socialSystemId == "GP")
            _service.UnlinkGoogle();
    }
}
