namespace Velmora;

/// <summary>A way to a feature that hides itself while the feature can't be used.</summary>
public class BaseMenuButton : Component
{
    [Inject]
    private readonly IService _service = null!;

    public bool requireOnline { get; set; } = true;

    public virtual bool shouldShow => !(requireOnline && _service.isOfflineMode) && showFeature;
    protected virtual bool showFeature => true;

    /// <summary>Tells whether the button appeared or went.</summary>
    public bool UpdateDisplay()
    {
        bool show = shouldShow,
            changed = Node.On != show;
        Node.On = show;
        return changed;
    }

    protected override void OnShow() => UpdateDisplay();
}
