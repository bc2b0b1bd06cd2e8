using System.Net.Mail;

namespace Velmora;

/// <summary>Asks a player without a name who they are: a guest, or someone with an account.</summary>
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

    private Slab _guestButton = null!;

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

    private void ShowWho()
    {
        // After a log-out this device has signed its own player in again.
        var isKnown = _connectionManager.LoggedOutFlag && _service.authenticated && !string.IsNullOrEmpty(_localUser.name);
        var words = _guestButton.Label!;
        words.Text = isKnown ? $"Go on as {Label.Literal(_localUser.shortenedName)}" : "Play as a guest";
        words.Size = TextStyle.BigButton.Size;
        words.Size *= MathF.Min(1, WidestWords / words.Measure().X);
    }

    public void OnClick_Guest()
    {
        if (_connectionManager.LoggedOutFlag)
        {
            // Whoever sits here now may be somebody else, and whose account this device leads to is known only when it has signed in. A game
            // that is its own server could mail nobody a new password.
            if (!_service.authenticated)
                _connectionManager.AuthenticateWithDevice();
            else if (_connectionManager.hasEmailAddress && !NakamaSettings.Instance.servesItself)
                AskForPassword(again: false);
            else
                GoOn();
            return;
        }
        _signalBus.Fire<LocalPlayerAttemptedGuestLoginSignal>();
        _displayManager.PushGeneric<GuestDetailsPanel>();
        _analytics.SendFtueEvent("SignUp", "Guest");
    }

    private void AskForPassword(bool again) =>
        _displayManager
            .OpenPopup<CurrentPasswordPopup>()
            .Ask(
                password =>
                    SignIn(
                        _connectionManager,
                        new MailAddress(_connectionManager.emailAddress),
                        password,
                        GoOn,
                        isWrong =>
                        {
                            if (isWrong)
                                AskForPassword(again: true);
                        }
                    ),
                again
            );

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
        panel._guestButton = card.AddSlab("Play as a guest", SlabKind.Primary, 36, 48, 628, 96);
        card.AddSlab("I have an account", SlabKind.Secondary, 36, 168, 628, 88)
            .Leads(InjectedNavigationButton.ActionType.Push, typeof(EmailSignInPanel));
        return panel.Node;
    }
}
