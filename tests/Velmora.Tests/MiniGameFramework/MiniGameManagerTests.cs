namespace Velmora.Tests;

public sealed class MiniGameManagerTests : TestApp
{
    /// <summary>
    /// Each record stands for one case: a free released game, an external one, one unlocked by
    /// league, an inactive one, and one whose assetId matches no built-in game.
    /// </summary>
    private const string Stock = """
        {"version":"1","miniGameList":[
         {"key":"reflex","assetId":"reflex","status":"released","unlockType":"free","category":"numbers","title":"Top = Bottom"},
         {"key":"test","assetId":"reflex","status":"external","unlockType":"free"},
         {"key":"league1","assetId":"reflex","status":"released","unlockType":"league"},
         {"key":"old","assetId":"reflex","status":"inactive"},
         {"key":"future","assetId":"notHere","status":"released","unlockType":"free"}]}
        """;

    private readonly StandInServer _service = new();
    private readonly ILocalUser _player = StandIns.Player();
    private readonly List<string> _alerts = [];
    private readonly SignalBus _signals = new();
    /// <summary>
    /// Not readonly, because tests that imitate a restart put a second manager here.
    /// </summary>
    private MiniGameManager _games;

    public MiniGameManagerTests()
    {
        // The signals are declared and the player is prepared before Start, since the manager uses
        // both from its construction on.
        _signals.Declare<ZingwellReloadSignal>();
        _signals.Declare<MinigameDetailsUpdate>();
        _signals.Declare<MinigameDetailsUpdateSignal>();
        _signals.Declare<InstantGameConfigsUpdate>();
        _signals.Declare<FinishedRoundSignal>();
        _signals.Declare<PlayerMinigameInfoSignal>();
        _signals.Declare<MiniGameEventSignal>();
        _signals.Declare<MinigameListUpdateSignal>();
        _signals.Declare<DynamicDetailsUpdatedSignal>();
        _signals.Declare<GameAssetPurchasedSignal>();
        _signals.Declare<AlertSignal>();
        _signals.Subscribe<AlertSignal>(alert => _alerts.Add(alert.Text));
        _player.Ready().iq = 5;
        _service.Signals = _signals;
        _games = Start();
    }

    /// <summary>
    /// Each call makes a new manager on the same server, player and signals. Dispose the previous
    /// one first, or two managers would react to the same signals.
    /// </summary>
    private MiniGameManager Start() =>
        new(new Scope(), new Config(), _service, new Records(), _player, new MinigameAssetList([new Reflex()]), new(_service), _signals);

    public override void Dispose()
    {
        // Some tests have already disposed this manager themselves, so its Dispose has to accept a
        // second call.
        _games.Dispose();
        base.Dispose();
    }

    /// <summary>
    /// The only built-in game. Its panel name finds an editor only after a test has registered a
    /// template under it.
    /// </summary>
    private sealed class Reflex : MinigameAssetLocation
    {
        public override string key => "reflex";
        public override string gameLabPanel => "Test/Editor";
        public override ModPanelBuilder? modPanelBuilder => new ModPanelBuilder_Reflex();

        public override Node BuildController() => new("reflex");
    }

    private sealed class Records : IConfigLoader
    {
        /// <summary>
        /// Calls completion before it returns, so the catalogue is filled without a frame passing.
        /// Any key other than the inventory's gets the list of purchasable assets, in which "wall"
        /// costs 20 coins.
        /// </summary>
        public void GetBlob<T>(string key, int reqVersion, Action<T?>? completion)
            where T : class =>
            completion?.Invoke(
                Json.Read<T>(key == "minigamesInventory" ? Stock : """[{"key":"wall","unlockType":"coins","unlockValue":20}]""")
            );

        public void LoadConfig(string json) { }

        public void RequiredConfigList(IReadOnlyList<IRLConfig> requiredConfigs) { }

        public void ListenForAppInitComplete(Action callback) { }

        public IReadOnlyList<IRLConfig>? GetPendingConfigs() => null;
    }

    /// <summary>
    /// Wraps the records in a server reply. An empty string is a valid reply without records,
    /// whereas null means that the reply is lost.
    /// </summary>
    private void Serve(Func<RLData, string?> records) =>
        _service.Answer = request => records(request) is { } list ? $$$"""{"scriptData":{"miniGameList":[{{{list}}}]}}""" : Reply.Lost;

    /// <summary>
    /// The record contains no level. Tests that need more fields cut off the closing brace with
    /// [..^1] and append them.
    /// </summary>
    private static string Made(string key, string assetId = "reflex") =>
        $$"""{"key":"{{key}}","assetId":"{{assetId}}","status":"released","creatorId":"p7"}""";

    /// <summary>
    /// Steps the app until the task ends or the limit in simulated seconds is reached. Blocking on
    /// the task instead would hang, because its progress depends on these steps.
    /// </summary>
    private T Result<T>(Task<T> task, double limit = 60)
    {
        Host.StepUntil(() => task.IsCompleted, limit);
        Assert.True(task.IsCompleted);
        return task.Result;
    }

    [Fact]
    public void Only_released_and_unlocked_games_are_offered()
    {
        Assert.True(_games.initComplete);
        // The other four drop out: "test" is external, "league1" is locked, "old" is inactive and
        // "future" has no built-in game behind it.
        Assert.Equal(["reflex"], _games.MinigamesForGrid().Select(game => game.key));
        Assert.True(_games.IsLocked("test"));
        Assert.False(_games.IsMiniGameAvailableLocally("future"));
        Assert.True(_games.IsMiniGameAvailableLocally("random"));

        VelmoraPrefs.thisAppReleaseStatus = MiniGameReleaseStatus.External;
        _player.unlockedMinigames = "league1,";
        // Changing the player's list alone is not enough here. The manager takes over the unlocked
        // keys in this call, and the grid then includes "league1".
        _games.SyncUnlockedMgList();
        Assert.Equal(["reflex", "test", "league1"], _games.MinigamesForGrid().Select(game => game.key));
        // A known category is shown with a capital, a record without one falls under "other", and
        // an unknown key gets a default title.
        Assert.Equal(
            ("Numbers", "other", "Game Title"),
            (_games.CategoryForKey("reflex"), _games.CategoryForKey("test"), _games.GetMiniGameTitle("no"))
        );
    }

    [Fact]
    public void Only_built_in_games_have_options_and_an_editor()
    {
        Assert.True(_games.IsModdable("reflex"));
        Assert.NotNull(Result(_games.GetModPanelBuilder("reflex")));
        Assert.False(_games.IsModdable("future"));
        // The right to change games depends on the player's iq: 5 is enough, 2 is not.
        _player.iq = 2;
        Assert.False(_games.IsModdable("reflex"));

        Serve(_ => Made("byPlayer"));
        Assert.Null(Result(_games.GetModPanelBuilder("byPlayer")));
        _player.iq = 5;
        // The record uses the same assetId as the built-in game, but it was made by a player. That
        // rules it out even with the iq back at 5.
        Assert.False(_games.IsModdable("byPlayer"));

        Templates.Register("Test/Editor", () => new Node("Editor"));
        Assert.NotNull(_games.GetGameLabPanelPrefab("reflex", new Scope()));
        Assert.Null(_games.GetGameLabPanelPrefab("future", new Scope()));
    }

    [Fact]
    public void Missing_records_are_requested_in_batches_of_ten()
    {
        Serve(request => string.Join(",", Keys(request).Where(key => key != "g3").Select(key => Made(key))));
        var waits = Enumerable.Range(0, 25).Select(i => _games.GetMinigameDetails($"g{i}")).ToList();
        var twice = _games.GetMinigameDetails("g24");
        Assert.Equal("g24", Result(twice)!.key);
        // 25 different keys make batches of 10, 10 and 5. The second call for g24 joins the
        // waiting request and adds no key.
        Assert.Equal([10, 10, 5], _service.Asked.Select(json => Keys(RLObject.FromJson(json)!).Count));
        // The server leaves out g3, so its task ends with null instead of waiting forever, and the
        // others in its batch are not affected.
        Assert.Equal([3], Enumerable.Range(0, 25).Where(i => Result(waits[i]) is null));
    }

    [Fact]
    public void Levels_are_removed_from_memory_and_loaded_again_for_a_round()
    {
        // 40 levels of 450,000 characters are 18 million in total, more than the manager keeps.
        const int games = 40;
        var level = new string('x', 450_000);
        // Other data of a level may be as large as the level itself.
        Serve(request =>
            string.Join(
                ",",
                Keys(request)
                    .Select(key =>
                        $$$"""{{{{Made(key)[1..^1]}}},"gameConfigs":{"Easy":"{{{level}}}"},"presetMapping":{"1":"{{{level}}}"}}"""
                    )
            )
        );
        var seen = Enumerable.Range(0, games).Select(i => Result(_games.GetMinigameDetails($"g{i}"))!).ToList();
        // Between 10 and 15 million characters means that 23 to 33 of the 40 levels are still in
        // memory.
        Assert.InRange(seen.Sum(game => game.GetGameConfigJson()?.Length ?? 0), 10_000_000, 15_000_000);
        Assert.Equal(level, seen[^1].GetGameConfigJson());

        // Loading the same game again must not remove other levels from memory.
        for (var i = 0; i < games; i++)
        {
            var again = _games.AskAgain($"g{games - 1}");
            Assert.True(Host.StepUntil(() => again.IsCompleted));
        }
        Assert.Equal(level, seen[^2].GetGameConfigJson());

        // The oldest level was dropped, but its record stays. Preparing the controller for a round
        // loads the level back into the same object.
        Assert.Null(seen[0].GetGameConfigJson());
        Result(_games.GetControllerPrefabForKey("g0", instantiate: true));
        Assert.Equal(level, seen[0].GetGameConfigJson());

        _service.Answer = _ => Reply.Lost;
        // The level of g1 was dropped as well and cannot be loaded now, so there is no controller
        // instead of one without a level.
        Assert.Null(Result(_games.GetControllerPrefabForKey("g1", instantiate: true)));
    }

    [Fact]
    public void A_level_that_was_left_out_of_a_list_is_loaded_for_its_round()
    {
        Serve(request =>
            string.Join(
                ",",
                Keys(request)
                    .Select(key =>
                        Made(key)[..^1]
                        + (
                            request.GetObject("params")!.GetBoolean("forList") == true
                                ? ""","levelIsLeftOut":true}"""
                                : ""","gameConfigs":{"Easy":"{}"}}"""
                        )
                    )
            )
        );
        var game = Result(_games.GetMinigameDetails("g"))!;
        // The first request has forList set, so the record arrives without its level. The request
        // for the round does not, and its reply fills in the same object.
        Assert.Null(game.GetGameConfigJson());
        Result(_games.GetControllerPrefabForKey("g", instantiate: true));
        Assert.Equal("{}", game.GetGameConfigJson());

        // The reply for the list arrives again, late. Then one with a newer version of the game arrives.
        Answer("");
        Assert.Equal("{}", Result(_games.GetMinigameDetails("g"))!.GetGameConfigJson());
        Answer(",\"modified\":\"2031-01-01T00:00:00Z\"");
        // The late reply for the same version must not erase the loaded level. A newer version
        // makes the old level outdated, so the catalogue marks it as forgotten, while the object
        // already handed out keeps its level for a round in progress.
        Assert.True(Result(_games.GetMinigameDetails("g"))!.LevelIsForgotten);
        Assert.Equal("{}", game.GetGameConfigJson());

        // Fires the signal directly, so a reply can arrive at a chosen moment without a request.
        void Answer(string more) =>
            _signals.Fire(
                new MinigameDetailsUpdate { minigameList = [RLObject.FromJson(Made("g")[..^1] + more + ""","levelIsLeftOut":true}""")!] }
            );
    }

    [Fact]
    public void A_game_without_a_record_is_skipped_and_requested_again_later()
    {
        Serve(_ => "");
        Assert.Equal(["reflex"], Result(_games.GetPlayableGames(["reflex", "hidden"])).Select(game => game.key));
        Serve(_ => Made("hidden"));
        Assert.Single(Result(_games.GetPlayableGames(["reflex", "hidden"])));
        // The server knows "hidden" by now, but the empty answer is remembered, so the second call
        // sends nothing. After 121 seconds the key is requested again.
        Assert.Single(_service.Asked);
        Host.StepFor(121);
        Assert.Equal(["reflex", "hidden"], Result(_games.GetPlayableGames(["reflex", "hidden"])).Select(game => game.key));
    }

    [Fact]
    public void Records_are_requested_again_after_a_lost_reply()
    {
        _service.Answer = _ => null;
        var wait = _games.GetMinigameDetails("g1");
        Host.StepFor(9);
        // After 9 seconds without a reply the first request is still the only one. Result then
        // steps on until the manager repeats it, and that reply also completes the original task.
        Assert.Single(_service.Asked);
        Serve(_ => Made("g1"));
        Assert.NotNull(Result(wait));
        Assert.Equal(2, _service.Asked.Count);
    }

    [Fact]
    public void Counters_are_requested_at_most_every_two_minutes()
    {
        _service.Answer = _ => """{"scriptData":{"details":{"playCount":7,"unlockedAssets":["wall"]}}}""";
        var (first, second) = (_games.GetMinigameDynamicDetails("reflex"), _games.GetMinigameDynamicDetails("reflex"));
        // Both calls share one request and receive the same object.
        Assert.Same(Result(first), Result(second));
        Assert.Equal(7, first.Result!.playCount);
        // "wall" is already among the unlocked assets in the reply, so the purchase succeeds
        // without another request. An asset that is not in the list is refused.
        Assert.True(Result(_games.PurchaseGameAsset("reflex", "wall")));
        Assert.False(Result(_games.PurchaseGameAsset("reflex", "unknown")));
        Assert.Single(_service.Asked);

        _signals.Fire(
            new FinishedRoundSignal
            {
                round = new() { minigameDetails = _games.MinigameDetails[0], mode = MiniGameModes.Solo },
            }
        );
        // A finished round raises the counter from 7 to 8 locally, in the object that callers
        // already hold.
        Assert.Equal(8, first.Result.playCount);

        Host.StepFor(121);
        _service.Answer = _ => """{"error":{"message":"no"}}""";
        // More than two minutes have passed, so a request is sent. It fails, and the last known
        // values remain instead of null.
        Assert.Equal(8, Result(_games.GetMinigameDynamicDetails("reflex"))!.playCount);
        Assert.Equal(2, _service.Asked.Count);
        Assert.Equal("Request Error: no", Assert.Single(_alerts));

        // An open screen repeats the request, but the player is told only once.
        Host.StepFor(121);
        Result(_games.GetMinigameDynamicDetails("reflex"));
        Assert.Equal(3, _service.Asked.Count);
        Assert.Single(_alerts);
    }

    [Fact]
    public void A_leaderboard_is_loaded_page_by_page()
    {
        _service.Answer = request =>
            request.GetRLData("params")!.GetString("pagingToken") is null
                ? """{"scriptData":{"leaderboard":{"pagingToken":"t1","records":[{"ownerId":"a","score":9},{"ownerId":"b","score":8}]}}}"""
                : """{"scriptData":{"leaderboard":{"records":[{"ownerId":"c","score":7}]}}}""";
        Assert.Equal(2, Result(_games.GetMinigameLeaderboard("reflex", 2, false))!.Count);
        Assert.Equal(["a", "b", "c"], Result(_games.GetMinigameLeaderboard("reflex", 20, false))!.Select(entry => entry.UserId));
        Result(_games.GetMinigameLeaderboard("reflex", 50, false));
        Assert.Equal(2, _service.Asked.Count);
        // 2 rows are already there, so the call for 20 asks only for the 18 that follow token t1.
        // The second page has no token, which marks the end, so the call for 50 sends nothing.
        Assert.Contains("\"entries\":18,\"pagingToken\":\"t1\"", _service.Asked[1]);
    }

    [Fact]
    public void Two_simultaneous_leaderboard_requests_both_get_all_rows()
    {
        _service.Answer = request =>
        {
            var asked = request.GetRLData("params")!;
            // The token is simply the number of the next row: no token and 3 entries give rows 0
            // to 2 and the token 3.
            var first = int.Parse(asked.GetString("pagingToken") ?? "0");
            var end = first + (int)asked.GetNumber("entries")!;
            var rows = string.Join(",", Enumerable.Range(first, end - first).Select(i => $$"""{"ownerId":"{{i}}","score":9}"""));
            // The spaces keep the closing braces apart, because two in a row would end an
            // interpolation in this kind of string.
            return $$"""{"scriptData":{"leaderboard":{"pagingToken":"{{end}}","records":[{{rows}}] } } }""";
        };
        var (few, many) = (_games.GetMinigameLeaderboard("reflex", 3, false), _games.GetMinigameLeaderboard("reflex", 10, false));
        Host.StepFor(0.5);
        Assert.True(few.Result!.Count >= 3);
        // Overlapping requests must not produce repeated or skipped rows: the longer list has to
        // hold exactly 0 to 9 in order.
        Assert.Equal(Enumerable.Range(0, 10).Select(i => $"{i}"), many.Result!.Select(entry => entry.UserId));
    }

    [Fact]
    public void A_score_is_kept_while_the_server_is_unreachable()
    {
        var sent = 0;
        // Marks a round as running, which holds back the message about the failed submission until
        // COMPLETE.
        _signals.Fire(new MiniGameEventSignal { eventType = MiniGameEventSignal.EventType.START });
        _games.SubmitPracticeEntry(4870, "DE", "reflex", 5, "practice", "round-1", () => sent++, null);
        Host.Step(5);
        // No message appears during the next round.
        Assert.Empty(_alerts);
        _signals.Fire(new MiniGameEventSignal { eventType = MiniGameEventSignal.EventType.COMPLETE });
        // The result screen opens now and would close a message.
        Host.StepFor(0.5);
        Assert.Empty(_alerts);
        Host.StepFor(1);
        Assert.Equal((0, 1), (sent, _alerts.Count));

        _games.Dispose();
        // Counted after Dispose, so that only the requests of the second manager are compared.
        var before = _service.Asked.Count;
        _service.Answer = _ => """{"scriptData":{"xp":10}}""";
        var xp = Wallet.Xp.Value;
        _games = Start();
        Host.StepFor(0.5);
        // The saved score is sent soon after the restart, and its XP are added from this reply.
        // The reload signal that follows must not send it again.
        Assert.Equal(xp + 10, Wallet.Xp.Value);
        Assert.Contains("\"eventKey\":\"SubmitPracticeEntry\",\"msTaken\":4870", Assert.Single(_service.Asked.Skip(before)));
        _signals.Fire<ZingwellReloadSignal>();
        Host.StepFor(0.5);
        Assert.Equal(before + 1, _service.Asked.Count);
    }

    /// <summary>
    /// Lists the round of each submission in the order sent, including repeated attempts.
    /// </summary>
    private List<string> RoundsSent() =>
        _service.All<LogEventRequest_SubmitPracticeEntry>().Select(sent => (string)sent.JSONData["roundId"]!).ToList();

    private void Play(string round, Action? sent = null) =>
        _games.SubmitPracticeEntry(100, "DE", "reflex", 5, "practice", round, sent, null);

    [Fact]
    public void A_damaged_list_of_saved_scores_does_not_block_later_ones()
    {
        // The three values are text cut off in the middle, a number instead of a list, and a list
        // without one usable entry. Each time the new score must be sent once and the stored list
        // must end up empty.
        foreach (var damaged in new[] { "[\"{\\\"even", "7", "[null,\"no call\",\"[]\",{}]" })
        {
            VelmoraPrefs.Store.Set(RetryQueue.Prefix + StandIns.PlayerId, damaged);
            var sent = 0;
            _service.Answer = _ => "{}";
            Play(damaged, () => sent++);
            Host.Step(5);
            Assert.Equal((1, "[]"), (sent, VelmoraPrefs.Store.GetString(RetryQueue.Prefix + StandIns.PlayerId)));
        }
    }

    [Fact]
    public void A_score_that_always_fails_does_not_block_the_others()
    {
        var stumbles = true;
        _service.Answer = _ => "{}";
        // The pattern covers both names before && applies, so a and b are lost while stumbles is
        // true, and c gets a reply.
        _service.On<LogEventRequest_SubmitPracticeEntry>(request =>
            stumbles && (string)request.JSONData["roundId"]! is "a" or "b" ? Reply.Lost : """{"scriptData":{"xp":10}}"""
        );
        var xp = Wallet.Xp.Value;
        Play("a");
        Play("b");
        Play("c");
        Host.StepFor(61);
        // c is sent exactly once although a and b, which were queued before it, keep failing.
        Assert.Single(RoundsSent(), "c");
        stumbles = false;
        Host.StepFor(61);
        Assert.Equal("[]", VelmoraPrefs.Store.GetString(RetryQueue.Prefix + StandIns.PlayerId));
        // The XP were already added at the end of these rounds.
        Assert.Equal(xp, Wallet.Xp.Value);
    }

    [Fact]
    public void Saved_scores_survive_a_log_out_and_are_sent_only_for_their_player()
    {
        Play("a");
        Host.Step(5);
        RetryQueue.ForgetPlayer();
        _games.Dispose();
        _service.Answer = _ => "{}";
        // The attempts for "a" that failed before the log-out are counted here, so that later
        // comparisons see only new ones.
        var before = RoundsSent().Count;

        _player.velmoraID.Returns("another");
        _games = Start();
        Host.StepFor(61);
        // The list is stored under the id of its player, so another player's manager sends nothing
        // within a minute.
        Assert.Equal(before, RoundsSent().Count);
        _games.Dispose();

        _player.velmoraID.Returns(StandIns.PlayerId);
        _games = Start();
        Host.Step(5);
        Assert.Equal(["a"], RoundsSent()[before..]);
    }

    [Fact]
    public void A_disposed_catalogue_ignores_signals()
    {
        _games.Dispose();
        // The message reaches its listeners without going through _signals, so the manager has to
        // give up this subscription as well when it is disposed.
        new ScriptMessage_MiniGameUnlocked(RLObject.FromJson("""{"data":{"unlockedMinigames":"league1,"}}""")!).NotifyListeners();
        Assert.Empty(_player.unlockedMinigames!);
    }

    /// <summary>
    /// Reads which games a request asks for. Replies are built from this list, and the batch test
    /// counts it.
    /// </summary>
    private static List<string> Keys(RLData request) => request.GetRLData("params")!.GetStringList("minigameKeys")!;
}
