/*
 * Runs a tutorial step by switching some nodes of a panel off, raising others onto a higher canvas
 * layer, and putting their on/off states back later. Display(true) hides elements at once and,
 * after a delay, switches on its own node and raises the focus elements. Display(false) leads to
 * Reset, through OnHide or directly. The first known state of each element is kept until the
 * delayed restore has run.
 */
using Engine;

namespace Velmora;

/// <summary>
/// A tutorial step inside a panel: it hides some elements and shows others above a dimmed background, so that only they can be tapped.
/// </summary>
public abstract class BaseConditionalOverlay : Component, IConditionalOverlay
{
    [Inject]
    protected DisplayManager _displayManager = null!;

    [Inject]
    protected SignalBus _signalBus = null!;

    [Inject]
    protected ClientAnalytics ClientAnalytics = null!;

    private readonly List<CanvasLayer> _tempComponents = [];
    private readonly Dictionary<Node, bool> _originalState = [];
    private IDisposable? _showing,
        _restoring;
    /// <summary>
    /// True from PrepareOverlay until Reset. It tells Display(false) that elements are hidden even
    /// though the overlay's own node never came on.
    /// </summary>
    private bool _prepared;

    public OverlayTypes overlayType { get; set; }
    public List<Node> _hideElements { get; } = [];
    public List<Node> _focusElements { get; } = [];
    public float _showDelay { get; set; } = 0.25f;
    public BasePanel? rootPanel { get; set; }

    public virtual bool shouldShow =>
        rootPanel != null && (rootPanel.currentOverlay == OverlayTypes.none || rootPanel.currentOverlay == overlayType);

    public virtual OverlayTypes Display(bool visible)
    {
        // Cancels a presentation still waiting for its delay, so that hiding in that time wins and
        // showing twice presents once.
        _showing?.Dispose();
        _showing = null;
        if (visible)
        {
            PrepareOverlay();
            _showing = App
                .Timers.After(
                    _showDelay,
                    () =>
                    {
                        _showing = null;
                        Node.On = true;
                        PresentOverlay();
                    }
                )
                .In(UntilDestroyed);
            return overlayType;
        }
        // Switching the node off runs Reset through OnHide. During the delay the node is still off
        // and OnHide would not come, so Reset is called directly.
        if (Node.On)
            Node.On = false;
        else if (_prepared)
            Reset();
        return rootPanel?.currentOverlay ?? overlayType;
    }

    protected virtual void PrepareOverlay()
    {
        _prepared = true;
        // If it is shown again before the hidden elements are restored, they stay hidden.
        _restoring?.Dispose();
        foreach (var element in _hideElements)
        {
            if (!element.Exists())
                continue;
            // TryAdd keeps the first state. An element that was on and is hidden again before the
            // restore is still recorded as on.
            _originalState.TryAdd(element, element.On);
            element.On = false;
        }
    }

    protected virtual void PresentOverlay()
    {
        foreach (var element in _focusElements)
        {
            if (!element.Exists())
                continue;
            _originalState.TryAdd(element, element.On);
            FocusElement(element, 1);
        }
    }

    protected virtual void FocusElement(Node element, int sortingOrderIncrement)
    {
        element.On = true;
        var layer = element.GetOrAdd<CanvasLayer>();
        layer.Enabled = true;
        // One step above the layer that contains this overlay: a parent order of 5 gives 6, and no
        // parent layer counts as 0.
        layer.Order = (Node.FindParent<CanvasLayer>()?.Order ?? 0) + sortingOrderIncrement;
        _tempComponents.Add(layer);
    }

    protected override void OnHide() => Reset();

    protected virtual void Reset()
    {
        _prepared = false;
        foreach (var layer in _tempComponents)
            layer.Destroy();
        _tempComponents.Clear();
        // Frees the panel only if this overlay holds it; another one may have taken the place.
        if (rootPanel != null && rootPanel.currentOverlay == overlayType)
            rootPanel.currentOverlay = OverlayTypes.none;
        _restoring?.Dispose();
        // The delay gives a step that is shown again right away the chance to cancel the restore
        // in PrepareOverlay, so the elements don't flash up.
        _restoring = Frames.EndOfNext(() =>
        {
            foreach (var (element, state) in _originalState)
            {
                if (element.Exists())
                    element.On = state;
            }

            _originalState.Clear();
        });
    }
}
