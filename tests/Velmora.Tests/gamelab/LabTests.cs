/*
 * Drives the Game Lab through its panels, its popups and GameLabManager while a fake server
 * answers. Replies to Game Lab requests come from the _answers table, which is read when a request
 * arrives, so a test can change the outcome between two steps. An action without an entry gets a
 * lost reply. OpenHome loads the player's games, so it comes before steps that look them up in
 * Lab.PlayerGames. Results appear as the host is stepped, which is why taps and requests are
 * followed by a step or a wait before the checks.
 */
namespace Velmora.Tests;

/// <summary>Tests the Game Lab outside the editors: creating, changing, copying and finding games.</summary>
public sealed class LabTests : StageTests
{
    private const string Theme = """{"totalLives":2}""";

    /// <summary>
    /// One game in each of three states. The home page is expected to list the Saved and the
    /// Published one, but not fresh, which is Modified.
    /// </summary>
    private readonly Dictionary<string, Reply> _answers = new()
    {
        ["List"] = Reply.With(
            new { miniGameList = new[] { Game("draft", "Saved"), Game("open", "Published"), Game("fresh", "Modified") } }
        ),
    };

    /// <summary>
    /// Builds a game in the shape of a server reply. It belongs to the player unless the key is
    /// "theirs", and without further arguments its remixHistory is an empty array.
    /// </summary>
    private static object Game(string key, string state, params string[] remixHistory) =>
        new
        {
            key,
            state,
            remixHistory,
            assetId = "brickbreaker",
            status = "released",
            title = key + " game",
            description = "",
            isRemixable = true,
            creatorId = key == "theirs" ? "p1" : StandIns.PlayerId,
            modified = "2026-12-01T10:00:00Z",
            created = "2026-12-01T10:00:00Z",
        };

    private static Reply One(string key, string state = "Modified") => Reply.With(new { miniGameList = new[] { Game(key, state) } });

    protected override void Bind(Bindings bindings)
    {
        Player.Ready();
        // Uses up the first-time flag so that the intro popup does not open; several tests check
        // which popup is on top.
        VelmoraPrefs.IsFirstTimeFor("GameLabIntroPopup");
        bindings.Instance(Substitute.For<IIQXPManager>());
        // Of the two templates only Bricks is offered to the player, because the other names a
        // game that this build does not have.
        bindings.Instance<IConfigLoader>(
            new StandInRecords()
                .With(() => VersionedMiniGameList.Shipped)
                .With(() =>
                    new List<GameLabTemplate>
                    {
                        new()
                        {
                            assetId = "brickbreaker",
                            name = "Bricks",
                            themes = [new() { name = "Sea", config = Theme }],
                        },
                        new() { assetId = "not-in-this-build", name = "Later" },
                    }
                )
        );
        Server.Answer = _ => Reply.With(new { });
        Server.On<LogEventRequest_GameLabRequest>(request => _answers.GetValueOrDefault(request.Action!, Reply.Lost));
    }

    private GameLabManager Lab => Main.Get<GameLabManager>();

    private List<LogEventRequest_GameLabRequest> Asked(string action) =>
        [.. Server.All<LogEventRequest_GameLabRequest>().Where(request => request.Action == action)];

    /// <summary>
    /// Steps the host until the task ends, because reading Result too early would block the thread
    /// that has to do the stepping. A failed task throws here, wrapped in an AggregateException.
    /// </summary>
    private T Await<T>(Task<T> task)
    {
        Assert.True(Host.StepWhileWaiting(() => task.IsCompleted));
        return task.Result;
    }

    /// <summary>
    /// The 0.6 seconds give the list time to load and a first popup time to open; some tests check
    /// for them straight after.
    /// </summary>
    private GameLabCreatePanel OpenHome()
    {
        var home = Screens.SetRootPanelGeneric<GameLabCreatePanel>(animate: false);
        Host.StepFor(0.6);
        return home;
    }

    /// <summary>
    /// Returns keys in the order shown, so "draft" and not "draft game". Tests that do not depend
    /// on the order sort them.
    /// </summary>
    private static List<string> Titles(GameLabCreatePanel home) =>
        [.. home.Node.FindChildren<GameLabGameListItem>().Select(item => item.Data!.key)];

    private void Press(Node below, string words) => Host.Tap(below, words);

    [Fact]
    public void The_Game_Lab_lists_saved_games_and_published_ones_on_a_second_tab()
    {
        var home = OpenHome();
        Assert.Equal(["draft", "open"], Titles(home).Order());

        home.Node.FindChildren<Toggle>()[1].IsOn = true;
        Host.StepFor(0.5);

        Assert.Equal(["open"], Titles(home));
        // With games in the list, the page must not open the popup that invites the player to make
        // one.
        Assert.Null(Screens.CurrentPopup);
    }

    /// <summary>Without a message the player would think that all games were deleted.</summary>
    [Fact]
    public void A_failed_list_of_games_can_be_loaded_again()
    {
        var games = _answers["List"];
        // Must be set before the page opens, as opening it asks for the list.
        _answers["List"] = Reply.Lost;
        var home = OpenHome();
        Assert.DoesNotContain("New game", home.Node.Texts());
        Assert.True(Host.StepUntil(() => home.Node.Texts().Contains("Try again"), 20));
        // After several failures the app retries less often.
        Host.StepFor(20);

        _answers["List"] = games;
        // By now the automatic retries are further apart, so a list that is back within half a
        // second points to the button.
        Press(home.Node, "Try again");
        Host.StepFor(0.5);

        Assert.Equal(["draft", "open"], Titles(home).Order());
    }

    [Fact]
    public void A_player_without_games_is_invited_to_make_one_unless_the_page_was_closed()
    {
        _answers["List"] = Reply.With(new { });
        Screens.SetRootPanelGeneric<GameLabCreatePanel>(animate: false);
        // Leaves the page after 0.1 seconds, before the popup is due. The invitation must not open
        // over the store afterwards.
        Host.StepFor(0.1);
        Screens.SetRootPanelGeneric<StorePanel>(animate: false);
        Host.StepFor(1);
        Assert.IsNotType<CreateGamePopup>(Screens.CurrentPopup);

        OpenHome();

        Assert.IsType<CreateGamePopup>(Screens.CurrentPopup);
    }

    /// <summary>A new game would replace the unsaved one.</summary>
    [Fact]
    public void An_unsaved_game_is_offered_before_a_new_one()
    {
        _answers["List"] = Reply.With(new { });
        // The list of games is empty as well, so both popups are due and their order matters: the
        // kept game first, and the new game only after the kept one was thrown away.
        Main.Get<UnsavedLevel>().Keep(new() { key = "lost", creatorId = StandIns.PlayerId });
        OpenHome();
        Host.StepFor(1);
        var offer = Assert.IsType<UnsavedLevelPopup>(Screens.CurrentPopup);
        Press(offer.Node, "Throw the changes away");
        Assert.True(Host.StepWhileWaiting(() => Screens.CurrentPopup is CreateGamePopup));
        Assert.False(Main.Get<UnsavedLevel>().IsThere);
    }

    /// <summary>An error while reading the level would also stop the popups that follow.</summary>
    [Theory]
    [InlineData("""{ "key": "lost", "title": { "en": "Towers" }, "releaseStatus": 1 }""", true)]
    [InlineData("""[{ "key": "lost" }]""", false)]
    public void An_unsaved_level_of_a_newer_version_is_offered_if_it_can_be_read(string level, bool isOffered)
    {
        // Writes the text straight to the store, since Keep takes a typed game and could not
        // produce these shapes. The first level has an object as its title but is still a JSON
        // object, so it can be offered. The second is an array, which cannot be read as a level.
        VelmoraPrefs.Store.Set($"keptCalls_level_{StandIns.PlayerId}", level);
        OpenHome();
        Host.StepFor(1);
        Assert.Equal(isOffered, Screens.CurrentPopup is UnsavedLevelPopup);
    }

    [Fact]
    public void A_new_game_opens_in_its_editor_with_its_theme_after_a_second()
    {
        _answers["List"] = Reply.With(new { });
        _answers["Create"] = One("new");
        OpenHome();
        var popup = Screens.CurrentPopup!.Node;
        Assert.Equal(["Bricks"], popup.FindChildren<GameTemplateListItem>().Select(item => item.Data!.name));
        Host.Tap(popup.FindChild<GameTemplateListItem>()!.Node);
        Host.StepFor(0.5);
        Press(popup, "Create Game");
        // Even with the reply at hand, the page must still be there after 0.8 seconds. The wait
        // below then covers the change to the editor.
        Host.StepFor(0.8);
        Assert.IsType<GameLabCreatePanel>(Screens.CurrentPanel);

        Assert.True(Host.StepWhileWaiting(() => Screens.CurrentPanel is GameLabBasePanel));

        var editor = (GameLabBasePanel)Screens.CurrentPanel!;
        // The reply to Create has no config, so the theme must come from the chosen template.
        Assert.Equal(("new", Theme), (editor.LabGameDetails!.key, editor.LabGameDetails.GetGameConfigJson()));
        Assert.Equal("GameLabCreatePanel", Asked("Create").Single().Params!.GetString("trackSource"));
        // A direct call names no source, which is sent as "Unknown". It makes the second Create
        // request, hence the index 1 below.
        Await(Lab.CreateGame("brickbreaker"));
        Assert.Equal("Unknown", Asked("Create")[1].Params!.GetString("trackSource"));
    }

    /// <summary>When a game is taken down, its page closes and could close the editor with it.</summary>
    [Fact]
    public void A_remix_opens_in_its_editor_after_the_page_of_the_game_closed()
    {
        _answers["Remix"] = One("copy");
        OpenHome();
        var popup = Screens.OpenPopup<RemixOrDuplicateToastPopup>();
        popup.Setup(VersionedMiniGameList.Shipped.miniGameList.Find(game => game.key == "brickbreaker-duck")!, null);
        Host.StepFor(0.5);
        Press(popup.Node, "Create Remix");

        // Both must hold at once: the editor is on top and the popup has gone. Alert serves as the
        // failure message, so a failed remix shows what the player was told.
        Assert.True(Host.StepUntil(() => Screens.CurrentPanel is GameLabBasePanel && Screens.CurrentPopup == null), Alert);

        Assert.Equal("copy", ((GameLabBasePanel)Screens.CurrentPanel!).LabGameDetails!.key);
    }

    [Fact]
    public void Retried_saves_have_the_same_id_until_one_succeeds()
    {
        OpenHome();
        var game = Lab.PlayerGames[0];
        // Four calls make six requests, so a failed call can send its request again by itself. The
        // first five requests, up to the first success, share one id. The last call is a new save
        // and gets another.
        foreach (var answer in new[] { Reply.Lost, Reply.Refused(), One(game.key), One(game.key) })
        {
            _answers["Save"] = answer;
            Await(Lab.SaveGame(game));
        }
        var ids = Asked("Save").Select(request => request.Params!.GetString("saveId")).ToArray();
        Assert.Equal(6, ids.Length);
        Assert.Single(ids[..5].Distinct());
        Assert.NotEqual(ids[0], ids[5]);
    }

    /// <summary>The popup stays open, so that the player can try again without typing the text again.</summary>
    [Theory]
    [InlineData("Create")]
    [InlineData("Remix")]
    [InlineData("Update")]
    [InlineData("Hide")]
    [InlineData("Create", "You have 200 games.")]
    [InlineData("Remix", "You have 200 games.")]
    [InlineData("Update", "Nobody could read this.")]
    [InlineData("Hide", "You have no such game.")]
    public void A_failed_or_refused_request_is_explained_and_can_be_retried(string action, string? refusal = null)
    {
        // Without a refusal the action has no entry in _answers, so its reply is lost. The same
        // steps thus cover both a lost reply and a refusal.
        if (refusal != null)
            _answers[action] = Reply.Refused(refusal);
        OpenHome();
        var game = Lab.PlayerGames.Find(game => game.key == "open")!;
        Popup popup;
        switch (action)
        {
            case "Create":
                var create = Screens.OpenPopup<CreateGamePopup>();
                popup = create;
                Host.StepFor(0.5);
                create.ShowThemesGroup(null);
                Host.Tap(popup.Node.FindChild<GameTemplateListItem>()!.Node);
                Host.StepFor(0.5);
                Press(popup.Node, "Create Game");
                break;
            case "Remix":
                popup = Screens.OpenPopup<RemixOrDuplicateToastPopup>();
                ((RemixOrDuplicateToastPopup)popup).Setup(
                    VersionedMiniGameList.Shipped.miniGameList.Find(g => g.key == "brickbreaker-duck")!,
                    null
                );
                Host.StepFor(0.5);
                Press(popup.Node, "Create Remix");
                break;
            default:
                popup = Screens.OpenPopup<UpdatePublishedGamePopup>();
                ((UpdatePublishedGamePopup)popup).Setup(game);
                Host.StepFor(0.5);
                // Update needs a change to save, so a toggle is switched off. For Hide the first
                // Delete only leads to a second one, which is pressed below to send the request.
                if (action == "Update")
                    popup.Node.FindChild<Toggle>()!.IsOn = false;
                else
                    Press(popup.Node, "Delete");
                Host.StepFor(0.5);
                Press(popup.Node, action == "Update" ? "Save" : "Delete");
                break;
        }
        // A refusal must be shown in the server's own words. A lost reply gives a general text,
        // and either of the two is accepted.
        string[] words = refusal != null ? [refusal] : ["could not be created", "unexpected error"];
        Assert.True(Host.StepUntil(() => words.Any(Alert.Contains), 5), Alert);

        // A retry would create a second game.
        if (action is "Create" or "Remix")
            Assert.Single(Asked(action));
        Host.StepFor(5);
        Assert.Equal("", Alert);
        Assert.IsType<GameLabCreatePanel>(Screens.CurrentPanel);
        if (action != "Create")
            Assert.Same(popup, Screens.CurrentPopup);
        // The game must still be listed after a failed Hide, as the server never confirmed it.
        Assert.Contains(Lab.PlayerGames, own => own.key == "open");
    }

    [Fact]
    public void The_warning_about_a_missing_title_appears_after_leaving_the_field()
    {
        OpenHome();
        var game = Lab.PlayerGames.Find(game => game.key == "open")!;
        // A generated title like this one counts as no title, so the field shows its placeholder
        // instead.
        game.title = "New_Bricks_94950";
        var popup = Screens.OpenPopup<UpdatePublishedGamePopup>();
        popup.Setup(game);
        Host.StepFor(0.5);
        var title = popup.Node.FindChild<InputField>()!;
        Assert.Equal("My new game", title.Placeholder!.Text);
        Host.Tap(title.Node);
        // Enter leaves the field while it is still empty, and only then does the placeholder turn
        // into the warning.
        Host.Press(Key.Enter);
        Host.StepFor(0.5);
        Assert.Equal("Missing title!", title.Placeholder.Text);
    }

    [Fact]
    public void A_published_game_is_listed_and_hiding_it_closes_its_page()
    {
        OpenHome();
        // Both replies carry the new state of the game, which was loaded as Saved: Published puts
        // it in this session's list, Hidden takes it out of PlayerGames.
        _answers["Publish"] = One("draft", "Published");
        _answers["Hide"] = One("draft", "Hidden");
        Assert.True(Await(Lab.PublishGame("draft", true)));
        Assert.Equal(MinigameState.Published, Lab.GamesPublishedThisSession.Single().state);
        Screens.PushGeneric<GameDetailsPanel>(animate: false).Setup("draft", MiniGameContext.Discover);
        Host.StepFor(0.5);

        Assert.True(Await(Lab.HidePublishedGame("draft")));
        Host.StepFor(0.5);

        Assert.IsNotType<GameDetailsPanel>(Screens.CurrentPanel);
        Assert.DoesNotContain(Lab.PlayerGames, game => game.key == "draft");
    }

    /// <summary>Games of other players are not in the catalogue that comes with the app.</summary>
    [Fact]
    public void Games_of_other_players_are_listed_until_they_are_taken_down()
    {
        OpenHome();
        Player.basicMinigameStats = new() { allTime = new() { roundCount = 9 } };
        Server.On<LogEventRequest_ListMinigameRequest>(
            Reply.With(
                new
                {
                    enabledLists = new[]
                    {
                        new
                        {
                            key = "MadeByPlayers",
                            displayName = "Made by players",
                            pageSize = 10,
                        },
                    },
                    SurfacingLists = new[]
                    {
                        new
                        {
                            key = "MadeByPlayers",
                            minigameKeys = new[] { "theirs", "nobodys" },
                            more = false,
                        },
                    },
                }
            )
        );
        // The surfacing list names two keys but only theirs is answered, so nobodys has no details
        // and is left out of the entries.
        Server.On<LogEventRequest_MinigameRequest>(One("theirs", "Published"));

        var (entries, _) = Await(Main.Get<MinigameSurfacingManager>().GetMinigameSurfacingList(new() { key = "MadeByPlayers" }, 10, 0));

        Assert.Equal(["theirs"], entries.Select(entry => entry.minigameDetails!.key));

        var games = Screens.SetRootPanelGeneric<PvpGameSelectorPanel>(animate: false);
        Host.StepFor(2);
        Host.Tap(games.Node.FindChildren<MiniGameSurfacingListItem_Default>().First(item => item.Data!.key == "theirs").Node);
        Host.StepFor(0.5);
        Assert.IsType<GameDetailsPanel>(Screens.CurrentPanel);

        // The maker takes the game down while the player looks at its page.
        Server.On<LogEventRequest_MinigameRequest>(One("theirs", "Hidden"));
        // The server already answers Hidden before the signal is fired, so a page that asks again
        // cannot get the published state back.
        Signals.Fire(new MinigameDetailsUpdate { minigameList = [new(RLObject.FromJson(Json.Write(Game("theirs", "Hidden")))!.BaseData)] });
        Host.StepFor(1);
        Assert.Same(games, Screens.CurrentPanel);
        Assert.StartsWith("This game is gone.", Alert);
        Assert.DoesNotContain(games.Node.FindChildren<MiniGameSurfacingListItem_Default>(), item => item.Data?.key == "theirs");
    }

    /// <summary>
    /// The history runs from the oldest game to the latest, and the badge takes the last one that
    /// is public. In the first case that is brickbreaker-castle. In the second, draft comes last
    /// but is only Saved, so the badge goes back to the duck. In the third the one original is
    /// hidden, so no name can be shown.
    /// </summary>
    [Theory]
    [InlineData("brickbreaker-duck,brickbreaker-castle", "Remix of Brick Castle")]
    [InlineData("brickbreaker-duck,draft", "Remix of Rubber Duck")]
    [InlineData("hidden", "deleted by user")]
    public void The_remix_badge_names_the_latest_public_original(string history, string words)
    {
        OpenHome();
        Signals.Fire(
            new MinigameDetailsUpdate
            {
                minigameList =
                [
                    new(RLObject.FromJson(Json.Write(Game("hidden", "Hidden")))!.BaseData),
                    new(RLObject.FromJson(Json.Write(Game("child", "Published", history.Split(','))))!.BaseData),
                ],
            }
        );
        var page = Screens.PushGeneric<GameDetailsPanel>(animate: false);
        page.Setup("child", MiniGameContext.Discover);
        Host.StepFor(0.5);

        Assert.Contains(page.Node.FindChild<PanelRemixParentWidget>()!.Node.FindChildren<Label>(), label => label.Text == words);
    }

    [Fact]
    public void The_remix_history_includes_hidden_and_deleted_games()
    {
        OpenHome();
        // The first history entry matches no known game, and the second is known but Hidden. Each
        // must appear with its own text instead of being skipped.
        Signals.Fire(
            new MinigameDetailsUpdate
            {
                minigameList =
                [
                    new(RLObject.FromJson(Json.Write(Game("hidden", "Hidden")))!.BaseData),
                    new(RLObject.FromJson(Json.Write(Game("child", "Published", "left with its maker", "hidden")))!.BaseData),
                ],
            }
        );
        var popup = Screens.OpenPopup<RemixHistoryToastPopup>();
        popup.Setup("child", null);
        Host.StepFor(1);
        Assert.Contains("This game is hidden", popup.Node.Texts());
        Assert.Contains("This game is gone.", popup.Node.Texts());
    }

    [Theory]
    [InlineData(0, "today")]
    [InlineData(2, "yesterday")]
    [InlineData(7, "7 days ago")]
    [InlineData(10, "1 week ago")]
    [InlineData(11, "2 weeks ago")]
    [InlineData(45, "2 months ago")]
    [InlineData(366, "1 year ago")]
    public void The_age_of_a_game_is_rounded(int days, string age)
    {
        var now = new DateTime(2026, 12, 23, 12, 0, 0, DateTimeKind.Utc);
        // The extra hour makes each age slightly more than the given days. 10 days and 1 hour are
        // about 1.43 weeks, rounded to 1; 11 days and 1 hour are about 1.58, rounded to 2.
        Assert.Equal(age, RemixHistoryListItem.Age(now.AddDays(-days).AddHours(-1), now));
    }
}
