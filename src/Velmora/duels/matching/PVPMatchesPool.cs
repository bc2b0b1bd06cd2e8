namespace Velmora;

/// <summary>
/// A cache of opponents that the server suggests. The server is told which ones were shown and does not suggest them again.
/// </summary>
[Service]
public class PVPMatchesPool(IService service, PlayerManager players, PingPongManager duels, SignalBus signalBus) : IInitialize, IDisposable
{
    private const int MinSpareMatches = 5;
    private static readonly TimeSpan fresh = TimeSpan.FromSeconds(300),
        viewedCount = TimeSpan.FromSeconds(3600);

    private sealed record MatchRequest(int Count, Action<IPlayer[]>? Handler, bool MarkUsed);

    private readonly List<string> _matches = [],
        _usedPlayers = [];
    private List<MatchRequest> _pendingRequests = [];
    private DateTimeOffset _lastFetched = DateTimeOffset.MinValue;
    private IDisposable? _reloadListener;
    private bool _fetchingMatches;

    // Increased by every reset, so that replies to older requests are ignored.
    private int _life;

    public bool matchesExpired => App.Clock.UtcNow - _lastFetched > fresh;
    public int matchCnt => matchesExpired ? 0 : _matches.Count;
    public bool HasMatches => matchCnt > 0;

    /// <summary>The last request failed, so an empty pool does not mean that there are no opponents.</summary>
    public bool IsLost { get; private set; }

    /// <summary>Asks the server to forget which players were shown.</summary>
    public bool flushViewedPlayersOnServer => App.Clock.UtcNow - _lastFetched > viewedCount;

    public void Initialize() => _reloadListener = signalBus.Subscribe<ZingwellReloadSignal>(Reset);

    /// <summary>
    /// Passes up to this number of players to the handler, at once or after a request. It gets fewer or none when the server has no more.
    /// </summary>
    /// <param name="markUsed">Mark them as shown, so that the next call gets others.</param>
    public void GetMatches(int count, Action<IPlayer[]>? resultsHandler, MatcherFilter? filters = null, bool markUsed = false)
    {
        DropRunningDuels();
        var request = new MatchRequest(count, resultsHandler, markUsed);
        if (matchCnt >= count)
        {
            ReturnMatches(request);
            return;
        }
        _pendingRequests.Add(request);
        if (!_fetchingMatches)
            Fetch(filters);
    }

    /// <summary>Marks a player as shown.</summary>
    public void UsePlayer(string playerId)
    {
        _usedPlayers.Add(playerId);
        if (!_matches.Remove(playerId))
            return;
        Report($"Used Player: {playerId} Remaining:{matchCnt}");
        if (matchCnt < MinSpareMatches && !_fetchingMatches)
            Fetch(null);
    }

    public virtual List<IPlayer>? GetAllExistingMatches() => [.. _matches.Select(id => players.Get(id)!)];

    protected virtual LogEventRequest_RequestPVPMatches CreateRequest(MatcherFilter? filters)
    {
        var request = new LogEventRequest_RequestPVPMatches().Set_flushViewedPlayers(flushViewedPlayersOnServer ? 1 : 0);
        if (_usedPlayers.Count > 0)
            request.Set_viewedPlayers([.. _usedPlayers]);
        if (filters != null)
            request.Set_filters(filters.GetRequestFilter());
        return request;
    }

    protected virtual void Report(string text) => Vex.Log("[Matcher] " + text);

    private void ReturnMatches(MatchRequest request)
    {
        var ids = _matches.Take(request.Count).ToList();
        if (request.MarkUsed)
            ids.ForEach(UsePlayer);
        request.Handler?.Invoke([.. ids.Select(id => players.Get(id)!)]);
    }

    private async void Fetch(MatcherFilter? filters)
    {
        var (life, told) = (_life, _usedPlayers.Count);
        _fetchingMatches = true;
        var reply = await service.Ask(CreateRequest(filters));
        if (life != _life)
            return;
        IsLost = reply is not { HasErrors: false };
        if (!IsLost)
        {
            // Players shown since the request was sent are reported with the next one.
            _usedPlayers.RemoveRange(0, told);
            // Still marked as fetching, so that players who are dropped here do not start another request.
            AddNewMatches(reply!.ScriptData?.GetStringList("matches") ?? []);
            _lastFetched = App.Clock.UtcNow;
        }
        _fetchingMatches = false;
        var waiting = _pendingRequests;
        _pendingRequests = [];
        waiting.ForEach(ReturnMatches);
    }

    private void AddNewMatches(List<string> ids)
    {
        if (matchCnt == 0)
            _matches.Clear();
        foreach (var id in ids)
        {
            if (!_matches.Contains(id))
                _matches.Add(id);
        }
        DropRunningDuels();
        Report($"Added New Matches: {_matches.Count}");
    }

    /// <summary>Removes players with whom a duel is running, because the server would refuse a second one.</summary>
    private void DropRunningDuels()
    {
        foreach (var id in _matches.ToArray())
        {
            if (duels.GetRelationshipByOpponent(id) is { CurrentState: not PingPongRelationship.State.PlayerChoice })
                UsePlayer(id);
        }
    }

    public void Reset()
    {
        _life++;
        _fetchingMatches = false;
        _lastFetched = DateTimeOffset.MinValue;
        _matches.Clear();
        _usedPlayers.Clear();
        var waiting = _pendingRequests;
        _pendingRequests = [];
        foreach (var request in waiting)
            request.Handler?.Invoke([]);
    }

    public void Dispose()
    {
        _reloadListener?.Dispose();
        _life++;
        GC.SuppressFinalize(this);
    }
}

/// <summary>Suggested opponents for one game.</summary>
public sealed class MinigameMatchesPool(
    IService service,
    PlayerManager players,
    PingPongManager duels,
    SignalBus signalBus,
    string minigame,
    string difficulty
) : PVPMatchesPool(service, players, duels, signalBus)
{
    private readonly RLData _minigameInfo = new RLRequestData().AddString("minigame", minigame).AddString("difficulty", difficulty);

    protected override LogEventRequest_RequestPVPMatches CreateRequest(MatcherFilter? filters) =>
        base.CreateRequest(filters).Set_minigameInfo(_minigameInfo);

    protected override void Report(string text) => base.Report($"{minigame}:{difficulty} {text}");

    public override List<IPlayer>? GetAllExistingMatches()
    {
        Log.Error("GetAllExistingMatches is unsupported in MinigameMatchesPool!");
        return null;
    }
}
