/*
 * Puts a button in the tab of a property, in a plain version and in one whose face shows a preset
 * or asset picture under a pencil. Neither edits a value: the tap runs the callback given to
 * Setup, which leads to the larger page. The Build methods make the nodes and store the button in
 * the control, and OnCreate, which needs that button, connects the tap. Reset drops the callback
 * so that the control can be set up again for another property.
 */
using Material.Icons;

namespace Velmora;

/// <summary>A button that opens a page for a property that needs more space.</summary>
public class ConfigurableAssetPropertyButton : ConfigurableAssetPropertyControl
{
    [WidgetPool("GameLab/PropertyButton")]
    public sealed class Factory : WidgetFactory<ConfigurableAssetPropertyButton>;

    private Action? _clickCallback;

    protected RaisedButton _button { get; set; } = null!;

    public ConfigurableAssetPropertyControl Setup(string label, Action? clickCallback)
    {
        (_title, _clickCallback) = (label, clickCallback);
        _button.Text = label;
        return this;
    }

    /// <summary>
    /// The handler reads _clickCallback at the time of the tap, so a later Setup changes what the
    /// button does without a second subscription.
    /// </summary>
    protected override void OnCreate() => _button.Clicked += OnClick_Button;

    protected virtual void OnClick_Button() => _clickCallback?.Invoke();

    /// <summary>
    /// A tap after this does nothing. The title and the button text stay until the next Setup
    /// replaces them.
    /// </summary>
    public override void Reset() => _clickCallback = null;

    [Template("Injected/Widgets/GameLab/PropertyButton")]
    private static Node Build()
    {
        var node = PropertyRow.Template("Button");
        node.Add<ConfigurableAssetPropertyButton>()._button = node.AddButton("Edit", ButtonKind.Secondary, 175, 70, 400, 88);
        return node;
    }
}

/// <summary>The same button with a picture of the edited object.</summary>
public class ConfigurableAssetPropertyControl_EditButton : ConfigurableAssetPropertyButton
{
    [WidgetPool("GameLab/PropertyButton_EditButton")]
    public new sealed class Factory : WidgetFactory<ConfigurableAssetPropertyControl_EditButton>;

    private const float Side = 168;

    public MinigameAssetPresetWidget PresetWidget { get; private set; } = null!;

    public ConfigurableAssetPropertyControl Setup(ConfigurableMinigameAssetPreset assetPreset, Action? clickCallback)
    {
        PresetWidget.Setup(assetPreset);
        // The empty label keeps text off the picture, and it also becomes the title of the tab.
        return Setup("", clickCallback);
    }

    public ConfigurableAssetPropertyControl Setup(ConfigurableMinigameAssetInfo assetInfo, Action? clickCallback)
    {
        PresetWidget.Setup(assetInfo);
        return Setup("", clickCallback);
    }

    public override void Reset()
    {
        PresetWidget.Reset();
        base.Reset();
    }

    [Template("Injected/Widgets/GameLab/PropertyButton_EditButton")]
    private static Node Build() => Build<ConfigurableAssetPropertyControl_EditButton>();

    /// <summary>
    /// Generic so that a derived control can use the same layout with its own type. It has to fill
    /// both _button and PresetWidget, because OnCreate, Setup and Reset use them without a null
    /// check.
    /// </summary>
    protected static Node Build<T>()
        where T : ConfigurableAssetPropertyControl_EditButton, new()
    {
        var node = PropertyRow.Template("EditButton");
        var control = node.Add<T>();
        var place = node.Put("Button", (Look.Width - Side) / 2, 30, Side, Side);
        control._button = RaisedButton.On(place, ButtonKind.Secondary, "", TextStyle.Button, lip: 8, corner: 32);
        control.PresetWidget = MinigameAssetPresetWidget.On(control._button.Face.Fill("Picture", 18));
        var pen = control._button.Face.Sign(MaterialIconKind.Pencil, Look.Gold, Side - 46, 10, 36);
        // Lets a tap on the pencil reach the button below it.
        pen.Hits = false;
        return node;
    }
}
