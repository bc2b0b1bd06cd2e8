/*
 * Fills the drawer of the car racing editor with its tabs, from items and saved favourites to car,
 * road, ground and rules. Most tabs only supply presets to a base class. The choice tabs translate
 * both ways: Find turns the stored record into the preset it matches, and Take turns a picked
 * preset into the record to store. The rules tab is different, because it keeps the lap count
 * itself and limits it by whether the road is a loop. It needs Setup with the track, and the owner
 * must report later road changes through FollowRoad.
 */
using Material.Icons;

namespace Velmora;

/// <summary>Items for the road, and decorations beside it.</summary>
[DrawerTab(typeof(CarRacingGameLabPanel), 1, "Items", MaterialIconKind.ShapePlus)]
public sealed class DrawerPanel_CarRacingItems : DrawerPanel_SpawnablePresetList
{
    private static readonly IReadOnlyList<PresetCategory> Categories =
    [
        new("Treats", RacePresets.Treats),
        new("Hurdles", RacePresets.Hurdles),
        new("Scenery", RacePresets.Scenery),
    ];

    protected override IReadOnlyList<PresetCategory> PresetCategories => Categories;
}

[DrawerTab(typeof(CarRacingGameLabPanel), 2, "Saved", MaterialIconKind.Star)]
public sealed class DrawerPanel_CarRacingFavorites : DrawerPanel_Favorites;

[DrawerTab(typeof(CarRacingGameLabPanel), 3, "Car", MaterialIconKind.CarSports)]
public sealed class DrawerPanel_CarRacingHero : DrawerPanel_Choice<HeroPreset, ConfigurableMinigameAssetInfo>
{
    protected override IReadOnlyList<HeroPreset> Presets => RacePresets.Heroes;

    protected override HeroPreset? Find(ConfigurableMinigameAssetInfo record) => RacePresets.HeroOf(record);

    /// <summary>
    /// The result depends only on the preset; the previous record is ignored.
    /// </summary>
    protected override ConfigurableMinigameAssetInfo Take(HeroPreset preset, ConfigurableMinigameAssetInfo record) => preset.Info;
}

[DrawerTab(typeof(CarRacingGameLabPanel), 4, "Road", MaterialIconKind.Road)]
public sealed class DrawerPanel_CarRacingTrackType : DrawerPanel_Choice<CarRacingTrackPreset, Racetrack.RacetrackConfig>
{
    protected override IReadOnlyList<CarRacingTrackPreset> Presets => RacePresets.Tracks;
    protected override float CardHeight => TallCard;

    /// <summary>
    /// Compares only the track type, so a road the player has drawn still matches its preset. The
    /// result is null if no preset has that type.
    /// </summary>
    protected override CarRacingTrackPreset? Find(Racetrack.RacetrackConfig record) =>
        Presets.FirstOrDefault(preset => preset.config.trackType == record.trackType);

    /// <summary>Changes only the look of the road, not its path.</summary>
    protected override Racetrack.RacetrackConfig Take(CarRacingTrackPreset preset, Racetrack.RacetrackConfig record)
    {
        // Writes into the given record and returns the same object, so the nodes that the player
        // has drawn stay in it.
        record.trackType = preset.config.trackType;
        return record;
    }
}

[DrawerTab(typeof(CarRacingGameLabPanel), 5, "Ground", MaterialIconKind.ImageFilterHdr)]
public sealed class DrawerPanel_CarRacingBackground
    : DrawerPanel_Choice<CarRacingBackgroundPreset, CarRacingBackground.CarRacingBackgroundConfig>
{
    protected override IReadOnlyList<CarRacingBackgroundPreset> Presets => RacePresets.Backgrounds;
    protected override float CardHeight => TallCard;

    protected override CarRacingBackgroundPreset? Find(CarRacingBackground.CarRacingBackgroundConfig record) =>
        Presets.FirstOrDefault(preset => preset.config.spriteKey == record.spriteKey);

    /// <summary>
    /// Unlike the road tab, this builds a new record and leaves the old one unchanged. Only the
    /// sprite key is carried over from the preset.
    /// </summary>
    protected override CarRacingBackground.CarRacingBackgroundConfig Take(
        CarRacingBackgroundPreset preset,
        CarRacingBackground.CarRacingBackgroundConfig record
    ) => new() { spriteKey = preset.config.spriteKey };
}

/// <summary>Sets the number of laps.</summary>
[DrawerTab(typeof(CarRacingGameLabPanel), 6, "Rules", MaterialIconKind.TuneVertical)]
public sealed class DrawerPanel_CarRacingSettings : DrawerPanel
{
    [Inject]
    private readonly ConfigurableAssetPropertyControl_Slider.Factory _sliderFactory = null!;

    /// <summary>
    /// Null until OnCreate. Setup may come before or after it, since both end in SetupLapSlider,
    /// which copes with either field being null.
    /// </summary>
    private ConfigurableAssetPropertyControl_Slider? _lapSlider;
    private Racetrack? _racetrack;

    /// <summary>
    /// The slider writes here and not into the config given to Setup, so the owner has to read the
    /// value back from this property.
    /// </summary>
    public int LapCount { get; private set; }

    public void Setup(MG_CarRacing.CarRacingConfig config, Racetrack racetrack)
    {
        (LapCount, _racetrack) = (config.lapCount, racetrack);
        SetupLapSlider();
    }

    protected override void OnCreate()
    {
        // The name must match the node that Build adds.
        _lapSlider = _sliderFactory.Create(Node.Find("Laps")!);
        SetupLapSlider();
    }

    /// <summary>
    /// Catches up with road changes made while the tab was inactive, because FollowRoad skips
    /// those.
    /// </summary>
    protected override void OnActivate() => SetupLapSlider();

    /// <summary>Explains how to get more laps. Call it when the player can draw the road.</summary>
    public void ShowHint()
    {
        if (_racetrack is { IsLooped: false })
            ShowToolTip("Close your road to a loop for more laps");
    }

    /// <summary>Updates the number of laps after a change of the road.</summary>
    public void FollowRoad()
    {
        if (ActiveAndEnabled)
            SetupLapSlider();
    }

    private void SetupLapSlider()
    {
        if (_racetrack == null)
            return;
        // An open road allows a single lap, so the slider then runs from 1 to 1.
        var maxLaps = _racetrack.IsLooped ? MG_CarRacing.CarRacingConfig.MaxLaps : 1;
        // Only ever lowers the count. With 3 laps, opening the loop gives 1, and closing it again
        // raises the limit but leaves the count at 1.
        LapCount = Math.Min(LapCount, maxLaps);
        _lapSlider?.Setup("Lap Count", null, () => LapCount, laps => LapCount = (int)MathF.Round(laps), 1, maxLaps, wholeNumbers: true);
    }

    protected internal override void Build()
    {
        // Keep the drawer small, so that the road stays visible.
        _defaultDrawerMode = GameLabDrawer.DrawerMode.Small;
        _supportedDrawerModes.Remove(GameLabDrawer.DrawerMode.Medium);
        Node.Text("Lap Count", TextStyle.Name, Look.SheetMargin + 4, 8, PropertyRow.Width, 36);
        Node.Put("Laps", 0, 36, Look.Width, PropertyRow.Height);
    }
}
