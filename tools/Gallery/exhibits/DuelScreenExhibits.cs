/*
 * Builds one duel between the player and Jonas in memory and shows its page in the state an
 * exhibit asks for. The arguments go to Open, which turns them into server records, answers the
 * requests with them and shows the summary panel once both managers have initialised. Popups over
 * that page come through the callback "then". GiveUp and SmallWidgets do without Open: one hosts a
 * solo round, the other puts widgets straight on a panel.
 */
using Engine;
using NSubstitute;
using Velmora.Tests;

namespace Velmora.Gallery;

/// <summary>The page of a duel in every state, and its popups.</summary>
internal static class DuelScreenExhibits
{
    private const string Me = StandIns.PlayerId;

    [Exhibit("duels/your-turn", After = 1.5, Of = typeof(PingPongPvpSummaryPanel))]
    private static void YourTurn(Node page) => Open(Running("reflex", "jonas", ("jonas", 980)), wins: (2, 1));

    [Exhibit("duels/dressed", After = 1.5)]
    private static void Dressed(Node page) => Open(null, next: Me, wins: (2, 1), worn: ["side-balloon", "frame-bulbs", "top-crown"]);

    [Exhibit("duels/your-choice", After = 1.5)]
    private static void YourChoice(Node page) => Open(null, next: Me, wins: (2, 1));

    /// <summary>
    /// Only the list of older games fails to arrive. The duel itself still loads, because its
    /// request takes another arm of the switch in Open.
    /// </summary>
    [Exhibit("duels/week-lost", After = 1.5)]
    private static void WeekLost(Node page) => Open(null, next: "jonas", wins: (2, 1), lost: true);

    [Exhibit("duels/their-turn", After = 1.5)]
    private static void TheirTurn(Node page) => Open(Running("whichsign", Me, (Me, 8730)), wins: (2, 1));

    [Exhibit("duels/their-choice", After = 1.5)]
    private static void TheirChoice(Node page) => Open(null, next: "jonas", wins: (2, 1));

    /// <summary>
    /// With older at 0 the three games of the week stay out of the reply, so the list agrees with a
    /// score of 0 to 0.
    /// </summary>
    [Exhibit("duels/first-game", After = 1.5)]
    private static void FirstGame(Node page) => Open(Running("reflex", "jonas", ("jonas", 980)), wins: (0, 0), older: 0);

    [Exhibit("duels/pick-not-played", After = 1.5)]
    private static void PickedNotPlayed(Node page) => Open(Running("whichsign", Me), wins: (2, 1));

    /// <summary>
    /// The reward pair is (mine, theirs): 1250 against 980 makes the player the winner. Open does
    /// not add that game to the score, so wins is raised by hand, to 3 to 1 from the 2 to 1 used
    /// elsewhere.
    /// </summary>
    [Exhibit("duels/you-won", After = 1.8)]
    private static void YouWon(Node page) => Open(null, next: "jonas", wins: (3, 1), reward: (1250, 980));

    [Exhibit("duels/they-won", After = 1.8)]
    private static void TheyWon(Node page) => Open(null, next: "jonas", wins: (2, 2), reward: (850, 980));

    [Exhibit("duels/draw", After = 2.7)]
    private static void Draw(Node page) => Open(null, next: "jonas", wins: (2, 2), reward: (0, 0));

    [Exhibit("duels/week-over", After = 3)]
    private static void WeekOver(Node page) => Open(null, next: Me, wins: (2, 1), weekOver: true);

    [Exhibit("duels/invitation", After = 1.2, Of = typeof(PvpStartGameToastPopup))]
    private static void Invitation(Node page) =>
        Open(
            Running("reflex", "jonas", ("jonas", 980)),
            wins: (0, 0),
            older: 0,
            accepted: false,
            then: duel => ScreenStage.Scope.Get<DisplayManager>().OpenPopup<PvpStartGameToastPopup>().SetRelationship(duel)
        );

    [Exhibit("duels/turn-toast", After = 1.2)]
    private static void TurnToast(Node page) =>
        Open(
            Running("whichsign", "jonas", ("jonas", 980)),
            wins: (2, 1),
            then: duel =>
            {
                ((Player)duel.Opponent!).wardrobe = new() { bg = "background-fireworks" };
                // Opened after the wardrobe is changed, so the background is in place when the
                // popup is given the relationship.
                ScreenStage.Scope.Get<DisplayManager>().OpenPopup<PvpStartGameToastPopup>().SetRelationship(duel);
            }
        );

    [Exhibit("duels/week-reward", After = 1.5, Of = typeof(PingPongWeeklyRewardPopup))]
    private static void WeekReward(Node page) =>
        Open(
            Running("whichsign", "jonas", ("jonas", 980)),
            wins: (2, 1),
            then: _ => ScreenStage.Scope.Get<DisplayManager>().OpenPopup<PingPongWeeklyRewardPopup>()
        );

    [Exhibit("duels/reward-lost", After = 1.5, Of = typeof(AlertPopup))]
    private static void RewardLost(Node page) =>
        Open(
            Running("whichsign", "jonas", ("jonas", 980)),
            wins: (2, 1),
            then: _ => ScreenStage.Signals.TellWhyNot(Error.NoReply, "Reward Claim Failed", safe: Refusals.RewardIsSafe)
        );

    [Exhibit("duels/give-up", After = 7, Of = typeof(SurrenderPopup))]
    private static void GiveUp(Node page) =>
        RoundExhibits.Host<SoloModeGameController>(
            "counting",
            _ => ScreenStage.Scope.Get<DisplayManager>().OpenPopup<SurrenderPopup>().Init(5, true, () => { }, "PVP", [])
        );

    [Exhibit("duels/small-widgets", After = 1.95)]
    private static void SmallWidgets(Node page)
    {
        var screens = ScreenStage.Open();
        var parent = screens.SetRootPanelGeneric<GameDetailsPanel>(animate: false).gameObject;
        // No ping-pong reply is set up here, so the record of Jonas is handed over directly for
        // the id "jonas" in the texts below.
        ScreenStage.Server.ProcessRLData(
            RLObject.FromJson("""{"players":[{"id":"jonas","displayName":"Jonas","photoUrl":"profileStockPhotos/jonas"}]}""")
        );
        var ground = parent.Fill("Ground");
        ground.AddBox(Styles.Night);
        // Four results written as id:count:id:count. They are 3 to 5, a tie at 3, one whose last
        // count is missing and one with every field empty.
        var texts = new[] { $"jonas:3:{Me}:5", $"jonas:3:{Me}:3", $"jonas:12:{Me}", "::" };
        for (var i = 0; i < texts.Length; i++)
        {
            var result = ScreenStage.Scope.Get<PingPongResultsChatWidget.Factory>().Create(ground);
            // A height of 268 in steps of 280 leaves gaps of 12. The fourth widget runs from 880
            // to 1148 and so ends above the genre button at 1200.
            result.Node.At(25, 40 + i * 280, ChatBubbleWidget.Width, 268);
            result.SetData(new() { text = ChatMessage.WeekResultPrefix + texts[i] });
        }
        var genre = ScreenStage.Scope.Get<MinigameGenreButton.Factory>().Create(ground);
        genre.Node.At(265, 1200, 220, 200);
        genre.SetData(new() { displayName = "Numbers", iconUrl = "icons/genre-numbers" });
        genre.Node.FindChild<RemoteTexture>()!.Node.Add<PulseFlashSprite>();
    }

    // ---- a duel with its results of the week

    private static object Game(
        string id,
        string game,
        string picker,
        long minutesAgo,
        string? winner,
        params (string Player, int Score)[] scores
    ) =>
        new
        {
            pingPongGameId = id,
            relationshipId = "duel",
            minigame = game,
            playerSelected = picker,
            winner,
            lastUpdateTime = DateTimeOffset.UtcNow.AddMinutes(-minutesAgo).ToUnixTimeMilliseconds(),
            scores = scores.Select(score => new { playerId = score.Player, score = score.Score }),
            rewardAvailable = id == "finished" ? new[] { Me } : [],
        };

    /// <summary>
    /// The id must stay "running", because Open writes the same text into activePingPongGameId.
    /// There is no winner yet, and as the id is not "finished", no reward is waiting. Leaving out
    /// the scores gives a game that is picked but not played.
    /// </summary>
    private static object Running(string game, string picker, params (string Player, int Score)[] scores) =>
        Game("running", game, picker, 1, null, scores);

    /// <summary>
    /// Both pairs are (mine, theirs). Of older, it only matters whether it is above zero: the list
    /// of the week has three games either way. Callers give next, the id of whoever picks the next
    /// game, when no game is running. The callback "then" receives the loaded relationship.
    /// </summary>
    private static void Open(
        object? running,
        (int Mine, int Theirs) wins,
        string? next = null,
        int older = 3,
        (int Mine, int Theirs)? reward = null,
        bool weekOver = false,
        bool accepted = true,
        bool lost = false,
        string[]? worn = null,
        Action<PingPongRelationship>? then = null
    )
    {
        List<object> games = running == null ? [] : [running];
        // The pattern matches only when reward has a value, so (0, 0) still adds a finished game
        // and null adds none. For (850, 980) the test mine > theirs fails and Jonas is the winner.
        if (reward is var (mine, theirs))
            games.Add(Game("finished", "reflex", "jonas", 2, mine > theirs ? Me : "jonas", ("jonas", theirs), (Me, mine)));
        // Two wins for the player and one for Jonas, to match wins of (2, 1). These records are
        // fixed and do not follow the wins argument.
        object[] week =
        [
            Game("3", "reflex2", Me, 30, Me, (Me, 4120), ("jonas", 3860)),
            Game("2", "counting", "jonas", 60, "jonas", ("jonas", 12), (Me, 9)),
            Game("1", "whichsign", Me, 90, Me, (Me, 8730), ("jonas", 7410)),
        ];
        // Jonas is player one in the duel below, so his count goes into playerOneWinCount: (2, 1)
        // becomes 1 for player one and 2 for player two. Swapping the two ids without swapping
        // these lines would turn the score around.
        object Week(string id, (int Mine, int Theirs) count, params string[] unseen) =>
            new
            {
                weekId = id,
                playerOneWinCount = count.Theirs,
                playerTwoWinCount = count.Mine,
                rewardAvailable = unseen,
            };
        // Each of the two game ids is set only when its game is in the list, so the duel points at
        // no missing game. When the week is over, a new week at 0 to 0 comes first, and the old
        // one still holds a reward for the player.
        var duel = new
        {
            relationshipId = "duel",
            playerOneId = "jonas",
            playerTwoId = Me,
            nextGameSelector = next,
            activePingPongGameId = running == null ? null : "running",
            pendingRewardsGameId = reward == null ? null : "finished",
            acceptedPlayerIds = accepted ? new[] { "jonas", Me } : ["jonas"],
            lastUpdateTime = DateTimeOffset.UtcNow.ToUnixTimeMilliseconds(),
            weeklyTracking = weekOver ? new[] { Week("now", (0, 0)), Week("before", wins, Me) } : [Week("now", wins)],
        };
        var jonas = new
        {
            id = "jonas",
            displayName = "Jonas",
            photoUrl = "profileStockPhotos/jonas",
            iq = 12,
            lastSeen = 1,
            wardrobe = new { ornaments = worn ?? [] },
        };
        var screens = ScreenStage.Open(bindings =>
        {
            bindings.Instance<IConfigLoader>(
                new StandInRecords()
                    .With(() => VersionedMiniGameList.Shipped)
                    .With(() => EconomyExhibits.Shipped<List<DecorationsManager.Decoration>>("decorations"))
            );
            ScreenStage.Player.Ready();
            ScreenStage.Player.portrait.Returns("avatars/kofi");
            // The arms are tried from the top, so the failing list must stand before the normal
            // one. The normal list adds the older games to those of the duel; other actions get
            // the duel without the older games.
            ScreenStage.Server.On<LogEventRequest_PingPongRequest>(request =>
                request.Action switch
                {
                    "ListRelationshipGames" when lost => Reply.Lost,
                    "ListRelationshipGames" => Reply.With(new { pingPongGames = games.Concat(weekOver || older > 0 ? week : []) }),
                    _ => Reply.With(
                        new
                        {
                            players = new[] { jonas },
                            pingPongGames = games,
                            relationships = new[] { duel },
                            completedWeeks = new[] { new { relationshipCount = 7, reward = new { coins = 14, xp = 120 } } },
                        }
                    ),
                }
            );
        });
        var duels = ScreenStage.Scope.Get<PingPongManager>();
        ScreenStage
            .Scope.Get<MiniGameManager>()
            .NotifyOnInitComplete(_ =>
                duels.NotifyOnInitComplete(_ =>
                {
                    // The duel can be looked up only now that both managers are ready. The
                    // callback runs last, when the panel is the root, so that a popup opens over
                    // it.
                    var shown = duels.GetRelationship("duel")!;
                    screens.SetRootPanelGeneric<PingPongPvpSummaryPanel>(animate: false).SetRelationship(shown);
                    then?.Invoke(shown);
                })
            );
    }
}
