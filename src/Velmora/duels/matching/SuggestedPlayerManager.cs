namespace Velmora;

/// <summary>Returns suggested opponents one by one and tells the server which ones the player has seen.</summary>
[Service]
public sealed class SuggestedPlayerManager : RLConfig
{
    private const int FetchCount = 20,
        FetchWhenLeft = 3;

    private readonly ILocalUser _localUser;
    private readonly SmartMatchService _sms;
    private readonly List<IPlayer> _allMatches = [];
    private readonly List<Action<IPlayer?>> _playerRequests = [];
    private int _lastIndex = -1;
    private bool _fetching,
        _wrapped;

    // Increased by every new list, so that replies for an older list are ignored.
    private int _life;

    public SuggestedPlayerManager(ILocalUser localUser, SmartMatchService smartMatches, SignalBus signalBus)
        : base(signalBus)
    {
        (_localUser, _sms) = (localUser, smartMatches);
        signalBus
            .Subscribe<PanelWasPresentedSignal>(signal =>
            {
                // If no player was shown yet, the list is still fresh.
                if (signal.panel is not AsyncGamesPanel && (_lastIndex >= 0 || _allMatches.Count == 0 && !_fetching))
                    ClearMatches(true);
            })
            .In(UntilDisposed);
        Start();
    }

    private void Start() => WaitForRequiredConfigs([_localUser], () => ClearMatches(false));

    /// <summary>Passes the next suggestion to the callback, at once or after a request; null when the server has none.</summary>
    public void GetNextPlayer(Action<IPlayer?>? callback)
    {
        if (_lastIndex + 1 < _allMatches.Count)
        {
            callback?.Invoke(_allMatches[++_lastIndex]);
            if (_allMatches.Count - 1 - _lastIndex <= FetchWhenLeft)
                RequestMorePlayers();
            return;
        }
        if (callback != null)
            _playerRequests.Add(callback);
        RequestMorePlayers();
    }

    /// <param name="markUsed">Tell the server that the returned players were seen.</param>
    public void ClearMatches(bool markUsed)
    {
        if (markUsed && _lastIndex >= 0)
            _sms.UsedPVPMatches([.. _allMatches.Take(_wrapped ? _allMatches.Count : _lastIndex + 1).Select(player => player.velmoraID)]);
        Forget();
        RequestMorePlayers();
    }

    public void RequestMorePlayers()
    {
        if (_fetching)
            return;
        _fetching = true;
        var life = _life;
        _sms.FetchPVPMatches(
            FetchCount,
            players =>
            {
                if (life == _life)
                    HandleMatchResults(players);
            }
        );
    }

    private void HandleMatchResults(IPlayer[] players)
    {
        var added = players.Where(player => !_allMatches.Contains(player)).OrderByDescending(player => player.isOnline).ToList();
        _allMatches.AddRange(added);
        _fetching = false;
        if (added.Count == 0)
            _wrapped = true;
        var waiting = _playerRequests.ToArray();
        _playerRequests.Clear();
        foreach (var request in waiting)
        {
            var next = _lastIndex + 1 < _allMatches.Count ? _lastIndex + 1 : 0;
            _lastIndex = next + 1 < _allMatches.Count ? next : 0;
            request(_allMatches.ElementAtOrDefault(_lastIndex));
        }
    }

    private void Forget()
    {
        _life++;
        _fetching = _wrapped = false;
        _lastIndex = -1;
        _allMatches.Clear();
        var waiting = _playerRequests.ToArray();
        _playerRequests.Clear();
        foreach (var request in waiting)
            request(null);
    }

    public override void Reset()
    {
        Forget();
        InitAgainSoon(Start);
    }
}
