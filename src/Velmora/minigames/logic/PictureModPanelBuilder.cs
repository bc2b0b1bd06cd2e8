namespace Velmora;

/// <summary>Settings of games with a picture on a board.</summary>
public interface IPictureModData : IBackgroundModData
{
    /// <summary>The chosen picture. Null or a picture without a file name stands for a random stock picture.</summary>
    IModImage? modImage { get; set; }
    Rgba boardColor { get; set; }
}

/// <summary>Options of these games.</summary>
public abstract class PictureModPanelBuilder<TConfig, TInterface> : ModPanelBuilder<TConfig, TInterface>
    where TConfig : BaseGameConfig, TInterface, new()
    where TInterface : class, IPictureModData, IGameOptions
{
    // Tests and tools without a player have no library.
    [Inject(Optional = true)]
    private readonly PlayerAssetLibraryManager? _playerAssetLibraryManager = null;

    public override Task BuildTabs(ModPanelTabBuilder tabBuilder) =>
        Task.WhenAll(
            BuildImageTab(tabBuilder, "Images"),
            BuildColorTab(tabBuilder, "Board Color", 1, color => _moddedConfig.boardColor = color, of: options => options.boardColor),
            BuildGradientTab(tabBuilder, "Back Color", 2, gradient => _moddedConfig.gradient = gradient)
        );

    protected async Task BuildImageTab(ModPanelTabBuilder tabBuilder, string title)
    {
        var images = await tabBuilder.AddTab<ModImageList>(title, 0, ModWidgetKeys.MOD_IMAGE_LIST);
        images?.Init(Change<IModImage>(image => _moddedConfig.modImage = image));
        images?.ShowPresent(_moddedConfig.modImage);
    }

    public override List<PlayerAsset> GetUsedPlayerAssets() =>
        _moddedConfig.modImage is { isCustom: true } image
            ? _playerAssetLibraryManager?.allAssets.Where(asset => asset.id == image.fileName).Take(1).ToList() ?? []
            : [];
}
