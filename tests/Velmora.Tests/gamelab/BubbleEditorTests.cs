/*
 * Drives the bubble level editor as a finger would and checks the wall of placed bubbles. Tests
 * open a level, pick a colour, preset, tool or drawer panel, and then paint with Stroke or Tap,
 * which get their screen points from Place. The result is read from _editor.PlacedBubbles, as one
 * text in Wall or for a single cell through At. Cells are written as column/row; walls start in
 * row 23 at the top and grow towards row 0. Tests about saving look at the wall again after
 * Reopen.
 */
using System.Numerics;

namespace Velmora.Tests;

public sealed class BubbleEditorTests : LevelEditorTests<BubbleShooterGameLabPanel>
{
    protected override string Game => "bubbleshooter";

    /// <summary>
    /// Describes the wall in one line, such as "1/23 2/23:BombBubble"; a bubble whose type has the
    /// value 0 gets no suffix. Sorting by character code makes the text independent of the order of
    /// painting, but puts 10/23 before 2/23.
    /// </summary>
    private string Wall =>
        string.Join(
            ' ',
            _editor
                .PlacedBubbles.Select(entry => $"{entry.Key}{(entry.Value.BubbleType is 0 ? "" : ":" + entry.Value.BubbleType)}")
                .Order(StringComparer.Ordinal)
        );

    private IBubbleObject At(int column, int row) => _editor.PlacedBubbles[BubbleShooterHelper.BubbleKey(column, row)];

    /// <summary>
    /// Converts a cell to a finger position by way of the bubble layer and the level camera. The
    /// result holds only for the current view, which zooms as the wall grows, so ask for it right
    /// before use.
    /// </summary>
    private Vector2 Place(int column, int row)
    {
        var bubbles = ((BubbleShooterLevelSpawner)Workspace.LevelSpawner)._bubblesLayer;
        var place = WorldRoot.Of(bubbles).PlaceOf(bubbles) + _editor.Grid.GetLocalPositionBasedOnRowCol(column, row);
        return PointerSystem.ToScreen(Workspace.LevelCamera.ToScreen(place));
    }

    /// <summary>Moves the finger over the centres of these cells in one stroke.</summary>
    private void Stroke(params (int Column, int Row)[] cells)
    {
        // At least one cell is needed, since the first and the last one give the points of press
        // and release.
        Host.Pointers.PressAt(0, Place(cells[0].Column, cells[0].Row));
        Host.Step();
        foreach (var (column, row) in cells)
        {
            // The offset of (1, 1) makes this a real movement even for the first cell, where the
            // finger already rests. A Tap is a stroke of one cell and depends on that.
            Host.Pointers.MoveTo(0, Place(column, row) + new Vector2(1, 1));
            Host.Step(2);
        }
        Host.Pointers.ReleaseAt(0, Place(cells[^1].Column, cells[^1].Row));
        Host.StepFor(0.3);
    }

    private void Tap(int column, int row) => Stroke((column, row));

    private void Go<T>()
        where T : DrawerPanel
    {
        Workspace.OpenToolPanel<T>();
        Host.StepFor(0.8);
    }

    private void Choose(BubblePreset preset) => _editor.AssignStampingPreset(preset);

    private void Tool(string name) => Press(_editor.Node.Find("LowBar/Tools/" + name)!.Get<ClickReaction>()!);

    private void OpenWall()
    {
        OpenNew();
        Host.StepFor(0.8);
    }

    [Fact]
    public void The_warning_about_palettes_returns_with_their_panel()
    {
        const string warning = "Choosing a palette will replace your colors";
        OpenWall();
        Go<DrawerPanel_BubbleShooterSettings>();
        Assert.NotEqual(warning, Hint());
        Host.Tap(Workspace.Drawer.CurrentPanel!.Node, "Cool");
        Assert.Equal(warning, Hint());
        Go<DrawerPanel_BubbleShooterShooter>();
        Assert.NotEqual(warning, Hint());
        Go<DrawerPanel_BubbleShooterSettings>();
        Assert.Equal(warning, Hint());

        // A tip counts only while an OpacityGroup is found below its node. Otherwise the result is
        // empty, so that a text left in the tip is not mistaken for a shown warning.
        string Hint() => _editor.Controls.ToolTips is { Text: var text } tip && tip.Node.FindChild<OpacityGroup>() != null ? text : "";
    }

    /// <summary>A remix contains the saved bubbles of another player.</summary>
    [Fact]
    public void A_favourite_bubble_with_unreadable_colours_can_be_painted()
    {
        // The configJson is a lone opening brace, so the colours cannot be parsed. The bubble type
        // has to survive this, and the tap must still place a ShellBubble.
        OpenWithSaved(BubblePaints.Kinds[1].name, """{"bubbleObjectType":12,"artAssetInfo":{"key":"x","configJson":"{"}}""");
        Go<DrawerPanel_BubbleShooterFavorites>();
        Tap(3, 23);
        Assert.Equal("3/23:ShellBubble", Wall);
    }

    [Fact]
    public void A_stroke_paints_recolours_and_erases_bubbles()
    {
        OpenWall();
        // A fast stroke leaves no gaps.
        Stroke((1, 23), (9, 23));
        // The finger reported positions at columns 1 and 9 only; the editor has to fill in the
        // seven cells between them.
        Assert.Equal("1/23 2/23 3/23 4/23 5/23 6/23 7/23 8/23 9/23", Wall);
        _editor.ChangeBubbleColor(Look.Mint);
        Stroke((4, 23), (6, 23));
        // Columns 3 and 7 lie just outside the second stroke and keep coral, the colour in use
        // before another is chosen.
        Assert.Equal(
            (Look.Coral, Look.Mint, Look.Mint, Look.Coral),
            (At(3, 23).BubbleColor, At(4, 23).BubbleColor, At(6, 23).BubbleColor, At(7, 23).BubbleColor)
        );
        Choose(BubblePaints.Kinds[1]);
        Tap(2, 23);
        Tool("Eraser");
        Stroke((5, 23), (9, 23));
        Assert.Equal("1/23 2/23:ShellBubble 3/23 4/23", Wall);
    }

    public static TheoryData<string> Levels => [.. StockGames.PlayedBy("bubbleshooter")];

    /// <summary>
    /// Runs once for each listed stock level. Opening and storing a level must give the same data,
    /// otherwise just looking at it would alter it.
    /// </summary>
    [Theory, MemberData(nameof(Levels))]
    public void Opening_a_stock_level_does_not_change_it(string level)
    {
        OpenStock(level);
        StoresTheSame(Reopen());
    }

    /// <summary>The view zooms out for a taller wall, but must not do so during a stroke.</summary>
    [Fact]
    public void A_straight_stroke_stays_in_its_row()
    {
        OpenWall();
        // Builds a column of 11 bubbles from row 23 to row 13, so the stroke in row 12 makes the
        // wall taller.
        for (var row = 23; row > 12; row--)
            Tap(4, row);
        Host.StepFor(0.8);
        // Both ends are fixed as screen points before the stroke. Asking Place again on the way
        // would follow a zoom and hide the error this test looks for.
        var (from, to) = (Place(1, 12), Place(9, 12));
        Host.Pointers.PressAt(0, from);
        Host.Step();
        // Each of the 12 moves covers two thirds of a cell and is held for five steps, which
        // leaves time for an unwanted zoom to show.
        for (var i = 1; i <= 12; i++)
        {
            Host.Pointers.MoveTo(0, Vector2.Lerp(from, to, i / 12f));
            Host.Step(5);
        }
        Host.Pointers.ReleaseAt(0, to);
        Host.StepFor(0.5);
        Assert.Equal("1/12 2/12 3/12 4/12 5/12 6/12 7/12 8/12 9/12", string.Join(' ', Wall.Split(' ').Where(key => key.EndsWith("/12"))));
        // The column has 11 bubbles and the stroke adds 9. A bubble that slipped into another row
        // would change this count or the row above.
        Assert.Equal(20, _editor.PlacedBubbles.Count);
    }

    [Fact]
    public void Two_coloured_bubbles_and_scenery_are_saved()
    {
        OpenWall();
        Choose(BubblePaints.Kinds[3]);
        _editor.ChangeBubbleColor(Look.Mint);
        Tap(4, 23);
        _editor.ChangeBubbleColor(Look.Sky);
        Tap(5, 23);
        Go<DrawerPanel_BubbleShooterDecorations>();
        Spawn(Workspace.GetToolPanel<DrawerPanel_BubbleShooterDecorations>()!.PanelPresets!.First(one => one.name == "Rocket"));
        var item = Workspace.SelectedItem!;
        Assert.Equal("Rocket", Workspace.GetAssetPreset(item.WorkspaceAsset!.InstanceId)!.name);
        var saved = Reopen();
        // Choosing a colour moves the previous one to second place: Mint follows the initial
        // Coral, then Sky follows Mint. The bubble at 4/23 keeps its pair although Sky was chosen
        // later.
        Assert.Equal((Look.Mint, Look.Coral), (At(4, 23).BubbleColor, At(4, 23).SecondBubbleColor));
        Assert.Equal((Look.Sky, Look.Mint), (At(5, 23).BubbleColor, At(5, 23).SecondBubbleColor));
        Assert.Single(Workspace.SpawnedItems, thing => thing.WorkspaceAsset is IDecorationAsset);
        StoresTheSame(saved);
    }

    /// <summary>The lowest row and a free one below it must never be covered by the tools.</summary>
    [Theory]
    [InlineData(0.4)]
    [InlineData(0.1)]
    public void The_tools_never_cover_the_lowest_row_of_a_wall(double pause)
    {
        OpenWall();
        var tools = _editor.Node.Find("LowBar")!;
        for (var row = 23; row >= 0; row--)
        {
            // The check comes before the tap, so the free cell that is about to be painted must
            // already lie above the upper edge of the tools. Screen Y grows upwards here. With the
            // shorter pause, the next row is checked sooner after the wall has grown.
            Assert.True(
                Place(4, row).Y > PointerSystem.ToScreen(tools.ToWorld(new(0, tools.Box.Height))).Y,
                $"Row {row} lies under the tools"
            );
            Tap(4, row);
            Host.StepFor(pause);
        }
        Assert.Equal(24, _editor.PlacedBubbles.Count);
    }

    [Fact]
    public void Adding_or_removing_a_power_keeps_the_colour()
    {
        OpenWall();
        _editor.ChangeBubbleColor(Look.Sky);
        Stroke((1, 23), (3, 23));
        Go<DrawerPanel_BubbleShooterBubbles>();
        // No preset is chosen before this tap, so it uses the one that is active when the panel
        // opens, which gives a bomb.
        Tap(2, 23);
        Choose(BubblePaints.Harmful[1]);
        Tap(3, 23);
        Assert.Equal("1/23 2/23:BombBubble 3/23:ShotsStealerBubble", Wall);
        Assert.Equal(Look.Sky, At(2, 23).BubbleColor);
        // The same preset on the same bubble takes the power away again. The bubble itself stays,
        // and so does its Sky colour.
        Tap(3, 23);
        Assert.Equal("1/23 2/23:BombBubble 3/23", Wall);
        Assert.Equal(Look.Sky, At(3, 23).BubbleColor);
        // A tap on an empty cell changes nothing.
        Tap(6, 23);
        Assert.Equal(3, _editor.PlacedBubbles.Count);
    }

    /// <summary>A favourite bubble keeps its colours, also after the level was closed.</summary>
    [Fact]
    public void A_favourite_bubble_can_be_painted_after_reopening()
    {
        OpenWall();
        _editor.ChangeBubbleColor(Look.Sky);
        Go<DrawerPanel_BubbleShooterBubbles>();
        // Two presses are needed, first on "Favorite" and then on "YellowStar". After them the
        // editor is expected to switch to the favourites panel by itself.
        foreach (var star in (string[])["Favorite", "YellowStar"])
        {
            Press(Workspace.Drawer.CurrentPanel!.Node.Find("Keep/" + star)!.FindChildren<RaisedButton>().First().Click);
            Host.StepFor(0.6);
        }
        Host.StepFor(1);
        Assert.IsType<DrawerPanel_BubbleShooterFavorites>(Workspace.Drawer.CurrentPanel);
        Tap(4, 23);
        Reopen();
        // Gold tells the two sources of colour apart: the new bubbles must come out in the stored
        // Sky, not in the colour chosen last.
        _editor.ChangeBubbleColor(Look.Gold);
        Go<DrawerPanel_BubbleShooterFavorites>();
        Stroke((5, 23), (6, 23));
        Assert.Equal("4/23:BombBubble 5/23:BombBubble 6/23:BombBubble", Wall);
        Assert.Equal((Look.Sky, Look.Sky), (At(4, 23).BubbleColor, At(6, 23).BubbleColor));
    }

    [Fact]
    public void A_saved_wall_reopens_unchanged()
    {
        OpenWall();
        Stroke((1, 23), (9, 23));
        _editor.ChangeBubbleColor(Look.Gold);
        Choose(BubblePaints.Kinds[2]);
        Stroke((2, 22), (5, 22));
        Go<DrawerPanel_BubbleShooterBubbles>();
        Tap(4, 23);
        _editor.ChangeBubbleStyle("Candy");
        Host.StepFor(0.3);
        var wall = Wall;
        var saved = Reopen();
        Assert.Equal(wall, Wall);
        // Wall contains only cells and types, so a lost colour would go unnoticed without this
        // check.
        Assert.Equal(Look.Gold, At(3, 22).BubbleColor);
        StoresTheSame(saved);
    }

    [Fact]
    public void A_wall_that_cannot_be_played_is_refused_for_duels()
    {
        OpenWall();
        Refuses("Your level has no bubbles.");
        Tap(4, 23);
        // Rows 21 and 22 stay empty, so this bubble hangs free below the first one. Once it is
        // erased, a single bubble is left, and turning that into a power bubble leads to the third
        // refusal.
        Tap(4, 20);
        Refuses("Not all bubbles in your level are connected.");
        Assert.Contains("roof", _editor.Controls.ToolTips.Text);
        Tool("Eraser");
        Tap(4, 20);
        Go<DrawerPanel_BubbleShooterBubbles>();
        Tap(4, 23);
        Refuses("Your level only has Power Bubbles.");

        // A refusal opens a popup over the editor. Its "Add bubbles" button is pressed at the end
        // so that the next step can edit the wall again.
        void Refuses(string words)
        {
            Press(_editor.Controls.DuelButton);
            Assert.StartsWith(words, Alert);
            Host.StepFor(0.5);
            Press(Screens.CurrentPopup!.Node.FindChildren<RaisedButton>().First(slab => slab.Text == "Add bubbles").Click);
            Host.StepFor(1);
        }
    }

    [Fact]
    public void A_trial_round_does_not_change_a_wall()
    {
        var games = Main.Get<MiniGameManager>();
        Assert.True(Host.StepWhileWaiting(() => games.initComplete));
        // The answer is ignored; the call is made for its side effect only, and has to come before
        // the level is opened.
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
        Host.StepFor(0.8);
        Stroke((1, 23), (9, 23));
        Go<DrawerPanel_BubbleShooterBubbles>();
        Tap(4, 23);
        var wall = Wall;
        // A round must start with the 9 painted bubbles, and the wall in the editor is compared
        // with the text taken before the first round.
        TryThreeTimes<MG_BubbleShooter>(
            game => game.GamePlaying,
            game => Assert.Equal(9, game.PlacedBubbles.Count),
            1,
            () => Assert.Equal(wall, Wall)
        );
    }
}
