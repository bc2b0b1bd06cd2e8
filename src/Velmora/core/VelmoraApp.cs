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

    /// <summary>
    /// Has code and drawings of the pages ready before somebody opens them. The first one stands by then: a start has no processor
    /// to spare.
    /// </summary>
    /// <param name="next">The likeliest pages.</param>
    public static void ReadyPages(IEnumerable<Type> next)
    {
        // What the first tap shows comes first.
        string[] folders =
        [
            "icons/",
            "tiles/",
            "previews/",
            "leagues/",
            "helpers/",
            "critters/",
            "hands/",
            "avatars/",
            "shapes/",
            "signs/",
            "cardbacks/",
            "tutorials/",
        ];
        Preloader.Begin(
            next,
            folders.SelectMany(App.Content.SpritesIn),
            [typeof(App).Assembly, .. AppCode.Assemblies],
            typeof(BaseGameConfig),
            typeof(MinigameAssetConfig),
            typeof(MinigameDetails)
        );
    }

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
