/*
 * Builds brick breaker levels in the editor with simulated touches and checks what is placed,
 * saved, kept on the device and sent out. A test opens a game with OpenNew, Open or OpenWith,
 * chooses a brick with Stamp, places it by taps or with Stroke, and compares the result with
 * Level, a sorted text of all bricks. Uploads of pictures end in Web, which answers with the
 * current value of _pictureHost and records sizes in _sentPictures. Saving takes several frames,
 * so a press on the save button must be followed by Wait before the result is read. A chosen brick
 * stays active until StopStampingBricks, which has to come before bricks are selected or moved.
 */
using System.Collections.Concurrent;
using System.Numerics;
using Material.Icons;
using SkiaSharp;

namespace Velmora.Tests;

public sealed class EditorTests : LevelEditorTests<BrickBreakerGameLabPanel>
{
    /// <summary>
    /// Bricks store positions and sizes in units. Dividing by this gives the cells that the
    /// expected texts use.
    /// </summary>
    private const float Cell = BrickBreakerTemplate.Cell;

    /// <summary>
    /// Answer to a successful upload. The game then stores "new.png" as its picture, which is how
    /// the tests recognise an upload.
    /// </summary>
    private const string Taken = """{"url":"http://images.invalid/v7/Icons/new.png","version":7,"public_id":"Icons/new"}""";

    /// <summary>
    /// Replaces the network below WebClient. The answer is a function, so a test can change it
    /// after the client has been created, and null becomes status 503.
    /// </summary>
    private sealed class Web(Func<string?> answer, ConcurrentQueue<long> sizes) : HttpMessageHandler
    {
        protected override Task<HttpResponseMessage> SendAsync(HttpRequestMessage request, CancellationToken cancel)
        {
            // The picture is the last part of the form, and the casts make any other kind of
            // request fail. An unknown length is recorded as 0, which the size check in the
            // picture test rejects.
            sizes.Enqueue(((MultipartFormDataContent)request.Content!).Last().Headers.ContentLength ?? 0);
            return Task.FromResult(
                answer() is { } body
                    ? new HttpResponseMessage(System.Net.HttpStatusCode.OK) { Content = new StringContent(body) }
                    : new(System.Net.HttpStatusCode.ServiceUnavailable)
            );
        }
    }

    /// <summary>
    /// A concurrent queue, because an HTTP handler may be called on another thread than the test's.
    /// </summary>
    private readonly ConcurrentQueue<long> _sentPictures = [];

    /// <summary>
    /// Body of the next answers to uploads, or null to let them fail. Uploads succeed unless a test
    /// changes it.
    /// </summary>
    private string? _pictureHost = Taken;

    protected override string Game => "brickbreaker";

    protected override void Bind(Bindings bindings)
    {
        base.Bind(bindings);
        // The lambda reads the field at each request and not just now. Field initializers run
        // before base constructors, so the queue exists even if binding starts there.
        bindings.Instance(new WebClient(new Web(() => _pictureHost, _sentPictures)));
    }

    /// <summary>
    /// Hides the inherited method, because an empty level opens with the panel of bricks, which
    /// would cover the lower rows and catch their touches. Tests that need the open drawer call
    /// base.OpenNew.
    /// </summary>
    private new void OpenNew()
    {
        base.OpenNew();
        CloseDrawer();
    }

    /// <summary>
    /// A new list on every read, without scenery. It does not follow later changes, so read it
    /// again after placing or deleting.
    /// </summary>
    private List<BrickObjectWorkspaceItem> Bricks => [.. Workspace.SpawnedItems.OfType<BrickObjectWorkspaceItem>()];

    /// <summary>
    /// The order is that of text, not of numbers: "11,19:2x1" comes before "4,8:3x2". Expected
    /// values must be written in this order, and an empty level gives "".
    /// </summary>
    private string Level => string.Join(' ', Bricks.Select(Describe).Order());

    /// <summary>Lower left cell and size of a brick, such as "2,5:2x1".</summary>
    private static string Describe(BrickObjectWorkspaceItem item)
    {
        var record = ((IBrickObject)item.WorkspaceAsset!).brickObjectConfig;
        // The stored position is the centre of the brick, so half its size is taken off to get the
        // corner. A brick of 2x1 cells with its centre at 3 and 5.5 cells becomes "2,5:2x1".
        var corner = (record.localPosition - record.sizeDelta / 2) / Cell;
        // The invariant culture keeps a decimal point on every machine. A brick may lie between
        // two rows, as in "1,19.5:1x1".
        return FormattableString.Invariant($"{corner.X},{corner.Y}:{record.sizeDelta.X / Cell}x{record.sizeDelta.Y / Cell}");
    }

    /// <summary>
    /// Middle of a cell, measured from the middle of the screen. The field is centred across, and
    /// row 0 begins 1152 units below the upper edge. Fractions are allowed: Middle(2.5f, 5) is the
    /// line between columns 2 and 3, the centre of a brick two cells wide that starts in column 2.
    /// </summary>
    private static Vector2 Middle(float column, float row) =>
        new(-BrickBreakerTemplate.Columns * Cell / 2 + (column + 0.5f) * Cell, Look.Height / 2 - 1152 + (row + 0.5f) * Cell);

    private void Tap(float column, float row)
    {
        var place = PointerSystem.ToScreen(Middle(column, row));
        Host.Pointers.PressAt(0, place);
        // The press gets a frame of its own, so the editor sees the finger down before it goes up.
        Host.Step();
        Host.Pointers.ReleaseAt(0, place);
        Host.Step(2);
    }

    /// <summary>
    /// Chooses a preset and taps the cells, each of which becomes the lower left cell of a brick.
    /// Without cells it only chooses, ready for a Stroke.
    /// </summary>
    private void Stamp(string preset, params (int Column, int Row)[] cells)
    {
        _editor.BrickSelectedAction(BrickPresets.Categories.SelectMany(category => category.assetPresets).First(one => one.name == preset));
        foreach (var (column, row) in cells)
            Tap(column, row);
    }

    [Fact]
    public void A_saved_level_reopens_unchanged()
    {
        OpenNew();
        Stamp("Coral", (0, 10), (11, 19));
        Stamp("Giant", (4, 8));
        Stamp("More balls", (8, 12));
        // Checked before saving as well, so that a brick that was not placed at all is not
        // mistaken for one lost on reopening.
        Assert.Equal("0,10:2x1 11,19:2x1 4,8:3x2 8,12:2x1", Level);
        var saved = Reopen();
        Assert.Equal(MinigameState.Complete, saved.state);
        Assert.Equal("0,10:2x1 11,19:2x1 4,8:3x2 8,12:2x1", Level);
        StoresTheSame(saved);
    }

    /// <summary>
    /// Each stock level becomes a test case of its own, so a level added to the stock is covered
    /// without a change here.
    /// </summary>
    public static TheoryData<string> Levels => [.. StockGames.PlayedBy("brickbreaker")];

    [Theory, MemberData(nameof(Levels))]
    public void Opening_a_stock_level_does_not_change_it(string level)
    {
        OpenStock(level);
        StoresTheSame(Reopen());
    }

    /// <summary>Anything built there could not be saved.</summary>
    [Fact]
    public void Going_back_skips_an_editor_without_a_game()
    {
        OpenNew();
        Screens.Pop(animate: false);
        // Pushed directly and not through Open, so the editor gets no game. Another screen is then
        // put on top and closed, and going back must not end at the editor.
        Screens.PushPanel(_editor, animate: false);
        Screens.PushGeneric<GameLabCreatePanel>(animate: false);
        Screens.Pop(animate: false);
        Host.StepFor(0.5);
        Assert.NotSame(_editor, Screens.CurrentPanel);
    }

    [Fact]
    public void Bricks_can_only_be_placed_on_free_cells()
    {
        OpenNew();
        // Beyond the right edge, over another brick, and beside it.
        Stamp("Coral", (12, 5), (3, 5), (2, 5), (5, 5), (1, 5));
        Host.StepFor(0.5);
        Assert.Equal("1,5:2x1 3,5:2x1 5,5:2x1", Level);
    }

    /// <summary>A stroke skips cells that are taken, and otherwise leaves no gaps.</summary>
    [Theory]
    [InlineData("Small coral", "0,12:1x1 1,12:1x1 2,12:1x1 3,12:1x1 4,11:1x2 5,12:1x1 6,12:1x1")]
    [InlineData("Coral", "0,12:2x1 2,12:2x1 4,11:1x2 5,12:2x1")]
    public void A_stroke_places_a_row_of_bricks_and_the_eraser_removes_it(string preset, string row)
    {
        OpenNew();
        // This brick fills column 4 in rows 11 and 12 and so blocks the stroke in row 12. Coral,
        // two cells wide, takes 0-1 and 2-3, skips 4 and goes on with 5-6.
        Stamp("Tall", (4, 11));
        Stamp(preset);
        Stroke(12, 0, 6);
        Assert.Equal(row, Level);
        Press(_editor.Node.Find("LowBar/Tools/Eraser")!.Get<ClickReaction>()!);
        // The eraser passes row 12 only, but that is enough to remove the tall brick, which also
        // stands in row 11.
        Stroke(12, 0, 6);
        Assert.Equal("", Level);
    }

    /// <summary>The brick, not the editor, receives the end of that touch.</summary>
    [Fact]
    public void A_stroke_that_begins_on_a_brick_is_not_connected_to_the_next_one()
    {
        OpenNew();
        Stamp("Small coral", (2, 18));
        Stroke(18, 2, 4);
        // If the editor still believed that the first stroke was going on, it would fill the cells
        // between column 4 of row 18 and column 8 of row 10.
        Stroke(10, 8, 9);
        Assert.Equal("2,18:1x1 3,18:1x1 4,18:1x1 8,10:1x1 9,10:1x1", Level);
    }

    [Fact]
    public void A_half_open_drawer_does_not_cover_the_bricks()
    {
        OpenNew();
        // One brick near the bottom and one at the top, so the view has to make room for both.
        Stamp("Coral", (2, 1), (6, 19));
        _editor.StopStampingBricks();
        Workspace.OpenToolPanel<DrawerPanel_Decorations>();
        Host.StepFor(1);
        // Upper edge of the tool row above the drawer, measured from the middle of the screen. The
        // target height is used, so the value does not depend on the animation.
        var covered = (Workspace.Drawer.TargetNormalizedHeight + GameLabWorkspace.Tools - 0.5f) * Look.Height;
        // Row 0.5 is the lower edge of row 1, so the whole brick has to be above the tools and not
        // just its middle.
        Assert.InRange(Workspace.LevelCamera.ToScreen(Middle(2, 0.5f)).Y, covered, Look.Height / 2);
        CloseDrawer();
        Host.StepFor(1);
        // With the drawer closed, the view returns exactly to its start: centred, and half the
        // screen height in size.
        Assert.Equal((Vector2.Zero, Look.Height / 2), (Workspace.LevelCamera.Node.Position, Workspace.LevelCamera.Size));
    }

    [Fact]
    public void New_scenery_lands_side_by_side()
    {
        OpenNew();
        Workspace.OpenToolPanel<DrawerPanel_Decorations>();
        Host.StepFor(1);
        LandSideBySide(Workspace.GetToolPanel<DrawerPanel_Decorations>()!.PanelPresets![4], 15);
    }

    [Fact]
    public void The_drawer_does_not_move_a_view_that_the_player_has_zoomed()
    {
        OpenNew();
        Stamp("Coral", (2, 1), (6, 19));
        _editor.StopStampingBricks();
        CloseDrawer();
        var camera = Workspace.LevelCamera;
        // After a zoom by the player the view is theirs. Opening the drawer must not shift it, and
        // closing must not reset it, as would happen with an untouched view.
        Workspace.CameraPanZoom.Zoom(2, new(300, 400));
        var view = (camera.Node.Position, camera.Size);
        Workspace.OpenToolPanel<DrawerPanel_Decorations>();
        Host.StepFor(1);
        Assert.Equal(view, (camera.Node.Position, camera.Size));
        CloseDrawer();
        Assert.Equal(view, (camera.Node.Position, camera.Size));
    }

    [Fact]
    public void An_uneven_stroke_stays_in_its_row()
    {
        OpenNew();
        Stamp("Small coral");
        // With a wobble of 0.7, columns 3 and 5 are touched at 10.5 + 0.7 = 11.2 cells, which is
        // already row 11. The bricks must still land in row 10, where the stroke began.
        Stroke(10, 2, 6, wobble: 0.7f);
        Assert.Equal("2,10:1x1 3,10:1x1 4,10:1x1 5,10:1x1 6,10:1x1", Level);
    }

    /// <param name="wobble">How far above the middle of the row the stroke touches every second column, in cells.</param>
    private void Stroke(int row, int from, int to, float wobble = 0)
    {
        // Paints from one column to the other, both included, and needs from <= to. The finger
        // stops at every column, so the coordinates are right only while the view has not been
        // moved.
        Host.Pointers.PressAt(0, PointerSystem.ToScreen(Middle(from, row)));
        Host.Step();
        for (var column = from + 1; column <= to; column++)
        {
            // The remainder is 0 or 1, so every second column gets the full wobble and the others
            // none.
            Host.Pointers.MoveTo(0, PointerSystem.ToScreen(Middle(column, row + (column - from) % 2 * wobble)));
            Host.Step(2);
        }
        Host.Pointers.ReleaseAt(0, PointerSystem.ToScreen(Middle(to, row)));
        Host.StepFor(0.5);
    }

    [Fact]
    public void A_brick_can_be_moved_resized_and_deleted()
    {
        OpenNew();
        Stamp("Coral", (2, 5), (6, 5));
        _editor.StopStampingBricks();

        // A drag on a brick that is not selected moves the view.
        Drag(Middle(2.5f, 5), Middle(2.5f, 8));
        Assert.Equal("2,5:2x1 6,5:2x1", Level);
        // The drag has moved the view, and Middle assumes that it is in its initial position.
        Press(_editor.Controls.ResetCameraButton);
        // This tap selects the brick. The same drag as before now moves the brick, from row 5 to
        // row 8.
        Tap(2, 5);
        Drag(Middle(2.5f, 5), Middle(2.5f, 8));
        Assert.Equal("2,8:2x1 6,5:2x1", Level);
        // A brick that is dropped on another one returns to where it was.
        Drag(Middle(2.5f, 8), Middle(6.2f, 5));
        Assert.Equal("2,8:2x1 6,5:2x1", Level);

        // The handles are on the frame. Make the brick two cells wider and one cell higher.
        Drag(Middle(3.5f, 8) + new Vector2(9, 0), Middle(3.5f, 8) + new Vector2(9 + 80, 0));
        // The lower edge is 20 units below the middle of the row. Pulling the handle down by 40
        // moves the corner from row 8 to row 7, so both the height and the start of the brick
        // change.
        Drag(Middle(3.5f, 8) + new Vector2(-25, -34), Middle(3.5f, 8) + new Vector2(-25, -34 - 40));
        Assert.Equal("2,7:4x2 6,5:2x1", Level);

        Press(Gizmo("Delete"));
        Assert.Equal("6,5:2x1", Level);
        // A deleted brick must not stay selected, or the tools would act on an item that is gone.
        Assert.Null(Workspace.SelectedItem);
    }

    /// <summary>Each colour gets a tab. A brick of another player may have so many that the app would freeze.</summary>
    [Fact]
    public void A_brick_with_many_colours_has_settings_for_a_few()
    {
        OpenNew();
        Stamp("Coral", (2, 5));
        _editor.StopStampingBricks();
        var brick = Bricks[0];
        // The colours are set before the panel opens, since that is when the panel creates its
        // settings. At least one must remain, so leaving them all out does not pass.
        brick.Node.FindChild<BrickArt>()!.SetColors([.. Enumerable.Repeat(Rgba.White, 100)]);
        Workspace.OpenAttributesPanel(brick, brick.WorkspaceAsset);
        Assert.InRange(_editor.Node.FindChildren<ConfigurableAssetPropertyControl_ColorDropdown>(true).Count, 1, 10);
    }

    /// <summary>Moving the view must neither start a comparison nor forget that one is due.</summary>
    [Fact]
    public void Moving_the_view_does_not_hide_that_a_level_is_unsaved()
    {
        OpenNew();
        Stamp("Coral", (2, 5));
        Press(_editor.Controls.SaveButton);
        Wait();
        Assert.False(Says("Not saved yet"));
        Stamp("Coral", (5, 8));
        // The drag follows directly on the new brick, while the comparison with the saved level is
        // still due. A second later its result must be visible.
        Drag(Middle(6, 15), Middle(8, 12));
        Host.StepFor(1);
        Assert.True(Says("Not saved yet"));

        // Compares the whole text of a label, so a change of wording in the editor must be
        // repeated in this test.
        bool Says(string text) => _editor.Node.FindChildren<Label>().Exists(label => label.Text == text);
    }

    private void Drag(Vector2 from, Vector2 to)
    {
        Host.Drag(from, to);
        // Lets the item or the view come to rest before it is read or touched again.
        Host.StepFor(0.3);
    }

    /// <summary>
    /// A button beside the selected item, found by node name. Select an item before pressing it.
    /// </summary>
    private ClickReaction Gizmo(string name) => _editor.Node.Find("Selection/Plate/" + name)!.Get<ClickReaction>()!;

    [Fact]
    public void A_level_stays_in_the_editor_when_saving_fails()
    {
        OpenNew();
        Stamp("Coral", (2, 5));
        // The answer to the save is lost, so the editor must stay open with its brick and still
        // count as unsaved, although the player had asked to leave.
        Server.On<LogEventRequest_GameLabRequest>(Reply.Lost);
        Press(_editor.Controls.ExitButton);
        Host.Tap(Screens.FindPanel<SaveChangesPopup>().Node, "Save");
        Wait();
        Assert.StartsWith("Your game could not be saved", Alert);
        Assert.True(_editor.ActiveAndEnabled);
        Assert.Equal("2,5:2x1", Level);
        Assert.True(_editor.HasUnsavedChanges());
        Host.Tap(Screens.CurrentPopup!._dismissButton!.Node);
        Wait();
        // Closing the error leads back to the level. No further popup may follow.
        Assert.Null(Screens.CurrentPopup);
    }

    [Fact]
    public void A_save_that_ends_after_its_editor_closed_closes_no_other_screen()
    {
        OpenNew();
        Stamp("Coral", (2, 5));
        Press(_editor.Controls.ExitButton);
        Host.Tap(Screens.FindPanel<SaveChangesPopup>().Node, "Save");
        // Long enough for the save to start but not to end. The screens are then exchanged under
        // it.
        Host.StepFor(0.3);
        Screens.SetRootPanelGeneric<AsyncGamesPanel>(animate: false);
        var page = Screens.PushGeneric<GameLabCreatePanel>(animate: false);
        // Waits until the server has stored the level, then two seconds more, so that anything the
        // editor does after a save has happened before the screen is checked.
        Assert.True(Host.StepWhileWaiting(() => _stored != null));
        Host.StepFor(2);
        Assert.Same(page, Screens.CurrentPanel);
    }

    /// <summary>After the upload of the pictures has timed out, the player must not wait for a second timeout.</summary>
    [Fact]
    public void A_level_stays_in_the_editor_when_its_pictures_time_out()
    {
        OpenWith(icon: "brickbreaker.png");
        Stamp("Coral", (2, 15));
        (_pictureHost, Server.Token) = (null, null);
        // Requests to the server now stay without an answer, so each one would run into a timeout.
        Server.On<LogEventRequest_GameLabRequest>(Reply.Never);
        Press(_editor.Controls.SaveButton);
        Wait();
        Assert.StartsWith("Your game could not be saved", Alert);
        // The app gives up after the pictures and does not begin to save, which would mean the
        // second wait.
        Assert.DoesNotContain(Server.All<LogEventRequest_GameLabRequest>(), asked => asked.Action == "Save");
        Assert.Equal("2,15:2x1", Level);
        Assert.True(_editor.HasUnsavedChanges());
    }

    [Fact]
    public void A_level_left_for_later_is_not_offered_again_at_home()
    {
        // The start screen lies below the editor, so leaving leads there, the place where an
        // unsaved level is offered.
        Screens.SetRootPanelGeneric<AsyncGamesPanel>(animate: false);
        Host.StepFor(2);
        OpenNew();
        Stamp("Coral", (2, 5));
        Press(_editor.Controls.ExitButton);
        Host.Tap(Screens.FindPanel<SaveChangesPopup>().Node, "Finish it later");
        Host.StepFor(3);
        Assert.IsType<AsyncGamesPanel>(Screens.CurrentPanel);
        Assert.True(Main.Get<UnsavedLevel>().IsThere);
        // The level is kept, as the line above checks, but the player has just decided about it
        // and must not be asked again.
        Assert.IsNotType<UnsavedLevelPopup>(Screens.CurrentPopup);
    }

    [Fact]
    public void An_unsaved_level_is_kept_on_the_device_until_it_is_saved_or_discarded()
    {
        var unsaved = Main.Get<UnsavedLevel>();
        OpenNew();
        // Nothing was changed in the new level, so quitting leaves no copy.
        Host.Quit();
        Assert.False(unsaved.IsThere);
        var empty = _editor.LabGameDetails!.GetGameConfigJson();
        Stamp("Coral", (2, 5));
        Host.Quit();
        // The copy still contains the brick when the level becomes empty again. The next quit has
        // to replace it, or the deleted brick would come back.
        Workspace.DestroyWorkspaceItem(Bricks[0]);
        Host.Step();
        Host.Quit();
        Assert.Equal(empty, unsaved.Game!.GetGameConfigJson());

        Stamp("Coral", (2, 5));
        Host.Quit();
        Press(_editor.Controls.SaveButton);
        // A successful save removes the copy from the device.
        Wait();
        Assert.False(unsaved.IsThere);

        Stamp("Coral", (6, 5));
        // The device may lose power while the app is in the background.
        Host.SetPaused(true);
        Assert.True(unsaved.IsThere);
        Host.SetPaused(false);
        var game = unsaved.Game!;
        // The copy belongs to the player who made it. Under another id it cannot be read, and with
        // the first id it is available again, as the next steps need.
        Player.velmoraID.Returns("somebody else");
        Assert.Null(unsaved.Game);
        Player.velmoraID.Returns(StandIns.PlayerId);

        Open(game);
        Assert.Equal("2,5:2x1 6,5:2x1", Level);
        // The restored level differs from what the server has, so it counts as unsaved without any
        // new change.
        Assert.True(_editor.HasUnsavedChanges());
        // Opening and closing the level does not save it.
        Host.Quit();
        Assert.True(unsaved.IsThere);
        // The player may have to leave the editor to delete another game first.
        Stamp("Coral", (4, 5));
        Press(_editor.Controls.ExitButton);
        // Leaving for later keeps the copy with its third brick and closes the editor.
        Host.Tap(Screens.FindPanel<SaveChangesPopup>().Node, "Finish it later");
        Host.StepFor(0.5);
        Assert.NotSame(_editor, Screens.CurrentPanel);
        // Games in the list have no level.
        var listed = new MinigameDetails { key = game.key, assetId = game.assetId };
        listed.ForgetLevel();
        Screens.OpenPopup<CustomGamePopup>().Setup(listed);
        Host.StepFor(0.5);
        Host.Tap(Screens.CurrentPopup!.Node, "Edit");
        // Just long enough for the editor to become the current screen. Its level loads during the
        // wait that follows.
        Host.StepFor(0.1);
        var again = (GameLabBasePanel)Screens.CurrentPanel!;
        // Three bricks show that the level came from the copy on the device, as the game in the
        // list has none.
        Assert.True(Host.StepWhileWaiting(() => again.Controls.Workspace.SpawnedItems.Count == 3));
        Host.StepFor(1);
        // The level was not changed, so there is no question, and it is still kept.
        Press(again.Controls.ExitButton);
        Host.StepFor(0.5);
        Assert.NotSame(again, Screens.CurrentPanel);
        // The copy as it is now is the reference for the checks below, which compare the complete
        // text.
        var left = unsaved.Game!.JSON;
        // A change that was undone leaves the kept level as it was, even if a copy was stored meanwhile.
        Open(unsaved.Game);
        var title = _editor.LabGameDetails!.title;
        _editor.LabGameDetails.title = "Another";
        Host.Quit();
        // Confirms that quitting did store the changed title. Otherwise the comparison after
        // undoing it would prove nothing.
        Assert.NotEqual(left, unsaved.Game!.JSON);
        _editor.LabGameDetails.title = title;
        Press(_editor.Controls.ExitButton);
        Host.StepFor(0.5);
        Assert.Equal(left, unsaved.Game!.JSON);
        // Leaving without saving drops only the new changes.
        Open(unsaved.Game);
        Workspace.DestroyWorkspaceItem(Bricks[0]);
        Host.Step();
        Press(_editor.Controls.ExitButton);
        Host.Tap(Screens.FindPanel<SaveChangesPopup>().Node, "Leave without saving");
        Host.StepFor(0.5);
        // The brick that was deleted in this session is still in the copy, so leaving restores the
        // earlier state and does not remove the whole copy.
        Assert.Equal(left, unsaved.Game!.JSON);
    }

    [Fact]
    public void A_title_that_is_being_typed_is_kept_when_the_window_closes()
    {
        // The inherited method, because this test works in the drawer and needs no free cells.
        base.OpenNew();
        Workspace.OpenToolPanel(_editor.Controls.GameInfoPanel);
        Host.StepFor(0.5);
        // The typed text replaces "Mine" instead of being added to it. The field still has the
        // focus when the app quits, so the title has to be taken from unfinished input.
        _editor.Node.FindChild<EditGameDetailsWidget>()!.Node.FindChild<InputField>()!.SelectAll();
        Host.Type("Towers");
        Host.Quit();
        Assert.Equal("Towers", Main.Get<UnsavedLevel>().Game?.title);
    }

    /// <summary>Another device has saved or deleted the game meanwhile.</summary>
    [Fact]
    public void After_a_conflict_the_editor_continues_with_the_new_game()
    {
        // The time has milliseconds, so the test notices if they are lost on the way to the
        // server.
        var began = new DateTime(2026, 1, 2, 3, 4, 5, 678, DateTimeKind.Utc);
        Open(
            new()
            {
                key = "mine",
                assetId = Game,
                title = "Mine",
                creatorId = StandIns.PlayerId,
                modified = began,
            }
        );
        // Key, time and game of every request other than "List", in the order of arrival.
        var asked = new List<(string?, long?, string?)>();
        Server.On<LogEventRequest_GameLabRequest>(request =>
        {
            // The app also loads the player's other games.
            if (request.Action == "List")
                return Reply.Lost;
            var game = request.Params!;
            asked.Add((game.GetString("key"), game.GetLong("modified"), game.GetString("assetId")));
            return Reply.With(
                new
                {
                    miniGameList = new[]
                    {
                        new
                        {
                            // The server answers with another key than it was sent, and with a
                            // time one second later per request. This is how the app learns that
                            // the game has become a different one.
                            key = "own",
                            assetId = Game,
                            modified = began.AddSeconds(asked.Count),
                        },
                    },
                }
            );
        });
        Stamp("Coral", (2, 5));
        Press(_editor.Controls.SaveButton);
        Wait();
        Assert.StartsWith("This game was changed or deleted on another device.", Alert);
        Screens.CurrentPopup!.Close(false);
        Host.StepFor(0.5);
        // Once the message is closed, the new game counts as saved, and the editor stays usable.
        Assert.False(_editor.HasUnsavedChanges());
        Stamp("Coral", (6, 5));
        Press(_editor.Controls.SaveButton);
        Wait();
        Assert.Equal("", Alert);
        var time = new DateTimeOffset(began).ToUnixTimeMilliseconds();
        // The second save must use the key and the time from the first answer, which is one second
        // or 1000 milliseconds later. With the old values it would meet the same conflict again.
        Assert.Equal([("mine", time, Game), ("own", time + 1000, Game)], asked);
        // The new game takes the place of the old one in the player's list and is not added beside
        // it.
        Assert.Equal(["own"], Main.Get<GameLabManager>().PlayerGames.Select(game => game.key));
    }

    [Theory]
    [InlineData(true)]
    [InlineData(false)]
    public void A_level_is_kept_when_another_screen_closes_its_editor(bool reload)
    {
        OpenNew();
        Stamp("Coral", (2, 5));
        Host.StepFor(1);
        // The first brick has had a second to be kept, but the second is placed just before the
        // editor closes. It survives only if closing stores the level too.
        Stamp("Coral", (6, 5));
        if (reload)
            Main.Get<SignalBus>().Fire<ZingwellReloadSignal>();
        else
            Screens.SetRootPanelGeneric<GameLabCreatePanel>();
        Host.StepFor(1);
        var unsaved = Main.Get<UnsavedLevel>();
        // Another game is opened and saved in between. That must not remove the copy of the first
        // game.
        Open(
            new()
            {
                key = "other",
                assetId = Game,
                creatorId = StandIns.PlayerId,
            }
        );
        Press(_editor.Controls.SaveButton);
        Wait();
        Press(_editor.Controls.ExitButton);
        Open(unsaved.Game!);
        Assert.Equal("2,5:2x1 6,5:2x1", Level);
        // A saved level may be closed without leaving a copy.
        Press(_editor.Controls.SaveButton);
        Wait();
        // The game has just been saved, so closing its editor this way and quitting leaves no
        // copy.
        Screens.SetRootPanelGeneric<GameLabCreatePanel>();
        Host.StepFor(1);
        Host.Quit();
        Assert.False(unsaved.IsThere);
    }

    /// <summary>For example, a friend's link leads to a game that the player wants to remix at once.</summary>
    [Fact]
    public void Unsaved_levels_of_two_games_are_both_kept()
    {
        var unsaved = Main.Get<UnsavedLevel>();
        OpenNew();
        Stamp("Coral", (2, 5));
        // A second is enough for the first change to be kept on the device.
        Host.StepFor(1);
        Screens.SetRootPanelGeneric<GameLabCreatePanel>();
        Host.StepFor(1);
        Open(
            new()
            {
                key = "other",
                assetId = Game,
                creatorId = StandIns.PlayerId,
            }
        );
        CloseDrawer();
        Stamp("Coral", (6, 5));
        Host.Quit();
        Stamp("Coral", (6, 8));
        // The second quit replaces the copy of "other" and must leave that of "mine" alone.
        Host.Quit();
        // With two copies, the one stored last is offered first. Saving that game brings up the
        // older one.
        Assert.Equal("other", unsaved.Game?.key);
        Press(_editor.Controls.SaveButton);
        Wait();
        Assert.Equal("mine", unsaved.Game?.key);

        Open(unsaved.Game!);
        Assert.Equal("2,5:2x1", Level);
        Press(_editor.Controls.SaveButton);
        Wait();
        // Both games are saved now, so no copy remains.
        Assert.False(unsaved.IsThere);
    }

    /// <summary>The app gets no notice before a power failure.</summary>
    [Fact]
    public void A_level_is_kept_regularly_and_before_each_trial_round()
    {
        OpenNew();
        Stamp("Coral", (2, 5));
        // The first change is kept within a second. The next one has to wait for the regular
        // interval, so the count stays at 1 until 30 more seconds have passed.
        Host.StepFor(1);
        Assert.Equal(1, Kept());
        Stamp("Coral", (6, 5));
        Host.StepFor(1);
        Assert.Equal(1, Kept());
        Host.StepFor(30);
        Assert.Equal(2, Kept());
        Stamp("Coral", (2, 8));
        _editor.StopStampingBricks();
        Host.StepFor(0.5);
        // The third brick is kept because of the trial round: only about a second has passed since
        // it was placed, too little for the regular interval.
        Press(_editor.Controls.PreviewButton);
        Assert.Equal(3, Kept());

        // Counts the items in the copy on the device, not in the editor. Without a copy the result
        // is 0.
        int Kept() => Main.Get<UnsavedLevel>().Game?.GetGameConfig<MG_brickBreaker.BrickBreakerConfig>().levelAssets.Count ?? 0;
    }

    [Fact]
    public void After_a_trial_round_bricks_still_ignore_touches_while_scenery_is_edited()
    {
        Assert.True(Host.StepWhileWaiting(() => Main.Get<MiniGameManager>().initComplete));
        VelmoraPrefs.IsFirstTimeFor("GameLabIntroPopup");
        Open(
            new()
            {
                key = Game,
                assetId = Game,
                title = "Mine",
                creatorId = StandIns.PlayerId,
            }
        );
        Stamp("Coral", (2, 15));
        Workspace.OpenToolPanel<DrawerPanel_Decorations>();
        Host.StepFor(0.5);
        // While the panel with the scenery is open, bricks must let touches through, so that items
        // behind them can be reached. The rounds are repeated because a round may set the bricks
        // up anew.
        TryThreeTimes<MG_brickBreaker>(_ => true, _ => { }, 0.5, () => Assert.False(Bricks[0].Node.Get<OpacityGroup>()!.BlocksHits));
    }

    [Fact]
    public void A_brick_shows_a_new_hit_count_at_once()
    {
        OpenNew();
        Stamp("Coral", (2, 12));
        _editor.StopStampingBricks();
        Workspace.SelectItem(Bricks[0]);
        Workspace.OpenAttributesPanel(Bricks[0], Bricks[0].WorkspaceAsset);
        Host.StepFor(0.5);
        // The slider's value is one below the number of hits, so 3 has to appear on the brick as
        // "4".
        _editor.Node.FindChild<ConfigurableAssetPropertyControl_SelectionSlider>(true)!.Node.FindChild<Slider>(true)!.Value = 3;
        Host.Step(2);
        Assert.Contains("4", Bricks[0].Node.Texts());
    }

    [Fact]
    public void The_drawer_reopens_when_the_settings_of_an_item_close()
    {
        OpenNew();
        Stamp("Coral", (2, 12));
        _editor.StopStampingBricks();
        Workspace.OpenToolPanel<DrawerPanel_BrickBlocks>();
        Host.StepFor(0.5);
        Workspace.SelectItem(Bricks[0]);
        Workspace.OpenAttributesPanel(Bricks[0], Bricks[0].WorkspaceAsset);
        Host.StepFor(0.5);
        // The settings of an item take the place of the drawer, which closes but has to remember
        // its panel for later.
        Assert.Equal(GameLabDrawer.DrawerMode.Closed, Workspace.Drawer.GetDrawerMode());
        // The button has a sign and no text, so it is found by its icon.
        Press(
            _editor
                .Node.FindChild<ItemAttributesPanel>()!
                .Node.FindChildren<RaisedButton>()
                .First(slab => slab.Sign?.Kind == MaterialIconKind.CloseThick)
                .Click
        );
        Assert.Equal(GameLabDrawer.DrawerMode.Medium, Workspace.Drawer.GetDrawerMode());
        Assert.IsType<DrawerPanel_BrickBlocks>(Workspace.Drawer.CurrentPanel);
        // Closing the settings does not end the selection.
        Assert.Equal(Bricks[0], Workspace.SelectedItem);
        Assert.False(Workspace.AttributesPanelIsOpen);
    }

    /// <summary>A stock level does not store which preset each item was made from.</summary>
    [Theory]
    [InlineData("BB_Brick_Normal", "Coral")]
    [InlineData("BB_Brick_Bomb", "Bomb")]
    public void Items_of_a_stock_level_can_become_favourites(string key, string preset)
    {
        OpenStock("brickbreaker");
        var item = Bricks.First(brick => brick.WorkspaceAsset!.key == key);
        // First makes sure that the preset is really unknown, so the favourite below shows that it
        // was worked out from the item itself.
        Assert.Null(Workspace.GetAssetPreset(item.WorkspaceAsset!.InstanceId));
        Workspace.SelectItem(item);
        Workspace.OpenAttributesPanel(item, item.WorkspaceAsset);
        Host.StepFor(0.5);
        var star = _editor.Node.FindChild<ConfigurableAssetPropertyControl_Favorite>()!;
        // The first button opens the choice of badges, the second picks one. The id of the
        // favourite joins the name of the preset and the badge, such as "Coral.RedStar".
        Press(star.Node.Find("Favorite/Button")!.Get<ClickReaction>()!);
        Press(star.Node.Find("RedStar/Button")!.Get<ClickReaction>()!);
        Assert.Equal([preset + ".RedStar"], Workspace.GetFavoritesPanel()!.PanelPresets!.Select(favorite => favorite.PresetId));
    }

    [Fact]
    public void A_level_without_bricks_is_refused_for_duels()
    {
        OpenNew();
        // The wall is placed like a brick but does not count as one, so the level is refused
        // although it is not empty.
        Stamp("Wall", (2, 5));
        Press(_editor.Controls.DuelButton);
        Assert.StartsWith("Your level has no bricks.", Alert);
    }

    [Fact]
    public void Scenery_can_be_moved_resized_and_turned_and_is_saved()
    {
        OpenNew();
        var preset = Workspace.GetToolPanel<DrawerPanel_Decorations>()!.PanelPresets!.First(one => one.name == "Sun");
        Spawn(preset);
        // The record changes along with the item, so it is fetched once and its values are read
        // again after each drag.
        var record = ((IDecorationAsset)Workspace.SelectedItem!.WorkspaceAsset!).Record;
        var middle = record.localPosition;
        Drag(middle, new(-100, 200));
        // The item keeps its distance to a finger that touches it off its centre.
        Assert.Equal(new Vector2(-100, 200), record.localPosition, (a, b) => (a - b).Length() < 0.1f);

        // The handle at the corner enlarges the item on both sides, and the one at the top turns it.
        var half = record.size.X / 2 + 9;
        Drag(record.localPosition + new Vector2(half, -half), record.localPosition + new Vector2(half + 40, -half - 40));
        Assert.True(record.size.X > 200 && record.size.X == record.size.Y, record.size.ToString());
        // The item has grown and its handles have moved out with it, so the distance is calculated
        // again.
        half = record.size.X / 2 + 9;
        // Pulling the upper handle round to the right side is a quarter turn clockwise, which is
        // -90 degrees. Two degrees of tolerance allow for the path of the finger.
        Drag(record.localPosition + new Vector2(0, half), record.localPosition + new Vector2(half, 0));
        Assert.Equal(-90, record.rotation, 2f);

        // If the editor noticed no change, this would be null, and the comparison after reopening
        // would fail.
        var built = _editor.HasUnsavedChanges() ? _editor.LabGameDetails!.GetGameConfigJson() : null;
        Reopen();
        Assert.False(_editor.HasUnsavedChanges());
        Assert.Equal(built, _editor.LabGameDetails!.GetGameConfigJson());
        // The preset of the item is stored too, so that the item can become a favourite.
        Assert.Equal("Sun", Workspace.GetAssetPreset(Workspace.SpawnedItems[0].WorkspaceAsset!.InstanceId)?.name);
    }

    [Fact]
    public void Favourites_are_saved_with_their_badges()
    {
        OpenNew();
        Stamp("Five hits", (2, 5));
        var brick = Workspace.SpawnedItems[0].WorkspaceAsset!;
        var preset = Workspace.GetAssetPreset(brick.InstanceId)!;
        Workspace.AddFavorite(preset.As(GameLabFavoriteIcon.RedStar, brick.GetConfigJson()));
        Workspace.AddFavorite(preset.As(GameLabFavoriteIcon.BlueStar, brick.GetConfigJson()));
        Reopen();
        var favorites = Workspace.GetFavoritesPanel()!.PanelPresets!;
        // The newest favourite comes first, and this order must survive saving.
        Assert.Equal(["Five hits.BlueStar", "Five hits.RedStar"], favorites.Select(favorite => favorite.PresetId));
        // The configuration of the favourite is restored too, not just its name and badge.
        Assert.Equal(5, ((BrickPreset)favorites[0]).config.hitBreakCount);
        Assert.False(_editor.HasUnsavedChanges());
    }

    /// <summary>
    /// A remix contains the favourites of another player, which may be invalid. Each preset and badge colour is loaded once.
    /// </summary>
    [Fact]
    public void Invalid_and_repeated_favourites_of_a_remix_are_dropped()
    {
        // Badges 7 to 106 do not exist and are dropped. 3 is the blue star and comes twice, so one
        // favourite remains of these 102 entries.
        var odd = Enumerable.Range(7, 100).Append(3).Append(3).Select(star => $$"""{"presetName":"Coral","favoriteBadgeIcon":{{star}}}""");
        // The badge is valid but the configuration cannot be read. The favourite is still kept as
        // "Mint.YellowStar".
        string[] unreadable = ["""{"presetName":"Mint","favoriteBadgeIcon":1,"presetJson":"{{"}"""];
        var record = new
        {
            key = "mine",
            assetId = Game,
            creatorId = StandIns.PlayerId,
            favoritePresetsJson = $"[{string.Join(',', odd.Concat(unreadable))}]",
        };
        Open(Json.Read<MinigameDetails>(Json.Write(record))!);
        Assert.Equal(
            ["Mint.YellowStar", "Coral.BlueStar"],
            Workspace.GetFavoritesPanel()!.PanelPresets!.Select(favorite => favorite.PresetId)
        );
    }

    /// <summary>The saved brick may have any size. Painting with a huge one used up all memory.</summary>
    [Fact]
    public void A_favourite_brick_with_a_huge_size_is_placed_normally()
    {
        OpenWithSaved("Coral", """{"xCount":2,"yCount":1,"sizeDelta":{"x":20000,"y":20000}}""");
        _editor.BrickSelectedAction(Workspace.GetFavoritesPanel()!.PanelPresets![0]);
        Stroke(12, 0, 5);
        // The counts of 2 and 1 cells decide, and the stored size of 20000 units is ignored. Six
        // columns therefore take three bricks.
        Assert.Equal("0,12:2x1 2,12:2x1 4,12:2x1", Level);
    }

    /// <summary>
    /// Each brick that adds balls shows three of them. Long configurations and huge assets of other games made such a level slow.
    /// </summary>
    [Theory]
    [InlineData("BB_Ball_Flat", 100_000)]
    [InlineData("CR_Boost", 0)]
    public void Bricks_limit_the_size_of_the_ball_that_they_show(string key, int spaces)
    {
        var art = new ConfigurableMinigameAssetInfo
        {
            key = key,
            configJson = """{"size":{"x":5000,"y":5000}}""" + new string(' ', spaces),
        };
        var bricks = new[] { new ConfigurableMinigameAssetInfo { key = BallMultiplierBrickObject.Key } };
        var game = new MinigameDetails { key = "mine", assetId = Game };
        game.ApplyTheme(new() { config = Json.Write(new { levelAssets = bricks, ballConfig = new { artAssetInfo = art } }) });
        Open(game);
        var brick = Assert.Single(Bricks);
        // The long text must not be copied into the brick, but some configuration has to be there.
        Assert.InRange(brick.WorkspaceAsset!.Info.configJson!.Length, 1, LevelLimits.Text);
        // Applies to every graphic of the brick, so the balls on it may not exceed two cells in
        // width either.
        Assert.All(brick.Node.FindChildren<Graphic>(true), part => Assert.InRange(part.Node.Box.Width, 0, 2 * Cell));
    }

    /// <summary>
    /// Otherwise the player could not find the brick, and a stroke, which checks the cells of all bricks, would never end.
    /// </summary>
    [Fact]
    public void A_brick_outside_the_field_is_moved_to_its_edge()
    {
        var game = new MinigameDetails
        {
            key = "mine",
            assetId = Game,
            creatorId = StandIns.PlayerId,
        };
        // The configuration of an item is JSON inside a JSON string, hence the escaped quotes. Its
        // y of 1e9 is far above the field.
        const string level = """{"levelAssets":[{"key":"BB_Brick_Normal","configJson":"{\"localPosition\":{\"x\":75,\"y\":1e9}}"}]}""";
        game.ApplyTheme(new() { config = level });
        Open(game);
        CloseDrawer();
        Stamp("Small coral");
        Stroke(12, 0, 1);
        // The last entry is the stored brick, pulled in from 1e9 to 19.5. The other two show that
        // the stroke ended normally.
        Assert.Equal("0,12:1x1 1,12:1x1 1,19.5:1x1", Level);
    }

    /// <summary>
    /// Opens a game that already has pictures. isChosen applies to icon and preview alike: true for
    /// pictures that the player picked, false for automatic ones, and null if the game does not
    /// say.
    /// </summary>
    private void OpenWith(string icon, string? preview = null, bool? isChosen = null) =>
        Open(
            new()
            {
                key = "mine",
                assetId = "brickbreaker",
                title = "Mine",
                iconUrl = icon,
                previewImageUrl = preview,
                iconIsChosen = isChosen,
                previewIsChosen = isChosen,
                creatorId = StandIns.PlayerId,
            }
        );

    [Theory]
    [InlineData(Taken, "new.png")]
    [InlineData(null, "brickbreaker.png")]
    public void A_game_is_saved_even_if_the_upload_of_its_pictures_fails(string? pictureHost, string icon)
    {
        OpenWith(icon: "brickbreaker.png");
        Stamp("Coral", (2, 5));
        using var surface = SKSurface.Create(new SKImageInfo(64, 64));
        // Gives the panel a picture to upload, so that the save has to contact the picture host.
        _editor.Controls.GameInfoPanel.SetTextureOptions([new(surface.Snapshot(), new(0.5f))]);
        _pictureHost = pictureHost;
        Press(_editor.Controls.SaveButton);
        Wait();
        // The level is stored as complete in both cases. After a failed upload it keeps its former
        // icon, and an alert tells the player.
        Assert.Equal((MinigameState.Complete, icon), (_stored!.state, _stored.iconUrl));
        Assert.Equal(pictureHost == null ? "Upload error.\nTry again later" : "", Alert);
    }

    /// <summary>A level with bricks can be published without a trial round.</summary>
    [Fact]
    public void A_level_without_a_trial_round_gets_a_picture_of_its_bricks()
    {
        OpenWith(icon: "brickbreaker.png");
        Stamp("Coral", (2, 15));
        Press(_editor.Controls.SaveButton);
        Wait();
        // No picture was offered here, so the uploaded one must have been made from the level. It
        // serves as icon and as preview.
        Assert.Equal(("new.png", "new.png"), (_stored!.iconUrl, _stored.previewImageUrl));
        // Large pictures would use up the player's storage after fifty levels.
        Assert.All(_sentPictures, size => Assert.InRange(size, 1, 100_000));
    }

    /// <summary>The awning above the game covers a fifth of the picture.</summary>
    [Theory]
    [InlineData(0, 19, 11, 9)]
    [InlineData(0, 19, 11, 0)]
    [InlineData(5, 19, 6, 18)]
    [InlineData(0, 3, 11, 2)]
    public void The_icon_of_a_level_shows_its_first_and_its_last_brick(int firstColumn, int firstRow, int lastColumn, int lastRow)
    {
        OpenNew();
        // The two bricks have different colours, and the cases put them at opposite ends of the
        // field. A crop that cuts off one of them loses its colour.
        Stamp("Gold", (firstColumn, firstRow));
        Stamp("Mint", (lastColumn, lastRow));
        Host.StepFor(1);
        var picture = ((BrickBreakerLevelSpawner)Workspace.LevelSpawner).PictureOfBricks()!;
        using var tile = SKBitmap.FromImage(GameIconCreatorBase.GenerateCroppedTexture(picture));
        Assert.True(Shows(Look.Gold) && Shows(Look.Mint));

        bool Shows(Rgba color)
        {
            // Starts a fifth down, below the part that the awning hides. Every second pixel is
            // enough to hit a brick.
            for (var y = tile.Height / 5; y < tile.Height; y += 2)
            {
                for (var x = 0; x < tile.Width; x += 2)
                {
                    // The colour must match exactly, so blurred or mixed pixels at an edge do not
                    // count as a visible brick.
                    if (tile.GetPixel(x, y) == color.ToSkColor())
                        return true;
                }
            }
            return false;
        }
    }

    /// <summary>This also holds when the editor was opened again, as for a remix or a copy.</summary>
    [Theory]
    [InlineData(true, "own.png")]
    [InlineData(null, "own.png")]
    [InlineData(false, "new.png")]
    public void Automatic_pictures_are_updated_with_the_level(bool? isChosen, string picture)
    {
        OpenWith(icon: "own.png", preview: "own.png", isChosen);
        Stamp("Coral", (2, 15));
        // Only automatic pictures, with false, are replaced by "new.png". With null the pictures
        // are treated like chosen ones, so that none of a player's own is overwritten.
        var saved = Reopen();
        Assert.Equal((picture, picture, isChosen), (saved.iconUrl, saved.previewImageUrl, saved.iconIsChosen));
        // Another upload would now give "newer.png", so the stored name tells whether one took
        // place.
        _pictureHost = Taken.Replace("new", "newer");
        Press(_editor.Controls.SaveButton);
        Wait();
        // The level has not changed, so the picture stays.
        Assert.Equal(picture, _stored!.iconUrl);
        // A real change of the level is needed for a new automatic picture. Chosen ones still
        // stay.
        Stamp("Coral", (6, 15));
        Press(_editor.Controls.SaveButton);
        Wait();
        Assert.Equal(isChosen == false ? "newer.png" : picture, _stored.previewImageUrl);
    }

    [Fact]
    public void A_chosen_icon_is_kept_until_its_upload_succeeds()
    {
        OpenWith(icon: "own.png", preview: "own.png");
        Stamp("Coral", (2, 5));
        using var surface = SKSurface.Create(new SKImageInfo(64, 64));
        var info = _editor.Controls.GameInfoPanel;
        info.SetTextureOptions([new(surface.Snapshot(), new(0.5f))]);
        Workspace.OpenToolPanel(info);
        Host.StepFor(0.5);
        // The pencil opens the choice of pictures, and the button pressed afterwards confirms one,
        // which makes it the chosen icon.
        Press(info.Node.FindChildren<ClickReaction>().First(click => click.Node.Name == MaterialIconKind.Pencil.ToString()));
        Host.StepFor(0.5);
        Press(info.Node.FindChildren<RaisedButton>().First(slab => slab.Text == "Use this picture").Click);
        Host.StepFor(0.5);

        _pictureHost = null;
        Press(_editor.Controls.ExitButton);
        Host.Tap(Screens.FindPanel<SaveChangesPopup>().Node, "Save");
        Wait();
        // The level itself was saved, but with the former icon, because the chosen one could not
        // be uploaded.
        Assert.Equal(("own.png", "Upload error.\nTry again later"), (_stored!.iconUrl, Alert));
        Host.Tap(Screens.CurrentPopup!.Node, "Close");
        Host.StepFor(1);
        // The player had asked to leave, yet the editor stays open and counts as unsaved, so the
        // chosen icon is not lost.
        Assert.True(_editor.ActiveAndEnabled && _editor.HasUnsavedChanges());

        _pictureHost = Taken;
        Press(_editor.Controls.SaveButton);
        Wait();
        // The next save uploads the same choice without asking again, marks it as chosen and
        // leaves nothing unsaved.
        Assert.Equal(("new.png", true, false), (_stored.iconUrl, _stored.iconIsChosen, _editor.HasUnsavedChanges()));
    }

    [Theory]
    [InlineData(0.5f, 0.5f, 0.5f, 25, 25)]
    [InlineData(0.95f, 0.5f, 0.5f, 50, 25)]
    [InlineData(0f, 1f, 0.2f, 0, 0)]
    public void The_crop_of_an_icon_stays_inside_its_picture(float x, float y, float size, int left, int top)
    {
        using var surface = SKSurface.Create(new SKImageInfo(100, 100));
        // Gives each pixel its own position as colour: red is the column and green the row. Plus
        // adds the two channels, so the lines drawn later do not erase the earlier ones.
        for (var i = 0; i < 100; i++)
        {
            using var column = new SKPaint { Color = new((byte)i, 0, 0), BlendMode = SKBlendMode.Plus };
            surface.Canvas.DrawRect(i, 0, 1, 100, column);
            using var row = new SKPaint { Color = new(0, (byte)i, 0), BlendMode = SKBlendMode.Plus };
            surface.Canvas.DrawRect(0, i, 100, 1, row);
        }
        // Centre and size are fractions of the picture, and y counts from the bottom. For x = 0.95
        // and size 0.5 the crop would start at 95 - 25 = 70, but it is pushed back to 50 to fit
        // into 100 pixels. For y = 1 it starts at the top, row 0.
        using var icon = GameIconCreatorBase.GenerateCroppedTexture(new(surface.Snapshot(), new(x, y), size));
        using var pixels = SKBitmap.FromImage(icon);
        // The first pixel of the crop names the place in the picture that it was taken from.
        var corner = pixels.GetPixel(0, 0);
        Assert.Equal(((int)(size * 100), left, top), (icon.Width, corner.Red, corner.Green));
    }
}
