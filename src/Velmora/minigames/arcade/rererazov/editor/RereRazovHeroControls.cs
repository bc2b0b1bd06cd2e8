/*
 * Supplies two controls for the settings of the squid: a pair of toggles for a true or false
 * gravity value, and a button that reuses the base edit button. Each has a factory that the widget
 * pool finds by path, and a Build method that makes its template.
 */
using Material.Icons;

namespace Velmora;

/// <summary>Chooses whether the squid sinks or floats up between strokes.</summary>
public sealed class ConfigurableAssetPropertyControl_RereRazovGravity : ConfigurableAssetPropertyControl<bool>
{
    /// <summary>
    /// The path equals that of the template on Build without "Injected/Widgets/", so change both
    /// together.
    /// </summary>
    [WidgetPool("GameLab/RereRazov/PropertyControl_RereRazovGravity")]
    public sealed class Factory : WidgetFactory<ConfigurableAssetPropertyControl_RereRazovGravity>;

    private Toggle _sinkToggle = null!,
        _floatToggle = null!;

    /// <summary>
    /// The position in this array is the value: 0 sinks and gives false, 1 floats and gives true.
    /// Swapping the two would reverse the gravity.
    /// </summary>
    protected override void OnCreate() => new[] { _sinkToggle, _floatToggle }.Listen(chosen => SetPropertyValue(chosen == 1));

    protected override void InitControlValue()
    {
        // Without a getter there is no value to show, and the toggles stay as they were built.
        if (_getter != null)
            (_getter() ? _floatToggle : _sinkToggle).SetSilently(true);
    }

    [Template("Injected/Widgets/GameLab/RereRazov/PropertyControl_RereRazovGravity")]
    private static Node Build()
    {
        var node = PropertyRow.Template("Gravity");
        var control = node.Add<ConfigurableAssetPropertyControl_RereRazovGravity>();
        // The toggles come back in the order of these labels, and the indexes below rely on it.
        var toggles = PropertyRow.Toggles(
            node,
            node.Add<ToggleGroup>(),
            ("Sinks", MaterialIconKind.ArrowDownBold),
            ("Floats", MaterialIconKind.ArrowUpBold)
        );
        (control._sinkToggle, control._floatToggle) = (toggles[0], toggles[1]);
        return node;
    }
}

/// <summary>Shows the squid and opens its settings.</summary>
public sealed class ConfigurableAssetPropertyButton_RereRazovHero : ConfigurableAssetPropertyControl_EditButton
{
    [WidgetPool("GameLab/RereRazov/PropertyButton_RereRazovHero")]
    public new sealed class Factory : WidgetFactory<ConfigurableAssetPropertyButton_RereRazovHero>;

    [Template("Injected/Widgets/GameLab/RereRazov/PropertyButton_RereRazovHero")]
    private static Node Build() => Build<ConfigurableAssetPropertyButton_RereRazovHero>();
}
