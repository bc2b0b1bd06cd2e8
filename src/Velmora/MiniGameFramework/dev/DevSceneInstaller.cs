/*
 * Fills a scene's bindings with the signals, services and widget factories for playing one game
 * alone, after registering the templates and the stock content. BuildHost supplies the separate
 * node that runs the round. DevUI takes its game manager and its tile factory from these bindings
 * and waits for the FinishedRoundSignal declared here.
 */
namespace Velmora;

/// <summary>Registers everything that is needed to play a single game without the app.</summary>
public static class DevSceneInstaller
{
    public const string HostTemplate = "Dev/GameController";

    [Template(HostTemplate)]
    private static Node BuildHost()
    {
        var host = new Node("GameController");
        // The view fills the host first, so its nodes exist when the components below are added.
        GameControllerView.Build(host);
        host.Add<PointsDisplayManager>();
        host.Add<BaseGameController>();
        return host;
    }

    public static void InstallBindings(Bindings scene)
    {
        AppCode.RegisterTemplates();
        StockCollection.RegisterAll(App.Content);
        scene.Signal<MiniGameEventSignal>();
        scene.Signal<FinishedRoundSignal>();
        scene.Signal<ZingwellReloadSignal>();
        scene.Signal<AlertSignal>();
        scene.Instance(App.Content);
        scene.Single<VelmoraRandom>();
        scene.Single<MinigameAssetList>();
        scene.Single<DevMiniGameManager>();
        scene.Single<FrameworkSoundManager>();
        scene.Single<ConfigurableMinigameAssetManager>();
        // Files go to a separate folder in the system's temporary directory, which later starts
        // use again.
        scene.Instance(new AppFolders(Path.Combine(Path.GetTempPath(), "velmora-dev")));
        scene.Single<WebClient>();
        scene.Single<ImageDiskCache>();
        scene.Single<TextureManager>();
        scene.Single<CardCollectionManager>();
        scene.Single<MG_card.CardFactory>();
        // One parent for the pools of all three factories. It is off, so that nothing below it
        // shows.
        var poolRoot = new Node("devUIPool") { On = false };
        scene.Factory<ImageCard.Factory>("Injected/Widgets/ImageCard", 0, poolRoot);
        scene.Factory<LabelCard.Factory>("Injected/Widgets/LabelCard", 0, poolRoot);
        scene.Factory<DevMiniGameWidget.Factory>(DevMiniGameWidget.TemplateKey, 6, poolRoot);
    }
}
