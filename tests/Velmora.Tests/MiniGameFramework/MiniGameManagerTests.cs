namespace Velmora.Tests;

public sealed class MiniGameManagerTests : TestApp
{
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
    private MiniGameManager _games;

    public MiniGameManagerTests()
    {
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

    private MiniGameManager Start() =>
        new(new Scope(), new Config(), _service, new Records(), _player, new MinigameAssetList([new Reflex()]), new(_service), _signals);

    public override void Dispose()
    {
        _games.Dispose();
        base.Dispose();
    }

    private sealed class Reflex : MinigameAssetLocation
    {
        public override string key => "reflex";
        public override string gameLabPanel => "Test/Editor";
        public override ModPanelBuilder? modPanelBuilder => new ModPanelBuilder_Reflex();

        public override Node BuildController() => new("reflex");
    }

    private sealed class Records : IConfigLoader
    {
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

    private void Serve(Func<RLData, string?> records) =>
        _service.Answer = request => records(request) is { } list ? $$$"""{"scriptData":{"miniGameList":[{{{list}}}]}}""" : Reply.Lost;

    private static string Made(string key, string assetId = "reflex") =>
        $$"""{"key":"{{key}}","assetId":"{{assetId}}","status":"released","creatorId":"p7"}""";

    private T Result<T>(Task<T> task, double limit = 60)
    {
        Host.StepUntil(() => task.IsCompleted, limit);
        Assert.True(task.IsCompleted);
        return task.Result;
    }

    [Fact]
    public void Only_games_that_are_released_here_and_unlocked_are_offered()
    {
        Assert.True(_games.initComplete);
        Assert.Equal(["reflex"], _games.MinigamesForGrid().Select(game => game.key));
        Assert.True(_games.IsLocked("test"));
        Assert.False(_games.IsMiniGameAvailableLocally("future"));
        Assert.True(_games.IsMiniGameAvailableLocally("random"));

        VelmoraPrefs.thisAppReleaseStatus = MiniGameReleaseStatus.External;
        _player.unlockedMinigames = "league1,";
        _games.SyncUnlockedMgList();
        Assert.Equal(["reflex", "test", "league1"], _games.MinigamesForGrid().Select(game => game.key));
        Assert.Equal(
            ("Numbers", "other", "Game Title"),
            (_games.CategoryForKey("reflex"), _games.CategoryForKey("test"), _games.GetMiniGameTitle("no"))
        );
    }

    [Fact]
    public void Options_and_editor_belong_to_stock_games_that_have_them()
    {
        Assert.True(_games.IsModdable("reflex"));
        Assert.NotNull(Result(_games.GetModPanelBuilder("reflex")));
        Assert.False(_games.IsModdable("future"));
        _player.iq = 2;
        Assert.False(_games.IsModdable("reflex"));

        Serve(_ => Made("byPlayer"));
        Assert.Null(Result(_games.GetModPanelBuilder("byPlayer")));
        _player.iq = 5;
        Assert.False(_games.IsModdable("byPlayer"));

        Templates.Register("Test/Editor", () => new Node("Editor"));
        Assert.NotNull(_games.GetGameLabPanelPrefab("reflex", new Scope()));
        Assert.Null(_games.GetGameLabPanelPrefab("future", new Scope()));
    }

    [Fact]
    public void Missing_records_are_fetched_ten_at_a_time_and_each_wait_ends()
    {
        Serve(request => string.Join(",", Keys(request).Where(key => key != "g3").Select(key => Made(key))));
        var waits = Enumerable.Range(0, 25).Select(i => _games.GetMinigameDetails($"g{i}")).ToList();
        var twice = _games.GetMinigameDetails("g24");
        Assert.Equal("g24", Result(twice)!.key);
        Assert.Equal([10, 10, 5], _service.Asked.Select(json => Keys(RLObject.FromJson(json)!).Count));
        Assert.Equal([3], Enumerable.Range(0, 25).Where(i => Result(waits[i]) is null));
    }

    [Fact]
    public void Long_lists_of_long_levels_do_not_fill_the_memory_and_a_round_has_its_level_again()
    {
        const int games = 40;
        var level = new string('x', 450_000);
        // What stands beside a level may be as long.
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
        Assert.InRange(seen.Sum(game => game.GetGameConfigJson()?.Length ?? 0), 10_000_000, 15_000_000);
        Assert.Equal(level, seen[^1].GetGameConfigJson());

        // The same game, heard of again and again, takes no other's place.
        for (var i = 0; i < games; i++)
        {
            var again = _games.AskAgain($"g{games - 1}");
            Assert.True(Host.StepUntil(() => again.IsCompleted));
        }
        Assert.Equal(level, seen[^2].GetGameConfigJson());

        Assert.Null(seen[0].GetGameConfigJson());
        Result(_games.GetControllerPrefabForKey("g0", instantiate: true));
        Assert.Equal(level, seen[0].GetGameConfigJson());

        _service.Answer = _ => Reply.Lost;
        Assert.Null(Result(_games.GetControllerPrefabForKey("g1", instantiate: true)));
    }

    [Fact]
    public void A_level_that_a_list_does_without_comes_with_its_round()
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
        Assert.Null(game.GetGameConfigJson());
        Result(_games.GetControllerPrefabForKey("g", instantiate: true));
        Assert.Equal("{}", game.GetGameConfigJson());

        // The list's answer comes once more, late, and then one with its maker's next version.
        Answer("");
        Assert.Equal("{}", Result(_games.GetMinigameDetails("g"))!.GetGameConfigJson());
        Answer(",\"modified\":\"2031-01-01T00:00:00Z\"");
        Assert.True(Result(_games.GetMinigameDetails("g"))!.LevelIsForgotten);
        Assert.Equal("{}", game.GetGameConfigJson());

        void Answer(string more) =>
            _signals.Fire(
                new MinigameDetailsUpdate { minigameList = [RLObject.FromJson(Made("g")[..^1] + more + ""","levelIsLeftOut":true}""")!] }
            );
    }

    [Fact]
    public void A_game_without_a_record_is_left_out_at_once_and_looked_for_again_later()
    {
        Serve(_ => "");
        Assert.Equal(["reflex"], Result(_games.GetPlayableGames(["reflex", "hidden"])).Select(game => game.key));
        Serve(_ => Made("hidden"));
        Assert.Single(Result(_games.GetPlayableGames(["reflex", "hidden"])));
        Assert.Single(_service.Asked);
        Host.StepFor(121);
        Assert.Equal(["reflex", "hidden"], Result(_games.GetPlayableGames(["reflex", "hidden"])).Select(game => game.key));
    }

    [Fact]
    public void Without_a_reply_the_same_records_are_asked_for_again()
    {
        _service.Answer = _ => null;
        var wait = _games.GetMinigameDetails("g1");
        Host.StepFor(9);
        Assert.Single(_service.Asked);
        Serve(_ => Made("g1"));
        Assert.NotNull(Result(wait));
        Assert.Equal(2, _service.Asked.Count);
    }

    [Fact]
    public void Counters_are_asked_for_once_in_two_minutes()
    {
        _service.Answer = _ => """{"scriptData":{"details":{"playCount":7,"unlockedAssets":["wall"]}}}""";
        var (first, second) = (_games.GetMinigameDynamicDetails("reflex"), _games.GetMinigameDynamicDetails("reflex"));
        Assert.Same(Result(first), Result(second));
        Assert.Equal(7, first.Result!.playCount);
        Assert.True(Result(_games.PurchaseGameAsset("reflex", "wall")));
        Assert.False(Result(_games.PurchaseGameAsset("reflex", "unknown")));
        Assert.Single(_service.Asked);

        _signals.Fire(
            new FinishedRoundSignal
            {
                round = new() { minigameDetails = _games.MinigameDetails[0], mode = MiniGameModes.Solo },
            }
        );
        Assert.Equal(8, first.Result.playCount);

        Host.StepFor(121);
        _service.Answer = _ => """{"error":{"message":"no"}}""";
        Assert.Equal(8, Result(_games.GetMinigameDynamicDetails("reflex"))!.playCount);
        Assert.Equal(2, _service.Asked.Count);
        Assert.Equal("Request Error: no", Assert.Single(_alerts));

        // A page that stays open asks again, and says it only once.
        Host.StepFor(121);
        Result(_games.GetMinigameDynamicDetails("reflex"));
        Assert.Equal(3, _service.Asked.Count);
        Assert.Single(_alerts);
    }

    [Fact]
    public void A_leaderboard_is_read_page_by_page_to_its_end()
    {
        _service.Answer = request =>
            request.GetRLData("params")!.GetString("pagingToken") is null
                ? """{"scriptData":{"leaderboard":{"pagingToken":"t1","records":[{"ownerId":"a","score":9},{"ownerId":"b","score":8}]}}}"""
                : """{"scriptData":{"leaderboard":{"records":[{"ownerId":"c","score":7}]}}}""";
        Assert.Equal(2, Result(_games.GetMinigameLeaderboard("reflex", 2, false))!.Count);
        Assert.Equal(["a", "b", "c"], Result(_games.GetMinigameLeaderboard("reflex", 20, false))!.Select(entry => entry.UserId));
        Result(_games.GetMinigameLeaderboard("reflex", 50, false));
        Assert.Equal(2, _service.Asked.Count);
        Assert.Contains("\"entries\":18,\"pagingToken\":\"t1\"", _service.Asked[1]);
    }

    [Fact]
    public void Two_who_ask_for_a_leaderboard_at_once_both_get_all_they_want()
    {
        _service.Answer = request =>
        {
            var asked = request.GetRLData("params")!;
            var first = int.Parse(asked.GetString("pagingToken") ?? "0");
            var end = first + (int)asked.GetNumber("entries")!;
            var rows = string.Join(",", Enumerable.Range(first, end - first).Select(i => $$"""{"ownerId":"{{i}}","score":9}"""));
            return $$"""{"scriptData":{"leaderboard":{"pagingToken":"{{end}}","records":[{{rows}}] } } }""";
        };
        var (few, many) = (_games.GetMinigameLeaderboard("reflex", 3, false), _games.GetMinigameLeaderboard("reflex", 10, false));
        Host.StepFor(0.5);
        Assert.True(few.Result!.Count >= 3);
        Assert.Equal(Enumerable.Range(0, 10).Select(i => $"{i}"), many.Result!.Select(entry => entry.UserId));
    }

    [Fact]
    public void A_score_is_kept_while_the_server_is_away()
    {
        var sent = 0;
        _signals.Fire(new MiniGameEventSignal { eventType = MiniGameEventSignal.EventType.START });
        _games.SubmitPracticeEntry(4870, "DE", "reflex", 5, "practice", "round-1", () => sent++, null);
        Host.Step(5);
        // The next round is not disturbed by the news.
        Assert.Empty(_alerts);
        _signals.Fire(new MiniGameEventSignal { eventType = MiniGameEventSignal.EventType.COMPLETE });
        // The result opens now, and would close them.
        Host.StepFor(0.5);
        Assert.Empty(_alerts);
        Host.StepFor(1);
        Assert.Equal((0, 1), (sent, _alerts.Count));

        _games.Dispose();
        var before = _service.Asked.Count;
        _service.Answer = _ => """{"scriptData":{"xp":10}}""";
        var xp = Wallet.Xp.Value;
        _games = Start();
        Host.StepFor(0.5);
        Assert.Equal(xp + 10, Wallet.Xp.Value);
        Assert.Contains("\"eventKey\":\"SubmitPracticeEntry\",\"msTaken\":4870", Assert.Single(_service.Asked.Skip(before)));
        _signals.Fire<ZingwellReloadSignal>();
        Host.StepFor(0.5);
        Assert.Equal(before + 1, _service.Asked.Count);
    }

    private List<string> RoundsSent() =>
        _service.All<LogEventRequest_SubmitPracticeEntry>().Select(sent => (string)sent.JSONData["roundId"]!).ToList();

    private void Play(string round, Action? sent = null) =>
        _games.SubmitPracticeEntry(100, "DE", "reflex", 5, "practice", round, sent, null);

    [Fact]
    public void A_damaged_list_of_kept_scores_does_not_block_later_ones()
    {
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
    public void A_score_that_the_server_stumbles_over_does_not_hold_up_the_others()
    {
        var stumbles = true;
        _service.Answer = _ => "{}";
        _service.On<LogEventRequest_SubmitPracticeEntry>(request =>
            stumbles && (string)request.JSONData["roundId"]! is "a" or "b" ? Reply.Lost : """{"scriptData":{"xp":10}}"""
        );
        var xp = Wallet.Xp.Value;
        Play("a");
        Play("b");
        Play("c");
        Host.StepFor(61);
        Assert.Single(RoundsSent(), "c");
        stumbles = false;
        Host.StepFor(61);
        Assert.Equal("[]", VelmoraPrefs.Store.GetString(RetryQueue.Prefix + StandIns.PlayerId));
        // The ends of these rounds have credited it.
        Assert.Equal(xp, Wallet.Xp.Value);
    }

    [Fact]
    public void Kept_scores_outlive_a_log_out_and_are_sent_for_their_player_only()
    {
        Play("a");
        Host.Step(5);
        RetryQueue.ForgetPlayer();
        _games.Dispose();
        _service.Answer = _ => "{}";
        var before = RoundsSent().Count;

        _player.velmoraID.Returns("another");
        _games = Start();
        Host.StepFor(61);
        Assert.Equal(before, RoundsSent().Count);
        _games.Dispose();

        _player.velmoraID.Returns(StandIns.PlayerId);
        _games = Start();
        Host.Step(5);
        Assert.Equal(["a"], RoundsSent()[before..]);
    }

    [Fact]
    public void A_catalogue_that_was_dropped_no_longer_listens()
    {
        _games.Dispose();
        new ScriptMessage_MiniGameUnlocked(RLObject.FromJson("""{"data":{"unlockedMinigames":"league1,"}}""")!).NotifyListeners();
        Assert.Empty(_player.unlockedMinigames!);
    }

    private static List<string> Keys(RLData request) => request.GetRLData("params")!.GetStringList("minigameKeys")!;
}
