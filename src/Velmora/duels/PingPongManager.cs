namespace Velmora;

/// <summary>All duels of the signed-in player, kept current by the server's replies and pushes.</summary>
[Service]
public sealed partial class PingPongManager : RLConfig
{
    private const double GatherTime = 0.1;
    private const int PatientFailures = 5,
        LongestPause = 30,
        MaxAtOnce = 50;

    [Inject]
    private readonly ClientAnalytics _analytics = null!;

    /// <summary>So long the server waits for the first game of an invitation before the invited player may invite in turn.</summary>
    private static readonly TimeSpan TimeToBegin = TimeSpan.FromHours(1);

    private readonly Config _config;
    private readonly IService _service;
    private readonly PlayerManager _playerManager;
    private readonly ILocalUser _localUser;
    private readonly OrderedDictionary<string, PingPongRelationship> _relationships = [];
    private readonly Dictionary<string, PingPongGame> _games = [];
    private readonly Dictionary<string, TaskCompletionSource<(PingPongRelationship? Duel, Error? WhyNot)>> _wanted = [];

    // Up to when duels are over: a record from before does not bring one back.
    private readonly Dictionary<string, long> _ended = [];

    // An answer that was asked for before a week's end does not know of its reward.
    private int _weeksEnded;
    private readonly HashSet<long> _claimedWeeks = [];
    private IDisposable? _askSoon;
    private string? _pagingToken;
    private string _interrupted = "";
    private TaskCompletionSource? _pause;
    private TaskCompletionSource<bool>? _listAnswer;
    private bool _allListed,
        _anyListed,
        _loaded,
        _asking,
        _submitting;
    private int _loading;

    // Up to this time the player has heard what the others did. What he does himself is answered by another way, and may be newer.
    private long _heardUntil;

    // Changes after this time are missing: the connection was lost before the list was complete. Null: none are.
    private long? _missedSince;
    internal RetryQueue Scores { get; }

    [Inject]
    private readonly Payments _payments = null!;

    public PingPongManager(Config config, ILocalUser localUser, IService service, PlayerManager playerManager, SignalBus signalBus)
        : base(signalBus)
    {
        (_config, _localUser, _service, _playerManager) = (config, localUser, service, playerManager);
        Scores = new RetryQueue(service, localUser, TakeLateAnswer, "duel_").In(UntilDisposed);
        service.OnSocketConnect += OnLineBack;
        WaitForRequiredConfigs([_playerManager], Init);
    }

    // ---- what there is

    /// <summary>Without the invitations whose senders have not played yet.</summary>
    public IEnumerable<PingPongRelationship> AllRelationships =>
        _relationships
            .Values.Where(duel => !duel.IsWithoutGame)
            .OrderBy(duel => duel.CurrentState)
            .ThenByDescending(duel => duel.LastUpdatedTime);

    /// <summary>Those that still go on, with players who may write to us.</summary>
    public IEnumerable<PingPongRelationship> ShownRelationships
    {
        get
        {
            var oldest = _config.serverTime - (long)TimeSpan.FromDays(_config.pingPongRelationshipInactiveDays).TotalMilliseconds;
            return AllRelationships.Where(duel =>
                !duel.IsMutedByLocalPlayer && duel.Opponent is { IsChatGeneralBlocked: false } && duel.LastUpdatedTime >= oldest
            );
        }
    }

    /// <summary>Those that wait for the player, rewards first.</summary>
    public IEnumerable<PingPongRelationship> ActiveRelationships =>
        ShownRelationships
            .Where(duel => duel.CurrentState <= PingPongRelationship.State.PlayerChoice && !duel.IsCompletedBotRelationship)
            .OrderBy(duel => duel.CurrentState)
            .ThenByDescending(duel => duel.HasAnyReward)
            .ThenByDescending(duel => duel.LastUpdatedTime);

    public IEnumerable<PingPongRelationship> GetMutedRelationships() => AllRelationships.Where(duel => duel.IsMutedByLocalPlayer);

    /// <summary>Finished weeks whose reward waits.</summary>
    public List<PingPongWeekSummary> CompletedWeeks { get; private set; } = [];

    /// <summary>Where the player is about to start a duel.</summary>
    public PingPongCreateRelationshipPlacement RelationshipPlacement { get; private set; }

    /// <summary>The latest first.</summary>
    public List<string> RecentOpponentIds { get; } = [];

    /// <summary>
    /// The game whose turn the player is playing. It outlives the app, also while others play here: a turn that was left that way is
    /// given up.
    /// </summary>
    public string ActiveGameID
    {
        get => VelmoraPrefs.Store.GetString(PlayingGame);
        set
        {
            VelmoraPrefs.Store.Set(PlayingGame, value);
            VelmoraPrefs.Store.Flush();
        }
    }

    private string PlayingGame => $"{RetryQueue.Prefix}turn_{_localUser.velmoraID}";

    /// <summary>The turn is played, but not over yet. Should the player not see its end, this counts.</summary>
    public void KeepPlayedScore(string gameId, int score)
    {
        Scores.Hold(ScoreOf(gameId, score));
        ActiveGameID = "";
    }

    /// <summary>Whether the player's duels are here. While they are missing, the server is asked at once and the answer awaited.</summary>
    public Task<bool> HasDuels()
    {
        if (_anyListed)
            return Task.FromResult(true);
        _pause?.TrySetResult();
        return (_listAnswer ??= new()).Task;
    }

    public void UpdateRecentOpponents(string opponentId)
    {
        RecentOpponentIds.Remove(opponentId);
        if (_playerManager.Get(opponentId) is not { IsChatGeneralBlocked: false })
            return;
        if (opponentId != _config.firstBotId && opponentId != _config.secondBotId)
            RecentOpponentIds.Insert(0, opponentId);
    }

    public bool RelationshipExists(string relationshipId) => _relationships.ContainsKey(relationshipId);

    public PingPongGame? GetGame(string? gameId) => string.IsNullOrEmpty(gameId) ? null : _games.GetValueOrDefault(gameId);

    public PingPongRelationship? GetRelationship(string? relationshipId) =>
        string.IsNullOrEmpty(relationshipId) ? null : _relationships.GetValueOrDefault(relationshipId);

    public PingPongRelationship? GetRelationshipByOpponent(IPlayer? opponent) =>
        opponent == null ? null : GetRelationshipByOpponent(opponent.velmoraID);

    public PingPongRelationship? GetRelationshipByOpponent(string opponentId)
    {
        var localId = _localUser.velmoraID;
        return GetRelationship(string.CompareOrdinal(opponentId, localId) < 0 ? $"{opponentId}.{localId}" : $"{localId}.{opponentId}");
    }

    /// <summary>The next game with that player may begin, as far as is known here: see <see cref="RequestPlayerRelationship"/>.</summary>
    public bool CanChallenge(IPlayer player) =>
        GetRelationshipByOpponent(player) switch
        {
            null => !player.hasPingPongRelationship,
            { IsWithoutGame: true } duel => _config.serverTime - duel.LastUpdatedTime > TimeToBegin.TotalMilliseconds,
            var duel => duel is { CurrentState: PingPongRelationship.State.PlayerChoice, HasGameReward: false },
        };

    /// <summary>
    /// Finds the duel with that player, here or at the server; none when there is none. Whoever asks meanwhile gets the same
    /// answer.
    /// </summary>
    public async Task<PingPongRelationship?> RequestPlayerRelationship(IPlayer player, Action<Error>? whyNot = null)
    {
        if (GetRelationshipByOpponent(player) is { } known)
            return known;
        if (!_wanted.TryGetValue(player.velmoraID, out var answer))
            _wanted[player.velmoraID] = answer = new();
        AskSoon();
        var (duel, why) = await answer.Task;
        if (why != null)
            whyNot?.Invoke(why);
        return duel;
    }

    // ---- loading

    private async void Init()
    {
        var loading = ++_loading;
        (_pagingToken, _allListed, _anyListed) = (null, false, false);
        // From the first question on: what the others do meanwhile may be missing in the answer.
        ScriptMessage_PingPongUpdate.Subscribe(OnPush).In(UntilReset);
        _interrupted = ActiveGameID;
        // Known from before a reload, and perhaps over since.
        var unseen = _relationships.Values.ToHashSet();
        var failures = 0;
        // First, or a turn that was played before the last end of the app would be offered again.
        await Scores.SendWaiting();
        if (loading != _loading)
            return;
        while (!_allListed)
        {
            // Enough for the first screen; the rest follows while the player looks at it.
            var enough =
                _config.pingPongRelationshipPreloadCount >= 0 && ShownRelationships.Count() >= _config.pingPongRelationshipPreloadCount;
            if (!initComplete && (enough || failures >= PatientFailures))
                Ready();
            var (success, page) = await ListRelationships(_config.pingPongRelationshipPageSize);
            if (loading != _loading)
                return;
            unseen.ExceptWith(page);
            HearOf(page);
            TakePage(success);
            failures = success ? 0 : failures + 1;
            if (!success)
            {
                _pause = new();
                var pause = TimeSpan.FromSeconds(Math.Min(1 << Math.Min(failures - 1, 5), LongestPause));
                await Task.WhenAny(_pause.Task, Task.Delay(pause, App.Timers));
                if (loading != _loading)
                    return;
            }
        }
        if (!initComplete)
            Ready();
        _loaded = true;
        AskSoon();
        if (_missedSince is { } since)
        {
            _missedSince = null;
            await CatchUp(since);
        }
        else
        {
            await AskFor(unseen);
        }
    }

    private void TakePage(bool arrived)
    {
        var isLate = initComplete && !_anyListed;
        _anyListed |= arrived;
        if (arrived && initComplete)
        {
            if (isLate)
                CollectRecentOpponents();
            ForfeitInterruptedTurn();
        }
        var asked = _listAnswer;
        _listAnswer = null;
        asked?.TrySetResult(arrived);
    }

    /// <summary>What the others did while the line was down was told to nobody.</summary>
    private async void OnLineBack()
    {
        var loading = _loading;
        var known = _heardUntil;
        await Scores.SendWaiting();
        if (loading != _loading)
            return;
        if (_loaded)
            await CatchUp(known);
        else
            _missedSince ??= known;
    }

    /// <summary>The latest duels come first. New ones are among them; of those that have ended no list tells.</summary>
    private async Task CatchUp(long known)
    {
        var (loading, token, unseen) = (_loading, (string?)null, _relationships.Values.ToHashSet());
        List<PingPongRelationship>? latest = null;
        do
        {
            var page = new RLRequestData().AddNumber("entries", _config.pingPongRelationshipPageSize).AddString("pagingToken", token);
            var (reply, duels, _) = await SendRequest(PingPongRequestType.ListRelationships, page, untilAnswered: true);
            if (reply == null || loading != _loading)
                return;
            unseen.ExceptWith(duels);
            latest ??= duels;
            token = duels.Count > 0 && duels[^1].LastUpdatedTime > known ? reply.ScriptData?.GetString("pagingToken") : null;
        } while (!string.IsNullOrEmpty(token));
        HearOf(latest);
        await AskFor(unseen);
    }

    private async Task AskFor(IEnumerable<PingPongRelationship> duels)
    {
        var loading = _loading;
        foreach (var some in duels.Select(duel => duel.Opponent?.velmoraID).OfType<string>().Chunk(MaxAtOnce))
        {
            if (await AskForDuelsWith([.. some], untilAnswered: true) == null || loading != _loading)
                return;
        }
    }

    private void Ready()
    {
        _signalBus.Subscribe<PingPongUpdateSourceSignal>(signal => RelationshipPlacement = signal.PlacementId).In(UntilReset);
        CollectRecentOpponents();
        ForfeitInterruptedTurn();
        RLInitComplete();
    }

    private void CollectRecentOpponents()
    {
        foreach (var duel in _relationships.Values.OrderBy(duel => duel.LastUpdatedTime))
            UpdateRecentOpponents(duel.Opponent!.velmoraID);
    }

    /// <summary>The app ended in the middle of a turn: the player has seen the puzzle, so the turn is lost.</summary>
    private void ForfeitInterruptedTurn()
    {
        var id = _interrupted;
        // Its duel may still be on the way.
        if (id.Length == 0 || (GetGame(id) == null && !_allListed))
            return;
        _interrupted = "";
        if (ActiveGameID == id)
            ActiveGameID = "";
        if (GetGame(id) is not { IsComplete: false, PlayerScore: null } game)
            return;
        if (GetRelationship(game.PingPongRelationshipId)?.Opponent is not { isBot: false })
            return;
        Log.Info("Surrendering active Game");
        _analytics.SendEvent(
            "clientRound",
            new()
            {
                ["action"] = "Surrender",
                ["gameMode"] = MiniGameModes.PVP.ToString(),
                ["miniGame"] = game.Minigame,
                ["minigameType"] = (
                    game is { MinigameGameType: MinigameGameType.Stock, dynamicConfigId: { Length: > 0 } }
                        ? MinigameGameType.Modded
                        : game.MinigameGameType
                ).ToString(),
                ["pingPongGameID"] = id,
                ["info"] = "Auto",
                ["userLevel"] = _localUser.iq,
            }
        );
        _ = SurrenderGame(id);
    }

    private void AskSoon()
    {
        if (_loaded && !_asking && _wanted.Count > 0)
            _askSoon ??= App.Timers.After(GatherTime, AskForWanted).In(UntilDisposed);
    }

    private async void AskForWanted()
    {
        _askSoon = null;
        // Some have come with the list since.
        var ids = _wanted.Keys.Where(id => GetRelationshipByOpponent(id) == null).ToList();
        Error? why = null;
        if (ids.Count > 0)
        {
            _asking = true;
            var reply = await AskForDuelsWith(ids, reason => why = reason);
            _asking = false;
            // Their records are older than the end of the duel.
            if (reply != null)
            {
                foreach (var id in ids.Where(id => GetRelationshipByOpponent(id) == null))
                    _playerManager.Get(id)!.hasPingPongRelationship = false;
            }
        }
        foreach (var id in _wanted.Keys.ToList())
        {
            var duel = GetRelationshipByOpponent(id);
            if ((duel != null || ids.Contains(id)) && _wanted.Remove(id, out var answer))
                answer.TrySetResult((duel, duel == null ? why : null));
        }
        AskSoon();
    }

    // ---- what replies and pushes bring

    private void OnPush(ScriptMessage_PingPongUpdate message)
    {
        if (message.Data?.ContainsKey("completedWeeks") == true)
            _weeksEnded++;
        HearOf(ProcessScriptData(message.Data).Relationships);
    }

    private void HearOf(List<PingPongRelationship> duels) =>
        _heardUntil = duels.Select(duel => duel.LastUpdatedTime).Append(_heardUntil).Max();

    /// <summary>
    /// Replies and pushes come by different ways and overtake each other: of a duel and of a game the newer record stays.
    /// </summary>
    /// <param name="weeksEnded">How many weeks had ended when the data was asked for; none for what comes by itself.</param>
    private (List<PingPongRelationship> Relationships, List<PingPongGame> Games) ProcessScriptData(
        RLData? data,
        int? weeksEnded = null,
        bool gamesAlone = false
    )
    {
        if (data == null)
        {
            Log.Error("Script Data is null!");
            return ([], []);
        }
        // Declined or withdrawn, or one of the two has left the fair.
        foreach (var id in data.GetStringList("removedRelationships") ?? [])
        {
            _ended[id] = Math.Max(_ended.GetValueOrDefault(id), data.GetLong("removedTime") ?? 0);
            if (GetRelationship(id) is { } duel && duel.LastUpdatedTime <= _ended[id])
                Remove(duel);
        }
        var relationshipRecords = (RLDataUtilities.GetObjectArrayIfContainsKey<PingPongRelationshipData>(data, "relationships") ?? [])
            // One without both of them would stop the start.
            .Where(duel => duel is { playerOneId.Length: > 0, playerTwoId.Length: > 0 })
            .Where(duel => !_ended.TryGetValue(duel.relationshipId, out var time) || duel.lastUpdateTime > time)
            .ToList();
        bool IsThere(string duel) =>
            !_ended.ContainsKey(duel) || RelationshipExists(duel) || relationshipRecords.Exists(record => record.relationshipId == duel);
        var gameRecords = (RLDataUtilities.GetObjectArrayIfContainsKey<PingPongGameData>(data, "pingPongGames") ?? [])
            .Where(game => IsThere(game.relationshipId))
            .ToList();
        var knowsWeeks = weeksEnded == null || weeksEnded == _weeksEnded;
        if (knowsWeeks && RLDataUtilities.GetObjectArrayIfContainsKey<PingPongWeekSummary>(data, "completedWeeks") is { } weeks)
            CompletedWeeks = [.. weeks.Where(week => !_claimedWeeks.Contains(week.startTime))];
        if (gameRecords.Count > 0 && relationshipRecords.Count == 0 && !gamesAlone)
            Log.Error("Received Game Update with no Relationship!!!");
        List<PingPongGame> games = [],
            newGames = [];
        foreach (var record in gameRecords)
            games.Add(Take(record, newGames));
        CountKeptScores();
        foreach (var group in newGames.GroupBy(game => game.PingPongRelationshipId))
        {
            if (GetRelationship(group.Key)?.ActiveWeeklyRecord is { } week)
                WeekCache(week.weekId).CacheGames(group);
        }

        List<PingPongRelationship> relationships = [],
            updated = [],
            added = [];
        foreach (var record in relationshipRecords)
        {
            if (GetRelationship(record.relationshipId) is { } duel)
                updated.Add(duel);
            else
                added.Add(_relationships[record.relationshipId] = duel = new(record.relationshipId, this, _playerManager, _localUser));
            if (record.lastUpdateTime >= duel.LastUpdatedTime)
                duel.Update(record);
            else
                duel.UpdateState();
            relationships.Add(duel);
        }
        foreach (var duel in updated)
            _signalBus.Fire(new PingPongRelationshipUpdateSignal { updatedRelationship = duel });
        foreach (var duel in added)
            _signalBus.Fire(new PingPongRelationshipAddedSignal { addedRelationship = duel });
        return (relationships, games);
    }

    private PingPongGame Take(PingPongGameData record, List<PingPongGame> newGames)
    {
        var wasRunning = GetGame(record.pingPongGameId) is { IsInitialized: true, IsComplete: false };
        if (!_games.TryGetValue(record.pingPongGameId, out var game))
        {
            _games[record.pingPongGameId] = game = new(record.pingPongGameId, _localUser.velmoraID);
            newGames.Add(game);
        }
        if (record.lastUpdateTime < game.LastUpdatedTime)
            return game;
        game.Update(record);
        if (!wasRunning || !game.IsComplete)
            return game;
        Log.Info($"Ping Pong Game Complete - Id: {game.GameId}, Winner: {record.winner}");
        _localUser.UpdatePVPStats(game);
        return game;
    }

    public override void Reset()
    {
        Stop();
        RecentOpponentIds.Clear();
        InitAgainSoon(() => WaitForRequiredConfigs([_playerManager], Init));
    }

    public override void Dispose()
    {
        _service.OnSocketConnect -= OnLineBack;
        Stop();
        base.Dispose();
    }

    private void Stop()
    {
        _loading++;
        _loaded = _anyListed = false;
        _askSoon?.Dispose();
        _askSoon = null;
    }
}
