using System.Reflection;

namespace Velmora;

/// <summary>Finds everything that lives from one start (or reload) of the app to the next, by its mark.</summary>
public static class AppInstaller
{
    private static readonly Type[] Signals = [.. Types.Where(type => type.IsDefined(typeof(SignalAttribute), false))];

    private static readonly (Type Type, ServiceAttribute Mark)[] Services =
    [
        .. Types.Where(type => type.IsDefined(typeof(ServiceAttribute), false))
            .Select(type => (type, type.GetCustomAttribute<ServiceAttribute>()!)),
    ];

    private static Type[] Types => typeof(AppInstaller).Assembly.GetTypes();

    public static void InstallBindings(Bindings app)
    {
        foreach (var signal in Signals) app.Signal(signal);
        Install(app, inMainScene: false);
        Log.Info($"{typeof(AppInstaller)} IService bound to NakamaService");
        Log.Warn($"{typeof(AppInstaller)} IConnectionManager bound to NakamaConnectionManager");
    }

    internal static void Install(Bindings bindings, bool inMainScene)
    {
        foreach (var (type, mark) in Services)
        {
            if (mark.InMainScene != inMainScene)
                continue;
            if (type.IsSubclassOf(typeof(Factory))) bindings.Factory(type);
            else bindings.Single(type, mark.Contract, mark.Eager);
        }
    }
}
