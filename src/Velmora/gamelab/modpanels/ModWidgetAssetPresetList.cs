namespace Velmora;

/// <summary>The presets on a tab of the option panel; some games also take a picture that the player has cut to shape.</summary>
public sealed class ModWidgetAssetPresetList : AssetPresetList
{
    /// <summary>For games that also take the player's own picture: a private copy of the preset that carries it, and its frames.</summary>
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

        /// <summary>Lets the player cut a picture to shape. Nothing comes of it when the list serves another game by then, or none.</summary>
        /// <param name="forget">What was chosen before.</param>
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

    /// <param name="customPresetParams">Belong to the list from now on.</param>
    /// <param name="presetSelectionCallback">Gets the preset of every click, and the one that carries the player's picture.</param>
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
        // Another tab hides it for a while.
        list.ClearOnDisable = false;
        list.SetSelectionType(InfiniteListItemSelectionType.Single);
        return node;
    }
}
