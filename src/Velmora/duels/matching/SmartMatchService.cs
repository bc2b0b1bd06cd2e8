/*
 * Hands out opponents from cached pools: one general pool, and one for each pair of game and
 * difficulty, created on demand. Find turns the callback of a pool into a task, while the Fetch
 * methods pass the callback on. Requests for a single opponent also share _lastReturnedPlayer,
 * which keeps the same person from coming twice in a row across games.
 */
namespace Velmora;

/// <summary>Finds opponents for screens: for any duel, or for one in a certain game.</summary>
[Service]
public sealed class SmartMatchService(
    PVPMatchesPool pvpMatchesPool,
    IService service,
    PlayerManager players,
    PingPongManager duels,
    SignalBus signalBus
) : RLConfig(signalBus)
{
    private readonly Dictionary<string, MinigameMatchesPool> _minigameMatchers = [];
    /// <summary>
    /// Set by requests for one player only; the next such request marks this player as used in its
    /// own pool.
    /// </summary>
    private string? _lastReturnedPlayer;

    public void FetchPVPMatches(int count, Action<IPlayer[]>? callback) => pvpMatchesPool.GetMatches(count, callback);

    /// <summary>Opponents for any game; null when the request failed.</summary>
    public Task<IPlayer[]?> FindOpponents(int count) => Find(pvpMatchesPool, count);

    public Task<IPlayer[]?> FindOpponents(string minigame, int count) => Find(GetMatcherPool(minigame, "Easy"), count);

    /// <summary>
    /// An empty answer alone is ambiguous: it becomes null if the last request of the pool failed,
    /// and stays an empty array if the server had nobody.
    /// </summary>
    private static Task<IPlayer[]?> Find(PVPMatchesPool pool, int count)
    {
        var answer = new TaskCompletionSource<IPlayer[]?>();
        pool.GetMatches(count, found => answer.TrySetResult(found.Length == 0 && pool.IsLost ? null : found));
        return answer.Task;
    }

    /// <summary>The last request for opponents failed.</summary>
    public bool PVPMatchesLost => pvpMatchesPool.IsLost;

    public List<IPlayer> GetAllExistingPVPMatches() => pvpMatchesPool.GetAllExistingMatches()!;

    public void UsedPVPMatches(IEnumerable<string> playerIds)
    {
        foreach (var id in playerIds)
            pvpMatchesPool.UsePlayer(id);
    }

    public MinigameMatchesPool GetMatcherPool(string minigame, string difficulty)
    {
        var key = $"{minigame}.{difficulty}";
        if (!_minigameMatchers.TryGetValue(key, out var pool))
            _minigameMatchers[key] = pool = new(service, players, duels, _signalBus, minigame, difficulty);
        return pool;
    }

    /// <summary>A single player counts as shown, so that the next call gets another one.</summary>
    public void FetchMinigameMatches(string minigame, string difficulty, int count, Action<IPlayer[]>? callback)
    {
        // The pool that returned the last player has already dropped them through markUsed.
        // Marking them here matters when the next request is for another game, whose pool may hold
        // them too.
        var pool = GetMatcherPool(minigame, difficulty);
        var single = count == 1;
        if (single && _lastReturnedPlayer != null)
            pool.UsePlayer(_lastReturnedPlayer);
        // Must be cleared before GetMatches, which may call the handler at once from its cache;
        // clearing afterwards would erase the new player.
        _lastReturnedPlayer = null;
        pool.GetMatches(
            count,
            found =>
            {
                if (single && found.Length > 0)
                    _lastReturnedPlayer = found[0].velmoraID;
                callback?.Invoke(found);
            },
            markUsed: single
        );
    }

    /// <summary>
    /// The pools are copied and removed first, because resetting one answers its waiting requests
    /// with an empty array. A handler may then ask again, which adds a new pool to the dictionary
    /// during the loop. The general pool is left as it is.
    /// </summary>
    public override void Reset()
    {
        var pools = _minigameMatchers.Values.ToList();
        _minigameMatchers.Clear();
        _lastReturnedPlayer = null;
        pools.ForEach(pool => pool.Reset());
    }
}
