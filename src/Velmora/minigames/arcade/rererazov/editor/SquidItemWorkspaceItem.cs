/*
 * Lets the player place a treasure and set its points and, where allowed, its picture. Setup has
 * to come first, because the other members work on the config of the given SquidItem. The controls
 * write into that config through Record, and Apply makes the treasure show it.
 */
using System.Numerics;

namespace Velmora;

/// <summary>A treasure in the editor.</summary>
public sealed class SquidItemWorkspaceItem : PlacedWorkspaceItem<SquidItem.SquidItemConfig>
{
    /// <summary>
    /// Same order as the labels of the slider below, which hands over only an index.
    /// </summary>
    private static readonly int[] pointsValues = [100, 200, 1000];

    [Inject]
    private readonly ConfigurableAssetPropertyControl_SelectionSlider.Factory _selectionSliderFactory = null!;

    private SquidItem squidItem = null!;

    protected override SquidItem.SquidItemConfig Record => squidItem.config!;

    public SquidItemWorkspaceItem Setup(SquidItem item)
    {
        squidItem = item;
        return this;
    }

    protected override void Apply() => _ = squidItem.ProcessConfig();

    /// <summary>Keeps the treasure in the water, where the squid can collect it.</summary>
    public override void PositionItem(Vector2 place)
    {
        const float half = RereRazovTemplate.Height / 2;
        // Limits the position, not the outline, so a treasure at the edge may reach beyond it. X
        // is left free.
        base.PositionItem(place with { Y = Math.Clamp(place.Y, -half, half) });
    }

    public override List<ConfigurableAssetPropertyControl> BuildAttributesPanel(ItemAttributesPanel attributesPanel)
    {
        var controls = base.BuildAttributesPanel(attributesPanel);
        // A stored value outside the list, such as 150, gives index -1 and is shown as 100. It
        // stays stored until the player moves the slider.
        controls.Add(
            _selectionSliderFactory
                .Create(attributesPanel.ControlGroup)
                .Setup(
                    "Points Value",
                    ["100", "200", "1000"],
                    null,
                    () => Math.Max(0, Array.IndexOf(pointsValues, Record.pointsValue)),
                    chosen => Record.pointsValue = pointsValues[chosen]
                )
        );
        // Only treasures that allow an image and have a picture with a config get the image
        // control. The picture first takes the shape of the box: 300 by 200 gives a ratio of 1.5.
        if (!Record.canAddImage || OwnPicture is not { config: { } picture })
            return controls;
        (picture.aspectRatio, picture.overrideAspectRatio) = (Node.Box.Width / Node.Box.Height, true);
        controls.Add(Image(attributesPanel));
        return controls;
    }
}
