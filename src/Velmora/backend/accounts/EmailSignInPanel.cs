using System.Numerics;

namespace Velmora;

[Screen("Account")]
public sealed class EmailSignInPanel : AccountPanel
{
    [Inject]
    private readonly IConnectionManager _connectionManager = null!;

    private InputBox _emailInput = null!,
        _passwordInput = null!;
    private Node _logo = null!;
    private RaisedButton _signInButton = null!,
        _forgotButton = null!;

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
        _signalBus
            .Subscribe<PlayerProfileUpdateSignal>(signal =>
            {
                if (signal.player.isLocalPlayer)
                    _passwordInput.Text = "";
            })
            .In(UntilHidden);
    }

    public bool ValidateData() => _signalBus.ReadAddress(_emailInput.Text) != null;

    private void SignIn()
    {
        if (_signalBus.ReadAddress(_emailInput.Text) is not { } address)
            return;
        var loading = _signalBus.ShowLoading();
        _connectionManager.SignInWithEmail(
            address,
            _passwordInput.Text,
            () =>
            {
                loading.Close();
                MoveToNextPanel();
            },
            why =>
                loading.Close(
                    true,
                    () =>
                    {
                        _logo.PunchPlace(new Vector2(12, 12), 1);
                        // Use the same text for a wrong address and a wrong password. Otherwise anyone could find out which
                        // addresses have an account.
                        if (why.IsTooOften || why.IsNoReply)
                            _signalBus.TellWhyNot(why);
                        else
                            Tell("Email and password do not match.\nPlease try again.");
                        _passwordInput.Field.SelectAll();
                    }
                )
        );
    }

    public void MoveToNextPanel() => _displayManager.GoHome();

    public void ResetPassword() =>
        ResetPasswordPopup.Open(
            _displayManager,
            _signalBus,
            _emailInput.Text,
            "This game sends no mail.\n\"Play as a guest\" brings you back."
        );

    [Template]
    private static Node Build()
    {
        var panel = Build<EmailSignInPanel>("helpers/robot-greeting", "Welcome back", "Your games have missed you.", 510, out var card);
        panel._logo = panel.Node.Children.First(child => child.Name == "helpers/robot-greeting");
        panel._emailInput = card.AddInput("E-mail", 36, 44, 628);
        panel._passwordInput = card.AddInput("Password", 36, 148, 628);
        panel._passwordInput.Field.Password = true;
        panel._signInButton = card.AddButton("Sign in", ButtonKind.Primary, 36, 266, 628, 96);
        panel._forgotButton = card.AddButton("I forgot my password", ButtonKind.Secondary, 36, 388, 628);
        return panel.Node;
    }
}
