/*
 * Shows what can appear before the game proper: the loader with its notices, the legal texts over
 * the welcome screen, and the test launcher. Loader exhibits build their screen under the given
 * page through Open, while the legal texts use a full stage from Welcome.
 */
using Engine;

namespace Velmora.Gallery;

internal static class StartExhibits
{
    private static LoaderScreen Open(Node page)
    {
        // Adds a new loader below the page and shows the splash first, so the notices are placed
        // on a loader that has already been started.
        var screen = new Node("Loader", page).Add<LoaderScreen>();
        screen.ShowSplash();
        return screen;
    }

    [Exhibit("start/splash", After = 6)]
    private static void Splash(Node page) => Open(page).Say("Trying to find server");

    [Exhibit("start/offline")]
    private static void Offline(Node page) =>
        Open(page).ShowService("No connection", "We can't reach the fair right now. Please check your connection.", () => { });

    [Exhibit("start/long-notice")]
    private static void LongNotice(Node page) =>
        Open(page)
            .ShowSunset(
                "We are building",
                string.Concat(Enumerable.Repeat("The fair gets a new big wheel, so the gates stay closed for a while. ", 12)),
                () => { }
            );

    [Exhibit("start/upgrade")]
    private static void Upgrade(Node page) => Open(page).ShowUpgrade(() => { });

    /// <summary>
    /// Shares its name with the panel type; inside the angle brackets the name means the type. The
    /// carousel is preloaded before a popup covers the screen.
    /// </summary>
    private static DisplayManager Welcome()
    {
        var screens = DiscoveryExhibits.Stage(0);
        screens.SetRootPanelGeneric<Welcome>(animate: false).CarouselWidget.Preload();
        return screens;
    }

    [Exhibit("start/terms", After = 1, Of = typeof(TermsPopup))]
    private static void Terms(Node page) => Welcome().OpenPopup<TermsPopup>().Show(0);

    [Exhibit("start/privacy", After = 1)]
    private static void Privacy(Node page) => Welcome().OpenPopup<TermsPopup>().Show(1);

    /// <summary>
    /// Runs the launcher with its own folder under the temp path and a web client whose handler
    /// answers locally, so its requests don't reach the network.
    /// </summary>
    [Exhibit("start/test-launcher", After = 1)]
    private static void Launcher(Node page) =>
        CloudBuild_Launcher.On(
            page,
            new AppFolders(Path.Combine(Path.GetTempPath(), "velmora-gallery")),
            new MemorySecrets(),
            new WebClient(new Experiments())
        );

    /// <summary>
    /// Answers any request with the same two experiments of one group each. The status is 200, the
    /// default of HttpResponseMessage, and a new message is made per request because its content
    /// can be disposed after reading.
    /// </summary>
    private sealed class Experiments : HttpMessageHandler
    {
        protected override Task<HttpResponseMessage> SendAsync(HttpRequestMessage request, CancellationToken cancellationToken) =>
            Task.FromResult(
                new HttpResponseMessage
                {
                    Content = new StringContent(
                        """[{ "key": "HomePageSwap", "groups": ["Swap"] }, { "key": "SoloPlaySurfacing", "groups": ["Limited"] }]"""
                    ),
                }
            );
    }
}
