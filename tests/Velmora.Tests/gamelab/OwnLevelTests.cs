/*
 * Uploads one finished game through the request helpers of the base class, then walks the client
 * from the list of games to the editor and back to the server. The test makes the first attempt to
 * load the level fail, repeats it, renames the game and saves. Stored then asks the server for its
 * version, so the comparison with _level does not depend on what the editor holds in memory.
 */
namespace Velmora.Tests;

/// <summary>The list of the player's own games comes without their levels, which would take too long to load.</summary>
public sealed class OwnLevelTests : TwoPlayerTests
{
    private readonly string _level = StockGames.Level("brickbreaker-duck");

    protected override void Bind(Bindings bindings)
    {
        base.Bind(bindings);
        VelmoraPrefs.IsFirstTimeFor("GameLabIntroPopup");
        var made = Truth("GameLabRequest", "Create", ("templateId", "brickbreaker")).GetRLDataList("miniGameList")![0];
        var level = new RLRequestData().AddString("Easy", _level);
        Truth("GameLabRequest", "Save", ("key", made.GetString("key")), ("title", "Duck"), ("state", "Complete"), ("gameConfigs", level));
    }

    /// <summary>
    /// Sends a new List request on each read. Single also fails if saving has created a second game
    /// instead of changing the first.
    /// </summary>
    private MinigameDetails Stored =>
        Json.Read<MinigameDetails>(Truth("GameLabRequest", "List").GetRLDataList("miniGameList")!.Single().JSON)!;

    [Fact]
    public void A_listed_game_loads_its_level_before_editing()
    {
        var home = Screens.SetRootPanelGeneric<GameLabCreatePanel>(animate: false);
        Until(() => home.Node.FindChild<GameLabGameListItem>() != null);
        var listed = home.Node.FindChild<GameLabGameListItem>()!;
        // Without this, the bricks counted at the end could have come with the list.
        Assert.Null(listed.Data!.GetGameConfigJson());
        Host.StepFor(1);
        Host.Tap(listed.Node);
        Host.StepFor(1);
        var popup = Assert.IsType<CustomGamePopup>(Screens.CurrentPopup);

        // Kept so that the same popup can repeat its request once the server answers again.
        var server = Server.Answer;
        Server.Answer = _ => Reply.Lost;
        Host.Tap(popup.Node, "Edit");
        Until(() => Alert.Contains("Connection error"));
        Screens.CurrentPopup!.Close();
        Host.StepFor(1);
        Assert.Same(home, Screens.CurrentPanel);

        Server.Answer = server;
        Host.Tap(popup.Node, "Edit");
        Until(() => Screens.CurrentPanel is BrickBreakerGameLabPanel);
        var editor = (BrickBreakerGameLabPanel)Screens.CurrentPanel!;
        // Bricks must exist before the save, or the count would not match.
        Until(() => editor.Controls.Workspace.SpawnedItems.Count > 0);
        WaitFor(editor);
        editor.LabGameDetails!.title = "Big duck";
        editor.Save(null);
        WaitFor(editor);

        var stored = Stored;
        Assert.Equal("Big duck", stored.title);
        Assert.Equal(BricksIn(_level), BricksIn(stored.GetGameConfigJson()));
    }

    private static int BricksIn(string? level) =>
        MinigameDetails.DeserializeConfigJson<MG_brickBreaker.BrickBreakerConfig>(level).levelAssets.Count;

    /// <summary>
    /// Takes one step first, because a blocker that is not yet on would end the wait at once.
    /// </summary>
    private void WaitFor(GameLabBasePanel editor)
    {
        Host.Step();
        Until(() => !editor.Node.Find("Blocker")!.On);
    }
}
