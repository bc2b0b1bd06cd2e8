namespace Velmora;

/// <summary>A popup that is shown only if its conditions are met and its panel has no other overlay.</summary>
public class ConditionalPopup : Popup, IConditionalOverlay
{
    public OverlayTypes overlayType { get; set; }
    public BasePanel? rootPanel { get; set; }

    public virtual bool shouldShow =>
        rootPanel != null && (rootPanel.currentOverlay == OverlayTypes.none || rootPanel.currentOverlay == overlayType);

    public virtual OverlayTypes Display(bool visible)
    {
        if (visible)
        {
            Open();
            Rest();
            return overlayType;
        }
        if (Node.OnInTree)
            Close();
        return rootPanel?.currentOverlay ?? overlayType;
    }

    protected internal override void OnCloseComplete()
    {
        if (rootPanel != null && rootPanel.currentOverlay == overlayType)
            rootPanel.currentOverlay = OverlayTypes.none;
        base.OnCloseComplete();
    }
}
