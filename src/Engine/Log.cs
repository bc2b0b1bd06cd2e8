namespace Engine;

public enum LogLevel
{
    Info,
    Warning,
    Error,
}

public readonly record struct LogEntry(LogLevel Level, string Text, Exception? Exception);

/// <summary>All log lines pass through here. Subscribers run on the thread that logs.</summary>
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
        { /* The terminal is closed or the disk is full. */
        }
        Received?.Invoke(entry);
    }

    /// <summary>Prints information lines too. Warnings and errors are always printed.</summary>
    public static bool Echo { get; set; }
}
