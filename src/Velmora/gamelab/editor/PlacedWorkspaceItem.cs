using System.Numerics;

namespace Velmora;

/// <summary>An item that the player can place freely, resize, turn and mirror. It has handles for all of that.</summary>
public abstract class PlacedWorkspaceItem<T> : GameLabWorkspaceItem<T>
    where T : MinigameAssetConfig, ILocalPosition2DConfig, ISizeConfig, IRotation2DConfig, IFlipXYConfig, new()
{
    private const float Smallest = 10;

    protected abstract T Record { get; }

    /// <summary>False for items that always stay upright.</summary>
    protected virtual bool CanTurn => true;

    /// <summary>Updates the item after its configuration has changed.</summary>
    protected abstract void Apply();

    public override void PositionItem(Vector2 place)
    {
        base.PositionItem(place);
        Record.localPosition = Node.Position;
    }

    public override List<ConfigurableAssetPropertyControl> BuildAttributesPanel(ItemAttributesPanel attributesPanel) =>
        [
            .. base.BuildAttributesPanel(attributesPanel),
            Flip(attributesPanel, () => (Record.flipX, Record.flipY), now => (Record.flipX, Record.flipY) = now),
        ];

    public override void BuildGizmos(GameLabSelectionWidget selectionWidget)
    {
        base.BuildGizmos(selectionWidget);
        selectionWidget.AddSizeGizmo(true, true, null, ApplyScale);
        if (CanTurn)
            selectionWidget.AddRotateGizmo(null, Turn);
    }

    /// <summary>Resizes the item around its centre. Dragging right or down makes it larger.</summary>
    private void ApplyScale(PointerEvent e, bool lockAspect)
    {
        var movement = WayOf(e);
        var size = Record.size;
        Vector2 growth;
        if (lockAspect)
        {
            var ratio = size.X / size.Y;
            growth =
                MathF.Abs(movement.X) < MathF.Abs(movement.Y) ? new(movement.X, movement.X / ratio) : new(-movement.Y * ratio, -movement.Y);
        }
        else
        {
            growth = AlongSides(movement);
        }
        size += 2 * growth;
        // Keep a minimum size: the player could not enlarge an invisible item again.
        if (size.X < Smallest || size.Y < Smallest)
            return;
        Record.size = size;
        Apply();
    }

    /// <summary>
    /// Converts a drag into changes of width and height. On a turned item, the side that faces right follows the finger to the right, and
    /// the side that faces down follows it down.
    /// </summary>
    private Vector2 AlongSides(Vector2 movement)
    {
        var (sin, cos) = MathF.SinCos(Node.Angle * MathF.PI / 180);
        Vector2 up = new(-sin, cos),
            right = new(cos, sin);
        Vector2[] sides = [up, -up, right, -right];
        var (lowest, rightmost) = (sides.MinBy(side => side.Y), sides.MaxBy(side => side.X));
        var (down, across) = (Vector2.Dot(lowest, movement), Vector2.Dot(rightmost, movement));
        return rightmost == right || rightmost == -right ? new(across, down) : new(down, across);
    }

    private void Turn(PointerEvent e)
    {
        var now = e.World - _workspace.LevelCamera.ToScreen(World.PlaceOf(Node));
        var before = now - e.Delta;
        var angle = MathF.Atan2(before.X * now.Y - before.Y * now.X, Vector2.Dot(before, now));
        Record.rotation += angle * 180 / MathF.PI;
        Apply();
    }
}
