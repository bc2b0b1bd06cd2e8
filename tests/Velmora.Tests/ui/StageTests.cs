namespace Velmora.Tests;

/// <summary>The real main scene over stand-ins for the player and the server.</summary>
public abstract class StageTests : TestApp
{
    private readonly Scope _app;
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
                bindings.Instance(Stub.Of<IService>());
                bindings.Instance(Stub.Of<IConnectionManager>());
                Bind(bindings);
            });
        Main = MainScene.Open(_app);
        Screens = Main.Get<DisplayManager>();
        Signals = Main.Signals;
    }

    /// <summary>The player, and what else a test has an own stand-in for.</summary>
    protected abstract void Bind(Bindings bindings);

    public override void Dispose()
    {
        Main.Dispose();
        _app.Dispose();
        base.Dispose();
    }

    /// <summary>The words of the alert in front; "" without one.</summary>
    protected string Alert => (Screens.CurrentPopup as BaseAlertPopup)?._messageLabel?.Text ?? "";
}
