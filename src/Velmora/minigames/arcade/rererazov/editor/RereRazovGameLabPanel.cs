using System.Numerics;

namespace Velmora;

/// <summary>Editor of the squid game: place obstacles, choose the squid and the water, and drag the finish.</summary>
public sealed class RereRazovGameLabPanel : GameLabPanel<MG_RereRazov.RereRazovConfig>
{
    public const string Template = "Minigames/rererazov/GameLabPanel";

    private const float Shortest = 1000,
        StartFromLeft = 0.35f;

    /// <summary>Space above and below the sea.</summary>
    private const float Margin = 60;

    /// <summary>Distances between new items. The squid fits through.</summary>
    private const float Spacing = 450,
        TreasureSpacing = 200,
        Step = 50;

    private GradientMesh _gradientMiddle = null!;
    private RereRazovHeroWorkspaceItem _heroWorkspaceItem = null!;
    private FinishLineWorkspaceItem _finishLineItem = null!;

    private DrawerPanel_RereRazovHero HeroPanel => _gameLabDrawer.GetPanel<DrawerPanel_RereRazovHero>()!;

    protected override void OnStart()
    {
        base.OnStart();
        HeroPanel.OnHeroSelected += _heroWorkspaceItem.Wear;
        _workspace.Landing = Land;
        // Show the squid while the player chooses one, and the sea while the player places items.
        _views.AddHero<DrawerPanel_RereRazovHero>(_heroWorkspaceItem.Focus);
        _views.Add<DrawerPanel_RereRazovItems>(ShowAboveDrawer);
        _views.Add<DrawerPanel_RereRazovFavorites>(ShowAboveDrawer);
        _views.Add<DrawerPanel_RereRazovWater>(ShowAboveDrawer);
        _views.Add<DrawerPanel_RereRazovDecorations>(ShowAboveDrawer);
    }

    protected override void OnLate()
    {
        if (_finishLineItem.FinishLine.config == null)
            return;
        // Keep the view on the course. There is nothing around it.
        var view = _workspace.CameraPanZoom;
        (view._maxDragDistanceX, view._maxDragDistanceY) = (_finishLineItem.Length, RereRazovTemplate.Height);
        var camera = _workspace.LevelCamera.Node;
        camera.Position = camera.Position with { X = MathF.Max(0, camera.Position.X) };
    }

    // ---- set-up

    protected override Task EarlySetupRoutine(MG_RereRazov.RereRazovConfig config)
    {
        var water = config.bgGradient ?? SquidPresets.Waters[0];
        _gradientMiddle.Setup(water);
        _gameLabDrawer.GetPanel<DrawerPanel_RereRazovWater>()!.Setup(water, _gradientMiddle.Setup);
        return Task.CompletedTask;
    }

    /// <summary>Sets up the finish and the squid of a newly opened level. After a trial they are still as the player left them.</summary>
    protected override async Task LateSetupRoutine(MG_RereRazov.RereRazovConfig config)
    {
        if (_isFreshSetup)
        {
            await Task.WhenAll(
                _finishLineItem.SetConfig(config.finishLineConfigJson, Shortest, MG_RereRazov.RereRazovConfig.Longest),
                _heroWorkspaceItem.SetConfig(config.physics, config.heroConfig)
            );
        }
        HeroPanel.Setup(_heroWorkspaceItem.HeroConfig);
        // Open the items, so that a new maker sees what there is to build with.
        if (_isFreshSetup && LabGameDetails is { state: MinigameState.Modified })
            _workspace.OpenToolPanel<DrawerPanel_RereRazovItems>();
    }

    protected override void ResetCamera(bool animate)
    {
        var size = RereRazovTemplate.Height;
        _workspace.CameraPanZoom.LookAt(new((0.5f - StartFromLeft) * 2 * size * _workspace.LevelCamera.Aspect, 0), size, animate);
    }

    protected override void LookAtLevelAgain() =>
        _workspace.CameraPanZoom.LookAt(new(_workspace.LevelCamera.Node.Position.X, 0), RereRazovTemplate.Height);

    /// <summary>
    /// Finds a position for a new item: the next free one along the course, which grows when it is full, or else one between other items.
    /// </summary>
    private Vector2? Land(GameLabWorkspaceItem item)
    {
        const float height = RereRazovTemplate.Height;
        if (item is DecorationWorkspaceItem)
            return _workspace.SideBySide(item, new(0, -height / 2, _finishLineItem.Length, height));
        var (view, spacing) = (_workspace.InView, SpacingOf(item));
        var others = _workspace
            .SpawnedItems.Where(other => other != item)
            .Select(other => (other.Node.Position.X, Apart: MathF.Min(spacing, SpacingOf(other))))
            .ToList();
        var first = MathF.Max(view.X, Spacing);
        var places = Enumerable
            .Range(0, Math.Max(0, (int)((MG_RereRazov.RereRazovConfig.Longest - Spacing - first) / Step)))
            .Select(step => new Vector2(first + step * Step, view.Center.Y))
            .ToList();
        var near = places.TakeWhile(place => place.X < view.Right + view.Width);
        var free =
            _workspace.FreePlace(item, near, place => !others.Exists(other => MathF.Abs(other.X - place.X) < other.Apart))
            ?? _workspace.FreePlace(item, places);
        if (free?.X > _finishLineItem.Length - spacing)
            _finishLineItem.PositionItem(new(free.Value.X + Spacing, 0));
        return free;
    }

    protected override int CountMissing() => base.CountMissing() + MG_RereRazov.Crowded(Things).Count;

    /// <summary>Distance to other items. Decorations need none.</summary>
    private static float SpacingOf(GameLabWorkspaceItem item) =>
        item switch
        {
            DecorationWorkspaceItem => 0,
            SquidItemWorkspaceItem => TreasureSpacing,
            _ => Spacing,
        };

    /// <summary>Shows the sea from its bed to its surface, between the head of the page and the buttons above the drawer.</summary>
    private void ShowAboveDrawer() =>
        _workspace.LookAboveTools(
            new(_workspace.LevelCamera.Node.Position.X, 0),
            (RereRazovTemplate.Height / 2 + Margin) / _workspace.ClearShare
        );

    // ---- the course as it is stored

    protected override List<ConfigurableMinigameAssetInfo> GetLevelAssetsFromConfig() => StoredConfig.LevelAssets;

    protected override MG_RereRazov.RereRazovConfig GenerateConfig(bool forPreview)
    {
        var config = StoredConfig;
        (config.bgGradient, config.physics) = (_gradientMiddle.Gradient, _heroWorkspaceItem.Physics);
        config.heroConfig = _heroWorkspaceItem.HeroConfig;
        config.finishLineConfigJson = _finishLineItem.FinishLine.GetConfigJson();
        config.LevelAssets.Clear();
        config.LevelAssets.AddRange(PlacedAssets());
        return config;
    }

    protected override List<ConfigurableMinigameAsset> GenerateAssetListForManifest() =>
        _heroWorkspaceItem.Art is { } art ? [.. base.GenerateAssetListForManifest(), art] : base.GenerateAssetListForManifest();

    // ---- the scene

    [Template(Template)]
    private static Node Build()
    {
        var panel = GameLabPanelControls.Build<RereRazovGameLabPanel>();
        var workspace = panel.Controls.Workspace;
        (panel._gradientMiddle, workspace.LevelSpawner, var finish, var hero) = RereRazovTemplate.BuildScene(
            workspace.SceneContent,
            workspace.LevelCamera
        );
        var line = panel._finishLineItem = finish.Node.Add<FinishLineWorkspaceItem>();
        (line.FinishLine, line._autoPlaceMarker) = (finish, finish.Node.PutMiddle("Marker", default, 200, 200));
        // The line itself is thin, so its pictures take touches too.
        line._autoPlaceMarker.Picture("squid/finish-marker").Hits = finish.VisualGroup.Get<SpritePicture>()!.Hits = true;
        // The squid does not move or collide in the editor.
        hero.Node.Get<Body>()!.Enabled = false;
        panel._heroWorkspaceItem = hero.Node.Add<RereRazovHeroWorkspaceItem>();
        workspace._defaultItems.AddRange([line, panel._heroWorkspaceItem]);
        panel.Controls.AddStick();
        return panel.Node;
    }
}
