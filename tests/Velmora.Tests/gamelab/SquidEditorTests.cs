/*
 * Tests the editor of the swimming course through simulated fingers and direct calls to its
 * workspace. Place, Drag, Tap and Pull do the handling: the first three take positions on the
 * course, while Pull grabs a handle of the selection frame. Stored reads back what an item would
 * save, because for many items the height lives in the configuration and not in the node. The
 * other tests cover placement, views, the finish line, the squid, saving and trial rounds.
 */
using System.Numerics;
using Newtonsoft.Json.Linq;

namespace Velmora.Tests;

public sealed class SquidEditorTests : LevelEditorTests<RereRazovGameLabPanel>
{
    protected override string Game => "rererazov";

    private RereRazovHeroWorkspaceItem Squid => _editor.Node.FindChild<RereRazovHeroWorkspaceItem>()!;
    private FinishLineWorkspaceItem Finish => _editor.Node.FindChild<FinishLineWorkspaceItem>()!;

    /// <summary>All items that a player can add to the course.</summary>
    private static readonly ConfigurableMinigameAssetPreset[] Things =
    [
        .. SquidPresets.Walls,
        .. SquidPresets.Swimmers,
        .. SquidPresets.Treasures,
        .. SquidPresets.Plants,
    ];

    /// <summary>
    /// Spawns the first preset with this name and moves it. The name must exist in Things, and the
    /// new item must be the last of the spawned ones. The item is still selected afterwards, so a
    /// test can pull its handles at once.
    /// </summary>
    private GameLabWorkspaceItem Place(string preset, float x, float y)
    {
        Spawn(Things.First(known => known.name == preset));
        var item = Workspace.SpawnedItems[^1];
        item.PositionItem(new(x, y));
        Host.Step(2);
        return item;
    }

    /// <summary>
    /// Reads a number from the item's saved JSON and rounds it. A missing member counts as 0, so a
    /// result of 0 does not prove that the member was written.
    /// </summary>
    private static float Stored(GameLabWorkspaceItem item, string member) =>
        MathF.Round((float?)JObject.Parse(item.AssetInfo!.configJson!)[member] ?? 0);

    /// <summary>Drags a finger between two points of the course.</summary>
    private void Drag(Vector2 from, Vector2 to)
    {
        // Both points are converted before the finger moves, so a view that scrolls during the
        // drag does not shift the target.
        Host.Drag(Workspace.LevelCamera.ToScreen(from), Workspace.LevelCamera.ToScreen(to));
        Host.StepFor(0.3);
    }

    private void Tap(float x, float y)
    {
        var place = PointerSystem.ToScreen(Workspace.LevelCamera.ToScreen(new(x, y)));
        Host.Pointers.PressAt(0, place);
        // Press and release need a frame between them to be seen as two events.
        Host.Step();
        Host.Pointers.ReleaseAt(0, place);
        Host.StepFor(0.3);
    }

    private void Pull(string gizmo, Vector2 way)
    {
        // The handle exists only while an item is selected. Its own position is used without the
        // level camera, so the length of a pull is not in course units.
        var from = _editor.Node.Find("Selection")!.Find("Frame")!.Find(gizmo)!.WorldPosition;
        Host.Drag(from, from + way);
        Host.StepFor(0.3);
    }

    [Fact]
    public void New_gates_are_placed_in_a_row_and_extend_the_course()
    {
        OpenNew();
        for (var i = 0; i < 12; i++)
            Spawn(SquidPresets.Walls[0]);
        var gates = Workspace.SpawnedItems.ConvertAll(item => item.Node.Position.X);
        // The list is in order of spawning, so being sorted means that no gate was put to the left
        // of an earlier one.
        Assert.Equal(gates.Order(), gates);
        Assert.All(gates.Zip(gates.Skip(1)), pair => Assert.True(pair.Second - pair.First > 400));
        // The finish must have moved on to leave at least 400 behind the last gate, but not beyond
        // the longest course.
        Assert.InRange(Finish.Length, gates[^1] + 400, MG_RereRazov.RereRazovConfig.Longest);
    }

    [Fact]
    public void New_plants_and_treasures_land_side_by_side()
    {
        OpenNew();
        Workspace.OpenToolPanel<DrawerPanel_RereRazovDecorations>();
        Host.StepFor(1);
        LandSideBySide(SquidPresets.Plants[1], 12);
        LandSideBySide(SquidPresets.Treasures[0], 12);
    }

    /// <summary>A round would leave out the ninth one.</summary>
    [Fact]
    public void A_ninth_obstacle_at_one_position_is_refused()
    {
        OpenNew();
        CloseDrawer();
        for (var i = 0; i < 8; i++)
            Place("Puffer", 700, 0);
        // The ninth puffer starts at a free position, so that only the drag can bring it to the
        // full one.
        var last = Place("Puffer", 100, 0);
        Workspace.DeselectCurrentItem();
        Workspace.SelectItem(last);
        Host.Step(2);
        Drag(new(100, 0), new(700, 0));
        Host.StepFor(1);
        Assert.Equal((100, GameLabBasePanel.Full), (last.Node.Position.X, _editor.Controls.ToolTips.Text));
        // The same puffer may go to 400, which shows that the refusal concerned the position and
        // not the item.
        Drag(new(100, 0), new(400, 0));
        Host.StepFor(1);
        Assert.Equal(400, last.Node.Position.X, 1f);
    }

    [Fact]
    public void After_choosing_a_squid_the_view_returns_to_the_course()
    {
        OpenNew();
        Workspace.OpenToolPanel<DrawerPanel_RereRazovItems>();
        Host.StepFor(1);
        for (var i = 0; i < 5; i++)
            Spawn(SquidPresets.Walls[0]);
        Host.StepFor(1);
        var view = Workspace.LevelCamera.Node;
        var built = view.Position.X;
        Workspace.OpenToolPanel<DrawerPanel_RereRazovHero>();
        Host.StepFor(1);
        // Opening the squid's drawer moves the view back to the start of the course.
        Assert.InRange(view.Position.X, -300, 300);
        Workspace.OpenToolPanel<DrawerPanel_RereRazovWater>();
        Host.StepFor(1);
        // Unless the view had been away from the start, its return in the next check would prove
        // nothing.
        Assert.InRange(built, 1500, 5000);
        Assert.Equal(built, view.Position.X, 1f);
    }

    [Fact]
    public void A_saved_level_reopens_unchanged()
    {
        OpenNew();
        Place("Ring gate", 900, 120);
        Place("Hanging reef", 1300, 10);
        Place("Shark", 1700, -80);
        // The fraction checks that saving and loading keep positions between whole units.
        Place("Photo", 2100, 33.3f);
        Place("Kelp", 2200, -350);
        Finish.PositionItem(new(3210, 400));
        Squid.Wear(SquidPresets.Heroes[2].Info);
        Workspace.OpenToolPanel<DrawerPanel_RereRazovWater>();
        Host.StepFor(0.5);
        Host.Tap(_editor.Node.FindChildren<GradientListItem>()[3].Node);
        Host.StepFor(0.5);
        var saved = Reopen();
        var level = saved.GetGameConfig<MG_RereRazov.RereRazovConfig>();
        // Sorted by layer: kelp is drawn behind the course.
        Assert.Equal(
            "Decoration RR_Rings_Gap RR_Reef_Top RR_Shark RR_Item_Picture",
            string.Join(' ', level.LevelAssets.Select(asset => asset.key))
        );
        Assert.Equal("Squid_Honey", level.heroConfig.artAssetInfo!.key);
        Assert.Equal(SquidPresets.Waters[3], level.bgGradient);
        // The finish was put at height 400, but only its position along the course counts.
        Assert.Equal(new Vector2(3210, 0), Finish.Node.Position);
        StoresTheSame(saved);
    }

    [Fact]
    public void Trial_rounds_do_not_change_the_course()
    {
        Assert.True(Host.StepWhileWaiting(() => Main.Get<MiniGameManager>().initComplete));
        VelmoraPrefs.IsFirstTimeFor("GameLabIntroPopup");
        Open(
            new()
            {
                key = "rererazov",
                assetId = "rererazov",
                title = "Mine",
                creatorId = StandIns.PlayerId,
            }
        );
        // All kinds of items, at positions between the pixels, and some resized or turned.
        for (var i = 0; i < Things.Length; i++)
        {
            // Each item gets its own place: i = 1 gives x = 741.37 and y = -418.27. The first term
            // runs before the modulo, and subtracting 450 centres the heights.
            var item = Place(Things[i].name, 700 + i * 41.37f, i * 31.73f % 900 - 450);
            Workspace.SelectItem(item);
            Host.Step(2);
            foreach (var gizmo in (ReadOnlySpan<string>)["Higher", "Size", "Rotate"])
            {
                // Items offer different handles; the pattern skips those that are missing as well
                // as those that are switched off.
                if (_editor.Node.Find("Selection")!.Find("Frame")!.Find(gizmo) is { On: true })
                    Pull(gizmo, new(7.3f, -11.9f));
            }
        }
        Finish.PositionItem(new(2000, 0));
        Squid.Wear(SquidPresets.Heroes[1].Info);
        Host.StepFor(0.3);
        // The round must contain all 18 items and end at the finish of the editor. Afterwards the
        // editor must still have its own squid and length.
        TryThreeTimes<MG_RereRazov>(
            swim => swim.GamePlaying,
            swim => Assert.Equal((18, 2000f), (swim.Course.Count, swim.EndPosition)),
            1,
            () => Assert.Equal(("Squid_Mint", 2000f), (Squid.HeroConfig.artAssetInfo!.key, Finish.Length))
        );
    }

    public static TheoryData<string> Levels => [.. StockGames.PlayedBy("rererazov")];

    [Theory, MemberData(nameof(Levels))]
    public void Opening_a_stock_level_does_not_change_it(string level)
    {
        OpenStock(level);
        StoresTheSame(Reopen());
    }

    /// <summary>The player can touch any part of an item. The finger then moves the part that the item is built around.</summary>
    [Theory]
    [InlineData("Reef", -100, -300, "gapHeight", 650, 550)]
    [InlineData("Hanging rings", 100, 300, "gapHeight", 650, 750)]
    [InlineData("Reef gate", 0, 400, "gapPosition", 0, 100)]
    [InlineData("Puffer", 100, 130, "obstaclePosition", 100, 200)]
    public void Dragging_moves_an_item_along_the_course_and_its_gap_up_and_down(
        string preset,
        float y,
        float heldAt,
        string member,
        float before,
        float after
    )
    {
        OpenNew();
        var item = Place(preset, 300, y);
        Assert.Equal(before, Stored(item, member));
        Workspace.DeselectCurrentItem();
        Host.Step(2);
        // A drag beside the item moves the view.
        Drag(new(300, heldAt), new(310, heldAt));
        Assert.Equal(before, Stored(item, member));
        Tap(300, heldAt);
        Host.Step(2);
        Assert.Equal(item, Workspace.SelectedItem);
        Drag(new(300, heldAt), new(400, heldAt + 100));
        // Moving up by 100 changes the stored number by the item's own measure: gapHeight falls
        // from 650 to 550 for "Reef" but rises to 750 for "Hanging rings".
        Assert.Equal((400, after), (Stored(item, "xPos"), Stored(item, member)));
        // The node stays at height 0, as only the configuration holds the vertical part.
        Assert.Equal(new Vector2(400, 0), Vector2.Round(item.Node.Position));
    }

    /// <summary>An item must stay visible, and a gap must stay wide enough to swim through.</summary>
    [Theory]
    [InlineData("Reef gate", "Higher", 0, -1200, "gapSize", 1000)]
    [InlineData("Reef gate", "Higher", 0, 1200, "gapSize", 200)]
    [InlineData("Crab", "Size", 1500, 0, "obstacleSize", 1000)]
    [InlineData("Crab", "Size", -1500, 0, "obstacleSize", 10)]
    [InlineData("Pole", "Higher", 0, 1500, "gapHeight", 1)]
    [InlineData("Pole", "Higher", 0, -1500, "gapHeight", 1040)]
    public void Handles_stop_at_the_minimum_and_maximum_size(string preset, string gizmo, float x, float y, string member, float expected)
    {
        OpenNew();
        var item = Place(preset, 300, 0);
        // The pulls are far longer than the allowed range. For "Reef gate", pulling up narrows the
        // gap until it stops at 200, and pulling down widens it to 1000.
        Pull(gizmo, new(x, y));
        Assert.Equal(expected, Stored(item, member));
    }

    /// <summary>At this zoom level, handles at the corners of the item would cover it.</summary>
    [Fact]
    public void A_small_item_can_be_dragged_between_its_handles()
    {
        OpenNew();
        var pearl = Place("Pearl", 300, 0);
        Workspace.CameraPanZoom.LookAt(default, 1450, animate: false);
        Workspace.SelectItem(pearl);
        Host.Step(2);
        Drag(new(315, 30), new(515, -70));
        // The finger held the pearl 15 to the right and 30 above its centre. That offset is kept,
        // so the pearl moves by exactly (200, -100).
        Assert.Equal(new Vector2(500, -100), Vector2.Round(pearl.Node.Position));
        // A turn would mean that the drag had caught the rotation handle instead of the pearl.
        Assert.Equal(0, Stored(pearl, "rotation"));
    }

    [Fact]
    public void The_view_cannot_leave_the_course()
    {
        OpenNew();
        CloseDrawer();
        Finish.PositionItem(new(2000, 0));
        // Nine drags go further than the course is long, so the view must have been stopped by its
        // limit.
        for (var i = 0; i < 9; i++)
            Host.Drag(new(300, -300), new(-300, -300));
        Assert.InRange(Workspace.LevelCamera.Node.Position.X, 1000, 2000);
        // After the course became shorter, the view can still return to it.
        Finish.PositionItem(new(1000, 0));
        Host.Step(2);
        for (var i = 0; i < 2; i++)
            Host.Drag(new(-300, -300), new(300, -300));
        Assert.InRange(Workspace.LevelCamera.Node.Position.X, -1000, 1000);
    }

    [Fact]
    public void Closing_the_drawer_restores_the_view_of_the_course()
    {
        OpenNew();
        var (drawer, view) = (_editor.Controls.GameLabDrawer, Workspace.LevelCamera);
        Workspace.OpenToolPanel<DrawerPanel_RereRazovItems>();
        Host.StepFor(1);
        // With the drawer open, the view looks lower, which lifts the course above the drawer.
        Assert.True(view.Node.Position.Y < 0);
        drawer.SetDrawerMode(GameLabDrawer.DrawerMode.Closed);
        Host.StepFor(1);
        Assert.Equal((RereRazovTemplate.Height, 0), (MathF.Round(view.Size), MathF.Round(view.Node.Position.Y)));
    }

    [Fact]
    public void An_item_in_the_gap_of_a_gate_can_be_selected()
    {
        OpenNew();
        var pearl = Place("Pearl", 300, 0);
        // The gate is added after the pearl at the same position, so a choice by order or by outer
        // box alone could pick the gate.
        var gate = Place("Pier gate", 300, 0);
        Workspace.DeselectCurrentItem();
        Host.Step(2);
        Tap(300, 0);
        Assert.Equal(pearl, Workspace.SelectedItem);
        Tap(300, 450);
        Assert.Equal(gate, Workspace.SelectedItem);
    }

    /// <summary>This also works when the finish line is hidden.</summary>
    [Theory]
    [InlineData(true)]
    [InlineData(false)]
    public void The_finish_can_be_dragged_within_the_limits_of_a_course(bool shown)
    {
        OpenNew();
        CloseDrawer();
        Finish.FinishLine.config!.showVisual = shown;
        _ = Finish.SetConfig(Finish.FinishLine.GetConfigJson(), 1000, 10000);
        Workspace.CameraPanZoom.LookAt(new(1000, 0), 1100, animate: false);
        Host.Step(2);
        Tap(1050, 40);
        Assert.Equal(Finish, Workspace.SelectedItem);
        Drag(new(1050, 40), new(1350, -100));
        // The finger moved by (300, -140), but the finish follows only along the course, from 1000
        // to 1300.
        Assert.Equal(new Vector2(1300, 0), Vector2.Round(Finish.Node.Position));
        Drag(new(1350, 40), new(750, 40));
        // Held 50 to the right of its centre, the finish would land at 700; it stops at the
        // shortest length of 1000.
        Assert.Equal(1000, Finish.Length);
    }

    [Theory]
    [InlineData("Hanging reef", "Behaviour")]
    [InlineData("Ring gate", "Color, Behaviour")]
    [InlineData("Swim ring", "Color, Flip")]
    [InlineData("Pearl", "Flip, Points Value")]
    [InlineData("Photo", "Color, Flip, Points Value, Image")]
    public void Each_item_offers_its_own_settings(string preset, string titles)
    {
        OpenNew();
        var item = Place(preset, 300, 0);
        // The titles are compared in the order of the panel, so a moved setting fails as well as a
        // missing one.
        Assert.Equal(titles, string.Join(", ", item.BuildAttributesPanel(Workspace._itemAttributesPanel).Select(control => control.Title)));
    }

    [Fact]
    public void The_weight_and_size_of_the_squid_can_be_changed()
    {
        OpenNew();
        Workspace.SelectItem(Squid);
        Host.Step(2);
        // The physics of the stock squid match none of the three weights.
        Assert.Equal(75, Squid.Physics.Thrust.X);
        Workspace.OpenAttributesPanel(Squid, Squid.WorkspaceAsset);
        Host.StepFor(0.5);
        var weight = _editor.Node.FindChild<ConfigurableAssetPropertyControl_SelectionSlider>(true)!.Node.FindChild<Slider>(true)!;
        // With no matching weight, the slider rests at its first position.
        Assert.Equal(0, weight.Value);
        Workspace.CloseAttributesPanel();
        Host.StepFor(0.5);
        Pull("Size", new(1000, -1000));
        // The pull goes far beyond the range, so it shows the largest size, 300; the opposite pull
        // below shows the smallest, 50. Width and height stay equal.
        Assert.Equal(new Vector2(300), Squid.HeroConfig.size);
        Pull("Size", new(-1000, 1000));
        Assert.Equal(new Vector2(50), Squid.HeroConfig.size);
    }
}
