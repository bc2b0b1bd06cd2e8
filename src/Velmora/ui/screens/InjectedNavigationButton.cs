/*
 * Turns clicks into changes of screen. Both components attach a handler to the ClickReaction of
 * their own node in OnCreate. InjectedNavigationButton reads its action and target at the click,
 * so they can be set after it is added, and passes them to DisplayManager; ClosePopupButton closes
 * the popup found among its parents.
 */
using Engine;

namespace Velmora;

/// <summary>Makes the button on the same node open another screen, or return to the previous one.</summary>
public sealed class InjectedNavigationButton : Component
{
    public enum ActionType
    {
        SetRoot,
        Push,
        Pop,
        Swap,
        Popup,
    }

    [Inject]
    private readonly Lazy<DisplayManager> _displayManager = null!;

    public ActionType action { get; set; }

    /// <summary>The type of the panel or popup to open.</summary>
    public Type? toPanel { get; set; }
    public Popup? popupToClose { get; set; }

    protected override void OnCreate()
    {
        // The ClickReaction must already be on the node here, otherwise no handler is attached and
        // the button stays silent.
        if (Node.Get<ClickReaction>() is { } click)
            click.Clicked += Navigate;
    }

    private void Navigate()
    {
        if (!Enabled)
            return;
        popupToClose?.Close();
        var screens = _displayManager.Value;
        if (action == ActionType.Pop)
        {
            screens.Pop();
            return;
        }
        // A null target, or one whose type doesn't fit the action, such as Popup with a panel that
        // is no Popup, matches no case: nothing opens, though popupToClose has been closed.
        switch (toPanel == null ? null : screens.FindPanel(toPanel))
        {
            case Popup popup when action == ActionType.Popup:
                popup.Open();
                break;
            case IAppPanel panel when action == ActionType.SetRoot:
                screens.SetRootPanel(panel);
                break;
            case IAppPanel panel when action == ActionType.Push:
                screens.PushPanel(panel);
                break;
            case IAppPanel panel when action == ActionType.Swap:
                screens.SwapPanel(panel);
                break;
        }
    }
}

/// <summary>Makes the button on the same node close its popup.</summary>
public sealed class ClosePopupButton : Component
{
    /// <summary>
    /// A ClickReaction is required here: without one this throws.
    /// </summary>
    protected override void OnCreate() =>
        Node.Get<ClickReaction>()!.Clicked += () =>
        {
            if (Node.FindParent<Popup>() is { ActiveAndEnabled: true } popup)
                popup.Close();
        };
}
