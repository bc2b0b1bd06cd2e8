/*
 * Holds the state of the signed-in account and keeps it in step with the server.
 * UpdateLocalPlayerDetails is the main way in: TakeDetails copies the account record into the
 * fields, RepeatChoices puts unconfirmed favourites and likes back on top, and then readiness is
 * reached. Between sign-ins, pushed messages and bus signals change single parts. Favourites and
 * likes go through Change, which edits the list first and then sends the choice through the retry
 * queue. Reset takes the readiness away until account details arrive again.
 */
using Newtonsoft.Json;

namespace Velmora;

/// <summary>The signed-in player. Account details fill it after every sign-in. Pushed messages and rounds update it.</summary>
[Service]
public sealed partial class LocalUser : Player, ILocalUser, IDisposable
{
    /// <summary>
    /// Added and Removed are sent to the server and also compared in RepeatChoices. Waiting choices
    /// can outlast a restart, so with a new value for Added, an older waiting add would be read as
    /// a removal.
    /// </summary>
    private const string IdKey = "LoggedInUserID",
        LastLevelUp = "LastLevelUp",
        StarterPack = "starterpack",
        Added = "Add",
        Removed = "Remove";

    /// <summary>
    /// Filled from JSON by field name, so renaming a field loses its value.
    /// </summary>
    public sealed class PlayerBotDataRecord
    {
        public int inviteCount,
            maxInvites,
            messageCount;
        public string[]? notificationContent;
    }

    /// <summary>
    /// Resolved at the first use of Value, in TakeDetails, and not when this object is created.
    /// </summary>
    [Inject]
    private readonly Lazy<ILeagues> _leagues = null!;

    [Inject]
    private readonly ExperimentManager _experiments = null!;

    [Inject]
    private readonly Lazy<AchievementManager> _achievementsManager = null!;

    private readonly IService _service;
    private readonly ISimpleKeyValueStore _kvs;
    private readonly Subscriptions _untilDisposed = new();
    /// <summary>
    /// Holds favourite and like choices until the server answers, also across a restart.
    /// </summary>
    private readonly RetryQueue _choices;
    /// <summary>
    /// Both lists keep the newest key first. They are cleared and refilled, never replaced, so a
    /// list handed out by likedMinigames stays current.
    /// </summary>
    private readonly List<string> _recentInvites = [],
        _likedGameKeys = [];
    private readonly Dictionary<string, PlayerMinigameInfo> _playerMinigameInfos = [];
    private readonly Dictionary<string, int> virtualGoods = [];
    private List<string> activeBundles = [];
    private Dictionary<string, PlayerBotDataRecord> _playerBotData = [];
    private readonly Readiness _readiness = new();
    /// <summary>
    /// The end of the starter offer as a point in server time, not a duration.
    /// </summary>
    private long _starterPackExpiration;

    public LocalUser(IService service, ISimpleKeyValueStore kvs, SignalBus signalBus)
    {
        (_service, _kvs) = (service, kvs);
        // Everything made here is tied to _untilDisposed, so that Dispose ends it all. A new
        // subscription needs the same ending, or it would keep calling a disposed object.
        _choices = new RetryQueue(service, this, (_, _) => { }, "choices_").In(_untilDisposed);
        ScriptMessage_AdHideTimeUpdate.Subscribe(TakeAdHideTime).In(_untilDisposed);
        ScriptMessage_PlayerMinigameInfoUpdate.Subscribe(TakeMinigameInfo).In(_untilDisposed);
        ScriptMessage_PlayerBotDataUpdate.Subscribe(TakeBotData).In(_untilDisposed);
        // TakeMinigameInfo fires this signal too, so a pushed info passes through Keep twice. The
        // second pass stores the same object under the same key.
        signalBus.Subscribe<PlayerMinigameInfoSignal>(signal => Keep(signal.info)).In(_untilDisposed);
        signalBus.Subscribe<ZingwellReloadSignal>(Reset).In(_untilDisposed);
        signalBus.Subscribe<FinishedRoundSignal>(OnRoundFinished).In(_untilDisposed);
    }

    public void Dispose() => _untilDisposed.Dispose();

    /// <summary>Id of the player who is signed in on this device, or "-1".</summary>
    public static string VelmoraId => VelmoraPrefs.Store.GetString(IdKey, "-1");

    /// <summary>
    /// Read from the store at each access. Without a stored id this gives an empty text, while the
    /// static VelmoraId gives "-1", so a test for "nobody signed in" must match the property it
    /// uses.
    /// </summary>
    public override string velmoraID
    {
        get => _kvs.GetString(IdKey, "") ?? "";
        set => throw new InvalidOperationException("LocalUser VelmoraID is set by RL");
    }

    // Ignore the id in profile records: only the account decides who is signed in.
    protected override void TakeRecordId(string id) { }

    public override bool isOnline => true;
    public int acceptedGamesCount { get; set; }
    public int sessionCount { get; private set; }
    public bool promptRateEligible { get; private set; }
    public long AdHideExpiry { get; private set; }
    public Dictionary<string, string> externalIds { get; } = [];

    [JsonProperty]
    public bool startNewMatch { get; set; }

    [JsonProperty]
    public int AcceptedTOSVersion { get; private set; }

    /// <summary>
    /// A way in for JSON only: it has no getter, so the value is read into acceptedGamesCount but
    /// not written out from here.
    /// </summary>
    [JsonProperty("acceptedGamesCount")]
    private int _recordAcceptedGames
    {
        set => acceptedGamesCount = value;
    }

    /// <summary>
    /// The getter subtracts the server time from the stored end. Setting 0 puts the end at time 0,
    /// so the remainder turns negative and BundleAvailable refuses the starter pack.
    /// </summary>
    [JsonProperty]
    public long starterPackRemaining
    {
        get => _starterPackExpiration - _config.serverTime;
        set => _starterPackExpiration = value;
    }
    public int AdHideRewardedTimeMinutes => _config.RewardedAdHideMinutes;
    /// <summary>
    /// Negative once the time has passed: an expiry of 5000 at server time 8000 gives -3000.
    /// </summary>
    public long AdHideExpiryRemainsMs => AdHideExpiry - _config.serverTime;
    public bool IsAppleConnected => externalIds.ContainsKey("AP");
    public bool IsGoogleConnected => externalIds.ContainsKey("GP");

    public void SetAdHideExpiryFromNow(long msFromNow) => AdHideExpiry = _config.serverTime + msFromNow;

    /// <summary>
    /// The server's list decides for other bundles. The starter pack also needs at least 1 ms left.
    /// </summary>
    public bool BundleAvailable(string bundleTag) =>
        activeBundles.Contains(bundleTag) && (bundleTag != StarterPack || starterPackRemaining >= 1);

    public int VirtualGoodsOwned(string vGood) => virtualGoods.GetValueOrDefault(vGood);

    /// <summary>
    /// An unknown good counts as 0 and the result never falls below 0: owning 2 with a delta of -5
    /// leaves 0. No update signal is fired, so callers do that themselves if views must change.
    /// </summary>
    public void UpdateVirtualGoods(string vGood, int delta) => virtualGoods[vGood] = Math.Max(0, VirtualGoodsOwned(vGood) + delta);

    public PlayerMinigameInfo? GetPlayerMinigameInfo(string minigameKey) => _playerMinigameInfos.GetValueOrDefault(minigameKey);

    public IReadOnlyDictionary<string, PlayerBotDataRecord> PlayerBotData => _playerBotData;

    public PlayerBotDataRecord? GetPlayerBotDataRecord(string botId) => _playerBotData.GetValueOrDefault(botId);

    /// <summary>
    /// Returns the live list. Change it through AddFavoriteGame and RemoveFavoriteGame, because a
    /// direct edit is not sent to the server.
    /// </summary>
    public override List<string> favMinigames() => _favoriteGames;

    public List<string> likedMinigames() => _likedGameKeys;

    public void FireUpdate() => _signalBus.Fire(new PlayerProfileUpdateSignal { player = this });

    // The signed-in player's profile comes only with the account details.
    public override void UpdateProfile(Action<bool>? updateHandler, bool requireFullProfile) => updateHandler?.Invoke(false);

    // ---- the account

    /// <summary>
    /// Takes over the account details. If a part is unreadable, the game starts without it, because the player could not correct
    /// it.
    /// </summary>
    public void UpdateLocalPlayerDetails(AccountDetailsResponse details)
    {
        // An exception skips the rest of TakeDetails but keeps what was applied before it. The
        // steps below still run, so callers waiting for readiness are not left hanging.
        try
        {
            TakeDetails(details);
        }
        catch (Exception e)
        {
            Log.Error("The account details could only be applied in part", e);
        }
        // Must follow TakeDetails, which refills the lists from a record that lacks these choices.
        RepeatChoices();
        // Not awaited, so readiness does not depend on the server's answers.
        _ = _choices.SendWaiting();
        RLInitComplete();
    }

    private void TakeDetails(AccountDetailsResponse details)
    {
        // An empty record stands in for missing script data, so the steps below fall back to their
        // defaults.
        var data = details.ScriptData ?? new RLData();
        // Comes first, so that the separate account values below win over those in the profile, as
        // with acceptedGamesCount.
        if (data.GetRLData("profile") is { } profile)
            UpdateWithProfileResponse(profile, null);
        AdHideExpiry = data.GetLong("adHideExpiry") ?? 0;
        DecorationsManager.SetLocalDecorationInventory(data.GetStringList("decorations"));
        if (data.GetLong("dailyTokenTaken") is { } taken)
            DailyReplayToken.Taken = taken;
        foreach (var key in data.GetStringList("tutorialInfo") ?? [])
            _minigames.Value.TutorialInfo.Add(key);
        promptRateEligible = ExtractIntFromScriptData(data, "promptRating") == 1;
        pvpId = ExtractStringFromScriptData(data, "pvpId");
        _minigames.Value.SyncUnlockedMgList();
        if (data.GetIntList("unlockedSecretGames") is { } secrets)
            unlockedSecretGames = secrets;
        var favorites = ExtractStringFromScriptData(data, "favoritePlayers");
        // The list may come with or without its brackets: 1,2 becomes [1,2], and [1,2] stays as it
        // is.
        _social.Value.SetLocalFavorites(favorites.StartsWith('[') ? favorites : $"[{favorites}]");
        _playerManager.Value.UpdatePlayers(data.GetRLDataList("players"));
        Json.FillWhatFits(details.ExternalIds?.JSON ?? "{}", externalIds);
        FireUpdate();
        // Runs up to its first await before returning, so the country is already set when the next
        // line starts. The upload goes on by itself.
        TakeCountry(details.Location?.Country, data.GetString("country"));
        acceptedGamesCount = ExtractIntFromScriptData(data, "acceptedGames");
        bestLoginStreak = data.GetInt("bestLoginStreak") ?? 1;
        loginStreak = data.GetInt("loginStreak") ?? 1;
        // Sends the balances as one set. One that is missing in the reply counts as 0.
        _signalBus.Fire(
            new PlayerCurrencyUpdateSignal(
                new Dictionary<Wallet.CurrencyType, int>
                {
                    [Wallet.CurrencyType.ReplayToken] = details.Currencies?.GetInt("ReplayToken") ?? 0,
                    [Wallet.CurrencyType.Coins] = (int)(details.Currency1 ?? 0),
                    [Wallet.CurrencyType.Hints] = (int)(details.Currency3 ?? 0),
                    [Wallet.CurrencyType.Freezes] = (int)(details.Currency4 ?? 0),
                    [Wallet.CurrencyType.Xp] = (int)(details.Currency5 ?? 0),
                    [Wallet.CurrencyType.Gems] = (int)(details.Currency6 ?? 0),
                }
            )
        );
        // After the balances, because the level depends on the XP from the server.
        ComputeIQ(0);
        // After ComputeIQ, which compares with the old value. With 3 stored and level 4, the
        // signal fires once, and then 4 is stored and newIQ is false.
        VelmoraPrefs.Store.Set(LastLevelUp, iq);
        _leagues.Value.SetLocalUserLeagueData(data.GetRLData("leagueData"));
        _achievementsManager.Value.SetLocalUserAchievementProgress(achievements, clearProgress: true, updatePlayer: false);
        sessionCount = data.GetInt("sessionCount") ?? 1;
        // The server sends a duration, which becomes a fixed end: 60000 left at server time
        // 1000000 gives 1060000. At 1010000 the getter then returns 50000.
        _starterPackExpiration = _config.serverTime + ExtractIntFromScriptData(data, "starterPackRemaining");
        _experiments.SetPlayerExperimentCohorts(data.GetRLData("experiments"));
        activeBundles = data.GetStringList("bundles") ?? [];
        _recentInvites.Clear();
        // Invites without a game key are dropped. The server's order is kept, and
        // UpdateRecentGames puts later games in front.
        _recentInvites.AddRange((data.GetRLDataList("recentInvites") ?? []).Select(invite => invite.GetString("gameKey")).OfType<string>());
        _likedGameKeys.Clear();
        _likedGameKeys.AddRange(data.GetStringList("likedGames") ?? []);
        Json.FillWhatFits(details.VirtualGoods?.JSON ?? "{}", virtualGoods);
        _playerBotData = Json.ReadWhatFits<Dictionary<string, PlayerBotDataRecord>>(data.GetRLData("playerBotData")?.JSON ?? "{}") ?? [];
    }

    /// <summary>
    /// The stored country wins, then the one already in the profile, and the detected one fills in
    /// only if both are empty. Only that last case is uploaded: detected DE with stored FR keeps FR
    /// and sends nothing. A failed upload is logged, and the local value stays.
    /// </summary>
    private async void TakeCountry(string? detected, string? stored)
    {
        detectedCountry = detected;
        if (!string.IsNullOrEmpty(stored))
            country = stored;
        if (!string.IsNullOrEmpty(country) || string.IsNullOrEmpty(detected))
            return;
        country = detected;
        var reply = await _service.Ask(new LogEventRequest_SetStringDataToMyProfile().Set_key("country").Set_value(country));
        if (reply is { HasErrors: false })
            Log.Info("Uploaded country: " + reply.JSONString);
        else
            Log.Warn("Error Uploading country: " + reply?.JSONString);
    }

    // ---- favourite and liked games: changed at once, then sent to the server

    public void AddFavoriteGame(string gameKey) => Change(_favoriteGames, gameKey, true, SendFavorite);

    public void RemoveFavoriteGame(string gameKey) => Change(_favoriteGames, gameKey, false, SendFavorite);

    public void AddLikedGame(string gameKey) => Change(_likedGameKeys, gameKey, true, SendLike);

    public void RemoveLikedGame(string gameKey) => Change(_likedGameKeys, gameKey, false, SendLike);

    private async void Change(List<string> list, string key, bool add, Func<string, string, Task<LogEventResponse?>> send)
    {
        // If the list already has the wanted state, nothing is sent, so a second tap on the same
        // choice makes no second request.
        if (!Put(list, key, add))
            return;
        // Handed over before the update fires, so that a listener making another change for this
        // game cannot get ahead of it.
        var sent = send(key, add ? Added : Removed);
        FireUpdate();
        // Without a reply the choice stays, and is sent until the server answers.
        if (await sent is not { } reply || Error.Of(reply) is not { } why)
            return;
        // Takes back an add that the server has refused, then tells the views and the player.
        Put(list, key, false);
        FireUpdate();
        _signalBus.TellWhyNot(why);
    }

    private static bool Put(List<string> list, string key, bool add)
    {
        // Equal means that the wanted state is already there. This also keeps a key from being
        // listed twice: adding a to [b] gives [a, b], and adding it again returns false.
        if (list.Contains(key) == add)
            return false;
        if (add)
            list.Insert(0, key);
        else
            list.Remove(key);
        return true;
    }

    /// <summary>
    /// Applies the choices from before a restart that the server has not confirmed. The account details do not contain them yet.
    /// </summary>
    private void RepeatChoices()
    {
        // Uses Put and not Change, because these choices are already in the queue and must not be
        // sent anew.
        foreach (var choice in _choices.Unanswered)
        {
            var about = choice.GetObject("params");
            // The parameter name tells the kinds apart: gameId marks a like, minigame a favourite.
            // The names and the place of the add or remove word must match SendLike and
            // SendFavorite.
            if (about?.GetString("gameId") is { } liked)
                Put(_likedGameKeys, liked, about.GetString("type") == Added);
            else if (about?.GetString("minigame") is { } favorite)
                Put(_favoriteGames, favorite, choice.GetString("action") == Added);
        }
    }

    /// <summary>
    /// The add or remove word is the action itself, and the params hold just the game.
    /// </summary>
    private Task<LogEventResponse?> SendFavorite(string key, string action) =>
        Send(
            key,
            new LogEventRequest_UpdateFavoriteMinigames()
                .Set_action(action)
                .Set_params(new RLRequestData().AddString("minigame", key))
                .request
        );

    /// <summary>
    /// The action stays "Like" for both directions, and the add or remove word goes into the params
    /// as type.
    /// </summary>
    private Task<LogEventResponse?> SendLike(string key, string type) =>
        Send(
            key,
            new LogEventRequest_MinigameRequest()
                .Set_action("Like")
                .Set_params(new RLRequestData().AddString("gameId", key).AddString("type", type))
                .request
        );

    // Retries until the server answers. Choices for the same game stay in order, and each one has its own id.
    private Task<LogEventResponse?> Send(string key, RLRequest request) =>
        _choices.Send(request.AddString("roundId", key).AddString("callId", Guid.NewGuid().ToString("N")).JSON);

    // ---- pushes

    private void TakeAdHideTime(ScriptMessage_AdHideTimeUpdate message)
    {
        // A push without the value keeps the current time, unlike TakeDetails, where a missing
        // value means 0.
        AdHideExpiry = message.Data?.GetLong("AdHideExpiry") ?? AdHideExpiry;
        FireUpdate();
    }

    private void TakeMinigameInfo(ScriptMessage_PlayerMinigameInfoUpdate message)
    {
        // An absent or unreadable info is ignored, and the one held before stays.
        if (message.Data == null || Json.ReadWhatFits<PlayerMinigameInfo>(message.Data.JSON) is not { } info)
            return;
        // Stored before the signal, so that a listener calling GetPlayerMinigameInfo gets the new
        // info.
        Keep(info);
        _signalBus.Fire(new PlayerMinigameInfoSignal { info = info });
    }

    private void Keep(PlayerMinigameInfo info)
    {
        // The game key is the index, so an info without it cannot be kept. A later info replaces
        // the earlier one as a whole.
        if (info.minigame != null)
            _playerMinigameInfos[info.minigame] = info;
    }

    private void TakeBotData(ScriptMessage_PlayerBotDataUpdate message)
    {
        var json = message.Data?.JSON ?? "{}";
        // Replaces the whole map, so a robot missing from the message loses its record. A message
        // without data leaves the map empty.
        _playerBotData = Json.ReadWhatFits<Dictionary<string, PlayerBotDataRecord>>(json) ?? [];
        Log.Info("PlayerBotDataUpdate: " + json);
    }

    // ---- readiness

    public bool initComplete => _readiness.Reached;

    public void NotifyOnInitComplete(Action<bool>? callback) => _readiness.Notify(callback);

    public void RLInitComplete() => _readiness.Reach("the player");

    /// <summary>
    /// Clears the favourites, the game infos and the round count. Other parts, such as liked games
    /// and bundles, keep their old values until TakeDetails replaces them, so check initComplete
    /// before relying on them.
    /// </summary>
    public void Reset()
    {
        _readiness.Lose();
        _favoriteGames.Clear();
        _playerMinigameInfos.Clear();
        roundsInSession = 0;
    }
}
