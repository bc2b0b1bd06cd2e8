using System.Numerics;
using DrawerMode = Velmora.GameLabDrawer.DrawerMode;

namespace Velmora;

/// <summary>Part of the drawer that looks different at another of its heights.</summary>
public interface IDrawerModeProcessor
{
    void ProcessDrawerMode(DrawerMode mode);
}

/// <summary>Part of the drawer that grows with the screen.</summary>
public interface IDrawerScaleProcessor
{
    /// <param name="scale">1 on the screen that it was drawn for.</param>
    void ProcessDrawerScale(float scale);
}

/// <summary>Height and place of a node from the upper edge of the drawer, which grow with the screen.</summary>
public sealed class DrawerScaleProcessor_RectTransform : Component, IDrawerScaleProcessor
{
    private float _referenceSizeDeltaY, _referenceAnchoredPositionY;

    protected override void Attached() => AssignValuesAsReference();

    public void AssignValuesAsReference() => (_referenceSizeDeltaY, _referenceAnchoredPositionY) = (Node.Box.Grow.Y, Node.Box.Place.Y);

    public void ProcessDrawerScale(float scale)
    {
        var box = Node.Box;
        box.Grow = new(box.Grow.X, _referenceSizeDeltaY * scale);
        box.Place = new(box.Place.X, _referenceAnchoredPositionY * scale);
    }
}

/// <summary>What lies below the tabs. Only the whole screen makes it longer.</summary>
public sealed class GameLabDrawerBody : Component, IDrawerModeProcessor, IDrawerScaleProcessor
{
    private const float Duration = 0.15f;

    private (float Top, float Height) _reference, _referenceFull;
    private DrawerMode _currentMode = DrawerMode.Closed;
    private float _currentScale = 1;

    public static void On(Node node, float fullTop, float fullHeight)
    {
        var body = node.Add<GameLabDrawerBody>();
        body._reference = (node.Box.Place.Y + node.Box.Grow.Y / 2, node.Box.Grow.Y);
        body._referenceFull = (-fullTop, fullHeight);
    }

    public void ProcessDrawerScale(float scale)
    {
        _currentScale = scale;
        Refresh(animate: false);
    }

    public void ProcessDrawerMode(DrawerMode mode)
    {
        var animate = mode == DrawerMode.Full || _currentMode == DrawerMode.Full;
        _currentMode = mode;
        if (animate) Refresh(animate: true);
    }

    private void Refresh(bool animate)
    {
        var (top, height) = _currentMode == DrawerMode.Full ? _referenceFull : _reference;
        (top, height) = (top * _currentScale, height * _currentScale);
        var (place, grow) = (new Vector2(Node.Box.Place.X, top - height / 2), new Vector2(Node.Box.Grow.X, height));
        Tweens.Kill(Node);
        if (animate)
        {
            Node.PlaceTo(place, Duration);
            Node.GrowTo(grow, Duration);
        }
        else
        {
            (Node.Box.Place, Node.Box.Grow) = (place, grow);
        }
    }
}

/// <summary>Cells that grow with the screen and stand in the middle of their columns.</summary>
public sealed class DrawerScaleProcessor_InfiniteGrid : Component, IDrawerScaleProcessor
{
    private InfiniteGridLayoutGroup _grid = null!;
    private Padding _referencePadding;
    private Vector2 _referenceCellSize, _referenceSpacing;

    protected override void Attached()
    {
        _grid = Node.Get<InfiniteGridLayoutGroup>()!;
        (_referencePadding, _referenceCellSize, _referenceSpacing) = (_grid.padding, _grid.cellSize, _grid.spacing);
    }

    public void ProcessDrawerScale(float scale)
    {
        var (cell, spacing) = (_referenceCellSize * scale, _referenceSpacing * scale);
        var sides = _referencePadding;
        var (left, right) = ((int)(sides.Left * scale), (int)(sides.Right * scale));
        var width = Node.Parent!.Box.Size.X;
        // The columns that find room, one after another.
        var taken = (float)(left + right);
        while (taken + spacing.X + cell.X <= width) taken += spacing.X + cell.X;
        var extra = (int)((width - taken) * 0.5f);
        (_grid.cellSize, _grid.spacing) = (cell, spacing);
        _grid.padding = new(left + extra, right + extra, (int)(sides.Top * scale), (int)(sides.Bottom * scale));
        _grid.ForceLayoutCalculations();
    }
}

/// <summary>Lets the cells of a list run in one row while the drawer is small, and wrap into a grid otherwise.</summary>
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
        if (!ActiveAndEnabled || _inRow == row || Node.Get<ScrollView>() is not { } scroll) return;
        _inRow = row;
        scroll.RunInRow(row);
    }
}
