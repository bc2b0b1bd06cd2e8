namespace Velmora;

/// <summary>Asks for the current password before the account gets a new password or address, or is deleted.</summary>
[Screen("Account")]
public sealed class CurrentPasswordPopup : Popup
{
    [Inject]
    private readonly IConnectionManager _connectionManager = null!;

    private InputBox _passwordInput = null!;
    private RaisedButton _goOnButton = null!,
        _forgotButton = null!;
    private Action<string>? _goOn;

    protected override void OnStart()
    {
        base.OnStart();
        _goOnButton.Clicked += GoOn;
        _passwordInput.Field.Submitted += _ => GoOn();
        _forgotButton.Clicked += () =>
            ResetPasswordPopup.Open(_displayManager, _signalBus, _connectionManager.emailAddress, "This game sends no mail.");
    }

    /// <param name="again">The previous password was wrong.</param>
    public void Ask(Action<string> goOn, bool again)
    {
        _goOn = goOn;
        _passwordInput.Text = "";
        _passwordInput.Refuse(again ? "That was not it." : "");
        _passwordInput.Field.Select();
    }

    private void GoOn()
    {
        if (_passwordInput.Text.Length == 0)
            return;
        Close();
        _goOn?.Invoke(_passwordInput.Text);
    }

    [Template]
    private static Node Build()
    {
        var popup = PopupFrame.Build<CurrentPasswordPopup>(544, out var card);
        popup.AddClose();
        card.Text("Is it you?", TextStyle.Title.At(52), 48, 44, 530, 60);
        card.Text("Please type your current password.", TextStyle.Body, 48, 112, 554, 40).Tone(Look.Mist);
        popup._passwordInput = card.AddInput("Password", 48, 176, 554);
        popup._passwordInput.Field.Password = true;
        popup._goOnButton = card.AddButton("Go on", ButtonKind.Primary, 48, 308, 554, 88);
        popup._forgotButton = card.AddButton("I forgot my password", ButtonKind.Secondary, 48, 424, 554);
        return popup.Node;
    }
}
