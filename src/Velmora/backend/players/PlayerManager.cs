/*
 * Creates Player objects on demand and fetches their profiles through a queue. UpdatePlayerArray
 * adds ids, a timer takes them off in batches, and Request sends one batch at a time and hands
 * each record to its player. Finish closes the batch, whether the reply or the cancel timer gets
 * there first, and tells the players still in it that no record came. Records that arrive with
 * other replies enter through UpdatePlayers.
 */
namespace Velmora;

/// <summary>Keeps one object for each player id and requests profiles in batches.</summary>
[Service]
public sealed class PlayerManager : RLConfig
{
    private const int BatchSize = 10;
    /// <summary>
    /// Both in seconds: how often the queue is looked at, and how long a batch may block the next
    /// one.
    /// </summary>
    private const double PollEvery = 0.1,
        CancelAfter = 10;

    [Inject]
    private readonly Player.ProfileFactory _playerFactory = null!;

    [Inject]
    private readonly IService _service = null!;

    private readonly IIQXPManager _iqxpManager;
    private readonly ILocalUser _localUser;
    /// <summary>
    /// Keeps the order of insertion, which decides who is first when several players share a name.
    /// </summary>
    private readonly OrderedDictionary<string, Player> allPlayers = [];
    private readonly List<string> _profileIdsQueue = [];
    private IDisposable? _profileRequestTimer,
        _queueCancelTimer,
        _profileListUpdate;
    /// <summary>
    /// The batch under way, or null when the next may start. It holds only players that are still
    /// unanswered.
    /// </summary>
    private List<Player>? _pendingRequest;

    public PlayerManager(ILocalUser localUser, IIQXPManager levelTable, SignalBus signalBus)
        : base(signalBus)
    {
        _localUser = localUser;
        _iqxpManager = levelTable;
        WaitForRequiredConfigs([_iqxpManager], Init);
    }

    private void Init()
    {
        // Registers the existing local user object under its id, so that Get does not create a
        // second object for the same player.
        if (_localUser is Player own)
            allPlayers[own.velmoraID] = own;
        _profileListUpdate = _signalBus.Subscribe<ProfileListSignal>(signal => UpdatePlayers(signal.profileList)).In(UntilDisposed);
        RLInitComplete();
    }

    /// <summary>
    /// Returns null only for a missing id; an unknown id gets a new, still empty player, without a
    /// request to the server.
    /// </summary>
    public Player? Get(string? id)
    {
        if (string.IsNullOrEmpty(id))
            return null;
        if (!allPlayers.TryGetValue(id, out var player))
            allPlayers[id] = player = _playerFactory.Create(id);
        return player;
    }

    /// <summary>
    /// Evaluated lazily: unknown players are created as the result is enumerated. Empty ids are
    /// left out.
    /// </summary>
    public IEnumerable<IPlayer> Get(IEnumerable<string> ids) => ids.Select(id => Get(id)).OfType<IPlayer>();

    /// <summary>The first known player with this name or short name, or null.</summary>
    public Player? GetPlayerByName(string name) =>
        allPlayers.Values.FirstOrDefault(player => player.name == name || player.shortenedName == name);

    /// <summary>Requests profiles for the given players, but only old ones unless <c>forceUpdate</c> is set.</summary>
    public void UpdatePlayerArray(IEnumerable<string>? playerIds, bool forceUpdate)
    {
        if (playerIds == null)
            return;
        // Drops ids that are already queued, empty or still fresh. ToList ends the filtering
        // before AddRange changes the queue that the filter reads.
        var wanted = playerIds
            .Where(id => !_profileIdsQueue.Contains(id) && Get(id) is { } player && (forceUpdate || player.IsStale))
            .ToList();
        if (wanted.Count == 0)
            return;
        _profileIdsQueue.AddRange(wanted);
        // Starts the timer only if none is running; it stops itself once it finds the queue empty.
        _profileRequestTimer ??= App.Timers.Every(PollEvery, ProcessProfilesRequestQueue).In(UntilDisposed);
    }

    public void ProcessProfilesRequestQueue()
    {
        if (_profileIdsQueue.Count == 0)
        {
            Stop(ref _profileRequestTimer);
            return;
        }
        // Leaves the queue untouched while a batch is under way, and tries again at the next tick.
        if (_pendingRequest != null)
            return;
        var batch = new List<Player>();
        while (batch.Count < BatchSize && _profileIdsQueue.Count > 0)
        {
            if (Get(_profileIdsQueue[0]) is { } player)
            {
                // Stamped on sending, not on the reply, so ordinary refreshes do not queue the
                // player again meanwhile. After a failure the player also counts as fresh until
                // the time runs out.
                player.previousLocalUpdate = App.Clock.UtcNow;
                batch.Add(player);
            }
            _profileIdsQueue.RemoveAt(0);
        }
        // The batch and its timer are set before Request, so that a reply completing at once finds
        // them to clear.
        _pendingRequest = batch;
        _queueCancelTimer = App.Timers.After(CancelAfter, () => Finish(batch)).In(UntilDisposed);
        if (batch.Count > 0)
            _ = Request(batch);
    }

    /// <summary>
    /// Takes each answered player out of the batch, so the rest are those without a record. Of 10
    /// requested with 8 records, 2 get hasLeft. After an error or a reply without a profile list,
    /// hasLeft stays unchanged for the whole batch.
    /// </summary>
    private async Task Request(List<Player> batch)
    {
        var reply = await _service.Ask(
            new LogEventRequest_PlayerProfiles().Set_playerIDs(string.Join(",", batch.Select(player => player.velmoraID)))
        );
        if (reply is { HasErrors: true })
        {
            Log.Error("Error Getting Profile for multi players: " + reply.JSONString);
        }
        else if (reply?.ScriptData?.GetRLDataList("profiles") is { } profiles)
        {
            foreach (var record in profiles)
            {
                if (Get(record.GetString("id")) is { } player)
                {
                    batch.Remove(player);
                    player.UpdateWithProfileResponse(record, null);
                }
            }
            // The server leaves out deleted players.
            foreach (var player in batch)
                player.hasLeft = true;
        }

        Finish(batch);
    }

    // Answer all callers that wait for a player of this batch, even if the request has failed.
    private void Finish(List<Player> batch)
    {
        // A reply can come after the timer has given up and another batch has started; the
        // comparison keeps it from ending that newer one.
        if (_pendingRequest == batch)
        {
            _pendingRequest = null;
            Stop(ref _queueCancelTimer);
        }
        // Copied and cleared first, so a second Finish for this batch finds nobody left to answer.
        var unanswered = batch.ToArray();
        batch.Clear();
        foreach (var player in unanswered)
            player.RefreshFailed();
    }

    /// <summary>Applies records from other replies. The signed-in player's own record comes only with the account details.</summary>
    public void UpdatePlayers(IEnumerable<RLData>? records)
    {
        foreach (var record in records ?? [])
        {
            if (Get(record.GetString("id")) is { } player && player.velmoraID != LocalUser.VelmoraId)
                player.UpdateWithProfileResponse(record, null);
        }
    }

    /// <summary>
    /// Looks among the known players first and asks the server only if none matches. The callback
    /// also runs when nobody is found, with null. The refresh is started but not awaited, so the
    /// callback may get a player with old data.
    /// </summary>
    public async void RetrievePlayerWithPvPId(string pvpId, Action<Player?>? callback, Action<Error>? whyNot = null)
    {
        var known = allPlayers.Values.FirstOrDefault(player => string.Equals(player.pvpId, pvpId, StringComparison.OrdinalIgnoreCase));
        if (known == null)
        {
            Log.Warn("MIGR: Velmora.Cloud.PlayerManager: LogEventRequest_GetPlayerForPvPID");
            if (await _service.Ask(new LogEventRequest_GetPlayerForPvPID().Set_pvpId(pvpId)).OrWhyNot(whyNot) is { } reply)
                known = Get(reply.ScriptData?.GetString("playerId"));
        }
        _ = known?.RefreshPlayer(false);
        callback?.Invoke(known);
    }

    /// <summary>
    /// Takes the field by reference to null it, which lets a later start see that no timer is
    /// running.
    /// </summary>
    private static void Stop(ref IDisposable? timer)
    {
        timer?.Dispose();
        timer = null;
    }

    /// <summary>
    /// Forgets all players, so objects held elsewhere are no longer the ones Get returns. Init
    /// later puts the local user back in.
    /// </summary>
    public override void Reset()
    {
        Stop(ref _queueCancelTimer);
        Stop(ref _profileRequestTimer);
        Stop(ref _profileListUpdate);
        allPlayers.Clear();
        _pendingRequest = null;
        InitAgainSoon(() => WaitForRequiredConfigs([_iqxpManager], Init));
    }
}
