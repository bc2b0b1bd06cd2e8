namespace Velmora;

public enum LogType
{
    Error,
    Assert,
    Warning,
    Log,
    Exception,
}

public enum LogCategory
{
    PVP,
    Navigation,
    Workouts,
    Performance,
    Gameplay,
    Notification,
    Temp,
    IAP,
    Auth,
    Player,
    Config,
    Social,
    Link,
}

/// <summary>Structured log entries by category. Never log passwords, tokens or keys.</summary>
public interface ILogging
{
    void LogFormat(string category, string logString, params object?[] o);
    void LogInt(string category, string key, int i);

    /// <summary>Logs the message if the condition is false.</summary>
    void Assert(bool condition, string message);

    void Log(string category, string logString, object? context = null);

    /// <summary>Like <see cref="Log(string, string, object?)"/>, but with a screenshot.</summary>
    void LogWithScreen(string category, string logString, string? stackTrace, LogType type);

    void Log(string category, string logString, string? stackTrace, LogType type, object? context = null);
    void Exception(string category, string message, Exception e);
    void LogInstant(string category, LogType logType, string logString, object? context = null);
    void Error(LogCategory logCategory, string logString, object? context = null);

    /// <summary>Deletes the current entries and switches to the other file.</summary>
    void TryFlushBuffer();
}
