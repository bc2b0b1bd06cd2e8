/*
 * Plays duels between Mei, whose side runs through the real PingPongManager and screens, and Ben,
 * who calls the server directly. The tests put replies, pushes, reconnects and clock changes in
 * awkward orders, using PushesWait, ReplyTakes, BreakLine and ServerAhead. Many then compare
 * SeenHere, the duel as Mei's game holds it, with SeenAtServer, the same duel read from the
 * server; both go through Seen, so equal text means equal state. One test mixes random moves of
 * both players, and the others play out a single fixed conflict.
 */
using State = Velmora.PingPongRelationship.State;

namespace Velmora.Tests;

/// <summary>Two players whose calls cross must end up with the same duel, whatever arrives first.</summary>
public sealed class CrossingDuelTests : TwoPlayerTests
{
    private readonly PingPongManager _duels;

    public CrossingDuelTests()
    {
        _duels = Main.Get<PingPongManager>();
        // The moves and tests use both managers straight away, so neither may still be loading.
        Until(() => _duels.initComplete);
        Until(() => Main.Get<MiniGameManager>().initComplete);
    }

    /// <summary>
    /// Looked up again at each read, so it can turn null or become another object between two
    /// steps. Code that needs one particular duel keeps it in a local variable.
    /// </summary>
    private PingPongRelationship? Duel => _duels.GetRelationshipByOpponent(BenId);

    /// <summary>
    /// Expects the active game first and the finished one second. A missing game becomes "-", so an
    /// invitation in which p has scored 5 in game g, with no winner and nothing finished, reads
    /// "Invited reward:False muted:False g  p:5 then -".
    /// </summary>
    private static string Seen(State? state, bool reward, bool muted, params PingPongGameData?[] games) =>
        // An invitation is visible only after its sender has played.
        state == null
        || (state == State.Invited && games[0] is not { scores.Count: > 0 })
            ? "none"
            : $"{state} reward:{reward} muted:{muted} "
                + string.Join(
                    " then ",
                    games.Select(game =>
                        game == null
                            ? "-"
                            : $"{game.pingPongGameId} {game.winner} {string.Join(' ', game.scores.Select(turn => $"{turn.playerId}:{turn.score}"))}"
                    )
                );

    /// <summary>
    /// Without a duel the state is null, which Seen turns into "none"; the comparisons with true
    /// only make the missing flags false.
    /// </summary>
    private string SeenHere() =>
        Seen(
            Duel?.CurrentState,
            Duel?.HasGameReward == true,
            Duel?.IsMutedByLocalPlayer == true,
            Duel?.ActivePingPongGame?.Data,
            Duel?.PendingRewardsGame?.Data
        );

    /// <summary>
    /// Links the duel to its games by id, as the reply lists them separately. A game whose id is
    /// null or not listed comes back as null. SingleOrDefault throws if the server returns two
    /// duels, so a duplicate fails the test.
    /// </summary>
    private static (PingPongRelationshipData? Duel, PingPongGameData? Active, PingPongGameData? Finished) Read(RLData data)
    {
        var games = RLDataUtilities.GetObjectArrayIfContainsKey<PingPongGameData>(data, "pingPongGames")!;
        var duel = RLDataUtilities.GetObjectArrayIfContainsKey<PingPongRelationshipData>(data, "relationships")!.SingleOrDefault();
        PingPongGameData? Game(string? id) => games.FirstOrDefault(game => game.pingPongGameId == id);
        return (duel, Game(duel?.activePingPongGameId), Game(duel?.pendingRewardsGameId));
    }

    private string SeenAtServer()
    {
        var (duel, active, finished) = Read(Truth("PingPongRequest", "ListPlayerRelationships", ("players", new List<string> { BenId })));
        if (duel == null)
            return "none";
        // The server's record holds no state for one side, so it is worked out here from Mei's
        // point of view.
        var standing = DuelStanding.Of(duel, active, finished, MeiId);
        return Seen(standing.State, standing.HasGameReward, duel.muted, active, finished);
    }

    // ---- random moves

    private async Task MeiMoves(Random random)
    {
        // Makes one random move that fits the state in which Mei's game believes the duel to be.
        // That belief may be out of date, which is how her calls come to cross Ben's.
        var duel = Duel;
        if (duel == null)
        {
            var (_, created) = await _duels.CreateRelationship(BenId, PingPongCreateRelationshipPlacement.ChatPlay);
            if (created != null)
                await Pick(created);
            return;
        }
        // One move in eight only switches muting and leaves the game alone.
        if (random.Next(8) == 0)
        {
            await (
                duel.IsMutedByLocalPlayer ? _duels.UnmuteRelationship(duel.RelationshipId) : _duels.MuteRelationship(duel.RelationshipId)
            );
            return;
        }
        // A waiting reward is claimed two times out of three and otherwise left, so play also goes
        // on with a reward pending.
        if (duel.HasGameReward && random.Next(3) > 0)
            await _duels.ClaimGameReward(duel.PendingRewardsGame!.GameId);
        // While the claim was awaited, the duel may have been removed or replaced, and a move
        // based on the old object would no longer fit.
        if (duel != Duel)
            return;
        switch (duel.CurrentState)
        {
            case State.Invited when !duel.IsWithoutGame:
                await (
                    random.Next(4) == 0 ? _duels.DeclineRelationship(duel.RelationshipId) : _duels.AcceptRelationship(duel.RelationshipId)
                );
                break;
            case State.PlayerChoice:
                await Pick(duel);
                break;
            // The guarded case has to come first: one turn in four is surrendered, and the case
            // below takes the rest with a score from 1 to 99.
            case State.PlayerTurn when random.Next(4) == 0:
                await _duels.SurrenderGame(duel.ActivePingPongGame!.GameId);
                break;
            case State.PlayerTurn:
                await _duels.SubmitScore(duel.ActivePingPongGame!.GameId, random.Next(1, 100));
                break;
        }

        // The details are awaited before the pick is sent, so the duel can change between the two.
        async Task Pick(PingPongRelationship with) =>
            await _duels.PickGame((await Main.Get<MiniGameManager>().GetMinigameDetails("reflex"))!, with.RelationshipId);
    }

    private void BenMoves(Random random)
    {
        // Ben has no game of his own that could be out of date: he reads the duel from the server
        // before the move and acts on that.
        var (duel, active, finished) = Read(Ben("ListPlayerRelationships", ("players", new List<string> { MeiId })));
        if (duel == null)
        {
            Ben("CreateRelationship", ("opponentId", MeiId));
            return;
        }
        var standing = DuelStanding.Of(duel, active, finished, BenId);
        if (standing.HasGameReward && random.Next(2) == 0)
            Ben("ClaimGameReward", ("pingPongGameId", finished!.pingPongGameId));
        switch (standing.State)
        {
            // Ben answers only an invitation with a score in it, by the same rule that Seen
            // applies.
            case State.Invited when active is { scores.Count: > 0 }:
                Ben(random.Next(4) == 0 ? "DeclineRelationship" : "AcceptRelationship", ("relationshipId", duel.relationshipId));
                break;
            case State.PlayerChoice:
                Ben("PickGame", ("relationshipId", duel.relationshipId), ("minigame", "reflex"));
                break;
            case State.PlayerTurn when random.Next(4) == 0:
                Ben("SurrenderGame", ("pingPongGameId", active!.pingPongGameId));
                break;
            case State.PlayerTurn:
                Ben("SubmitScore", ("pingPongGameId", active!.pingPongGameId), ("score", random.Next(1, 100)));
                break;
        }
    }

    [Fact]
    public void Both_players_see_the_same_duel_after_crossing_calls()
    {
        var moves = new List<Task>();
        Cross(
            60,
            (number, random) =>
            {
                // Taken before the move, so that the returned text describes what Mei saw when it
                // was made.
                var before = SeenHere();
                if (number == 1)
                    _duels.Reset();
                else if (number is > 1 and < 10)
                    moves.Add(MeiMoves(random));
                // After both have accepted, the duel does not restart.
                else if (number == 10)
                    ReplaceBen();
                else if (number > 10)
                    BenMoves(random);
                return before;
            },
            told =>
            {
                // Mei's calls must finish first, since they can cause further pushes; only then is
                // it worth waiting for those and giving the game a second to handle them.
                Until(() => moves.TrueForAll(move => move.IsCompleted));
                AwaitPushes();
                Host.StepFor(1);
                // A failed task counts as completed too, so the wait above would not reveal an
                // exception.
                Assert.All(moves, move => Assert.Null(move.Exception));
                moves.Clear();
                var (here, server) = (SeenHere(), SeenAtServer());
                Assert.True(here == server, $"{told}\nhere   {here}\nserver {server}");
                // Catches leftovers that the comparison cannot see. If there is no duel with Ben,
                // the list has to be empty.
                Assert.DoesNotContain(_duels.AllRelationships, duel => duel != Duel);
            }
        );
    }

    /// <summary>
    /// Plays through to a score of 5, because an invitation without one stays invisible to Ben. The
    /// returned object is the manager's own, so callers can read later changes from it.
    /// </summary>
    private PingPongRelationship MeiInvites()
    {
        var duel = Get(_duels.CreateRelationship(BenId, PingPongCreateRelationshipPlacement.ChatPlay)).relationship!;
        var reflex = Get(Main.Get<MiniGameManager>().GetMinigameDetails("reflex"))!;
        Assert.True(Get(_duels.SubmitScore(Get(_duels.PickGame(reflex, duel.RelationshipId)).game!.GameId, 5)));
        return duel;
    }

    private void BenInvites()
    {
        // Gives the new duel a later server time than what happened just before the call.
        ServerAhead += TimeSpan.FromSeconds(15);
        Ben("CreateRelationship", ("opponentId", MeiId));
        BenPlays("reflex");
    }

    /// <param name="back">Minutes by which the server's clock is set back during the test.</param>
    [Theory]
    [InlineData("leaves", 0)]
    [InlineData("declines", 0)]
    [InlineData("declines and invites", 0)]
    [InlineData("declines and invites", 5)]
    public void Changes_during_a_lost_connection_are_shown_after_the_reconnect(string ben, int back)
    {
        var duel = MeiInvites();
        // Held until the end of the test, so Mei's game can learn of Ben's actions only through
        // the reconnect.
        PushesWait = true;
        if (ben == "leaves")
            ReplaceBen();
        else
            Ben("DeclineRelationship", ("relationshipId", duel.RelationshipId));
        // With 5 minutes back and the 15 seconds that BenInvites adds, the new invitation is made
        // at a server time about 4 minutes 45 seconds before the decline. It must still appear.
        ServerAhead -= TimeSpan.FromMinutes(back);
        if (ben == "declines and invites")
            BenInvites();

        BreakLine();
        Host.StepFor(1);
        Assert.Equal(SeenAtServer(), SeenHere());
        Assert.Equal(ben == "declines and invites" ? 1 : 0, _duels.AllRelationships.Count());
    }

    /// <summary>A new duel may start before both players know that the old one has ended.</summary>
    [Theory]
    [InlineData("push")]
    [InlineData("reply")]
    public void A_late_message_about_an_ended_duel_does_not_remove_the_new_one(string late)
    {
        if (late == "push")
        {
            var duel = MeiInvites();
            PushesWait = true;
            Ben("DeclineRelationship", ("relationshipId", duel.RelationshipId));
            // The refresh tells Mei's game that the duel is over while the push about it is still
            // held. That push then arrives when the next duel already exists.
            var refreshed = _duels.Refresh(duel);
            Until(() => refreshed.IsCompleted);
            Assert.Null(Duel);
            MeiInvites();
        }
        else
        {
            BenInvites();
            AwaitPushes();
            ReplyTakes = () => 1;
            var declined = _duels.DeclineRelationship(Duel!.RelationshipId);
            // A few steps let the decline go out before Ben invites again.
            Host.Step(3);
            // This request is sent before the game knows that the old duel has ended, and answered afterwards.
            PushesWait = true;
            BenInvites();
            // The reload takes 2 where the decline took 1, so the decline's reply comes in while
            // the reload is still under way.
            ReplyTakes = () => 2;
            BreakLine();
            Until(() => declined.IsCompleted);
        }
        AwaitPushes();
        PushesWait = false;
        Host.StepFor(3);
        Assert.Equal(SeenAtServer(), SeenHere());
        // The comparison alone would also pass if both sides had lost the duel.
        Assert.NotNull(Duel);
    }

    [Fact]
    public void A_declined_duel_is_removed_even_if_it_was_changed_just_before()
    {
        BenInvites();
        AwaitPushes();
        Host.StepFor(0.1);
        ReplyTakes = () => 1;
        // The mute is answered after 1 and the decline, sent a few steps later, after 2. The
        // mute's reply therefore updates the duel while the decline is pending, and must not keep
        // it alive.
        var muted = _duels.MuteRelationship(Duel!.RelationshipId);
        Host.Step(3);
        ReplyTakes = () => 2;
        Assert.True(Get(_duels.DeclineRelationship(Duel.RelationshipId)));
        Assert.True(muted.IsCompleted);
        Assert.Null(Duel);
    }

    /// <summary>The button on his profile led to the ended duel.</summary>
    [Fact]
    public void A_player_who_has_declined_can_be_challenged_from_the_profile()
    {
        var duel = MeiInvites();
        var profile = Screens.SetRootPanelGeneric<FullPlayerProfilePanel>(animate: false);
        // The profile is opened while the duel still exists, so its button has to follow the
        // decline that comes next.
        profile.Player = duel.Opponent!;
        Host.StepFor(1);
        Ben("DeclineRelationship", ("relationshipId", duel.RelationshipId));
        AwaitPushes();
        Host.StepFor(1);
        Host.Tap(profile.Node.FindChild<ChallengeButton>()!.Node);
        Assert.IsType<PvpGameSelectorPanel>(Screens.CurrentPanel);
    }

    /// <summary>The tutorial opened automatically and has no close button, so the player could only retry.</summary>
    [Fact]
    public void The_tutorial_closes_when_the_opponent_refuses_the_game()
    {
        var ben = Main.Get<PlayerManager>().Get(BenId)!;
        Screens.SetRootPanelGeneric<PvpGameSelectorPanel>(animate: false).SetOpponent(ben, PingPongCreateRelationshipPlacement.ChatPlay);
        var reflex = Get(Main.Get<MiniGameManager>().GetMinigameDetails("reflex"))!;
        // The block makes the server refuse Mei's request at the end of the tutorial.
        BenCalls("BlockListRequest", "Add", ("playerId", MeiId));
        var rules = Screens.OpenPopup<TutorialSwipePopup>();
        rules.Setup(reflex.tutorialPages, reflex, ben, showDismissButton: false, fromInGame: false);
        Until(() =>
        {
            // Taps on through the pages until the alert appears. WayOn can be null for a moment,
            // and another popup may have come to the front, so both are checked before a tap.
            if (Screens.CurrentPopup == rules && rules.WayOn is { } way)
                Host.Tap(way);
            return Alert.Length > 0;
        });
        Host.StepFor(1);
        Assert.False(rules.ActiveAndEnabled);
    }

    /// <summary>
    /// Ben surrenders after accepting, which gives Mei the win and a reward. The pushes are awaited
    /// because both actions happen outside her game.
    /// </summary>
    private PingPongRelationship MeiWins()
    {
        var duel = MeiInvites();
        Ben("AcceptRelationship", ("relationshipId", duel.RelationshipId));
        Ben("SurrenderGame", ("pingPongGameId", duel.ActivePingPongGame!.GameId));
        AwaitPushes();
        return duel;
    }

    /// <summary>A request sent in the old week is answered in the new one.</summary>
    [Fact]
    public void The_result_of_a_week_is_shown_despite_an_older_reply()
    {
        var duel = MeiWins();
        ReplyTakes = () => 60;
        // The reconnect loads all duels again.
        BreakLine();
        var refreshed = _duels.Refresh(duel);
        // The refresh must be on its way before the clock jumps, so that its reply still describes
        // the old week.
        Host.Step(3);
        ServerAhead += TimeSpan.FromDays(7);
        Until(() => duel.HasWeeklySummary && _duels.CompletedWeeks.Count == 1);
        // Proves that the summary came without this reply, which is still to arrive.
        Assert.False(refreshed.IsCompleted);
        // One second more than the reply takes. The old reply is handled now and must neither
        // clear the summary nor add a second week.
        Host.StepFor(61);
        Assert.True(refreshed.IsCompleted);
        Assert.Equal((true, 1), (duel.HasWeeklySummary, _duels.CompletedWeeks.Count));
    }

    // ---- the same level

    private string BenMakes(string title)
    {
        var made = BenCalls("GameLabRequest", "Create", ("templateId", "brickbreaker")).GetRLDataList("miniGameList")![0];
        return BenChanges(made.GetString("key")!, title);
    }

    private string BenChanges(string key, string title)
    {
        BenCalls("GameLabRequest", "Save", ("key", key), ("title", title), ("description", ""), ("state", "Complete"));
        return key;
    }

    /// <summary>
    /// Needs a duel in which it is Ben's turn to choose. The score goes to the game named in the
    /// reply to his own pick, so Mei's game need not know of it yet.
    /// </summary>
    private void BenPlays(string game)
    {
        var duel = Read(Ben("ListPlayerRelationships", ("players", new List<string> { MeiId }))).Duel!;
        var picked = Ben("PickGame", ("relationshipId", duel.relationshipId), ("minigame", game));
        Ben("SubmitScore", ("pingPongGameId", picked.GetRLDataList("pingPongGames")![0].GetString("pingPongGameId")), ("score", 5));
    }

    /// <param name="changedAgain">Ben changes the level again after his turn, before Mei's game has loaded it.</param>
    [Theory]
    [InlineData(false)]
    [InlineData(true)]
    public void Both_players_get_the_level_version_that_was_played_first(bool changedAgain)
    {
        // Mei's round with reflex comes first because the choice passes to the other player after
        // a game; Ben's surrender ends it and lets him pick his level.
        var duel = Get(_duels.CreateRelationship(BenId, PingPongCreateRelationshipPlacement.ChatPlay)).relationship!;
        Ben("AcceptRelationship", ("relationshipId", duel.RelationshipId));
        var games = Main.Get<MiniGameManager>();
        var first = Get(_duels.PickGame(Get(games.GetMinigameDetails("reflex"))!, duel.RelationshipId)).game!;
        Assert.True(Get(_duels.SubmitScore(first.GameId, 5)));
        Ben("SurrenderGame", ("pingPongGameId", first.GameId));

        // Mei has seen the level before, so its record is cached.
        var level = BenMakes("Two lives");
        BenPlays(level);
        AwaitPushes();
        Host.StepFor(0.1);
        Assert.Equal("Two lives", Get(games.GetMinigameDetails(level))!.title);
        // Ends Ben's round and plays another of Mei's, so that Ben may choose the same level a
        // second time, now with a changed title.
        Assert.True(Get(_duels.SurrenderGame(duel.ActivePingPongGame!.GameId)));
        Assert.True(
            Get(_duels.SubmitScore(Get(_duels.PickGame(Get(games.GetMinigameDetails("reflex"))!, duel.RelationshipId)).game!.GameId, 5))
        );
        Ben("SurrenderGame", ("pingPongGameId", duel.ActivePingPongGame!.GameId));
        BenChanges(level, "Five lives");
        BenPlays(level);
        AwaitPushes();
        Host.StepFor(0.1);
        // Keeps news of a further change from reaching Mei's game before it loads the level.
        PushesWait = true;
        if (changedAgain)
            BenChanges(level, "Nine lives");

        var host = Screens.SetRootPanelGeneric<PvpGameController>(animate: false);
        host.SetRelationshipAndGame(duel);
        Until(() => host.MgController?.currentRound != null);
        // "Two lives" would mean that the cached record was used, and "Nine lives" that the newest
        // version was loaded. Ben scored on "Five lives", so Mei has to play that one.
        Assert.Equal("Five lives", host.MgController!.currentRound!.minigameDetails!.title);
    }

    // ---- inviting and leaving

    [Fact]
    public void Inviting_a_player_who_has_just_invited_tells_who_was_first()
    {
        Main.Get<MiniGameManager>().SetTutorialViewed("reflex");
        var ben = Main.Get<PlayerManager>().Get(BenId)!;
        Screens.SetRootPanelGeneric<AsyncGamesPanel>(animate: false);
        Screens.PushGeneric<PvpGameSelectorPanel>(animate: false).SetOpponent(ben, PingPongCreateRelationshipPlacement.ChatPlay);
        Screens.OpenPopup<PvpStartGameToastPopup>().SetOpponentAndGame(ben, "reflex");
        Host.StepFor(1);
        // Ben creates the duel while Mei's start popup is already open. He has not played yet, so
        // she learns of it only when her own attempt fails.
        Ben("CreateRelationship", ("opponentId", MeiId));

        // Repeated attempts get the same message.
        for (var i = 0; i < 2; i++)
        {
            PlayInVain();
            Assert.Contains("is choosing the first game", string.Join(' ', Screens.CurrentPopup!.Node.Texts()));
            Screens.OpenPopup<PvpStartGameToastPopup>().SetOpponentAndGame(ben, "reflex");
            Host.StepFor(1);
        }
    }

    private void Await(Task task) => Until(() => task.IsCompleted);

    /// <summary>Tries to play with the default options, and expects the message about the existing duel.</summary>
    private void PlayInVain(Action? meanwhile = null)
    {
        Host.Tap(Screens.CurrentPopup!.Node, "Play");
        Until(() => Screens.CurrentPanel is ModPanel);
        Host.StepFor(1);
        meanwhile?.Invoke();
        // The button ignores taps while the options load on another thread.
        Until(() =>
        {
            if (Screens.CurrentPanel is ModPanel options)
                Host.Tap(options.Node, "Play");
            return Screens.CurrentPopup is ExistingRelationshipPopup;
        });
        Host.StepFor(1);
    }

    /// <param name="isHeard">Mei's game learns of the stored choice while she looks at the options of the other game.</param>
    [Theory]
    [InlineData(false)]
    [InlineData(true)]
    public void After_a_lost_reply_the_player_sees_the_game_that_the_server_has_kept(bool isHeard)
    {
        var games = Main.Get<MiniGameManager>();
        games.SetTutorialViewed("counting");
        var (_, duel) = Get(_duels.CreateRelationship(BenId, PingPongCreateRelationshipPlacement.Unknown));
        var reflex = Get(games.GetMinigameDetails("reflex"))!;
        // Kept in a variable because the replacement calls it; reading Server.Answer inside would
        // call the replacement itself without end.
        var carryOut = Server.Answer;
        Server.Answer = request =>
        {
            // The server carries out the pick and only the answer is lost, so Mei's game reports a
            // failure although reflex is stored.
            carryOut(request);
            return Reply.Lost;
        };
        Assert.False(Get(_duels.PickGame(reflex, duel!.RelationshipId)).success);
        Server.Answer = carryOut;

        Screens.SetRootPanelGeneric<AsyncGamesPanel>(animate: false);
        // Mei now asks for another game, so the page at the end shows whether her last wish or the
        // stored choice counts.
        Screens.OpenPopup<PvpStartGameToastPopup>().SetOpponentAndGame(Main.Get<PlayerManager>().Get(BenId)!, "counting");
        Host.StepFor(1);
        PlayInVain(() =>
        {
            if (isHeard)
                Await(_duels.Refresh(duel));
        });
        Host.Tap(Screens.CurrentPopup!.Node, "To the duel");
        Host.StepFor(1);
        Assert.Contains("Top = Bottom", ((PingPongPvpSummaryPanel)Screens.CurrentPanel!).Node.Texts());
    }

    /// <param name="late">Which message arrives last.</param>
    [Theory]
    [InlineData("reply")]
    [InlineData("push")]
    public void A_duel_ends_when_the_opponent_deletes_the_account(string late)
    {
        var duel = MeiWins();
        Until(() => duel.HasGameReward);

        (PushesWait, ReplyTakes) = (late == "push", () => late == "reply" ? 1 : 0);
        var page = Screens.SetRootPanelGeneric<PingPongPvpSummaryPanel>(animate: false);
        var refreshed = _duels.Refresh(duel);
        // The refresh has to reach the server before the account goes, so that its reply still
        // contains the duel.
        Host.Step(3);
        BenCalls("DeleteAccount", null);
        // The page is given a duel that no longer exists at the server, and has to leave by itself
        // once the game finds out.
        page.SetRelationship(duel);
        AwaitPushes();
        Host.StepFor(3);
        // Released only after the reply has been handled, which makes the push the last message in
        // that case.
        PushesWait = false;
        Until(() => refreshed.IsCompleted && Screens.CurrentPanel is AsyncGamesPanel);
        Assert.Null(Duel);
        Assert.Empty(_duels.AllRelationships);
    }
}
