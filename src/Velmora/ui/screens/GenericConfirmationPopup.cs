/*
 * Asks a question with two buttons and runs the action that belongs to the pressed one. Build
 * creates the node and the buttons, OnStart wires them to Choose, and Setup fills in the texts and
 * actions. Hiding the popup drops both actions, so Setup has to run again before each new use.
 */
using Engine;

namespace Velmora;

/// <summary>A popup with a title, a sentence and two buttons, which call the actions of the sender.</summary>
public class GenericConfirmationPopup : BaseAlertPopup
{
    public sealed class Factory : Factory<GenericConfirmationPopup>;

    private RaisedButton _buttonOne = null!,
        _buttonTwo = null!;
    private Action? _confirm,
        _decline;

    protected override void OnStart()
    {
        base.OnStart();
        _buttonOne.Clicked += () => Choose(_confirm);
        _buttonTwo.Clicked += () => Choose(_decline);
    }

    // Keeps the dismiss button as the template has set it.
    protected override void OnShow() { }

    private void Choose(Action? action)
    {
        // The action comes in as an argument, so it survives OnHide clearing the fields while the
        // popup closes. A null action just closes the popup.
        Close();
        action?.Invoke();
    }

    protected override void OnHide()
    {
        base.OnHide();
        _confirm = _decline = null;
    }

    public void Setup(
        string title,
        string text,
        string confirmationButtonText,
        string declineButtonText,
        Action? confirmationPressed,
        Action? dismissPressed
    )
    {
        Setup(text);
        if (!string.IsNullOrEmpty(title))
            Say(title, text);
        AlertButtons.Show(_buttonOne, confirmationButtonText, _buttonTwo, declineButtonText);
        Fit(_buttonOne, _buttonTwo);
        (_confirm, _decline) = (confirmationPressed, dismissPressed);
    }

    [Template("Injected/Panels/Popups/GenericConfirmationPopup")]
    private static Node Build()
    {
        var popup = Frame<GenericConfirmationPopup>(out var card);
        (popup._buttonOne, popup._buttonTwo) = AlertButtons.Add(card);
        return popup.Node;
    }
}
