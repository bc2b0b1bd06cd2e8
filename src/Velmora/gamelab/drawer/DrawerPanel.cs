using DrawerMode = Velmora.GameLabDrawer.DrawerMode;

namespace Velmora;

/// <summary>The content of a tab in the drawer. Mark the class with a <see cref="DrawerTabAttribute"/> to add it to an editor.</summary>
public abstract class DrawerPanel : ToolPanel
{
    private bool _isActive;
    private string? _hint;

    protected DrawerMode _defaultDrawerMode { get; set; } = DrawerMode.Medium;
    protected List<DrawerMode> _supportedDrawerModes { get; } = [DrawerMode.Closed, DrawerMode.Small, DrawerMode.Medium];

    public DrawerMode DefaultDrawerMode => _defaultDrawerMode;

    /// <summary>Raised each time the player opens the panel.</summary>
    public event Action? Activated;

    private GameLabToolTips? ToolTip => Node.FindParent<GameLabBasePanel>()?.Controls.ToolTips;

    /// <summary>Builds the panel on its node, which fills the drawer below the tabs. Called before the dependencies are injected.</summary>
    protected internal abstract void Build();

    /// <summary>Called each time the player opens the panel.</summary>
    protected virtual void OnActivate() { }

    public override void InitializeToolPanel(GameLabWorkspace workspace)
    {
        base.InitializeToolPanel(workspace);
        if (ActiveAndEnabled)
            Activate();
    }

    protected override void OnShow()
    {
        if (_workspace != null)
            Activate();
    }

    private void Activate()
    {
        if (_isActive)
            return;
        _isActive = true;
        // Hide the hint of the panel before.
        HideToolTip();
        OnActivate();
        if (!_workspace.Drawer.IsTrying)
            Activated?.Invoke();
    }

    protected override void OnHide() => _isActive = false;

    /// <summary>Called when the tab is selected and the drawer keeps its height.</summary>
    public virtual void SetDrawerMode(DrawerMode mode) { }

    public virtual bool AllowsDrawerMode(DrawerMode mode) => _supportedDrawerModes.Contains(mode);

    public virtual void OnCloseClicked() => _workspace.Drawer.SetDrawerMode(DrawerMode.Closed);

    /// <summary>
    /// Called when the player selects another tab. Hides the hint only if it is the one of this panel, because the next panel may
    /// already show its own.
    /// </summary>
    public virtual void SwitchedAwayFromThisTab()
    {
        if (ToolTip?.Text == _hint)
            HideToolTip();
    }

    public virtual void OnBackClicked() { }

    public void ShowToolTip(string text) => ToolTip?.SetToolTipText(_hint = text);

    public void HideToolTip() => ToolTip?.HideToolTip();
}
