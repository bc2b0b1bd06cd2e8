namespace Velmora.Tests;

public class DiscoveryTests : StageTests
{
    /// <summary>
    /// The quick list names five keys, but gone and league are filtered out, which leaves reflex,
    /// counting and reflex2. Its page size of 2 lets the row show just the first two.
    /// </summary>
    private const string Configuration = """
        { "scriptData": {
          "SurfacingLists": [
            { "key": "quick", "minigameKeys": ["reflex", "gone", "counting", "league", "reflex2"], "more": false },
            { "key": "featured", "minigameKeys": [], "more": false }],
          "enabledLists": [{ "key": "Favorites", "displayName": "Your favorites", "pageSize": 10, "subType": "x" }, { "key": "quick", "displayName": "Quick", "pageSize": 2 },
            { "key": "Stock", "displayName": "All games", "pageSize": 10 }],
          "enabledCategories": [{ "key": "ForYou", "displayName": "For you" }, { "key": "Favorites", "displayName": "Loved" },
            { "key": "g_numbers/easy/1", "displayName": "Numbers" }, { "key": "g_speed", "displayName": "Speed" }] } }
        """;

    /// <summary>
    /// Replies by list type, used up one for each request. A type without replies left gets null,
    /// which the lists treat as a failed request.
    /// </summary>
    private readonly Dictionary<string, Queue<string?>> _pages = [];
    private readonly List<string> _favorites = [];
    /// <summary>
    /// Three rounds are enough for the server's lists to appear; with two, just the built-in ones
    /// are shown.
    /// </summary>
    private readonly TimedMinigameStats _stats = new() { allTime = new BasicMinigameStats { roundCount = 3 } };
    private readonly MinigameSurfacingManager _lists;

    public DiscoveryTests()
    {
        Server.Answer = request =>
            request.GetString("type") switch
            {
                "All" => Configuration,
                { } type when _pages.TryGetValue(type, out var pages) && pages.Count > 0 => pages.Dequeue(),
                _ => null,
            };
        // The server has no games other than the built-in ones.
        Server.On<LogEventRequest_MinigameRequest>(request =>
            request.Action == "Details" ? Reply.With(new { }) : Server.Answer(RLObject.FromJson(request.JSONString)!)
        );
        var games = Main.Get<MiniGameManager>();
        _lists = Main.Get<MinigameSurfacingManager>();
        Assert.True(Host.StepWhileWaiting(() => games.initComplete));
        // The league game shares the asset of reflex but has its own key and a league lock. Pages
        // in the tests include it to prove that locked games are left out.
        Signals.Fire(
            new MinigameDetailsUpdate
            {
                minigameList =
                [
                    RLObject.FromJson(
                        """{ "key": "league", "assetId": "reflex", "status": "released", "unlockType": "league", "title": "Later" }"""
                    )!,
                ],
            }
        );
        Assert.True(Host.StepUntil(() => _lists.initComplete));
    }

    /// <summary>
    /// C# runs field initializers before the base constructor, so _stats and _favorites are already
    /// set even if that constructor calls this method.
    /// </summary>
    protected override void Bind(Bindings bindings)
    {
        Player.Ready().basicMinigameStats = _stats;
        Player.favMinigames().Returns(_favorites);
        Player.WhenForAnyArgs(player => player.RemoveFavoriteGame("")).Do(call => _favorites.Remove(call.Arg<string>()));
        bindings.Instance(Substitute.For<IIQXPManager>());
    }

    /// <summary>
    /// Replaces what was queued for the type, so replies left from before are dropped. A lone null
    /// would be taken as the array itself, not as one lost reply.
    /// </summary>
    private void Serve(string type, params string?[] replies) => _pages[type] = new(replies);

    /// <summary>
    /// The first list has another key and a game called wrong, so a reader that takes the first
    /// list instead of matching the key fails the tests.
    /// </summary>
    private static string Page(string type, bool more, string token, params string[] keys) =>
        $$"""{ "scriptData": { "SurfacingLists": [{ "key": "other", "minigameKeys": ["wrong"] }, { "key": "{{type}}", "minigameKeys": {{Json.Write(keys)}}, "more": {{(more ? "true" : "false")}}, "pagingToken": "{{token}}" }] } }""";

    private PvpGameSelectorPanel Open()
    {
        var panel = Screens.SetRootPanelGeneric<PvpGameSelectorPanel>(animate: false);
        Host.StepFor(1);
        return panel;
    }

    /// <summary>Taps the control that shows this text.</summary>
    private void Tap(Node within, string text)
    {
        // The last visible match is tapped when a text occurs more than once, and Last throws when
        // there is none. The step afterwards gives the page a second to react, which tests with a
        // server delay have to count in.
        Host.Tap(within.FindChildren<Label>().Last(label => label.Node.OnInTree && label.Text == text).Node);
        Host.StepFor(1);
    }

    private static string[] Games(Node within) =>
        [.. within.FindChildren<MiniGameSurfacingListItem_Default>().Where(item => item.Node.OnInTree).Select(item => item.Data!.key)];

    /// <summary>
    /// The request finishes only while the host steps, so reading Result before the loop could
    /// block for good.
    /// </summary>
    private List<SurfacingItemInfo> Read(MinigameSurfacingPool pool, int entries, int offset)
    {
        var page = pool.GetMinigameKeys(entries, offset);
        Assert.True(Host.StepUntil(() => page.IsCompleted));
        return page.Result;
    }

    [Fact]
    public void A_list_loads_page_by_page_and_continues_after_a_failure()
    {
        Serve(
            "x",
            Page("x", true, "t1", "reflex", "league", "counting"),
            """{ "error": { "reason": "busy" } }""",
            null,
            Page("x", false, "t2", "counting", "reflex2")
        );
        var pool = _lists.GetSurfacingPool("x", "sub");
        // The page has three keys, but league is locked, so two games come back.
        Assert.Equal(["reflex", "counting"], Read(pool, 3, 0).Select(item => item.key));
        Assert.Contains("\"subtype\":\"sub\"", Server.Asked[^1].Replace(" ", ""));
        // After an error or a lost reply the next call requests the same page again.
        Assert.Empty(Read(pool, 3, 3));
        Assert.Empty(Read(pool, 3, 3));
        Assert.False(pool.endOfData);
        // The page repeats counting, which the pool already holds, so reflex2 is the one new game.
        // The request still carries t1, because the two failures did not move the paging on.
        Assert.Equal(["reflex2"], Read(pool, 3, 3).Select(item => item.key));
        Assert.Contains("\"t1\"", Server.Asked[^1]);
        Assert.True(pool.endOfData);
        // Once the end is reached the pool answers from memory: asking for 50 gives the 3 known
        // games and no new request.
        var asked = Server.Asked.Count;
        Assert.Equal(3, Read(pool, 50, 0).Count);
        Assert.Equal(asked, Server.Asked.Count);
    }

    [Fact]
    public async Task The_key_of_a_list_decides_its_type()
    {
        var rows = await _lists.GetEnabledSurfacingListTypes();
        // Favorites and Stock are recognised by their keys, and quick falls to Remote. The sub
        // type is Default in all three rows, even for Favorites, which has "x" in the
        // configuration.
        Assert.Equal(
            [
                (MinigameSurfacingListType.Favorites, "Default"),
                (MinigameSurfacingListType.Remote, "Default"),
                (MinigameSurfacingListType.Stock, "Default"),
            ],
            rows.Select(list => (list.listType, list.subType))
        );
        // The key is g_numbers/easy/1. It is split at the first slash only, so the sub type keeps
        // its own slash.
        var numbers = (await _lists.GetEnabledCategories())[2];
        Assert.Equal((MinigameSurfacingListType.Genre, "g_numbers", "easy/1"), (numbers.listType, numbers.key, numbers.subType));
    }

    [Fact]
    public void A_row_opens_its_full_list_and_back_returns_to_the_rows()
    {
        var panel = Open();
        // The player has no favorites here, so both the row and the tab for them are hidden
        // although the configuration enables them.
        Assert.DoesNotContain("Your favorites", panel.Node.Texts());
        Assert.DoesNotContain("Loved", panel.Node.Texts());
        var quick = panel.SpawnedSurfacingLists.Single(row => row.ListData!.key == "quick");
        Assert.Equal(["reflex", "counting"], Games(quick.Node));

        Tap(quick.Node, "See all");
        Assert.Equal(["reflex", "counting", "reflex2"], Games(panel.Node));
        panel.OnClick_Back();
        Host.StepFor(1);
        Assert.Contains("All games", panel.Node.Texts());

        Tap(quick.Node, "Sheep Count");
        Assert.IsType<GameDetailsPanel>(Screens.CurrentPanel);
    }

    [Fact]
    public void Reopening_the_page_shows_newly_published_games()
    {
        Assert.Equal(["reflex", "counting"], Games(Open().SpawnedSurfacingLists.Single(row => row.ListData!.key == "quick").Node));
        // The first request after the wait is lost and the second one brings the new list, which
        // matches the two passes of the loop below.
        Serve("quick", null, Page("quick", false, "", "whichsign", "reflex"));
        Screens.SetRootPanelGeneric<GameDetailsPanel>(animate: false);
        Host.StepFor(121);
        // After a failed request the old list stays.
        foreach (var games in new[] { new[] { "reflex", "counting" }, ["whichsign", "reflex"] })
        {
            // The passes are one second apart, against 121 seconds before the loop, so the second
            // opening must ask again soon after a failure instead of waiting as long as after a
            // success.
            var row = Open().SpawnedSurfacingLists.Single(row => row.ListData!.key == "quick");
            Assert.Equal(games, Games(row.Node));
            Screens.SetRootPanelGeneric<GameDetailsPanel>(animate: false);
            Host.StepFor(1);
        }
    }

    [Fact]
    public void New_players_see_only_built_in_lists()
    {
        _stats.allTime.roundCount = 2;
        var panel = Open();
        Assert.DoesNotContain("Quick", panel.Node.Texts());
        // Texts before the last built-in row are skipped, so the hint has to stand below that row.
        Assert.Equal(
            "There is more to come",
            panel.Node.Texts().SkipWhile(text => text != "All games").First(text => text.StartsWith("There"))
        );
        _stats.allTime.roundCount = 3;
        // The signal makes the open page read the round count again; the page is not reopened.
        Signals.Fire(new MinigameListUpdateSignal());
        Host.StepFor(1);
        Assert.Contains("Quick", panel.Node.Texts());
        Assert.DoesNotContain("There is more to come", panel.Node.Texts());
    }

    [Fact]
    public void A_failed_category_can_be_retried_and_keeps_its_tab()
    {
        var panel = Open();
        Serve("g_speed", null, Page("g_speed", false, "", "reflex2"));
        Tap(panel.Node, "Speed");
        Assert.Empty(Games(panel.Node));
        Tap(panel.Node, "Try again");
        Assert.Equal(["reflex2"], Games(panel.Node));
        // No reply is queued any more, so a fresh request would fail. The games have to survive
        // the update.
        Signals.Fire(new MinigameListUpdateSignal());
        Host.StepFor(1);
        Assert.Equal(["reflex2"], Games(panel.Node));
        // With the favorites tab hidden, the tabs are For you at 0, Numbers at 1 and Speed at 2.
        Assert.Equal(2, panel.Node.FindChildren<PillTabController>().First(tabs => tabs.Node.Name == "Tabs").SelectedTabIndex);
    }

    [Fact]
    public void A_refused_leaderboard_is_not_shown_as_empty()
    {
        var page = Screens.SetRootPanelGeneric<GameDetailsPanel>(animate: false);
        page.Setup("reflex", MiniGameContext.Discover);
        Host.StepFor(1);
        // The default answer for the leaderboard is null, a failure. The text for an empty board
        // may appear only after a reply that really has no records.
        Assert.DoesNotContain("The board is empty", page.Node.Texts());
        Server.Answer = _ => """{ "scriptData": { "leaderboard": { "records": [] } } }""";
        Tap(page.Node, "Try again");
        Assert.Contains("The board is empty", page.Node.Texts());
    }

    [Fact]
    public void A_failed_leaderboard_loads_after_the_reconnect()
    {
        var page = Screens.SetRootPanelGeneric<GameDetailsPanel>(animate: false);
        page.Setup("reflex", MiniGameContext.Discover);
        Host.StepFor(1);
        Server.Answer = _ => """{ "scriptData": { "leaderboard": { "records": [] } } }""";
        // The new answer must be in place before the reconnect, since the reload starts from it
        // and nothing is tapped.
        Server.ComeBack();
        Host.StepFor(1);
        Assert.Contains("The board is empty", page.Node.Texts());
    }

    [Fact]
    public void An_open_page_updates_its_counters_and_keeps_the_players_like()
    {
        // With three dollar signs only triple braces insert a value, so the JSON can keep its own
        // braces, even two in a row.
        static string State(int likes, int plays, string scores) =>
            $$$"""
                { "scriptData": {
                  "details": { "likeCount": {{{likes}}}, "playCount": {{{plays}}} }, "leaderboard": { "records": [{{{scores}}}] } } }
                """;
        Server.Answer = _ => State(20, 0, "");
        var page = Screens.SetRootPanelGeneric<GameDetailsPanel>(animate: false);
        page.Setup("reflex", MiniGameContext.Discover);
        Host.StepFor(1);
        Tap(page.Node, "20");
        Assert.Contains("21", page.Node.Texts());
        Assert.Contains("The board is empty", page.Node.Texts());
        // A lost refresh must leave the shown numbers alone, including the like that was just
        // added.
        Server.Answer = _ => Reply.Lost;
        Host.StepFor(160);
        Assert.Contains("21", page.Node.Texts());
        // The server's 30 does not count the player's like, so the page shows 30 + 1 = 31. The
        // page asks by itself within the 160 seconds.
        Server.Answer = _ => State(30, 1, """{ "ownerId": "amara", "score": 4870 }""");
        Host.StepFor(160);
        Assert.Contains("31", page.Node.Texts());
        Assert.Contains("4,870", page.Node.Texts());
    }

    [Fact]
    public void A_late_reply_is_not_shown_in_another_list()
    {
        var panel = Open();
        Serve("g_numbers", Page("g_numbers", false, "", "whichsign"));
        Serve("g_speed", Page("g_speed", false, "", "reflex2"));
        // The delay is set after Open so that it holds back just the two tab requests. Each Tap
        // takes 1 second, so after the next 1.5 seconds Speed has waited 3.5 and its reply is in,
        // while Numbers has waited 2.5. The list must still be empty then; at 4 seconds Numbers
        // has its games.
        Server.Delay = 3;
        Tap(panel.Node, "Speed");
        Tap(panel.Node, "Numbers");
        Host.StepFor(1.5);
        Assert.Empty(Games(panel.Node));
        Host.StepFor(1.5);
        Assert.Equal(["whichsign"], Games(panel.Node));
    }

    [Fact]
    public void Returning_to_a_tab_waits_for_its_running_request()
    {
        var panel = Open();
        Serve("g_speed", Page("g_speed", false, "", "reflex2"));
        // The three taps take 3 seconds, so the first request is still running when the tab is
        // opened again. Four more seconds pass the delay of 5, and the one request must have
        // served both visits.
        Server.Delay = 5;
        Tap(panel.Node, "Speed");
        Tap(panel.Node, "For you");
        Tap(panel.Node, "Speed");
        Assert.DoesNotContain("Try again", panel.Node.Texts());
        Host.StepFor(4);
        Assert.Equal(["reflex2"], Games(panel.Node));
        Assert.Single(Server.Asked, json => json.Contains("g_speed"));
    }

    [Fact]
    public void A_long_list_loads_more_without_repeats_and_keeps_its_scroll_position()
    {
        string[] keys = [.. Enumerable.Range(0, 36).Select(i => "game" + i)];
        Signals.Fire(
            new MinigameDetailsUpdate
            {
                minigameList =
                [
                    .. keys.Select(key =>
                        RLObject.FromJson(
                            $$"""{ "key": "{{key}}", "assetId": "reflex", "status": "released", "unlockType": "free", "title": "{{key}}" }"""
                        )!
                    ),
                ],
            }
        );
        var panel = Open();
        // The first page has a locked game, so the offset of the second page is one lower.
        Serve("g_speed", Page("g_speed", true, "20", [.. keys[..19], "league"]), Page("g_speed", false, "", keys[19..]));
        Tap(panel.Node, "Speed");
        var list = panel.Node.FindChildren<MiniGameSurfacingList_Full>().Single();
        // The first page has 20 keys, game0 to game18 and the locked league, so 19 games are
        // listed.
        Assert.Equal(keys[..19], list.Data!.Select(item => item.key));
        for (var i = 0; i < 4; i++)
        {
            Host.Drag(new(375, 400), new(375, 1200));
            Host.StepFor(1);
        }
        // The drags bring in the second page with the other 17 games: 19 + 17 = 36, each once and
        // in order.
        Assert.Equal(keys, list.Data!.Select(item => item.key));

        list.ScrollRect!.Position = new(0, 0.4f);
        Host.StepFor(1);
        // The place is read after a step, so the comparison uses where the list came to rest. The
        // range check rules out the two ends, where a lost position could go unnoticed.
        var place = list.ScrollRect.Position.Y;
        Assert.InRange(place, 0.3f, 0.5f);
        Screens.PushGeneric<GameDetailsPanel>(animate: false);
        Host.StepFor(1);
        Screens.Pop();
        Host.StepFor(2);
        Assert.Equal(place, list.ScrollRect.Position.Y, 0.02);
    }

    [Fact]
    public void Removing_the_last_favorite_hides_its_row()
    {
        // The favorite must exist before the page opens, or there would be no tab for it to tap.
        _favorites.Add("counting");
        var panel = Open();
        Tap(panel.Node, "Loved");
        Tap(panel.Node, "Edit");
        // In edit mode a tap removes the game instead of opening its details.
        Tap(panel.Node, "Sheep Count");
        Assert.Empty(_favorites);
        Assert.Contains("No games here yet", panel.Node.Texts());
        Tap(panel.Node, "For you");
        Assert.DoesNotContain("Your favorites", panel.Node.Texts());
    }

    /// <summary>
    /// The row has room for 4 games. With 3 there is space left for the create button; with 4 it is
    /// full and gets the link.
    /// </summary>
    [Theory]
    [InlineData(3, true, false)]
    [InlineData(4, false, true)]
    public void The_players_games_end_with_a_create_button_or_a_link_to_all(int count, bool create, bool seeAll)
    {
        // Makes one game more than count. Only own0 gets state 0, the mark of a game that was
        // never saved, and a higher number means a later change. For 3 the row must therefore list
        // own3, own2, own1.
        Signals.Fire(
            new MinigameDetailsUpdate
            {
                minigameList =
                [
                    .. Enumerable
                        .Range(0, count + 1)
                        .Select(i =>
                            RLObject.FromJson(
                                $$"""{ "key": "own{{i}}", "assetId": "reflex", "status": "released", "title": "Own {{i}}", "creatorId": "{{StandIns.PlayerId}}", "state": {{Math.Min(i, 1)}}, "modified": "2026-01-0{{i + 1}}T00:00:00Z" }"""
                            )!
                        ),
                ],
            }
        );
        // The configuration has no list of this type, so the row is created and set up by hand on
        // the open page.
        var row = Main.Get<MiniGameSurfacingList_Partial.Factory>().Create(Open().Node);
        row.Init(
            new()
            {
                key = "MyCreations",
                displayName = "Yours",
                listType = MinigameSurfacingListType.MyCreations,
                pageSize = 4,
            },
            (_, _) => { }
        );
        Host.StepFor(1);
        // Newest first, without games that were never saved.
        Assert.Equal(Enumerable.Range(1, count).Reverse().Select(i => "own" + i), row.FullData.Select(item => item.key));
        Assert.Equal((create, seeAll), (row.Node.Texts().Contains("New game"), row.Node.Texts().Contains("See all")));
    }

    [Fact]
    public void The_rows_keep_their_scroll_position()
    {
        var panel = Open();
        var rows = panel.Node.FindChildren<ScrollView>().First(view => view.Node.Name == "Rows");
        // A low window, so that there is something to scroll.
        rows.Node.At(0, 208, 750, 300);
        Host.Drag(new(0, 300), new(0, 540));
        Host.StepFor(1);
        var place = rows.Offset.Y;
        Assert.True(place > 50);
        panel.SpawnedSurfacingLists[^1].ScrollRect!.Offset = new(200, 0);
        Screens.PushGeneric<GameDetailsPanel>(animate: false);
        Host.StepFor(0.5);
        Screens.Pop();
        Host.StepFor(1);
        Assert.Equal((200, place), Offsets());
        // The update may rebuild the rows, and both the vertical and the sideways position must
        // outlast it. Offsets looks up the last row anew at each call for that reason.
        Signals.Fire(new MinigameListUpdateSignal());
        Host.StepFor(1);
        Assert.Equal((200, place), Offsets());

        (float, float) Offsets() => (MathF.Round(panel.SpawnedSurfacingLists[^1].ScrollRect!.Offset.X), rows.Offset.Y);
    }

    [Theory]
    [InlineData(true)]
    [InlineData(false)]
    public void The_first_games_are_shown_from_the_first_frame_with_a_hint(bool isFirstPage)
    {
        _stats.allTime!.roundCount = 0;
        Serve("FTUE", Page("FTUE", false, "", "reflex", "counting", "reflex2"));
        // In the second case another panel is the root before, so the page replaces it instead of
        // being the first one.
        if (!isFirstPage)
            Screens.SetRootPanelGeneric<SignupPanel>(animate: false);
        var panel = Screens.SetRootPanelGeneric<PvpGameSelectorPanel>();
        panel.ShowFirstGames();
        for (var frame = 0; frame < 60; frame++)
        {
            // The check comes before the step, so even the state right after ShowFirstGames is
            // covered, with no frame in which the normal rows show.
            Assert.Contains("Made By Us", panel.Node.Texts());
            Assert.DoesNotContain("All games", panel.Node.Texts());
            Host.Step();
        }
        Assert.Equal(["reflex", "counting", "reflex2"], Games(panel.Node));
        Assert.Contains("Where do we start?", panel.Node.Texts());
    }

    [Fact]
    public void Picking_a_genre_opens_its_tab()
    {
        var panel = Open();
        Serve("g_numbers", Page("g_numbers", false, "", "whichsign"));
        // A tag that fits no category must do no harm. The tag easy is found in the sub type of
        // g_numbers/easy/1, and the request then goes out for g_numbers.
        panel.OnClick_PickGenre(new() { tag = "nothing" });
        panel.OnClick_PickGenre(new() { tag = "easy" });
        Host.StepFor(1);
        Assert.Equal(["whichsign"], Games(panel.Node));
    }

    [Fact]
    public void As_home_screen_the_page_has_a_goals_tab_and_the_other_tabs_still_work()
    {
        // The cohort is set before the page opens, so the page is built with the goals tab.
        Main.Get<ExperimentManager>().SetPlayerExperimentCohorts(RLObject.FromJson("""{"HomePageSwap":"Swap"}"""));
        _favorites.Add("reflex");
        var panel = Open();
        Serve("g_numbers", Page("g_numbers", false, "", "whichsign"));
        Serve("g_speed", Page("g_speed", false, "", "reflex2"));
        Tap(panel.Node, "Numbers");
        Assert.Equal(["whichsign"], Games(panel.Node));
        // The key alone is enough to find the tab, even with the additional goals tab in the row.
        panel.SetupSeeAll(new() { key = "g_speed" });
        Host.StepFor(1);
        Assert.Equal(["reflex2"], Games(panel.Node));
        Tap(panel.Node, "Goals");
        Assert.IsType<AchievementsPanel>(Screens.CurrentPanel);
    }

    [Fact]
    public void Picking_a_game_for_the_first_duel_hides_other_buttons_until_the_first_touch()
    {
        _stats.allTime!.roundCount = 2;
        Screens.SetRootPanelGeneric<GameDetailsPanel>(animate: false);
        var panel = Screens.PushGeneric<PvpGameSelectorPanel>(animate: false);
        // Nodes that are off are searched too, because the button is expected to be hidden when
        // the wait below ends.
        var back = panel
            .Node.FindChildren<RaisedButton>(inactiveToo: true)
            .Last(slab => slab.Sign?.Kind == Material.Icons.MaterialIconKind.ChevronLeft);
        Assert.True(Host.StepUntil(() => panel.FirstGame != null && !back.Node.On));
        // The press is in a corner: the touch itself brings the button back, without a tap on a
        // certain control.
        Host.Pointers.PressAt(PointerSystem.Mouse, new(5, 5));
        Host.StepFor(0.1);
        Assert.True(back.Node.On);
    }

    [Fact]
    public void The_game_of_a_link_is_played_before_others_are_shown()
    {
        // A player without rounds who arrives by a link sees no way to other games until the
        // linked one has been played.
        _stats.allTime!.roundCount = 0;
        Player.iq = 1;
        Main.Get<ISocial>().SetLoginContext("""{"deep_link_value":"reflex"}""", fromLink: true);
        Host.StepFor(1);
        var page = Screens.SetRootPanelGeneric<GameDetailsPanel>(animate: false);
        page.Setup("reflex", MiniGameContext.Discover);
        Host.StepFor(1);
        Assert.DoesNotContain("More games", page.Node.Texts());
        // Opening the same link again must not leave the page.
        Main.Add<PopupListener>(new Node("Listener"));
        Main.Get<ISocial>().SetLoginContext("""{"deep_link_value":"reflex"}""", fromLink: true);
        Host.StepFor(1);
        Tap(page.Node, "Play");
        // The tutorial comes first.
        Assert.IsType<TutorialSwipePopup>(Screens.CurrentPopup).Close(animated: false);
        Host.StepFor(1);
        Assert.IsType<DeepLinkGameController>(Screens.CurrentPanel);
        Screens.Pop();
        Host.StepFor(1);
        Tap(page.Node, "More games");
        Assert.IsType<PvpGameSelectorPanel>(Screens.CurrentPanel);
        // Leaving for the other games uses up the link, so it cannot lead the player back later.
        Assert.Null(Main.Get<ISocial>().LoginContext);
    }

    [Fact]
    public void A_locked_game_tells_how_to_unlock_it()
    {
        var panel = Open();
        // Only the key is passed; the league lock comes from the details published in the
        // constructor.
        panel.MinigameSelected(new MinigameDetails { key = "league" }, new());
        Host.StepFor(1);
        Assert.Equal("This game unlocks in Leagues", Alert);
        Assert.Same(panel, Screens.CurrentPanel);
    }
}
