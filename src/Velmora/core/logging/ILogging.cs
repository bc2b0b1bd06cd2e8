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

/// <summary>Structured log entries by category. Never hand it a password, a token or a key.</summary>
public interface ILogging
{
    void LogFormat(string category, string logString, params object?[] o);
    void LogInt(string category, string key, int i);

    /// <summary>Reports the message when the condition does not hold.</summary>
    void Assert(bool condition, string message);

    void Log(string category, string logString, object? context = null);

    /// <summary>As <see cref="Log(string, string, object?)"/>, with a picture of the screen.</summary>
    void LogWithScreen(string category, string logString, string? stackTrace, LogType type);

    void Log(string category, string logString, string? stackTrace, LogType type, object? context = null);
    void Exception(string category, string message, Exception e);
    void LogInstant(string category, LogType logType, string logString, object? context = null);
    void Error(LogCategory logCategory, string logString, object? context = null);

    /// <summary>Drops the entries written so far and starts the other file.</summary>
    void TryFlushBuffer();
}
