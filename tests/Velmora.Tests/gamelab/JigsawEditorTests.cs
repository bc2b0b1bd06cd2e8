/*
 * Opens the jigsaw editor on a config string, works its panels by tapping, and checks the picture
 * list, the pieces on the board and the stored game. OpenWith waits until the pieces of a stock
 * picture have settled, so later counts and taps do not race the tweens. The fake web connection
 * refuses downloads but accepts uploads, so a player's own picture can be chosen here but makes no
 * pieces. Pictures, Pieces and Puzzle read the current editor at each use.
 */
using System.Net;
using WebClient = Engine.WebClient;

namespace Velmora.Tests;

public sealed class JigsawEditorTests : LevelEditorTests<JigsawPuzzleGameLabPanel>
{
    /// <summary>
    /// Two entries without the enclosing brackets, so a test can use them as a whole imageList or
    /// add a third picture after them.
    /// </summary>
    private const string Stock = """{"fileName":"harbour","isCustom":false},{"fileName":"toy-shop","isCustom":false}""";

    private sealed class Web : HttpMessageHandler
    {
        /// <summary>
        /// A GET fails with 404, so pictures cannot be downloaded. Any other method succeeds with
        /// an upload result whose url ends in new.png, the name later expected as iconUrl.
        /// </summary>
        protected override Task<HttpResponseMessage> SendAsync(HttpRequestMessage request, CancellationToken cancel) =>
            Task.FromResult(
                request.Method == HttpMethod.Get
                    ? new HttpResponseMessage(HttpStatusCode.NotFound)
                    : new(HttpStatusCode.OK)
                    {
                        Content = new StringContent("""{"url":"http://images.invalid/new.png","version":7,"public_id":"Icons/new"}"""),
                    }
            );
    }

    protected override string Game => "jigsawpuzzle";

    protected override void Bind(Bindings bindings)
    {
        base.Bind(bindings);
        // Gives the player's library one picture, dog, which the picker test finds after the two
        // stock names.
        Server.On<LogEventRequest_AssetLibraryRequest>(_ =>
            Reply.With(
                new
                {
                    playerAssets = new object[]
                    {
                        new
                        {
                            id = "dog",
                            assetType = "Image",
                            fileName = "dog",
                            created = "2026-01-01T10:00:00.000Z",
                        },
                    },
                }
            )
        );
        bindings.Instance(new WebClient(new Web()));
    }

    private DrawerPanel_JigsawPuzzleImages Pictures => _editor.Controls.GameLabDrawer.GetPanel<DrawerPanel_JigsawPuzzleImages>()!;
    /// <summary>
    /// Searches the node tree and builds a new list at each read, so a condition that polls
    /// Pieces.Count sees pieces come and go.
    /// </summary>
    private List<PicturePiece> Pieces => [.. _editor.Node.FindChildren<PicturePiece>()];
    /// <summary>
    /// Marks the player's own pictures with a star: a stock toy-shop and an own dog give "toy-shop
    /// dog*".
    /// </summary>
    private string Puzzle => string.Join(' ', _editor.CurrentPuzzleImages.Select(image => image.fileName + (image.isCustom ? "*" : "")));

    private void OpenWith(string config)
    {
        var game = new MinigameDetails
        {
            key = "mine",
            assetId = Game,
            title = "Mine",
            creatorId = StandIns.PlayerId,
            iconUrl = "jigsawpuzzle.png",
            cellColor = "FFFFFF",
        };
        game.ApplyTheme(new() { config = config });
        Open(game);
        WaitForPieces();
    }

    /// <summary>The player's own pictures cannot be loaded in this test, so they make no pieces.</summary>
    private void WaitForPieces() =>
        Assert.True(
            Host.StepWhileWaiting(() =>
                _editor.CurrentPuzzleImage is not { isCustom: false } || Pieces.Count > 0 && !Tweens.Any(Pieces[^1].Node)
            )
        );

    /// <summary>
    /// Finds the first label with exactly this text and taps the ClickReaction above it in the
    /// tree. If no label matches, First throws and the test fails at the tap.
    /// </summary>
    private void Tap(Component panel, string word)
    {
        Host.Tap(panel.Node.FindChildren<Label>().First(label => label.Text == word).Node.FindParent<ClickReaction>()!.Node);
        Host.StepFor(0.5);
    }

    [Fact]
    public void A_saved_puzzle_reopens_unchanged()
    {
        OpenWith($$"""{"timer":120,"imageList":[{{Stock}},{"fileName":"night-parade","isCustom":false}]}""");
        // The config names no puzzleDimensions, so the editor falls back to 3 by 3.
        Assert.Equal(9, Pieces.Count);
        _editor.Controls.Workspace.OpenToolPanel<DrawerPanel_JigsawPuzzleSettings>();
        Host.StepFor(0.5);
        var settings = _editor.Controls.GameLabDrawer.GetPanel<DrawerPanel_JigsawPuzzleSettings>()!;
        Tap(settings, "16");
        // The label 16 is a number of pieces, while the config stores the length of a side, so
        // this choice is checked below as puzzleDimensions 4.
        Assert.True(Host.StepWhileWaiting(() => Pieces.Count == 16));
        // The corner piece is turned, not cut again.
        var corner = Pieces[3];
        Host.Tap(settings.Node.Find("Turn")!);
        Host.StepFor(1);
        Assert.Equal((corner, 90f), (Pieces[3], corner.Node.Angle));
        _editor.UpdateBoardColorPreview("#2A2F7A");
        _editor.UpdateGradientPreview(StockGradients.Gradients.First());

        var saved = Reopen();
        var level = saved.GetGameConfig<MG_JigsawPuzzle.JigsawPuzzleConfig>();
        Assert.Equal((4, true, 120f, "harbour toy-shop night-parade"), (level.puzzleDimensions, level.rotatePieces, level.timer, Puzzle));
        Assert.Equal(MinigameState.Complete, saved.state);
        StoresTheSame(saved);
    }

    [Fact]
    public void Own_pictures_can_be_mixed_with_stock_pictures()
    {
        OpenWith($$"""{"imageList":[{{Stock}}]}""");
        Workspace.OpenToolPanel(Pictures);
        Host.StepFor(0.5);
        // The taps toggle, so the two passes undo each other. Starting from harbour and toy-shop,
        // the first adds dog and drops harbour; the second drops dog and adds harbour. Two
        // pictures are selected each time, so the button reads "Use these 2" in both passes.
        for (var time = 0; time < 2; time++)
        {
            Tap(Pictures, "Edit");
            var library = Pictures.Node.FindChild<CustomImageList_AssetLibrary>()!;
            Assert.Equal(["harbour", "toy-shop", "dog"], library.Data!);
            Host.Tap(library.GetListItemForData("dog")!.Node);
            Host.Tap(library.GetListItemForData("harbour")!.Node);
            Tap(Pictures, "Use these 2");
            Assert.Equal(time == 0 ? "toy-shop dog*" : "toy-shop harbour", Puzzle);
        }
        Assert.Equal("harbour", _editor.CurrentPuzzleImage!.fileName);
    }

    [Fact]
    public void A_puzzle_needs_three_pictures_to_be_published()
    {
        // Two pictures are one short of the three needed, so both the duel and the publish button
        // must raise an alert.
        OpenWith($$"""{"imageList":[{{Stock}}]}""");
        Press(_editor.Controls.DuelButton);
        Assert.StartsWith("Your puzzle has no images.", Alert);
        Screens.CurrentPopup!.Close();
        Host.StepFor(1);
        // The alert must lead to the player's library, not to the list of the puzzle's own pictures.
        Press(_editor.Controls.PublishButton);
        Tap(Assert.IsType<GameLabAlertPopup>(Screens.CurrentPopup), "Add Images");
        Host.StepFor(1);
        Assert.Equal((null, GameLabDrawer.DrawerMode.Full), (Screens.CurrentPopup, Workspace.Drawer.GetDrawerMode()));
        Pictures.OnCloseClicked();
        Host.StepFor(1);

        _editor.UpdatePuzzleImagePreview([.. _editor.CurrentPuzzleImages, new ModImage { fileName = "market-street" }]);
        Press(_editor.Controls.SaveButton);
        Wait();
        // The icon uses the colour of the board.
        Assert.Equal(("new.png", "", "FFFFFF"), (_stored!.iconUrl, _stored.previewImageUrl, _stored.cellColor));
        Press(_editor.Controls.PublishButton);
        Assert.True(
            Host.StepWhileWaiting(() => Pictures.Node.FindParent<GameLabDrawer>()!.GetDrawerMode() == GameLabDrawer.DrawerMode.Full)
        );
    }

    [Fact]
    public void Closing_an_unchanged_puzzle_left_for_later_asks_nothing()
    {
        OpenWith($$"""{"imageList":[{{Stock}},{"fileName":"night-parade","isCustom":false}]}""");
        _editor.UpdateBoardColorPreview("#2A2F7A");
        Press(_editor.Controls.ExitButton);
        Host.Tap(Screens.FindPanel<SaveChangesPopup>().Node, "Finish it later");
        Host.StepFor(0.5);
        // Reopens the kept copy, which already holds the new board colour. The editor therefore
        // starts from that colour and has no change to ask about.
        Open(Main.Get<UnsavedLevel>().Game!);
        WaitForPieces();
        Press(_editor.Controls.ExitButton);
        Assert.NotSame(_editor, Screens.CurrentPanel);
        Assert.True(Main.Get<UnsavedLevel>().IsThere);
    }

    public static TheoryData<string> Levels => [.. StockGames.PlayedBy("jigsawpuzzle").Skip(1)];

    [Theory, MemberData(nameof(Levels))]
    public void Opening_a_stock_level_does_not_change_it(string level)
    {
        OpenStock(level);
        StoresTheSame(Reopen());
    }

    /// <summary>
    /// The expected values are the picture names and the number of pieces. In the second case the
    /// null entry is dropped and 99999 is limited to a side of 7, which gives 49 pieces. The third
    /// keeps its picture in the list but makes no pieces, as the download fails.
    /// </summary>
    [Theory]
    [InlineData("""{"imageList":[{"fileName":"harbour","isCustom":false},{"fileName":"Random_1","isCustom":false}]}""", "", 0)]
    [InlineData("""{"puzzleDimensions":99999,"imageList":[null,{"fileName":"harbour","isCustom":false}]}""", "harbour", 49)]
    [InlineData("""{"imageList":[{"fileName":"lost","isCustom":true}]}""", "lost*", 0)]
    [InlineData("""{"puzzleDimensions":-3,"imageList":[]}""", "", 0)]
    [InlineData("""{"puzzleDimensions":"many","gradient":7,"boardColor":[],"imageList":{"a":1}}""", "", 0)]
    [InlineData("""{"imageList":[{},{"fileName":7,"isCustom":"?"}]}""", "", 0)]
    public void A_puzzle_with_an_invalid_configuration_still_opens(string config, string puzzle, int pieces)
    {
        OpenWith(config);
        Host.StepFor(1);
        // Pictures with empty names would still be joined with a space between them; Trim makes
        // that equal to an empty list.
        Assert.Equal((puzzle, pieces), (Puzzle.Trim(), Pieces.Count));
    }

    [Fact]
    public void A_trial_round_keeps_the_puzzle_and_its_selected_picture()
    {
        // Called for its effect only, as the result is dropped: the intro popup counts as seen and
        // does not get in the way.
        VelmoraPrefs.IsFirstTimeFor("GameLabIntroPopup");
        Assert.True(Host.StepWhileWaiting(() => Main.Get<MiniGameManager>().initComplete));
        OpenWith($$"""{"imageList":[{{Stock}}]}""");
        _editor.LabGameDetails!.key = Game;
        Workspace.OpenToolPanel(Pictures);
        Host.StepFor(0.5);
        var list = Pictures.Node.FindChild<CustomImageList>()!;
        Host.Tap(list.GetListItemForData("harbour")!.Node);
        WaitForPieces();
        // The round builds its own tiles, 9 for the default 3 by 3. The last callback checks that
        // the editor still has its current picture, list and selection.
        TryThreeTimes<MG_JigsawPuzzle>(
            game => game.GamePlaying,
            game => Assert.Equal(9, game.PuzzleTiles.Count),
            0.5,
            () =>
            {
                Assert.Equal("harbour", _editor.CurrentPuzzleImage?.fileName);
                Assert.Equal(["harbour", "toy-shop"], list.Data!);
                Assert.Equal(["harbour"], list.SelectedData);
            }
        );
    }
}
