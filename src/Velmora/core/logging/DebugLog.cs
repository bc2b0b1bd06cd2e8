namespace Velmora;

/// <summary>Saves every log message in the preference "DebugLog" if that is not empty. This lets players help to find a bug.</summary>
[Service(Eager = true)]
public sealed class DebugLog : IDisposable
{
    private const string Key = "DebugLog";

    public DebugLog() => Log.Received += CaptureLogThread;

    public void Dispose() => Log.Received -= CaptureLogThread;

    private static void CaptureLogThread(LogEntry entry)
    {
        var kept = VelmoraPrefs.Store.GetString(Key);
        if (kept.Length == 0)
            return;
        var type = entry switch
        {
            { Exception: not null } => LogType.Exception,
            { Level: LogLevel.Error } => LogType.Error,
            { Level: LogLevel.Warning } => LogType.Warning,
            _ => LogType.Log,
        };
        VelmoraPrefs.Store.Set(
            Key,
            $"{kept}[LogType {type} - {App.Clock.LocalNow:s}] {Json.Masked(entry.Text)}\n{entry.Exception?.StackTrace}\n\n"
        );
    }
}
