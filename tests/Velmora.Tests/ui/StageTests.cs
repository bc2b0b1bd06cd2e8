namespace Velmora.Tests;

/// <summary>The real main scene for a signed-in player, before a server that answers what a test tells it to.</summary>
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

    /// <summary>Before the scene opens: how the player stands, and what else a test has an own stand-in for.</summary>
    protected virtual void Bind(Bindings bindings) { }

    public override void Dispose()
    {
        Main.Dispose();
        _app.Dispose();
        base.Dispose();
    }

    /// <summary>The words of the alert in front; "" without one.</summary>
    protected string Alert => (Screens.CurrentPopup as BaseAlertPopup)?.Text ?? "";
}
