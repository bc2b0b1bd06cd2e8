namespace Velmora;

/// <summary>Measures the time since the loader scene opened.</summary>
public static class Bootstrapper
{
    private static long startTicks;

    public static long ticksFromStart => App.Clock.UtcNow.UtcTicks - startTicks;
    public static long msFromStart => ticksFromStart / TimeSpan.TicksPerMillisecond;

    public static void LogTimeFromStart(string milestone) => Log.Info($"[{LogCategory.Performance}] {milestone}: {msFromStart}");

    public static void Start()
    {
#if DEBUG
        const bool debugBuild = true;
#else
        const bool debugBuild = false;
#endif
        Log.Echo = NakamaSettings.DebugBuild = debugBuild || VelmoraPrefs.Store.GetInt("LogEnabled") > 0;
        if (!VelmoraPrefs.Store.Has("FirstLaunchDate"))
            VelmoraPrefs.SaveDateNow("FirstLaunchDate");
        startTicks = App.Clock.UtcNow.UtcTicks;
    }
}
