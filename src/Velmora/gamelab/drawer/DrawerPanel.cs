using DrawerMode = Velmora.GameLabDrawer.DrawerMode;

namespace Velmora;

/// <summary>What a tab of the drawer shows. A <see cref="DrawerTabAttribute"/> is all it takes to appear in an editor.</summary>
public abstract class DrawerPanel : ToolPanel
{
    private bool _isActive;
    private string? _hint;

    protected DrawerMode _defaultDrawerMode { get; set; } = DrawerMode.Medium;
    protected List<DrawerMode> _supportedDrawerModes { get; } = [DrawerMode.Closed, DrawerMode.Small, DrawerMode.Medium];

    public DrawerMode DefaultDrawerMode => _defaultDrawerMode;

    /// <summary>After each time the player came to the panel.</summary>
    public event Action? Activated;

    private GameLabToolTips? ToolTip => Node.FindParent<GameLabBasePanel>()?.Controls.ToolTips;

    /// <summary>Builds the panel on its node, which fills the drawer below the tabs. Nothing is injected yet.</summary>
    protected internal abstract void Build();

    /// <summary>The player looks at the panel, and its workspace is known.</summary>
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
        // What was said before is about something else.
        HideToolTip();
        OnActivate();
        if (!_workspace.Drawer.IsTrying)
            Activated?.Invoke();
    }

    protected override void OnHide() => _isActive = false;

    /// <summary>The tab was chosen while the drawer stood at a height that the panel allows.</summary>
    public virtual void SetDrawerMode(DrawerMode mode) { }

    public virtual bool AllowsDrawerMode(DrawerMode mode) => _supportedDrawerModes.Contains(mode);

    public virtual void OnCloseClicked() => _workspace.Drawer.SetDrawerMode(DrawerMode.Closed);

    /// <summary>The panel that comes next may have a hint of its own already.</summary>
    public virtual void SwitchedAwayFromThisTab()
    {
        if (ToolTip?.Text == _hint)
            HideToolTip();
    }

    public virtual void OnBackClicked() { }

    public void ShowToolTip(string text) => ToolTip?.SetToolTipText(_hint = text);

    public void HideToolTip() => ToolTip?.HideToolTip();
}
