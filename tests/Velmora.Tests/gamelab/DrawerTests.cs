/*
 * Drives the drawer of the brick breaker editor with simulated drags, taps and frames, then checks
 * its height, its open panel and what its panels write into the level. The constructor opens a new
 * level, Open puts a chosen panel at a chosen height, and Pull, Tab and Card provide the touches.
 * The publishing tests at the end also replace the server's answers while they run. Animations and
 * requests need frames to progress, so a gesture must be followed by Host.Step or Host.StepFor
 * before state is read.
 */
using System.Numerics;
using DrawerMode = Velmora.GameLabDrawer.DrawerMode;

namespace Velmora.Tests;

/// <summary>The drawer of the level editors: how it follows drags, and how its panels change a level.</summary>
public sealed class DrawerTests : LevelEditorTests<BrickBreakerGameLabPanel>
{
    /// <summary>
    /// xUnit creates a new instance for each test case, so no test sees a drawer or level that
    /// another has changed. This is the inherited OpenNew, which leaves the drawer open.
    /// </summary>
    public DrawerTests() => OpenNew();

    protected override string Game => "brickbreaker";

    /// <summary>
    /// Read through _editor on every use, so it belongs to the editor that was opened last.
    /// </summary>
    private GameLabDrawer Drawer => _editor.Controls.GameLabDrawer;

    /// <summary>
    /// Brings a panel to rest at a known height. The mode is set after the panel is opened, so it
    /// replaces any height that opening may have chosen, and instant skips the animation that would
    /// otherwise still be running when the test begins.
    /// </summary>
    private T Open<T>(DrawerMode mode = DrawerMode.Medium)
        where T : DrawerPanel
    {
        var panel = Drawer.GetPanel<T>()!;
        Drawer.OpenPanel(panel);
        Drawer.SetDrawerMode(mode, instant: true);
        Host.Step(2);
        return panel;
    }

    /// <summary>
    /// Single throws when the name is missing or appears twice, so a call whose result is dropped
    /// still works as an assertion.
    /// </summary>
    private static AssetPresetListItem Card(DrawerPanel panel, string name) =>
        panel.Node.FindChildren<AssetPresetListItem>().Single(card => card.Data!.name == name);

    /// <summary>Drags the handle.</summary>
    private void Pull(float way, int frames)
    {
        // The origin is the middle of the screen, so the drawer's upper edge is at
        // NormalizedHeight * Height - Height / 2, and the handle is touched 16 units below it. At
        // Medium, where the height is 0.5, both terms cancel and the drag starts at y = -16.
        var from = new Vector2(0, Drawer.NormalizedHeight * Look.Height - Look.Height / 2 - 16);
        // A positive way pulls the drawer up. The number of frames sets the speed: 120 units in 4
        // frames are 30 per frame, a flick, while 100 units in 60 frames are a slow drag.
        Host.Drag(from, from + new Vector2(0, way), frames);
        // The drawer still travels to its final height after the release.
        Host.StepFor(0.4);
    }

    // ---- heights

    [Theory]
    // Slow drags end at the nearest height.
    [InlineData(DrawerMode.Medium, -100, 60, DrawerMode.Medium)]
    [InlineData(DrawerMode.Medium, -320, 60, DrawerMode.Small)]
    [InlineData(DrawerMode.Medium, -640, 90, DrawerMode.Closed)]
    [InlineData(DrawerMode.Small, 260, 60, DrawerMode.Medium)]
    // Fast drags move on by one height.
    [InlineData(DrawerMode.Medium, -120, 4, DrawerMode.Small)]
    [InlineData(DrawerMode.Small, -90, 4, DrawerMode.Closed)]
    [InlineData(DrawerMode.Closed, 90, 4, DrawerMode.Small)]
    // The panel with the bricks has no full-screen mode.
    [InlineData(DrawerMode.Medium, 200, 4, DrawerMode.Medium)]
    [InlineData(DrawerMode.Medium, 500, 60, DrawerMode.Medium)]
    public void A_dragged_drawer_stops_at_one_of_its_heights(DrawerMode from, float way, int frames, DrawerMode to)
    {
        Open<DrawerPanel_BrickBlocks>(from);
        Pull(way, frames);
        Assert.Equal(to, Drawer.GetDrawerMode());
        // The mode may change before the drawer arrives. Comparing the real height with the target
        // shows that it has not stopped in between.
        Assert.Equal(Drawer.TargetNormalizedHeight, Drawer.NormalizedHeight, 3);
    }

    [Fact]
    public void The_drawer_follows_the_finger_in_the_next_frame()
    {
        Open<DrawerPanel_BrickBlocks>();
        // At Medium the upper edge is in the middle of the screen, so 20 units below it is the
        // handle. Host.Pointers takes screen positions, unlike Host.Drag, hence the conversion.
        var place = PointerSystem.ToScreen(new(0, -20));
        Host.Pointers.PressAt(0, place);
        Host.Step();
        // The finger goes down and is not released, in eight moves from 20 to 300. Already the
        // first 20 units must count in full, so no starting distance may be swallowed, and one
        // frame after each move must be enough.
        for (var way = 20; way <= 300; way += 40)
        {
            Host.Pointers.MoveTo(0, place - new Vector2(0, way));
            Host.Step();
            Assert.Equal(0.5f - way / Look.Height, Drawer.NormalizedHeight, 3);
        }
    }

    /// <summary>
    /// The list takes a drag if it can scroll that way, otherwise the drawer does. Scrolled by 200,
    /// the list uses up a pull down and the drawer stays at Medium. At offset 0 the same pull
    /// lowers the drawer to Small.
    /// </summary>
    [Theory]
    // Down at the top of the list, down in the middle of the list, up, and up on a single row.
    [InlineData(DrawerMode.Medium, 0, -320, DrawerMode.Small)]
    [InlineData(DrawerMode.Medium, 200, -320, DrawerMode.Medium)]
    [InlineData(DrawerMode.Medium, 0, 320, DrawerMode.Medium)]
    [InlineData(DrawerMode.Small, 0, 320, DrawerMode.Medium)]
    public void A_drag_that_cannot_scroll_the_list_moves_the_drawer(DrawerMode from, float scrolled, float way, DrawerMode to)
    {
        var list = Open<DrawerPanel_BrickBlocks>(from).Node.FindChild<ScrollView>()!;
        list.Offset = new(0, scrolled);
        Host.Step();
        // 80 units below the upper edge of the list, so that the drag begins on the list and not
        // on the drawer's handle.
        var place = list.Node.ToWorld(new(0, list.Node.Box.Area.Top - 80));
        Host.Drag(place, place + new Vector2(0, way), 60);
        Host.StepFor(0.4);
        Assert.Equal(to, Drawer.GetDrawerMode());
        // The list can be scrolled again.
        Assert.True(list.ActiveAndEnabled);
    }

    [Fact]
    public void A_drawer_pulled_up_without_a_panel_opens_the_last_one()
    {
        // In an empty level, the panel with the bricks is open.
        Host.Tap(Tab("Bricks"));
        // Tapping the tab of the open panel closes the drawer and clears CurrentPanel. The short
        // pull down that follows must change neither.
        Host.StepFor(0.4);
        Pull(-40, 4);
        Assert.Equal(DrawerMode.Closed, Drawer.GetDrawerMode());
        Assert.Null(Drawer.CurrentPanel);

        Open<DrawerPanel_BrickBreakerSettings>();
        Host.Tap(Tab("Rules"));
        Host.StepFor(0.4);
        Assert.Equal((DrawerMode.Closed, null), (Drawer.GetDrawerMode(), Drawer.CurrentPanel));
        // Tapping "Rules" closed the settings panel, so that one is the last and has to come back,
        // not the panel with the bricks that was open earlier.
        Pull(700, 40);
        Assert.IsType<DrawerPanel_BrickBreakerSettings>(Drawer.CurrentPanel);
        Assert.Equal(DrawerMode.Medium, Drawer.GetDrawerMode());
    }

    [Fact]
    public void Tabs_keep_the_height_and_reopen_a_closed_drawer()
    {
        Open<DrawerPanel_BrickBlocks>(DrawerMode.Small);
        Host.Tap(Tab("Rules"));
        Host.StepFor(0.4);
        // Changing to another panel keeps the height Small. After a flick has closed the drawer,
        // the same tab opens it at Medium, so the earlier height is not remembered.
        Assert.Equal(DrawerMode.Small, Drawer.GetDrawerMode());
        Pull(-90, 4);
        Assert.Equal(DrawerMode.Closed, Drawer.GetDrawerMode());
        Host.Tap(Tab("Rules"));
        Host.StepFor(0.4);
        Assert.Equal(DrawerMode.Medium, Drawer.GetDrawerMode());
    }

    /// <summary>
    /// The title is also the name of the tab's node. A wrong title gives null, and the test then
    /// fails where it uses the result.
    /// </summary>
    private Node Tab(string title) => Drawer.Node.Find("Head/Tabs/" + title)!;

    // ---- lists

    [Fact]
    public void Each_category_has_a_tab_and_a_small_drawer_shows_one_row()
    {
        var bricks = Open<DrawerPanel_BrickBlocks>();
        Card(bricks, "Coral");
        // Index 1 is the second category. Its cards must replace those of the first, so "Points"
        // appears and "Coral" is gone.
        Host.Tap(bricks.Node.FindChildren<GameLabSubTab>()[1].Node);
        Host.Step();
        Card(bricks, "Points");
        Assert.DoesNotContain(bricks.Node.FindChildren<AssetPresetListItem>(), card => card.Data!.name == "Coral");

        Drawer.SetDrawerMode(DrawerMode.Small);
        Host.StepFor(0.4);
        var row = bricks.Node.FindChildren<AssetPresetListItem>();
        // Cards of one row share the same Y, so a single distinct value means a single row,
        // however many cards it holds.
        Assert.Single(row.Select(card => card.Node.Position.Y).Distinct());
        Assert.InRange(row.Count, 3, 5);
    }

    [Fact]
    public void The_newest_favourite_is_first_and_listed_once()
    {
        var saved = Drawer.GetPanel<DrawerPanel_BrickBreakerFavorites>()!;
        // The tab is off while there are no favourites, and the first one turns it on.
        Assert.False(Tab("Saved").On);
        var (coral, mint) = (Preset("Coral"), Preset("Mint"));
        Workspace.AddFavorite(coral.As(GameLabFavoriteIcon.RedStar, coral.Info.configJson!));
        Workspace.AddFavorite(mint.As(GameLabFavoriteIcon.RedStar, mint.Info.configJson!));
        Assert.True(Tab("Saved").On);
        Open<DrawerPanel_BrickBreakerFavorites>();
        // The list is now Mint.RedStar, Coral.RedStar. The blue star adds an entry in front. The
        // second red star has the same preset and badge as an existing entry, so it replaces that
        // one and moves to the front.
        Workspace.AddFavorite(coral.As(GameLabFavoriteIcon.BlueStar, coral.Info.configJson!));
        Workspace.AddFavorite(coral.As(GameLabFavoriteIcon.RedStar, mint.Info.configJson!));
        Host.Step();
        string[] expected = ["Coral.RedStar", "Coral.BlueStar", "Mint.RedStar"];
        Assert.Equal(expected, saved.PanelPresets.Select(preset => preset.PresetId));
        // The cards are sorted by X, because the order of nodes need not be the order that the
        // player sees.
        Assert.Equal(
            expected,
            saved.Node.FindChildren<AssetPresetListItem>().OrderBy(card => card.Node.Position.X).Select(card => card.Data!.PresetId)
        );
        // The repeated favourite was added with Mint's configuration, which shows that the newer
        // content wins and not just the newer position.
        Assert.Equal(mint.Info.configJson, saved.PanelPresets[0].Info.configJson);
    }

    /// <summary>
    /// The first match in category order counts, and an unknown name throws.
    /// </summary>
    private static ConfigurableMinigameAssetPreset Preset(string name) =>
        BrickPresets.Categories.SelectMany(category => category.assetPresets).First(preset => preset.name == name);

    // ---- the brick breaker's own panels

    [Fact]
    public void A_drawing_and_a_gradient_replace_each_other_as_background()
    {
        var sky = Open<DrawerPanel_BrickBreakerBackground>();
        Host.Tap(Card(sky, "Dusk").Node);
        Assert.Equal((true, "dusk-hills"), Sky());
        Host.Tap(sky.Node.FindChildren<GradientListItem>()[1].Node);
        Assert.False(Sky().isSprite);
        Host.Tap(Card(sky, "Fair").Node);
        Assert.Equal((true, "night-fair"), Sky());

        // When it is shown again, the panel marks the current background.
        Open<DrawerPanel_BrickBreakerSettings>();
        Open<DrawerPanel_BrickBreakerBackground>();
        // Only the card chosen last may be marked. The gradient that was tapped in between must
        // have lost its mark.
        Assert.Equal("Fair", Assert.Single(sky.Node.FindChild<AssetPresetList>()!.SelectedData).name);
        Assert.Empty(sky.Node.FindChild<GradientList>()!.SelectedData);

        (bool isSprite, string spriteKey) Sky()
        {
            Host.Step();
            // The result is dropped. The call comes first so that LabGameDetails holds the current
            // level when its configuration is read.
            _editor.HasUnsavedChanges();
            var config = _editor.LabGameDetails!.GetGameConfig<MG_brickBreaker.BrickBreakerConfig>().backgroundConfig;
            return (config.isSprite, config.spriteKey);
        }
    }

    [Fact]
    public void Stored_rules_without_a_button_are_kept_until_another_is_chosen()
    {
        var rules = Open<DrawerPanel_BrickBreakerSettings>();
        rules.Setup(new() { ballSpeed = 60000, randomPowerPercent = 15 });
        // 15 percent belongs to "Some", but no button stands for a speed of 60000, so no speed is
        // lit. The panel must still report 60000, or merely opening it would change the level.
        Assert.Equal(["Some"], On());
        Assert.Equal((60000, 15), (rules.BallSpeed, rules.RandomPowerPercent));
        Host.Tap(rules.Node.FindChildren<Toggle>().First(toggle => toggle.Node.Name == "Fast").Node);
        Host.Tap(rules.Node.FindChildren<Toggle>().First(toggle => toggle.Node.Name == "None").Node);
        Assert.Equal(["Fast", "None"], On());
        Assert.Equal((100000, 0), (rules.BallSpeed, rules.RandomPowerPercent));

        // Names of the lit buttons in tree order, speed before powers, so one list covers both
        // groups.
        IEnumerable<string> On() => rules.Node.FindChildren<Toggle>().Where(toggle => toggle.IsOn).Select(toggle => toggle.Node.Name);
    }

    // ---- the way to the other players

    [Theory]
    [InlineData(true)]
    [InlineData(false)]
    public void After_a_lost_answer_to_publishing_the_real_state_is_shown(bool arrived)
    {
        var info = Open<DrawerPanel_GameInfo>();
        var game = _editor.LabGameDetails!;
        // Only the answer to publishing is lost. Other requests, such as the save that comes
        // first, are still answered.
        Server.On<LogEventRequest_GameLabRequest>(request => request.Action == "Publish" ? Reply.Lost : Answer(request));
        info.OpenPublishGroup();
        Publish(info, "Publish/Sheet", () => info.Node.Find("Confirmation")!.On);
        // The question about the game's state gets no answer either, so the app cannot know the
        // result and has to show an error.
        Server.On<LogEventRequest_MinigameRequest>(Reply.Lost);
        Publish(info, "Confirmation", () => Alert.Contains("attempting to publish"));
        Screens.CurrentPopup!.Close();
        Host.StepFor(3);
        Assert.Same(_editor, Screens.CurrentPanel);
        // From now on the server tells the state. No button is pressed again, so the app must ask
        // by itself within the next ten seconds, and it leaves the editor only if the game was
        // published.
        Server.On<LogEventRequest_MinigameRequest>(
            Reply.With(
                new
                {
                    miniGameList = new[]
                    {
                        new
                        {
                            game.key,
                            game.assetId,
                            state = arrived ? "Published" : "Complete",
                        },
                    },
                }
            )
        );
        Host.StepFor(10);
        Assert.Equal(arrived, Screens.CurrentPanel is GameDetailsPanel);
    }

    [Fact]
    public void A_game_is_published_only_after_it_is_saved()
    {
        var info = Open<DrawerPanel_GameInfo>();
        info.OpenPublishGroup();
        Host.StepFor(0.5);
        // Both changes are made before publishing and are checked in the requests below: the
        // switch as isRemixable, and the "!" typed after "Mine" as the title "Mine!".
        Host.Tap(info.Node.Find("Publish/Sheet/Remix/Switch")!);
        Host.Tap(info.Node.Find("Publish")!.FindChild<InputField>()!.Node);
        Host.Type("!");

        // If saving fails, the player sees an error and nothing is published.
        Server.On<LogEventRequest_GameLabRequest>(Reply.Lost);
        Publish(info, "Publish/Sheet", () => Alert.StartsWith("Your game could not be saved", StringComparison.Ordinal));
        Screens.CurrentPopup!.Close();
        Host.StepFor(1);
        Assert.False(info.Node.Find("Confirmation")!.On);
        Assert.Equal("Mine!", Sent("Save")[0].Params!.GetString("title"));

        // Saving now works, so the confirmation appears, but publishing is refused.
        Server.On<LogEventRequest_GameLabRequest>(request => request.Action == "Publish" ? Reply.Refused() : Answer(request));
        Publish(info, "Publish/Sheet", () => info.Node.Find("Confirmation")!.On);
        Publish(info, "Confirmation", () => Alert == "refused");
        Host.StepFor(5);
        // The error disappears by itself while the confirmation stays, so the player can try
        // again.
        Assert.Equal(("", true), (Alert, info.Node.Find("Confirmation")!.On));

        Server.On<LogEventRequest_GameLabRequest>(Answer);
        Publish(info, "Confirmation", () => Screens.CurrentPopup is PublishGameSuccessPopup);
        Assert.IsType<GameDetailsPanel>(Screens.CurrentPanel);
        // Index 0 is the refused attempt and index 1 the one that succeeded.
        Assert.True(Sent("Publish")[1].Params!.GetBoolean("isRemixable"));

        // Filters the requests afresh on each call. Attempts that were lost or refused count too,
        // so the indexes above depend on them.
        List<LogEventRequest_GameLabRequest> Sent(string action) =>
            [.. Server.All<LogEventRequest_GameLabRequest>().Where(request => request.Action == action)];
    }

    /// <summary>
    /// Taps the button with the text "Publish" inside the given group, then runs frames until the
    /// condition holds. Sheet and confirmation have such a button each, so the group tells them
    /// apart.
    /// </summary>
    private void Publish(DrawerPanel info, string group, Func<bool> until)
    {
        // The sheet may still be sliding in, and the position of the button is read just once.
        Host.StepFor(0.5);
        // Like a fast tap on a touchpad: press and release in the same frame.
        var at = PointerSystem.ToScreen(
            info.Node.Find(group)!.FindChildren<RaisedButton>().Single(slab => slab.Text == "Publish").Node.WorldPosition
        );
        Host.Pointers.PressAt(0, at);
        Host.Pointers.ReleaseAt(0, at);
        Host.Step();
        // If the condition is not met in time, the current alert becomes the failure message,
        // which often names the reason.
        Assert.True(Host.StepWhileWaiting(until), Alert);
    }
}
