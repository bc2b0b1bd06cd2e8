using System.Numerics;
using Material.Icons;

namespace Velmora;

/// <summary>Editor of the car race: draw a road, place items, choose a car and drive.</summary>
public sealed class CarRacingGameLabPanel : GameLabPanel<MG_CarRacing.CarRacingConfig>
{
    public const string Template = "Minigames/racing/GameLabPanel";

    private const float WholeView = 4000,
        CloseWidth = 3000,
        Nearer = -0.001f,
        DropTime = 0.25f;

    /// <summary>Distance from the middle line for items that still lie on the road.</summary>
    private const float Lane = 160;
    private const int HeroOrder = 4,
        Draft = 3;

    /// <summary>Rows of new decorations on each side of the road.</summary>
    private const int Rows = 3;

    [Inject]
    private readonly IMiniGameSoundManager _soundManager = null!;

    private Toggle _overpassToggle = null!;
    private RacetrackWorkspaceItem _trackWorkspaceItem = null!;
    private CarRacingBackground _background = null!;
    private CarRacingHero? _hero;
    private CarRacingPhysics _physics = new();

    private CarRacingHeroWorkspaceItem? HeroItem => _hero.Exists() ? _hero.Node.Get<CarRacingHeroWorkspaceItem>() : null;

    protected override void OnStart()
    {
        base.OnStart();
        var rules = _gameLabDrawer.GetPanel<DrawerPanel_CarRacingSettings>()!;
        _overpassToggle.Changed += _trackWorkspaceItem.ShowOverpass;
        _trackWorkspaceItem.Drawn += closed =>
        {
            rules.FollowRoad();
            if (closed)
                Controls.ToolTips.SetToolTipText("Loop closed: your track is ready to race!");
            else
                Controls.ToolTips.HideToolTip();
        };
        // Show the car while the player chooses one.
        _views.AddHero<DrawerPanel_CarRacingHero>(() => HeroItem?.Focus());
        // Show the whole track for the other settings, so that the player can continue to draw.
        _views.Add<DrawerPanel_CarRacingTrackType>(ShowTrack);
        _views.Add<DrawerPanel_CarRacingBackground>(ShowTrack);
        _views.Add<DrawerPanel_CarRacingSettings>(() =>
        {
            ShowTrack();
            rules.ShowHint();
        });
        _views.Add<DrawerPanel_CarRacingItems>(ComeCloser);
        _views.Add<DrawerPanel_CarRacingFavorites>(ComeCloser);
        _workspace.Landing = Land;
    }

    /// <summary>Selects the track while nothing else is selected, so that the player can draw.</summary>
    protected override void OnLate()
    {
        if (_hero.Exists() && _workspace.SelectedItem == null && _gameLabDrawer.GetDrawerMode() == GameLabDrawer.DrawerMode.Closed)
            SelectTrack();
    }

    // ---- set-up

    protected override IEnumerator<Wait> SetupPanel()
    {
        if (HeroItem is { } car)
            _workspace.DestroyWorkspaceItem(car);
        _hero = null;
        return base.SetupPanel();
    }

    protected override async Task EarlySetupRoutine(MG_CarRacing.CarRacingConfig config)
    {
        var (drawer, track) = (_gameLabDrawer, _trackWorkspaceItem);
        track.Setup(_workspace, null);
        track.ShowOverpass(_overpassToggle.IsOn);
        drawer.GetPanel<DrawerPanel_CarRacingHero>()!.Setup(config.heroInfo, info => _ = SpawnHero(info));
        drawer.GetPanel<DrawerPanel_CarRacingBackground>()!.Setup(config.backgroundConfig, changed => _ = _background.Setup(changed));
        drawer
            .GetPanel<DrawerPanel_CarRacingTrackType>()!
            .Setup(
                config.trackConfig,
                changed =>
                {
                    track.Config.trackType = changed.trackType;
                    _ = track.Refresh();
                }
            );
        await Task.WhenAll(_background.Setup(config.backgroundConfig), track.SetupConfig(config.trackConfig));
        // Set it up after the track, because only a loop allows several laps.
        drawer.GetPanel<DrawerPanel_CarRacingSettings>()!.Setup(config, track.Track);
        _physics = config.physicsConfig;
        await SpawnHero(config.heroInfo);
        // A stored level may name a car that this version does not have.
        if (!_hero.Exists())
            await SpawnHero(CarRacingHero.Stock);
    }

    /// <summary>Selects the track, because a new level begins with drawing.</summary>
    protected override Task LateSetupRoutine(MG_CarRacing.CarRacingConfig config)
    {
        // After a trial, players continue to place items if they did so before.
        if (_gameLabDrawer.CurrentPanel is not DrawerPanel_SpawnablePresetList)
            SelectTrack();
        if (_isFreshSetup && config.trackConfig.trackNodes.Count <= Draft)
            Controls.ToolTips.SetToolTipText("Pull the golden arrow to draw your road");
        return Task.CompletedTask;
    }

    private void SelectTrack() => _workspace.SelectItem(_trackWorkspaceItem);

    /// <summary>Shows the whole track between the head of the page and the buttons above the drawer.</summary>
    private void ShowTrack()
    {
        SelectTrack();
        LookAtTrack();
    }

    private void LookAtTrack()
    {
        var bounds = _trackWorkspaceItem.Track.CalculateTrackBounds(Racetrack.Grid / 2);
        var size = MathF.Max(bounds.Width / _workspace.LevelCamera.Aspect, bounds.Height / _workspace.ClearShare) / 2;
        _workspace.LookAboveTools(bounds.Center, Math.Clamp(size, WholeView, 3 * WholeView));
    }

    /// <summary>Zooms in on the nearest part of the road, so that items are large enough to touch.</summary>
    private void ComeCloser()
    {
        var (middle, camera) = (_workspace.FreeMiddle, _workspace.LevelCamera);
        var road = _trackWorkspaceItem.Spots.Select(spot => spot.Place).DefaultIfEmpty().MinBy(place => Vector2.Distance(place, middle));
        _workspace.LookAboveDrawer(road, CloseWidth / 2 / camera.Aspect);
    }

    /// <summary>Finds a position for a new item: on the road, first on its middle line. Decorations are placed beside it.</summary>
    private Vector2? Land(GameLabWorkspaceItem item)
    {
        if (item is TrackItemWorkspaceItem thing)
        {
            var free = _workspace.FreePlace(item, [.. AlongRoad(0), .. AlongRoad(Lane), .. AlongRoad(-Lane)]);
            if (free is { } place)
                thing.LieAlong(_trackWorkspaceItem.Spots.MinBy(spot => Vector2.Distance(spot.Place, place)).Way);
            return free;
        }
        var radius = item.Node.Box.Width / 2;
        var places = Enumerable
            .Range(0, Rows)
            .Select(row => RoadShape.HalfWidth + (2 * row + 1) * radius)
            .SelectMany(aside => AlongRoad(aside).Concat(AlongRoad(-aside)));
        // Skip positions on another part of the road.
        return _workspace.FreePlace(
            item,
            places,
            place => !_trackWorkspaceItem.Track.SpawnedTiles.Any(tile => tile.Carries(place, 0.9f * radius))
        );
    }

    /// <param name="aside">Distance from the middle line. Negative values are on the other side.</param>
    private IEnumerable<Vector2> AlongRoad(float aside) =>
        _trackWorkspaceItem.Spots.Select(spot => spot.Place + Vector2.Normalize(Heading.Aside(spot.Way)) * aside);

    /// <summary>Replaces the car. The new one keeps the driving settings.</summary>
    public async Task SpawnHero(ConfigurableMinigameAssetInfo info)
    {
        var (selected, replaces) = (false, HeroItem != null);
        if (HeroItem is { } old)
        {
            (_physics, selected) = (old.Physics, _workspace.SelectedItem == old);
            _workspace.DestroyWorkspaceItem(old);
        }
        _hero = null;
        var made = await _workspace.SpawnWorkspaceItem(info, selected, excludeFromItemList: true);
        if (made?.WorkspaceAsset is not CarRacingHero hero || made is not CarRacingHeroWorkspaceItem item)
        {
            made?.Node.Destroy();
            return;
        }
        _hero = hero;
        hero.SetSortingOrder(HeroOrder);
        item.SetPhysics(_physics);
        _trackWorkspaceItem.SetHeroTransform(hero.Node);
        if (!replaces)
            return;
        _ = hero.Node.ScaleTo(1, DropTime).From(new Vector2(1.4f)).Ease(Ease.OutBounce);
        _soundManager.PlaySound("SFX_Impact_Punch_03", 1.3f);
    }

    protected override void ResetCamera(bool animate)
    {
        // A level that is being opened has no road yet.
        if (animate)
            LookAtTrack();
        else
            _workspace.CameraPanZoom.LookAt(default, WholeView, animate: false);
    }

    protected override void LookAtLevelAgain() =>
        _workspace.CameraPanZoom.LookAt(_workspace.LevelCamera.Node.Position, MathF.Max(WholeView, _workspace.LevelCamera.Size));

    protected override void SetZPosForSorting(GameLabWorkspaceItem item) => item.Node.Z += item.Node.Index * Nearer;

    // ---- the level as it is stored

    protected override List<ConfigurableMinigameAssetInfo> GetLevelAssetsFromConfig() => StoredConfig.levelAssets;

    protected override MG_CarRacing.CarRacingConfig GenerateConfig(bool forPreview)
    {
        var config = StoredConfig;
        config.heroInfo = new() { key = _hero!.key, configJson = _hero.GetConfigJson() };
        config.physicsConfig = _physics = HeroItem!.Physics;
        config.lapCount = _gameLabDrawer.GetPanel<DrawerPanel_CarRacingSettings>()!.LapCount;
        (config.backgroundConfig, config.trackConfig) = (_background.config!, _trackWorkspaceItem.Config);
        config.levelAssets = PlacedAssets();
        return config;
    }

    protected override List<ConfigurableMinigameAsset> GenerateAssetListForManifest() =>
        [.. base.GenerateAssetListForManifest(), _hero!, _trackWorkspaceItem.Track];

    protected override SegregatedAssetManifest GenerateAssetManifest()
    {
        var manifest = base.GenerateAssetManifest();
        var config = StoredConfig;
        manifest.audio.UnionWith([config.greatLapSound, config.perfectLapSound, config.raceCompleteSound]);
        return manifest;
    }

    // ---- the scene

    [Template(Template)]
    private static Node Build()
    {
        var panel = GameLabPanelControls.Build<CarRacingGameLabPanel>();
        var workspace = panel.Controls.Workspace;
        panel._background = RacingTemplate.BuildGround(workspace.SceneContent, workspace.LevelCamera);
        var spawner = RacingTemplate.BuildLevel(workspace.SceneContent);
        workspace.LevelSpawner = spawner;
        panel._trackWorkspaceItem = RacetrackWorkspaceItem.On(spawner._racetrack);
        panel.Controls.AddStick();
        panel._overpassToggle = panel.Controls.AddToggle(MaterialIconKind.Bridge);
        panel._overpassToggle.SetSilently(true);
        return panel.Node;
    }
}
