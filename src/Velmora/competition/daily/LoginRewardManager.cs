using Newtonsoft.Json;

namespace Velmora;

/// <summary>The calendars of daily login rewards.</summary>
[Service]
public sealed class LoginRewardManager : RLConfig
{
    public const string Weekly = "Weekly";

    private const double AfterOpening = 0.1;

    /// <summary>Seconds until the next request when the server's day has not ended yet.</summary>
    internal const double AskAgain = 60;

    private readonly AchievementManager _achievementManager;
    private readonly Config _config;
    private readonly IService _service;
    private readonly Dictionary<string, int> _lastClaimedDay = [];
    private readonly Dictionary<string, List<LoginRewardEntry>?> _loginRewardCalendars = [];
    private readonly Dictionary<string, RewardConfig> _loginRewardBonus = [];
    private long _nextRewardTime;
    private bool _hasInitialized;
    private int _start;
    private IDisposable? _nextDay;

    [Inject]
    private readonly Payments _payments = null!;

    public LoginRewardManager(AchievementManager achievementManager, Config config, IService service, SignalBus signalBus)
        : base(signalBus)
    {
        (_achievementManager, _config, _service) = (achievementManager, config, service);
        WaitForAchievements();
    }

    /// <summary>Milliseconds until the next day can be claimed.</summary>
    public long NextRewardTime => _nextRewardTime - _config.serverTime;

    public bool PendingLoginReward => _loginRewardCalendars.Values.Any(days => days?.Exists(day => day.canClaim) == true);

    public int LastClaimedDay(string key) => _lastClaimedDay.GetValueOrDefault(key);

    public bool HasAvailableBonus(string key) => _loginRewardBonus.ContainsKey(key);

    public RewardConfig? GetLoginRewardBonus(string key) => _loginRewardBonus.GetValueOrDefault(key);

    // ---- loading

    private void WaitForAchievements() => WaitForRequiredConfigs([_achievementManager], InitIfNecessary);

    public async void InitIfNecessary()
    {
        if (_hasInitialized)
            return;
        _hasInitialized = true;
        _loginRewardCalendars[Weekly] = null;
        if (!await Load(Weekly))
            return;
        ScriptMessage_CalendarUpdate.Subscribe(TakePush).In(UntilReset);
        RLInitComplete();
    }

    private async Task<bool> Load(string key)
    {
        var start = _start;
        var reply = await AskUntilAnswered(_service, CreateRequest(LoginRewardAction.Details).Set_key(key));
        if (reply == null || start != _start)
            return false;
        HandleLoginRewardDetails(key, reply);
        return true;
    }

    private static LogEventRequest_LoginRewardRequest CreateRequest(LoginRewardAction action) =>
        new LogEventRequest_LoginRewardRequest().Set_action(action.ToString());

    private void TakePush(ScriptMessage_CalendarUpdate message)
    {
        if (message.Data?.GetString("calendar") is { } key)
            UpdateCalendar(key, message.Data);
    }

    public void HandleLoginRewardDetails(string key, LogEventResponse reply)
    {
        if (reply.HasErrors)
        {
            Vex.Log($"[LoginRewards] Error Updating: {key} - {reply.Errors?.JSON}");
        }
        else
        {
            if (reply.ScriptData?.GetLong("nextReward") is { } next)
                _nextRewardTime = next;
            UpdateCalendar(key, reply.ScriptData);
        }
        // Load again when the next day starts, because the game may still be open. The server decides when that is, whatever this
        // device's clock says.
        _nextDay?.Dispose();
        _nextDay = App
            .Timers.After(NextRewardTime > 0 ? NextRewardTime / 1000.0 + AfterOpening : AskAgain, () => _ = Load(key))
            .In(UntilReset);
    }

    public void UpdateCalendar(string key, RLData? data)
    {
        if (data == null)
            return;
        _lastClaimedDay.TryAdd(key, 0);
        if (RLDataUtilities.GetObjectListIfContainsKey<LoginRewardEntry>(data, key)?.ToList() is { Count: > 0 } days)
        {
            _loginRewardCalendars[key] = days;
            if (days.FindLast(day => day.state is LoginRewardEntryState.available or LoginRewardEntryState.claimed) is { } last)
                _lastClaimedDay[key] = last.day;
        }
        if (data.GetRLData(key + "_bonus") is { } bonus && Json.ReadWhatFits<RewardConfig>(bonus.JSON) is { } reward)
            _loginRewardBonus[key] = reward;
        _signalBus.Fire<LoginCalendarSignal>();
    }

    /// <summary>
    /// Passes the days to the callback: the known ones if no new day can have started, otherwise after a request. Null when there are
    /// none.
    /// </summary>
    public async void GetLoginRewardDetails(string key, Action<List<LoginRewardEntry>?> callback)
    {
        if (NextRewardTime <= 0 || !_loginRewardCalendars.ContainsKey(key))
        {
            _loginRewardCalendars.TryAdd(key, null);
            var start = _start;
            var reply = await _service.Ask(CreateRequest(LoginRewardAction.Details).Set_key(key));
            if (start != _start)
                return;
            if (reply != null)
                HandleLoginRewardDetails(key, reply);
        }
        callback(_loginRewardCalendars.GetValueOrDefault(key));
    }

    // ---- claiming

    /// <param name="claimCallback">
    /// Called with whether the server has granted the reward, and with an extra reward if there is one.
    /// </param>
    public async void ClaimLoginReward(
        string key,
        LoginRewardEntry entry,
        bool withVideoBonus,
        Action<bool, RewardConfig?> claimCallback,
        Action<Error>? whyNot = null
    )
    {
        var reply = await _payments.Claim(
            CreateRequest(LoginRewardAction.Claim).Set_key(key).Set_day(entry.id).Set_bonus(withVideoBonus ? 1 : 0)
        );
        if (Error.Of(reply) is { } why)
        {
            entry.state = LoginRewardEntryState.ERROR;
            whyNot?.Invoke(why);
            claimCallback(false, null);
            // Only the server knows whether the reward was granted. If it was not, loading makes the day claimable again.
            if (reply == null)
                _ = Load(key);
            return;
        }
        // Mark both copies: the calendar may have been reloaded since the day was shown, and its next update may come late.
        foreach (var day in (_loginRewardCalendars.GetValueOrDefault(key) ?? []).Where(day => day.id == entry.id).Append(entry))
            day.state = LoginRewardEntryState.claimed;
        var bonus = reply!.ScriptData?.GetRLData("bonusReward") is { } data ? Json.ReadWhatFits<RewardConfig>(data.JSON) : null;
        claimCallback(true, bonus);
        _signalBus.Fire(new DailyRewardClaimedSignal { reward = bonus! });
    }

    /// <param name="adClosed">Called with a value above 0 when the video was watched.</param>
    public void ShowLoginRewardBonusAd(string key, AdManager.AdClosedCallback adClosed) =>
        _signalBus.Fire(
            new RewardedVideoSignal
            {
                from = "login_calendar_" + key,
                placement = "loginCalendar_" + key,
                adClosedCallback = adClosed,
            }
        );

    public override void Reset()
    {
        // Ignore replies to earlier requests.
        _start++;
        _hasInitialized = false;
        _loginRewardCalendars.Clear();
        _loginRewardBonus.Clear();
        _lastClaimedDay.Clear();
        InitAgainSoon(WaitForAchievements);
    }

    public override void Dispose()
    {
        _start++;
        base.Dispose();
    }

    // ---- records

    private enum LoginRewardAction
    {
        List,
        Details,
        Claim,
        Update,
    }

    public enum LoginRewardEntryState
    {
        ERROR,
        available,
        claimed,
        future,
    }

    public enum LoginRewardEntryTags
    {
        hidden,
        tutorial,
    }

    public sealed class LoginRewardEntry
    {
        public string id = "";

        [JsonProperty("key")]
        public string? type;
        public LoginRewardEntryState state;
        public List<LoginRewardEntryTags>? tags;
        public RewardConfig? reward;
        public RewardConfig? vipReward;

        [JsonIgnore]
        public int day => int.TryParse(id[(id.IndexOf('_') + 1)..], out var number) ? number : 0;

        [JsonIgnore]
        public bool canClaim => state == LoginRewardEntryState.available;

        [JsonIgnore]
        public bool hideReward => state != LoginRewardEntryState.claimed && tags?.Contains(LoginRewardEntryTags.hidden) == true;

        [JsonIgnore]
        public bool needsTutorial => tags?.Contains(LoginRewardEntryTags.tutorial) == true;
    }
}
