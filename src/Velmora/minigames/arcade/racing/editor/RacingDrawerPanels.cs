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

/// <summary>One of a few looks: shows the present one and tells when another is taken.</summary>
public abstract class DrawerPanel_RaceChoice<T> : DrawerPanel where T : ConfigurableMinigameAssetPreset
{
    private const float LargeCard = 236;

    private AssetPresetList _list = null!;

    protected abstract IReadOnlyList<T> Presets { get; }

    /// <summary>None for a look that is not among them.</summary>
    protected abstract T? Current { get; }

    /// <summary>For looks of which there are few: each is seen well.</summary>
    protected virtual bool LargeCards => false;

    protected abstract void Choose(T preset);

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
        _list.Init(Presets, preset => Choose((T)preset));
        if (Current is not { } current) return;
        _list.SelectItem(current, animate: false);
        _list.SnapToItem(current);
    }
}

[DrawerTab(typeof(CarRacingGameLabPanel), 3, "Car", MaterialIconKind.CarSports)]
public sealed class DrawerPanel_CarRacingHero : DrawerPanel_RaceChoice<HeroPreset>
{
    private ConfigurableMinigameAssetInfo _heroInfo = CarRacingHero.Stock;
    private Action<ConfigurableMinigameAssetInfo>? _onHeroInfoUpdated;

    public override IReadOnlyList<ConfigurableMinigameAssetPreset> PanelPresets => RacePresets.Heroes;
    protected override IReadOnlyList<HeroPreset> Presets => RacePresets.Heroes;

    /// <summary>Several cars differ in their colours only.</summary>
    protected override HeroPreset? Current =>
        Presets.FirstOrDefault(preset => preset.Info.EqualsKeyAndInfo(_heroInfo)) ?? Presets.FirstOrDefault(preset => preset.key == _heroInfo.key);

    public void Setup(ConfigurableMinigameAssetInfo heroInfo, Action<ConfigurableMinigameAssetInfo> onHeroInfoUpdated) =>
        (_heroInfo, _onHeroInfoUpdated) = (heroInfo, onHeroInfoUpdated);

    protected override void Choose(HeroPreset preset)
    {
        _heroInfo = preset.Info;
        _onHeroInfoUpdated?.Invoke(_heroInfo);
    }
}

[DrawerTab(typeof(CarRacingGameLabPanel), 4, "Road", MaterialIconKind.Road)]
public sealed class DrawerPanel_CarRacingTrackType : DrawerPanel_RaceChoice<CarRacingTrackPreset>
{
    private Racetrack.RacetrackConfig _trackConfig = new();
    private Action<Racetrack.RacetrackConfig>? _onConfigUpdated;

    protected override bool LargeCards => true;
    protected override IReadOnlyList<CarRacingTrackPreset> Presets => RacePresets.Tracks;
    protected override CarRacingTrackPreset? Current => Presets.FirstOrDefault(preset => preset.config.trackType == _trackConfig.trackType);

    public void Setup(Racetrack.RacetrackConfig trackConfig, Action<Racetrack.RacetrackConfig> onConfigUpdated) =>
        (_trackConfig, _onConfigUpdated) = (trackConfig, onConfigUpdated);

    /// <summary>The path stays.</summary>
    protected override void Choose(CarRacingTrackPreset preset)
    {
        _trackConfig.trackType = preset.config.trackType;
        _onConfigUpdated?.Invoke(_trackConfig);
    }
}

[DrawerTab(typeof(CarRacingGameLabPanel), 5, "Ground", MaterialIconKind.ImageFilterHdr)]
public sealed class DrawerPanel_CarRacingBackground : DrawerPanel_RaceChoice<CarRacingBackgroundPreset>
{
    private CarRacingBackground.CarRacingBackgroundConfig _backgroundConfig = new();
    private Action<CarRacingBackground.CarRacingBackgroundConfig>? _onBackgroundConfigUpdated;

    protected override bool LargeCards => true;
    protected override IReadOnlyList<CarRacingBackgroundPreset> Presets => RacePresets.Backgrounds;
    protected override CarRacingBackgroundPreset? Current => Presets.FirstOrDefault(preset => preset.config.spriteKey == _backgroundConfig.spriteKey);

    public void Setup(
        CarRacingBackground.CarRacingBackgroundConfig backgroundConfig,
        Action<CarRacingBackground.CarRacingBackgroundConfig> onBackgroundConfigUpdated
    ) => (_backgroundConfig, _onBackgroundConfigUpdated) = (backgroundConfig, onBackgroundConfigUpdated);

    protected override void Choose(CarRacingBackgroundPreset preset)
    {
        _backgroundConfig.spriteKey = preset.config.spriteKey;
        _onBackgroundConfigUpdated?.Invoke(_backgroundConfig);
    }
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
