namespace Velmora;

/// <summary>
/// For games whose things and ground may be anything: <c>public interface IModData : IThemeModData, IGameOptions;</c>
/// </summary>
public interface IThemeModData : IPictureGround
{
    /// <summary>What is played with.</summary>
    ConfigurableAssetCollectionInfo collectionInfo { get; set; }
}

/// <summary>Configuration of the question games among them. Each sets its own gradient.</summary>
public class ThemeGameConfig : GroundGameConfig, IThemeModData
{
    public ConfigurableMinigameAssetInfo? backgroundInfo { get; set; }
    public ConfigurableAssetCollectionInfo collectionInfo { get; set; } = new() { assetKey = Fruits.Collection };
}

/// <summary>The options of those games.</summary>
public abstract class ThemeModPanelBuilder<TConfig, TInterface> : ModPanelBuilder<TConfig, TInterface>
    where TConfig : BaseGameConfig, TInterface, new()
    where TInterface : class, IThemeModData, IGameOptions
{
    /// <summary>So many things a collection of the player's own needs.</summary>
    protected virtual int MinItems => 2;

    protected virtual AssetCollectionList.Style Style => AssetCollectionList.Style.Floating;

    protected virtual string GroundTitle => "Back Color";

    public override Task BuildTabs(ModPanelTabBuilder tabBuilder) =>
        Task.WhenAll(
            BuildThemeTab(tabBuilder, "Theme", 0, StockCollection.Themes, MinItems, picked => _moddedConfig.collectionInfo = picked, Style),
            BuildGroundTabs(tabBuilder, GroundTitle, 1, () => _moddedConfig)
        );
}
