namespace Engine;

public enum LogLevel
{
    Info,
    Warning,
    Error,
}

public readonly record struct LogEntry(LogLevel Level, string Text, Exception? Exception);

/// <summary>The one place every log line passes. Receivers run on the thread that logs.</summary>
public static class Log
{
    public static event Action<LogEntry>? Received;

    public static void Info(string text) => Write(new(LogLevel.Info, text, null));

    public static void Warn(string text) => Write(new(LogLevel.Warning, text, null));

    public static void Error(string text, Exception? exception = null) => Write(new(LogLevel.Error, text, exception));

    private static void Write(LogEntry entry)
    {
        try
        {
            if (entry.Level != LogLevel.Info || Echo)
                Console.Error.WriteLine(entry.Exception == null ? entry.Text : $"{entry.Text}\n{entry.Exception}");
        }
        catch (Exception e) when (e is IOException or UnauthorizedAccessException)
        { /* It went to a terminal that is closed, or to a file on a full disk. */
        }
        Received?.Invoke(entry);
    }

    /// <summary>Also prints information lines; warnings and errors are always printed.</summary>
    public static bool Echo { get; set; }
}
