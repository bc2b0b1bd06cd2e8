/*
 * Builds settings whose options are a row of buttons and reports the value of the one that is
 * switched on. The subclasses differ only in their template key; layout and behaviour come from
 * the shared base. Build creates the title and an empty holder once, and each Setup refills the
 * holder.
 */
namespace Velmora;

/// <summary>A control that shows its options as buttons in a row, one of them chosen.</summary>
public abstract class SettingsButtons : SettingsListWidget
{
    private Label _titleLabel = null!;
    private Node _buttonHolder = null!;

    public override void Setup(ButtonInfo[] buttonInfo, string titleLabel, int defaultIndex)
    {
        _titleLabel.Text = titleLabel;
        Clear();
        // Without options the clamp below would get an upper bound of -1 and throw.
        if (buttonInfo.Length == 0) return;
        var names = buttonInfo.Select(option => (option.label, (Material.Icons.MaterialIconKind?)null));
        var tabs = _buttonHolder.AddTabs(0, 0, Look.Content, [.. names]);
        // Chosen before the handlers are attached, so the default is not reported. An index
        // outside the range is moved to the nearest option: 5 becomes 2 with three options.
        tabs.Members[Math.Clamp(defaultIndex, 0, buttonInfo.Length - 1)].SetSilently(true);
        foreach (var (toggle, option) in tabs.Members.Zip(buttonInfo))
        {
            toggle.Changed += on =>
            {
                // A button that is switched off also raises Changed; this check keeps one choice
                // from being reported twice.
                if (on) ConfigUpdated?.Invoke(option.value);
            };
        }
    }

    private void Clear()
    {
        // Iterates over a copy, because destroying a child can change the collection being read.
        foreach (var child in _buttonHolder.Children.ToArray()) child.Destroy();
    }

    public override void Reset()
    {
        Clear();
        base.Reset();
    }

    protected static Node Build<T>() where T : SettingsButtons, new()
    {
        var node = new Node("Setting");
        node.Box.Size = new(Look.Content, 116);
        var control = node.Add<T>();
        control._titleLabel = node.Text("", TextStyle.Strong, 0, 0, Look.Content, 44);
        control._buttonHolder = node.Put("Buttons", 0, 50, Look.Content, 64);
        return node;
    }
}

/// <summary>For values that follow each other, such as a number of laps.</summary>
public sealed class SettingsListSteppedSlider : SettingsButtons
{
    [Template("SettingsList_Slider")] private static Node Build() => Build<SettingsListSteppedSlider>();
}

public sealed class SettingsListToggleWidget : SettingsButtons
{
    [Template("SettingsList_ButtonToggleWidget")] private static Node Build() => Build<SettingsListToggleWidget>();
}

/// <summary>For two values: the second one reports 1, the first one 0.</summary>
public sealed class SettingsListOnOffWidget : SettingsButtons
{
    [Template("SettingsList_OnOffWidget")] private static Node Build() => Build<SettingsListOnOffWidget>();
}
