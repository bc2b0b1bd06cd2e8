namespace Velmora;

/// <summary>Tells the player in the editor why something is not possible yet, and offers buttons that help.</summary>
[Screen("Popups")]
public sealed class GameLabAlertPopup : BaseAlertPopup
{
    private RaisedButton _confirmButton = null!,
        _cancelButton = null!;
    private Action<int>? _callback;

    /// <param name="btnTitleTwo">Null for an alert with one button.</param>
    /// <param name="callback">Gets 0 for the first button and 1 for the second.</param>
    public void Init(string message, string btnTitleOne, string? btnTitleTwo, Action<int>? callback)
    {
        _callback = callback;
        Setup(message);
        AlertButtons.Show(_confirmButton, btnTitleOne, _cancelButton, btnTitleTwo ?? "");
        Fit(_confirmButton, _cancelButton);
    }

    private void Answer(int result)
    {
        Log.Info("Sending a continue message with result " + result);
        var callback = _callback;
        _callback = null;
        callback?.Invoke(result);
        Close();
    }

    [Template]
    private static Node Build()
    {
        var popup = Frame<GameLabAlertPopup>(out var card);
        // The same popup is reused for all alerts.
        popup._destroyAtClosure = false;
        popup._messageLabel!.Rich = true;
        (popup._confirmButton, popup._cancelButton) = AlertButtons.Add(card);
        popup._confirmButton.Clicked += () => popup.Answer(0);
        popup._cancelButton.Clicked += () => popup.Answer(1);
        return popup.Node;
    }
}
