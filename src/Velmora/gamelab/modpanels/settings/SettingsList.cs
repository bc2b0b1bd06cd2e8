namespace Velmora;

/// <summary>Options that are a choice among a few values, one control for each.</summary>
public sealed class SettingsList : AbstractInjectableWidget
{
    [Inject]
    private readonly AddressableAssetPool _assetPool = null!;

    private readonly List<SettingsListWidget> _spawnedWidgets = [];
    private Node _settingsContainer = null!;

    /// <param name="controlKey">"SettingsList_Slider", "SettingsList_ButtonToggleWidget" or "SettingsList_OnOffWidget".</param>
    /// <param name="configUpdated">Gets the value of every choice.</param>
    /// <returns>The control, for the game to call its <see cref="SettingsListWidget.Setup"/>; none when there is no such control.</returns>
    public Task<T?> AddControl<T>(string controlKey, Action<int> configUpdated)
        where T : SettingsListWidget
    {
        var control = _assetPool.Create<T>(controlKey);
        if (control != null)
        {
            control.Node.SetParent(_settingsContainer, Keep.Local);
            control.ConfigUpdated = configUpdated;
            _spawnedWidgets.Add(control);
        }
        return Task.FromResult(control);
    }

    public override void Reset()
    {
        foreach (var control in _spawnedWidgets)
            control.Dispose();
        _spawnedWidgets.Clear();
    }

    [Template(ModWidgetKeys.MOD_SETTINGS_LIST)]
    private static Node Build()
    {
        var node = new Node("SettingsList");
        var list = node.Add<SettingsList>();
        list._settingsContainer = node.Fill("Settings", Look.Margin);
        var column = list._settingsContainer.Add<Column>();
        (column.Spacing, column.Align, column.Stretch) = (20, Corner.Upper, true);
        return node;
    }
}

/// <summary>A control of that list.</summary>
public abstract class SettingsListWidget : AbstractInjectableWidget
{
    /// <param name="label">What the player reads.</param>
    /// <param name="icon">Key or address of a picture; empty for none.</param>
    /// <param name="value">What is reported when this one is chosen.</param>
    public readonly record struct ButtonInfo(string label, string icon, int value);

    public Action<int>? ConfigUpdated { get; set; }

    /// <summary>Its options in their order.</summary>
    public abstract void Setup(ButtonInfo[] buttonInfo, string titleLabel, int defaultIndex);

    public override void Reset() => ConfigUpdated = null;
}
