using System.Numerics;

namespace Velmora.Tests;

/// <summary>A slope is furnished, lengthened, stored and found again.</summary>
public sealed class SkiEditorTests : LevelEditorTests<DownhillSkiingGameLabPanel>
{
    protected override string Game => "skiing";

    private DownhillSkiingFinishLineWorkspaceItem Finish => _editor.Node.FindChild<DownhillSkiingFinishLineWorkspaceItem>()!;

    private string Flags =>
        string.Join(
            ' ',
            Workspace
                .SpawnedItems.Where(item => item.WorkspaceAsset is DownhillSkiingTrackItem { IsCheckPoint: true })
                .Select(item => MathF.Round(item.Node.Position.Y))
        );

    private void MoveFinish(float y)
    {
        Finish.PositionItem(new(300, y));
        Finish.TryInvokeLevelSizeUpdated();
        Host.StepFor(0.5);
    }

    [Fact]
    public void Flags_follow_the_length_of_the_slope()
    {
        OpenNew();
        Host.StepFor(0.5);
        Assert.Equal("-10000 -20000", Flags);
        MoveFinish(-41000);
        Assert.Equal("-10000 -20000 -30000", Flags);
        MoveFinish(-35000);
        Assert.Equal("-10000 -20000", Flags);
        MoveFinish(-5000);
        Assert.Equal(new Vector2(0, -30800), Finish.Node.Position);
        // One that the player took away stays away.
        Workspace.DestroyWorkspaceItem(Workspace.SpawnedItems[0]);
        MoveFinish(-41000);
        Assert.Equal("-20000 -30000", Flags);
    }

    /// <summary>Who remixes it would wait for thousands.</summary>
    [Fact]
    public void A_slope_from_elsewhere_is_never_full_of_flags()
    {
        var game = new MinigameDetails { key = "mine", assetId = Game };
        game.ApplyTheme(new() { config = """{"checkPointLength":1}""" });
        Open(game);
        Assert.InRange(Workspace.SpawnedItems.Count, 1, 20);
    }

    /// <summary>
    /// The editor places a hundred of them. Heaps of another thing made every frame last for a second, and a long text was read for each.
    /// </summary>
    [Theory]
    [InlineData("Decoration", 256, 0)]
    [InlineData(DownhillSkiingTrackItem.CheckpointKey, 7000, 0)]
    [InlineData(DownhillSkiingTrackItem.CheckpointKey, 255, 100_000)]
    public void A_slope_from_elsewhere_gets_flags_that_weigh_nothing(string key, int width, int spaces)
    {
        var size = $$$"""{"size":{"x":{{{width}}},"y":301}}""" + new string(' ', spaces);
        var level = new { checkPointLength = 2000, checkPointConfig = new ConfigurableMinigameAssetInfo { key = key, configJson = size } };
        var game = new MinigameDetails { key = "mine", assetId = Game };
        game.ApplyTheme(new() { config = Json.Write(level) });
        Open(game);
        Assert.Equal(14, Flags.Split(' ').Length);
        Assert.All(Workspace.SpawnedItems, flag => Assert.Equal(new(256, 301), flag.Node.Box.Size));
    }

    /// <summary>They took the place of the editor's own one. Who remixed such a slope saw "Loading..." for ever.</summary>
    [Fact]
    public void Skiers_among_the_things_of_a_slope_are_left_out()
    {
        var game = new MinigameDetails { key = "mine", assetId = Game };
        game.ApplyTheme(new() { config = Json.Write(new { levelAssets = new[] { DownhillSkiingHero.Stock, DownhillSkiingHero.Stock } }) });
        Open(game);
        Press(_editor.Controls.SaveButton);
        Wait();
        Assert.DoesNotContain(_stored!.GetGameConfig<MG_DownhillSkiing.DownhillSkiingConfig>().levelAssets, IsSkier);
        Assert.Single(_editor.Node.FindChildren<DownhillSkiingHeroWorkspaceItem>());

        static bool IsSkier(ConfigurableMinigameAssetInfo thing) => thing.key == DownhillSkiingHero.StockKey;
    }

    /// <summary>Of a heap in a stranger's level hundreds go at once: whoever remixes it saw the window stand still for a second.</summary>
    [Fact]
    public void A_wood_that_is_too_thick_is_thinned_without_a_pause()
    {
        var trees = Enumerable
            .Range(0, LevelLimits.SlopeThings)
            .Select(tree => new ConfigurableMinigameAssetInfo
            {
                key = "DHSkiing_Obstacle_TreePine",
                configJson = Json.Write(
                    new DownhillSkiingTrackItem.SkiingItemConfig { localPosition = new(tree % 40 * 75 - 1500, tree / 40 * -60 - 3000) }
                ),
            });
        var game = new MinigameDetails
        {
            key = "mine",
            assetId = Game,
            remixHistory = ["theirs"],
        };
        game.ApplyTheme(new() { config = Json.Write(new { levelAssets = trees }) });
        OpenNew();
        _editor.LabGameDetails = game;
        var (most, seen) = (0L, 0);
        // What a frame makes in memory tells how much it does, on a busy machine too.
        Assert.True(
            Host.StepWhileWaiting(() =>
            {
                var before = GC.GetAllocatedBytesForCurrentThread();
                Host.Step();
                most = Math.Max(most, GC.GetAllocatedBytesForCurrentThread() - before);
                seen = Math.Max(seen, Workspace.SpawnedItems.Count(item => item.Node.Get<OpacityGroup>()!.Alpha > 0));
                return !_editor.Node.Find("Blocker")!.On;
            })
        );
        Assert.InRange(Workspace.SpawnedItems.Count, 300, 1500);
        Assert.Equal(Workspace.SpawnedItems.Count, seen);
        Assert.InRange(most, 0, 20_000_000);
    }

    [Fact]
    public void New_things_fill_what_is_seen_before_the_view_goes_on()
    {
        OpenNew();
        Workspace.OpenToolPanel<DrawerPanel_DownhillSkiingTrackItems>();
        Host.StepFor(1);
        var (flags, view) = (Workspace.SpawnedItems.Count, Workspace.LevelCamera.Node);
        var (start, skier) = (view.Position, _editor.Node.FindChild<DownhillSkiingHeroWorkspaceItem>()!.Node);
        for (var i = 0; i < 20; i++)
        {
            var before = Workspace.SpawnedItems[^1].Node.Position;
            Spawn(SkiPresets.Hurdles[0]);
            Host.StepFor(0.6);
            Assert.True(IsSeen(Workspace.SpawnedItems[^1].Node.Position));
            if (i < 5)
                Assert.Equal(start, view.Position);
            if (i > 0)
                Assert.True(IsSeen(before));
        }
        var places = Workspace.SpawnedItems.Skip(flags).Select(item => item.Node.Position).ToList();
        Assert.All(places, place => Assert.True(place.Y < skier.Position.Y - 400));
        Assert.All(places, place => Assert.Single(places, other => Vector2.Distance(place, other) < 400));
    }

    /// <summary>Between the head of the page and the buttons above the drawer.</summary>
    private bool IsSeen(Vector2 place)
    {
        var way = (place - Workspace.FreeMiddle) / Workspace.LevelCamera.Size;
        return MathF.Abs(way.X) < Workspace.LevelCamera.Aspect && way.Y < Workspace.FreeShare && way.Y > 0.15f - Workspace.FreeShare;
    }

    [Fact]
    public void A_long_slope_is_furnished_tap_by_tap()
    {
        OpenNew();
        Workspace.OpenToolPanel<DrawerPanel_DownhillSkiingTrackItems>();
        Host.StepFor(1);
        for (var i = 0; i < 30; i++)
        {
            Spawn(SkiPresets.Hurdles[0]);
            Host.StepFor(0.6);
            Assert.True(IsSeen(Workspace.SpawnedItems[^1].Node.Position));
        }
        Assert.True(Workspace.SpawnedItems[^1].Node.Position.Y < -4000);
        // From side to side, not only down the middle.
        var aside = Workspace.SpawnedItems.Select(item => item.Node.Position.X).ToList();
        Assert.True(aside.Min() < -1000 && aside.Max() > 1000);
        // Among them there is still room for more.
        var (place, camera) = (Workspace.SpawnedItems[^25].Node.Position, Workspace.LevelCamera);
        Workspace.LookAboveDrawer(place, camera.Size, animate: false);
        Spawn(SkiPresets.Treats[0]);
        Assert.True(Vector2.Distance(Workspace.SpawnedItems[^1].Node.Position, place) < 1000);
    }

    /// <summary>The game would leave them out.</summary>
    [Fact]
    public void Animals_beyond_the_limit_are_refused_at_once()
    {
        OpenNew();
        Host.StepFor(0.5);
        Spawn([.. Enumerable.Repeat(SkiPresets.Animals[0], 100)]);
        Workspace.SpawnWorkspaceItem(SkiPresets.Animals[1]);
        Host.StepFor(0.5);
        Assert.DoesNotContain(Workspace.SpawnedItems, item => item.WorkspaceAsset!.key == SkiPresets.Animals[1].key);
        Assert.Contains("room", _editor.Controls.ToolTips.Text);
        Spawn(SkiPresets.Hurdles[0]);
        Assert.Equal(SkiPresets.Hurdles[0].key, Workspace.SpawnedItems[^1].WorkspaceAsset!.key);
    }

    [Fact]
    public void What_was_built_is_found_again_to_the_last_character()
    {
        OpenNew();
        Host.StepFor(0.5);
        Spawn(SkiPresets.Animals[0], SkiPresets.Hurdles[0]);
        var penguin = Workspace.SpawnedItems.Single(item => item.WorkspaceAsset!.key == "DHSkiing_Slider_Penguin");
        penguin.PositionItem(new(123, -4567));
        _ = _editor.SpawnHero(SkiPresets.Heroes[2].Info);
        Host.StepFor(0.5);
        var saved = Reopen();
        var level = saved.GetGameConfig<MG_DownhillSkiing.DownhillSkiingConfig>();
        Assert.Equal(4, level.levelAssets.Count);
        Assert.Contains("FFC53D", level.heroConfig.configJson);
        StoresTheSame(saved);
    }

    [Fact]
    public void A_finger_moves_a_thing_to_the_next_corner()
    {
        OpenNew();
        Host.StepFor(0.5);
        _editor.Controls.GameLabDrawer.SetDrawerMode(GameLabDrawer.DrawerMode.Closed);
        Spawn(SkiPresets.Hurdles[4]);
        var rock = Workspace.SpawnedItems.Single(item => item.WorkspaceAsset!.key == "DHSkiing_Obstacle_RockBig");
        rock.PositionItem(new(45, -3080));
        Workspace.DeselectCurrentItem();
        Host.Step(2);
        Host.Tap(rock.Node);
        Assert.Equal(rock, Workspace.SelectedItem);
        var camera = Workspace.LevelCamera;
        Host.Drag(camera.ToScreen(new(45, -3080)), camera.ToScreen(new(580, -4000)));
        Host.StepFor(0.3);
        Assert.Equal(new Vector2(557, -3960), rock.Node.Position);
        Assert.Equal(new Vector2(557, -3960), ((DownhillSkiingTrackItem)rock.WorkspaceAsset!).config!.localPosition);
    }

    /// <summary>A run shows as many large trees as the editor does, and removes none from the level.</summary>
    [Fact]
    public void A_tree_that_is_dragged_into_a_full_wood_goes_back()
    {
        Assert.True(Host.StepWhileWaiting(() => Main.Get<MiniGameManager>().initComplete));
        OpenStock("skiing");
        foreach (var item in Workspace.SpawnedItems)
            Workspace.DestroyWorkspaceItem(item);
        Vector2 wood = new(0, -4000),
            apart = new(0, -9000);
        var corners = _editor.Guide.CornersNear(wood).Take(30).ToList();
        var lit = SkiPresets.Hurdles.First(hurdle => hurdle.name == "Lit pine");
        foreach (var corner in corners.Take(18))
            SpawnTree(corner);
        CloseDrawer();
        var (camera, refused) = (Workspace.LevelCamera, 0);
        foreach (var corner in corners.Skip(18))
        {
            var tree = SpawnTree(apart);
            Workspace.CameraPanZoom.LookAt((wood + apart) / 2, 5000, animate: false);
            Workspace.DeselectCurrentItem();
            Workspace.SelectItem(tree);
            Host.Step(2);
            Host.Drag(camera.ToScreen(apart), camera.ToScreen(corner));
            Host.StepFor(1);
            if (Vector2.Distance(tree.Node.Position, apart) > 300)
                continue;
            refused++;
            Assert.Contains("full", _editor.Controls.ToolTips.Text);
            Workspace.DestroyWorkspaceItem(tree);
        }
        Assert.InRange(refused, 1, 11);
        var things = Workspace.SpawnedItems.Count;
        TryThreeTimes<MG_DownhillSkiing>(
            run => run is { Hero.CurrentMoveSpeed: > 0 },
            run => Assert.Equal(things, run.Node.FindChildren<DownhillSkiingTrackItem>(true).Count),
            1,
            () => Assert.Equal(things, Workspace.SpawnedItems.Count)
        );

        GameLabWorkspaceItem SpawnTree(Vector2 place)
        {
            Spawn(lit);
            var tree = Workspace.SpawnedItems[^1];
            tree.Node.Box.Size = new(1500);
            tree.PositionItem(place);
            return tree;
        }
    }

    [Fact]
    public void Any_number_of_trial_runs_changes_nothing()
    {
        Assert.True(Host.StepWhileWaiting(() => Main.Get<MiniGameManager>().initComplete));
        VelmoraPrefs.IsFirstTimeFor("GameLabIntroPopup");
        Open(
            new()
            {
                key = "skiing",
                assetId = "skiing",
                title = "Mine",
                creatorId = StandIns.PlayerId,
            }
        );
        Spawn(SkiPresets.Treats[0]);
        TryThreeTimes<MG_DownhillSkiing>(
            run => run is { Hero.CurrentMoveSpeed: > 0 },
            run => Assert.Single(run.Screenshots),
            1,
            () => Assert.Single(_editor.Node.FindChildren<DownhillSkiingHero>())
        );
    }

    public static TheoryData<string> Levels => [.. StockGames.PlayedBy("skiing")];

    /// <summary>Whatever is ready first when it is loaded.</summary>
    [Theory, MemberData(nameof(Levels))]
    public void A_whole_slope_that_was_only_opened_has_not_changed(string level)
    {
        OpenStock(level);
        StoresTheSame(Reopen());
    }

    [Fact]
    public void A_whole_slope_keeps_everything_in_its_place()
    {
        OpenStock("skiing-yeti");
        CloseDrawer();
        var things = StockGames.Get("skiing-yeti").GetGameConfig<MG_DownhillSkiing.DownhillSkiingConfig>().levelAssets.Count;
        TryThreeTimes<MG_DownhillSkiing>(
            run => run is { Hero.CurrentMoveSpeed: > 0 },
            _ => { },
            2,
            () => Assert.Equal(things, Workspace.SpawnedItems.Count)
        );
    }

    // The corners of two grids, 256 wide and 440 high, one in the middle of the other.
    [Theory]
    [InlineData(3, -5, 45f, 0f)]
    [InlineData(3, -130, -83f, -220f)]
    [InlineData(1870, -10, 1837f, 0f)]
    [InlineData(2300, -300, null, null)]
    [InlineData(45, 230, null, null)]
    public void Things_stand_on_the_corners_of_the_grid(float x, float y, float? snappedX, float? snappedY)
    {
        OpenNew();
        Vector2? expected = snappedX == null ? null : new(snappedX.Value, snappedY!.Value);
        Assert.Equal(expected, _editor.Guide.Snap(new(x, y)));
    }
}
