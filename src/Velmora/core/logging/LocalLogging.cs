/*
 * Writes each entry as one message to the engine's log, with the category in brackets. Only the
 * short Log, LogInt and Exception print. Error discards its entry and the other methods throw, so
 * a service under test must keep to the first four.
 */
namespace Velmora;

/// <summary>Prints simple entries and saves nothing. For testing single services.</summary>
public sealed class LocalLogging : ILogging
{
    /// <summary>
    /// Needs the Engine prefix, because plain Log would mean this class's own method. The context
    /// is not printed.
    /// </summary>
    public void Log(string category, string logString, object? context = null) => Engine.Log.Info($"[{category}] {logString}");

    public void LogInt(string category, string key, int i) => Engine.Log.Info($"[{category}] {key}:{i}");

    /// <summary>
    /// The exception's text includes its type and stack trace, so neither is added separately.
    /// </summary>
    public void Exception(string category, string message, Exception e) => Engine.Log.Info($"[{category}] {message}{e}");

    public void Error(LogCategory logCategory, string logString, object? context = null) { }

    public void LogFormat(string category, string logString, params object?[] o) => throw new NotImplementedException();

    public void Assert(bool condition, string message) => throw new NotImplementedException();

    public void LogWithScreen(string category, string logString, string? stackTrace, LogType type) => throw new NotImplementedException();

    public void Log(string category, string logString, string? stackTrace, LogType type, object? context = null) =>
        throw new NotImplementedException();

    public void LogInstant(string category, LogType logType, string logString, object? context = null) =>
        throw new NotImplementedException();

    public void TryFlushBuffer() => throw new NotImplementedException();
}
