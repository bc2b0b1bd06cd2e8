namespace Velmora;

/// <summary>The presets on a tab of the option panel.</summary>
public sealed class ModWidgetAssetPresetList : AssetPresetList
{
    /// <summary>For games that also take the player's own picture: a private copy of the preset that carries it, and its frames.</summary>
    public sealed class CustomPresetParams(
        IReadOnlyList<ConfigurableMinigameAssetPreset> _customImageFrames,
        ConfigurableMinigameAssetPreset _containerPreset,
        IArtInfoContainer _artInfoContainer) : IDisposable
    {
        public IReadOnlyList<ConfigurableMinigameAssetPreset> customImageFrames => _customImageFrames;
        public ConfigurableMinigameAssetPreset? containerPreset { get; set; } = _containerPreset;
        public IArtInfoContainer artInfoContainer => _artInfoContainer;

        public static CustomPresetParams Create<T>(T containerPreset, IReadOnlyList<ConfigurableMinigameAssetPreset> customImageFrames)
            where T : ConfigurableMinigameAssetPreset, IArtInfoContainer
        {
            var copy = Json.Copy(containerPreset);
            return new(customImageFrames, copy, copy);
        }

        public void Dispose() => containerPreset = null;
    }

    private CustomPresetParams? _customPresetParams;

    /// <param name="customPresetParams">Belong to the list from now on.</param>
    /// <param name="presetSelectionCallback">Gets the preset of every click.</param>
    public void Init(
        IEnumerable<ConfigurableMinigameAssetPreset> data,
        CustomPresetParams? customPresetParams,
        Action<ConfigurableMinigameAssetPreset>? presetSelectionCallback
    )
    {
        _customPresetParams?.Dispose();
        _customPresetParams = customPresetParams;
        Init(data, null, selected =>
        {
            if (selected is [var first, ..]) presetSelectionCallback?.Invoke(first);
        });
    }

    public override void Reset()
    {
        _customPresetParams?.Dispose();
        _customPresetParams = null;
        base.Reset();
    }

    [Template(ModWidgetKeys.ASSET_PRESET_LIST)]
    private static Node Build()
    {
        var node = new Node("AssetPresetList");
        var list = On<ModWidgetAssetPresetList>(node);
        // Another tab hides it for a while.
        list.ClearOnDisable = false;
        list.SetSelectionType(InfiniteListItemSelectionType.Single);
        return node;
    }
}
