namespace Velmora.Tests;

/// <summary>Base of tests in the real main scene, with a signed-in player and a server whose answers the test defines.</summary>
public abstract class StageTests : TestApp
{
    private readonly Scope _app;
    protected readonly StandInServer Server = new();
    protected readonly ILocalUser Player = StandIns.Player();
    protected readonly Scope Main;
    protected readonly DisplayManager Screens;
    protected readonly SignalBus Signals;

    protected StageTests()
    {
        _app = new Scope(
            null,
            CorvantaFrameworkInstaller.InstallBindings,
            bindings => VelmoraApp.BindPlatform(bindings, Folders, new MemorySecrets()),
            AppInstaller.InstallBindings,
            bindings =>
            {
                bindings.Instance<IPreferences>(Prefs);
                bindings.Instance<IService>(Server);
                bindings.Instance(Player);
                bindings.Instance(Substitute.For<IConnectionManager>());
                Bind(bindings);
            }
        );
        Main = MainScene.Open(_app);
        Screens = Main.Get<DisplayManager>();
        Signals = Server.Signals = Main.Signals;
    }

    /// <summary>Override it to change bindings before the scene opens, such as the player's state.</summary>
    protected virtual void Bind(Bindings bindings) { }

    public override void Dispose()
    {
        Main.Dispose();
        _app.Dispose();
        base.Dispose();
    }

    /// <summary>The text of the current alert; empty without one.</summary>
    protected string Alert => (Screens.CurrentPopup as BaseAlertPopup)?.Text ?? "";
}
