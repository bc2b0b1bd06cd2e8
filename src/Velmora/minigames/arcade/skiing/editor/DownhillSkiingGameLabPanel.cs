using System.Numerics;
using Material.Icons;

namespace Velmora;

/// <summary>Editor of the ski slope: place items, choose a skier and drag the finish.</summary>
public sealed class DownhillSkiingGameLabPanel : GameLabPanel<MG_DownhillSkiing.DownhillSkiingConfig>
{
    public const string Template = "Minigames/skiing/GameLabPanel";

    private const float Shortest = -30800,
        CloseWidth = 3000,
        HalfSlope = MG_DownhillSkiing.SlopeWidth / 2,
        Margin = 150;

    /// <summary>Distance below the skier in which no new items are placed.</summary>
    private const float StartRoom = 900;

    /// <summary>Distance above the skier that stays in view.</summary>
    private const float Headroom = 430;

    /// <summary>Distances between new items. Every second row is shifted by half a step, so that a skier fits through.</summary>
    private const float Row = DownhillSkiingGridGuide.DiamondHeight,
        Step = 3 * DownhillSkiingGridGuide.DiamondWidth;

    private DownhillSkiingFinishLineWorkspaceItem _finishLineItem = null!;
    private DownhillSkiingLevelSpawner _spawner = null!;
    private CarRacingBackground _background = null!;
    private Toggle _gridGuideToggle = null!;
    private ConfigurableMinigameAssetInfo _checkpointConfig = null!;
    private int _checkPointLength,
        _checkpointUpdate;

    public DownhillSkiingGridGuide Guide { get; private set; } = null!;

    private DownhillSkiingHeroWorkspaceItem? HeroItem =>
        _spawner.Hero is { } hero && hero.Exists() ? hero.Node.Get<DownhillSkiingHeroWorkspaceItem>() : null;

    private float Start => HeroItem is { } hero ? WorldRoot.Of(hero.Node).PlaceOf(hero.Node).Y - StartRoom : 0;

    protected override void OnStart()
    {
        base.OnStart();
        _finishLineItem.OnLevelSizeUpdated += (before, now) => _ = UpdateLevelCheckpoints(before, now);
        _gridGuideToggle.Changed += on => Guide.Node.On = on;
        // Show the skier while the player chooses one.
        _views.AddHero<DrawerPanel_DownhillSkiingHero>(() => HeroItem?.Focus());
        _views.Add<DrawerPanel_DownhillSkiingTrackItems>(ComeCloser);
        _views.Add<DrawerPanel_DownhillSkiingFavorites>(ComeCloser);
        _workspace.Landing = Land;
    }

    protected override void OnLate()
    {
        if (_finishLineItem.FinishLine.config == null)
            return;
        // Keep the view on the slope. There is only snow around it.
        var (view, camera) = (_workspace.CameraPanZoom, _workspace.LevelCamera);
        view._maxDragDistanceX = MathF.Max(0, HalfSlope - camera.Size * camera.Aspect) + Margin;
        view._maxDragDistanceY = _finishLineItem.Length;
        camera.Node.Position = camera.Node.Position with { Y = MathF.Min(0, camera.Node.Position.Y) };
    }

    protected override void OnHide()
    {
        _checkpointUpdate++;
        _gridGuideToggle.IsOn = false;
        base.OnHide();
    }

    // ---- set-up

    protected override async Task EarlySetupRoutine(MG_DownhillSkiing.DownhillSkiingConfig config)
    {
        (_checkpointConfig, _checkPointLength) = (config.checkPointConfig, config.checkPointLength);
        _gameLabDrawer.GetPanel<DrawerPanel_DownhillSkiingHero>()!.Setup(config.heroConfig, info => _ = SpawnHero(info, select: true));
        _gameLabDrawer
            .GetPanel<DrawerPanel_DownhillSkiingBackground>()!
            .Setup(config.backgroundConfig, changed => _ = _background.Setup(changed));
        await Task.WhenAll(
            _background.Setup(config.backgroundConfig),
            _finishLineItem.SetConfig(config.finishLineConfigJson, -MG_DownhillSkiing.DownhillSkiingConfig.Longest, Shortest),
            SpawnHero(config.heroConfig)
        );
        // A stored level may name a skier that this version does not have.
        if (HeroItem == null)
            await SpawnHero(DownhillSkiingHero.Stock);
    }

    /// <summary>Adds missing flags when a level is opened.</summary>
    protected override Task LateSetupRoutine(MG_DownhillSkiing.DownhillSkiingConfig config)
    {
        if (!_isFreshSetup)
            return Task.CompletedTask;
        _finishLineItem.Forget();
        _finishLineItem.TryInvokeLevelSizeUpdated();
        // Open the items, so that a new maker sees what there is to build with.
        if (LabGameDetails is { state: MinigameState.Modified })
            _workspace.OpenToolPanel<DrawerPanel_DownhillSkiingTrackItems>();
        return Task.CompletedTask;
    }

    /// <summary>Replaces the current skier.</summary>
    /// <param name="select">Selects the new skier, so that the player can change its colours.</param>
    public async Task SpawnHero(ConfigurableMinigameAssetInfo info, bool select = false)
    {
        _workspace.DeselectItem(HeroItem);
        if (
            await _workspace.SpawnWorkspaceItem(info, select, excludeFromItemList: true) is { } made and not DownhillSkiingHeroWorkspaceItem
        )
        {
            made.Node.Destroy();
        }
    }

    protected override void ResetCamera(bool animate)
    {
        var size = WholeWidth;
        _workspace.CameraPanZoom.LookAt(new(0, -size), size, animate);
    }

    /// <summary>Half the height of a view that is as wide as the slope.</summary>
    private float WholeWidth => HalfSlope / _workspace.LevelCamera.Aspect;

    protected override void LookAtLevelAgain()
    {
        var size = WholeWidth;
        _workspace.CameraPanZoom.LookAt(new(0, MathF.Min(-size, _workspace.LevelCamera.Node.Position.Y)), size);
    }

    /// <summary>Zooms in, so that items are large enough to touch. If the skier is in view, the view begins there.</summary>
    private void ComeCloser()
    {
        var (middle, camera) = (_workspace.FreeMiddle, _workspace.LevelCamera);
        var size = CloseWidth / 2 / camera.Aspect;
        var skier = Start + StartRoom;
        if (camera.Node.Position.Y + camera.Size > skier)
            middle = new(0, skier + Headroom - size * _workspace.FreeShare);
        _workspace.LookAboveDrawer(middle, size);
    }

    /// <summary>
    /// Finds a position for a new item: first one in each row from the top of the view, then beside those, then any free corner nearby.
    /// </summary>
    private Vector2? Land(GameLabWorkspaceItem item)
    {
        var view = _workspace.InView;
        var first = Math.Max(0, (int)MathF.Ceiling((Start - view.Top) / Row));
        // First one corner in each row, then those beside them.
        var corners = Enumerable
            .Range(first, (int)(2 * view.Height / Row))
            .SelectMany(row => CornersOf(row).Select((place, rank) => (place, rank)))
            .OrderBy(spot => spot.rank)
            .Select(spot => spot.place);
        return _workspace.FreePlace(item, corners)
            ?? _workspace.FreePlace(item, Guide.CornersNear(view.Center).Where(near => near.Y < Start));

        // Corners in view, from the middle outwards.
        IEnumerable<Vector2> CornersOf(int row) =>
            Enumerable
                .Range(-3, 7)
                .Select(step => (step + row % 2 / 2f) * Step)
                .Where(x => x > view.X && x < view.Right)
                .OrderBy(x => MathF.Abs(x - view.Center.X))
                .Select(x => Guide.Snap(new(x, Start - row * Row)))
                .OfType<Vector2>();
    }

    protected override string? WhyFull(ConfigurableMinigameAssetInfo info) =>
        DownhillSkiingTrackItem.Moves(info.key)
        && _workspace.SpawnedItems.Count(item => DownhillSkiingTrackItem.Moves(item.WorkspaceAsset?.key))
            >= MG_DownhillSkiing.DownhillSkiingConfig.MaxMoving
            ? "Remove an animal to add another one"
            : base.WhyFull(info);

    // ---- flags

    /// <summary>Places a flag after each stretch, but none too close to the finish.</summary>
    private async Task UpdateLevelCheckpoints(int prevHeight, int currHeight)
    {
        var (update, length) = (++_checkpointUpdate, _checkPointLength);
        var checkpoints = _spawner.GetLevelCheckpoints();
        if (currHeight < prevHeight)
        {
            foreach (var checkpoint in checkpoints.Where(checkpoint => checkpoint.Node.Position.Y + currHeight < length))
                _workspace.DestroyWorkspaceItem(checkpoint.Node.Get<GameLabWorkspaceItem>()!);
            return;
        }
        var last = length - currHeight;
        for (
            var y = (checkpoints.Count > 0 ? checkpoints[^1].Node.Position.Y : 0) - length;
            y >= last && update == _checkpointUpdate;
            y -= length
        )
        {
            if (await _workspace.SpawnWorkspaceItem(_checkpointConfig) is DownhillSkiingTrackWorkspaceItem flag)
                flag.PositionItem(new(flag.Node.Position.X, y), snap: false);
        }
    }

    // ---- the slope as it is stored

    protected override List<ConfigurableMinigameAssetInfo> GetLevelAssetsFromConfig() => StoredConfig.levelAssets;

    protected override MG_DownhillSkiing.DownhillSkiingConfig GenerateConfig(bool forPreview)
    {
        var config = StoredConfig;
        var hero = _spawner.Hero!;
        config.heroConfig = new() { key = hero.key, configJson = hero.GetConfigJson() };
        config.backgroundConfig = _background.config!;
        config.levelAssets = PlacedAssets();
        config.finishLineConfigJson = _finishLineItem.FinishLine.GetConfigJson();
        return config;
    }

    protected override List<ConfigurableMinigameAsset> GenerateAssetListForManifest() =>
        [.. base.GenerateAssetListForManifest(), _spawner.Hero!];

    // ---- the scene

    [Template(Template)]
    private static Node Build()
    {
        var panel = GameLabPanelControls.Build<DownhillSkiingGameLabPanel>();
        var workspace = panel.Controls.Workspace;
        panel._background = SkiingTemplate.BuildGround(workspace.SceneContent, workspace.LevelCamera);
        workspace.LevelSpawner = panel._spawner = SkiingTemplate.BuildSlope(workspace.SceneContent, out var finish);
        var item = panel._finishLineItem = finish.Node.Add<DownhillSkiingFinishLineWorkspaceItem>();
        (item.FinishLine, item._autoPlaceMarker) = (finish, finish.Node.PutMiddle("Marker", default, 400, 200));
        item._autoPlaceMarker.Sign(MaterialIconKind.FlagCheckered, Look.Ink, 100, 0, 200);
        var arch = finish.VisualGroup.FindChild<SpritePicture>()!;
        (arch.Hits, item._arch) = (true, arch.Node);
        workspace._defaultItems.Add(item);

        var guide = new Node("Guide", finish.Node.Parent) { On = false };
        panel.Guide = guide.Add<DownhillSkiingGridGuide>();
        (panel.Guide._finish, panel.Guide.Color) = (item, SkiPresets.Grounds[0].config.gridGuideColor);
        panel.Controls.AddStick();
        panel._gridGuideToggle = panel.Controls.AddToggle(MaterialIconKind.Grid);
        return panel.Node;
    }
}
