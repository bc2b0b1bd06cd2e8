namespace Velmora;

/// <summary>
/// The whole game. It holds the services that live as long as the process. Each start from the loader scene rebuilds all others.
/// </summary>
public sealed class VelmoraApp : IDisposable
{
    private readonly Preferences _preferences;
    private readonly Scope _process;
    private Scope? _app;
    private IDisposable? _opening;

    /// <param name="links">Delivers links that open the game.</param>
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
    /// Prepares code and images of screens before the player opens them. Call it after the first screen is shown, because the
    /// start needs the whole processor.
    /// </summary>
    /// <param name="next">The screens that the player is most likely to open next.</param>
    public static void ReadyPages(IEnumerable<Type> next)
    {
        // Start with the images that the first tap needs.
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
    /// Opens a scene at the end of the frame, after the current one has stopped. "Loader" rebuilds the app. "Launcher", for
    /// testers, does not need it.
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

    /// <summary>Registers the services of the operating system and of external providers.</summary>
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
