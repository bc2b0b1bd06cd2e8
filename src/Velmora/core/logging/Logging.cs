/*
 * Collects entries from callers and errors from the engine, and appends them as masked JSON to one
 * of two files in the persistent folder. The logging methods gather members and pass them to
 * BufferLog, which adds the common fields through Entry and writes under the lock. Engine errors
 * take the same path through Capture, which is subscribed from the constructor until Dispose. The
 * file names and the entry count live in the preferences, so the next run carries on with them. A
 * full buffer takes nothing more until TryFlushBuffer swaps the names, resets the count and
 * deletes the filled file.
 */
using System.Globalization;
using System.Runtime.InteropServices;

namespace Velmora;

/// <summary>
/// Writes log entries and engine errors to a file, one JSON object per line. A file has at most 1000 entries, then the second
/// file is used, and so on in turn.
/// </summary>
public sealed class Logging : ILogging, IDisposable
{
    private const int maxLogsBeforeFlush = 1000;
    private const string buffer1 = "buffer1.log";
    private const string buffer2 = "buffer2.log";
    private const string EngineCategory = "ENGINE";

    private readonly string _folder;
    /// <summary>
    /// New for each Logging object, so it ties together the entries of one run. The install id
    /// comes from the preferences and outlasts the run.
    /// </summary>
    private readonly string loggingSessionId = Guid.NewGuid().ToString();
    private readonly LogWithScreenController _logWithScreenController;

    // Errors may come from any thread.
    private readonly Lock _lock = new();

    public Logging(AppFolders folders, WebClient web)
    {
        _folder = folders.Persistent;
        _logWithScreenController = new(10, web, HardConfig.Current.debugUploadAddress);
        // The names must be set before the flush below, which builds its path from them. The
        // subscription comes last, so that no engine error arrives before the buffer is ready.
        NameBuffers();
        // Empty a full buffer here. Nothing else does, and the log would stay silent in all later runs.
        if (bufferedLogCount >= maxLogsBeforeFlush)
            TryFlushBuffer();
        Engine.Log.Received += Capture;
    }

    private static IPreferences Prefs => VelmoraPrefs.Store;
    private static string bufferFilePath
    {
        get => Prefs.GetString("log_writeBuffer");
        set => Prefs.Set("log_writeBuffer", value);
    }
    private static string sendBufferFilePath
    {
        get => Prefs.GetString("log_sendBuffer");
        set => Prefs.Set("log_sendBuffer", value);
    }
    /// <summary>
    /// Entries handled since the last flush. A failed append counts too, so the file may hold
    /// fewer.
    /// </summary>
    private static int bufferedLogCount
    {
        get => Prefs.GetInt("log_bufferedCount");
        set => Prefs.Set("log_bufferedCount", value);
    }

    private static string installId
    {
        get
        {
            if (Prefs.GetString("log_installId") is { Length: > 0 } known)
                return known;
            var made = Guid.NewGuid().ToString();
            Prefs.Set("log_installId", made);
            // Save at once. If the app ended before the preferences were saved, the next run could
            // make a different id.
            Prefs.Flush();
            return made;
        }
    }

    public void LogFormat(string category, string logString, params object?[] o) =>
        Log(category, string.Format(CultureInfo.CurrentCulture, logString, o), null, LogType.Log);

    public void LogInt(string category, string key, int i)
    {
        // The engine line groups the digits, such as 12,000 in English. The entry keeps plain
        // text, "12000", whatever the culture.
        Engine.Log.Info($"[{category}] {key}:{i:N0}");
        BufferLog(category, LogType.Log, new() { ["Key"] = key, ["IntValue"] = i.ToString(CultureInfo.InvariantCulture) });
    }

    public void Assert(bool condition, string message)
    {
        // Log it as an engine error. Those are added to the buffer automatically.
        if (!condition)
            Engine.Log.Error("Assertion failed: " + message);
    }

    public void Log(string category, string logString, object? context = null) => Log(category, logString, null, LogType.Log, context);

    /// <summary>
    /// The entry is written only when the controller calls back with the screenshot. Its timestamp
    /// is the time of that callback, and entries logged in the meantime stand before it.
    /// </summary>
    public void LogWithScreen(string category, string logString, string? stackTrace, LogType type) =>
        _logWithScreenController.Log(
            category,
            logString,
            stackTrace,
            LogType.Log,
            sent =>
            {
                Engine.Log.Info($"[{category}] {logString} screen:{sent.screenShotUrl}");
                var members = new Dictionary<string, object?> { ["Message"] = logString };
                if (!string.IsNullOrEmpty(stackTrace))
                    members["Stack_Trace"] = stackTrace;
                members["ScreenShot"] = sent.screenShotUrl;
                BufferLog(category, LogType.Log, members);
            }
        );

    public void Log(string category, string logString, string? stackTrace, LogType type, object? context = null)
    {
        var members = new Dictionary<string, object?> { ["Message"] = logString, ["Stack_Trace"] = stackTrace };
        // The key contains the message: "DeleteSendBufferFailed" has its context under
        // "DeleteSendBufferFailed_context".
        if (context != null)
            members[logString + "_context"] = context;
        BufferLog(category, type, members);
    }

    public void Exception(string category, string message, Exception e) =>
        BufferLog(category, LogType.Exception, new() { ["Message"] = message, ["Stack_Trace"] = Environment.StackTrace });

    public void LogInstant(string category, LogType logType, string logString, object? context = null) =>
        Log(category, logString, null, logType, context);

    public void Error(LogCategory logCategory, string logString, object? context = null) =>
        Log(logCategory.ToString(), logString, Environment.StackTrace, LogType.Error, context);

    public void TryFlushBuffer()
    {
        lock (_lock)
        {
            // Swap the names and reset the count before deleting. If the delete fails, Error below
            // enters the same lock again, which Lock allows on one thread, and its entry goes into
            // the other file as the first one.
            var written = bufferFilePath;
            (bufferFilePath, sendBufferFilePath) = (sendBufferFilePath, written);
            bufferedLogCount = 0;
            var path = Path.Combine(_folder, written);
            if (!File.Exists(path))
                Engine.Log.Info("[LOG] No buffer to send");
            try
            {
                File.Delete(path);
            }
            catch (Exception e) when (e is IOException or UnauthorizedAccessException)
            {
                Error(LogCategory.Performance, "DeleteSendBufferFailed", new { sendBufferFilePath = written, error = e.Message });
            }
        }
    }

    public void Dispose()
    {
        Engine.Log.Received -= Capture;
        _logWithScreenController.Dispose();
    }

    private void Capture(LogEntry entry)
    {
        // BufferLog itself writes Info lines to the engine log. Without this filter they could
        // come back here and be logged again without end.
        if (entry.Level != LogLevel.Error)
            return;
        Log(EngineCategory, entry.Text, entry.Exception?.ToString(), entry.Exception == null ? LogType.Error : LogType.Exception);
    }

    // Set the names again if needed: a log-out clears them together with the preferences.
    private static void NameBuffers()
    {
        if (bufferFilePath.Length > 0)
            return;
        bufferFilePath = buffer1;
        sendBufferFilePath = buffer2;
    }

    private void BufferLog(string category, LogType type, Dictionary<string, object?> members)
    {
        // Keeps the check, the append and the count together, so that two threads can't take the
        // same place or mix their lines.
        lock (_lock)
        {
            if (bufferedLogCount >= maxLogsBeforeFlush)
                return;
            NameBuffers();
            try
            {
                // The entry is built inside the try, so a value that can't be serialized costs
                // this entry only and doesn't throw into the caller.
                var json = Json.Masked(Json.WriteFull(Entry(category, type, members)));
                var path = Path.Combine(_folder, bufferFilePath);
                if (!File.Exists(path))
                    Engine.Log.Info("[LOG] Creating log file: " + bufferFilePath);
                File.AppendAllText(path, "\n" + json);
                Engine.Log.Info(json);
            }
            catch (Exception e)
            {
                // Must stay below Error level. Capture would send an error back to this method,
                // where the append could fail again before the count has moved.
                Engine.Log.Info("[LOG] Failed to append log: " + e.Message);
            }
            bufferedLogCount++;
            // The last place is kept for this notice. After entry 999 the count is 999, and the
            // nested call writes the notice as entry 1000. The count is then 1000, so the
            // condition doesn't match again and later entries are dropped.
            if (bufferedLogCount == maxLogsBeforeFlush - 1)
                Log("LOG", "Log buffer overflow, ignoring logs until next flush");
        }
    }

    private Dictionary<string, object?> Entry(string category, LogType type, Dictionary<string, object?> members)
    {
        var entry = new Dictionary<string, object?>
        {
            ["LEVEL"] = type.ToString(),
            ["Category"] = category,
            ["timestamp"] = App.Clock.UtcNow.UtcDateTime.ToString("O", CultureInfo.InvariantCulture),
            ["client"] = new
            {
                FirstInstallVersion = VelmoraPrefs.firstInstallVersion,
                Version = BuildInfo.BuildString,
                SessionId = loggingSessionId,
                Platform = RuntimeInformation.RuntimeIdentifier,
                InstallId = installId,
                DeviceModel = RuntimeInformation.OSDescription,
            },
        };
        if (Prefs.Has("LoggedInUserID"))
            entry["Player_Id"] = Prefs.GetString("LoggedInUserID");
        // Members are set last, so one with the same name as a common field replaces it instead of
        // throwing.
        foreach (var (name, value) in members)
            entry[name] = value;
        return entry;
    }
}
