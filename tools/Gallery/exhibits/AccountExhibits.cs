/*
 * Opens account screens and brings them into a state that otherwise needs typing, taps or an error
 * from the server. Open and ScreenStage.Open build a new scene and replace the static Player,
 * Server and Scope, so an exhibit changes these after opening and before the step that reads them.
 * Questions come up either through the panel's own click handler or as a signal fired by Ask.
 * Flags needs no scene and draws straight onto the page.
 */
using Engine;
using NSubstitute;

namespace Velmora.Gallery;

/// <summary>Account screens with entered data, messages and errors.</summary>
internal static class AccountExhibits
{
    [Exhibit("account/portraits", After = 2)]
    private static void Portraits(Node page)
    {
        var panel = Open<ChangePhotoPanel>();
        // The button is looked up by its label only when the timer fires, so First throws if that
        // text changes.
        App.Timers.After(
            0.1,
            () => panel.Node.FindChildren<RaisedButton>().First(slab => slab.Text == "Pick a portrait").Click.OnPointerClick(null)
        );
    }

    [Exhibit("account/logged-out", After = 1)]
    private static void LoggedOut(Node page)
    {
        var screens = ScreenStage.Open();
        // The long name and the flag are set between opening the scene and showing the panel, so
        // they are in place when the panel comes up.
        ScreenStage.Player.shortenedName.Returns("Rindfleischetikettierungsgesetz");
        ScreenStage.Scope.Get<IConnectionManager>().LoggedOutFlag = true;
        screens.SetRootPanelGeneric<SignupPanel>(animate: false);
    }

    [Exhibit("account/gender-new", After = 1)]
    private static void GenderNew(Node page) => OpenGenders<GuestDetailsPanel>();

    [Exhibit("account/gender", After = 1)]
    private static void Gender(Node page) => OpenGenders<AccountSettingsPanel>();

    /// <summary>
    /// Opens the panel and then clicks its dropdown a moment later. Single demands exactly one
    /// DropdownWidget in the panel: a second one makes both gender exhibits throw.
    /// </summary>
    private static void OpenGenders<T>()
        where T : AppPanel
    {
        var panel = Open<T>();
        App.Timers.After(
            0.1,
            () => panel.Node.FindChildren<DropdownWidget>().Single().Node.FindChild<ClickReaction>(true)!.OnPointerClick(null)
        );
    }

    [Exhibit("account/first-photo", After = 1)]
    private static void FirstPhoto(Node page)
    {
        var screens = ScreenStage.Open();
        // The flag is set on the panel before it becomes the root, so that it already holds when
        // the panel is shown.
        screens.FindPanel<ChangePhotoPanel>().CreatingAccount = true;
        screens.SetRootPanelGeneric<ChangePhotoPanel>(animate: false);
    }

    [Exhibit("account/new-profile", After = 4.2, Of = typeof(CreateProfilePanel))]
    private static void NewProfile(Node page)
    {
        // The preferences move to memory before the scene opens, so code that reads them while
        // opening gets this store and not the one used before.
        VelmoraPrefs.Store = new MemoryPreferences();
        Wallet.Coins.LastServerValue = 250;
        Wallet.Gems.LastServerValue = 20;
        ScreenStage.Open().SetRootPanelGeneric<CreateProfilePanel>(animate: false);
    }

    [Exhibit("account/question-delete", After = 1)]
    private static void Delete(Node page) => Open<AccountSettingsPanel>().OnClick_DeleteAccount();

    [Exhibit("account/wrong-password", After = 1)]
    private static void WrongPassword(Node page)
    {
        Open<AccountSettingsPanel>();
        ScreenStage.Scope.Get<DisplayManager>().OpenPopup<CurrentPasswordPopup>().Ask(_ => { }, again: true);
    }

    [Exhibit("account/question-sent", After = 1)]
    private static void Sent(Node page) =>
        Ask(
            new(
                "We've sent a password reset email to:\nmei.with.a.long.name@example.com\n\nPlease sign in with your new password.",
                "Done",
                "Contact us",
                null
            )
        );

    [Exhibit("account/question-taken", After = 1)]
    private static void Taken(Node page)
    {
        var panel = Open<AccountSettingsPanel>();
        panel.Email = "mei@example.com";
        // WhenForAnyArgs ignores the nulls, so any call of UpdateDetails matches. Do then runs the
        // error callback inside that call, which means the rejection arrives while OnClick_Save is
        // still running. The rule must therefore be set before the click.
        ScreenStage
            .Scope.Get<IConnectionManager>()
            .WhenForAnyArgs(account => account.UpdateDetails(null, null, null, null, null))
            .Do(call => call.Arg<Action<Error>>()(new Error.UsernameAlreadyTaken("{}")));
        panel.OnClick_Save();
    }

    [Exhibit("account/picture-files", After = 1, Of = typeof(PictureFilesPopup))]
    private static void Files(Node page)
    {
        Open<AccountSettingsPanel>();
        ScreenStage.Scope.Get<DisplayManager>().OpenPopup<PictureFilesPopup>().Pick(_ => { }, () => { });
    }

    [Exhibit("account/question-address", After = 1)]
    private static void NewAddress(Node page)
    {
        var panel = Open<AccountSettingsPanel>();
        panel.Email = "mei.with.a.long.name@example.com";
        panel.OnClick_Save();
    }

    [Exhibit("account/question-log-out", After = 1)]
    private static void LogOut(Node page)
    {
        var panel = Open<AccountSettingsPanel>();
        // Replaces the address that ScreenStage set. The panel is already open, so these answers
        // are meant for what OnClick_LogOut asks.
        ScreenStage.Scope.Get<IConnectionManager>().emailAddress.Returns("mei.with.a.long.name@example.com");
        ScreenStage.Scope.Get<IConnectionManager>().hasEmailAddress.Returns(true);
        panel.OnClick_LogOut();
    }

    [Exhibit("account/question-unlink", After = 1)]
    private static void Unlink(Node page)
    {
        var panel = Open<AccountSettingsPanel>();
        ScreenStage.Player.externalIds["AP"] = "id";
        ScreenStage.Player.IsAppleConnected.Returns(true);
        ScreenStage.Scope.Get<IConnectionManager>().emailAddress.Returns("");
        // The panel was shown before the player got the Apple link, so it is refreshed first and
        // only then searched for the disconnect button.
        panel.UpdateUI();
        panel.Node.FindChild<SocialDisconnectButton>(true)!.OnClick();
    }

    [Exhibit("account/question-photos", After = 1)]
    private static void Photos(Node page) => Ask(new(ImagePickerButton.Denied, "Ok", "", null, popup => popup.SetDismissable()));

    /// <summary>
    /// Each call starts a new scene, so whatever was set on the earlier player or account is gone
    /// afterwards.
    /// </summary>
    private static T Open<T>()
        where T : AppPanel => ScreenStage.Open().SetRootPanelGeneric<T>(animate: false);

    /// <summary>
    /// The panel must be opened first: Signals belongs to the scope of the current scene, and a
    /// signal fired earlier would go to the previous one.
    /// </summary>
    private static void Ask(QueryAlertSignal question)
    {
        Open<EmailSignInPanel>();
        ScreenStage.Signals.Fire(question);
    }

    [Exhibit("kit/flags")]
    private static void Flags(Node page)
    {
        page.Ground();
        var i = 0;
        foreach (var country in Flag.Countries)
        {
            // Ten flags to a row, 73 apart across and 63 down. The flag with i = 23 lands in
            // column 3 of row 2, at x = 14 + 219 = 233 and y = 14 + 126 = 140.
            page.Put(country, 14 + i % 10 * 73, 14 + i / 10 * 63, 66, 44).Add<Flag>().Country = country;
            i++;
        }
    }

    [Exhibit("account/own-photo", After = 2, Of = typeof(ImageUploadPanel))]
    private static void OwnPhoto(Node page)
    {
        // Draws its own 900 by 600 photo and saves it as a file, so that the panel loads a picture
        // from disk without one having to be supplied.
        var file = Path.Combine(Path.GetTempPath(), "velmora-gallery", "photo.png");
        var face = new Node("Photo");
        face.Box.Size = new(900, 600);
        face.AddBox(Styles.Tile(Pair.Friends, 0));
        face.Sprite("avatars/tariq", 260, 60, 500, 500);
        Renderer.SavePng(file, 1, face);
        face.Destroy();
        ScreenStage.Open().SetRootPanelGeneric<ImageUploadPanel>(animate: false).LoadImage(file, _ => { });
        // LoadImage gets an empty callback, so nothing here learns when loading ends; waiting
        // takes its place.
        Read();
    }

    // Wait in real time while the app reads the files.
    private static void Read() => App.Host.StepWhileWaiting(() => false, 0.5);
}
