namespace Velmora;

/// <summary>Asks a player without a name to play as a guest or to sign in.</summary>
[Screen("Account")]
public sealed class SignupPanel : AccountPanel
{
    private const float WidestWords = 580;

    [Inject]
    private readonly IConnectionManager _connectionManager = null!;

    [Inject]
    private readonly IService _service = null!;

    [Inject]
    private readonly ClientAnalytics _analytics = null!;

    [Inject]
    private readonly ILocalUser _localUser = null!;

    private RaisedButton _guestButton = null!;

    protected override void OnStart() => _guestButton.Clicked += OnClick_Guest;

    protected override void OnShow()
    {
        base.OnShow();
        _signalBus
            .Subscribe<PlayerProfileUpdateSignal>(signal =>
            {
                if (signal.player.isLocalPlayer)
                    ShowWho();
            })
            .In(UntilHidden);
        ShowWho();
    }

    /// <summary>
    /// The player who logged out can sign in again by e-mail. The built-in server is excluded: it cannot send a new password.
    /// </summary>
    private bool HasWayBack => _connectionManager.hasEmailAddress && !NakamaSettings.Instance.servesItself;

    private void ShowWho()
    {
        // After a log-out, the device may have signed in its own player again.
        var goesOn = _connectionManager.LoggedOutFlag && _service.authenticated && !HasWayBack && !string.IsNullOrEmpty(_localUser.name);
        var words = _guestButton.Label!;
        words.Text = goesOn ? $"Go on as {Label.Literal(_localUser.shortenedName)}" : "Play as a guest";
        words.Size = TextStyle.BigButton.Size;
        words.Size *= MathF.Min(1, WidestWords / words.Measure().X);
    }

    public void OnClick_Guest()
    {
        if (_connectionManager.LoggedOutFlag)
        {
            // Sign in first: only that shows which account belongs to this device. An account without an address would be lost
            // with the device id.
            if (!_service.authenticated)
                _connectionManager.AuthenticateWithDevice();
            else if (HasWayBack)
                StartAsNewPlayer();
            else
                GoOn();
            return;
        }
        _signalBus.Fire<LocalPlayerAttemptedGuestLoginSignal>();
        _displayManager.PushGeneric<GuestDetailsPanel>();
        _analytics.SendFtueEvent("SignUp", "Guest");
    }

    private void StartAsNewPlayer()
    {
        _guestButton.Busy = true;
        _connectionManager.StartAsNewPlayer();
    }

    private void GoOn()
    {
        _connectionManager.LoggedOutFlag = false;
        App.Scenes.All<MainSceneLoader>().FirstOrDefault()?.ShowFirstPanel();
        _analytics.SendFtueEvent("SignUp", "Login");
    }

    [Template]
    private static Node Build()
    {
        var panel = Build<SignupPanel>(
            "helpers/red-panda-greeting",
            "Who is playing?",
            "Keep your coins, your scores and your friends.",
            300,
            out var card,
            back: false
        );
        panel._guestButton = card.AddButton("Play as a guest", ButtonKind.Primary, 36, 48, 628, 96);
        card.AddButton("I have an account", ButtonKind.Secondary, 36, 168, 628, 88)
            .Leads(InjectedNavigationButton.ActionType.Push, typeof(EmailSignInPanel));
        return panel.Node;
    }
}
