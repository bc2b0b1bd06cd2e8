using Engine;

namespace Velmora;

/// <summary>A title, a sentence, and two buttons that run what the sender gave them.</summary>
public class GenericConfirmationPopup : BaseAlertPopup
{
    public sealed class Factory : Factory<GenericConfirmationPopup>;

    private Label _titleText = null!;
    private Slab _buttonOne = null!,
        _buttonTwo = null!;
    private Action? _confirm,
        _decline;

    protected override void OnStart()
    {
        base.OnStart();
        _buttonOne.Clicked += () => Choose(_confirm);
        _buttonTwo.Clicked += () => Choose(_decline);
    }

    // The popup's own rule: its dismiss button stands as the template set it.
    protected override void OnShow() { }

    private void Choose(Action? action)
    {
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
        _titleText.Text = title ?? "";
        _titleText.Node.On = !string.IsNullOrEmpty(title);
        AlertButtons.Show(_buttonOne, confirmationButtonText, _buttonTwo, declineButtonText);
        Fit(_titleText.Node.On ? 128 : 56, _buttonOne, _buttonTwo);
        (_confirm, _decline) = (confirmationPressed, dismissPressed);
    }

    [Template("Injected/Panels/Popups/GenericConfirmationPopup")]
    private static Node Build()
    {
        var popup = Frame<GenericConfirmationPopup>(out var card);
        popup._titleText = card.Text("", TextStyle.Title.At(52), 60, 48, 530, 64, Align.Middle).Shrink(30);
        (popup._buttonOne, popup._buttonTwo) = AlertButtons.Add(card);
        return popup.Node;
    }
}
