namespace Engine;

/// <summary>Shortcuts to the members of the running <see cref="AppHost"/>.</summary>
public static class App
{
    private static AppHost? _host;

    public static AppHost Host
    {
        get => _host ??= new AppHost(takeThread: false);
        internal set
        {
            // Outside the lock: an await that resumes here may wait for one that resumes without a host.
            _host?.MainThread.End();
            lock (MainThread.WithoutHost)
                _host = value;
        }
    }

    public static Clock Clock => Host.Clock;
    public static Timers Timers => Host.Timers;
    public static MainThread MainThread => Host.MainThread;
    public static Scenes Scenes => Host.Scenes;
    public static ContentStore Content => Host.Content;
}
