using System.Globalization;

namespace Velmora;

/// <summary>What the catalogue asks the server for.</summary>
public sealed partial class MiniGameManager
{
    private const string PreviousWeek = "_previousWeek";
    private const float AlertSeconds = 3;
    private static readonly TimeSpan CountersStayFresh = TimeSpan.FromMinutes(2),
        MissingUntilAskedAgain = TimeSpan.FromMinutes(2);

    /// <summary>So long players wait for records that they can do without.</summary>
    public static readonly TimeSpan PatienceWithDetails = TimeSpan.FromSeconds(4);

    internal RetryQueue Scores { get; }

    // When the server knew no record of them. One may come: a hidden game can be published again.
    private readonly Dictionary<string, DateTimeOffset> _withoutRecord = [];
    private bool _inRound,
        _scoreIsKept;
    private readonly Dictionary<string, DynamicDetails> _dynamicDetails = [];
    private readonly Dictionary<string, Task<bool>> _pendingDynamicDetailsRequest = [];
    private readonly Dictionary<string, MinigameLeaderboardInfo> _minigameLeaderboardInfo = [];

    /// <summary>The game's record, from the server when it is not here yet; none when there is none or this build cannot play it.</summary>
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

    /// <summary>Asks for the game's record although it is here: its maker may have changed it. The old one stays until the new one comes.</summary>
    public Task AskAgain(string key, bool untilAnswered = false)
    {
        var request = Request("Details", new RLRequestData().AddStringList("minigameKeys", [key]));
        return untilAnswered ? AskUntilAnswered(_service, request) : _service.Ask(request);
    }

    /// <summary>The game's record with its level; none when that cannot be had now.</summary>
    public async Task<MinigameDetails?> GetWithLevel(string key)
    {
        var details = await GetMinigameDetails(key);
        if (details is not { LevelIsForgotten: true })
            return details;
        await AskAgain(key);
        return Find(key) is { LevelIsForgotten: false } whole ? whole : null;
    }

    /// <summary>
    /// Those of the games that can be played here, in their order, with one question to the server. What it does not tell in time is
    /// left out and keeps the others waiting no longer.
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
        // Nobody waits for them a second time.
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
    /// At least that many rows of the game's board when it has them; none (null) when the server did not say. The list grows
    /// with later pages.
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
            // Somebody else asked at the same time: the same rows have come already, but maybe not all that are wanted here.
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

    /// <summary>The counters as they are here; asks for nothing.</summary>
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

    /// <summary>The game's counters, at most two minutes old. Always the same object for a game.</summary>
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
        // Also after a failure: a server in trouble is not asked again at once.
        details.timeStamp = App.Clock.UtcNow.ToUnixTimeMilliseconds();
        if (reply?.ScriptData?.GetRLData("details") is not { } record)
            return false;
        var fresh = Read<DynamicDetails>(record);
        // Somebody has played: the board may have changed.
        if (fresh.playCount != details.playCount)
            ResetLeaderboards(key);
        details.playCount = fresh.playCount;
        details.likeCount = fresh.likeCount;
        details.commentCount = fresh.commentCount;
        details.unlockedAssets = fresh.unlockedAssets;
        return true;
    }

    /// <summary>What <see cref="Payments"/> knows it by.</summary>
    public static string PurchaseOf(string minigame, string assetKey) => $"{assetKey} of {minigame}";

    /// <summary>True when the player owns the piece afterwards. The server knows the price and takes it.</summary>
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

    /// <summary>The round is played, but not over yet. Should the player not see its end, this counts.</summary>
    public void KeepPracticeEntry(int scoreEarned, string? country, string key, int level, string mode, string roundId) =>
        Scores.Hold(PracticeEntry(scoreEarned, country, key, level, mode, roundId));

    // The score travels under the name of the time that was stored in older days.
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

    /// <summary>Sends the score of a round played alone. When the server is away it is kept and sent later.</summary>
    /// <param name="roundId">By this the server knows a score that comes a second time.</param>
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

    // A connection that hangs is given up half a minute later. By then the next round may run, and nothing may cover it.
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

    /// <summary>A refusal is shown to the player.</summary>
    /// <param name="isKnown">Unless the same question has just failed: a page that stays open asks again and again.</param>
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
