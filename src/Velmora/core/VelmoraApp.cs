namespace Velmora;

/// <summary>
/// The whole game on a host: what lives as long as the process, and the graph that every start from the loader scene
/// builds anew.
/// </summary>
public sealed class VelmoraApp : IDisposable
{
    private readonly Preferences _preferences;
    private readonly Scope _process;
    private Scope? _app;
    private IDisposable? _opening;

    /// <param name="links">Brings the links that open the game.</param>
    public VelmoraApp(AppFolders folders, OpeningLinks? links = null)
    {
        var secrets = new FileSecrets(folders.Root);
        _preferences = new Preferences(Path.Combine(folders.Root, "preferences"), secrets);
        VelmoraPrefs.Store = _preferences;
        _process = new Scope(
            null,
            CorvantaFrameworkInstaller.InstallBindings,
            process =>
            {
                BindPlatform(process, folders, secrets);
                if (links != null)
                    process.Instance(links);
            }
        );
        AppControl.LoadScene = LoadScene;
    }

    /// <summary>Reads on other threads what the pages show, so that none waits for its drawings when it opens.</summary>
    public static void ReadAhead()
    {
        _ = Glyph.Warm();
        string[] folders =
        [
            "leagues/",
            "helpers/",
            "critters/",
            "hands/",
            "tiles/",
            "previews/",
            "icons/",
            "avatars/",
            "shapes/",
            "signs/",
            "cardbacks/",
            "tutorials/",
        ];
        _ = Sprites.Warm(["logo", .. folders.SelectMany(App.Content.SpritesIn)]);
    }

    /// <summary>
    /// Has the code of the pages ready before somebody opens them. The first one stands by then: the start itself needs all processors.
    /// </summary>
    /// <param name="next">The likeliest pages.</param>
    public static void ReadyCode(IEnumerable<Type> next) =>
        Readied.Begin(
            next,
            [typeof(App).Assembly, .. AppCode.Assemblies],
            typeof(BaseGameConfig),
            typeof(MinigameAssetConfig),
            typeof(MinigameDetails)
        );

    public void LoadLoader() => LoadScene(AppControl.Loader);

    /// <summary>
    /// Ends the graph of the last start and opens a scene at the end of the frame, when nothing of the old one runs any more.
    /// The loader's makes a new graph; the launcher's, where testers begin, needs none.
    /// </summary>
    public void LoadScene(string name) =>
        _opening ??= Frames.End(() =>
        {
            _opening = null;
            _app?.Dispose();
            _app = null;
            try
            {
                if (name == AppControl.Launcher)
                    CloudBuild_Launcher.Open(_process);
                else
                    _app = LoaderScene.Open(_process);
            }
            catch (Exception e)
            {
                LoaderScene.ShowFailure(e, () => LoadScene(name));
            }
        });

    public void Dispose()
    {
        _opening?.Dispose();
        _process.Dispose();
        _preferences.Dispose();
    }

    /// <summary>What the game asks of the machine and of outside services.</summary>
    public static void BindPlatform(Bindings process, AppFolders folders, ISecrets secrets)
    {
        var build = HardConfig.Current;
        var web = new WebClient();
        process.Instance(folders);
        process.Instance(secrets);
        process.Instance(web);
        process.Instance(build);
        process.Instance(new RecordCache(Path.Combine(folders.Persistent, "cache")));
        process.Instance(new RemoteSettings(() => build.FetchRemoteSettings(web), Path.Combine(folders.Persistent, "remote.json")));
        process.Instance<IDevice>(new Device(folders, build.bundleId, BuildInfo.Version));
        process.Instance<ILinks>(new Links(build.linkScheme));
        process.Instance<IAttribution>(new LocalAttribution(folders.DeviceId, build.shareLinks));
        process.Instance<IPushMessages>(new LocalPushMessages(folders));
        process.Instance<ILocalNotifications>(new DesktopNotifications(Path.Combine(folders.Persistent, "notes")));
        process.Instance<IAds>(new OwnAds(FairVideo.Play));
    }
}
