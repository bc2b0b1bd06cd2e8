using Engine;

namespace Velmora;

public interface IBasePanel
{
    string AnalyticsName { get; }
    Tween FadeIn(float duration);
    Tween FadeOut(float duration);
    OverlayTypes currentOverlay { get; set; }
    void PresentOverlaysAndPopups();
    void OnClose();
}

/// <summary>Base of all screens and popups. Only one overlay can be shown on a panel at a time.</summary>
public abstract class BasePanel : Component, IBasePanel
{
    [Inject]
    protected DisplayManager _displayManager = null!;

    [Inject]
    protected SignalBus _signalBus = null!;

    private const double RestTime = 0.6;

    private List<IConditionalOverlay>? _conditionalOverlays;

    /// <summary>The part that fades and scales; by default the first opacity group on the panel or below it.</summary>
    public OpacityGroup _chrome { get; set; } = null!;

    public virtual OverlayTypes currentOverlay { get; set; }
    public virtual string AnalyticsName => "BasePanel";

    /// <summary>True while a robot explains something on this panel. Until the player answers, nothing else opens automatically.</summary>
    protected bool IsGuided => _conditionalOverlays?.Exists(overlay => overlay is GuidedStep { IsSpeaking: true }) == true;

    public float alpha
    {
        get => _chrome.Alpha;
        set => _chrome.Alpha = value;
    }

    // Panels start hidden. The DisplayManager shows them.
    protected override void OnCreate()
    {
        _chrome ??= Node.FindChild<OpacityGroup>() ?? Node.Add<OpacityGroup>();
        Node.On = false;
    }

    protected override void OnHide()
    {
        currentOverlay = OverlayTypes.none;
        if (_conditionalOverlays == null)
            return;
        foreach (var overlay in _conditionalOverlays)
        {
            if (!ReferenceEquals(overlay, this))
                overlay.Display(false);
        }
    }

    /// <summary>Ignores taps for this many seconds. For panels that open while the player may still be tapping in a game.</summary>
    public void Rest(double time = RestTime)
    {
        IsResting = true;
        _chrome.Interactable = false;
        CancelCalls(Wake);
        CallLater(Wake, time);
    }

    protected bool IsResting { get; private set; }

    protected virtual void Wake()
    {
        IsResting = false;
        _chrome.Interactable = true;
    }

    public virtual void OnClose() { }

    protected internal virtual void OnCloseComplete() { }

    public Tween FadeIn(float duration)
    {
        alpha = 0;
        return _chrome.FadeTo(1, duration);
    }

    public Tween FadeOut(float duration) => _chrome.FadeTo(0, duration);

    /// <summary>Shows the first overlay of this panel whose conditions are met, in the order of <see cref="OverlayTypes"/>.</summary>
    public virtual void PresentOverlaysAndPopups()
    {
        _conditionalOverlays ??= Node.FindChildren<IConditionalOverlay>(inactiveToo: true);
        foreach (var overlay in _conditionalOverlays.OrderBy(o => o.overlayType).ToArray())
        {
            if (ReferenceEquals(overlay, this))
                break;
            overlay.rootPanel = this;
            currentOverlay = overlay.Display(overlay.shouldShow);
        }
    }

    /// <summary>Shows the popup if its own conditions are met and no other overlay is shown.</summary>
    public void ShowConditionalPopup<T>(Action<T>? showing = null)
        where T : ConditionalPopup
    {
        if (_displayManager.FindPanel<T>() is not { } popup)
            return;
        popup.rootPanel = this;
        currentOverlay = popup.Display(popup.shouldShow);
        if (currentOverlay == popup.overlayType)
            showing?.Invoke(popup);
    }
}
