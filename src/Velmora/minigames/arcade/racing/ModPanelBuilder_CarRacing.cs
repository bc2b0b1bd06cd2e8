/*
 * Fills the option panel of the racing game with four tabs. Three of them offer lists from
 * RacePresets, and the fourth holds the slider for the laps. A choice runs through a callback that
 * writes into _moddedConfig, and the current values of that config decide what is marked when a
 * tab is built.
 */
namespace Velmora;

/// <summary>Options for the car, the road, the ground and the number of laps. The path of the track stays.</summary>
public sealed class ModPanelBuilder_CarRacing : ModPanelBuilder<MG_CarRacing.CarRacingConfig, MG_CarRacing.IModData>
{
    private const int MaxLaps = MG_CarRacing.CarRacingConfig.MaxLaps;

    /// <summary>Style without a margin, because roads and grounds fill the whole cell.</summary>
    private const AssetPresetList.ItemStyle Whole = AssetPresetList.ItemStyle.SelectableBorderNoPad;

    public override bool SpriteBasedGame => true;

    /// <summary>
    /// The hero and background callbacks replace their whole config object. The track callback
    /// copies trackType alone, because replacing trackConfig would also discard the nodes of the
    /// path.
    /// </summary>
    public override Task BuildTabs(ModPanelTabBuilder tabs) =>
        Task.WhenAll(
            BuildPresetTab(
                tabs,
                "Hero",
                0,
                RacePresets.Heroes,
                null,
                preset => _moddedConfig.heroInfo = preset.Info,
                present: RacePresets.HeroOf(_moddedConfig.heroInfo)
            ),
            BuildPresetTab(
                tabs,
                "Track",
                1,
                RacePresets.Tracks,
                null,
                preset => _moddedConfig.trackConfig.trackType = ((CarRacingTrackPreset)preset).config.trackType,
                Whole,
                RacePresets.Tracks.FirstOrDefault(track => track.config.trackType == _moddedConfig.trackConfig.trackType)
            ),
            BuildPresetTab(
                tabs,
                "Background",
                2,
                RacePresets.Backgrounds,
                null,
                preset => _moddedConfig.backgroundConfig = ((CarRacingBackgroundPreset)preset).config,
                Whole,
                RacePresets.Backgrounds.FirstOrDefault(ground => ground.config.spriteKey == _moddedConfig.backgroundConfig.spriteKey)
            ),
            BuildSettingsTab(tabs, "Settings", 3, AddLapCount)
        );

    private async Task AddLapCount(SettingsList settings)
    {
        var change = ChangeValue(count => _moddedConfig.lapCount = count);
        var laps = await settings.AddControl<SettingsListSteppedSlider>("SettingsList_Slider", change);
        var steps = Enumerable.Range(1, MaxLaps).Select(count => new SettingsListWidget.ButtonInfo($"{count}", "", count));
        // The last argument is an index from zero, while the steps carry counts from one. A
        // lapCount of 3 gives index 2, and a lapCount of 0 is first raised to 1 and gives index 0.
        // Without the clamp, a count outside the range would point past the steps.
        laps?.Setup([.. steps], "Lap Count", Math.Clamp(_moddedConfig.lapCount, 1, MaxLaps) - 1);
    }
}
