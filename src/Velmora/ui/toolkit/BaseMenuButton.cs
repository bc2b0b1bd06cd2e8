namespace Velmora;

/// <summary>A button for a feature. It is hidden while the feature is not available.</summary>
public class BaseMenuButton : Component
{
    [Inject]
    private readonly IService _service = null!;

    public bool requireOnline { get; set; } = true;

    public virtual bool shouldShow => !(requireOnline && _service.isOfflineMode) && showFeature;
    protected virtual bool showFeature => true;

    /// <summary>Shows or hides the button. Returns whether that changed.</summary>
    public bool UpdateDisplay()
    {
        bool show = shouldShow,
            changed = Node.On != show;
        Node.On = show;
        return changed;
    }

    protected override void OnShow() => UpdateDisplay();
}
