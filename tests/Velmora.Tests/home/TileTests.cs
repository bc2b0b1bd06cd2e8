/*
 * Builds game tiles and a details page from a throwaway template, lets simulated time pass and
 * reads back what a player would see. The constructor waits until the game manager has loaded, so
 * tests can send details and look games up at once. Know sends a game's details as a signal, Make
 * puts a widget on a fresh node, and Texts and Shown reduce it to label texts and names of visible
 * parts. Picture addresses and preloading are tested without a tile.
 */
namespace Velmora.Tests;

/// <summary>All kinds of game tiles, which need only the key of a game.</summary>
public sealed class TileTests : StageTests
{
    private readonly MiniGameManager _games;

    public TileTests()
    {
        _games = Main.Get<MiniGameManager>();
        Assert.True(Host.StepWhileWaiting(() => _games.initComplete));
    }

    protected override void Bind(Bindings bindings)
    {
        // Whatever key is asked for, this one record comes back, so 500 is the best score that the
        // tournament test plays against: 499 stays below it and 500 reaches it.
        var record = Json.Read<PlayerMinigameInfo>("""{ "minigame": "reflex", "allTime": 500 }""");
        Player.Ready().GetPlayerMinigameInfo("").ReturnsForAnyArgs(record);
    }

    /// <summary>
    /// The widget is built inside the template, so it only exists once Instantiate runs. That is
    /// why the result of build is dropped and the component is looked up on the instance.
    /// </summary>
    private T Make<T>(Func<Node, T> build)
        where T : Component
    {
        Templates.Register(
            "Test/Tile",
            () =>
            {
                var node = new Node("Tile");
                node.Box.Size = new(600, 300);
                build(node);
                return node;
            }
        );
        return Main.Instantiate("Test/Tile")!.FindChild<T>()!;
    }

    /// <summary>
    /// The members are pasted in as raw JSON, so they must be whole name and value pairs without a
    /// trailing comma. The title equals the key, which is why tests expect the key as the text of a
    /// tile.
    /// </summary>
    private void Know(string key, string members) =>
        Signals.Fire(
            new MinigameDetailsUpdate
            {
                minigameList =
                [
                    RLObject.FromJson(
                        $$"""{ "key": "{{key}}", "assetId": "reflex", "status": "released", "title": "{{key}}", {{members}} }"""
                    )!,
                ],
            }
        );

    /// <summary>
    /// Labels that are switched off, or whose parent is, drop out, as do empty ones. The order of
    /// the labels is kept, so comparing with a list also checks their order.
    /// </summary>
    private static string[] Texts(Node node) =>
        [.. node.FindChildren<Label>().Where(label => label.Node.OnInTree && label.PlainText.Length > 0).Select(label => label.PlainText)];

    /// <summary>
    /// Without a creator, 9999 plays are only shown as fewer than 10k, while 48213 is shortened to
    /// 48.2K. With a creator even 7 is shown exactly, and 1 takes the singular. A remix history
    /// alone takes the Original mark away, as the last two rows show.
    /// </summary>
    [Theory]
    [InlineData("\"description\": \"A\"", 9999, "@zingoriginals", "<10k Plays", false)]
    [InlineData("\"description\": \"A\"", 48213, "@zingoriginals", "48.2K Plays", false)]
    [InlineData("\"creatorId\": \"p7\", \"state\": 3", 7, "@Guest", "7 Plays", true)]
    [InlineData("\"creatorId\": \"p7\", \"state\": 3, \"remixHistory\": [\"reflex\"]", 1, "@Guest", "1 Play", false)]
    public void The_page_of_a_game_shows_its_maker_and_number_of_plays(string members, int plays, string maker, string count, bool original)
    {
        Server.Answer = _ => $$"""{ "scriptData": { "details": { "playCount": {{plays}} } } }""";
        Know("game", members);
        var widget = Make(GameDetailsAdvancedWidget.On);
        widget.MiniGameKey = "game";
        Host.StepFor(1);
        var texts = Texts(widget.Node);
        Assert.Contains("by " + maker, texts);
        Assert.Contains(count, texts);
        Assert.Equal(original, texts.Contains("Original"));
    }

    [Fact]
    public void A_tile_shows_its_latest_game_until_it_is_hidden()
    {
        var tile = Make(node => MiniGameWidget.On<MiniGameWidget>(node, 168));
        Server.Answer = _ => null;
        // Both keys are set with no step between them, so the tile has to drop the first game and
        // show only the title of the second.
        tile.MiniGameKey = "unknown";
        tile.MiniGameKey = "counting";
        Host.StepFor(0.5);
        Assert.Equal(["Sheep Count"], Texts(tile.Node));
        // Hiding clears the key, so the tile comes back blank instead of showing its former game.
        tile.Node.On = false;
        Assert.Null(tile.MiniGameKey);
        tile.Node.On = true;
        Assert.Empty(Texts(tile.Node));
    }

    [Fact]
    public void A_store_tile_keeps_its_settings_until_it_returns_to_the_pool()
    {
        Know("made", "\"creatorId\": \"p7\"");
        var tile = Main.Get<MiniGameStoreWidget.Factory>().Create(null);
        tile.DisableCreatorIcon();
        tile.TitleColor = Look.Gold;
        // The second round shows that the missing maker line and the gold title survive being
        // switched off and on, not just the first filling.
        for (var i = 0; i < 2; i++)
        {
            tile.SetData(_games.MinigameDetails.Single(game => game.key == "made"));
            Host.StepFor(0.2);
            Assert.Equal(["made"], Texts(tile.Node));
            Assert.Equal(Look.Gold, tile.TitleColor);
            tile.Node.On = false;
            tile.Node.On = true;
        }
        // Disposing ends the settings: the next tile from the factory has its maker line and cream
        // title again.
        tile.Dispose();
        tile = Main.Get<MiniGameStoreWidget.Factory>().Create(null);
        tile.SetData(_games.MinigameDetails.Single(game => game.key == "made"));
        Host.StepFor(0.2);
        Assert.Equal(["made", "by @Guest"], Texts(tile.Node));
        Assert.Equal(Look.Cream, tile.TitleColor);
    }

    [Fact]
    public void The_next_tournament_game_starts_once_by_a_tap_or_automatically()
    {
        var tile = Make(node => MiniGameGridWidget.On(node));
        var started = 0;
        tile.MiniGameKey = "reflex";
        tile.ShowPlayButton(_ => started++);
        // The automatic start falls between 9.8 and 10.2 seconds, and it must come only once.
        Host.StepFor(9.8);
        Assert.Equal(0, started);
        Host.StepFor(0.4);
        Assert.Equal(1, started);

        tile.ShowPlayButton(_ => started++);
        tile.HandleClick();
        // Waiting longer than the automatic start shows that the tap cancelled it; otherwise the
        // count would be 3.
        Host.StepFor(11);
        Assert.Equal(2, started);

        tile.ShowMiniGameScore(499);
        Assert.DoesNotContain("Best", Shown(tile));
        tile.ShowMiniGameScore(500);
        Assert.Contains("Best", Shown(tile));
        Assert.Contains("500", Texts(tile.Node));

        // A first round without points gets no crown.
        tile.MiniGameKey = "made";
        tile.ShowMiniGameScore(0);
        Assert.DoesNotContain("Best", Shown(tile));
    }

    private static IEnumerable<string> Shown(Component tile) => tile.Node.Children.Where(part => part.On).Select(part => part.Name);

    /// <summary>
    /// The space is escaped but the slash stays, since it separates folders. A path that climbs out
    /// with dots or names its own host gives an empty address, without even the host in front.
    /// </summary>
    [Theory]
    [InlineData("a b/c.png", "a%20b/c.png")]
    [InlineData("../secret.png", "")]
    [InlineData("https://elsewhere.example/x.png", "")]
    public void Pictures_load_only_from_the_picture_host(string path, string expected)
    {
        var address = MinigameArt.Address(new Config { minigameIconURL = "https://host/" }, path);
        Assert.Equal(expected.Length == 0 ? "" : "https://host/" + expected, address);
    }

    [Fact]
    public void A_game_is_preloaded_with_its_listed_assets()
    {
        // Two of the entries have an odd shape or an unknown kind. They must not make the preload
        // fail.
        Know("made", """ "creatorId": "p7", "assetManifest": ["sound:click", "asset:Background_None", "no:such:piece", "other:x"] """);
        using var log = new LogLines();
        var load = _games.PreloadMinigameAssets("made");
        Assert.True(Host.StepWhileWaiting(() => load.IsCompleted));
        // IsCompleted is also true for a failed or cancelled task, so success is checked
        // separately.
        Assert.True(load.IsCompletedSuccessfully);
        Assert.Contains("Preload Complete: made", log.All);
    }
}
