/*
 * Covers following, blocking, follower lists, player search, profile pages and opened links,
 * against scripted replies. The constructor registers handlers that read _follow and _block at
 * each request, so a test can switch from success to refusal midway. Tests act through ISocial or
 * by tapping panels, step time so that replies arrive, and then check the player objects, the
 * visible texts or the recorded requests. Several set Server.Delay to make an action overlap with
 * a reply still on its way.
 */
namespace Velmora.Tests;

/// <summary>Following, blocking and links. Late replies must not appear on another player's page.</summary>
public sealed class FriendsTests : StageTests
{
    private readonly ISocial _social;
    private Reply _follow = Reply.With(new { }),
        _block = Reply.With(new { blockList = new[] { "amara" } });

    public FriendsTests()
    {
        _social = Main.Get<ISocial>();
        // Only amara and kofi have profiles, and only if the request names them. The markup in the
        // display name is deliberate: a label that interpreted it would no longer show the name as
        // written.
        Server.On<LogEventRequest_PlayerProfiles>(request =>
            Reply.With(
                new
                {
                    profiles = new[] { "amara", "kofi" }
                        .Where(id => request.JSONString.Contains(id))
                        .Select(id => new
                        {
                            id,
                            displayName = $"<size=90>{id}",
                            country = "gh",
                            iq = 7,
                            followers = 2,
                        }),
                }
            )
        );
        Server.On<LogEventRequest_UpdateFavoritePlayers>(_ => _follow);
        Server.On<LogEventRequest_BlockListRequest>(_ => _block);
    }

    protected override void Bind(Bindings bindings) => Player.Ready().iq = 9;

    private Player Get(string id) => Main.Get<PlayerManager>().Get(id)!;

    private IEnumerable<string> Follows() =>
        Server.All<LogEventRequest_UpdateFavoritePlayers>().Select(request => (string)request.JSONData["action"]!);

    [Fact]
    public void After_quick_taps_the_last_choice_counts()
    {
        Server.Delay = 0.5;
        _social.AddFavoritePlayerId("amara");
        // The flag changes before the reply arrives, so the button can react at once.
        Assert.True(Get("amara").isFavorite);
        _social.RemoveFavoritePlayerId("amara");
        _social.AddFavoritePlayerId("amara");
        _social.RemoveFavoritePlayerId("amara");
        Host.StepFor(3);

        // Four taps cause two requests. The first "add" is already on its way when the others
        // follow, so only the final choice is sent after it and the two in between cancel out.
        Assert.Equal(["add", "remove"], Follows());
        Assert.Empty(_social.playerFavorites);
        Assert.False(Get("amara").isFavorite);
    }

    /// <summary>Each of the maker's messages brings a new copy of the profile.</summary>
    [Fact]
    public void New_profile_data_keeps_the_scroll_position_of_the_games()
    {
        Assert.True(Host.StepWhileWaiting(() => Main.Get<MiniGameManager>().initComplete));
        var games = Main.Get<MiniGameManager>().MinigamesForGrid().Take(40).Select(game => game.key).ToList();
        var amara = Get("amara");
        Tell();
        var profile = Screens.SetRootPanelGeneric<FullPlayerProfilePanel>(animate: false);
        profile.Player = amara;
        profile.FocusCreations();
        Host.StepFor(1);
        Tell();
        // Inactive lists are searched too, because the profile has several of these and only the
        // one in Published mode matters.
        var list = profile
            .Node.FindChildren<MiniGameProfileList>(inactiveToo: true)
            .Single(list => list._listMode == MiniGameProfileList.ListMode.Published);
        Assert.True(Host.StepUntil(() => Tiles().Count == games.Count));
        // Keeps the tile objects themselves. Comparing them later shows that unchanged data did
        // not rebuild the list, which equal titles alone would not prove.
        var (scroll, tiles) = (list.Node.FindParent<ScrollView>()!, Tiles());
        scroll.Offset = new(0, 600);
        for (var i = 0; i < 5; i++)
        {
            Tell();
            Host.Step();
        }
        Host.StepFor(1);
        Assert.Equal(600, scroll.Offset.Y);
        Assert.Equal(tiles, Tiles());
        // Games that were added or removed since are updated.
        games.RemoveAt(0);
        Tell();
        Assert.True(Host.StepUntil(() => Tiles().Count == games.Count));

        // Sends the current content of games in a new object each time, so the client cannot tell
        // by the object whether anything changed. Removing a game before the call makes the next
        // profile one shorter.
        void Tell() => amara.UpdateWithProfileResponse(new RLRequestData().AddStringList("publishedGameIds", games), null);
        List<MiniGameStoreWidget> Tiles() => [.. list.Node.FindChildren<MiniGameStoreWidget>()];
    }

    [Fact]
    public void The_follow_button_is_reset_after_a_refusal()
    {
        _follow = Reply.Refused();
        var list = OpenFollowers("kofi", "amara");
        Host.Tap(list.Node, "Follow");
        Host.StepFor(0.2);
        Assert.Equal("refused", Alert);
        Assert.Contains("Follow", list.Node.Texts());
        Assert.Empty(_social.playerFavorites);
    }

    [Fact]
    public void A_failed_search_is_not_shown_as_empty()
    {
        Server.On<LogEventRequest_RequestPVPMatches>(Reply.Lost);
        var page = Screens.SetRootPanelGeneric<BrowserPanel>(animate: false).Node;
        Host.StepFor(1);
        // A lost reply says nothing about who is there, so the page must offer another try instead
        // of claiming that nobody was found.
        Assert.Contains("Try again", page.Texts());
        Assert.DoesNotContain("Nobody like that is here", page.Texts());

        Server.On<LogEventRequest_RequestPVPMatches>(Reply.With(new { matches = new[] { "amara", "kofi" } }));
        Host.Tap(page, "Try again");
        Host.StepFor(1);
        Assert.DoesNotContain("Try again", page.Texts());
        Assert.True(page.FindChildren<PlayerProfileCard>().Exists(card => card.player?.velmoraID == "amara"));
    }

    [Fact]
    public void Known_players_are_shown_after_one_request_at_most()
    {
        Server.On<LogEventRequest_RequestPVPMatches>(Reply.With(new { matches = Enumerable.Range(0, 9).Select(i => $"p{i}") }));
        for (var visit = 1; visit <= 3; visit++)
        {
            // On the last visit the search can no longer succeed, so players can appear only if
            // they were kept from earlier visits.
            if (visit == 3)
                Server.On<LogEventRequest_RequestPVPMatches>(Reply.Lost);
            var page = Screens.SetRootPanelGeneric<BrowserPanel>(animate: false).Node;
            Host.StepFor(1);
            Assert.True(page.FindChildren<PlayerProfileCard>().Exists(card => card.player != null), $"Visit {visit} shows nobody");
            // The total may grow by at most one request per visit.
            Assert.InRange(Server.All<LogEventRequest_RequestPVPMatches>().Count, 1, visit);
            Screens.SetRootPanelGeneric<SocialPanel>(animate: false);
        }
    }

    [Fact]
    public void A_player_counts_as_blocked_only_after_the_server_has_agreed()
    {
        var amara = Get("amara");
        _block = Reply.Refused();
        var popup = Screens.OpenPopup<ChatBlockerPopup>();
        popup.Player = amara;
        Host.StepFor(0.5);
        popup.Node.FindChild<Toggle>()!.Click();
        Host.Tap(popup.Node, "Done");
        Host.StepFor(0.1);
        // The refusal came after the toggle and "Done", so neither may have marked Amara as
        // blocked in advance.
        Assert.False(amara.IsChatGeneralBlocked);
        // The player must know that the block has failed.
        Assert.Equal("refused", Alert);

        _social.AddFavoritePlayerId("amara");
        Host.StepFor(0.1);
        _block = Reply.With(new { blockList = new[] { "amara" } });
        (amara.newMessageCount, Player.newMessageCount) = (2, 5);
        _social.BlockPlayer("amara", true, "Rude");
        Host.StepFor(0.1);
        Assert.True(amara.chatBlocked && amara.chatBanned);
        // Amara's 2 unread messages leave the total with her: 5 - 2 = 3. Otherwise the badge would
        // count messages from a blocked player.
        Assert.Equal(3, Player.newMessageCount);
        // Blocking keeps the follow, because unblocking would not restore it.
        Assert.Equal(["amara"], _social.playerFavorites);
        _social.UnblockPlayer("amara");
        Host.StepFor(0.1);
        Assert.False(amara.IsChatGeneralBlocked);
    }

    /// <summary>
    /// Only the player named by of gets the given ids; others get an empty list. This lets a test
    /// tell whose list is on the page.
    /// </summary>
    private FollowListPanel OpenFollowers(string of, params string[] ids)
    {
        Server.On<LogEventRequest_GetSocialList>(request =>
            Reply.With(new { socialIds = (string)request.JSONData["targetId"]! == of ? ids : [] })
        );
        var panel = Screens.SetRootPanelGeneric<FollowListPanel>(animate: false);
        panel.Init(of, FollowListType.FOLLOWERS);
        Host.StepFor(0.5);
        return panel;
    }

    [Fact]
    public void A_late_list_is_not_shown_for_another_player()
    {
        var panel = OpenFollowers("kofi", "amara", "kofi");
        Server.Delay = 1;
        // This second request for Kofi takes a second. Amara's immediate, empty list overtakes it.
        panel.Init("kofi", FollowListType.FOLLOWERS);
        Host.StepFor(0.5);
        Server.Delay = 0;
        panel.Init("amara", FollowListType.FOLLOWERS);
        Host.StepFor(2);

        // Her profile says 2 followers, so the 0 comes from her own empty list. Kofi's late list
        // has two entries and would set it back to 2.
        Assert.Equal(0, Get("amara").followers);
        Assert.Contains("Nobody here yet", panel.Node.Texts());
    }

    [Fact]
    public void Names_of_players_are_not_read_as_markup()
    {
        var panel = OpenFollowers("kofi", "amara");
        Assert.Contains("<size=90>amara", panel.Node.Texts());
        // Finding the raw text is not enough, so each label that contains it must also have rich
        // text turned off.
        Assert.All(panel.Node.FindChildren<Label>().Where(label => label.Text.Contains("<size")), label => Assert.False(label.Rich));
    }

    /// <summary>
    /// The rows cover text that is not JSON, a player in af_sub1, a player in deep_link_sub2 next
    /// to an unknown game, and values of the wrong type. An unknown game is dropped without losing
    /// the player in the same link, and an object or array where text belongs is ignored.
    /// </summary>
    [Theory]
    [InlineData("no json", null)]
    [InlineData("""{"af_sub1": "kofi", "af_sub2": "Invite", "is_first_launch": true}""", "kofi")]
    [InlineData("""{"deep_link_sub2": "amara", "deep_link_value": "../../secret"}""", "amara")]
    [InlineData("""{"deep_link_value": {"a": 1}, "af_sub1": ["x"]}""", null)]
    public void A_link_opens_only_known_players_and_games(string link, string? player)
    {
        Player.basicMinigameStats.allTime.roundCount = 9;
        var games = Main.Get<MiniGameManager>();
        Assert.True(Host.StepWhileWaiting(() => games.initComplete));
        Server.On<LogEventRequest_MinigameRequest>(Reply.With(new { miniGameList = Array.Empty<object>() }));
        // The listener has to exist before the link is set. Without it, the check that no popup
        // opened would prove little.
        Main.Add<PopupListener>(new Node("Listener"));
        _social.SetLoginContext(link, fromLink: true);
        Host.StepFor(1);
        Assert.Null(_social.LoginContext?.MinigameKey);
        Assert.Null(Screens.CurrentPopup);
        Player.DidNotReceiveWithAnyArgs().UpdateRecentGames("");
        Assert.Equal(player == null ? [] : [player], _social.playerRecentlyViewed);
    }

    [Fact]
    public void A_friend_is_rewarded_even_if_the_link_was_opened_in_the_running_game()
    {
        // The invited player has not finished a round yet, unlike in the other link tests, which
        // set 9.
        Player.basicMinigameStats.allTime.roundCount = 0;
        Server.On<LogEventRequest_InstallNewAppByRef>(Reply.With(new { }));
        Main.Add<PopupListener>(new Node("Listener"));
        _social.SetLoginContext("""{"af_sub1": "kofi", "af_sub2": "Invite"}""", fromLink: true);
        Host.StepFor(0.5);
        Assert.Equal("kofi", Server.All<LogEventRequest_InstallNewAppByRef>().Single().JSONData["idCreatorRefLink"]);
    }

    [Fact]
    public void A_second_link_changes_the_open_offer_to_its_game()
    {
        Player.basicMinigameStats.allTime.roundCount = 9;
        Assert.True(Host.StepWhileWaiting(() => Main.Get<MiniGameManager>().initComplete));
        Screens.SetRootPanelGeneric<SocialPanel>(animate: false);
        Main.Add<PopupListener>(new Node("Listener"));
        // The second link arrives while the offer from the first is still open. Each pass expects
        // the title of its own game, so the open popup must not keep "whichsign".
        foreach (var game in new[] { "whichsign", "reflex" })
        {
            _social.SetLoginContext($$"""{ "deep_link_value": "{{game}}", "af_sub1": "amara" }""", fromLink: true);
            Host.StepFor(2);
            var title = StockGames.Get(game).ShownTitle;
            Assert.Contains(Screens.CurrentPopup!.Node.Texts(), text => text.StartsWith(title, StringComparison.Ordinal));
        }
        // The title alone could change while the button still led to the first game, so the test
        // follows "Play" to the panel.
        Host.Tap(Screens.CurrentPopup!.Node, "Play");
        Host.StepFor(2);
        Assert.Contains(StockGames.Get("reflex").ShownTitle, Screens.CurrentPanel!.gameObject.Texts());
    }
}
