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

/// <summary>Base of every screen and popup: its chrome, which fades, and its one overlay slot.</summary>
public abstract class BasePanel : Component, IBasePanel
{
    [Inject]
    protected DisplayManager _displayManager = null!;

    [Inject]
    protected SignalBus _signalBus = null!;

    private const double RestTime = 0.6;

    private List<IConditionalOverlay>? _conditionalOverlays;

    /// <summary>What fades and grows; the first opacity group on the panel or below it unless the template names one.</summary>
    public OpacityGroup _chrome { get; set; } = null!;

    public virtual OverlayTypes currentOverlay { get; set; }
    public virtual string AnalyticsName => "BasePanel";

    /// <summary>The robot explains something here: nothing else opens by itself until it has been answered.</summary>
    protected bool IsGuided => _conditionalOverlays?.Exists(overlay => overlay is GuidedStep { IsSpeaking: true }) == true;

    public float alpha
    {
        get => _chrome.Alpha;
        set => _chrome.Alpha = value;
    }

    // Every panel starts hidden; the display manager shows it.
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

    /// <summary>It comes up under a finger that still plays: for a moment no tap counts.</summary>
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

    /// <summary>Offers the slot to the overlays inside the panel, lowest rank first: the first that wants it and may, shows.</summary>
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

    /// <summary>Offers the slot to a popup that shows under conditions of its own.</summary>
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
