/*
 * Asks for an e-mail address and has the server send a new password to it. Callers use the static
 * Open, which shows only a message on the built-in server and otherwise opens the popup with their
 * address and closing hint. The button and the submitted field both lead to ResetPassword, which
 * checks the address, shows a loading state and ends in ShowSent or TellWhyNot.
 */
using System.Numerics;

namespace Velmora;

/// <summary>Sends a new password to the player's e-mail address.</summary>
[Screen("Account")]
public sealed class ResetPasswordPopup : Popup
{
    [Inject]
    private readonly IConnectionManager _connectionManager = null!;

    private const string SignIn = "Please sign in with your new password.";

    private InputBox _emailInput = null!;
    private RaisedButton _resetButton = null!;
    private string _next = SignIn;

    public string Email
    {
        set
        {
            _emailInput.Text = value;
            // Select the whole text, so that typing replaces a prefilled address at once.
            _emailInput.Field.SelectAll();
        }
    }

    /// <param name="noMail">Message for players on the built-in server, which sends no e-mail.</param>
    /// <param name="next">Tells the player what to do with the new password.</param>
    public static void Open(DisplayManager screens, SignalBus signals, string email, string noMail, string next = SignIn)
    {
        if (NakamaSettings.Instance.servesItself)
        {
            signals.Fire(new QueryAlertSignal(noMail, "Done", "", null));
            return;
        }
        var popup = screens.OpenPopup<ResetPasswordPopup>();
        popup._next = next;
        // A blank address leaves the field as it is.
        if (!string.IsNullOrWhiteSpace(email))
            popup.Email = email;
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
        // Without a readable address no request is sent, and the popup stays open for a
        // correction.
        if (_signalBus.ReadAddress(_emailInput.Text) is not { } address)
            return;
        var loading = _signalBus.ShowLoading();
        // The follow-up is handed to Close instead of being called directly, so the loading state
        // is ended on both paths before a message appears.
        _connectionManager.ResetPassword(address, () => loading.Close(false, ShowSent), why => loading.Close(false, () => TellWhyNot(why)));
    }

    private void TellWhyNot(Error why)
    {
        // Here the error can only concern the address, since no password was sent, so it gets its
        // own text. The field is emptied through the alert's callback.
        if (why is Error.InvalidNameOrPassword)
            _signalBus.Fire(new AlertSignal("Error: Email not found", () => _emailInput.Text = "").SetTimer(2));
        else
            _signalBus.TellWhyNot(why);
    }

    private void ShowSent() =>
        _signalBus.Fire(
            new QueryAlertSignal(
                "We've sent a password reset email to:\n" + _emailInput.Text + "\n\n" + _next,
                "Done",
                "Contact us",
                answer =>
                {
                    Close();
                    // Offer support: the saved address may contain a typing error.
                    if (answer == 1)
                        _displayManager.OpenPopup<ContactUsPopup>();
                }
            )
        );

    [Template]
    private static Node Build()
    {
        var popup = PopupFrame.Build<ResetPasswordPopup>(444, out var card);
        popup._openType = OpenType.Push;
        popup.AddClose();
        card.Text("New password", TextStyle.Title.At(52), 48, 44, 530, 60);
        card.Text("Where shall we send it?", TextStyle.Body, 48, 112, 554, 40).Tone(Look.Mist);
        popup._emailInput = card.AddInput("E-mail", 48, 176, 554);
        popup._resetButton = card.AddButton("Send it", ButtonKind.Primary, 48, 308, 554, 88);
        return popup.Node;
    }
}
