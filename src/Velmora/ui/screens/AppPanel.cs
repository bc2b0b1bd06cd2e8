using Engine;

namespace Velmora;

public interface IAppPanel : IBasePanel
{
    NavToggleButton.ToggleState toggleState { get; }
    bool wantsNavBar { get; }
    bool wantsTopBar { get; }
    Node gameObject { get; }
    bool isOpenedFromBack { get; set; }
}

/// <summary>A full screen on the panel stack.</summary>
public abstract class AppPanel : BasePanel, IAppPanel
{
    /// <summary>Whether the way back led here.</summary>
    public bool isOpenedFromBack { get; set; }
    public virtual NavToggleButton.ToggleState toggleState => NavToggleButton.ToggleState.NONE;
    public virtual bool wantsNavBar => true;
    public virtual bool wantsTopBar => true;
    /// <summary>Still showing how things came about; popups wait until it is done.</summary>
    public virtual bool IsInitializing => false;
    public virtual bool isRootPanel => _displayManager.IsRootPanel(this);
    public Node gameObject => Node;

    protected override void OnHide()
    {
        isOpenedFromBack = false;
        base.OnHide();
    }
}
