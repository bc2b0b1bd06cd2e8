/*
 * Asks a question and hands the caller the number of the pressed button. OnStart ties the buttons
 * to Answer, which stores 0 or 1 and closes the popup; the callback given to Setup reads the
 * stored number on closing.
 */
using Engine;

namespace Velmora;

/// <summary>Asks a question with up to two buttons and reports which one was pressed.</summary>
public class QueryAlertPopup : BaseAlertPopup
{
    public sealed class Factory : Factory<QueryAlertPopup>;

    private RaisedButton _buttonOne = null!,
        _buttonTwo = null!;
    private int _responseValue = -1;

    protected override void OnStart()
    {
        base.OnStart();
        _buttonOne.Clicked += () => Answer(0);
        _buttonTwo.Clicked += () => Answer(1);
    }

    private void Answer(int value)
    {
        // Stored before Close, because the callback from Setup reads this field.
        _responseValue = value;
        Close();
    }

    public void Setup(string text, string buttonTitleOne, string buttonTitleTwo, Action<int>? responseCallback)
    {
        Setup(text);
        // Clears the answer to an earlier question, so that closing without pressing either button
        // reports -1.
        _responseValue = -1;
        AlertButtons.Show(_buttonOne, buttonTitleOne, _buttonTwo, buttonTitleTwo);
        Fit(_buttonOne, _buttonTwo);
        NotifyOnClose(() => responseCallback?.Invoke(_responseValue));
    }

    /// <summary>Makes the first button look destructive, for questions about deleting something.</summary>
    public void Warn() => (_buttonOne.Kind, Mood) = (ButtonKind.Destructive, Mood.Sorry);

    [Template("Injected/Panels/Popups/QueryAlertPopup")]
    private static Node Build()
    {
        var popup = Frame<QueryAlertPopup>(out var card);
        popup._messageLabel!.Rich = true;
        (popup._buttonOne, popup._buttonTwo) = AlertButtons.Add(card);
        return popup.Node;
    }
}
