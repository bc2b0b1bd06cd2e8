/*
 * Fills the options panel with four tabs, one for each kind of art in the game. BuildTabs hands
 * each tab its presets, the config in use and a callback that writes the chosen preset's config
 * back to _moddedConfig. Tab adds an entry for the player's own picture and leaves the rest to
 * BuildPresetTab.
 */
namespace Velmora;

/// <summary>Options for the hero, the enemies, the sky and the items to collect. Each may be the player's own picture.</summary>
public sealed class ModPanelBuilder_ArcadeSurvivor : ModPanelBuilder<MG_ArcadeSurvivor.ArcadeSurvivorConfig, MG_ArcadeSurvivor.IModData>
{
    public override bool SpriteBasedGame => true;

    /// <summary>
    /// The four tabs are built at the same time, so none may rely on another being finished.
    /// </summary>
    public override Task BuildTabs(ModPanelTabBuilder tabs) =>
        Task.WhenAll(
            Tab<ArcadeSurvivorHeroPreset>(
                tabs,
                "Hero",
                0,
                SurvivorArt.Heroes,
                _moddedConfig.HeroModConfig,
                hero => _moddedConfig.HeroModConfig = hero.config
            ),
            Tab<ArcadeSurvivorHazardPreset>(
                tabs,
                "Enemies",
                1,
                SurvivorArt.Hazards,
                _moddedConfig.HazardModConfig,
                enemy => _moddedConfig.HazardModConfig = enemy.config
            ),
            Tab<ArcadeSurvivorBackgroundPreset>(
                tabs,
                "Background",
                2,
                SurvivorArt.Backgrounds,
                _moddedConfig.BackgroundModConfig,
                sky => _moddedConfig.BackgroundModConfig = sky.config,
                SurvivorArt.OwnSky
            ),
            Tab<ArcadeSurvivorPointsPickupPreset>(
                tabs,
                "Points",
                3,
                SurvivorArt.Points,
                _moddedConfig.PointsModConfig,
                thing => _moddedConfig.PointsModConfig = thing.config
            )
        );

    /// <param name="frame">Frame for the player's own picture. If null, the picture is cut into a shape.</param>
    private Task Tab<T>(
        ModPanelTabBuilder tabs,
        string title,
        int index,
        IReadOnlyList<T> presets,
        IArtInfoContainer present,
        Action<T> choose,
        ConfigurableMinigameAssetInfo? frame = null
    )
        where T : ConfigurableMinigameAssetPreset, IArtInfoContainer, new()
    {
        // Without a frame the player gets the list of shapes. With one, as for the sky, that list
        // is empty, because the frame already settles the outline.
        var own = ModWidgetAssetPresetList.CustomPresetParams.Create(new T { name = "Own" }, frame == null ? PictureShapes.Presets : []);
        own.artInfoContainer.ArtAssetInfo = frame;
        // The present preset is found by its art key, not by reference. A key outside the list,
        // such as that of the player's own sky, gives null.
        return BuildPresetTab(
            tabs,
            title,
            index,
            presets,
            own,
            preset => choose((T)preset),
            style: frame == null ? null : AssetPresetList.ItemStyle.SelectableBorderNoPad,
            present: presets.FirstOrDefault(preset => preset.ArtAssetInfo?.key == present.ArtAssetInfo?.key)
        );
    }
}
