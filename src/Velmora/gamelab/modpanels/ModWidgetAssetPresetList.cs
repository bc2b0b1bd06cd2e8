namespace Velmora;

/// <summary>The picker for presets on a tab of the options panel. Some games also accept a picture that the player has cut out.</summary>
public sealed class ModWidgetAssetPresetList : AssetPresetList
{
    /// <summary>For games that also accept the player's own picture: a copy of the preset that will contain it, and its frames.</summary>
    public sealed class CustomPresetParams(
        IReadOnlyList<ConfigurableMinigameAssetPreset> _customImageFrames,
        ConfigurableMinigameAssetPreset _containerPreset,
        IArtInfoContainer _artInfoContainer
    ) : IDisposable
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

        /// <summary>Lets the player cut out a picture. The result is ignored if the list belongs to another game by then.</summary>
        /// <param name="forget">Clears the earlier selection.</param>
        public void Ask(DisplayManager displays, Action forget, Action<ConfigurableMinigameAssetInfo> chosen) =>
            displays
                .OpenPopup<GameLabCustomHeroPopup>()
                .Setup(
                    artInfoContainer.ArtAssetInfo,
                    customImageFrames,
                    picture =>
                    {
                        if (containerPreset == null)
                            return;
                        forget();
                        artInfoContainer.ArtAssetInfo = picture;
                        chosen(picture);
                    }
                );

        public void Dispose() => containerPreset = null;
    }

    [Inject]
    private readonly DisplayManager _displayManager = null!;

    private CustomPresetParams? _customPresetParams;
    private Action<ConfigurableMinigameAssetPreset>? _presetSelectionCallback;

    protected override bool OffersOwn => _customPresetParams != null;

    /// <param name="customPresetParams">The list disposes it.</param>
    /// <param name="presetSelectionCallback">Receives each picked preset, also the one with the player's picture.</param>
    public void Init(
        IEnumerable<ConfigurableMinigameAssetPreset> data,
        CustomPresetParams? customPresetParams,
        Action<ConfigurableMinigameAssetPreset>? presetSelectionCallback
    )
    {
        _customPresetParams?.Dispose();
        (_customPresetParams, _presetSelectionCallback) = (customPresetParams, presetSelectionCallback);
        Init(
            data,
            null,
            selected =>
            {
                if (selected is [var first, ..])
                    presetSelectionCallback?.Invoke(first);
            }
        );
    }

    private void OnClick_UploadCustomImage() =>
        _customPresetParams?.Ask(_displayManager, Forget, _ => _presetSelectionCallback?.Invoke(_customPresetParams.containerPreset!));

    public override void Reset()
    {
        _customPresetParams?.Dispose();
        (_customPresetParams, _presetSelectionCallback) = (null, null);
        base.Reset();
    }

    [Template(ModWidgetKeys.ASSET_PRESET_LIST)]
    private static Node Build()
    {
        var node = new Node("AssetPresetList");
        var list = On<ModWidgetAssetPresetList>(node);
        list.FirstCell = FirstCell.In(node, "Photo");
        list.FirstCell.Click.Clicked += list.OnClick_UploadCustomImage;
        // The list is also hidden while another tab is selected, so it must keep its entries.
        list.ClearOnDisable = false;
        list.SetSelectionType(InfiniteListItemSelectionType.Single);
        return node;
    }
}
