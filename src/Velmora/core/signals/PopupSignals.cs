namespace Velmora;

/// <summary>
/// Asks the display manager for a popup. <see cref="referenceCallback"/> receives the opened popup, so that the
/// sender can close or change it later.
/// </summary>
public abstract class PopupSignal<T>(Action<T>? referenceCallback)
{
    public readonly Action<T>? referenceCallback = referenceCallback;

    /// <summary>Seconds until the popup closes by itself; 0 or less: it stays.</summary>
    public float timer = -1;
}

[Signal]
public sealed class AlertSignal(string text, Action? completionCallback = null, Action<AlertPopup>? referenceCallback = null)
    : PopupSignal<AlertPopup>(referenceCallback)
{
    public string Text { get; } = text;
    public Action? CompletionCallback { get; } = completionCallback;

    /// <summary>Most alerts say why something is not possible.</summary>
    public Mood Mood { get; init; } = Mood.Sorry;

    /// <summary>Sound key played when it comes.</summary>
    public string Sound { get; init; } = "popupOpen";

    public AlertSignal SetTimer(float seconds)
    {
        timer = seconds;
        return this;
    }
}

/// <summary>Shows that work is going on; the sender keeps the popup and closes it when the work ends.</summary>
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

    /// <summary>0 for the first button, 1 for the second, -1 when the popup closed without a button.</summary>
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
