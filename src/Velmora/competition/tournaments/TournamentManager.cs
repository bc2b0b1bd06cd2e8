namespace Velmora;

public interface ITournaments
{
    /// <summary>Fires when a known room has changed.</summary>
    event Action<ITournament>? OnTournamentUpdated;
    event Action<IReadOnlyList<ITournament>>? OnLocalPlayerTournamentsUpdated;
    event Action<ICategorizedCollection<ITournamentDescriptor>>? OnTournamentDescriptorsUpdated;

    /// <summary>Rooms in which the player still competes.</summary>
    IReadOnlyList<ITournament> activeTournaments { get; }

    /// <summary>The current entry, or the last one; null when there was none.</summary>
    ITournamentEntry? currentEntry { get; }
    int unclaimedRewardCount { get; }

    /// <summary>
    /// Sends the scores of the current entry. Returns null on success; the entry then has its room's new standing. After a timeout the
    /// scores are stored and sent later.
    /// </summary>
    Task<Error?> SubmitEntry();

    /// <summary>Gives up the current entry. Its price is not refunded.</summary>
    Error? CancelEntry();

    /// <summary>Returns null when the server has granted the prize.</summary>
    Task<Error?> ClaimReward(ITournamentReward reward);

    /// <summary>Part of a room's leaderboard; null when the request failed.</summary>
    Task<BoardPage<_LeaderboardEntry_Tournaments>?> SendLeaderboardRequest(ITournament room, int entryCount, int offset);
}

/// <summary>The available tournaments, the local player's rooms, and the current entry.</summary>
[Service]
public sealed class TournamentManager : RLConfig, ITournaments
{
    private enum TournamentRequestAction
    {
        List,
        Configs,
        Claim,
        Enter,
        Update,
        Leaderboard,
    }

    private const float AlertSeconds = 2;

    /// <summary>Seconds that the game's start waits for the tournaments.</summary>
    private const double LongestWait = 5;

    private readonly Config _config;

    // When the current entry started, in server time. It is sent unchanged with every retry.
    private long _entered;
    internal RetryQueue Scores { get; }
    private readonly LoginRewardManager _loginRewardManager;
    private readonly IService _service;
    private readonly Payments _payments;
    private readonly Dictionary<string, TournamentConfig> _tournamentConfigs = [];
    private readonly Dictionary<string, TournamentActiveRoom> _activeRooms = [];
    private bool _entryInProgress;

    public TournamentManager(
        LoginRewardManager loginRewardManager,
        IService service,
        ILocalUser localUser,
        Config config,
        Payments payments,
        SignalBus signalBus
    )
        : base(signalBus)
    {
        (_loginRewardManager, _service, _config, _payments) = (loginRewardManager, service, config, payments);
        Scores = new RetryQueue(
            service,
            localUser,
            (reply, _) =>
            {
                // No screen shows this reward any more, so credit it here.
                if (UpdateTournamentRooms(reply) != null)
                    localUser.CreditXP(config.xpPerTournamentEntry);
            },
            "tournament_"
        ).In(UntilDisposed);
        service.OnSocketConnect += OnLineBack;
        WaitForLoginRewards();
    }

    public event Action<ITournament>? OnTournamentUpdated;
    public event Action<IReadOnlyList<ITournament>>? OnLocalPlayerTournamentsUpdated;
    public event Action<ICategorizedCollection<ITournamentDescriptor>>? OnTournamentDescriptorsUpdated;

    public ITournamentEntry? currentEntry { get; private set; }

    /// <summary>The server has sent the tournaments. Before that an empty list does not mean that there are none.</summary>
    public bool isListed { get; private set; }
    public int unclaimedRewardCount => GetCompletedTournaments().Count;
    public IReadOnlyList<ITournament> activeTournaments => [.. KnownRooms.Where(room => !room.isComplete && room.ranking.Length > 0)];

    private IEnumerable<TournamentActiveRoom> KnownRooms => _activeRooms.Values.Where(room => room.IsKnown);

    public ITournamentDescriptor? GetTournamentConfig(string descriptorId) => _tournamentConfigs.GetValueOrDefault(descriptorId);

    /// <summary>Rooms with a prize to claim.</summary>
    public IReadOnlyList<ITournament> GetCompletedTournaments() => [.. KnownRooms.Where(room => room.GetLocalPlayerReward() != null)];

    /// <summary>The tournaments that can be entered now.</summary>
    public ICategorizedCollection<ITournamentDescriptor> GetTournamentDescriptions() =>
        new CategorizedCollection<ITournamentDescriptor>(
            _tournamentConfigs.Values.Where(offer =>
                offer.isActive
                && offer.ranking.Length > 0
                && (offer.deactivateDate <= 0 || _config.serverTime + TournamentActiveRoom.ResultsTime < offer.deactivateDate)
            )
        );

    // ---- start

    private void WaitForLoginRewards() => WaitForRequiredConfigs([_loginRewardManager], LoadTournamentConfig);

    private async void LoadTournamentConfig()
    {
        ScriptMessage_TournamentCompleted.Subscribe(Tournament_OnCompleted).In(UntilReset);
        App.Timers.After(LongestWait, BecomeReady).In(UntilReset);
        var configs = await AskUntilAnswered(_service, CreateRequest(TournamentRequestAction.Configs));
        if (configs == null)
            return;
        var offers = Take(configs).ToList();
        // Send stored scores first, so that the rooms include them.
        await Scores.SendWaiting();
        await RefreshActiveRooms();
        OnTournamentDescriptorsUpdated?.Invoke(new CategorizedCollection<ITournamentDescriptor>(offers));
    }

    /// <summary>Sends stored entries, then loads the rooms, because pushes were lost while the connection was down.</summary>
    private async void OnLineBack()
    {
        await Scores.SendWaiting();
        if (initComplete)
            await RefreshActiveRooms();
    }

    /// <summary>
    /// Loads the rooms and tournaments again, unless a request is running. A game that was left open for days lacks the new ones.
    /// </summary>
    public void Refresh()
    {
        if (!isListed)
            return;
        isListed = false;
        _ = RefreshActiveRooms();
    }

    private async Task RefreshActiveRooms()
    {
        var list = await AskUntilAnswered(_service, CreateRequest(TournamentRequestAction.List));
        if (list == null)
            return;
        isListed = true;
        foreach (var _ in Take(list))
            OnTournamentDescriptorsUpdated?.Invoke(new CategorizedCollection<ITournamentDescriptor>(_tournamentConfigs.Values));
        foreach (var record in list.ScriptData?.GetRLDataList("rooms") ?? [])
            Hold(record);
        TellRooms();
        BecomeReady();
    }

    private void BecomeReady()
    {
        if (!initComplete)
            RLInitComplete();
    }

    private IEnumerable<TournamentConfig> Take(LogEventResponse reply)
    {
        foreach (var record in reply.ScriptData?.GetRLDataList("tournaments") ?? [])
        {
            var offer = new TournamentConfig { Config = _config, Payments = _payments };
            Json.FillWhatFits(record.JSON, offer);
            yield return _tournamentConfigs[offer.descriptorId] = offer;
        }
    }

    private TournamentActiveRoom Read(RLData record)
    {
        var room = new TournamentActiveRoom();
        Json.FillWhatFits(record.JSON, room);
        room.Init(this, _config);
        return room;
    }

    private void TellRooms() => OnLocalPlayerTournamentsUpdated?.Invoke([.. _activeRooms.Values]);

    public override void Reset()
    {
        isListed = false;
        _tournamentConfigs.Clear();
        _activeRooms.Clear();
        InitAgainSoon(WaitForLoginRewards);
    }

    public override void Dispose()
    {
        _service.OnSocketConnect -= OnLineBack;
        base.Dispose();
    }

    // ---- rooms

    private static LogEventRequest_TournamentRequest CreateRequest(
        TournamentRequestAction action,
        string descriptor = "",
        string roomId = "",
        RLData? arguments = null
    ) =>
        new LogEventRequest_TournamentRequest()
            .Set_action(action.ToString())
            .Set_descriptor(descriptor)
            .Set_roomId(roomId)
            .Set_params(arguments ?? new RLData());

    private void Tournament_OnCompleted(ScriptMessage_TournamentCompleted message)
    {
        Log.Info($"[Tournaments] Completed: {message.Data?.GetObject("tournament")?.JSON}");
        if (message.Data?.GetString("roomId") is { } room)
            GetTournamentUpdate(room);
    }

    public async void GetTournamentUpdate(string roomId) =>
        UpdateTournamentRooms(await AskUntilAnswered(_service, CreateRequest(TournamentRequestAction.Update, roomId: roomId)));

    /// <summary>Requests the results of rooms that have ended, because a push may have been lost.</summary>
    public void GetMissingResults()
    {
        foreach (var room in _activeRooms.Values.Where(room => room is { isExpired: true, status: not TournamentStatus.Complete }))
            GetTournamentUpdate(room.tournamentId);
    }

    /// <summary>Stores the room of a reply. The object of a known room stays the same.</summary>
    private TournamentActiveRoom? UpdateTournamentRooms(LogEventResponse? reply)
    {
        if (ErrorOf(reply) is { } error)
        {
            Log.Error($"[Tournament] Error on Tournament Request: {error.readableDescription}");
            return null;
        }
        if (reply!.ScriptData?.GetObject("room") is not { } record)
            return null;
        var room = Hold(record);
        TellRooms();
        return room;
    }

    private TournamentActiveRoom Hold(RLData record)
    {
        var room = Read(record);
        if (!_activeRooms.TryGetValue(room.tournamentId, out var held))
            return _activeRooms[room.tournamentId] = room;
        Json.FillWhatFits(record.JSON, held);
        OnTournamentUpdated?.Invoke(held);
        return held;
    }

    private Error? ErrorOf(LogEventResponse? reply) => reply == null ? new Error.Timeout("") : RLUtility.IsResponseOK(_service, reply);

    // ---- the entry

    /// <summary>
    /// Key of an entry in <see cref="Payments"/>. It is the same every day, so an entry that was paid but not started is valid for the
    /// next day's tournament.
    /// </summary>
    public static string PurchaseOf(string descriptorId) => descriptorId.Split('.')[0];

    /// <summary>Enters a tournament and makes this the current entry. After a failure the player is told why.</summary>
    public async Task<bool> EnterTournament(string descriptorId)
    {
        if (_entryInProgress || GetTournamentConfig(descriptorId) is not { } offer)
            return false;
        var (cost, purchase) = (offer.coinCostForLocalPlayerToEnter, PurchaseOf(descriptorId));
        if (!Wallet.Coins.CheckWithdraw(cost) && !_payments.IsUnanswered(purchase))
        {
            _signalBus.Fire(new QueryAlertSignal("Insufficient Currency to Enter.", "OK", "", null, alert => alert.SetDismissable()));
            return false;
        }
        _entryInProgress = true;
        AlertPopup? blocker = null;
        _signalBus.Fire(new AlertSignal("Submitting Tournament Entry", null, alert => blocker = alert) { Mood = Mood.Calm });
        var request = CreateRequest(TournamentRequestAction.Enter, descriptorId);
        var start = App.Clock.RawTime;
        // Send stored entries first, because the room accepts one at a time.
        await Scores.SendWaiting();
        var reply = RetriedCalls.IsTooLong(start) ? null : await _payments.Pay(request, purchase, Wallet.Coins, cost, usedLater: true);
        blocker?.Close();
        _entryInProgress = false;
        if (UpdateTournamentRooms(reply) is { IsKnown: true } room)
        {
            (currentEntry, _entered) = (new TournamentEntry(room), _config.serverTime);
            return true;
        }
        _signalBus.TellWhyNot(
            Error.Of(reply),
            "Unable to Join Tournament\nPlease Try Again Later.",
            "Unable to Join Tournament",
            safe: Refusals.PaidOnce
        );
        Log.Error($"Enter Tournament Failed:{descriptorId} - {reply?.Errors?.JSON}");
        return false;
    }

    /// <summary>
    /// Marks the paid entry as used when its first game starts or the player gives up. The next entry costs its price again.
    /// </summary>
    public void UseEntry()
    {
        if (currentEntry != null)
            _payments.Use(PurchaseOf(currentEntry.tournamentDescriptor.descriptorId));
    }

    /// <summary>
    /// Stores the score of the entry's last game while a replay is offered. It counts if the app ends before the entry does.
    /// </summary>
    public void KeepPlayedScore(int score)
    {
        if (currentEntry is not { currentGameConfig.gameKey: { } game } entry || entry.currentRound + 1 < entry.games.Length)
            return;
        var scores = new Dictionary<string, long>(entry.minigameTimes);
        scores[game] = scores.GetValueOrDefault(game) + score;
        Scores.Hold(CommitOf(entry, scores));
    }

    private string CommitOf(ITournamentEntry entry, IReadOnlyDictionary<string, long> scores)
    {
        var games = new RLRequestData();
        foreach (var (game, score) in scores)
            games.AddNumber(game, score);
        var request = new LogEventRequest_CommitTournamentTime()
            .Set_id(entry.tournamentDescriptor.descriptorId)
            .Set_room(entry.tournamentDescriptor.tournamentId)
            .Set_msTaken(scores.Values.Sum())
            .Set_gameTimes(games);
        request.JSONData["roundId"] = entry.id;
        request.JSONData["playedAt"] = _entered;
        return request.JSONString;
    }

    public async Task<Error?> SubmitEntry()
    {
        if (currentEntry is not { } entry)
            return null;
        entry.isSubmitting = true;
        var commit = CommitOf(entry, entry.minigameTimes);
        var start = App.Clock.RawTime;
        // Retry, because the player has paid for the entry. The server counts it only once.
        var reply = await Scores.Send(commit);
        if (reply == null && !RetriedCalls.IsTooLong(start))
            reply = await Scores.Send(commit);
        if (ErrorOf(reply) is { } error)
            return error;
        entry.responseTournament = UpdateTournamentRooms(reply);
        if (entry.responseTournament == null)
        {
            entry.responseTournament = entry.tournamentDescriptor;
            GetTournamentUpdate(entry.tournamentDescriptor.tournamentId);
        }
        entry.isSubmitting = false;
        return null;
    }

    /// <summary>
    /// Ends the current entry because its room has closed. If it was started, the server refunds it; otherwise it is valid for the next
    /// room.
    /// </summary>
    public void LeaveEndedRoom()
    {
        if (currentEntry != null && !_payments.IsUnused(PurchaseOf(currentEntry.tournamentDescriptor.descriptorId)))
            _ = SubmitEntry();
    }

    public Error? CancelEntry()
    {
        if (currentEntry is { hasSubmitted: true })
            return new() { readableDescription = "Cannot cancel an already canceled or submitted entry" };
        if (currentEntry != null)
            currentEntry.isSubmitting = true;
        return null;
    }

    // ---- prizes

    public async Task<Error?> ClaimReward(ITournamentReward reward)
    {
        if (!_activeRooms.TryGetValue(reward.tournamentId, out var room))
            return new() { readableDescription = "Tournament Not Found: " + reward.tournamentId };
        if (Error.Of(await _payments.Claim(CreateRequest(TournamentRequestAction.Claim, roomId: room.tournamentId))) is { } error)
            return error;
        if (room.rewardData is { } earned)
            earned.claimed = App.Clock.UtcNow.ToUnixTimeMilliseconds();
        TellRooms();
        return null;
    }

    // ---- standings

    public async Task<BoardPage<_LeaderboardEntry_Tournaments>?> SendLeaderboardRequest(ITournament room, int entryCount, int offset)
    {
        var arguments = new RLRequestData().AddBoolean("social", false).AddNumber("entryCount", entryCount).AddNumber("offset", offset);
        var page = await AskStandings(room, arguments);
        if (page != null && _activeRooms.GetValueOrDefault(room.tournamentId) is { isComplete: false } held)
            held.entryCount = (int)page.Total;
        return page;
    }

    /// <summary>The player's own entry; empty when the player has no rank, null when the request failed.</summary>
    public async Task<IReadOnlyList<_LeaderboardEntry_Tournaments>?> RetrieveMyBoard(ITournament room)
    {
        if (room.localPlayerRanking is not { } rank)
            return [];
        return (await AskStandings(room, new RLRequestData().AddNumber("entryCount", 1).AddNumber("offset", rank - 1)))?.Entries;
    }

    private async Task<BoardPage<_LeaderboardEntry_Tournaments>?> AskStandings(ITournament room, RLData arguments)
    {
        var reply = await _service.Ask(CreateRequest(TournamentRequestAction.Leaderboard, room.descriptorId, room.tournamentId, arguments));
        if (reply is { HasErrors: false })
        {
            var entries = reply.ScriptData?.GetRLDataList("data")?.Select(record => new _LeaderboardEntry_Tournaments(record)) ?? [];
            return new([.. entries], reply.ScriptData?.GetLong("entryCount") ?? -1);
        }
        Log.Error($"[TOURNAMENTS] Request for leaderboard:{room.leaderboardShortCode} Failed - {reply?.Errors?.JSON ?? "no answer"}");
        return null;
    }
}

/// <summary>An entry on a room's leaderboard.</summary>
public sealed partial class _LeaderboardEntry_Tournaments
{
    /// <summary>A copy without the result.</summary>
    public _LeaderboardEntry_Tournaments Hidden() =>
        new(new RLData(new Dictionary<string, object?>(BaseData.BaseData) { ["msTaken"] = -1L, ["score"] = -1L }));
}
