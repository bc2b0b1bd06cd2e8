namespace Velmora;

/// <summary>
/// Requests a popup from the display manager. <see cref="referenceCallback"/> gets the open popup, so that the sender can change
/// or close it.
/// </summary>
public abstract class PopupSignal<T>(Action<T>? referenceCallback)
{
    public readonly Action<T>? referenceCallback = referenceCallback;

    /// <summary>Seconds until the popup closes by itself. If 0 or less, it stays open.</summary>
    public float timer = -1;
}

[Signal]
public sealed class AlertSignal(string text, Action? completionCallback = null, Action<AlertPopup>? referenceCallback = null)
    : PopupSignal<AlertPopup>(referenceCallback)
{
    public string Text { get; } = text;
    public Action? CompletionCallback { get; } = completionCallback;

    /// <summary>Sorry by default, because most alerts say why something is not possible.</summary>
    public Mood Mood { get; init; } = Mood.Sorry;

    /// <summary>Key of the sound that is played when the alert opens.</summary>
    public string Sound { get; init; } = "popupOpen";

    public AlertSignal SetTimer(float seconds)
    {
        timer = seconds;
        return this;
    }
}

/// <summary>Shows that work is in progress. The sender must close the popup when the work is finished.</summary>
[Signal]
public sealed class LoadingSignal(Action<AlertPopup>? referenceCallback = null) : PopupSignal<AlertPopup>(referenceCallback)
{
    public LoadingSignal SetTimer(float seconds)
    {
        timer = seconds;
        return this;
    }
}

[Signal]
public sealed class QueryAlertSignal(
    string text,
    string buttonTitleOne,
    string buttonTitleTwo,
    Action<int>? responseCallback,
    Action<QueryAlertPopup>? referenceCallback = null
) : PopupSignal<QueryAlertPopup>(referenceCallback)
{
    public readonly string text = text;
    public readonly string buttonTitleOne = buttonTitleOne;
    public readonly string buttonTitleTwo = buttonTitleTwo;

    /// <summary>Gets 0 for the first button, 1 for the second, or -1 if the popup closes without a choice.</summary>
    public readonly Action<int>? responseCallback = responseCallback;

    public QueryAlertSignal SetTimer(float seconds)
    {
        timer = seconds;
        return this;
    }
}

[Signal]
public sealed class ConfirmationPopupSignal(
    string title,
    string text,
    string confirmationButtonText,
    string declineButtonText,
    Action? confirmationPressed,
    Action? dismissPressed = null,
    Action<GenericConfirmationPopup>? referenceCallback = null
) : PopupSignal<GenericConfirmationPopup>(referenceCallback)
{
    public string Title { get; } = title;
    public string Text { get; } = text;
    public string ConfirmationButtonText { get; } = confirmationButtonText;
    public string DeclineButtonText { get; } = declineButtonText;
    public Action? ConfirmationPressed { get; } = confirmationPressed;
    public Action? DismissPressed { get; } = dismissPressed;

    public ConfirmationPopupSignal SetTimer(float seconds)
    {
        timer = seconds;
        return this;
    }
}
