/*
 * Edits a list of switches, with a toggle for each entry. Setup writes the labels, and
 * InitControlValue takes the list from the getter and shows as many toggles as it has entries. A
 * change is written into that same list object, which then goes to the setter, so a getter that
 * returns its own list sees the change even before the setter runs.
 */
using Material.Icons;

namespace Velmora;

/// <summary>Up to three independent switches.</summary>
public sealed class ConfigurableAssetPropertyControl_Toggle : ConfigurableAssetPropertyControl<List<bool>>
{
    [WidgetPool("GameLab/PropertyControl_Toggle", 4)]
    public sealed class Factory : WidgetFactory<ConfigurableAssetPropertyControl_Toggle>;

    private const int MaxToggles = 3;

    private Toggle[] _toggles = [];
    private Label[] _toggleLabels = [];
    private List<bool> _currentValues = [];

    public ConfigurableAssetPropertyControl<List<bool>> Setup(
        string label,
        ConfigurableMinigameAsset? asset,
        List<string> toggleLabels,
        Func<List<bool>>? getter,
        Action<List<bool>>? setter
    )
    {
        // Zip ends with the shorter list. A toggle without a new label keeps its old text, so
        // there should be a label for each value.
        foreach (var (text, title) in _toggleLabels.Zip(toggleLabels))
            text.Text = title;
        return Setup(label, asset, getter, setter);
    }

    protected override void OnCreate()
    {
        for (var i = 0; i < _toggles.Length; i++)
        {
            // The handler needs its own copy, because the loop variable is shared and would be 3
            // in each handler after the loop.
            var index = i;
            _toggles[i].Changed += on =>
            {
                // After Reset the list is empty, and a late change ends here.
                if (index >= _currentValues.Count)
                    return;
                _currentValues[index] = on;
                SetPropertyValue(_currentValues);
            };
        }
    }

    protected override void InitControlValue()
    {
        if (_getter == null)
            return;
        _currentValues = _getter();
        for (var i = 0; i < _toggles.Length; i++)
        {
            // With two values the third toggle is hidden. Values beyond the third get no toggle
            // but stay in the list that the setter receives.
            _toggles[i].Node.On = i < _currentValues.Count;
            if (i < _currentValues.Count)
                _toggles[i].SetSilently(_currentValues[i]);
        }
    }

    public override void Reset()
    {
        // Takes a new list instead of clearing the old one, which came from the getter and may
        // still be in use there.
        _currentValues = [];
        base.Reset();
    }

    [Template("Injected/Widgets/GameLab/PropertyControl_Toggle")]
    private static Node Build()
    {
        var node = PropertyRow.Template("Toggles");
        var control = node.Add<ConfigurableAssetPropertyControl_Toggle>();
        // Without a group the toggles don't switch each other off. Their empty texts are filled in
        // by Setup.
        control._toggles = PropertyRow.Toggles(
            node,
            null,
            [.. Enumerable.Repeat(("", (MaterialIconKind?)MaterialIconKind.CheckboxBlankCircleOutline), MaxToggles)]
        );
        foreach (var toggle in control._toggles)
        {
            var sign = toggle.Node.FindChild<Glyph>(inactiveToo: true)!;
            toggle.Shown += on => sign.Kind = on ? MaterialIconKind.CheckCircle : MaterialIconKind.CheckboxBlankCircleOutline;
        }
        control._toggleLabels = [.. control._toggles.Select(toggle => toggle.Node.FindChild<Label>(inactiveToo: true)!)];
        return node;
    }
}
