using System.Numerics;
using Material.Icons;

namespace Velmora;

/// <summary>The editor of the brick breaker: choose a brick, tap the cells where it belongs, and go on until the check mark.</summary>
public sealed class BrickBreakerGameLabPanel : GameLabPanel<MG_brickBreaker.BrickBreakerConfig>
{
    public const string Template = "Minigames/brickbreaker/GameLabPanel";

    private const float Dimmed = 0.55f,
        SwapTime = 0.3f;
    private const string NoBricks = "Your level has no bricks.\n\n<b>Add</b> bricks to enable Matches.";

    private Toggle _brickDisplayToggle = null!,
        _gridDisplayToggle = null!;
    private Slab _stampingCheckMark = null!;
    private Node _grid = null!,
        _bricksHolder = null!,
        _decorationsFront = null!;
    private BrickBreakerBackground _background = null!;
    private BrickBreakerPaddle _paddle = null!;
    private ConfigurableMinigameAssetPreset? stampingBrickAssetPreset;
    private bool isEditingPaddle;

    public BrickBreakerBall Ball { get; private set; } = null!;

    /// <summary>Nobody has to play a level through before it counts as complete.</summary>
    public override bool RequiresPreview => false;

    private CameraPanZoom Camera => _workspace.CameraPanZoom;
    private static float ViewHeight => Look.Height;

    // ---- set-up

    protected override void OnStart()
    {
        base.OnStart();
        _stampingCheckMark.Clicked += () =>
        {
            CloseDrawerPanel();
            StopStampingBricks();
        };
        _brickDisplayToggle.Changed += on => EditingCanvas(!on, false);
        _gridDisplayToggle.Changed += _ => ShowGrid();
        Camera.NotifyOnPointerUp(OnPointerUp);
        _gameLabDrawer.TabChangeCallback(OnTabChanged);
    }

    protected override void OnShow()
    {
        _brickDisplayToggle.Node.On = false;
        base.OnShow();
    }

    protected override async Task EarlySetupRoutine(MG_brickBreaker.BrickBreakerConfig config)
    {
        config.ConvertOldValues();
        var drawer = _gameLabDrawer;
        var sky = drawer.GetPanel<DrawerPanel_BrickBreakerBackground>()!;
        sky.Setup(config.backgroundConfig, changed => _ = _background.Setup(changed));
        sky.OnCustomBackgroundImageSelected = picture =>
        {
            (config.backgroundConfig.customArtAssetInfo, config.backgroundConfig.isSprite) = (picture, true);
            _ = _background.Setup(config.backgroundConfig);
        };
        var looks = drawer.GetPanel<DrawerPanel_BrickBreakerPaddle>()!;
        looks.SetupPaddle(config.paddleConfig, changed => _ = _paddle.Setup(changed));
        looks.SetupBall(config.ballConfig, ShowBall);
        drawer.GetPanel<DrawerPanel_BrickBreakerSettings>()!.Setup(config);
        stampingBrickAssetPreset = null;
        ShowCheckmarkButton(false);
        _gridDisplayToggle.IsOn = false;
        ShowGrid();
        await Task.WhenAll(_background.Setup(config.backgroundConfig), _paddle.Setup(config.paddleConfig), Ball.Setup(config.ballConfig));
    }

    /// <summary>The bricks that set balls free show them.</summary>
    private void ShowBall(BrickBreakerBallConfig changed)
    {
        _ = Ball.Setup(changed);
        foreach (var brick in _workspace.SpawnedItems.Select(item => item.WorkspaceAsset).OfType<BallMultiplierBrickObject>())
        {
            brick.Record.ballConfig = changed;
            brick.SetUpBalls();
        }
    }

    /// <summary>Whoever comes back from a round finds the bricks as they were left: out of the way of the sky and the scenery.</summary>
    protected override Task LateSetupRoutine(MG_brickBreaker.BrickBreakerConfig config)
    {
        MakeRoomFor(_gameLabDrawer.CurrentPanel);
        return Task.CompletedTask;
    }

    private void MakeRoomFor(DrawerPanel? panel) =>
        EditingCanvas(panel is DrawerPanel_BrickBreakerBackground or DrawerPanel_Decorations, true);

    private void OnTabChanged(DrawerPanel panel)
    {
        MakeRoomFor(panel);
        if (panel is DrawerPanel_BrickBreakerPaddle)
        {
            CenterOnPaddle();
        }
        else if (isEditingPaddle)
        {
            isEditingPaddle = false;
            ResetCamera(true);
        }
    }

    // ---- the view

    protected override void ResetCamera(bool animate) => Camera.LookAt(default, ViewHeight / 2, animate);

    public void CenterOnPaddle()
    {
        isEditingPaddle = true;
        Camera.LookAt(new(0, -ViewHeight * _gameLabDrawer.TargetNormalizedHeight), ViewHeight / 2);
    }

    /// <summary>While the sky or the scenery is worked on, bricks let everything through.</summary>
    /// <param name="switchVisualDisplay">Offers the switch that brings them back.</param>
    public void EditingCanvas(bool hide, bool switchVisualDisplay)
    {
        _brickDisplayToggle.SetSilently(!hide);
        if (switchVisualDisplay)
            _brickDisplayToggle.Node.On = hide;
        foreach (var brick in _bricksHolder.Children)
        {
            var look = brick.GetOrAdd<OpacityGroup>();
            (look.Alpha, look.BlocksHits) = (hide ? Dimmed : 1, !hide);
            brick.Get<Collider>()!.Enabled = !hide;
        }

        StopStampingBricks();
    }

    // ---- stamping

    /// <summary>From now on each tap places one of these.</summary>
    public void BrickSelectedAction(ConfigurableMinigameAssetPreset item)
    {
        stampingBrickAssetPreset = item;
        ShowCheckmarkButton(true);
        ShowGrid();
        LetThrough(_decorationsFront, true);
    }

    public void StopStampingBricks()
    {
        _workspace.DeselectCurrentItem();
        _gameLabDrawer.GetPanel<DrawerPanel_BrickBlocks>()?.ClearBrickSelections();
        stampingBrickAssetPreset = null;
        ShowCheckmarkButton(false);
        ShowGrid();
        LetThrough(_decorationsFront, false);
    }

    /// <summary>Whoever places bricks sees the cells.</summary>
    private void ShowGrid() => _grid.On = _gridDisplayToggle.IsOn || stampingBrickAssetPreset != null;

    /// <summary>Scenery before the bricks must not take the taps that are meant for the grid.</summary>
    private static void LetThrough(Node layer, bool through) => layer.Get<OpacityGroup>()!.BlocksHits = !through;

    private void ShowCheckmarkButton(bool show)
    {
        var preview = Controls.PreviewButton.Node;
        if (_stampingCheckMark.Node.On == show)
            return;
        var (coming, going) = show ? (_stampingCheckMark.Node, preview) : (preview, _stampingCheckMark.Node);
        Tweens.Kill(going);
        going.On = false;
        coming.On = true;
        coming.ScaleTo(1, SwapTime).From(new(0, 1));
    }

    public void CloseDrawerPanel() => _gameLabDrawer.SetDrawerMode(GameLabDrawer.DrawerMode.Closed);

    private void OnPointerUp(bool wasDragging, bool wasOneOfTwo, PointerEvent finger)
    {
        if (_workspace.ItemIsDragging || wasOneOfTwo)
            return;
        if (_workspace.SelectedItem != null)
            _workspace.DeselectCurrentItem();
        else if (!wasDragging && stampingBrickAssetPreset is { } preset)
            SpawnBrick(preset, _workspace.LevelCamera.FromScreen(finger.World));
    }

    /// <param name="place">In the cell that becomes the brick's lower left one.</param>
    private async void SpawnBrick(ConfigurableMinigameAssetPreset preset, Vector2 place)
    {
        if (Camera.IsMultiTouching || await _workspace.SpawnWorkspaceItem(preset.Info) is not { } item)
            return;
        _workspace.AddAssetPreset(item, preset);
        if (item is BrickObjectWorkspaceItem brick)
            _sounds.PlayOneShot(brick.PlaceNew(place) ? "bubble" : "decline");
        else
            StopStampingBricks();
    }

    // ---- the level as it is stored

    protected override MG_brickBreaker.BrickBreakerConfig GenerateConfig(bool forPreview)
    {
        var config = StoredConfig;
        var settings = _gameLabDrawer.GetPanel<DrawerPanel_BrickBreakerSettings>()!;
        (config.ballSpeed, config.randomPowerPercent) = (settings.BallSpeed, settings.RandomPowerPercent);
        (config.ballConfig, config.backgroundConfig, config.paddleConfig) = (Ball.config!, _background.config!, _paddle.config!);
        config.levelAssets = PlacedAssets();
        return config;
    }

    protected override List<ConfigurableMinigameAsset> GenerateAssetListForManifest() =>
        [.. base.GenerateAssetListForManifest(), _background, _paddle, Ball];

    protected override List<ConfigurableMinigameAssetInfo> GetLevelAssetsFromConfig() => StoredConfig.levelAssets;

    private AllowActionResponse? Refusal =>
        _workspace.SpawnedItems.Exists(item => item.WorkspaceAsset is IBrickObject { BrickOType: not BrickObjectType.Wall })
            ? null
            : new(
                false,
                NoBricks,
                "Add bricks",
                "",
                answer =>
                {
                    if (answer == 0)
                        _workspace.OpenToolPanel<DrawerPanel_BrickBlocks>();
                }
            );

    protected override AllowActionResponse MeetsDuelRequirements() => Refusal ?? base.MeetsDuelRequirements();

    protected override AllowActionResponse MeetsPublishRequirements() => Refusal ?? base.MeetsPublishRequirements();

    // ---- the scene

    [Template(Template)]
    private static Node Build()
    {
        var panel = GameLabPanelControls.Build<BrickBreakerGameLabPanel>();
        var workspace = panel.Controls.Workspace;
        var world = workspace.SceneContent;
        panel._background = BrickBreakerBackground.Build(world);
        var behind = BrickBreakerTemplate.Scenery(world, "Decorations");
        var grid = panel._grid = new Node("Grid", world);
        var spawner = BrickBreakerTemplate.BuildField(world, behind, out _);
        (workspace.LevelSpawner, spawner._gameLabPanel) = (spawner, panel);
        panel._bricksHolder = spawner._bricksLayer;
        panel._decorationsFront = spawner._decorationLayers[^1];
        panel._decorationsFront.Add<OpacityGroup>();
        (grid.Box.Pivot, grid.Box.Size, grid.Position) = (Vector2.Zero, panel._bricksHolder.Box.Size, panel._bricksHolder.Position);
        grid.Add<BrickGrid>();
        grid.On = false;

        panel.Ball = BrickBreakerBall.Build(world);
        panel._paddle = BrickBreakerPaddle.Build(world);
        BrickBreakerTemplate.Rest(panel._paddle, panel.Ball);

        panel._gridDisplayToggle = panel.Controls.AddToggle(MaterialIconKind.ViewGrid);
        panel._brickDisplayToggle = panel.Controls.AddToggle(MaterialIconKind.Wall);
        panel._stampingCheckMark = panel.Controls.AddMainButton(MaterialIconKind.CheckBold);
        panel._stampingCheckMark.Node.On = false;
        return panel.Node;
    }
}

/// <summary>The cells that bricks can lie on, light and dark in turn.</summary>
public sealed class BrickGrid : Graphic
{
    private readonly SkiaSharp.SKPaint _paint = new() { Color = SkiaSharp.SKColors.White.WithAlpha(26) };

    public BrickGrid() => Hits = false;

    protected override bool TellsChanges => true;

    public override void Draw(SkiaSharp.SKCanvas canvas, float width, float height, float alpha)
    {
        const float cell = BrickBreakerTemplate.Cell;
        for (var i = 0; i < BrickBreakerTemplate.Columns * BrickBreakerTemplate.Rows; i += 2)
            canvas.DrawRect(i % BrickBreakerTemplate.Columns * cell, i / BrickBreakerTemplate.Columns * cell, cell, cell, _paint);
    }

    protected override void OnDestroy() => _paint.Dispose();
}
