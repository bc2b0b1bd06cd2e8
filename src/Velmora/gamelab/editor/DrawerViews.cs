using System.Numerics;

namespace Velmora;

/// <summary>
/// Moves the camera to the part of the level that the open drawer panel changes, and back to the level when the drawer closes.
/// </summary>
public sealed class DrawerViews
{
    private readonly GameLabWorkspace _workspace;
    private readonly Action _showLevel;
    private readonly Dictionary<DrawerPanel, Action> _views = [];

    // The panel whose view was shown last. Null after the drawer has closed.
    private DrawerPanel? _panel;

    // The camera's position and size before it moved to the hero.
    private (Vector2 Place, float Size)? _levelView;

    /// <param name="showLevel">Moves the camera back to the level.</param>
    public DrawerViews(GameLabWorkspace workspace, Action showLevel)
    {
        (_workspace, _showLevel) = (workspace, showLevel);
        workspace.Drawer.ModeChanged += Follow;
    }

    /// <summary>Calls <paramref name="show"/> each time the player opens the panel.</summary>
    public void Add<TPanel>(Action show)
        where TPanel : DrawerPanel
    {
        var panel = _workspace.Drawer.GetPanel<TPanel>()!;
        _views[panel] = show;
        panel.Activated += Follow;
    }

    /// <summary>Shows the hero each time the player opens its panel. The next view starts from the camera position before that.</summary>
    public void AddHero<TPanel>(Action show)
        where TPanel : DrawerPanel =>
        Add<TPanel>(() =>
        {
            var camera = _workspace.LevelCamera;
            _levelView = (camera.Node.Position, camera.Size);
            show();
        });

    // Wait a frame: a drawer that is just opening does not know its panel yet.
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
            // The settings of an item close the drawer only for a while, so the view stays.
            else if (_panel != null && !_workspace.AttributesPanelIsOpen)
            {
                _panel = null;
                ShowFromLevel(_showLevel);
            }
        });

    /// <summary>Animates from the current view, but calculates the target from the view before the hero was shown.</summary>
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
