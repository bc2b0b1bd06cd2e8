namespace Velmora;

/// <summary>
/// For games whose objects and background can be changed: <c>public interface IModData : IThemeModData, IGameOptions;</c>
/// </summary>
public interface IThemeModData : IPictureGround
{
    /// <summary>The set of objects that the game is played with.</summary>
    ConfigurableAssetCollectionInfo collectionInfo { get; set; }
}

/// <summary>The configuration of question games whose objects and background can be changed. Each game sets its own gradient.</summary>
public class ThemeGameConfig : GroundGameConfig, IThemeModData
{
    public ConfigurableMinigameAssetInfo? backgroundInfo { get; set; }
    public ConfigurableAssetCollectionInfo collectionInfo { get; set; } = new() { assetKey = Fruits.Collection };
}

/// <summary>The options of such games.</summary>
public abstract class ThemeModPanelBuilder<TConfig, TInterface> : ModPanelBuilder<TConfig, TInterface>
    where TConfig : BaseGameConfig, TInterface, new()
    where TInterface : class, IThemeModData, IGameOptions
{
    /// <summary>Minimum number of pictures in a player's collection.</summary>
    protected virtual int MinItems => 2;

    protected virtual AssetCollectionList.Style Style => AssetCollectionList.Style.Floating;

    protected virtual string GroundTitle => "Back Color";

    public override Task BuildTabs(ModPanelTabBuilder tabBuilder) =>
        Task.WhenAll(
            BuildThemeTab(tabBuilder, "Theme", 0, StockCollection.Themes, MinItems, picked => _moddedConfig.collectionInfo = picked, Style),
            BuildGroundTabs(tabBuilder, GroundTitle, 1, () => _moddedConfig)
        );
}
