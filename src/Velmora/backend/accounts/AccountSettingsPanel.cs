/*
 * Loads the saved account details into editable fields, sends edits to the connection manager, and
 * handles logging out, deletion and unlinking. OnStart connects the controls that Build has
 * created, and UpdateUI fills them; a later edit sets Changed, which is simply the enabled state
 * of the Save button. Saving runs from OnClick_Save through ValidateData and, for a new address, a
 * question, to Save. If the current password is needed, Save and Delete hand themselves to a popup
 * as its callback and run again with the answer. SocialDisconnectButton cuts a link by itself and
 * reports back through PlayerProfileUpdateSignal.
 */
using Material.Icons;

namespace Velmora;

/// <summary>
/// Account settings: name, e-mail address, password, gender and linked accounts. The player can also log out or delete the
/// account.
/// </summary>
[Screen("Account")]
public sealed class AccountSettingsPanel : AccountPanel
{
    /// <summary>
    /// Compared after trimming, so a name typed as " A " counts as 1 and is refused.
    /// </summary>
    private const int ShortestName = 2;
    private const float FadeTime = 0.25f;
    private const string EmailInfo =
        "With an e-mail address and a password you can play as yourself on every device. "
        + "We write only when you ask for a new password or your address changes.";
    private const string OwnServerInfo =
        "Your account lies on this computer alone. \"Questions and answers\" in the menu says how you take it to another one.";
    private const string GenderInfo = "It helps us to choose pictures for you. Nobody else sees it.";

    [Inject]
    private readonly IConnectionManager _connectionManager = null!;

    [Inject]
    private readonly ILocalUser _localUser = null!;

    [Inject]
    private readonly IService _service = null!;

    private Avatar _face = null!;
    private InputBox _nameInput = null!,
        _emailInput = null!,
        _newPasswordInput = null!,
        _confirmPasswordInput = null!;
    private GenderDropdown _genderDropdown = null!;
    private RaisedButton _saveButton = null!,
        _logOutButton = null!,
        _deleteButton = null!,
        _emailInfoButton = null!,
        _genderInfoButton = null!;
    /// <summary>
    /// One card serves both information buttons; ShowInfo swaps its text.
    /// </summary>
    private OpacityGroup _infoGroup = null!;
    private Label _infoLabel = null!;
    private ClickReaction _infoCloseButton = null!;
    private Toggle _appleToggle = null!,
        _googleToggle = null!;
    private Label _links = null!;
    private Node _appleDisconnect = null!;
    /// <summary>
    /// The last gender this screen has taken note of. OnFrame compares the dropdown with it to
    /// detect a choice by the player.
    /// </summary>
    private Gender _shownGender;

    // The address that another account has. The player has confirmed that this account takes it over.
    private string? _takenAddress;

    public string Username
    {
        get => _nameInput.Text;
        set => _nameInput.Text = value;
    }
    /// <summary>
    /// Reads without surrounding spaces, so a stray space neither counts as a new address nor fails
    /// the check. Username, in contrast, is trimmed only by ValidateData.
    /// </summary>
    public string Email
    {
        get => _emailInput.Text.Trim();
        set => _emailInput.Text = value;
    }
    public string Password
    {
        get => _newPasswordInput.Text;
        set => _newPasswordInput.Text = value;
    }
    public string ConfirmPassword
    {
        get => _confirmPasswordInput.Text;
        set => _confirmPasswordInput.Text = value;
    }

    /// <summary>
    /// The setter updates _shownGender together with the dropdown. Otherwise OnFrame would take a
    /// value loaded by UpdateUI for a choice of the player and enable Save.
    /// </summary>
    public Gender Gender
    {
        get => _genderDropdown.SelectedData;
        set => _genderDropdown.SelectedData = _shownGender = value;
    }

    /// <summary>There are unsaved changes.</summary>
    private bool Changed
    {
        get => _saveButton.Interactable;
        set => _saveButton.Interactable = value;
    }

    protected override void OnStart()
    {
        _saveButton.Clicked += OnClick_Save;
        _deleteButton.Clicked += OnClick_DeleteAccount;
        _logOutButton.Clicked += OnClick_LogOut;
        _emailInfoButton.Clicked += () => ShowInfo(NakamaSettings.Instance.servesItself ? OwnServerInfo : EmailInfo);
        _genderInfoButton.Clicked += () => ShowInfo(GenderInfo);
        _infoCloseButton.Clicked += HideInfo;
        // The repetition field is missing here on purpose of the rule that it only confirms: text
        // in it alone does not enable Save.
        foreach (var input in (InputBox[])[_nameInput, _emailInput, _newPasswordInput])
            input.Field.Changed += _ => Changed = true;
        foreach (var input in (InputBox[])[_nameInput, _emailInput, _newPasswordInput, _confirmPasswordInput])
        {
            input.Field.Submitted += _ =>
            {
                // Submitting from a text field does not go through the Save button, so its enabled
                // state has to be checked here.
                if (Changed)
                    OnClick_Save();
            };
        }
    }

    protected override void OnShow()
    {
        _signalBus
            .Subscribe<PlayerProfileUpdateSignal>(signal =>
            {
                // Keep unsaved text.
                if (signal.player.isLocalPlayer && !Changed)
                    UpdateUI();
            })
            .In(UntilHidden);
        _infoGroup.Node.On = false;
        // UpdateUI does not touch the password fields, so text from an earlier visit is emptied
        // here. This comes before UpdateUI, which ends by clearing Changed.
        Password = ConfirmPassword = "";
        UpdateUI();
    }

    /// <summary>
    /// Polls the dropdown once per frame. Storing the new value first means that one choice is
    /// noticed once.
    /// </summary>
    protected override void OnFrame()
    {
        if (Gender == _shownGender)
            return;
        _shownGender = Gender;
        Changed = true;
    }

    /// <summary>
    /// Copies the saved state over the fields and discards what was typed, so the signal handler
    /// calls it only while nothing is unsaved. The password fields stay as they are.
    /// </summary>
    public void UpdateUI()
    {
        _face.Show(_localUser);
        if (!string.IsNullOrEmpty(_localUser.name))
            Username = _localUser.name;
        // Reset the field: an address that was typed but never saved would look saved.
        Email = _connectionManager.emailAddress;
        Gender = _localUser.genderEnum;
        // An Apple link is represented by the Disconnect button instead of this switch.
        _appleToggle.Node.On = false;
        _appleToggle.SetSilently(_localUser.IsAppleConnected);
        _googleToggle.SetSilently(_localUser.IsGoogleConnected);
        // This screen cannot link accounts. It shows those that were linked elsewhere.
        var (apple, google) = (_localUser.IsAppleConnected, _localUser.IsGoogleConnected);
        _links.Node.Parent!.On = apple || google;
        // The last text is also set when nothing is linked, but then the card around it is hidden.
        _links.Text =
            apple && google ? "Linked with Apple and Google"
            : apple ? "Linked with Apple"
            : "Linked with Google";
        _appleDisconnect.On = apple;
        // The Disconnect button starts at 470 and ends at 676, which overlaps this switch at 584.
        // With both accounts linked, only the button is shown.
        _googleToggle.Node.On = google && !apple;
        // Closes the gap if the card of links is hidden. The card ends at 1012 + 96 = 1108 and the
        // password card at 700 + 292 = 992; 32 below them gives 1140 or 1024.
        _saveButton.Node.At(Look.Margin, apple || google ? 1140 : 1024, Look.Content, 96);
        // Has to stay last: filling the fields above may raise their change events, which would
        // leave Save enabled with nothing to save.
        Changed = false;
    }

    public void ShowInfo(string message)
    {
        _infoLabel.Text = message;
        // Stops a fade-out that is still running, because its end would switch the card off again
        // just after it was opened.
        Tweens.Kill(_infoGroup);
        _infoGroup.Node.On = true;
        _infoGroup.Alpha = 0;
        _infoGroup.FadeTo(1, FadeTime);
    }

    public void HideInfo()
    {
        Tweens.Kill(_infoGroup);
        // The node is switched off only when the fade ends, so the card remains visible while it
        // disappears.
        _infoGroup.FadeTo(0, FadeTime).OnEnd(() => _infoGroup.Node.On = false);
    }

    /// <summary>
    /// Changes the first character only: "anna" becomes "Anna", and "mcKay" becomes "McKay". The
    /// length check keeps text[0] from failing on an empty string.
    /// </summary>
    public static string FirstLetterToUpper(string text) =>
        text.Length < 2 ? text.ToUpperInvariant() : char.ToUpperInvariant(text[0]) + text[1..];

    /// <summary>
    /// Stops at the first problem and tells the player about that one. It also has a side effect:
    /// the trimmed and capitalised name is written back to the field, which Save reads later. A
    /// name of spaces passes the first check, but is then too short.
    /// </summary>
    public bool ValidateData()
    {
        if (Username.Length == 0)
            return Refuse("Please Enter Username");
        Username = FirstLetterToUpper(Username.Trim());
        if (Username.Length < ShortestName)
            return Refuse("Name is too short.\nTry again");
        // Compare with the repetition: a typing error in a new password would lock the player out.
        if (Password != ConfirmPassword)
            return Refuse("Please enter matching passwords");
        // An empty address is accepted, because an account can exist without one.
        return Email.Length == 0 || EmailUtilities.IsValidEmail(Email) || Refuse("Please Enter Valid Email");
    }

    /// <summary>
    /// Returns false so that a check can show its message and fail in a single expression.
    /// </summary>
    private bool Refuse(string reason)
    {
        Tell(reason);
        return false;
    }

    public void OnClick_Save()
    {
        if (_saveButton.Busy || !ValidateData())
            return;
        // The question is needed only for a different address on a server other than the built-in
        // one. An empty or unchanged address is saved directly.
        if (Email.Length == 0 || Email == _connectionManager.emailAddress || NakamaSettings.Instance.servesItself)
        {
            Save(null);
            return;
        }
        // Ask first: a stranger could talk a child into entering the stranger's address, then have a new password sent to it.
        _signalBus.Fire(
            new QueryAlertSignal(
                $"Is this your address?\n\n{Label.Literal(Email)}\n\nAnyone who reads its mail can take your account. Only enter your own address or your parents'.",
                "Yes",
                "No",
                answer =>
                {
                    // Answers are the index of the button, so 0 is "Yes". Busy is checked again
                    // because time has passed since the tap, and a second request must not start
                    // beside a running one.
                    if (answer == 0 && !_saveButton.Busy)
                        Save(null);
                },
                popup => popup.SetDismissable()
            )
        );
    }

    /// <summary>
    /// Sends the fields as they are at this moment. The first attempt passes null; after
    /// PasswordNeeded the popup calls this method again with what the player entered. The address
    /// is claimed from another account only if it still equals the one noted in TellTaken, so
    /// editing it afterwards withdraws the claim.
    /// </summary>
    private void Save(string? currentPassword)
    {
        _saveButton.Busy = true;
        _connectionManager.UpdateDetails(
            Username,
            EmailUtilities.SafeMailAddress(Email),
            Gender,
            null,
            Password,
            () =>
            {
                _saveButton.Busy = false;
                // The player may have opened another screen meanwhile.
                if (_displayManager.CurrentPanel == this)
                    _displayManager.Pop();
            },
            error =>
            {
                // Cleared before the error is examined, so that the player can try again after
                // each kind of failure.
                _saveButton.Busy = false;
                if (error is Error.PasswordNeeded)
                {
                    // A password that was already sent and still led here was not accepted, so the
                    // popup is told that it asks again.
                    _displayManager.OpenPopup<CurrentPasswordPopup>().Ask(Save, again: currentPassword != null);
                    return;
                }
                // The refusal is recognised by its type or by the upper-case word in the raw
                // reply; the comparison is case-sensitive.
                var taken = error is Error.UsernameAlreadyTaken || error.originalJSON.Contains("TAKEN", StringComparison.Ordinal);
                if (taken)
                    TellTaken();
                else
                    _signalBus.TellWhyNot(error, Error.NoReply.readableDescription, safe: Refusals.MayCount);
            },
            currentPassword,
            takesAddress: Email == _takenAddress
        );
    }

    /// <summary>
    /// Says that another account has this address, and how its owner takes it back. The other player may have mistyped it or
    /// taken it on purpose.
    /// </summary>
    private void TellTaken() =>
        _signalBus.Fire(
            new QueryAlertSignal(
                "There is already an account with that email address. Try another",
                "Done",
                "Mail me a password",
                answer =>
                {
                    if (answer == 1)
                    {
                        // Nothing is saved yet. The note takes effect when the player enters the
                        // mailed password here and taps Save, which then passes takesAddress as
                        // true.
                        _takenAddress = Email;
                        ResetPasswordPopup.Open(
                            _displayManager,
                            _signalBus,
                            Email,
                            "This game sends no mail.",
                            "Please save it here as your new password, together with the address."
                        );
                    }
                },
                popup =>
                {
                    popup.SetDismissable();
                    popup.Add(
                        (
                            // A player on a new device starts as a guest, who may already have an account with this address.
                            _connectionManager.hasEmailAddress
                                ? ""
                                : "\nHave you played with it before? Then sign in:\nMenu, \"I have an account\".\n"
                        )
                            + "\nHas somebody else taken yours? Have a password mailed to it, and save that one here as your new password. "
                            + "Then the other account loses the address."
                    );
                }
            )
        );

    public void OnClick_DeleteAccount() =>
        _signalBus.Fire(
            new QueryAlertSignal(
                "Beware\nThis action is irreversible!\nAll your data will be lost.",
                "Delete My Account",
                "",
                answer =>
                {
                    // Starts without a password, and Delete asks for one only if the request calls
                    // for it.
                    if (answer == 0)
                        Delete(null);
                },
                popup =>
                {
                    popup.SetDismissable();
                    popup.Warn();
                }
            )
        );

    /// <summary>
    /// The second callback opens the popup, which calls this method again with the entered
    /// password. As in Save, a non-null password means that an earlier entry was not accepted.
    /// </summary>
    private void Delete(string? currentPassword) =>
        _connectionManager.DeleteAccount(
            currentPassword,
            () => _displayManager.OpenPopup<CurrentPasswordPopup>().Ask(Delete, again: currentPassword != null)
        );

    public void OnClick_LogOut()
    {
        // The built-in server signs this player in again without a password, so no warning is needed.
        if (NakamaSettings.Instance.servesItself)
        {
            LogOut();
            return;
        }
        // Show the saved address, so that the player notices a typing error. Without an address, no device may lead back to this
        // account.
        var advice = _connectionManager.hasEmailAddress
            ? $"You come back with\n{Label.Literal(_connectionManager.emailAddress)}\nand your password."
            : "Your account has no e-mail address. Add one here first, or you may lose your account.";
        _signalBus.Fire(
            new QueryAlertSignal(
                $"Log out?\n\n{advice}",
                "Yes",
                "No",
                answer =>
                {
                    if (answer == 0)
                        LogOut();
                },
                popup => popup.SetDismissable()
            )
        );
    }

    /// <summary>
    /// Control returns to the caller at the await, so the caller cannot tell when logging out has
    /// finished. The steps before it run at once.
    /// </summary>
    private async void LogOut()
    {
        RetryQueue.ForgetPlayer();
        _connectionManager.LoggedOutFlag = true;
        _signalBus.Fire<ZingwellReloadSignal>();
        // The connection is closed only after this call has completed.
        await _service.Logout();
        _service.Disconnect();
    }

    [Template]
    private static Node Build()
    {
        var page = Sky("AccountSettingsPanel");
        var panel = page.Add<AccountSettingsPanel>();
        page.Text("Your account", TextStyle.SmallTitle, 113, 36, 500, 48);
        AddBack(page);
        panel._face = Avatar.On(page.Put("Face", 313, 112, 124, 124), "avatars/default-player");

        var who = page.Put("Who", Look.Margin, 260, Look.Content, 420);
        who.AddBox(Styles.Card);
        panel._nameInput = Row(who, "Name", "Name", 28);
        panel._nameInput.Field.Limit = Limits.PlayerName.Typed;
        panel._emailInput = Row(who, "E-mail", "you@example.com", 156);
        panel._emailInfoButton = Info(who, 156);
        who.Text("Gender", TextStyle.Label, 32, 284, 400, 30).Tone(Look.Mist);
        panel._genderInfoButton = Info(who, 284);

        var secret = page.Put("Secret", Look.Margin, 700, Look.Content, 292);
        secret.AddBox(Styles.Card);
        panel._newPasswordInput = Row(secret, "New password", "Leave empty to keep it", 28);
        panel._confirmPasswordInput = Row(secret, "Once more", "The same again", 156);
        // Both fields hide their text, which is why the player has to type a new password twice.
        panel._newPasswordInput.Field.Password = panel._confirmPasswordInput.Field.Password = true;

        var links = page.Put("Links", Look.Margin, 1012, Look.Content, 96);
        links.AddBox(Styles.Card);
        panel._links = links.Text("", TextStyle.Strong, 32, 24, 420, 48).OneLine();
        panel._googleToggle = links.AddSwitch(584, 24);
        // The switch only displays the link; it cannot be operated.
        panel._googleToggle.Interactable = false;
        panel._appleToggle = links.AddSwitch(480, 24);
        panel._appleDisconnect = links.AddButton("Disconnect", ButtonKind.Secondary, 470, 14, 206, 64).Node;
        // The button must exist first, because OnCreate looks up its ClickReaction on the same
        // node.
        panel._appleDisconnect.Add<SocialDisconnectButton>();

        panel._saveButton = page.AddButton("Save", ButtonKind.Primary, Look.Margin, 1140, Look.Content, 96).OnSky();
        panel._logOutButton = page.AddButton("Log out", ButtonKind.Secondary, Look.Margin, 1424, 342, 72, MaterialIconKind.Logout);
        panel._deleteButton = page.AddButton("Delete My Account", ButtonKind.Destructive, 383, 1424, 342, 72);

        // Add the dropdown last, so that its open list covers the other controls.
        panel._genderDropdown = GenderDropdown.On(who.Put("Gender", 32, 318, 552, 72));

        // Lies over the password card, which starts at the same height, and is created after it.
        var info = page.Put("Info", Look.Margin, 700, Look.Content, 260);
        panel._infoGroup = info.Add<OpacityGroup>();
        info.AddBox(Styles.Paper);
        panel._infoLabel = info.Text("", TextStyle.Body, 36, 28, 540, 190).Tone(Look.Ink);
        panel._infoCloseButton = info.AddIconButton(MaterialIconKind.CloseThick, ButtonKind.Secondary, 610, 20, 64).Click;
        info.On = false;
        return page;
    }

    private static InputBox Row(Node card, string title, string hint, float y)
    {
        card.Text(title, TextStyle.Label, 32, y, 400, 30).Tone(Look.Mist);
        // The e-mail row is shorter to leave room for its information button: it ends at 32 + 552
        // = 584, and the button spans 600 to 668. Other rows end at 32 + 636 = 668, in line with
        // that button. The title decides this, so a renamed label must be changed here too.
        return card.AddInput(hint, 32, y + 34, title is "E-mail" ? 552 : 636);
    }

    private static RaisedButton Info(Node card, float y) =>
        card.AddIconButton(MaterialIconKind.Information, ButtonKind.Secondary, 600, y + 36, 68);
}

/// <summary>Unlinks an Apple or Google account. Warns first if that is the only way back to this account.</summary>
public sealed class SocialDisconnectButton : Component
{
    /// <summary>
    /// Index of the second button in the warning. Here "Cancel" comes first, so 0 does not confirm
    /// as it does in the account screen's questions.
    /// </summary>
    private const int Disconnect = 1;

    [Inject]
    private readonly IConnectionManager _connectionManager = null!;

    [Inject]
    private readonly ILocalUser _localUser = null!;

    [Inject]
    private readonly SignalBus _signalBus = null!;

    /// <summary>
    /// Key of the link in externalIds. The account screen keeps this default.
    /// </summary>
    public string SocialSystemId { get; set; } = "AP";

    protected override void OnCreate() => Node.Get<ClickReaction>()!.Clicked += OnClick;

    /// <summary>
    /// Asks only if the last link would go and no address is set. With two links, or with one link
    /// and an address, the link is cut at once.
    /// </summary>
    public void OnClick()
    {
        if (!_localUser.externalIds.ContainsKey(SocialSystemId))
        {
            _signalBus.Fire(new AlertSignal("Error: Social Connection does not exist").SetTimer(2));
        }
        else if (_localUser.externalIds.Count == 1 && _connectionManager.emailAddress.Length == 0)
        {
            _signalBus.Fire(
                new QueryAlertSignal(
                    "<b>Warning:</b> You are about to remove your only account link and have not set up an email and password. "
                        + "This may cause your account to be lost!\n\nDo you wish to proceed?",
                    "Cancel",
                    "Disconnect",
                    answer =>
                    {
                        if (answer == Disconnect)
                            CutLink();
                    }
                )
            );
        }
        else
        {
            CutLink();
        }
    }

    // The request reports no result. If the link remains, the next account details show it again.
    private void CutLink()
    {
        _connectionManager.DisconnectSocial(SocialSystemId);
        // Removed locally without waiting for a reply, and before the signal, so that its
        // receivers already see the shorter list. The account screen then refreshes, unless it has
        // unsaved changes.
        _localUser.externalIds.Remove(SocialSystemId);
        _signalBus.Fire(new PlayerProfileUpdateSignal { player = _localUser });
    }
}
