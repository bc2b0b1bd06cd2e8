using Material.Icons;

namespace Velmora;

/// <summary>What is put onto the road and beside it.</summary>
[DrawerTab(typeof(CarRacingGameLabPanel), 1, "Items", MaterialIconKind.ShapePlus)]
public sealed class DrawerPanel_CarRacingItems : DrawerPanel_SpawnablePresetList
{
    private static readonly IReadOnlyList<PresetCategory> Categories =
        [new("Treats", RacePresets.Treats), new("Hurdles", RacePresets.Hurdles), new("Scenery", RacePresets.Scenery)];

    protected override IReadOnlyList<PresetCategory> PresetCategories => Categories;
}

[DrawerTab(typeof(CarRacingGameLabPanel), 2, "Saved", MaterialIconKind.Star)]
public sealed class DrawerPanel_CarRacingFavorites : DrawerPanel_Favorites;

/// <summary>One of a few looks for a part of the level: shows the present one and tells when another is taken.</summary>
/// <typeparam name="TRecord">What the level stores about that part.</typeparam>
public abstract class DrawerPanel_RaceChoice<TPreset, TRecord> : DrawerPanel
    where TPreset : ConfigurableMinigameAssetPreset where TRecord : class
{
    private const float LargeCard = 236;

    private AssetPresetList _list = null!;
    private TRecord? _record;
    private Action<TRecord>? _onUpdated;

    protected abstract IReadOnlyList<TPreset> Presets { get; }

    /// <summary>For looks of which there are few: each is seen well.</summary>
    protected virtual bool LargeCards => true;

    /// <summary>The look that the level has; none for one that is not among them.</summary>
    protected abstract TPreset? Find(TRecord record);

    /// <summary>The level's record with another look.</summary>
    protected abstract TRecord Take(TPreset preset, TRecord record);

    public void Setup(TRecord record, Action<TRecord> onUpdated) => (_record, _onUpdated) = (record, onUpdated);

    protected internal override void Build()
    {
        _list = Node.AddCards(8);
        if (!LargeCards) return;
        var grid = (InfiniteGridLayoutGroup)_list.Layout;
        grid.cellSize = new(grid.cellSize.X, LargeCard);
        // A low drawer has no room for them.
        _supportedDrawerModes.Remove(GameLabDrawer.DrawerMode.Small);
    }

    protected override void OnActivate()
    {
        if (_record == null) return;
        _list.Init(Presets, preset =>
        {
            _record = Take((TPreset)preset, _record);
            _onUpdated?.Invoke(_record);
        });
        if (Find(_record) is not { } current) return;
        _list.SelectItem(current, animate: false);
        _list.SnapToItem(current);
    }
}

[DrawerTab(typeof(CarRacingGameLabPanel), 3, "Car", MaterialIconKind.CarSports)]
public sealed class DrawerPanel_CarRacingHero : DrawerPanel_RaceChoice<HeroPreset, ConfigurableMinigameAssetInfo>
{
    public override IReadOnlyList<ConfigurableMinigameAssetPreset> PanelPresets => RacePresets.Heroes;
    protected override IReadOnlyList<HeroPreset> Presets => RacePresets.Heroes;
    protected override bool LargeCards => false;

    /// <summary>Several cars differ in their colours only.</summary>
    protected override HeroPreset? Find(ConfigurableMinigameAssetInfo record) =>
        Presets.FirstOrDefault(preset => preset.Info.EqualsKeyAndInfo(record)) ?? Presets.FirstOrDefault(preset => preset.key == record.key);

    protected override ConfigurableMinigameAssetInfo Take(HeroPreset preset, ConfigurableMinigameAssetInfo record) => preset.Info;
}

[DrawerTab(typeof(CarRacingGameLabPanel), 4, "Road", MaterialIconKind.Road)]
public sealed class DrawerPanel_CarRacingTrackType : DrawerPanel_RaceChoice<CarRacingTrackPreset, Racetrack.RacetrackConfig>
{
    protected override IReadOnlyList<CarRacingTrackPreset> Presets => RacePresets.Tracks;

    protected override CarRacingTrackPreset? Find(Racetrack.RacetrackConfig record) =>
        Presets.FirstOrDefault(preset => preset.config.trackType == record.trackType);

    /// <summary>The path stays.</summary>
    protected override Racetrack.RacetrackConfig Take(CarRacingTrackPreset preset, Racetrack.RacetrackConfig record)
    {
        record.trackType = preset.config.trackType;
        return record;
    }
}

[DrawerTab(typeof(CarRacingGameLabPanel), 5, "Ground", MaterialIconKind.ImageFilterHdr)]
public sealed class DrawerPanel_CarRacingBackground
    : DrawerPanel_RaceChoice<CarRacingBackgroundPreset, CarRacingBackground.CarRacingBackgroundConfig>
{
    protected override IReadOnlyList<CarRacingBackgroundPreset> Presets => RacePresets.Backgrounds;

    protected override CarRacingBackgroundPreset? Find(CarRacingBackground.CarRacingBackgroundConfig record) =>
        Presets.FirstOrDefault(preset => preset.config.spriteKey == record.spriteKey);

    protected override CarRacingBackground.CarRacingBackgroundConfig Take(
        CarRacingBackgroundPreset preset, CarRacingBackground.CarRacingBackgroundConfig record) => new() { spriteKey = preset.config.spriteKey };
}

/// <summary>How many laps a loop is driven.</summary>
[DrawerTab(typeof(CarRacingGameLabPanel), 6, "Rules", MaterialIconKind.TuneVertical)]
public sealed class DrawerPanel_CarRacingSettings : DrawerPanel
{
    private const int MostLaps = 5;

    [Inject] private readonly ConfigurableAssetPropertyControl_Slider.Factory _sliderFactory = null!;

    private ConfigurableAssetPropertyControl_Slider? _lapSlider;
    private Racetrack? _racetrack;

    public int LapCount { get; private set; }

    public void Setup(MG_CarRacing.CarRacingConfig config, Racetrack racetrack)
    {
        (LapCount, _racetrack) = (config.lapCount, racetrack);
        SetupLapSlider();
    }

    protected override void OnCreate()
    {
        _lapSlider = _sliderFactory.Create(Node.Find("Laps")!);
        SetupLapSlider();
    }

    protected override void OnActivate() => SetupLapSlider();

    private void SetupLapSlider()
    {
        if (_racetrack == null) return;
        var most = _racetrack.IsLooped ? MostLaps : 1;
        LapCount = Math.Min(LapCount, most);
        _lapSlider?.Setup("Lap Count", null, () => LapCount, laps => LapCount = (int)MathF.Round(laps), 1, most, wholeNumbers: true);
    }

    protected internal override void Build()
    {
        Node.Text("Lap Count", TextStyle.Name, Look.SheetMargin + 4, 8, PropertyRow.Width, 36);
        Node.Put("Laps", 0, 36, Look.Width, PropertyRow.Height);
    }
}
