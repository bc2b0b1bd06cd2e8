/*
 * Shows the layer as two toggles of one group, where the position of a toggle is the layer number:
 * 0 is behind, 1 is in front.
 */
using Material.Icons;

namespace Velmora;

/// <summary>Moves an object behind or in front of the level.</summary>
public sealed class ConfigurableAssetPropertyControl_Layer : ConfigurableAssetPropertyControl<int>
{
    [WidgetPool("GameLab/PropertyControl_Layer", 1)]
    public sealed class Factory : WidgetFactory<ConfigurableAssetPropertyControl_Layer>;

    private Toggle[] _toggles = [];

    protected override void OnCreate() => _toggles.Listen(SetPropertyValue);

    /// <summary>
    /// A layer of 5 shows as in front and -2 as behind. The stored number stays as it is until a
    /// toggle is changed.
    /// </summary>
    protected override void InitControlValue()
    {
        if (_getter == null)
            return;
        // The object may be on a layer without a button.
        _toggles[Math.Clamp(_getter(), 0, _toggles.Length - 1)].SetSilently(true);
    }

    [Template("Injected/Widgets/GameLab/PropertyControl_Layer")]
    private static Node Build()
    {
        var node = PropertyRow.Template("Layer");
        var control = node.Add<ConfigurableAssetPropertyControl_Layer>();
        // Swapping these entries would swap the layers that the buttons stand for.
        control._toggles = PropertyRow.Toggles(
            node,
            node.Add<ToggleGroup>(),
            ("Behind", MaterialIconKind.ArrangeSendToBack),
            ("In front", MaterialIconKind.ArrangeBringToFront)
        );
        return node;
    }
}
