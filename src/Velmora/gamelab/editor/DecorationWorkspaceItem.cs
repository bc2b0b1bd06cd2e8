using System.Numerics;

namespace Velmora;

/// <summary>Scenery in the editor: it is sized, turned, mirrored and laid on one of the level's layers.</summary>
public class DecorationWorkspaceItem : GameLabWorkspaceItem<DecorationConfig>
{
    private const float Smallest = 10;

    [Inject] private readonly ConfigurableAssetPropertyControl_Layer.Factory _layerFactory = null!;

    private IDecorationAsset _decoration = null!;

    private DecorationConfig Record => _decoration.Record;

    /// <summary>Before the workspace sets the item up.</summary>
    public DecorationWorkspaceItem Setup(IDecorationAsset decoration)
    {
        _decoration = decoration;
        Node.GetOrAdd<SpriteAlphaRaycastFilter>();
        return this;
    }

    public override void PositionItem(Vector2 place)
    {
        base.PositionItem(place);
        Record.localPosition = Node.Position;
    }

    public override List<ConfigurableAssetPropertyControl> BuildAttributesPanel(ItemAttributesPanel attributesPanel)
    {
        var controls = base.BuildAttributesPanel(attributesPanel);
        controls.Add(Flip(attributesPanel, () => (Record.flipX, Record.flipY), now => (Record.flipX, Record.flipY) = now));
        controls.Add(_layerFactory.Create(attributesPanel.ControlGroup).Setup("Layer", WorkspaceAsset, () => Record.layer, MoveToLayer));
        if (OwnPicture is not { } picture) return controls;
        if (picture.HasFrame) controls.Add(Frame(attributesPanel));
        controls.Insert(0, Image(attributesPanel));
        return controls;
    }

    private void MoveToLayer(int layer)
    {
        var place = World.PlaceOf(Node);
        Record.layer = layer;
        _ = _decoration.ProcessConfig();
        PositionItem(place);
        _workspace.ValidateItemSorting();
    }

    public override void BuildGizmos(GameLabSelectionWidget selectionWidget)
    {
        base.BuildGizmos(selectionWidget);
        selectionWidget.AddSizeGizmo(true, true, null, ApplyScale);
        selectionWidget.AddRotateGizmo(null, Turn);
    }

    /// <summary>Right and down make it larger, about its middle.</summary>
    private void ApplyScale(PointerEvent e, bool lockAspect)
    {
        var parent = Node.Parent!;
        var way = parent.ToLocal(e.World) - parent.ToLocal(e.World - e.Delta);
        var size = Record.size;
        Vector2 growth;
        if (lockAspect)
        {
            var ratio = size.X / size.Y;
            growth = MathF.Abs(way.X) < MathF.Abs(way.Y) ? new(way.X, way.X / ratio) : new(-way.Y * ratio, -way.Y);
        }
        else
        {
            growth = AlongSides(way);
        }
        size += 2 * growth;
        // Without a size it could never be grown again.
        if (size.X < Smallest || size.Y < Smallest) return;
        Record.size = size;
        _ = _decoration.ProcessConfig();
    }

    /// <summary>The side that looks right follows the finger to the right, the one that looks down follows it down.</summary>
    private Vector2 AlongSides(Vector2 way)
    {
        var (sin, cos) = MathF.SinCos(Node.Angle * MathF.PI / 180);
        Vector2 up = new(-sin, cos), right = new(cos, sin);
        Vector2[] sides = [up, -up, right, -right];
        var (lowest, rightmost) = (sides.MinBy(side => side.Y), sides.MaxBy(side => side.X));
        var (down, across) = (Vector2.Dot(lowest, way), Vector2.Dot(rightmost, way));
        return rightmost == right || rightmost == -right ? new(across, down) : new(down, across);
    }

    private void Turn(PointerEvent e)
    {
        var now = e.World - _workspace.LevelCamera.ToScreen(World.PlaceOf(Node));
        var before = now - e.Delta;
        var angle = MathF.Atan2(before.X * now.Y - before.Y * now.X, Vector2.Dot(before, now));
        Record.rotation += angle * 180 / MathF.PI;
        _ = _decoration.ProcessConfig();
    }
}

/// <summary>Scenery that drifts through the level.</summary>
public sealed class MovingDecorationWorkspaceItem : DecorationWorkspaceItem
{
    private const float Fastest = 500;

    [Inject] private readonly ConfigurableAssetPropertyControl_Slider.Factory _sliderFactory = null!;

    private MovingDecorationMinigameAsset _movingDecoration = null!;

    public MovingDecorationWorkspaceItem Setup(MovingDecorationMinigameAsset movingDecoration)
    {
        _movingDecoration = movingDecoration;
        base.Setup(movingDecoration);
        return this;
    }

    public override List<ConfigurableAssetPropertyControl> BuildAttributesPanel(ItemAttributesPanel attributesPanel) =>
    [
        .. base.BuildAttributesPanel(attributesPanel),
        _sliderFactory.Create(attributesPanel.ControlGroup).Setup(
            "Speed",
            WorkspaceAsset,
            () => _movingDecoration.config!.moveSpeed,
            speed => _movingDecoration.config!.moveSpeed = speed,
            0,
            Fastest,
            wholeNumbers: true
        ),
    ];
}
