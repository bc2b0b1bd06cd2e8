using System.Numerics;

namespace Velmora;

/// <summary>A brick in the editor. It snaps to the cells of the grid, cannot overlap another brick and grows by whole cells.</summary>
public class BrickObjectWorkspaceItem : GameLabWorkspaceItem<BrickObjectConfig>
{
    // Touching is below 1, because bricks that only touch do not overlap.
    private const float Cell = BrickBreakerTemplate.Cell,
        ResizeStep = 35,
        Touching = 0.9f,
        Shade = 0.5f;

    private Vector2 _startDraggingPos,
        _startingDragPosition;
    private bool _isDragging;

    protected IBrickObject Brick { get; private set; } = null!;
    protected BrickObjectConfig Record => Brick.brickObjectConfig;

    /// <summary>Size in cells.</summary>
    private Vector2 Counts => new(Record.xCount, Record.yCount);

    public BrickObjectWorkspaceItem Setup(IBrickObject brick)
    {
        Brick = brick;
        return this;
    }

    // ---- place

    /// <summary>
    /// Snaps the centre of the brick to the grid. It is in the middle of a cell for odd sizes, and between two cells for even ones.
    /// </summary>
    private Vector2 Snap(Vector2 local)
    {
        var half = Counts * Cell / 2;
        var corner = (local - half) / Cell;
        return new Vector2(MathF.Round(corner.X), MathF.Round(corner.Y)) * Cell + half;
    }

    /// <summary>Converts a world position to the layer of the bricks.</summary>
    private Vector2 OnLayer(Vector2 place)
    {
        Matrix3x2.Invert(Node.Parent!.ToAbove(World.Node), out var inward);
        return Vector2.Transform(place, inward);
    }

    private bool IsInBounds(Vector2 local, Vector2 size)
    {
        var (low, high) = (local - size / 2, local + size / 2);
        return low.X >= 0 && low.Y >= 0 && high.X <= BrickBreakerTemplate.Width && high.Y <= BrickBreakerTemplate.Height;
    }

    /// <summary>Compares stored sizes, because a brick that still bounces looks larger or smaller.</summary>
    private bool IsCollidingAnotherObject(Vector2 local, Vector2 size)
    {
        return _workspace.SpawnedItems.Exists(item =>
            item != this && item is BrickObjectWorkspaceItem { Record: var other } && Overlaps(other)
        );

        bool Overlaps(BrickObjectConfig other)
        {
            var (distance, room) = (Vector2.Abs(local - other.localPosition), (size + other.sizeDelta) / 2 * Touching);
            return distance.X < room.X && distance.Y < room.Y;
        }
    }

    public override void PositionItem(Vector2 place) => Put(Snap(OnLayer(place)));

    private void Put(Vector2 local)
    {
        if (IsInBounds(local, Record.sizeDelta))
        {
            Node.Position = Record.localPosition = local;
            Node.Z = Node.Index * Step;
            Darken(IsCollidingAnotherObject(local, Record.sizeDelta));
        }
        else if (!_isDragging)
        {
            Node.Position = local;
            Refuse();
        }
    }

    /// <summary>Removes the brick, because there is no room for it.</summary>
    private void Refuse()
    {
        Node.Get<Collider>()!.Enabled = false;
        Darken(true);
        _workspace.DestroyWorkspaceItem(this, Node.ScaleTo(0, 0.2f).Delay(0.1f));
    }

    private void Darken(bool dark)
    {
        var shade = dark ? Shade : 1;
        Node.GetOrAdd<OpacityGroup>().Alpha = shade;
    }

    /// <summary>Places a new brick with its lower left cell at the tapped position. False if there is no room.</summary>
    public bool PlaceNew(Vector2 place)
    {
        var cell = OnLayer(place) / Cell;
        var local = (new Vector2(MathF.Floor(cell.X), MathF.Floor(cell.Y)) + Counts / 2) * Cell;
        if (!IsInBounds(local, Record.sizeDelta) || IsCollidingAnotherObject(local, Record.sizeDelta))
        {
            Node.Position = local;
            Refuse();
            return false;
        }
        Put(local);
        Node.PunchScale(-0.1f, 0.2f, 3, 0.3f);
        return true;
    }

    // ---- moving

    public override void OnBeginDrag(PointerEvent e)
    {
        base.OnBeginDrag(e);
        (_isDragging, _startDraggingPos) = (true, Record.localPosition);
    }

    public override void OnEndDrag(PointerEvent e)
    {
        base.OnEndDrag(e);
        // Move the brick back if it overlaps another one.
        if (IsCollidingAnotherObject(Record.localPosition, Record.sizeDelta))
            Put(_startDraggingPos);
        _isDragging = false;
    }

    // ---- size

    public override void BuildGizmos(GameLabSelectionWidget selectionWidget)
    {
        base.BuildGizmos(selectionWidget);
        selectionWidget.AddResizeHorizontalGizmo(Begin, e => ApplyScale(e, 0));
        selectionWidget.AddResizeVerticalGizmo(Begin, e => ApplyScale(e, 1));

        void Begin(PointerEvent e) => _startingDragPosition = e.Position;
    }

    /// <summary>Adds or removes a cell at the right or lower side. The upper left corner stays.</summary>
    private void ApplyScale(PointerEvent e, int axis)
    {
        var drag = (e.Position - _startingDragPosition)[axis];
        // Dragging down makes the brick longer.
        if (axis == 1)
            drag = -drag;
        if (MathF.Abs(drag) < ResizeStep)
            return;
        _startingDragPosition = e.Position;
        var growth = Vector2.Zero;
        growth[axis] = drag > 0 ? Cell : -Cell;
        var size = Record.sizeDelta + growth;
        var place = Record.localPosition + growth * new Vector2(0.5f, -0.5f);
        if (size.X < Cell || size.Y < Cell || !IsInBounds(place, size) || IsCollidingAnotherObject(place, size))
            return;
        (Record.sizeDelta, Record.localPosition) = (size, place);
        (Record.xCount, Record.yCount) = ((int)MathF.Round(size.X / Cell), (int)MathF.Round(size.Y / Cell));
        _ = Brick.ProcessConfig();
    }

    // ---- settings

    public override List<ConfigurableAssetPropertyControl> BuildAttributesPanel(ItemAttributesPanel attributesPanel) =>
        [
            .. base.BuildAttributesPanel(attributesPanel),
            Flip(attributesPanel, () => (Record.flipX, Record.flipY), now => (Record.flipX, Record.flipY) = now),
        ];
}

public sealed class NormalBrickWorkspaceItem : BrickObjectWorkspaceItem
{
    private static readonly string[] Hits = ["1", "2", "3", "4", "5"];

    [Inject]
    private readonly ConfigurableAssetPropertyControl_SelectionSlider.Factory _sliderFactory = null!;

    public override List<ConfigurableAssetPropertyControl> BuildAttributesPanel(ItemAttributesPanel attributesPanel)
    {
        var controls = base.BuildAttributesPanel(attributesPanel);
        controls.Add(
            _sliderFactory
                .Create(attributesPanel.ControlGroup)
                .Setup(
                    "Hit Count",
                    Hits,
                    WorkspaceAsset,
                    () => Record.hitBreakCount - 1,
                    step =>
                    {
                        Record.hitBreakCount = step + 1;
                        _ = Brick.ProcessConfig();
                    }
                )
        );
        if (!Record.canAddImage || OwnPicture is not { config: { } picture })
            return controls;
        // Fit the picture to the shape of the brick.
        (picture.aspectRatio, picture.overrideAspectRatio) = (Record.sizeDelta.X / Record.sizeDelta.Y, true);
        controls.Add(Image(attributesPanel));
        return controls;
    }
}

public sealed class WallBrickWorkspaceItem : BrickObjectWorkspaceItem
{
    public override List<ConfigurableAssetPropertyControl> BuildAttributesPanel(ItemAttributesPanel attributesPanel)
    {
        var controls = base.BuildAttributesPanel(attributesPanel);
        if (!Record.canAddImage || OwnPicture is not { } picture)
            return controls;
        if (picture.HasFrame)
            controls.Add(Frame(attributesPanel));
        controls.Add(Image(attributesPanel));
        return controls;
    }
}
