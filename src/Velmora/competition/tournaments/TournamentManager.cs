namespace Velmora;

public interface ITournaments
{
    /// <summary>A room that was known already has changed.</summary>
    event Action<ITournament>? OnTournamentUpdated;
    event Action<IReadOnlyList<ITournament>>? OnLocalPlayerTournamentsUpdated;
    event Action<ICategorizedCollection<ITournamentDescriptor>>? OnTournamentDescriptorsUpdated;

    /// <summary>The rooms in which the player still competes.</summary>
    IReadOnlyList<ITournament> activeTournaments { get; }

    /// <summary>What the player is playing, or has played last.</summary>
    ITournamentEntry? currentEntry { get; }
    int unclaimedRewardCount { get; }

    /// <summary>
    /// Sends the scores of the current entry. Without an error the entry has its room's new standing; after a time-out the scores are
    /// kept and sent later.
    /// </summary>
    Task<Error?> SubmitEntry();

    /// <summary>Gives the current entry up. Its cost stays paid.</summary>
    Error? CancelEntry();

    /// <summary>Without an error the server has granted it.</summary>
    Task<Error?> ClaimReward(ITournamentReward reward);

    /// <summary>Part of a room's standings; none (null) when the server did not say.</summary>
    Task<BoardPage<_LeaderboardEntry_Tournaments>?> SendLeaderboardRequest(ITournament room, int entryCount, int offset);
}

/// <summary>The tournaments on offer, the rooms that the local player is in, and the entry that is being played.</summary>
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

    /// <summary>The game starts without the tournaments when they take longer.</summary>
    private const double LongestWait = 5;

    private readonly Config _config;

    // An entry is sent as it was the first time.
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
                // No screen lets the reward land any more.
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

    /// <summary>The server has said which tournaments there are. Until then an empty list means nothing.</summary>
    public bool isListed { get; private set; }
    public int unclaimedRewardCount => GetCompletedTournaments().Count;
    public IReadOnlyList<ITournament> activeTournaments => [.. KnownRooms.Where(room => !room.isComplete && room.ranking.Length > 0)];

    private IEnumerable<TournamentActiveRoom> KnownRooms => _activeRooms.Values.Where(room => room.IsKnown);

    public ITournamentDescriptor? GetTournamentConfig(string descriptorId) => _tournamentConfigs.GetValueOrDefault(descriptorId);

    /// <summary>Those with a prize that waits.</summary>
    public IReadOnlyList<ITournament> GetCompletedTournaments() => [.. KnownRooms.Where(room => room.GetLocalPlayerReward() != null)];

    /// <summary>What can be entered now.</summary>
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
        // What was played before the last end of the app belongs into the rooms that are asked for next.
        await Scores.SendWaiting();
        await RefreshActiveRooms();
        OnTournamentDescriptorsUpdated?.Invoke(new CategorizedCollection<ITournamentDescriptor>(offers));
    }

    /// <summary>Entries that could not be sent, then what was decided while the line was down.</summary>
    private async void OnLineBack()
    {
        await Scores.SendWaiting();
        if (initComplete)
            await RefreshActiveRooms();
    }

    /// <summary>Asks anew, unless an answer is still awaited: a game left open for days knows of none that came since.</summary>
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

    /// <summary>Asks for the results that are due, should the server's word of them have been lost.</summary>
    public void GetMissingResults()
    {
        foreach (var room in _activeRooms.Values.Where(room => room is { isExpired: true, status: not TournamentStatus.Complete }))
            GetTournamentUpdate(room.tournamentId);
    }

    /// <summary>Takes the room of a reply over; the object that stands for it stays the same.</summary>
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

    /// <summary>What <see cref="Payments"/> knows an entry by. A cup comes every day, and one that was not begun counts in the next.</summary>
    public static string PurchaseOf(string descriptorId) => descriptorId.Split('.')[0];

    /// <summary>Puts the player in a room and makes the entry the current one. Tells why it did not work.</summary>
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
        // The room takes one entry after the other.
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

    /// <summary>Its first game begins, or the player gives it up: the next entry costs again.</summary>
    public void UseEntry()
    {
        if (currentEntry != null)
            _payments.Use(PurchaseOf(currentEntry.tournamentDescriptor.descriptorId));
    }

    /// <summary>The entry's last game is played, but not over yet. Should the player not see its end, the entry counts with this.</summary>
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
        // The player has paid and played for it. The server counts it once, however often it comes.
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

    /// <summary>The current entry comes too late. The server pays it back once it was begun; before, it counts in the next room.</summary>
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

    /// <summary>The player's own entry alone, or nothing; null when the server did not say.</summary>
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

/// <summary>An entry in the standings of a room.</summary>
public sealed partial class _LeaderboardEntry_Tournaments
{
    /// <summary>The same entry without its result.</summary>
    public _LeaderboardEntry_Tournaments Hidden() =>
        new(new RLData(new Dictionary<string, object?>(BaseData.BaseData) { ["msTaken"] = -1L, ["score"] = -1L }));
}
