using System.Numerics;
using Material.Icons;

namespace Velmora;

/// <summary>The editor of the ski slope: put things onto it, choose who goes down, and drag the finish as far as you like.</summary>
public sealed class DownhillSkiingGameLabPanel : GameLabPanel<MG_DownhillSkiing.DownhillSkiingConfig>
{
    public const string Template = "Minigames/skiing/GameLabPanel";

    private const float Shortest = -30800,
        CloseWidth = 2450,
        HalfSlope = MG_DownhillSkiing.SlopeWidth / 2,
        Margin = 150;

    /// <summary>Below the skier's middle nothing new lands on him.</summary>
    private const float StartRoom = 900;

    /// <summary>So much is seen above the skier's middle.</summary>
    private const float Headroom = 430;

    /// <summary>So far from the middle of the view new things land, as a share of half its width.</summary>
    private const float InSight = 0.7f;

    /// <summary>So far aside new things stand, row by row, as shares of half the slope: from one side to the other and back.</summary>
    private static readonly float[] Aside = [0, 0.4f, 0.8f, 0.4f, 0, -0.4f, -0.8f, -0.4f];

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
        // Who chooses a skier wants to see it.
        LookAsideFrom<DrawerPanel_DownhillSkiingHero>(() => HeroItem?.Focus());
        LookFrom<DrawerPanel_DownhillSkiingTrackItems>(ComeCloser);
        LookFrom<DrawerPanel_DownhillSkiingFavorites>(ComeCloser);
        _workspace.Landing = Land;
        _workspace.OnItemDestroyed += item =>
        {
            if (item.WorkspaceAsset is DownhillSkiingTrackItem { IsCheckPoint: true } checkpoint)
                _spawner.RemoveCheckpoint(checkpoint);
        };
    }

    protected override void OnLate()
    {
        if (_finishLineItem.FinishLine.config == null)
            return;
        // Beside the slope, above its start and below its finish there is nothing but snow.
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
        // A slope from elsewhere may name a skier that this build does not have.
        if (HeroItem == null)
            await SpawnHero(DownhillSkiingHero.Stock);
    }

    /// <summary>What is missing of the flags is set up at once.</summary>
    protected override Task LateSetupRoutine(MG_DownhillSkiing.DownhillSkiingConfig config)
    {
        if (!_isFreshSetup)
            return Task.CompletedTask;
        _finishLineItem.Forget();
        _finishLineItem.TryInvokeLevelSizeUpdated();
        return Task.CompletedTask;
    }

    /// <summary>Another skier takes the place of the present one.</summary>
    /// <param name="select">The player has chosen it: its colours are at hand.</param>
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

    /// <summary>
    /// Whoever furnishes the slope sees things as large as a finger can take them. From where the skier is in sight it begins at
    /// the skier.
    /// </summary>
    private void ComeCloser()
    {
        var (middle, camera) = (_workspace.FreeMiddle, _workspace.LevelCamera);
        var size = CloseWidth / 2 / camera.Aspect;
        var skier = Start + StartRoom;
        if (camera.Node.Position.Y + camera.Size > skier)
            middle = new(0, skier + Headroom - size * _workspace.FreeShare);
        _workspace.LookAboveDrawer(middle, size);
    }

    /// <summary>One thing after another down the slope, in what is seen of it. The view goes on when that is full.</summary>
    private Vector2 Land(GameLabWorkspaceItem item, Vector2 middle)
    {
        const float row = DownhillSkiingGridGuide.DiamondHeight;
        var camera = _workspace.LevelCamera;
        var (view, reach) = (camera.Size * camera.Aspect, camera.Size * _workspace.FreeShare - row / 2);
        var (seen, bottom) = (_workspace.FreeMiddle.X, _workspace.FreeMiddle.Y - reach + 2 * camera.Size * GameLabWorkspace.Tools);
        var first = (int)MathF.Ceiling(-MathF.Min(_workspace.FreeMiddle.Y + reach, Start) / row);
        // Whoever adds to a furnished stretch wants it there.
        var last = (int)((2 * reach - bottom) / row);
        for (var i = first; i <= last; i++)
        {
            var (x, isSeen) = (Aside[i % Aside.Length] * HalfSlope, -i * row >= bottom);
            // Whichever side is looked at.
            if (isSeen)
                x = Math.Clamp(x, seen - InSight * view, seen + InSight * view);
            if (Guide.Snap(new(x, -i * row)) is not { } corner || !IsFree(corner))
                continue;
            if (!isSeen)
            {
                // There is room for the next ones below it.
                var edge = MathF.Max(0, HalfSlope - view);
                _workspace.LookAboveDrawer(new(Math.Clamp(corner.X, -edge, edge), corner.Y - reach), camera.Size);
            }
            return corner;
        }
        return Guide.CornersNear(middle).FirstOrDefault(corner => corner.Y < Start && _workspace.HasRoom(item, corner), middle);

        bool IsFree(Vector2 corner) =>
            !_workspace.SpawnedItems.Exists(other => other != item && Vector2.Distance(other.Node.Position, corner) < row / 2);
    }

    protected override string? WhyFull(ConfigurableMinigameAssetInfo info) =>
        DownhillSkiingTrackItem.Moves(info.key)
        && _workspace.SpawnedItems.Count(item => DownhillSkiingTrackItem.Moves(item.WorkspaceAsset?.key))
            >= MG_DownhillSkiing.DownhillSkiingConfig.MostMoving
            ? "No slope has room for more animals"
            : base.WhyFull(info);

    // ---- flags

    /// <summary>One after each stretch; none too close to the finish.</summary>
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
        var arch = finish.VisualGroup.Below<SpritePicture>()!;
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
