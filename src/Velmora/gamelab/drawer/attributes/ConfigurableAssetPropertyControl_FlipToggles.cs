/*
 * Edits the two flips as one pair, with a toggle for each. A change of either toggle goes to
 * Store, which reads both and passes them on together. InitControlValue sets them from the getter.
 */
using Material.Icons;

namespace Velmora;

/// <summary>Flips an object horizontally, vertically, or both.</summary>
public sealed class ConfigurableAssetPropertyControl_FlipToggles : ConfigurableAssetPropertyControl<(bool horizontal, bool vertical)>
{
    [WidgetPool("GameLab/PropertyControl_FlipToggles", 1)]
    public sealed class Factory : WidgetFactory<ConfigurableAssetPropertyControl_FlipToggles>;

    private Toggle _toggleHorizontal = null!,
        _toggleVertical = null!;

    protected override void OnCreate()
    {
        _toggleHorizontal.Changed += _ => Store();
        _toggleVertical.Changed += _ => Store();
    }

    private void Store() => SetPropertyValue((_toggleHorizontal.IsOn, _toggleVertical.IsOn));

    protected override void InitControlValue()
    {
        if (_getter == null)
            return;
        var (horizontal, vertical) = _getter();
        // Set silently, because a report after the first toggle would make Store write the new
        // horizontal value with the old vertical one.
        _toggleHorizontal.SetSilently(horizontal);
        _toggleVertical.SetSilently(vertical);
    }

    [Template("Injected/Widgets/GameLab/PropertyControl_FlipToggles")]
    private static Node Build()
    {
        var node = PropertyRow.Template("Flip");
        var control = node.Add<ConfigurableAssetPropertyControl_FlipToggles>();
        // No group is given, so both flips can be on at once. The order of the entries must match
        // the assignment below.
        var toggles = PropertyRow.Toggles(
            node,
            null,
            ("Sideways", MaterialIconKind.FlipHorizontal),
            ("Upside down", MaterialIconKind.FlipVertical)
        );
        (control._toggleHorizontal, control._toggleVertical) = (toggles[0], toggles[1]);
        return node;
    }
}
