/*
 * Builds alert cards whose height follows their text, and reports the player's answer to the
 * sender. Each Build method takes the shared card from Frame; Setup then fills in the text, and
 * Fit stacks the message and the visible buttons from top to bottom. Button titles must be set
 * before the Fit that places the buttons, because Fit skips those that are off. The query popup
 * answers through its close notification, the confirmation popup through stored actions that run
 * after Close.
 */
using Engine;

namespace Velmora;

/// <summary>Base of the popups that tell or ask something. They can be dismissed only when their sender says so.</summary>
public abstract class BaseAlertPopup : Popup
{
    private const float Edge = 48, Top = 60, Wide = 554, FewestWords = 100, MostWords = 760;

    public Label? _messageLabel { get; set; }
    protected bool _dismissable;

    public void Setup(string text)
    {
        if (_messageLabel == null) return;
        _messageLabel.Text = text;
        Fit(Top);
    }

    /// <summary>Makes the card as high as its words and the buttons under them.</summary>
    protected void Fit(float top, params Slab[] buttons)
    {
        // The 16 is spare room around the measured text: 200 becomes 216. Short or empty text
        // still gets 100, and long text gets at most 760, so the card cannot grow without end.
        float words = Math.Clamp(_messageLabel!.Measure(Wide).Y + 16, FewestWords, MostWords);
        _messageLabel.Node.At(Edge, top, Wide, words);
        // From here y is the lower edge of what is placed so far. With top 56, words 100 and two
        // buttons 80 high, the buttons stand at 180 and 284, y ends at 364 and the card is 424
        // high.
        float y = top + words;
        foreach (var button in buttons.Where(button => button.Node.On))
        {
            float height = button.Node.Box.Size.Y;
            button.Node.At(Edge, y + 24, Wide, height);
            y += height + 24;
        }
        var card = _chrome.Node.Box;
        card.Size = new(card.Size.X, y + Top);
    }

    /// <summary>
    /// Works before or after the popup is shown: the flag is there for OnShow to read, and a button
    /// that already exists is switched on at once.
    /// </summary>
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
        // The permission does not outlast a reset, so the sender has to grant it again.
        _dismissable = false;
    }

    /// <summary>The common frame: a dimmed screen and a card that fits its words.</summary>
    protected static T Frame<T>(out Node card) where T : BaseAlertPopup, new()
    {
        var popup = PopupFrame.Build<T>(240, out card);
        popup._openType = OpenType.Push;
        // DisplayManager.PopupToComeBack skips popups with this flag.
        popup._destroyAtClosure = true;
        popup.AddClose();
        popup._messageLabel = card.Text("", TextStyle.Body.At(28), Edge, Top, Wide, 120, Align.Middle).Shrink(20);
        return popup;
    }
}

/// <summary>Tells something; also stands for "Loading".</summary>
public class AlertPopup : BaseAlertPopup
{
    public sealed class Factory : Factory<AlertPopup>;

    public void Setup(string text, Action? completionCallback)
    {
        Setup(text);
        // Only this exact text gets the bulbs. They go on the label's parent, which is the card.
        if (text == "Loading") _messageLabel!.Node.Parent!.Put("Bulbs", 175, 130, 300, 50).AddLoading();
        NotifyOnClose(completionCallback);
    }

    [Template("Injected/Panels/Popups/AlertPopup")]
    private static Node Build() => Frame<AlertPopup>(out _).Node;
}

/// <summary>Asks with up to two buttons and says which was pressed.</summary>
public class QueryAlertPopup : BaseAlertPopup
{
    public sealed class Factory : Factory<QueryAlertPopup>;

    private Slab _buttonOne = null!, _buttonTwo = null!;
    /// <summary>
    /// The index of the pressed button, 0 or 1. It stays -1 when the popup closes without an
    /// answer.
    /// </summary>
    private int _responseValue = -1;

    protected override void OnStart()
    {
        base.OnStart();
        _buttonOne.Clicked += () => Answer(0);
        _buttonTwo.Clicked += () => Answer(1);
    }

    /// <summary>
    /// The value must be stored before Close, because the close notification set in Setup reads the
    /// field and passes it to the sender.
    /// </summary>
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
        // Repeats the layout that Setup(text) has just made, which knew nothing of the buttons and
        // left no room for them.
        Fit(56, _buttonOne, _buttonTwo);
        NotifyOnClose(() => responseCallback?.Invoke(_responseValue));
    }

    /// <summary>Its first button deletes something, and looks like it.</summary>
    public void Warn() => _buttonOne.Kind = SlabKind.Destructive;

    [Template("Injected/Panels/Popups/QueryAlertPopup")]
    private static Node Build()
    {
        var popup = Frame<QueryAlertPopup>(out var card);
        popup._messageLabel!.Rich = true;
        (popup._buttonOne, popup._buttonTwo) = AlertButtons.Add(card);
        return popup.Node;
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
        // The field is read at the moment of the click, so the handler added once at the start
        // runs whatever action Setup stored last.
        _buttonOne.Clicked += () => Choose(_confirm);
        _buttonTwo.Clicked += () => Choose(_decline);
    }

    // The popup's own rule: its dismiss button stands as the template set it.
    protected override void OnShow()
    {
    }

    /// <summary>
    /// The action comes in as an argument, so it still runs if closing hides the popup at once and
    /// OnHide clears both fields.
    /// </summary>
    private void Choose(Action? action)
    {
        Close();
        action?.Invoke();
    }

    protected override void OnHide()
    {
        base.OnHide();
        // Lets go of the sender's actions, so that a later click cannot run them.
        _confirm = _decline = null;
    }

    public void Setup(string title, string text, string confirmationButtonText, string declineButtonText, Action? confirmationPressed, Action? dismissPressed)
    {
        Setup(text);
        _titleText.Text = title ?? "";
        _titleText.Node.On = !string.IsNullOrEmpty(title);
        AlertButtons.Show(_buttonOne, confirmationButtonText, _buttonTwo, declineButtonText);
        // The title ends at 48 + 64 = 112, so 128 leaves 16 below it. Without a title the text
        // moves up to 56.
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

/// <summary>The one or two slabs under each other in an alert.</summary>
internal static class AlertButtons
{
    public static (Slab One, Slab Two) Add(Node card) =>
        (card.AddSlab("Yes", SlabKind.Primary, 0, 0, 554, 80), card.AddSlab("No", SlabKind.Secondary, 0, 0, 554));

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
