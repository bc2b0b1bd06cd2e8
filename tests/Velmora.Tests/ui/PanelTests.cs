/*
 * Builds a scope from the app's real installers, with substitutes for the player, the server and
 * the outside services, and three canvases on one screen node. A derived class adds its panels in
 * Bind, which runs last among the bindings, and then works through Screens.
 */
namespace Velmora.Tests;

/// <summary>Base of tests that show their own panels in the main scene.</summary>
public abstract class PanelTests : TestApp
{
    protected readonly Scope Main;
    protected readonly DisplayManager Screens;
    protected int Level = 3;

    protected PanelTests()
    {
        var screen = new Node("Screen");
        screen.Box.Size = new(Look.Width, Look.Height);
        var canvases = new MainCanvases(screen.Fill("PanelCanvas"), screen.Fill("NavCanvas"), screen.Fill("PopupCanvas"));
        Main = new Scope(
            null,
            CorvantaFrameworkInstaller.InstallBindings,
            AppInstaller.InstallBindings,
            bindings =>
            {
                var player = StandIns.Player();
                // Level is read at each access, so a test can change it after the scope is built.
                player.iq.Returns(_ => Level);
                player.sessionCount.Returns(2);
                bindings.Instance(player);
                bindings.Instance<IService>(new StandInServer());
                bindings.Instance(Substitute.For<IConnectionManager>());
                bindings.Instance(Substitute.For<IAds>());
                bindings.Instance(Substitute.For<IAttribution>());
                bindings.Instance(Substitute.For<ILocalNotifications>());
                bindings.Instance(Folders);
                bindings.Instance(new WebClient());
                bindings.Instance<IPreferences>(Prefs);
                bindings.Instance(new RecordCache(Path.Combine(Folders.Persistent, "cache")));
                MainInstaller.InstallBindings(bindings, canvases);
                Bind(bindings);
            }
        );
        Screens = Main.Get<DisplayManager>();
    }

    /// <summary>
    /// Called while the base constructor builds the scope: Main, Screens and whatever the derived
    /// constructor's body sets are not available yet.
    /// </summary>
    protected abstract void Bind(Bindings bindings);

    public override void Dispose()
    {
        Main.Dispose();
        base.Dispose();
    }
}
