/*
 * Ties scenery in the level editor to its configuration record and extends the attributes panel of
 * the base class with controls that fit the asset. Setup stores the asset that Record, Apply and
 * the panel read, so it has to run before them. The moving variant keeps a second, more specific
 * reference to the same asset and adds a speed slider.
 */
namespace Velmora;

/// <summary>Scenery in the editor. The player can resize, turn and mirror it, and choose its layer.</summary>
public class DecorationWorkspaceItem : PlacedWorkspaceItem<DecorationConfig>
{
    [Inject]
    private readonly ConfigurableAssetPropertyControl_Layer.Factory _layerFactory = null!;

    private IDecorationAsset _decoration = null!;

    protected override DecorationConfig Record => _decoration.Record;

    /// <summary>Call before the workspace sets the item up.</summary>
    public DecorationWorkspaceItem Setup(IDecorationAsset decoration)
    {
        _decoration = decoration;
        Node.GetOrAdd<SpriteAlphaRaycastFilter>();
        return this;
    }

    protected override void Apply() => _ = _decoration.ProcessConfig();

    public override List<ConfigurableAssetPropertyControl> BuildAttributesPanel(ItemAttributesPanel attributesPanel)
    {
        var controls = base.BuildAttributesPanel(attributesPanel);
        if (_decoration.HasLayers)
        {
            controls.Add(
                _layerFactory.Create(attributesPanel.ControlGroup).Setup("Layer", WorkspaceAsset, () => Record.layer, MoveToLayer)
            );
        }
        // Without a picture of its own, the item gets neither the frame control nor the image
        // control.
        if (OwnPicture is not { } picture)
            return controls;
        if (picture.HasFrame)
            controls.Add(Frame(attributesPanel));
        // Goes in front of the controls from the base class, so the order is image, base controls,
        // layer, frame.
        controls.Insert(0, Image(attributesPanel));
        return controls;
    }

    /// <summary>
    /// Reads the world position before the layer changes and puts the item back there once the
    /// record has been processed. Sorting is validated last, when layer and position are both set.
    /// </summary>
    private void MoveToLayer(int layer)
    {
        var place = World.PlaceOf(Node);
        Record.layer = layer;
        _ = _decoration.ProcessConfig();
        PositionItem(place);
        _workspace.ValidateItemSorting();
    }
}

/// <summary>Scenery that drifts through the level.</summary>
public sealed class MovingDecorationWorkspaceItem : DecorationWorkspaceItem
{
    private const float Fastest = 500;

    [Inject]
    private readonly ConfigurableAssetPropertyControl_Slider.Factory _sliderFactory = null!;

    private MovingDecorationMinigameAsset _movingDecoration = null!;

    public MovingDecorationWorkspaceItem Setup(MovingDecorationMinigameAsset movingDecoration)
    {
        _movingDecoration = movingDecoration;
        // The base qualifier is needed: a plain Setup call would choose this overload again and
        // recurse without end.
        base.Setup(movingDecoration);
        return this;
    }

    /// <summary>
    /// Speed comes after all controls of the base class. The slider reads and writes the asset's
    /// config directly, so config must be set by the time these callbacks run.
    /// </summary>
    public override List<ConfigurableAssetPropertyControl> BuildAttributesPanel(ItemAttributesPanel attributesPanel) =>
        [
            .. base.BuildAttributesPanel(attributesPanel),
            _sliderFactory
                .Create(attributesPanel.ControlGroup)
                .Setup(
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
