/*
 * Shows the home screen with invented duels, and the panels and popups around starting one. An
 * exhibit describes its duels as tuples and passes them to Open, which prepares the player, the
 * wallet and the server replies. When the duels are requested, Answer turns the tuples into the
 * reply, with Person for the opponents and DuelWith for the ids. Once the mini games are ready,
 * Open shows the home panel and then runs the optional callback, in which exhibits push further
 * screens. Code that needs the loaded duels also waits for PingPongManager.
 */
using Engine;
using NSubstitute;
using Velmora.Tests;

namespace Velmora.Gallery;

/// <summary>The home screen with duels, and the screens that start a duel.</summary>
internal static class HomeExhibits
{
    /// <summary>
    /// Person gives the id in Robot a fixed name and picture, and Open enters it as a bot in
    /// Config. Me is the second player in every duel that Answer builds.
    /// </summary>
    private const string Me = StandIns.PlayerId,
        Robot = "robot-1000";

    /// <summary>State of a duel from the player's view.</summary>
    private enum Stands
    {
        /// <summary>
        /// Only the opponent has accepted. A game is active, and the opponent has chosen it and has
        /// a score.
        /// </summary>
        Invited,
        /// <summary>
        /// Both have accepted, and the opponent has already scored in the active game, so the
        /// player is next.
        /// </summary>
        Turn,
        /// <summary>
        /// No game is active, the player has won the last one and selects the next.
        /// </summary>
        Choice,
        /// <summary>
        /// The player has chosen the active game and scored, so the opponent is next.
        /// </summary>
        Theirs,
        /// <summary>
        /// Like Choice, but the opponent selects the next game.
        /// </summary>
        TheirChoice,
        /// <summary>
        /// Like Theirs, but only the player has accepted so far.
        /// </summary>
        Pending,
        /// <summary>
        /// No game is active, and the reward for the game the player has won is still waiting.
        /// </summary>
        Won,

        /// <summary>The opponent has invited the player but has not chosen a game yet.</summary>
        Asked,
    }

    /// <summary>
    /// Mine and Theirs are the wins in the current week. Many goes through the states of these
    /// duels with an index from 0 to 4, so at least five entries have to stay.
    /// </summary>
    private static readonly (string Who, int Level, bool Online, string Game, Stands How, int Mine, int Theirs)[] Fair =
    [
        ("mei", 21, true, "reflex2", Stands.Invited, 0, 0),
        ("jonas", 12, false, "whichsign", Stands.Turn, 2, 1),
        ("noor", 33, true, "counting", Stands.Turn, 0, 0),
        ("walter", 9, false, "puzzle3x3", Stands.Theirs, 1, 1),
        ("diego", 18, true, "reflex", Stands.Theirs, 0, 2),
    ];

    [Exhibit("home/duels", After = 2.5, Of = typeof(AsyncGamesPanel))]
    private static void Duels(Node page) => Open(Fair);

    /// <summary>A player with this number of duels, in all games.</summary>
    internal static void Many(int count)
    {
        // Cuts the folder from the sprite keys and leaves out names with a hyphen.
        string[] faces = [.. App.Content.SpritesIn("avatars/").Select(key => key["avatars/".Length..]).Where(face => !face.Contains('-'))];
        string[] games = [.. new MinigameAssetList().Locations.Select(location => location.key)];
        // The lists repeat when count is larger than they are. Duel 41 has level 2, is offline,
        // takes the state of Fair[1], which is Turn, and stands at 1 to 2. The number after the
        // face keeps the ids different. Person cuts it off again for the photo, so "emma41" uses
        // the picture of "emma".
        Open([
            .. Enumerable
                .Range(0, count)
                .Select(i => (faces[i % faces.Length] + i, 1 + i % 40, i % 3 == 0, games[i % games.Length], Fair[i % 5].How, i % 4, i % 3)),
        ]);
    }

    /// <summary>
    /// Covers the states that Fair lacks, apart from Asked, and adds a completed week to the reply.
    /// </summary>
    [Exhibit("home/duels-states", After = 2.5)]
    private static void States(Node page) =>
        Open(
            [
                ("lena", 4, false, "counting", Stands.Choice, 1, 0),
                ("guest7fd7c1", 7, true, "reflex", Stands.Won, 3, 1),
                ("tariq", 15, false, "reflex2", Stands.TheirChoice, 0, 1),
                ("zola", 19, false, "whichsign", Stands.Pending, 0, 0),
            ],
            weekOver: true
        );

    [Exhibit("home/duels-newcomer", After = 2.5)]
    private static void Newcomer(Node page) => Open([(Robot, 1, true, "reflex", Stands.Invited, 0, 0)], level: 1, rounds: 1);

    [Exhibit("home/duels-tournaments-open", After = 3.5)]
    private static void TournamentsOpen(Node page) => Open(Fair, level: 5);

    [Exhibit("home/duels-no-photo", After = 2.5)]
    private static void NoPhoto(Node page)
    {
        Open(Fair, level: 3);
        // Open prepares the player, so this change has to follow it.
        ScreenStage.Player.hasPhoto.Returns(false);
    }

    [Exhibit("home/duels-leagues-open", After = 2.5)]
    private static void LeaguesOpen(Node page) => Open(Fair, level: 8);

    [Exhibit("home/duels-few", After = 2.5)]
    private static void Few(Node page)
    {
        // One duel only, the invitation from "mei".
        Open(Fair[..1]);
        var goals = ScreenStage.Scope.Get<AchievementManager>();
        string[] keys = ["1_Daily_PVP_Play", "3_Daily_Play_Genre", "1_Daily_Minigame_Play", "1_Daily_PVP_Win"];
        // The progress below refers to goals by key, so their configurations are added first.
        goals.AddAchievementConfigs(GoalExhibits.Goals.Where(goal => keys.Contains(goal.key)));
        // The flags follow the index and are not worked out from the progress. Progress runs 3, 2,
        // 1, 0. The first goal is complete and can be collected, the two in the middle are still
        // open, and the last is complete with nothing left to collect.
        goals.SetLocalUserAchievementProgress(
            keys.Select(
                (key, i) =>
                    new AchievementManager.AchievementProgress
                    {
                        key = key,
                        progress = 3 - i,
                        complete = i is 0 or 3 ? 1 : 0,
                        collect = i == 0 ? 1 : 0,
                    }
            ),
            clearProgress: true,
            updatePlayer: false
        );
    }

    /// <summary>
    /// An empty array still gets a reply, with no duels in it, unlike the null in Waiting.
    /// </summary>
    [Exhibit("home/duels-none", After = 2.5)]
    private static void None(Node page) => Open([], level: 2, rounds: 2);

    /// <summary>
    /// With null, Open registers no answer to the request for duels, so the list has nothing to
    /// show yet.
    /// </summary>
    [Exhibit("home/duels-waiting", After = 2.5)]
    private static void Waiting(Node page) => Open(null);

    [Exhibit("home/duels-all", After = 2.5)]
    private static void All(Node page) =>
        Open(Fair, then: _ => ScreenStage.Scope.Get<DisplayManager>().FindPanel<AsyncGamesPanel>().OnClick_SeeAll());

    [Exhibit("home/duels-mute", After = 2.5)]
    private static void Mute(Node page) =>
        Open(
            Fair,
            then: _ =>
            {
                var home = ScreenStage.Scope.Get<DisplayManager>().FindPanel<AsyncGamesPanel>();
                home.OnClick_SeeAll();
                // Waits a second after the full list was asked for, so that its rows can be there
                // when they are searched.
                App.Timers.After(
                    1,
                    () =>
                    {
                        // Takes the second row found, so the list must have built at least two by
                        // now.
                        var row = home.Node.FindChildren<PingPongRelationshipRowItem>()[1];
                        row.Node.Get<SlideRow>()!.OpenOptions();
                        home.MutePlayer(row.Data!);
                    }
                );
            }
        );

    /// <summary>
    /// The muted flag goes into every relationship of the reply, not just some. The second toggle
    /// of the panel is switched on only after PingPongManager has loaded the duels.
    /// </summary>
    [Exhibit("home/duels-muted", After = 2.5)]
    private static void Muted(Node page) =>
        Open(
            [
                .. Fair,
                ("lena", 4, false, "counting", Stands.Choice, 1, 0),
                ("tariq", 15, false, "reflex2", Stands.TheirChoice, 0, 1),
                ("guest7fd7c1", 7, true, "reflex", Stands.Won, 3, 1),
                (Robot, 1, true, "reflex", Stands.Turn, 0, 0),
            ],
            muted: true,
            then: screens =>
                ScreenStage
                    .Scope.Get<PingPongManager>()
                    .NotifyOnInitComplete(_ =>
                        screens.PushGeneric<ManageOpponentsPanel>(animate: false).Node.FindChild<ToggleGroup>()!.Members[1].IsOn = true
                    )
        );

    [Exhibit("home/somebody", After = 2.5, Of = typeof(SmartMatchToaster))]
    private static void Somebody(Node page) => Open(Fair, then: screens => screens.OpenPopup<SmartMatchToaster>());

    /// <summary>
    /// Uses the stage of DiscoveryExhibits instead of Open. That stage must have a player with the
    /// id "p1", who becomes the opponent.
    /// </summary>
    [Exhibit("home/game-for-duel", After = 2.5)]
    private static void GameForDuel(Node page) =>
        DiscoveryExhibits
            .Stage(12)
            .PushGeneric<PvpGameSelectorPanel>(animate: false)
            .SetOpponent(ScreenStage.Scope.Get<PlayerManager>().Get("p1")!, PingPongCreateRelationshipPlacement.FullProfilePlay);

    [Exhibit("home/opponent-for-game", After = 2.5, Of = typeof(PvpGameConfigPanel))]
    private static void OpponentForGame(Node page) =>
        Open(
            Fair,
            then: screens =>
            {
                // Favourites are passed as the text of a JSON array, recent opponents as a list of
                // ids. Both are set before the panel is pushed, so that it can find them when it
                // opens.
                ScreenStage.Scope.Get<ISocial>().SetLocalFavorites("""["zola", "yuki", "sam", "lena"]""");
                ScreenStage.Scope.Get<PingPongManager>().RecentOpponentIds.AddRange(["walter", "emma", "tariq"]);
                screens.PushGeneric<PvpGameConfigPanel>(animate: false).MiniGameKey = "counting";
            }
        );

    [Exhibit("home/opponent-for-game-first", After = 2.5)]
    private static void FirstOpponentForGame(Node page)
    {
        Open(
            Fair,
            level: 1,
            rounds: 3,
            then: screens =>
            {
                // Set before the panel is pushed, so that the panel opens with the flag already in
                // place.
                ScreenStage.Player.startNewMatch = true;
                screens.PushGeneric<PvpGameConfigPanel>(animate: false).MiniGameKey = "counting";
            }
        );
    }

    [Exhibit("home/opponents", After = 2.5, Of = typeof(SelectOpponentPanel))]
    private static void Opponents(Node page) => Open(Fair, then: screens => screens.PushGeneric<SelectOpponentPanel>(animate: false));

    [Exhibit("home/opponents-lost", After = 2.5)]
    private static void OpponentsLost(Node page) =>
        Open(
            Fair,
            then: screens =>
            {
                // Open has registered a list of matches for the same request. The refusal must
                // come after that and before the panel opens, or the panel would get the matches.
                ScreenStage.Server.On<LogEventRequest_RequestPVPMatches>(Reply.Refused());
                screens.PushGeneric<SelectOpponentPanel>(animate: false);
            }
        );

    [Exhibit("home/find-player", After = 1.5, Of = typeof(FindPlayerByIdPopup))]
    private static void FindPlayer(Node page) =>
        Open(
            Fair,
            then: screens =>
            {
                // The id must be set before the popup opens and reads the player.
                ScreenStage.Player.pvpId = "K7F2A";
                screens.OpenPopup<FindPlayerByIdPopup>();
            }
        );

    [Exhibit("home/duel-runs", After = 1.5, Of = typeof(ExistingRelationshipPopup))]
    private static void DuelRuns(Node page) => Exists("jonas", Stands.Turn);

    [Exhibit("home/duel-asked", After = 1.5)]
    private static void DuelAsked(Node page) => Exists("jonas", Stands.Asked);

    /// <summary>
    /// Sends a single duel with this opponent and opens the popup for it. The relationship can be
    /// looked up by opponent only once PingPongManager has loaded the reply, so the popup waits for
    /// that.
    /// </summary>
    private static void Exists(string who, Stands how) =>
        Open(
            [(who, 12, false, "whichsign", how, 0, 0)],
            then: screens =>
                ScreenStage
                    .Scope.Get<PingPongManager>()
                    .NotifyOnInitComplete(_ =>
                        screens
                            .OpenPopup<ExistingRelationshipPopup>()
                            .Show(ScreenStage.Scope.Get<PingPongManager>().GetRelationshipByOpponent(who)!)
                    )
        );

    // ---- duels as sent by the server

    private static object Person(string who, int level, bool online) =>
        new
        {
            id = who,
            displayName = who == Robot ? "Pip" : char.ToUpperInvariant(who[0]) + who[1..],
            photoUrl = who == Robot ? "Robot_Avatar_1000" : "profileStockPhotos/" + who.TrimEnd("0123456789".ToCharArray()),
            iq = level,
            online = online ? 1 : 0,
            lastSeen = 1,
            favoriteMiniGames = new[] { "counting", "reflex" },
        };

    /// <summary>
    /// Puts the smaller id first by ordinal comparison, so a pair has one id whichever player is
    /// named first. If Me were "kim", "jonas" would give "jonas.kim" and "mei" would give
    /// "kim.mei". Games and relationships in Answer both use it and so refer to the same duel.
    /// </summary>
    private static string DuelWith(string who) => string.CompareOrdinal(who, Me) < 0 ? $"{who}.{Me}" : $"{Me}.{who}";

    /// <summary>
    /// Describes each duel twice, as a game and as a relationship, linked by "game" and its index.
    /// For the first duel in state Won, the game names Me as winner and offers a reward, while the
    /// relationship has no active game and points to "game0" as the one with the pending reward. In
    /// state Turn it has "game0" as the active game instead. A new state has to be considered in
    /// every condition below, since those that don't name it treat it as a running duel of two
    /// accepted players.
    /// </summary>
    private static object Answer(
        IReadOnlyList<(string Who, int Level, bool Online, string Game, Stands How, int Mine, int Theirs)> duels,
        bool weekOver,
        bool muted
    )
    {
        // Read once for the whole reply. Each relationship is one millisecond older than the one
        // before, so the times are distinct and follow the order of the duels.
        var now = DateTimeOffset.UtcNow.ToUnixTimeMilliseconds();
        return new
        {
            players = duels.Select(duel => Person(duel.Who, duel.Level, duel.Online)),
            pingPongGames = duels.Select(
                (duel, i) =>
                    new
                    {
                        pingPongGameId = "game" + i,
                        relationshipId = DuelWith(duel.Who),
                        minigame = duel.Game,
                        lastUpdateTime = now,
                        playerSelected = duel.How is Stands.Theirs or Stands.Pending ? Me : duel.Who,
                        winner = duel.How is Stands.Won or Stands.Choice or Stands.TheirChoice ? Me : null,
                        rewardAvailable = duel.How == Stands.Won ? new[] { Me } : [],
                        scores = new[] { new { playerId = duel.How is Stands.Theirs or Stands.Pending ? Me : duel.Who, score = 900 } },
                    }
            ),
            relationships = duels.Select(
                (duel, i) =>
                    new
                    {
                        relationshipId = DuelWith(duel.Who),
                        playerOneId = duel.Who,
                        playerTwoId = Me,
                        lastUpdateTime = now - i,
                        muted,
                        activePingPongGameId = duel.How is Stands.Won or Stands.Choice or Stands.TheirChoice or Stands.Asked
                            ? null
                            : "game" + i,
                        pendingRewardsGameId = duel.How == Stands.Won ? "game" + i : null,
                        nextGameSelector = duel.How == Stands.Choice ? Me : duel.Who,
                        acceptedPlayerIds = duel.How switch
                        {
                            Stands.Invited or Stands.Asked => [duel.Who],
                            Stands.Pending => [Me],
                            _ => new[] { duel.Who, Me },
                        },
                        weeklyTracking = new[]
                        {
                            new
                            {
                                // The opponent is always player one here, so Theirs belongs to
                                // playerOneWinCount and Mine to playerTwoWinCount.
                                weekId = "week" + i,
                                playerOneWinCount = duel.Theirs,
                                playerTwoWinCount = duel.Mine,
                                rewardAvailable = Array.Empty<string>(),
                            },
                        },
                    }
            ),
            completedWeeks = weekOver
                ? new[]
                {
                    new
                    {
                        // These values are fixed and not counted from the duels. States sends four
                        // duels, and the week still reports 7 relationships.
                        startTime = 1L,
                        endTime = 2L,
                        relationshipCount = 7,
                        reward = new { coins = 14, xp = 120 },
                    },
                }
                : [],
        };
    }

    /// <summary>
    /// Null for duels leaves the request unanswered, and an empty array answers it with no duels.
    /// The callback runs after the home panel is set as root, so what it pushes or opens comes on
    /// top of that panel.
    /// </summary>
    private static void Open(
        (string Who, int Level, bool Online, string Game, Stands How, int Mine, int Theirs)[]? duels,
        int level = 14,
        int rounds = 40,
        bool weekOver = false,
        bool muted = false,
        Action<DisplayManager>? then = null
    )
    {
        // Player, wallet and replies are set up inside this callback, so that they are in place
        // before the screens read them. The experience lies three fifths of the way into the
        // level: with a step of 100 points, it is 60 above the start.
        var screens = ScreenStage.Open(bindings =>
        {
            bindings.Instance<IConfigLoader>(new StandInRecords().With(() => VersionedMiniGameList.Shipped));
            var player = ScreenStage.Player.Ready();
            player.portrait.Returns("avatars/kofi");
            player.iq = level;
            // Set the experience before the top bar reads it.
            player.xp.Returns(ScreenStage.XpLevels.XPTotalForIq(level) + ScreenStage.XpLevels.XPDeltaForIq(level) * 3 / 5);
            (Wallet.Coins.LastServerValue, Wallet.Gems.LastServerValue, Wallet.Replays.LastServerValue) = (1240, 38, 5);
            player.MiniGameShortCuts.Returns(["counting", "reflex", "whichsign", "reflex2", "brickbreaker"]);
            player.favMinigames().Returns(["reflex"]);
            player.basicMinigameStats.allTime.roundCount = rounds;
            if (duels != null)
                ScreenStage.Server.On<LogEventRequest_PingPongRequest>(_ => Reply.With(Answer(duels, weekOver, muted)));
            // Both lists hold the same eight ids, so each match has its details in players. None
            // of them is an opponent in Fair.
            ScreenStage.Server.On<LogEventRequest_RequestPVPMatches>(_ =>
                Reply.With(
                    new
                    {
                        matches = new[] { "amara", "leo", "hana", "pablo", "priya", "nils", "ruth", "tala" },
                        players = new[]
                        {
                            Person("amara", 17, true),
                            Person("leo", 13, true),
                            Person("hana", 15, false),
                            Person("pablo", 14, false),
                            Person("priya", 16, true),
                            Person("nils", 12, false),
                            Person("ruth", 18, false),
                            Person("tala", 14, false),
                        },
                    }
                )
            );
        });
        // The scope exists only after the stage is open. The bot is entered before the home panel
        // is shown.
        ScreenStage.Scope.Get<Config>().botIds = [Robot];
        ScreenStage
            .Scope.Get<MiniGameManager>()
            .NotifyOnInitComplete(_ =>
            {
                // The root panel comes first, because the callback may look it up with FindPanel
                // or push another panel over it.
                screens.SetRootPanelGeneric<AsyncGamesPanel>(animate: false);
                then?.Invoke(screens);
            });
    }
}
