/*
 * Drives the account screens by taps and typed text against a substitute IConnectionManager, then
 * checks the alert, the current screen and the requests sent. Bind makes the substitute turn a
 * request into a line of text in _sent. For requests with callbacks, Answer passes the reply to
 * _deliver, which runs it at once unless a test replaces it. The reply reads _refusal and calls
 * the success or the error callback. A test therefore sets _refusal before the reply runs, acts on
 * a panel from Show, and steps the host so that popups and alerts can come and go before the next
 * check.
 */
using System.Net.Mail;
using NSubstitute.Core;

namespace Velmora.Tests;

public class AccountScreenTests : StageTests
{
    /// <summary>
    /// One line per recorded request, in order of sending. Tests read it with SingleOrDefault,
    /// which gives null when nothing was sent and fails when a request was sent twice.
    /// </summary>
    private readonly List<string> _sent = [];
    /// <summary>
    /// Null lets the next replies succeed. Any other value is handed to the error callback until
    /// the test changes it.
    /// </summary>
    private Error? _refusal;

    // Called with each reply. A test can delay it.
    private Action<Action> _deliver = answer => answer();
    private string _email = "";
    private IConnectionManager _account = null!;

    protected override void Bind(Bindings bindings)
    {
        _account = Substitute.For<IConnectionManager>();
        // The lambda reads _email at each access, so a test can still set the saved address after
        // Bind has run.
        _account.emailAddress.Returns(_ => _email);
        // The arguments only select the overload, because WhenForAnyArgs ignores their values. An
        // unlink is recorded but gets no reply.
        _account.WhenForAnyArgs(account => account.DisconnectSocial("")).Do(call => _sent.Add(call.Arg<string>()));
        _account.WhenForAnyArgs(account => account.SignInWithEmail(null!, "", null, null)).Do(call => Answer(call, $"{call[0]} {call[1]}"));
        _account
            .WhenForAnyArgs(account => account.UpdateDetails(null, null, null, null, null))
            .Do(call => Answer(call, $"{call[0]}|{call.Arg<MailAddress?>()?.Address}|{call[2]}|{call[4]}{call[7]}"));
        bindings.Instance(_account);
        bindings.Instance(Substitute.For<IIQXPManager>());
    }

    private void Answer(CallInfo call, string sent)
    {
        _sent.Add(sent);
        // The callbacks are found by type, so a method routed through here needs exactly one
        // Action and one Action<Error> parameter. Otherwise NSubstitute throws. Either may be
        // null.
        var (done, refused) = (call.Arg<Action?>(), call.Arg<Action<Error>?>());
        _deliver(() =>
        {
            // Read when the reply runs, not when the request is made. A test with a delayed reply
            // can thus still choose the outcome.
            if (_refusal == null)
                done?.Invoke();
            else
                refused?.Invoke(_refusal);
        });
    }

    /// <summary>
    /// Makes the panel the root without animation. The single step gives it one frame before the
    /// test looks for its controls.
    /// </summary>
    private T Show<T>()
        where T : AppPanel
    {
        var panel = Screens.SetRootPanelGeneric<T>(animate: false);
        Host.Step();
        return panel;
    }

    /// <summary>
    /// Matches the node name exactly, and Single fails if no box or more than one has it, so a
    /// renamed field breaks the tests at this point.
    /// </summary>
    private static InputField Field(AppPanel panel, string hint) =>
        panel.Node.FindChildren<InputBox>().Single(box => box.Node.Name == hint).Field;

    private void Press(AppPanel panel, string text) => Host.Tap(panel.Node, text);

    /// <summary>Saves the settings and confirms that the new address belongs to the player.</summary>
    private void SaveAndConfirm(AppPanel settings)
    {
        Press(settings, "Save");
        Host.StepFor(1);
        // Single fails if no question is open. Call this only for input that passes the checks and
        // changes the saved address, because other saves do not ask.
        Host.Tap(App.Scenes.All<QueryAlertPopup>().Single().Node, "Yes");
        Host.StepFor(0.5);
    }

    /// <summary>The saved address may contain a typing error.</summary>
    [Fact]
    public void A_player_who_gets_no_email_can_contact_support()
    {
        // Bind does not set up ResetPassword. Without this line neither callback would run and the
        // alert with "Contact us" would not follow.
        _account.WhenForAnyArgs(account => account.ResetPassword(null!, null, null)).Do(call => Answer(call, "mail"));
        var panel = Show<EmailSignInPanel>();
        Field(panel, "E-mail").Text = "mei@exmaple.com";
        Press(panel, "I forgot my password");
        Host.StepFor(1);
        Host.Tap(App.Scenes.All<ResetPasswordPopup>().Single().Node, "Send it");
        Host.StepFor(1);
        Host.Tap(App.Scenes.All<QueryAlertPopup>().Single().Node, "Contact us");
        Host.StepFor(2);
        Assert.Single(App.Scenes.All<ContactUsPopup>());
        // The contact popup has to take the place of the reset popup, not lie on top of it.
        Assert.Empty(App.Scenes.All<ResetPasswordPopup>());
    }

    [Fact]
    public void An_unknown_address_is_reported_and_cleared()
    {
        _refusal = Error.FromRLData(RLObject.FromJson("""{"DETAILS":"UNRECOGNISED"}""")!);
        _account.WhenForAnyArgs(account => account.ResetPassword(null!, null, null)).Do(call => Answer(call, "mail"));
        Show<EmailSignInPanel>();
        // The popup is opened directly and its address set in code, so the sign-in panel behind it
        // plays no part in the result.
        var popup = Screens.OpenPopup<ResetPasswordPopup>();
        popup.Email = "nobody@example.com";
        Host.StepFor(1);
        Host.Tap(popup.Node, "Send it");
        Host.StepFor(1);
        Assert.Equal("Error: Email not found", Alert);
        // The alert is checked first and the field later, which leaves time for the popup to react
        // to the refusal.
        Host.StepFor(3);
        Assert.Equal("", popup.Node.FindChild<InputBox>()!.Text);
    }

    [Fact]
    public void A_new_player_is_told_that_the_server_is_unreachable()
    {
        _refusal = Error.NoReply;
        var panel = Show<Welcome>();
        // The toggle is found by its position among the toggles of the panel, so reordering them
        // changes which one is tapped.
        Host.Tap(panel.Node.FindChildren<Toggle>()[1].Node);
        Press(panel, "Let's start");
        Assert.Equal("Hmm, connection error...\nPlease try again later.", Alert);
        // The wait lets the first alert pass. The second press must send again, which shows that a
        // failed attempt does not leave the button blocked.
        Host.StepFor(5);
        Press(panel, "Let's start");
        Assert.Equal(2, _sent.Count);
    }

    /// <summary>
    /// An empty name and a name of one character are stopped before anything is sent. " b" counts
    /// as two characters and is sent with its space, and "éva" gets a capital letter even though
    /// its first letter is not ASCII. Address and password stay empty, hence "Éva||Unknown|".
    /// </summary>
    [Theory]
    [InlineData("", "Please Enter Username", null)]
    [InlineData("a", "Name is to short.\nTry again", null)]
    [InlineData(" b", "", " b||Unknown|")]
    [InlineData("éva", "", "Éva||Unknown|")]
    public void A_guest_must_enter_a_valid_name(string name, string alert, string? sent)
    {
        var panel = Show<GuestDetailsPanel>();
        Field(panel, "Name").Text = name;
        Press(panel, "Continue");
        Assert.Equal(alert, Alert);
        Assert.Equal(sent, _sent.SingleOrDefault());
        if (sent != null)
            Assert.IsType<ChangePhotoPanel>(Screens.CurrentPanel);
    }

    /// <summary>
    /// An error with its own description is shown in those words, and the NoReply key gives the
    /// connection text. An error with neither is the one that counts as a wrong password, as the
    /// sign-in test below shows.
    /// </summary>
    [Theory]
    [InlineData("429", "There were too many attempts.", "There were too many attempts.")]
    [InlineData(nameof(Error.NoReply), "", "Connection error.\nPlease try again later.")]
    public void A_server_error_is_not_reported_as_a_wrong_password(string key, string reason, string told)
    {
        var panel = Show<EmailSignInPanel>();
        (Field(panel, "E-mail").Text, Field(panel, "Password").Text) = ("mei@example.com", "secret");
        _refusal = new() { errorKey = key, readableDescription = reason };
        Press(panel, "Sign in");
        Host.StepFor(0.6);
        Assert.Equal(told, Alert);
    }

    [Fact]
    public void The_loading_popup_closes_after_any_reply_to_a_sign_in()
    {
        var panel = Show<EmailSignInPanel>();
        Field(panel, "E-mail").Text = "nobody";
        Press(panel, "Sign in");
        // The invalid address is stopped on the device. The list at the end proves it, since it
        // holds just the two later attempts.
        Assert.Equal("Please Enter Valid Email", Alert);
        Host.StepFor(3);
        Field(panel, "E-mail").Text = "mei@example.com";
        Field(panel, "Password").Text = "secret";
        // An Error without key and description stands for credentials that do not match.
        _refusal = new();
        Press(panel, "Sign in");
        Host.StepFor(0.6);
        Assert.Equal("Email and password do not match.\nPlease try again.", Alert);
        Assert.Equal("secret", Field(panel, "Password").Text);
        Host.StepFor(3);
        // The fields are not filled in again. The same text can be sent a second time because the
        // refusal left the password in place.
        _refusal = null;
        Press(panel, "Sign in");
        Host.StepFor(2);
        Assert.Null(Screens.CurrentPopup);
        Assert.IsType<AsyncGamesPanel>(Screens.CurrentPanel);
        Assert.Equal(["mei@example.com secret", "mei@example.com secret"], _sent);
    }

    [Fact]
    public void The_keyboard_is_enough_to_sign_in()
    {
        Show<EmailSignInPanel>();
        // Nothing is tapped first, so this works only if the panel gives the e-mail field the
        // focus when it opens.
        Host.Keyboard.Type("mei@example.com");
        Host.Keyboard.KeyDown(Key.Tab);
        Host.Keyboard.Type("sec");
        // Shift+Tab returns to the e-mail field, and Enter there moves on to the password instead
        // of sending. The typing must continue behind "sec", so that "ret" completes "secret".
        Host.Keyboard.KeyDown(Key.Tab, shift: true);
        Host.Keyboard.KeyDown(Key.Enter);
        Host.Keyboard.Type("ret");
        Host.Keyboard.KeyDown(Key.Enter);
        // Set after Enter but before the first step. The key press must therefore be handled
        // during the steps, otherwise the sign-in would succeed.
        _refusal = new();
        Host.StepFor(4);
        // After a refusal, the password is selected, so that typing replaces it.
        Host.Keyboard.Type("other");
        Host.Keyboard.KeyDown(Key.Enter);
        Host.Step();
        Assert.Equal(["mei@example.com secret", "mei@example.com other"], _sent);
    }

    /// <summary>
    /// Without a link the click reports an error. With "AP" alone and no address, a warning appears
    /// and nothing is cut. A saved address or a second link such as "GP" leaves another way to sign
    /// in, so "AP" is cut at once.
    /// </summary>
    [Theory]
    [InlineData("", "", "Error: Social Connection does not exist", null)]
    [InlineData("AP", "", "<b>Warning:</b> You are about to remove your only account link", null)]
    [InlineData("AP", "mei@example.com", "", "AP")]
    [InlineData("AP GP", "", "", "AP")]
    public void Unlinking_the_last_sign_in_method_needs_a_confirmation(string linked, string email, string says, string? cut)
    {
        // Splitting an empty string gives one empty entry. Without the option, the first row would
        // store a link with an empty key.
        foreach (var system in linked.Split(' ', StringSplitOptions.RemoveEmptyEntries))
            Player.externalIds[system] = "id";
        Player.IsAppleConnected.Returns(_ => Player.externalIds.ContainsKey("AP"));
        _email = email;
        var panel = Show<AccountSettingsPanel>();
        var button = panel.Node.FindChild<SocialDisconnectButton>(true)!;
        Assert.Equal(linked.Contains("AP"), button.Node.OnInTree);
        // Called directly, because in the first row the button is not in the tree and could not be
        // tapped.
        button.OnClick();
        Assert.StartsWith(says, Alert);
        Assert.Equal(cut, _sent.SingleOrDefault());
        // The substitute records the unlink but removes no id, so the screen's own code has to
        // hide the button. After the warning it stays.
        Assert.Equal(linked.Contains("AP") && cut == null, button.Node.OnInTree);
    }

    [Fact]
    public void After_a_log_out_the_guest_button_continues_as_the_previous_player()
    {
        // NSubstitute remembers a value set on a property, so the screens read this flag back and
        // the test can see them clear it.
        _account.LoggedOutFlag = true;
        Server.authenticated = false;
        Assert.Contains("Play as a guest", Show<SignupPanel>().Node.Texts());
        // Another root panel in between makes the sign-up panel open anew and choose its button
        // for the changed login state.
        Show<SocialPanel>();
        Server.authenticated = true;
        var panel = Show<SignupPanel>();
        Press(panel, "Go on as Mei");
        // Going on as the previous player uses up the flag and stays on the panel. At the next
        // visit the button offers guest play again, although the server is still authenticated.
        Assert.False(_account.LoggedOutFlag);
        Assert.Same(panel, Screens.CurrentPanel);
        Show<SocialPanel>();
        panel = Show<SignupPanel>();
        Host.StepFor(0.5);
        Press(panel, "Play as a guest");
        Assert.IsType<GuestDetailsPanel>(Screens.CurrentPanel);
    }

    /// <summary>
    /// The name is trimmed before its length is checked, so " e " is too short and " eva " becomes
    /// "Eva". The passwords must match with or without an address. In the last row the address
    /// equals the saved one, so no confirmation is expected.
    /// </summary>
    [Theory]
    [InlineData(" eva ", "", "x1", "x1", "", "Eva||Unknown|x1")]
    [InlineData("Eva", "", "x1", "x2", "Please enter matching passwords", null)]
    [InlineData(" e ", "", "", "", "Name is too short.\nTry again", null)]
    [InlineData("Eva", "eva@", "", "", "Please Enter Valid Email", null)]
    [InlineData("Eva", "eva@example.com", "x1", "x2", "Please enter matching passwords", null)]
    [InlineData("Eva", "eva@example.com", "x1", "x1", "", "Eva|eva@example.com|Unknown|x1")]
    [InlineData("Eva", "eva@example.com", "x1", "x1", "", "Eva|eva@example.com|Unknown|x1", "eva@example.com")]
    public void Settings_are_checked_before_they_are_sent(
        string name,
        string email,
        string password,
        string again,
        string alert,
        string? sent,
        string saved = ""
    )
    {
        _email = saved;
        var panel = Show<AccountSettingsPanel>();
        // Saving untouched settings must not send a request. It also must not block the save that
        // follows.
        Press(panel, "Save");
        Assert.Empty(_sent);
        (panel.Username, panel.Email, panel.Password, panel.ConfirmPassword) = (name, email, password, again);
        // The question about the address comes only when the input is valid and the address
        // differs from the saved one. In the other rows SaveAndConfirm would fail because there is
        // no popup.
        if (sent == null || email == _email)
            Press(panel, "Save");
        else
            SaveAndConfirm(panel);
        Assert.Equal(alert, Alert);
        Assert.Equal(sent, _sent.SingleOrDefault());
    }

    [Fact]
    public void A_refused_change_keeps_the_typed_text()
    {
        var panel = Show<AccountSettingsPanel>();
        panel.Email = "taken@example.com";
        // The refusal is recognised from the raw JSON, because no key or description is set here.
        _refusal = new() { originalJSON = """{"USERNAME":"TAKEN?"}""" };
        SaveAndConfirm(panel);
        Host.StepFor(1);
        var taken = App.Scenes.All<QueryAlertPopup>().Single();
        Assert.Contains(
            taken.Node.FindChildren<Label>(),
            text =>
                text.Text.StartsWith("There is already an account with that email address. Try another\n\nHave you played with it before?")
        );
        // The address may belong to the same player, so the alert offers a new password.
        Host.Tap(taken.Node, "Mail me a password");
        Host.StepFor(1);
        var mail = Assert.IsType<ResetPasswordPopup>(Screens.CurrentPopup);
        Assert.Contains(mail.Node.FindChildren<InputBox>(), input => input.Text == "taken@example.com");
        mail.Close();
        // A profile update may arrive while the player is typing. It must not put the stored
        // address back into the field.
        Signals.Fire(new PlayerProfileUpdateSignal { player = Player });
        Assert.Equal(("Mei", "taken@example.com"), (panel.Username, panel.Email));
        Host.StepFor(3);
        _refusal = null;
        SaveAndConfirm(panel);
        // The refused attempt and the repeated one. The second goes through the confirmation
        // again, since the address is still not saved.
        Assert.Equal(2, _sent.Count);
    }

    [Fact]
    public void A_late_reply_does_not_close_the_screen_that_was_opened_meanwhile()
    {
        Action answer = null!;
        // Keeps the reply instead of running it, so that the test decides when it arrives.
        _deliver = later => answer = later;
        var settings = Show<AccountSettingsPanel>();
        settings.Email = "new@example.com";
        SaveAndConfirm(settings);
        Show<Welcome>();
        var chat = Screens.PushGeneric<ChatPanel>(animate: false);
        // Runs the success callback of settings that are no longer shown. If it closed whatever
        // screen is on top, the chat would disappear.
        answer();
        Host.StepFor(1);
        Assert.Same(chat, Screens.CurrentPanel);
    }

    [Fact]
    public void The_current_password_is_requested_until_it_is_correct()
    {
        var panel = Show<AccountSettingsPanel>();
        panel.Email = "new@example.com";
        // This reply asks for the current password, so the settings open a popup instead of
        // showing an alert.
        _refusal = Error.FromRLData(RLObject.FromJson("""{"PASSWORD":"NEEDED"}""")!);
        SaveAndConfirm(panel);
        var popup = Assert.IsType<CurrentPasswordPopup>(Screens.CurrentPopup);
        // The array is built before the loop changes _refusal, so the first round keeps the
        // refusal and the second one succeeds.
        foreach (var (password, refusal) in new[] { ("a guess", _refusal), ("secret", null) })
        {
            Host.StepFor(1);
            _refusal = refusal;
            popup.Node.FindChild<InputBox>()!.Text = password;
            Host.Tap(popup.Node, "Go on");
            Host.StepFor(1);
            Assert.Equal(refusal != null, Screens.CurrentPopup == popup && popup.Node.Texts().Contains("That was not it."));
        }
        // Cutting off the common start leaves the password of each request: none at first, then
        // the wrong one, then the right one.
        Assert.Equal(["", "a guess", "secret"], _sent.Select(sent => sent["Mei|new@example.com|Unknown|".Length..]));
    }

    /// <summary>
    /// The times leave the screen at different stages. After 20 seconds it has already moved on to
    /// the games by itself, so the credit must not depend on how the player leaves.
    /// </summary>
    [Theory]
    [InlineData(0.5)]
    [InlineData(2.8)]
    [InlineData(4)]
    [InlineData(20)]
    public void The_first_coins_are_credited_exactly_once(double left)
    {
        (Wallet.Coins.PendingAmount, Wallet.Gems.PendingAmount) = (0, 0);
        (Wallet.Coins.LastServerValue, Wallet.Gems.LastServerValue) = (250, 0);
        // The second round repeats the visit with 250 coins already credited. The display must
        // start at 0 again and end at 250, not at 500.
        for (var i = 0; i < 2; i++)
        {
            Show<CreateProfilePanel>();
            Assert.Equal(0, Wallet.Coins.Value);
            Host.StepFor(left);
            if (left > 15)
                Assert.IsType<AsyncGamesPanel>(Screens.CurrentPanel);
            Screens.SetRootPanelGeneric<SocialPanel>(animate: false);
            Host.StepFor(3);
            Assert.Equal((250, 0), (Wallet.Coins.Value, Wallet.Gems.Value));
        }
    }

    [Fact]
    public void A_selected_portrait_becomes_the_players_photo()
    {
        var panel = Show<ChangePhotoPanel>();
        // Without a photo, Continue must ask for one instead of going on.
        Player.photoUrl = "";
        panel.OnClick_Continue();
        Assert.Equal("Choose Photo", Alert);
        Host.StepFor(3);
        Press(panel, "Pick a portrait");
        Host.StepFor(1);
        Press(panel, "Continue");
        Assert.Matches("/profileStockPhotos/[a-z]+\\.jpg$", Player.photoUrl);
    }

    [Fact]
    public void A_portrait_that_the_server_refuses_is_replaced_by_the_previous_one()
    {
        // The refusal comes by timer, after the call has returned, as from a real server. By then
        // the new portrait may already be set, and the screen has to restore the old address.
        _account
            .WhenForAnyArgs(account => account.UploadPhotoUrl(null, ""))
            .Do(call => App.Timers.After(0.02, () => call.Arg<Action<Error>>()(new Error { readableDescription = "Not this one." })));
        var before = Player.photoUrl;
        Show<SocialPanel>();
        Screens.PushGeneric<ChangePhotoPanel>();
        Host.StepFor(1);
        var panel = (ChangePhotoPanel)Screens.CurrentPanel!;
        Press(panel, "Pick a portrait");
        Host.StepFor(1);
        Press(panel, "Continue");
        Host.StepFor(0.5);
        Assert.Equal(("Not this one.", before), (Alert, Player.photoUrl));
    }

    [Fact]
    public void Portraits_can_be_browsed()
    {
        var panel = Show<ChangePhotoPanel>();
        Press(panel, "Pick a portrait");
        Host.StepFor(1);
        var browser = panel.Node.FindChild<BrowseStockPhotoWidget>()!;
        var faces = browser.Node.FindChildren<Avatar>();
        // Each portrait must be centred in its parent horizontally, within one unit.
        Assert.All(faces, face => Assert.Equal(face.Node.Parent!.WorldPosition.X, face.Node.WorldPosition.X, 1f));
        var first = browser.selectedURL;
        // The list was read once and is used by position: index 1 is the middle, 2 the next
        // portrait and 0 the previous one. The avatars must keep these places while browsing.
        Host.Tap(faces[2].Node);
        Host.StepFor(1);
        Assert.NotEqual(first, browser.selectedURL);
        Host.Tap(faces[0].Node);
        Host.StepFor(1);
        Assert.Equal(first, browser.selectedURL);
        // A swipe to the left shows the next portrait, like the right arrow.
        var middle = faces[1].Node.WorldPosition;
        Host.Drag(middle, middle with { X = middle.X - 200 });
        Host.StepFor(1);
        Assert.NotEqual(first, browser.selectedURL);
        Host.Drag(middle, middle with { X = middle.X + 200 });
        Host.StepFor(1);
        Assert.Equal(first, browser.selectedURL);
    }

    [Theory]
    [InlineData(true)]
    [InlineData(false)]
    public void The_photo_screen_leads_to_the_welcome_only_during_the_sign_up(bool signsUp)
    {
        // The player has already finished a round in both cases, so the way into the photo screen
        // has to decide where it leads, not the statistics.
        Player.basicMinigameStats.allTime.roundCount = 1;
        Show<SocialPanel>();
        // "Later" skips the name and continues the sign-up. The pushed panel lies above
        // SocialPanel and returns to it.
        if (signsUp)
            Press(Show<GuestDetailsPanel>(), "Later");
        else
            Screens.PushGeneric<ChangePhotoPanel>();
        Host.StepFor(1);
        var panel = Assert.IsType<ChangePhotoPanel>(Screens.CurrentPanel);
        Press(panel, "Pick a portrait");
        Host.StepFor(1);
        Press(panel, signsUp ? "Start Playing" : "Continue");
        Host.StepFor(1);
        Assert.IsType(signsUp ? typeof(CreateProfilePanel) : typeof(SocialPanel), Screens.CurrentPanel);
        // UploadPhotoUrl is not recorded in _sent, so this covers the sign-in, unlink and detail
        // requests.
        Assert.Empty(_sent);
    }

    [Fact]
    public void A_selected_country_is_reported_only_after_saving()
    {
        Player.country = "AE";
        var chosen = new List<string>();
        var popup = Screens.OpenPopup<CountryFlagPopup>(animate: false);
        // Registered once for three openings. The listener must survive both the closing without
        // saving and the first save.
        popup.NotifyOnSave(chosen.Add);
        Host.Step(2);
        Host.Tap(popup.Node.FindChildren<CountryFlagInfiniteWidget>().Single(flag => flag.Data == "ar").Node);
        popup.Close(false);
        Assert.Empty(chosen);
        foreach (var country in (string[])["ae", "ar"])
        {
            // The result is not needed: the loop goes on using the first popup, so OpenPopup has
            // to show the same instance again.
            Screens.OpenPopup<CountryFlagPopup>(animate: false);
            Host.Step(2);
            Host.Tap(popup.Node.FindChildren<CountryFlagInfiniteWidget>().Single(flag => flag.Data == country).Node);
            popup.OnClick_Save();
            Host.StepFor(1);
        }
        // "ae" is already the player's country, stored in capitals. Saving it unchanged is
        // reported too, in lower case.
        Assert.Equal(["ae", "ar"], chosen);
        Assert.Equal(231, Flag.Countries.Count);
    }
}
