using System.Numerics;

namespace Velmora;

/// <summary>Signs in with an e-mail address and a password.</summary>
[Screen("Account")]
public sealed class EmailSignInPanel : AccountPanel
{
    [Inject] private readonly IConnectionManager _connectionManager = null!;

    private InputBox _emailInput = null!, _passwordInput = null!;
    private Node _logo = null!;
    private Slab _signInButton = null!, _forgotButton = null!;

    protected override void OnStart()
    {
        _signInButton.Clicked += SignIn;
        _emailInput.Field.Submitted += _ => _passwordInput.Field.Select();
        _passwordInput.Field.Submitted += _ => SignIn();
        _forgotButton.Clicked += ResetPassword;
    }

    protected override void OnShow()
    {
        _passwordInput.Text = "";
        _emailInput.Field.Select();
        _signalBus.Subscribe<PlayerProfileUpdateSignal>(signal =>
        {
            if (signal.player.isLocalPlayer) _passwordInput.Text = "";
        }).In(UntilHidden);
    }

    public bool ValidateData() => _signalBus.ReadAddress(_emailInput.Text) != null;

    private void SignIn()
    {
        if (_signalBus.ReadAddress(_emailInput.Text) is not { } address) return;
        var loading = _signalBus.ShowLoading();
        _connectionManager.SignInWithEmail(address, _passwordInput.Text, () =>
        {
            loading.Close();
            MoveToNextPanel();
        }, _ => loading.Close(true, () =>
        {
            _logo.PunchPlace(new Vector2(12, 12), 1);
            Tell("Email and password do not match.\nPlease try again.");
            _passwordInput.Field.SelectAll();
        }));
    }

    public void MoveToNextPanel() => _displayManager.GoHome();

    public void ResetPassword()
    {
        var popup = _displayManager.OpenPopup<ResetPasswordPopup>();
        if (!string.IsNullOrWhiteSpace(_emailInput.Text)) popup.Email = _emailInput.Text;
    }

    [Template("Injected/Panels/Account/EmailSignInPanel")]
    private static Node Build()
    {
        var panel = Build<EmailSignInPanel>("helpers/robot-greeting", "Welcome back", "Your games have missed you.", 510, out var card);
        panel._logo = panel.Node.Children.First(child => child.Name == "helpers/robot-greeting");
        panel._emailInput = card.AddInput("E-mail", 36, 44, 628);
        panel._passwordInput = card.AddInput("Password", 36, 148, 628);
        panel._passwordInput.Field.Password = true;
        panel._signInButton = card.AddSlab("Sign in", SlabKind.Primary, 36, 266, 628, 96);
        panel._forgotButton = card.AddSlab("I forgot my password", SlabKind.Secondary, 36, 388, 628);
        return panel.Node;
    }
}

/// <summary>Has a new password sent to the player's address.</summary>
[Screen("Account")]
public sealed class ResetPasswordPopup : Popup
{
    [Inject] private readonly IConnectionManager _connectionManager = null!;

    private InputBox _emailInput = null!;
    private Slab _resetButton = null!;

    public string Email
    {
        set
        {
            _emailInput.Text = value;
            _emailInput.Field.SelectAll();
        }
    }

    protected override void OnStart()
    {
        base.OnStart();
        _resetButton.Clicked += ResetPassword;
        _emailInput.Field.Submitted += _ => ResetPassword();
    }

    protected override void OnShow()
    {
        base.OnShow();
        _emailInput.Field.Select();
    }

    public bool ValidateData() => _signalBus.ReadAddress(_emailInput.Text) != null;

    public void ResetPassword()
    {
        if (_signalBus.ReadAddress(_emailInput.Text) is not { } address) return;
        var loading = _signalBus.ShowLoading();
        _connectionManager.ResetPassword(address, () => loading.Close(false, ShowSent), _ => loading.Close(false, () =>
            _signalBus.Fire(new AlertSignal("Error: Email not found", () => _emailInput.Text = "").SetTimer(2))));
    }

    private void ShowSent() => _signalBus.Fire(new QueryAlertSignal(
        "We've sent a password reset email to:\n" + _emailInput.Text + "\n\nPlease sign in with your new password.", "Done", "", _ => Close()));

    [Template("Injected/Panels/Account/ResetPasswordPopup")]
    private static Node Build()
    {
        var popup = PopupFrame.Build<ResetPasswordPopup>(444, out var card);
        popup._openType = OpenType.Push;
        popup.AddClose();
        card.Text("New password", TextStyle.Title.At(52), 48, 44, 530, 60);
        card.Text("Where shall we send it?", TextStyle.Body, 48, 112, 554, 40).Tone(Look.Mist);
        popup._emailInput = card.AddInput("E-mail", 48, 176, 554);
        popup._resetButton = card.AddSlab("Send it", SlabKind.Primary, 48, 308, 554, 88);
        return popup.Node;
    }
}
