using Engine;

namespace Velmora;

/// <summary>Base of the popups that tell or ask something. They can be dismissed only when their sender says so.</summary>
public abstract class BaseAlertPopup : Popup
{
    public Label? _messageLabel { get; set; }
    protected bool _dismissable;

    public void Setup(string text)
    {
        if (_messageLabel != null) _messageLabel.Text = text;
    }

    public void SetDismissable()
    {
        _dismissable = true;
        if (_dismissButton != null) _dismissButton.Node.On = true;
    }

    protected override void OnShow()
    {
        base.OnShow();
        if (_dismissButton != null) _dismissButton.Node.On = _dismissable;
    }

    protected override void ResetVisuals()
    {
        base.ResetVisuals();
        _dismissable = false;
    }

    /// <summary>The common frame: a dimmed screen and a card that fits its words.</summary>
    protected static (Node Root, Node Card, T Popup) Frame<T>(float height) where T : BaseAlertPopup, new()
    {
        var root = PopupFrame.Build(height, out var card);
        var popup = root.Add<T>();
        popup._openType = OpenType.Push;
        popup._destroyAtClosure = true;
        popup._chrome = card.Get<OpacityGroup>()!;
        popup._dismissButton = PopupFrame.AddClose(card);
        popup._messageLabel = card.Text("", TextStyle.Body.At(28), 48, 60, 554, height - 120, Align.Middle).Shrink(20);
        return (root, card, popup);
    }
}

/// <summary>Tells something; also stands for "Loading".</summary>
public class AlertPopup : BaseAlertPopup
{
    public sealed class Factory : Factory<AlertPopup>;

    public void Setup(string text, Action? completionCallback)
    {
        Setup(text);
        if (text == "Loading") _messageLabel!.Node.Parent!.Put("Bulbs", 175, 130, 300, 50).AddLoading();
        NotifyOnClose(completionCallback);
    }

    [Template("Injected/Panels/Popups/AlertPopup")]
    private static Node Build() => Frame<AlertPopup>(240).Root;
}

/// <summary>Asks with up to two buttons and says which was pressed.</summary>
public class QueryAlertPopup : BaseAlertPopup
{
    public sealed class Factory : Factory<QueryAlertPopup>;

    private Slab _buttonOne = null!, _buttonTwo = null!;
    private int _responseValue = -1;

    protected override void OnStart()
    {
        base.OnStart();
        _buttonOne.Clicked += () => Answer(0);
        _buttonTwo.Clicked += () => Answer(1);
    }

    private void Answer(int value)
    {
        _responseValue = value;
        Close();
    }

    public void Setup(string text, string buttonTitleOne, string buttonTitleTwo, Action<int>? responseCallback)
    {
        Setup(text);
        _responseValue = -1;
        AlertButtons.Show(_buttonOne, buttonTitleOne, _buttonTwo, buttonTitleTwo);
        NotifyOnClose(() => responseCallback?.Invoke(_responseValue));
    }

    [Template("Injected/Panels/Popups/QueryAlertPopup")]
    private static Node Build()
    {
        var (root, card, popup) = Frame<QueryAlertPopup>(430);
        popup._messageLabel!.Node.At(48, 56, 554, 150);
        (popup._buttonOne, popup._buttonTwo) = AlertButtons.Add(card, 226);
        return root;
    }
}

/// <summary>A title, a sentence, and two buttons that run what the sender gave them.</summary>
public class GenericConfirmationPopup : BaseAlertPopup
{
    public sealed class Factory : Factory<GenericConfirmationPopup>;

    private Label _titleText = null!;
    private Slab _buttonOne = null!, _buttonTwo = null!;
    private Action? _confirm, _decline;

    protected override void OnStart()
    {
        base.OnStart();
        _buttonOne.Clicked += () => Choose(_confirm);
        _buttonTwo.Clicked += () => Choose(_decline);
    }

    // The popup's own rule: its dismiss button stands as the template set it.
    protected override void OnShow()
    {
    }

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

    public void Setup(string title, string text, string confirmationButtonText, string declineButtonText, Action? confirmationPressed, Action? dismissPressed)
    {
        Setup(text);
        _titleText.Text = title ?? "";
        _titleText.Node.On = !string.IsNullOrEmpty(title);
        _messageLabel!.Node.At(48, _titleText.Node.On ? 128 : 56, 554, _titleText.Node.On ? 130 : 200);
        AlertButtons.Show(_buttonOne, confirmationButtonText, _buttonTwo, declineButtonText);
        (_confirm, _decline) = (confirmationPressed, dismissPressed);
    }

    [Template("Injected/Panels/Popups/GenericConfirmationPopup")]
    private static Node Build()
    {
        var (root, card, popup) = Frame<GenericConfirmationPopup>(480);
        popup._titleText = card.Text("", TextStyle.Title.At(52), 60, 48, 530, 64, Align.Middle).Shrink(30);
        (popup._buttonOne, popup._buttonTwo) = AlertButtons.Add(card, 276);
        return root;
    }
}

/// <summary>The one or two slabs under each other in an alert.</summary>
internal static class AlertButtons
{
    public static (Slab One, Slab Two) Add(Node card, float y) =>
        (card.AddSlab("Yes", SlabKind.Primary, 48, y, 554, 80), card.AddSlab("No", SlabKind.Secondary, 48, y + 96, 554));

    public static void Show(Slab one, string titleOne, Slab two, string titleTwo)
    {
        Show(one, titleOne);
        Show(two, titleTwo);
    }

    private static void Show(Slab slab, string title)
    {
        slab.Node.On = !string.IsNullOrEmpty(title);
        slab.Text = title ?? "";
    }
}
