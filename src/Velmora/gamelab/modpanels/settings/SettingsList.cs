namespace Velmora;

/// <summary>A list of settings. Each is a choice between a few values and has its own control.</summary>
public sealed class SettingsList : AbstractInjectableWidget
{
    [Inject]
    private readonly AddressableAssetPool _assetPool = null!;

    private readonly List<SettingsListWidget> _spawnedWidgets = [];
    private Node _settingsContainer = null!;

    /// <param name="controlKey">"SettingsList_Slider", "SettingsList_ButtonToggleWidget" or "SettingsList_OnOffWidget".</param>
    /// <param name="configUpdated">Receives each chosen value.</param>
    /// <returns>The control, on which the game must call <see cref="SettingsListWidget.Setup"/>; null for an unknown key.</returns>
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

/// <summary>A control of a <see cref="SettingsList"/>.</summary>
public abstract class SettingsListWidget : AbstractInjectableWidget
{
    /// <param name="label">The text that the player sees.</param>
    /// <param name="icon">Key or address of a picture; empty for none.</param>
    /// <param name="value">The value that is reported for this option.</param>
    public readonly record struct ButtonInfo(string label, string icon, int value);

    public Action<int>? ConfigUpdated { get; set; }

    /// <summary>Sets the options, in their order from the left.</summary>
    public abstract void Setup(ButtonInfo[] buttonInfo, string titleLabel, int defaultIndex);

    public override void Reset() => ConfigUpdated = null;
}
