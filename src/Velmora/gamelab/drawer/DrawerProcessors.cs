using System.Numerics;
using DrawerMode = Velmora.GameLabDrawer.DrawerMode;

namespace Velmora;

/// <summary>A part of the drawer whose layout depends on the drawer's height.</summary>
public interface IDrawerModeProcessor
{
    void ProcessDrawerMode(DrawerMode mode);
}

/// <summary>The part of the drawer below the tabs. It is larger only in full-screen mode.</summary>
public sealed class GameLabDrawerBody : Component, IDrawerModeProcessor
{
    private const float Duration = 0.15f;

    private (Vector2 Place, Vector2 Grow) _reference,
        _referenceFull;
    private bool _full;

    public static void On(Node node, float fullTop, float fullHeight)
    {
        var (body, box) = (node.Add<GameLabDrawerBody>(), node.Box);
        body._reference = (box.Place, box.Grow);
        body._referenceFull = (new(box.Place.X, -fullTop - fullHeight / 2), new(box.Grow.X, fullHeight));
    }

    public void ProcessDrawerMode(DrawerMode mode)
    {
        if (_full == (mode == DrawerMode.Full))
            return;
        _full = !_full;
        var (place, grow) = _full ? _referenceFull : _reference;
        Tweens.Kill(Node);
        Node.PlaceTo(place, Duration);
        Node.GrowTo(grow, Duration);
    }
}

/// <summary>Shows a list as a single row while the drawer is small, and as a grid otherwise.</summary>
public sealed class DrawerModeProcessor_InfiniteGrid : Component, IDrawerModeProcessor
{
    private DrawerMode _currentMode = DrawerMode.Medium;
    private bool? _inRow;

    public void ProcessDrawerMode(DrawerMode mode)
    {
        _currentMode = mode;
        Refresh();
    }

    protected override void OnShow() => Refresh();

    private void Refresh()
    {
        var row = _currentMode == DrawerMode.Small;
        if (!ActiveAndEnabled || _inRow == row || Node.Get<ScrollView>() is not { } scroll)
            return;
        _inRow = row;
        scroll.RunInRow(row);
    }
}
