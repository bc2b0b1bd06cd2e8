/*
 * Draws roads with simulated drags and checks the path, the items on it and the saved level. The
 * base class opens the editor, spawns items, reopens saved games and runs trial rounds. Pull
 * starts at the last node of the track, and Path turns the nodes into text with one unit per 1000
 * of level distance, so a new road is "0,0 0,1". Track and Car are looked up in the editor on each
 * use and therefore also find objects that were replaced in the meantime.
 */
using System.Numerics;

namespace Velmora.Tests;

public sealed class RaceEditorTests : LevelEditorTests<CarRacingGameLabPanel>
{
    protected override string Game => "racing";

    private RacetrackWorkspaceItem Track => _editor.Node.FindChild<RacetrackWorkspaceItem>()!;
    private CarRacingHeroWorkspaceItem Car => _editor.Node.FindChild<CarRacingHeroWorkspaceItem>()!;

    /// <summary>The cells of the path. Bridges have an exclamation mark.</summary>
    private string Path =>
        string.Join(
            ' ',
            Track.Nodes.Select(node =>
                FormattableString.Invariant($"{node.position.X / 1000},{node.position.Y / 1000}{(node.layer > 0 ? "!" : "")}")
            )
        );

    /// <summary>
    /// The result is in the coordinates of the stage. Presses and moves of the pointer need
    /// PointerSystem.ToScreen on top.
    /// </summary>
    private Vector2 OnScreen(Vector2 place) => Workspace.LevelCamera.ToScreen(place);

    /// <summary>Drags from the end of the path by these distances.</summary>
    private void Pull(params Vector2[] ways)
    {
        // Read once, because the last node changes during the drag. The distances add up from
        // here: (1000, 0) and then (0, -1000) lead from 0,1 over 1,1 to 1,0.
        var place = Track.Nodes[^1].position;
        Host.Pointers.PressAt(0, PointerSystem.ToScreen(OnScreen(place)));
        Host.Step();
        foreach (var way in ways)
        {
            // Ten small moves with two frames each let the editor see the cells along the way, as
            // with a real finger.
            for (var i = 1; i <= 10; i++)
            {
                Host.Pointers.MoveTo(0, PointerSystem.ToScreen(OnScreen(place + way * (i / 10f))));
                Host.Step(2);
            }
            place += way;
        }
        Host.Pointers.ReleaseAt(0, PointerSystem.ToScreen(OnScreen(place)));
        Host.StepFor(0.5);
    }

    [Fact]
    public void Dragging_draws_the_road_and_removes_it_again()
    {
        OpenNew();
        Assert.Equal("0,0 0,1", Path);
        Pull(new Vector2(0, 850));
        // 850 of the 1000 units to the next cell are too few, while 950 below are enough.
        Assert.Equal("0,0 0,1", Path);
        Pull(new Vector2(0, 950));
        Assert.Equal("0,0 0,1 0,2", Path);
        // Almost diagonally, then right, then back.
        Pull(new(1000, 1000), new(1000, 0), new(1000, 0), new(-1000, 0));
        // The road reached 3,3, and the way back to 2,3 removed that cell again.
        Assert.Equal("0,0 0,1 0,2 1,3 2,3", Path);
        Pull(new(0, -1000), new(0, -1000), new(-1000, 0), new(-1000, 0), new(-1000, 0));
        // The road crosses 0,1 a second time, so this node lies on a higher layer and the first
        // one stays.
        Assert.Equal("0,0 0,1 0,2 1,3 2,3 2,2 2,1 1,1 0,1! -1,1", Path);

        // Away from the end of the path, a drag moves the view.
        var seen = Workspace.LevelCamera.Node.Position;
        // Starts at 2,2, which belongs to the road but is not its end. The number of nodes must
        // stay at 10.
        Host.Drag(OnScreen(new(2000, 2000)), OnScreen(new(1000, 1000)));
        Assert.NotEqual(seen, Workspace.LevelCamera.Node.Position);
        Assert.Equal(10, Track.Nodes.Count);
    }

    [Fact]
    public void One_drag_can_continue_the_loop_past_the_start()
    {
        OpenNew();
        Host.StepFor(1);
        Assert.Equal((Vector2.Zero, 4000), (Workspace.LevelCamera.Node.Position, Workspace.LevelCamera.Size));
        // Closer to the road, a short pull would not reach the next cell.
        Host.Tap(_editor.Controls.ResetCameraButton.Node);
        Host.StepFor(1);
        Assert.Equal(4000, Workspace.LevelCamera.Size);
        // The road is closed for the first time when it passes beside the start.
        Pull(new(1000, 0), new(0, -1000), new(0, -1000), new(-1000, 0));
        Assert.Equal("0,0 0,1 1,1 1,0 1,-1 0,-1", Path);
        // The cell 1,0 beside the start closes the loop in the middle of the drag, which still
        // continues to 0,-1.
        Assert.True(Track.Track.IsLooped);
        Assert.Contains(_editor.Node.FindChildren<Label>(), label => label.Text.StartsWith("Loop closed"));
    }

    [Fact]
    public void Closing_the_loop_allows_more_laps_in_the_open_settings()
    {
        OpenNew();
        Workspace.OpenToolPanel<DrawerPanel_CarRacingSettings>();
        Host.StepFor(1);
        var drawer = _editor.Controls.GameLabDrawer;
        var laps = drawer.GetPanel<DrawerPanel_CarRacingSettings>()!.Node.FindChild<Slider>()!;
        // An open road allows only one lap.
        Assert.Equal((1, GameLabDrawer.DrawerMode.Small), (laps.Max, drawer.GetDrawerMode()));
        Assert.Contains("loop", _editor.Controls.ToolTips.Text);
        Pull(new(1000, 0), new(0, -1000));
        // The same slider object has the new limit, so the open panel was updated and not built
        // again.
        Assert.Equal(MG_CarRacing.CarRacingConfig.MaxLaps, laps.Max);
        // The next panel opens the drawer to its own height.
        Workspace.OpenToolPanel<DrawerPanel_CarRacingItems>();
        Host.StepFor(0.5);
        Assert.Equal(GameLabDrawer.DrawerMode.Medium, drawer.GetDrawerMode());
    }

    [Fact]
    public void A_road_at_its_limit_can_only_be_shortened()
    {
        OpenNew();
        // Ten columns of twenty tiles each. The road ends in the middle of the view.
        var places = Enumerable.Range(0, 200).Reverse().Select(i => new Vector2(i / 20, i / 20 % 2 == 0 ? i % 20 : 19 - i % 20));
        // Even columns lead up and odd ones down, so neighbours in the list are neighbours on the
        // map: tile 19 is 0,19 and tile 20 is 1,19. The reversed order makes 0,0 the end of the
        // road.
        Track.Nodes.Clear();
        Track.Nodes.AddRange(places.Select(place => new TrackNode(1000 * place)));
        // Changing the nodes directly builds no tiles. Refresh does, and the wait below ends when
        // all 200 exist and the line is drawn.
        _ = Track.Refresh();
        Assert.True(Host.StepWhileWaiting(() => Track.Track.SpawnedTiles.Count == 200 && !Track.IsRenderingLine));
        // The cell to the left is free, so only the limit can prevent the new tile.
        Pull(new Vector2(-1000, 0));
        Assert.Equal(200, Track.Nodes.Count);
        Assert.Equal(GameLabBasePanel.Full, _editor.Controls.ToolTips.Text);
        // Leads back to 0,1, the node before the last, which removes the end.
        Pull(new Vector2(0, 1000));
        Assert.Equal(199, Track.Nodes.Count);
    }

    /// <summary>The road leads up on the left and down on the right.</summary>
    [Fact]
    public void New_items_follow_the_road_and_point_along_it()
    {
        OpenNew();
        Pull(new(0, 1000), new(0, 1000), new(1000, 0), new(0, -1000), new(0, -1000), new(0, -1000));
        Workspace.OpenToolPanel<DrawerPanel_CarRacingItems>();
        Host.StepFor(1);
        for (var i = 0; i < 6; i++)
            Spawn(RacePresets.Treats[0]);
        var places = Workspace.SpawnedItems.ConvertAll(item => item.Node.Position);
        // Rounded, so that items with a tiny distance between them count as lying on the same
        // place.
        Assert.Equal(6, places.Select(place => (MathF.Round(place.X), MathF.Round(place.Y))).Distinct().Count());
        Assert.All(places, place => Assert.Contains(Track.Track.SpawnedTiles, tile => tile.Carries(place, -200)));
        // Leaves out the top, where the road turns. On the left the road leads up, which is angle
        // 0 with cosine 1. On the right it leads down, which is 180 degrees with cosine -1.
        Assert.All(
            Workspace.SpawnedItems.Where(item => item.Node.Position.Y < 2500),
            item => Assert.Equal(item.Node.Position.X < 500 ? 1 : -1, MathF.Cos(item.Node.Angle * MathF.PI / 180), 0.01f)
        );
        // Without an item on the right, the check of the angles would cover only one direction.
        Assert.Contains(places, place => place.X > 500);

        LandSideBySide(RacePresets.Treats[1], 15);
        Assert.All(
            Workspace.SpawnedItems,
            item => Assert.Contains(Track.Track.SpawnedTiles, tile => tile.Carries(item.Node.Position, -100))
        );

        // The scenery is spawned after this, so skipping as many items leaves only the trees.
        var onRoad = Workspace.SpawnedItems.Count;
        LandSideBySide(RacePresets.Scenery[0], 15);
        Assert.All(
            Workspace.SpawnedItems.Skip(onRoad),
            tree => Assert.DoesNotContain(Track.Track.SpawnedTiles, tile => tile.Carries(tree.Node.Position, 100))
        );
    }

    [Fact]
    public void A_saved_track_reopens_unchanged()
    {
        OpenNew();
        Pull(new(1000, 0), new(0, -1000));
        Assert.True(Track.Track.IsLooped);
        Spawn(RacePresets.Treats[1], RacePresets.Scenery[0]);
        // The first place is on the road and the second is beside it, so the saved level covers
        // both kinds.
        Workspace.SpawnedItems[0].PositionItem(new(0, 400));
        Workspace.SpawnedItems[1].PositionItem(new(-800, 400));
        _ = _editor.SpawnHero(RacePresets.Heroes[3].Info);
        Host.StepFor(0.5);
        var saved = Reopen();
        var level = saved.GetGameConfig<MG_CarRacing.CarRacingConfig>();
        Assert.Equal(["CR_Points_Star", "Decoration"], level.levelAssets.Select(asset => asset.key));
        // The lap count stays at 1: a closed loop raises the limit but not the setting.
        Assert.Equal(("CarRacingHero_Car002", 1), (level.heroInfo.key, level.lapCount));
        Assert.Equal("0,0 0,1 1,1 1,0", Path);
        StoresTheSame(saved);
    }

    [Fact]
    public void Trial_rounds_do_not_change_the_track()
    {
        // The game is opened from details made here and not with OpenNew, so the test itself waits
        // for the manager.
        Assert.True(Host.StepWhileWaiting(() => Main.Get<MiniGameManager>().initComplete));
        VelmoraPrefs.IsFirstTimeFor("GameLabIntroPopup");
        Open(
            new()
            {
                key = "racing",
                assetId = "racing",
                title = "Mine",
                creatorId = StandIns.PlayerId,
            }
        );
        Pull(new(1000, 0), new(0, -1000));
        Spawn(RacePresets.Hurdles[0]);
        // The trial has one tile for each of the four cells. After it, the path in the editor must
        // read as it did before.
        TryThreeTimes<MG_CarRacing>(
            race => race.GamePlaying,
            race => Assert.Equal((4, 1), (race._track.SpawnedTiles.Count, race.Screenshots.Count)),
            3,
            () => Assert.Equal("0,0 0,1 1,1 1,0", Path)
        );
    }

    public static TheoryData<string> Levels => [.. StockGames.PlayedBy("racing")];

    /// <summary>Assets load in any order, which must not change the stored text.</summary>
    [Theory, MemberData(nameof(Levels))]
    public void Opening_a_stock_level_does_not_change_it(string level)
    {
        OpenStock(level);
        StoresTheSame(Reopen());
    }

    [Fact]
    public void Trial_rounds_keep_all_items_of_a_stock_track()
    {
        OpenStock("racing-night");
        // Counted in the stock level and not in the workspace, so items lost while opening are
        // noticed too.
        var things = StockGames.Get("racing-night").GetGameConfig<MG_CarRacing.CarRacingConfig>().levelAssets.Count;
        TryThreeTimes<MG_CarRacing>(
            race => race.GamePlaying,
            _ => { },
            1,
            () =>
            {
                Assert.Equal(things, Workspace.SpawnedItems.Count);
                // The road is selected again, so that the player can continue to draw it.
                Assert.Equal(Track, Workspace.SelectedItem);
            }
        );
    }

    [Fact]
    public void A_new_car_keeps_the_physics_of_the_old_one()
    {
        OpenNew();
        Car.SetPhysics(new() { defaultSurface = new() { maxSpeed = 1900 } });
        _ = _editor.SpawnHero(RacePresets.Heroes[5].Info);
        Host.StepFor(0.5);
        // Car finds the new hero here, so the value was carried over and not just left on the old
        // object.
        Assert.Equal(1900, Car.Physics.defaultSurface.maxSpeed);
        Assert.Equal("CarRacingHero_Car003", Car.WorkspaceAsset!.key);
        // The old car must be gone, not merely covered by the new one.
        Assert.Single(_editor.Node.FindChildren<CarRacingHero>());
    }

    /// <summary>An item keeps to the road below it, also after the player has drawn a bridge there.</summary>
    [Fact]
    public void An_item_moves_onto_a_bridge_drawn_below_it()
    {
        OpenNew();
        Spawn(RacePresets.Treats[0]);
        var boost = Workspace.SpawnedItems[0];
        boost.PositionItem(new(0, 1000));
        // The item lies on 0,1, which has only the lower road so far.
        Assert.Equal(1, boost.Node.Get<SortingGroup>()!.Order);
        // Spawning has dealt with the item last, and drawing needs the road as the selection.
        Workspace.SelectItem(Track);
        Pull(new(0, 1000), new(1000, 0), new(0, -1000), new(-1000, 0), new(-1000, 0));
        Assert.Equal("0,0 0,1 0,2 1,2 1,1 0,1! -1,1", Path);
        // The new road crosses 0,1 as a bridge. The item rises from 1 to 2 with it, although
        // nobody moved the item.
        Assert.Equal(2, boost.Node.Get<SortingGroup>()!.Order);
    }
}
