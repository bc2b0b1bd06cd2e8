/*
 * Control passes along a chain: OnCreate starts CheckServiceStatus, whose gates either stop at a
 * notice or lead to ConnectToServer. A sign-in event then reaches Authenticated, which registers
 * the required managers and runs InitRoutine. That routine polls flags once a frame, loads the
 * main scene and leaves the fade to RemoveSplash, triggered by the first presented panel. When a
 * gate stops the start, nothing runs on by itself: the button of the notice calls back into the
 * chain. The loader's node survives the scene change, so the splash covers the switch until the
 * fade ends.
 */
using R3;

namespace Velmora;

/// <summary>
/// Starts the app: checks if the service is available, signs in, waits for the required managers and opens the main scene. It
/// ends when the first screen is visible or a reload begins.
/// </summary>
public sealed class VelmoraLoader : Component
{
    /// <summary>
    /// Compared with the summed frame times in Overdue, so it limits the silence between two
    /// warnings, not the wait itself.
    /// </summary>
    private const double WarnAfter = 5;
    private const int UsualFrames = 60,
        QuickFrames = 240;
    private const double QuickFor = 3;
    /// <summary>
    /// The stored value is the version the player was asked to install. It links the refusal in one
    /// session to the first run after the update.
    /// </summary>
    private const string UpgradeTo = "NeedToUpgradeToVersion";
    private const string SunsetShown = "SunsetShown";

    [Inject]
    private readonly Scope _scope = null!;

    [Inject]
    private readonly SignalBus _signalBus = null!;

    [Inject]
    private readonly IService _service = null!;

    [Inject]
    private readonly ISecrets _secrets = null!;

    [Inject]
    private readonly ILinks _links = null!;

    [Inject]
    private readonly RemoteSettings _remoteSettings = null!;

    [Inject]
    private readonly IAds _ads = null!;

    [Inject]
    private readonly Config _config = null!;

    [Inject]
    private readonly IConfigLoader _configLoader = null!;

    [Inject]
    private readonly AttributionManager _attributionManager = null!;

    [Inject]
    private readonly ClientAnalytics _clientAnalytics = null!;

    [Inject]
    private readonly ILocalUser _localUser = null!;

    [Inject]
    private readonly AchievementManager _achievementManager = null!;

    [Inject]
    private readonly IIQXPManager _levelTable = null!;

    [Inject]
    private readonly Leagues _leagues = null!;

    [Inject]
    private readonly IConnectionManager _connectionManager = null!;

    [Inject]
    private readonly LoginRewardManager _loginRewardManager = null!;

    [Inject]
    private readonly PlayerManager _playerManager = null!;

    [Inject]
    private readonly PingPongManager _pingPongManager = null!;

    [Inject]
    private readonly TournamentManager _tournamentManager = null!;

    [Inject]
    private readonly ISocial _social = null!;

    [Inject]
    private readonly TextureManager _textureManager = null!;

    /// <summary>
    /// Every retry refills the same three records. `available` starts as false, so the service
    /// counts as closed unless the settings say otherwise.
    /// </summary>
    private readonly ServerStatus _serverStatus = new();
    private readonly VersionInfo _versionInfo = new();
    private readonly Sunset _sunset = new();
    private LoaderScreen _screen = null!;
    private IDisposable _alerts = null!;
    /// <summary>
    /// Set once and never cleared, so a second InitRoutine ends without doing anything.
    /// </summary>
    private bool _isInitiating;
    private bool _initComplete;

    protected override void OnCreate()
    {
        // LoaderScene.Open adds the LoaderScreen to this node before the loader. In the reverse
        // order this would be null.
        _screen = Node.Get<LoaderScreen>()!;
        _signalBus
            .Subscribe<ZingwellReloadSignal>(() =>
            {
                Log.Warn("Destroying VelmoraLoader due to ZingwellReloadSignal");
                Node.DestroyNow();
            })
            .In(UntilDestroyed);
        // No screen can show alerts yet, so show them on the splash screen.
        _alerts = _signalBus.Subscribe<AlertSignal>(alert => _screen.Say(alert.Text)).In(UntilDestroyed);
        // Not awaited: it continues on its own after the fetch, when the node may already be gone.
        CheckServiceStatus();
    }

    protected override void OnStart()
    {
        // Without this, loading the main scene would take the splash away before a panel is there
        // to replace it.
        App.Scenes.KeepOnLoad(Node);
        Bootstrapper.LogTimeFromStart("SceneInitStarts");
    }

    // ---- gates

    private async void CheckServiceStatus()
    {
        // Also removes the notice of the previous attempt, because the retry buttons call this
        // method again.
        _screen.ShowSplash();
        try
        {
            await _remoteSettings.Fetch();
        }
        catch (Exception e)
        {
            // A failed fetch does not end the start. Origin decides below: cached settings are
            // good enough to go on.
            Log.Warn("The remote settings could not be fetched: " + e.Message);
        }
        // A reload may have destroyed the loader during the fetch.
        if (!this.Exists())
            return;
        Log.Info(
            "[RemoteSettings] "
                + _remoteSettings.Origin switch
                {
                    SettingsOrigin.Fresh => "New settings loaded this session; update values accordingly.",
                    SettingsOrigin.Cached => "No settings loaded this session; using cached values from a previous session.",
                    _ => "No settings loaded this session; using default values.",
                }
        );
        if (_remoteSettings.Origin == SettingsOrigin.Default)
        {
            _screen.ShowService("No connection", "We can't reach the fair right now. Please check your connection.", CheckServiceStatus);
            return;
        }
        ReadGate("serviceStatus", _serverStatus);
        ReadGate("versionInfo", _versionInfo);
        ReadGate("Sunset", _sunset);
        // The order decides which notice wins, since evaluation stops at the first true. With an
        // outdated version and a closed service, the player sees only the update.
        if (NeedsUpgrade() || !ServerAvailable() || DisplaySunset())
            return;
        ConnectToServer();
    }

    private void ReadGate(string key, object record) => Json.FillWhatFits(_remoteSettings.GetJson(key), record);

    private bool NeedsUpgrade()
    {
        var prefs = VelmoraPrefs.Store;
        var running = VelmoraPrefs.thisVersion;
        // Example: running 120 with 130 required stores 130 and blocks. After installing 130, the
        // stored number equals the running one and the code below is reached. Installing 131
        // instead skips it.
        if (_versionInfo.CurrentVersion > running)
        {
            prefs.Set(UpgradeTo, _versionInfo.CurrentVersion);
            _screen.ShowUpgrade(OpenStore);
            return true;
        }
        if (prefs.GetInt(UpgradeTo) != running)
            return false;

        // The player has installed the requested version. Count the sessions of the first day.
        VelmoraPrefs.GetKeyCount($"postUpgradeSessionCount24h{running}");
        var since = $"UpgradeDateTo{running}";
        var now = DateUtilities.DateTimeFromUnixTimeMilliseconds(_config.serverTime);
        // The first run stores the date, runs within a day change nothing, and a later one deletes
        // the marker, so the following start returns early above.
        if (!prefs.Has(since))
            VelmoraPrefs.SaveDate(since, now);
        else if (VelmoraPrefs.GetDate(since).AddDays(1) < now)
            prefs.Delete(UpgradeTo);
        return false;
    }

    private void OpenStore()
    {
        var store = HardConfig.Current.storePage;
        // If the system cannot open links, show the address.
        if (!_links.Open(store))
            _screen.ShowService("Time for an update", $"Please get it here:\n{store}", OpenStore);
    }

    private bool ServerAvailable()
    {
        if (_serverStatus.available)
            return true;
        // Treats an empty text like a missing one, so the notice is not left blank.
        string Or(string? text, string own) => string.IsNullOrEmpty(text) ? own : text;
        _screen.ShowService(
            Or(_serverStatus.title, "The fair is closed"),
            Or(_serverStatus.message, "Please come back a little later."),
            CheckServiceStatus
        );
        return false;
    }

    private bool DisplaySunset()
    {
        if (!_sunset.active || VelmoraPrefs.Store.GetInt(SunsetShown) == 1)
            return false;
        // Sign in again, which tells the server that the player has seen the notice.
        _secrets.Delete("nakama.authToken");
        _screen.ShowSunset(
            _sunset.title ?? "",
            _sunset.message ?? "",
            () =>
            {
                // Stored only when the player presses OK. If the app is closed before that, the
                // notice appears again at the next start.
                VelmoraPrefs.Store.Set(SunsetShown, 1);
                ConnectToServer();
            }
        );
        return true;
    }

    // ---- sign-in

    private void ConnectToServer()
    {
        // Run at a higher frame rate, because each of the next steps waits for a frame and there is little to draw. The main
        // scene sets its own.
        App.Host.FrameRate = QuickFrames;
        // After this time, the connection is slow and more frames would not help.
        App.Timers.After(QuickFor, () => App.Host.FrameRate = UsualFrames);
        // Subscribe before connecting, so that an early answer is not missed. The outcome comes
        // through this event; the task is discarded.
        _service.OnServiceAuthenticate += Authenticated;
        _ = _service.Connect();
    }

    /// <summary>
    /// Removing a handler that is not attached does nothing, so this fits any stage of the start.
    /// </summary>
    protected override void OnDestroy() => _service.OnServiceAuthenticate -= Authenticated;

    private void Authenticated(string? playerId)
    {
        // A null id leaves the handler attached, so a later successful sign-in still continues the
        // start.
        if (playerId == null || !this.Exists())
            return;
        // A repeated sign-in must not register the managers and run the routine again.
        _service.OnServiceAuthenticate -= Authenticated;
        _screen.Say("");
        _attributionManager.Init();
        _configLoader.RequiredConfigList([
            _achievementManager,
            _clientAnalytics,
            _levelTable,
            _leagues,
            _connectionManager,
            _loginRewardManager,
            _playerManager,
            _pingPongManager,
            _tournamentManager,
            _social,
        ]);
        // The callback only sets a flag; InitRoutine notices it at its next frame.
        _configLoader.ListenForAppInitComplete(() => _initComplete = true);
        Run(InitRoutine());
    }

    // ---- the way to the main scene

    private IEnumerator<Wait> InitRoutine()
    {
        yield return Wait.Frame;
        if (_isInitiating)
            yield break;
        _isInitiating = true;

        // Both loops share this sum. If 3 remain from the first, the second warns after a little
        // more than 2.
        double waited = 0;
        // Analytics comes first because Report sends its events through it.
        while (!_clientAnalytics.initComplete)
        {
            if (Overdue(ref waited))
                Log.Warn("[VelmoraLoader] InitRoutine: ClientAnalytics init is taking a long time");
            yield return Wait.Frame;
        }
        Report("localuser-init", "LocalUserLoaded");
        StartAds();

        while (!_initComplete)
        {
            if (Overdue(ref waited))
                WarnOfPending();
            yield return Wait.Frame;
        }
        // Taken from the config only now, when the managers are complete, and before the main
        // scene loads.
        _textureManager.playerImageAssetURL = _config.playerImageAssetURL;
        Report("configs-loaded", "SceneLoadStarts");

        // Declared separately because the handler refers to the variable that its own subscription
        // is assigned to. Disposing it at the first panel keeps later panels from starting another
        // fade.
        IDisposable? firstPanel = null;
        firstPanel = _signalBus
            .Subscribe<PanelWasPresentedSignal>(() =>
            {
                firstPanel!.Dispose();
                Run(RemoveSplash());
            })
            .In(UntilDestroyed);
        yield return Wait.Frame;
        Report("scene-loaded", "ActivateMainScene");
        _alerts.Dispose();
        yield return Wait.For(Run(MainScene.Load(_scope)));
        Bootstrapper.LogTimeFromStart("ActivatedMainScene");
    }

    private void StartAds()
    {
        // Use a local variable: the app needs this handler after the loader has ended.
        var signals = _signalBus;
        // A named function, so that the same handler can be removed when the app's scope ends.
        void Available() => signals.Fire<RewardedVideoAvailableSignal>();
        _ads.RewardedAvailable += Available;
        _scope.Ending.Add(Disposable.Create(() => _ads.RewardedAvailable -= Available));
        // Started after the handler is attached, so an ad that is ready at once is still
        // announced.
        _ads.Start(_localUser.velmoraID);
    }

    private static bool Overdue(ref double waited)
    {
        // With frames of 0.5, ten calls reach exactly 5 and return false; the eleventh makes 5.5,
        // returns true and restarts from 0.
        waited += App.Clock.Delta;
        if (waited <= WarnAfter)
            return false;
        waited = 0;
        return true;
    }

    private void WarnOfPending()
    {
        var pending = _configLoader.GetPendingConfigs() ?? [];
        Log.Warn(
            $"[VelmoraLoader] InitRoutine: init is taking a long time. There are still {pending.Count} configs to load."
                + string.Concat(pending.Select(manager => "\n" + manager.GetType().Name))
        );
    }

    private IEnumerator<Wait> RemoveSplash()
    {
        Report("ui-displayed");
        yield return Wait.For(_screen.FadeOut());
        // Only after the fade, because the splash is on this node. The routine still runs to its
        // end, so the last milestone is logged.
        Node.Destroy();
        Bootstrapper.LogTimeFromStart("FirstScreenUsable");
    }

    private void Report(string step, string? milestone = null)
    {
        _clientAnalytics.SendEvent(
            "loadingFunnel",
            new()
            {
                ["action"] = "launch",
                ["objectiveName"] = step,
                ["timeInSeconds"] = Bootstrapper.msFromStart / 1000f,
            }
        );
        if (milestone != null)
            Bootstrapper.LogTimeFromStart(milestone);
    }
}
