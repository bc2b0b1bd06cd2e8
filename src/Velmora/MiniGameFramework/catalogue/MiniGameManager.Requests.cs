using System.Globalization;

namespace Velmora;

/// <summary>The server requests of the catalogue.</summary>
public sealed partial class MiniGameManager
{
    private const string PreviousWeek = "_previousWeek";
    private const float AlertSeconds = 3;
    private static readonly TimeSpan CountersStayFresh = TimeSpan.FromMinutes(2),
        MissingUntilAskedAgain = TimeSpan.FromMinutes(2);

    /// <summary>Maximum time for which a screen waits for game records that it can do without.</summary>
    public static readonly TimeSpan PatienceWithDetails = TimeSpan.FromSeconds(4);

    internal RetryQueue Scores { get; }

    // Games without a record on the server, with the time of the request. They are requested again later, because a hidden game
    // may be published again.
    private readonly Dictionary<string, DateTimeOffset> _withoutRecord = [];
    private bool _inRound,
        _scoreIsKept;
    private readonly Dictionary<string, DynamicDetails> _dynamicDetails = [];
    private readonly Dictionary<string, Task<bool>> _pendingDynamicDetailsRequest = [];
    private readonly Dictionary<string, MinigameLeaderboardInfo> _minigameLeaderboardInfo = [];

    /// <summary>
    /// The record of a game. Loads it from the server if necessary. Null if it does not exist or this build does not support the
    /// game.
    /// </summary>
    public async Task<MinigameDetails?> GetMinigameDetails(string? key)
    {
        if (string.IsNullOrEmpty(key))
            return null;
        if (Find(key) is null)
        {
            _detailsQueue.QueueDetailsRequest(key);
            do await Task.Delay(MinigameDetailsQueue.Poll, App.Timers);
            while (Find(key) is null && _detailsQueue.CheckPendingDetails(key));
        }
        return Find(key) is { } details && _assetList.MinigameAvailable(details.assetId) ? details : null;
    }

    /// <summary>
    /// Loads the record again, because the creator may have changed the game. The old record stays until the new one arrives.
    /// </summary>
    public Task AskAgain(string key, bool untilAnswered = false)
    {
        var request = Request("Details", new RLRequestData().AddStringList("minigameKeys", [key]));
        return untilAnswered ? AskUntilAnswered(_service, request) : _service.Ask(request);
    }

    /// <summary>The record of a game with its level. Null if the level cannot be loaded now.</summary>
    public async Task<MinigameDetails?> GetWithLevel(string key)
    {
        var details = await GetMinigameDetails(key);
        if (details is not { LevelIsForgotten: true })
            return details;
        await AskAgain(key);
        return Find(key) is { LevelIsForgotten: false } whole ? whole : null;
    }

    /// <summary>
    /// Returns the games that can be played here, in the same order, with a single request. Games whose records do not arrive in
    /// time are left out. They do not delay later calls.
    /// </summary>
    public async Task<List<MinigameDetails>> GetPlayableGames(IEnumerable<string> keys)
    {
        var wanted = keys.Where(key =>
                Find(key) != null || App.Clock.UtcNow - _withoutRecord.GetValueOrDefault(key) > MissingUntilAskedAgain
            )
            .ToList();
        var asked = wanted.Select(GetMinigameDetails).ToList();
        var all = Task.WhenAll(asked);
        if (!all.IsCompleted)
            await Task.WhenAny(all, Task.Delay(PatienceWithDetails, App.Timers));
        // Remember missing games, so that the next call does not wait for them.
        if (all.IsCompletedSuccessfully)
        {
            foreach (var (key, _) in wanted.Zip(asked).Where(pair => pair.Second.Result == null))
            {
                _withoutRecord[key] = App.Clock.UtcNow;
                if (Find(key) == null)
                    Log.Error("Error couldn't find game details for key " + key);
            }
        }
        return
        [
            .. asked
                .Where(game => game.IsCompletedSuccessfully)
                .Select(game => game.Result)
                .OfType<MinigameDetails>()
                .Where(game => game.state != MinigameState.Hidden && IsMiniGameAvailableLocally(game.key)),
        ];
    }

    public async Task<InstantGameConfig?> GetInstantGameConfig(string? id)
    {
        if (string.IsNullOrEmpty(id))
            return null;
        if (!_instantConfigs.ContainsKey(id))
            await Ask("GetInstantGameConfig", new RLRequestData().AddString("instantConfigId", id));
        return _instantConfigs.GetValueOrDefault(id);
    }

    /// <summary>
    /// The leaderboard of a game with at least the given number of rows, if it has so many. Null if the server did not reply.
    /// Later pages are added to the same list.
    /// </summary>
    public async Task<IReadOnlyList<MinigameLeaderboardData>?> GetMinigameLeaderboard(string key, int entries, bool previousWeek)
    {
        var cacheKey = previousWeek ? key + PreviousWeek : key;
        if (!_minigameLeaderboardInfo.TryGetValue(cacheKey, out var info))
            _minigameLeaderboardInfo[cacheKey] = info = new();
        if (info.Entries.Count >= entries || info.IsFullyLoaded)
            return info.Entries;

        var here = info.Entries.Count;
        var reply = await Ask(
            "GetLeaderboard",
            new RLRequestData()
                .AddString("gameId", key)
                .AddNumber("entries", entries - info.Entries.Count)
                .AddString("pagingToken", info.PagingToken)
                .AddBoolean("previousWeek", previousWeek)
        );
        if (reply?.ScriptData?.GetRLData("leaderboard") is { } board)
        {
            // Another caller requested the same page, and its rows are already here. Load more if they are not enough.
            if (info.Entries.Count != here)
                return await GetMinigameLeaderboard(key, entries, previousWeek);
            info.PagingToken = board.GetString("pagingToken");
            info.IsFullyLoaded = info.PagingToken is null;
            info.AddEntries((board.GetRLDataList("records") ?? []).Select(record => new MinigameLeaderboardData(record)));
        }
        return info.Entries.Count > 0 || reply is { HasErrors: false } ? info.Entries : null;
    }

    private void ResetLeaderboards(string? key)
    {
        if (key is null)
            return;
        _minigameLeaderboardInfo.GetValueOrDefault(key)?.Reset();
        _minigameLeaderboardInfo.GetValueOrDefault(key + PreviousWeek)?.Reset();
    }

    /// <summary>The counters that are already loaded, or null. Sends no request.</summary>
    public DynamicDetails? GetCachedDynamicDetails(string? key)
    {
        if (string.IsNullOrEmpty(key))
            Log.Error("Can't get cached dynamic details because key is null");
        else if (_dynamicDetails.TryGetValue(key, out var details))
            return details;
        else
            Log.Error($"No cached details found for {key}");
        return null;
    }

    /// <summary>The counters of a game, at most two minutes old. Always returns the same object for the same game.</summary>
    public async Task<DynamicDetails?> GetMinigameDynamicDetails(string? key)
    {
        if (string.IsNullOrEmpty(key))
            return new DynamicDetails();
        if (!_dynamicDetails.TryGetValue(key, out var details))
            _dynamicDetails[key] = details = new();
        if (App.Clock.UtcNow - DateTimeOffset.FromUnixTimeMilliseconds(details.timeStamp) < CountersStayFresh)
        {
            Log.Info($"returning cached dynamic details for {key}");
            return details;
        }
        if (_pendingDynamicDetailsRequest.TryGetValue(key, out var pending))
        {
            await pending;
            Log.Info($"returning pending task result for {key}");
            return details;
        }

        Log.Info($"updating dynamic details for {key}");
        var request = _pendingDynamicDetailsRequest[key] = UpdateCounters(key, details);
        var updated = await request;
        _pendingDynamicDetailsRequest.Remove(key);
        if (updated)
        {
            Log.Info($"dynamic details for {key} updated");
            _signalBus.Fire(new DynamicDetailsUpdatedSignal(key));
        }
        return details;
    }

    private async Task<bool> UpdateCounters(string key, DynamicDetails details)
    {
        var reply = await Ask("GetDynamicDetails", new RLRequestData().AddString("gameId", key), isKnown: details.failed);
        if (reply != null)
            details.failed = reply.HasErrors;
        // Set the time after a failure too, so that a server in trouble does not get the same request again at once.
        details.timeStamp = App.Clock.UtcNow.ToUnixTimeMilliseconds();
        if (reply?.ScriptData?.GetRLData("details") is not { } record)
            return false;
        var fresh = Read<DynamicDetails>(record);
        // Someone has played the game, so its leaderboard may have changed.
        if (fresh.playCount != details.playCount)
            ResetLeaderboards(key);
        details.playCount = fresh.playCount;
        details.likeCount = fresh.likeCount;
        details.commentCount = fresh.commentCount;
        details.unlockedAssets = fresh.unlockedAssets;
        return true;
    }

    /// <summary>The name of a purchase for <see cref="Payments"/>.</summary>
    public static string PurchaseOf(string minigame, string assetKey) => $"{assetKey} of {minigame}";

    /// <summary>Buys an asset for a game. Returns true if the player owns it afterwards. The server decides the price.</summary>
    public async Task<bool> PurchaseGameAsset(string minigame, string assetKey, Action<Error>? whyNot = null)
    {
        if (GetGameAssetStoreItem(assetKey) is not { } item || await GetMinigameDynamicDetails(minigame) is not { } details)
            return false;
        if (details.unlockedAssets.Contains(assetKey))
            return true;
        var sale = _payments.Pay(
            Request("PurchaseGameAsset", new RLRequestData().AddString("gameId", minigame).AddString("assetKey", assetKey)),
            PurchaseOf(minigame, assetKey),
            item.unlockType == UnlockType.coins ? Wallet.Coins : Wallet.Gems,
            item.unlockValue
        );
        if (await sale.OrWhyNot(whyNot) == null)
            return false;
        details.unlockedAssets.Add(assetKey);
        _signalBus.Fire(new GameAssetPurchasedSignal { minigame = minigame, assetKey = assetKey });
        return true;
    }

    /// <summary>Saves the score when the last move is made. It counts if the player closes the game before the result.</summary>
    public void KeepPracticeEntry(int scoreEarned, string? country, string key, int level, string mode, string roundId) =>
        Scores.Hold(PracticeEntry(scoreEarned, country, key, level, mode, roundId));

    // The field is called "msTaken", because older versions stored a time instead of a score.
    private string PracticeEntry(int scoreEarned, string? country, string key, int level, string mode, string roundId) =>
        new LogEventRequest_SubmitPracticeEntry()
            .Set_msTaken(scoreEarned)
            .Set_difficulty("easy")
            .Set_minigameKey(key)
            .Set_country(country)
            .Set_month(App.Clock.LocalNow.ToString("M_yyyy", CultureInfo.InvariantCulture))
            .Set_mode(mode)
            .Set_skillRank(level)
            .Set_roundId(roundId)
            .Set_playedAt(_config.serverTime)
            .JSONString;

    /// <summary>Sends the score of a round without an opponent. If the server cannot be reached, it is saved and sent later.</summary>
    /// <param name="roundId">Lets the server recognise a score that it receives twice.</param>
    public async void SubmitPracticeEntry(
        int scoreEarned,
        string? country,
        string key,
        int level,
        string mode,
        string roundId,
        Action? onSuccess,
        Action<Error>? onError
    )
    {
        var reply = await Scores.Send(PracticeEntry(scoreEarned, country, key, level, mode, roundId));
        if (reply is null)
        {
            _scoreIsKept = true;
            TellOfKeptScore();
        }
        else if (reply.HasErrors)
        {
            onError?.Invoke(Error.FromRLData(reply.Errors!));
        }
        else
        {
            onSuccess?.Invoke();
        }
    }

    private void OnRoundScreen(MiniGameEventSignal signal)
    {
        _inRound = signal.eventType == MiniGameEventSignal.EventType.START;
        App.Timers.After(DisplayManager.AfterResult, TellOfKeptScore).In(UntilDisposed);
    }

    // Wait for the end of the round: a request may fail only after half a minute, and a message must not cover the next game.
    private void TellOfKeptScore()
    {
        if (!_scoreIsKept || _inRound)
            return;
        _scoreIsKept = false;
        var words = Refusals.FullDisk is { } full
            ? $"{full} Until then your score is kept only while the game is open."
            : "No connection. Your score is kept and sent later.";
        _signalBus.Fire(new AlertSignal(words).SetTimer(AlertSeconds));
    }

    /// <summary>Sends a request and tells the player if the server refuses.</summary>
    /// <param name="isKnown">The same request has just failed. The player is not told again, because open screens repeat it.</param>
    private async Task<LogEventResponse?> Ask(string action, RLData parameters, bool isKnown = false)
    {
        var reply = await _service.Ask(Request(action, parameters));
        if (reply != null && Error.Of(reply) is { } why && !isKnown)
            _signalBus.TellRequestError(why);
        return reply;
    }

    private static LogEventRequest_MinigameRequest Request(string action, RLData parameters) =>
        new LogEventRequest_MinigameRequest().Set_action(action).Set_params(parameters);
}
