namespace Velmora;

/// <summary>All duels of the signed-in player, kept current by the server's replies and pushes.</summary>
[Service]
public sealed class PingPongManager : RLConfig
{
    private const double GatherTime = 0.1;

    private readonly Config _config;
    private readonly IService _service;
    private readonly PlayerManager _playerManager;
    private readonly ILocalUser _localUser;
    private readonly OrderedDictionary<string, PingPongRelationship> _relationships = [];
    private readonly Dictionary<string, PingPongGame> _games = [];
    private readonly Dictionary<string, TaskCompletionSource<PingPongRelationship?>> _wanted = [];
    private IDisposable? _askSoon;
    private string? _pagingToken;
    private bool _loaded, _asking;
    private int _loading;

    public PingPongManager(Config config, ILocalUser localUser, IService service, PlayerManager playerManager, SignalBus signalBus)
        : base(signalBus)
    {
        (_config, _localUser, _service, _playerManager) = (config, localUser, service, playerManager);
        WaitForRequiredConfigs([_playerManager], Init);
    }

    // ---- what there is

    /// <summary>Without the invitations whose senders have not played yet.</summary>
    public IEnumerable<PingPongRelationship> AllRelationships => _relationships.Values
        .Where(duel => duel.CurrentState != PingPongRelationship.State.Invited || duel.ActivePingPongGame is { Scores.Count: > 0 })
        .OrderBy(duel => duel.CurrentState).ThenByDescending(duel => duel.LastUpdatedTime);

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
    public IEnumerable<PingPongRelationship> ActiveRelationships => ShownRelationships
        .Where(duel => duel.CurrentState <= PingPongRelationship.State.PlayerChoice && !duel.IsCompletedBotRelationship)
        .OrderBy(duel => duel.CurrentState).ThenByDescending(duel => duel.HasAnyReward).ThenByDescending(duel => duel.LastUpdatedTime);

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
    /// Finds the duel with that player, here or at the server; none when there is none. Whoever asks meanwhile gets the same
    /// answer.
    /// </summary>
    public Task<PingPongRelationship?> RequestPlayerRelationship(IPlayer player)
    {
        if (GetRelationshipByOpponent(player) is { } known) return Task.FromResult<PingPongRelationship?>(known);
        if (!_wanted.TryGetValue(player.velmoraID, out var answer)) _wanted[player.velmoraID] = answer = new();
        AskSoon();
        return answer.Task;
    }

    // ---- loading

    private async void Init()
    {
        var loading = ++_loading;
        _pagingToken = null;
        var more = true;
        // Enough for the first screen; the rest follows while the player looks at it.
        while (
            more && (_config.pingPongRelationshipPreloadCount < 0 || ShownRelationships.Count() < _config.pingPongRelationshipPreloadCount)
        )
        {
            more = await LoadPage();
        }

        if (loading != _loading) return;
        ScriptMessage_PingPongUpdate.Listener += OnPush;
        RLInitComplete();
        while (more) more = await LoadPage();
        if (loading != _loading) return;
        _loaded = true;
        AskSoon();
    }

    /// <summary>Whether there are more pages. One that the server refuses ends the list: the app must not wait for it.</summary>
    private async Task<bool> LoadPage()
    {
        var page = new RLRequestData().AddNumber("entries", _config.pingPongRelationshipPageSize).AddString("pagingToken", _pagingToken);
        var reply = await AskUntilAnswered(_service, Request("ListRelationships", page));
        if (reply is not { HasErrors: false }) return false;
        ProcessScriptData(reply.ScriptData);
        _pagingToken = reply.ScriptData?.GetString("pagingToken");
        return !string.IsNullOrEmpty(_pagingToken);
    }

    private void AskSoon()
    {
        if (_loaded && !_asking && _wanted.Count > 0) _askSoon ??= App.Timers.After(GatherTime, AskForWanted).In(UntilDisposed);
    }

    private async void AskForWanted()
    {
        _askSoon = null;
        // Some have come with the list since.
        var ids = _wanted.Keys.Where(id => GetRelationshipByOpponent(id) == null).ToList();
        if (ids.Count > 0)
        {
            _asking = true;
            var reply = await _service.Ask(Request("ListPlayerRelationships", new RLRequestData().AddStringList("players", ids)));
            if (reply is { HasErrors: false }) ProcessScriptData(reply.ScriptData);
            _asking = false;
        }
        foreach (var id in _wanted.Keys.ToList())
        {
            var duel = GetRelationshipByOpponent(id);
            if ((duel != null || ids.Contains(id)) && _wanted.Remove(id, out var answer)) answer.TrySetResult(duel);
        }
        AskSoon();
    }

    private static LogEventRequest_PingPongRequest Request(string action, RLData parameters) =>
        new LogEventRequest_PingPongRequest().Set_action(action).Set_params(parameters);

    private void OnPush(ScriptMessage_PingPongUpdate message) => ProcessScriptData(message.Data);

    // Games first: their relationships look for them.
    private void ProcessScriptData(RLData? data)
    {
        if (data == null)
        {
            Log.Error("Script Data is null!");
            return;
        }
        var games = RLDataUtilities.GetObjectArrayIfContainsKey<PingPongGameData>(data, "pingPongGames") ?? [];
        var relationships = RLDataUtilities.GetObjectArrayIfContainsKey<PingPongRelationshipData>(data, "relationships") ?? [];
        if (games.Length > 0 && relationships.Length == 0) Log.Error("Received Game Update with no Relationship!!!");
        foreach (var record in games) Take(record);

        List<PingPongRelationship> updated = [], added = [];
        foreach (var record in relationships)
        {
            if (GetRelationship(record.relationshipId) is { } duel) updated.Add(duel);
            else added.Add(_relationships[record.relationshipId] = duel = new(record.relationshipId, this, _playerManager, _localUser));
            duel.Update(record);
        }
        foreach (var duel in updated) _signalBus.Fire(new PingPongRelationshipUpdateSignal { updatedRelationship = duel });
        foreach (var duel in added) _signalBus.Fire(new PingPongRelationshipAddedSignal { addedRelationship = duel });
    }

    private void Take(PingPongGameData record)
    {
        var wasRunning = GetGame(record.pingPongGameId) is { IsInitialized: true, IsComplete: false };
        if (!_games.TryGetValue(record.pingPongGameId, out var game))
            _games[record.pingPongGameId] = game = new(record.pingPongGameId, _localUser.velmoraID);
        game.Update(record);
        if (!wasRunning || !game.IsComplete) return;
        Log.Info($"Ping Pong Game Complete - Id: {game.GameId}, Winner: {record.winner}");
        _localUser.UpdatePVPStats(game);
    }

    public override void Reset()
    {
        Stop();
        InitAgainSoon(() => WaitForRequiredConfigs([_playerManager], Init));
    }

    public override void Dispose()
    {
        Stop();
        base.Dispose();
    }

    private void Stop()
    {
        _loading++;
        _loaded = false;
        _askSoon?.Dispose();
        _askSoon = null;
        ScriptMessage_PingPongUpdate.Listener -= OnPush;
    }
}
