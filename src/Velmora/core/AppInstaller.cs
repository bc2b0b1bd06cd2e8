/*
 * Finds marked classes and registers them in the given bindings. InstallBindings registers the
 * signals before the services of the app, and Install handles one scope per call by skipping
 * services whose InMainScene differs from its flag.
 */
namespace Velmora;

/// <summary>Registers all signals and services that live until the app reloads. It finds them by their attributes.</summary>
public static class AppInstaller
{
    public static void InstallBindings(Bindings app)
    {
        foreach (var (signal, _) in Marked<SignalAttribute>.InApp)
            app.Signal(signal);
        Install(app, inMainScene: false);
        Log.Info($"{typeof(AppInstaller)} IService bound to NakamaService");
        Log.Warn($"{typeof(AppInstaller)} IConnectionManager bound to NakamaConnectionManager");
    }

    internal static void Install(Bindings bindings, bool inMainScene)
    {
        foreach (var (type, mark) in Marked<ServiceAttribute>.InApp)
        {
            if (mark.InMainScene != inMainScene)
                continue;
            // Factories are bound by type alone, so the Contract and Eager values of their mark
            // have no effect here.
            if (type.IsSubclassOf(typeof(Factory)))
                bindings.Factory(type);
            else
                bindings.Single(type, mark.Contract, mark.Eager);
        }
    }
}
