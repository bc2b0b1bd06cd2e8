/*
 * Presses the Play button on a game's page and checks what opens: a tutorial, or a message that
 * names what is missing. Press opens the page, publishes the game if there is one and taps the
 * button; Tutorial then reads the titles of the open popup. The constructor waits for the game
 * manager, since the tests rely on its built-in games.
 */
namespace Velmora.Tests;

/// <summary>The Play button opens a tutorial before a round, or shows what is missing.</summary>
public sealed class PlaySoloTests : StageTests
{
    /// <summary>
    /// A fragment without outer braces, which Game appends after a comma to the other fields.
    /// </summary>
    private const string Page = """ "tutorialPages": [{ "title": "Own page", "imageUrl": "reflex-1.png" }] """;

    private readonly MiniGameManager _games;

    public PlaySoloTests()
    {
        _games = Main.Get<MiniGameManager>();
        Assert.True(Host.StepWhileWaiting(() => _games.initComplete));
    }

    protected override void Bind(Bindings bindings) => Player.Ready();

    private static MinigameDetails Game(string assetId, string more = "") =>
        Json.Read<MinigameDetails>(
            $$"""{ "key": "made", "assetId": "{{assetId}}", "status": "released", "title": "Made", "creatorId": "p7" {{(more.Length > 0 ? "," + more : "")}} }"""
        )!;

    private void Press(MinigameDetails? game)
    {
        var page = Screens.PushGeneric<GameDetailsPanel>(animate: false);
        Host.StepFor(0.5);
        if (game != null)
        {
            // The details are published before Setup, which finds the game by its key. With null
            // both are skipped and the page stays without a game.
            Signals.Fire(new MinigameDetailsUpdate { minigameList = [RLObject.FromJson(game.JSON)!] });
            page.Setup("made", MiniGameContext.Discover);
        }
        Host.Tap(page.Node.FindChild<PlaySoloButton>()!.Node);
        Host.StepFor(0.5);
    }

    private string[] Tutorial =>
        [
            .. Assert
                .IsType<TutorialSwipePopup>(Screens.CurrentPopup)
                .Node.FindChildren<TutorialSwipePage>()
                .Select(page => page.Node.FindChild<Label>()!.Text),
        ];

    [Fact]
    public void A_new_game_starts_with_its_own_tutorial_or_that_of_its_template()
    {
        Press(Game("reflex", Page));
        Assert.Equal(["Own page"], Tutorial);
        Screens.CurrentPopup!.Close(animated: false);
        // Both games have the key made, so the remembered tutorial has to go before the second one
        // is looked up.
        _games.TutorialInfo.Clear();
        Press(Game("reflex"));
        Assert.Equal(["The same?", "Not the same?"], Tutorial);
    }

    [Fact]
    public void Without_a_tutorial_no_round_starts_and_a_message_is_shown()
    {
        // Overwrites the template's details with ones that have no tutorial pages, so the fallback
        // finds nothing either.
        Signals.Fire(
            new MinigameDetailsUpdate
            {
                minigameList = [RLObject.FromJson("""{ "key": "reflex", "assetId": "reflex", "status": "released" }""")!],
            }
        );
        Press(Game("reflex"));
        Assert.Equal("Error: Failed to start Tutorial game made with asset id reflex Missing Tutorial Pages", Alert);
    }

    [Fact]
    public void Without_a_game_no_round_starts_and_a_message_is_shown()
    {
        Press(null);
        Assert.Equal("Error: Failed to start Solo Game\r\nMissing Game Info", Alert);
    }
}
