/*
 * Tests the ski level editor through its workspace: checkpoint flags, limits on items, placement
 * of new items, dragging on the grid, saving and trial rounds. Most tests open a level with a
 * helper of the base class, change it by spawning, moving or dragging items, let the host run some
 * frames, and then compare positions, counts or the stored configuration. The waits matter,
 * because items, flags and camera moves need frames to settle. Positions get more negative further
 * down the slope.
 */
using System.Numerics;

namespace Velmora.Tests;

public sealed class SkiEditorTests : LevelEditorTests<DownhillSkiingGameLabPanel>
{
    protected override string Game => "skiing";

    private DownhillSkiingFinishLineWorkspaceItem Finish => _editor.Node.FindChild<DownhillSkiingFinishLineWorkspaceItem>()!;

    /// <summary>
    /// Lists the rounded heights of the checkpoint flags in the order of SpawnedItems, so a test
    /// can compare number, place and order in one string.
    /// </summary>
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
        // Placing the finish is followed by this notification of the new length, after which the
        // flags get half a second to adapt.
        Finish.TryInvokeLevelSizeUpdated();
        Host.StepFor(0.5);
    }

    [Fact]
    public void The_flags_match_the_length_of_the_slope()
    {
        OpenNew();
        Host.StepFor(0.5);
        Assert.Equal("-10000 -20000", Flags);
        MoveFinish(-41000);
        // Flags stand 10000 apart but not close to the finish: with the finish at -41000 there is
        // none at -40000, and with -35000 the one at -30000 goes as well.
        Assert.Equal("-10000 -20000 -30000", Flags);
        MoveFinish(-35000);
        Assert.Equal("-10000 -20000", Flags);
        MoveFinish(-5000);
        // The request was for (300, -5000). The finish stays in the middle, and the slope does not
        // get shorter than 30800.
        Assert.Equal(new Vector2(0, -30800), Finish.Node.Position);
        // A flag that the player has deleted does not return.
        Workspace.DestroyWorkspaceItem(Workspace.SpawnedItems[0]);
        MoveFinish(-41000);
        Assert.Equal("-20000 -30000", Flags);
    }

    /// <summary>Thousands of flags would take very long to load.</summary>
    [Fact]
    public void A_tiny_distance_between_flags_does_not_fill_the_slope()
    {
        var game = new MinigameDetails { key = "mine", assetId = Game };
        // Taken literally, this distance of one unit would ask for tens of thousands of flags.
        game.ApplyTheme(new() { config = """{"checkPointLength":1}""" });
        Open(game);
        Assert.InRange(Workspace.SpawnedItems.Count, 1, 20);
    }

    /// <summary>
    /// The editor places up to a hundred flags. Other assets in their place made every frame slow, and a long configuration was read for
    /// each flag.
    /// </summary>
    [Theory]
    [InlineData("Decoration", 256, 0)]
    [InlineData(DownhillSkiingTrackItem.CheckpointKey, 7000, 0)]
    [InlineData(DownhillSkiingTrackItem.CheckpointKey, 255, 100_000)]
    public void Invalid_flags_of_a_remix_become_normal_ones(string key, int width, int spaces)
    {
        // Spaces after the closing brace keep the JSON valid and only make it long. The width of
        // 255 in that case differs from the normal 256, so the size check shows whether the long
        // text was used.
        var size = $$$"""{"size":{"x":{{{width}}},"y":301}}""" + new string(' ', spaces);
        var level = new { checkPointLength = 2000, checkPointConfig = new ConfigurableMinigameAssetInfo { key = key, configJson = size } };
        var game = new MinigameDetails { key = "mine", assetId = Game };
        game.ApplyTheme(new() { config = Json.Write(level) });
        Open(game);
        // Flags counts only checkpoint track items, so this also fails if the "Decoration" key
        // survives.
        Assert.Equal(14, Flags.Split(' ').Length);
        Assert.All(Workspace.SpawnedItems, flag => Assert.Equal(new(256, 301), flag.Node.Box.Size));
    }

    /// <summary>They replaced the skier of the editor, and the editor then showed "Loading..." for ever.</summary>
    [Fact]
    public void Skiers_in_the_list_of_items_are_ignored()
    {
        var game = new MinigameDetails { key = "mine", assetId = Game };
        game.ApplyTheme(new() { config = Json.Write(new { levelAssets = new[] { DownhillSkiingHero.Stock, DownhillSkiingHero.Stock } }) });
        Open(game);
        Press(_editor.Controls.SaveButton);
        Wait();
        // Checked in the stored level too, since a skier that is merely hidden in the editor would
        // still be saved.
        Assert.DoesNotContain(_stored!.GetGameConfig<MG_DownhillSkiing.DownhillSkiingConfig>().levelAssets, IsSkier);
        Assert.Single(_editor.Node.FindChildren<DownhillSkiingHeroWorkspaceItem>());

        static bool IsSkier(ConfigurableMinigameAssetInfo thing) => thing.key == DownhillSkiingHero.StockKey;
    }

    /// <summary>Removing hundreds of trees at once froze the app for a second.</summary>
    [Fact]
    public void Removing_hundreds_of_trees_from_a_remix_does_not_freeze_the_app()
    {
        // Forty trees to a row, 75 apart, with 60 between rows: tree 41 stands at (-1425, -3060).
        // This is far denser than the editor accepts, so many must go.
        var trees = Enumerable
            .Range(0, LevelLimits.SlopeThings)
            .Select(tree => new ConfigurableMinigameAssetInfo
            {
                key = "DHSkiing_Obstacle_TreePine",
                configJson = Json.Write(
                    new DownhillSkiingTrackItem.SkiingItemConfig { localPosition = new(tree % 40 * 75 - 1500, tree / 40 * -60 - 3000) }
                ),
            });
        // The entry in remixHistory is what makes this level a remix.
        var game = new MinigameDetails
        {
            key = "mine",
            assetId = Game,
            remixHistory = ["theirs"],
        };
        game.ApplyTheme(new() { config = Json.Write(new { levelAssets = trees }) });
        OpenNew();
        // The level is assigned to an editor that is already open, so that loading happens inside
        // the loop below, where each frame can be measured.
        _editor.LabGameDetails = game;
        var (most, seen) = (0L, 0);
        // Measure the allocated memory instead of the time, which depends on how busy the machine is.
        Assert.True(
            Host.StepWhileWaiting(() =>
            {
                var before = GC.GetAllocatedBytesForCurrentThread();
                Host.Step();
                // Keeps the worst single frame. A total would not reveal that the work is bunched
                // into one step.
                most = Math.Max(most, GC.GetAllocatedBytesForCurrentThread() - before);
                // Keeps the highest number of items that were visible in one frame.
                seen = Math.Max(seen, Workspace.SpawnedItems.Count(item => item.Node.Get<OpacityGroup>()!.Alpha > 0));
                return !_editor.Node.Find("Blocker")!.On;
            })
        );
        Assert.InRange(Workspace.SpawnedItems.Count, 300, 1500);
        // A higher number would mean that visible trees were taken away again, a lower one that
        // some trees of the final level never appeared.
        Assert.Equal(Workspace.SpawnedItems.Count, seen);
        Assert.InRange(most, 0, 20_000_000);
    }

    [Fact]
    public void New_items_fill_the_visible_part_before_the_view_moves()
    {
        OpenNew();
        Workspace.OpenToolPanel<DrawerPanel_DownhillSkiingTrackItems>();
        Host.StepFor(1);
        // The flags are already among the spawned items, so their count is kept to skip them
        // later.
        var (flags, view) = (Workspace.SpawnedItems.Count, Workspace.LevelCamera.Node);
        var (start, skier) = (view.Position, _editor.Node.FindChild<DownhillSkiingHeroWorkspaceItem>()!.Node);
        for (var i = 0; i < 20; i++)
        {
            var before = Workspace.SpawnedItems[^1].Node.Position;
            Spawn(SkiPresets.Hurdles[0]);
            Host.StepFor(0.6);
            Assert.True(IsSeen(Workspace.SpawnedItems[^1].Node.Position));
            // The first five hurdles must fit into the view as it is.
            if (i < 5)
                Assert.Equal(start, view.Position);
            // In the first pass "before" is the place of a flag, which may be out of view. From
            // then on the previous hurdle must stay visible, so the view may move only in small
            // steps.
            if (i > 0)
                Assert.True(IsSeen(before));
        }
        var places = Workspace.SpawnedItems.Skip(flags).Select(item => item.Node.Position).ToList();
        Assert.All(places, place => Assert.True(place.Y < skier.Position.Y - 400));
        // A place is at distance 0 from itself, so exactly one match means that no other hurdle is
        // nearer than 400.
        Assert.All(places, place => Assert.Single(places, other => Vector2.Distance(place, other) < 400));
    }

    /// <summary>Whether the point is visible between the header and the buttons above the drawer.</summary>
    private bool IsSeen(Vector2 place)
    {
        // The offset from the free middle is measured in camera sizes. If FreeShare were 0.5,
        // way.Y could run from -0.35 to 0.5: the lower edge is 0.15 tighter, which leaves room for
        // the buttons.
        var way = (place - Workspace.FreeMiddle) / Workspace.LevelCamera.Size;
        return MathF.Abs(way.X) < Workspace.LevelCamera.Aspect && way.Y < Workspace.FreeShare && way.Y > 0.15f - Workspace.FreeShare;
    }

    [Fact]
    public void New_items_spread_along_a_long_slope()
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
        // The items use the whole width of the slope, not only the middle.
        var aside = Workspace.SpawnedItems.Select(item => item.Node.Position.X).ToList();
        Assert.True(aside.Min() < -1000 && aside.Max() > 1000);
        // There is still space between them.
        var (place, camera) = (Workspace.SpawnedItems[^25].Node.Position, Workspace.LevelCamera);
        Workspace.LookAboveDrawer(place, camera.Size, animate: false);
        Spawn(SkiPresets.Treats[0]);
        Assert.True(Vector2.Distance(Workspace.SpawnedItems[^1].Node.Position, place) < 1000);
    }

    /// <summary>A round would leave out the animals beyond the limit.</summary>
    [Fact]
    public void Animals_over_the_limit_are_refused()
    {
        OpenNew();
        Host.StepFor(0.5);
        Spawn([.. Enumerable.Repeat(SkiPresets.Animals[0], 100)]);
        // A different kind of animal is used so that the check by key can tell the refused one
        // from the hundred accepted.
        Workspace.SpawnWorkspaceItem(SkiPresets.Animals[1]);
        Host.StepFor(0.5);
        Assert.DoesNotContain(Workspace.SpawnedItems, item => item.WorkspaceAsset!.key == SkiPresets.Animals[1].key);
        Assert.Contains("Remove an animal", _editor.Controls.ToolTips.Text);
        // The limit applies to animals only, so a hurdle must still be accepted.
        Spawn(SkiPresets.Hurdles[0]);
        Assert.Equal(SkiPresets.Hurdles[0].key, Workspace.SpawnedItems[^1].WorkspaceAsset!.key);
    }

    [Fact]
    public void A_saved_level_reopens_unchanged()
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
        // The penguin, the hurdle and the two flags of a new slope.
        Assert.Equal(4, level.levelAssets.Count);
        Assert.Contains("FFC53D", level.heroConfig.configJson);
        StoresTheSame(saved);
    }

    [Fact]
    public void A_dragged_item_snaps_to_the_grid()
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
        // The grid has corners at x = 45 + 2 * 256 = 557 and y = -9 * 440 = -3960, which is the
        // corner nearest to the release point (580, -4000).
        Assert.Equal(new Vector2(557, -3960), rock.Node.Position);
        // The configuration must follow the node, because the level is stored from the
        // configuration.
        Assert.Equal(new Vector2(557, -3960), ((DownhillSkiingTrackItem)rock.WorkspaceAsset!).config!.localPosition);
    }

    /// <summary>A round must show exactly the trees that the editor accepts, and the level must keep all of them.</summary>
    [Fact]
    public void A_tree_dragged_to_a_full_spot_returns()
    {
        Assert.True(Host.StepWhileWaiting(() => Main.Get<MiniGameManager>().initComplete));
        OpenStock("skiing");
        foreach (var item in Workspace.SpawnedItems)
            Workspace.DestroyWorkspaceItem(item);
        Vector2 wood = new(0, -4000),
            apart = new(0, -9000);
        // The list is fixed here because it is used in two portions: 18 corners are planted
        // directly, and the other 12 are tried by dragging.
        var corners = _editor.Guide.CornersNear(wood).Take(30).ToList();
        var lit = SkiPresets.Hurdles.First(hurdle => hurdle.name == "Lit pine");
        foreach (var corner in corners.Take(18))
            SpawnTree(corner);
        CloseDrawer();
        var (camera, refused) = (Workspace.LevelCamera, 0);
        foreach (var corner in corners.Skip(18))
        {
            var tree = SpawnTree(apart);
            // The view is centred between both spots, which are 5000 apart, so that the drag can
            // start and end on the screen.
            Workspace.CameraPanZoom.LookAt((wood + apart) / 2, 5000, animate: false);
            Workspace.DeselectCurrentItem();
            Workspace.SelectItem(tree);
            Host.Step(2);
            Host.Drag(camera.ToScreen(apart), camera.ToScreen(corner));
            Host.StepFor(1);
            // A tree that has left its starting place was accepted and stays in the wood. A
            // refused one is back near the start and is removed below, so that the next tree finds
            // the spot free.
            if (Vector2.Distance(tree.Node.Position, apart) > 300)
                continue;
            refused++;
            Assert.Contains("full", _editor.Controls.ToolTips.Text);
            Workspace.DestroyWorkspaceItem(tree);
        }
        // Of 12 dragged trees, at least one must be refused and at least one accepted; otherwise
        // the test would not have reached the border of the limit.
        Assert.InRange(refused, 1, 11);
        var things = Workspace.SpawnedItems.Count;
        TryThreeTimes<MG_DownhillSkiing>(
            run => run is { Hero.CurrentMoveSpeed: > 0 },
            run => Assert.Equal(things, run.Node.FindChildren<DownhillSkiingTrackItem>(true).Count),
            1,
            () => Assert.Equal(things, Workspace.SpawnedItems.Count)
        );

        // Plants a lit pine with a box of 1500 by 1500 at the given place. It relies on a spawned
        // item being the last in the list.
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
    public void Trial_rounds_do_not_change_the_slope()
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
        // After a round the editor must contain one skier, so none from the round may be left
        // behind.
        TryThreeTimes<MG_DownhillSkiing>(
            run => run is { Hero.CurrentMoveSpeed: > 0 },
            run => Assert.Single(run.Screenshots),
            1,
            () => Assert.Single(_editor.Node.FindChildren<DownhillSkiingHero>())
        );
    }

    public static TheoryData<string> Levels => [.. StockGames.PlayedBy("skiing")];

    /// <summary>Assets load in any order, which must not change the stored text.</summary>
    [Theory, MemberData(nameof(Levels))]
    public void Opening_a_stock_level_does_not_change_it(string level)
    {
        OpenStock(level);
        StoresTheSame(Reopen());
    }

    [Fact]
    public void Trial_rounds_keep_all_items_of_a_stock_slope()
    {
        OpenStock("skiing-yeti");
        CloseDrawer();
        // The expected number comes from the stock level itself, so items lost while the editor
        // opens it are noticed too.
        var things = StockGames.Get("skiing-yeti").GetGameConfig<MG_DownhillSkiing.DownhillSkiingConfig>().levelAssets.Count;
        TryThreeTimes<MG_DownhillSkiing>(
            run => run is { Hero.CurrentMoveSpeed: > 0 },
            _ => { },
            2,
            () => Assert.Equal(things, Workspace.SpawnedItems.Count)
        );
    }

    // The grid consists of two grids of 256 by 440 units. The corners of one are in the centres of the other.
    [Theory]
    [InlineData(3, -5, 45f, 0f)]
    [InlineData(3, -130, -83f, -220f)]
    [InlineData(1870, -10, 1837f, 0f)]
    [InlineData(2300, -300, null, null)]
    [InlineData(45, 230, null, null)]
    public void Positions_snap_to_the_grid(float x, float y, float? snappedX, float? snappedY)
    {
        OpenNew();
        Vector2? expected = snappedX == null ? null : new(snappedX.Value, snappedY!.Value);
        // For (3, -130) the corner (-83, -220) is about 125 away and (45, 0) about 137, so the
        // second grid wins. Points beyond the side or above the top have no corner and give null.
        Assert.Equal(expected, _editor.Guide.Snap(new(x, y)));
    }
}
