using Engine;

namespace Velmora;

/// <summary>
/// Shows a message with markup, or "Loading". Names and texts of players in it must be escaped with <see cref="Label.Literal"/>.
/// </summary>
public class AlertPopup : BaseAlertPopup, IPassing
{
    public sealed class Factory : Factory<AlertPopup>;

    bool IPassing.Passes => ClosesByItself;

    public void Setup(string text, Action? completionCallback)
    {
        var waits = text == "Loading";
        ShowsFace = !waits;
        Setup(text);
        if (waits)
            _messageLabel!.Node.Parent!.Put("Bulbs", 175, 96, 300, 50).AddLoading();
        NotifyOnClose(completionCallback);
    }

    [Template("Injected/Panels/Popups/AlertPopup")]
    private static Node Build()
    {
        var popup = Frame<AlertPopup>(out _);
        popup._messageLabel!.Rich = true;
        return popup.Node;
    }
}
