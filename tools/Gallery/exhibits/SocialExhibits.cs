/*
 * Shows the friends, profile, comment and opponent screens against a server whose replies are made
 * up here. Open does the groundwork: it opens the stage with bundled records, readies the local
 * player and registers replies built from People and Comments. It has to run first, since Player
 * and the exhibits read the scope, server and player of ScreenStage afterwards. Exhibits then
 * change single values or replies before they create the panel that should show them. Friends adds
 * the Following list as a background, and OpenTab moves a profile to one of its tabs.
 */
using Engine;
using NSubstitute;
using Velmora.Tests;

namespace Velmora.Gallery;

/// <summary>The screens for friends and profiles, with invented players.</summary>
internal static class SocialExhibits
{
    /// <summary>
    /// Source of the invented profiles, turned into replies by Record. The order matters, because
    /// Open cuts the list by position: the first two are blocked, the first three stand before the
    /// local player in the social list, and the first nine become favorites. The ids must not be
    /// contained in one another, as profile requests are matched by plain text search. Level also
    /// decides who is online: odd levels are, such as 17, and even ones aren't, such as 12.
    /// </summary>
    private static readonly (string Id, string Name, string Country, int Level, int Division)[] People =
    [
        ("amara", "Amara", "ng", 17, 3),
        ("mei", "Mei", "sg", 21, 4),
        ("jonas", "Jonas", "de", 12, 1),
        ("noor", "Noor", "ma", 33, 6),
        ("diego", "Diego", "mx", 18, -1),
        ("zola", "Zola", "za", 26, 2),
        ("tariq", "Tariq", "pk", 41, 7),
        ("lena", "Lena", "se", 38, 5),
        ("walter", "Walter", "ch", 9, 0),
        ("yuki", "Yuki", "jp", 29, 3),
        ("priya", "Priya", "in", 15, 1),
        ("sam", "Sam", "us", 7, -1),
    ];

    /// <summary>
    /// Listed from newest to oldest, since Open computes the age of a comment from its position.
    /// Who must be the local player or an id from People, otherwise no profile can be supplied for
    /// the sender. The first entry belongs to the local player and is the one left when Open is
    /// called with comments: 1.
    /// </summary>
    private static readonly (string Who, string Text)[] Comments =
    [
        (StandIns.PlayerId, "The gold row got me twice. What a game!"),
        ("amara", "::11"),
        (
            "tariq",
            "31,250 points. Who beats that? I begin with the small ones at the edge, wait for the bell, and only then take the gold row from both "
                + "ends. It takes some practice, but after a week of evenings it works nearly every time, even on the train."
        ),
        ("lena", "Leave the basket until the very end, then everything falls at once."),
        ("zola", "::18"),
        ("walter", "My grandson and I play it every evening."),
        ("yuki", "More balloons, please!"),
        ("sam", "First try: 900 points."),
    ];

    [Exhibit("social/following", After = 0.6, Of = typeof(SocialPanel))]
    private static void Following(Node page)
    {
        var screens = Open();
        // Set before the panel is created, so the list is built with three new messages for this
        // player.
        Player("mei").newMessageCount = 3;
        screens.SetRootPanelGeneric<SocialPanel>(animate: false).SetSocialMode(SocialPanel.SocialMode.Following);
    }

    [Exhibit("social/following-first", After = 0.6)]
    private static void FirstFollowing(Node page)
    {
        var screens = Open();
        // Replaces the nine favorites that Open has stored with a single one; it must therefore
        // follow Open and precede the panel.
        ScreenStage.Scope.Get<ISocial>().SetLocalFavorites("""["amara"]""");
        screens.SetRootPanelGeneric<SocialPanel>(animate: false).SetSocialMode(SocialPanel.SocialMode.Following);
    }

    [Exhibit("social/card", After = 1, Of = typeof(PlayerProfilePopup))]
    private static void Card(Node page)
    {
        var screens = Friends();
        screens.ShowProfileCard(Player("amara"));
    }

    [Exhibit("social/card-early", After = 1)]
    private static void CardBeforeChat(Node page)
    {
        var screens = Open();
        // Lifts the required level above that of all invented players, whose highest is 41. It's
        // done before the panel and the card are created so that both see the changed value.
        ScreenStage.Scope.Get<Config>().iqToUnlockSocialFeatures = 99;
        screens.SetRootPanelGeneric<SocialPanel>(animate: false);
        screens.ShowProfileCard(Player("amara"));
    }

    [Exhibit("social/robot", After = 1)]
    private static void Robot(Node page)
    {
        var screens = Open();
        // Marks the player as a bot before the popup receives it. The id has to be one from People
        // for Player to find it.
        ScreenStage.Scope.Get<Config>().botIds.Add("sam");
        screens.SetRootPanelGeneric<BrowserPanel>(animate: false);
        screens.OpenPopup<PlayerProfilePopup>().Player = Player("sam");
    }

    [Exhibit("social/own-page-no-photo", After = 1, Of = typeof(FTUE_Photo2))]
    private static void OwnPageWithoutPhoto(Node page)
    {
        var screens = Open();
        // Lowers the level of the local player before the page is pushed and given that player.
        ScreenStage.Player.iq = 3;
        screens.PushGeneric<FullPlayerProfilePanel>(animate: false).Player = ScreenStage.Player;
    }

    [Exhibit("social/profile", After = 1, Of = typeof(FullPlayerProfilePanel))]
    private static void Profile(Node page) => Open().SetRootPanelGeneric<FullPlayerProfilePanel>(animate: false).Player = Player("amara");

    [Exhibit("social/badges", After = 1)]
    private static void Badges(Node page) => OpenTab("Badges");

    [Exhibit("social/profile-games", After = 1)]
    private static void ProfileGames(Node page) => OpenTab("Games");

    /// <summary>
    /// Opens Amara's profile and switches on the toggle whose node has the given name. The name
    /// must match exactly, as First throws when no toggle fits.
    /// </summary>
    private static void OpenTab(string name)
    {
        var screens = Open();
        // Loaded before the profile because the achievements in Record carry only keys and
        // progress; their definitions come from these configs.
        ScreenStage
            .Scope.Get<AchievementManager>()
            .AddAchievementConfigs(EconomyExhibits.Shipped<List<AchievementManager.AchievementConfig>>("achievementsMeta"));
        var profile = screens.SetRootPanelGeneric<FullPlayerProfilePanel>(animate: false);
        profile.Player = Player("amara");
        // Wait for the profile, which contains the badges.
        App.Timers.After(0.5, () => profile.Node.FindChildren<Toggle>(true).First(tab => tab.Node.Name == name).IsOn = true);
    }

    [Exhibit("social/own-profile", After = 1)]
    private static void OwnProfile(Node page) =>
        Open().SetRootPanelGeneric<FullPlayerProfilePanel>(animate: false).Player = ScreenStage.Player;

    [Exhibit("social/followers", After = 0.5, Of = typeof(FollowListPanel))]
    private static void Followers(Node page) =>
        Open().SetRootPanelGeneric<FollowListPanel>(animate: false).Init("amara", FollowListType.FOLLOWERS);

    [Exhibit("social/comments", After = 1, Of = typeof(GameCommentsToastPopup))]
    private static void GameComments(Node page)
    {
        var screens = Open();
        screens.SetRootPanelGeneric<GameDetailsPanel>(animate: false).Setup("reflex", MiniGameContext.Discover);
        screens.OpenPopup<GameCommentsToastPopup>().Setup("reflex", null);
    }

    [Exhibit("social/comments-first", After = 1)]
    private static void FirstComment(Node page)
    {
        // Cuts both the list and the reported commentCount to 1, so the page and the popup agree.
        var screens = Open(comments: 1);
        screens.SetRootPanelGeneric<GameDetailsPanel>(animate: false).Setup("reflex", MiniGameContext.Discover);
        screens.OpenPopup<GameCommentsToastPopup>().Setup("reflex", null);
    }

    [Exhibit("social/share", After = 1, Of = typeof(ShareGameToastPopup))]
    private static async void Share(Node page)
    {
        var screens = Open();
        screens.SetRootPanelGeneric<GameDetailsPanel>(animate: false).Setup("reflex", MiniGameContext.Discover);
        // The page is already on screen while the details are awaited. The popup follows only if
        // they are found; on null the exhibit stays at the bare page.
        if (await ScreenStage.Scope.Get<MiniGameManager>().GetMinigameDetails("reflex") is { } game)
            screens.OpenPopup<ShareGameToastPopup>().SetUp(game, null);
    }

    [Exhibit("social/browser", After = 1, Of = typeof(BrowserPanel))]
    private static void Browser(Node page) => Open().SetRootPanelGeneric<BrowserPanel>(animate: false);

    [Exhibit("social/browser-lost", After = 1)]
    private static void BrowserLost(Node page)
    {
        var screens = Open();
        // Open has already registered a normal reply for this request, so the lost one is set
        // after it, and before the panel that asks for matches is created.
        ScreenStage.Server.On<LogEventRequest_RequestPVPMatches>(Reply.Lost);
        screens.SetRootPanelGeneric<BrowserPanel>(animate: false);
    }

    [Exhibit("social/filters", After = 1, Of = typeof(CommunityFiltersPopup))]
    private static void Filters(Node page)
    {
        var screens = Open();
        screens.SetRootPanelGeneric<BrowserPanel>(animate: false);
        // The filters start from the local player, and the callback is empty because nothing is
        // applied in the exhibit.
        screens.OpenPopup<CommunityFiltersPopup>().Init(new(ScreenStage.Player), () => { });
    }

    [Exhibit("social/opponents", After = 0.5, Of = typeof(ManageOpponentsPanel))]
    private static void Opponents(Node page) => Open().SetRootPanelGeneric<ManageOpponentsPanel>(animate: false);

    /// <summary>
    /// Types a partial id into the first input field of the popup, which must exist, and doesn't
    /// submit it.
    /// </summary>
    [Exhibit("social/find", After = 1, Of = typeof(FindPlayerByIdPopup))]
    private static void Find(Node page) => Friends().OpenPopup<FindPlayerByIdPopup>().Node.FindChild<InputField>()!.Text = "M3H";

    [Exhibit("social/invite", After = 1, Of = typeof(InviteFriendsPopup))]
    private static void Invite(Node page)
    {
        var screens = Friends();
        var goals = ScreenStage.Scope.Get<AchievementManager>();
        // The goals have to be known before progress is set for them, and both steps come before
        // the popup that displays them.
        goals.AddAchievementConfigs(EconomyExhibits.Shipped<List<AchievementManager.AchievementConfig>>("achievementsMeta"));
        // Gives one finished goal and one that is under way: the first has complete = 1, the
        // second has progress 2 and leaves complete at its default. Earlier progress is cleared,
        // and the player record is left alone.
        goals.SetLocalUserAchievementProgress(
            [
                new()
                {
                    key = "Referral_Installs_1",
                    progress = 1,
                    complete = 1,
                },
                new() { key = "Referral_Installs_3", progress = 2 },
            ],
            clearProgress: true,
            updatePlayer: false
        );
        screens.OpenPopup<InviteFriendsPopup>();
    }

    // ---- invented players

    private static DisplayManager Friends()
    {
        // Background for the card, search and invite popups. The returned screens are those of
        // this Open call, so callers must not open the stage a second time.
        var screens = Open();
        screens.SetRootPanelGeneric<SocialPanel>(animate: false).SetSocialMode(SocialPanel.SocialMode.Following);
        return screens;
    }

    /// <summary>
    /// Asks the player manager of the current stage, so Open must have run before. The result is
    /// taken as present; an unknown id would only show up where the player is used.
    /// </summary>
    private static IPlayer Player(string id) => ScreenStage.Scope.Get<PlayerManager>().Get(id)!;

    /// <summary>
    /// Prepares a stage with all invented data and returns its screens without a panel of its own.
    /// The parameter limits the game comments: 8 matches the length of Comments. A larger number
    /// would raise commentCount but add no entries, so the default has to grow together with the
    /// list.
    /// </summary>
    private static DisplayManager Open(int comments = 8)
    {
        // The records are bound while the stage opens, so services created from its scope get the
        // bundled lists for games, decorations, emojis and leagues from the start.
        var screens = ScreenStage.Open(bindings =>
            bindings.Instance<IConfigLoader>(
                new StandInRecords()
                    .With(() => VersionedMiniGameList.Shipped)
                    .With(() => EconomyExhibits.Shipped<List<DecorationsManager.Decoration>>("decorations"))
                    .With(() => EconomyExhibits.Shipped<VersionedEmojiList>("emojiList"))
                    .With(() => EconomyExhibits.Shipped<Leagues.LeagueDivision[]>("leagueDivisions"))
            )
        );
        ScreenStage.Player.Ready();
        ScreenStage.Player.pvpId = "K7F2A";
        // Reads the emojiList record bound above.
        ScreenStage.Scope.Get<EmojiManager>().LoadList();
        var server = ScreenStage.Server;
        var ids = People.Select(person => person.Id).ToArray();
        // Returns each person whose id occurs anywhere in the request's JSON, which saves parsing
        // it. A request that names amara and mei gets two records; one with no known id gets an
        // empty list.
        server.On<LogEventRequest_PlayerProfiles>(request =>
            Reply.With(new { profiles = People.Where(person => request.JSONString.Contains(person.Id)).Select(Record) })
        );
        // Puts the local player in fourth place, after amara, mei and jonas and before the other
        // nine, which makes 13 ids in total.
        server.On<LogEventRequest_GetSocialList>(_ =>
            Reply.With(new { socialIds = ids.Take(3).Append(StandIns.PlayerId).Concat(ids.Skip(3)) })
        );
        server.On<LogEventRequest_BlockListRequest>(_ => Reply.With(new { blockList = ids.Take(2) }));
        // Sends the ids together with the full records, so the browser gets names and photos in
        // the same reply.
        server.On<LogEventRequest_RequestPVPMatches>(_ => Reply.With(new { matches = ids, players = People.Select(Record) }));
        // Answers with the same comments and counts whichever game is asked for. The exhibits use
        // it for reflex.
        server.On<LogEventRequest_MinigameRequest>(request =>
            Reply.With(
                new
                {
                    comments = Comments
                        .Take(comments)
                        .Select(
                            (comment, i) =>
                                new
                                {
                                    senderId = comment.Who,
                                    createTime = App.Clock.UtcNow.ToUnixTimeSeconds() - i * i * 86400 / 3,
                                    content = Json.Write(new { message = comment.Text }),
                                }
                        ),
                    details = new
                    {
                        likeCount = 3100,
                        commentCount = comments,
                        playCount = 48200,
                    },
                }
            )
        );
        // Stored as a JSON array of the first nine ids, the form that FirstFollowing also passes.
        ScreenStage.Scope.Get<ISocial>().SetLocalFavorites(Json.Write(ids.Take(9)));
        return screens;
    }

    /// <summary>
    /// Turns an entry of People into the profile object the server would send. Id, name, photo,
    /// country, level, division and online state come from the entry; the remaining values are the
    /// same for everyone. The property names are the field names of the reply, so renaming one
    /// changes what the game receives.
    /// </summary>
    private static object Record((string Id, string Name, string Country, int Level, int Division) person) =>
        new
        {
            id = person.Id,
            displayName = person.Name,
            photoUrl = "avatars/" + person.Id,
            country = person.Country,
            iq = person.Level,
            leaguesDivision = person.Division,
            online = person.Level % 2,
            followers = 312,
            following = 86,
            pvpId = "K7F2A",
            wardrobe = new { bg = "background-fireworks", ornaments = new[] { "frame-bulbs", "top-crown" } },
            achievements = EconomyExhibits
                .Shipped<List<AchievementManager.AchievementConfig>>("achievementsMeta")
                .Where(goal => goal.details.trophy != null)
                .Select(
                    (goal, i) =>
                        new
                        {
                            goal.key,
                            progress = goal.details.count,
                            complete = i % 3 < 2 ? 1 : 0,
                            collect = 0,
                        }
                ),
            favoriteGames = new[] { "lightbeams", "counting", "reflex" },
            tournaments = new { allTime = 42 },
            basicGameStats = new
            {
                allTime = new
                {
                    pvpWon = 900,
                    pvpLost = 384,
                    roundCount = 9310,
                },
            },
            detailedGameStats = new
            {
                categories = new Dictionary<string, object>
                {
                    ["focus"] = Rounds(1480),
                    ["numbers"] = Rounds(2350),
                    ["memory"] = Rounds(1120),
                    ["speed"] = Rounds(2760),
                    ["logic"] = Rounds(1600),
                },
            },
        };

    /// <summary>
    /// Wraps a count in the same allTime.roundCount shape that basicGameStats uses.
    /// </summary>
    private static object Rounds(int count) => new { allTime = new { roundCount = count } };
}
