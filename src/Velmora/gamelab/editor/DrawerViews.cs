using System.Numerics;

namespace Velmora;

/// <summary>Moves the view of an editor to what the open panel of its drawer changes, and back to the level when the drawer closes.</summary>
public sealed class DrawerViews
{
    private readonly GameLabWorkspace _workspace;
    private readonly Action _showLevel;
    private readonly Dictionary<DrawerPanel, Action> _views = [];

    // The panel whose view was shown last; null once the drawer has closed.
    private DrawerPanel? _panel;

    // Where the level was being built before the hero came into view.
    private (Vector2 Place, float Size)? _levelView;

    /// <param name="showLevel">Brings the level back into view.</param>
    public DrawerViews(GameLabWorkspace workspace, Action showLevel)
    {
        (_workspace, _showLevel) = (workspace, showLevel);
        workspace.Drawer.ModeChanged += Follow;
    }

    /// <summary>Shows a view whenever the player comes to a panel.</summary>
    public void Add<TPanel>(Action show)
        where TPanel : DrawerPanel
    {
        var panel = _workspace.Drawer.GetPanel<TPanel>()!;
        _views[panel] = show;
        panel.Activated += Follow;
    }

    /// <summary>Shows the hero whenever the player comes to its panel. The next view starts from where the level was being built.</summary>
    public void AddHero<TPanel>(Action show)
        where TPanel : DrawerPanel =>
        Add<TPanel>(() =>
        {
            var camera = _workspace.LevelCamera;
            _levelView = (camera.Node.Position, camera.Size);
            show();
        });

    // A drawer that is just being opened knows its panel in the next frame.
    private void Follow() =>
        Frames.Next(() =>
        {
            if (_workspace.Drawer.GetDrawerMode() != GameLabDrawer.DrawerMode.Closed)
            {
                if (_workspace.Drawer.CurrentPanel is not { } panel || panel == _panel || !_views.TryGetValue(panel, out var show))
                    return;
                _panel = panel;
                ShowFromLevel(show);
            }
            // The settings of a thing take the drawer's place only for a while.
            else if (_panel != null && !_workspace.AttributesPanelIsOpen)
            {
                _panel = null;
                ShowFromLevel(_showLevel);
            }
        });

    /// <summary>The view moves from where it is now, but its target depends on where the level was being built.</summary>
    private void ShowFromLevel(Action show)
    {
        var camera = _workspace.LevelCamera;
        var (place, size) = (camera.Node.Position, camera.Size);
        (camera.Node.Position, camera.Size) = _levelView ?? (place, size);
        _levelView = null;
        show();
        (camera.Node.Position, camera.Size) = (place, size);
    }
}
