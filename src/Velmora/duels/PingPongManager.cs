namespace Velmora;

/// <summary>All duels of the signed-in player, updated by the server's replies and pushes.</summary>
[Service]
public sealed partial class PingPongManager : RLConfig
{
    private const double GatherTime = 0.1;
    private const int MaxFailuresAtStart = 5,
        LongestPause = 30,
        MaxAtOnce = 50;

    [Inject]
    private readonly ClientAnalytics _analytics = null!;

    /// <summary>
    /// How long the server waits for the first game of an invitation. After that the invited player may send an invitation too.
    /// </summary>
    private static readonly TimeSpan TimeToBegin = TimeSpan.FromHours(1);

    private readonly Config _config;
    private readonly IService _service;
    private readonly PlayerManager _playerManager;
    private readonly ILocalUser _localUser;
    private readonly OrderedDictionary<string, PingPongRelationship> _relationships = [];
    private readonly Dictionary<string, PingPongGame> _games = [];
    private readonly Dictionary<string, TaskCompletionSource<(PingPongRelationship? Duel, Error? WhyNot)>> _wanted = [];

    // When each removed duel ended, in server time. Older records do not bring it back.
    private readonly Dictionary<string, long> _ended = [];

    // Weeks that have ended since the start. An answer requested before a week's end lacks its reward and is ignored.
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

    // Time of the latest change that a list or push has reported. Replies to the player's own requests do not count: they may be newer.
    private long _heardUntil;

    // Changes after this time are missing because the connection was lost before the list was complete. Null when none are missing.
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

    // ---- duels and games

    /// <summary>All duels except invitations whose sender has not played yet.</summary>
    public IEnumerable<PingPongRelationship> AllRelationships =>
        _relationships
            .Values.Where(duel => !duel.IsWithoutGame)
            .OrderBy(duel => duel.CurrentState)
            .ThenByDescending(duel => duel.LastUpdatedTime);

    /// <summary>Duels that are still active, without muted ones and blocked opponents.</summary>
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

    /// <summary>Duels that wait for the player, rewards first.</summary>
    public IEnumerable<PingPongRelationship> ActiveRelationships =>
        ShownRelationships
            .Where(duel => duel.CurrentState <= PingPongRelationship.State.PlayerChoice && !duel.IsCompletedBotRelationship)
            .OrderBy(duel => duel.CurrentState)
            .ThenByDescending(duel => duel.HasAnyReward)
            .ThenByDescending(duel => duel.LastUpdatedTime);

    public IEnumerable<PingPongRelationship> GetMutedRelationships() => AllRelationships.Where(duel => duel.IsMutedByLocalPlayer);

    /// <summary>Finished weeks with an unclaimed reward.</summary>
    public List<PingPongWeekSummary> CompletedWeeks { get; private set; } = [];

    /// <summary>The screen or button where the player is about to start a duel.</summary>
    public PingPongCreateRelationshipPlacement RelationshipPlacement { get; private set; }

    /// <summary>Most recent first.</summary>
    public List<string> RecentOpponentIds { get; } = [];

    /// <summary>
    /// Id of the game whose turn the player is playing. It is stored for each player on this device: a turn that was open when the app
    /// ended is given up at the next start.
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

    /// <summary>
    /// Stores the score of a finished turn that may still get a replay. It counts if the app ends before the turn does.
    /// </summary>
    public void KeepPlayedScore(string gameId, int score)
    {
        Scores.Hold(ScoreOf(gameId, score));
        ActiveGameID = "";
    }

    /// <summary>
    /// Whether the player's duels are loaded. If not, the server is asked at once and the task completes with its answer.
    /// </summary>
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

    /// <summary>
    /// Whether a new game with that player can start, as far as known on this device. <see cref="RequestPlayerRelationship"/> asks the
    /// server.
    /// </summary>
    public bool CanChallenge(IPlayer player) =>
        GetRelationshipByOpponent(player) switch
        {
            null => !player.hasPingPongRelationship,
            { IsWithoutGame: true } duel => _config.serverTime - duel.LastUpdatedTime > TimeToBegin.TotalMilliseconds,
            var duel => duel is { CurrentState: PingPongRelationship.State.PlayerChoice, HasGameReward: false },
        };

    /// <summary>
    /// Finds the duel with that player, on this device or on the server; null when there is none. Calls for the same player share one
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
        // Subscribe before the first request: its answer may lack changes that happen meanwhile.
        ScriptMessage_PingPongUpdate.Subscribe(OnPush).In(UntilReset);
        _interrupted = ActiveGameID;
        // Duels known from before a reload; they may have ended since.
        var unseen = _relationships.Values.ToHashSet();
        var failures = 0;
        // Send stored scores first. Otherwise a turn that was played before the app closed would be offered again.
        await Scores.SendWaiting();
        if (loading != _loading)
            return;
        while (!_allListed)
        {
            // Enough for the first screen. The rest loads while the player looks at it.
            var enough =
                _config.pingPongRelationshipPreloadCount >= 0 && ShownRelationships.Count() >= _config.pingPongRelationshipPreloadCount;
            if (!initComplete && (enough || failures >= MaxFailuresAtStart))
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

    /// <summary>Pushes that were sent while the connection was down are lost, so fetch the changes.</summary>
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

    /// <summary>
    /// Fetches duels, latest first, until one is older than the last known change. Lists do not report ended duels, so the missing ones
    /// are asked for.
    /// </summary>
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

    /// <summary>Gives up a turn that was open when the app ended, because the player has already seen the puzzle.</summary>
    private void ForfeitInterruptedTurn()
    {
        var id = _interrupted;
        // The list with its duel may not be loaded yet.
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
        // The list may have brought some of them since.
        var ids = _wanted.Keys.Where(id => GetRelationshipByOpponent(id) == null).ToList();
        Error? why = null;
        if (ids.Count > 0)
        {
            _asking = true;
            var reply = await AskForDuelsWith(ids, reason => why = reason);
            _asking = false;
            // The player records still claim a duel that has ended.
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

    // ---- replies and pushes

    private void OnPush(ScriptMessage_PingPongUpdate message)
    {
        if (message.Data?.ContainsKey("completedWeeks") == true)
            _weeksEnded++;
        HearOf(ProcessScriptData(message.Data).Relationships);
    }

    private void HearOf(List<PingPongRelationship> duels) =>
        _heardUntil = duels.Select(duel => duel.LastUpdatedTime).Append(_heardUntil).Max();

    /// <summary>Stores duels and games from a reply or push. They can arrive out of order, so the newer record wins.</summary>
    /// <param name="weeksEnded">Value of <see cref="_weeksEnded"/> when the data was requested; null for a push.</param>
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
        // The invitation was declined or withdrawn, or one of the players has left.
        foreach (var id in data.GetStringList("removedRelationships") ?? [])
        {
            _ended[id] = Math.Max(_ended.GetValueOrDefault(id), data.GetLong("removedTime") ?? 0);
            if (GetRelationship(id) is { } duel && duel.LastUpdatedTime <= _ended[id])
                Remove(duel);
        }
        var relationshipRecords = (RLDataUtilities.GetObjectArrayIfContainsKey<PingPongRelationshipData>(data, "relationships") ?? [])
            // A record without both players would break loading.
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
