/*
 * Log puts an entry into a subject, and the subscription made in the constructor picks the entries
 * that get a screenshot. For those, Upload draws the screen, encodes it as PNG, posts it and
 * stores the returned URL in the entry before it calls the callback. The same LogData object
 * travels the whole way. Dispose ends the subscription, and later calls of Log do nothing.
 */
using R3;
using SkiaSharp;

namespace Velmora;

/// <summary>Uploads a screenshot with a log entry. After each one, it ignores further entries for some seconds.</summary>
public sealed class LogWithScreenController : IDisposable
{
    private readonly Subject<LogData> onLog = new();
    private readonly IDisposable _uploads;
    private readonly WebClient _web;
    private readonly string _address;

    /// <param name="address">Receives the screenshot and returns its URL.</param>
    public LogWithScreenController(double throttleSeconds, WebClient web, string address)
    {
        _web = web;
        _address = address;
        // The first entry passes at once and opens the pause. With 5 seconds, entries at 0, 2 and
        // 6 seconds lead to uploads for those at 0 and 6. The one at 2 is dropped, not postponed.
        _uploads = onLog.ThrottleFirst(TimeSpan.FromSeconds(throttleSeconds), App.Timers).Subscribe(data => Frames.End(() => Upload(data)));
    }

    /// <summary>
    /// Emits entries before the throttle, so subscribers also see those that never get a
    /// screenshot.
    /// </summary>
    public Observable<LogData> OnLog => onLog;

    public void Log(
        string category,
        string logString,
        string? stackTrace,
        LogType type,
        Action<LogData>? callBack,
        Dictionary<string, object?>? extendedData = null,
        string screenShotName = "screenshot"
    )
    {
        // Skip the screenshot while the game is closing.
        if (onLog.IsDisposed)
            return;
        onLog.OnNext(
            new()
            {
                category = category,
                logString = logString,
                stackTrace = stackTrace,
                logType = type,
                callBack = callBack,
                extendedData = extendedData,
                screenShotName = screenShotName,
            }
        );
    }

    /// <summary>
    /// An upload that has already begun is not cancelled and can still call its callback.
    /// </summary>
    public void Dispose()
    {
        _uploads.Dispose();
        onLog.Dispose();
    }

    private async void Upload(LogData data)
    {
        // Drawing and snapshot happen before the first await, so the picture shows the screen at
        // this moment. Only the slow PNG encoding moves to another thread.
        using var screen = SKSurface.Create(new SKImageInfo((int)Renderer.Width, (int)Renderer.Height));
        Renderer.Draw(screen.Canvas, 1);
        using var picture = screen.Snapshot();
        var png = await Task.Run(() => picture.Encode(SKEncodedImageFormat.Png, 100).ToArray());
        var reply = await _web.PostForm(
            _address,
            [new("Filename", data.screenShotName)],
            new WebFile("Filedata", data.screenShotName, "image/png", png)
        );
        if (!reply.Ok)
            return;
        // Must be set before the callback, which reads the URL from this object.
        data.screenShotUrl = reply.Body;
        data.callBack?.Invoke(data);
    }

    public sealed class LogData
    {
        public string logString = "";
        public string? stackTrace;
        public string screenShotName = "";

        /// <summary>Set after the upload.</summary>
        public string screenShotUrl = "";
        public string category = "";

        /// <summary>Passed on to the callback unchanged.</summary>
        public Dictionary<string, object?>? extendedData;
        public LogType logType = LogType.Log;

        /// <summary>Called only if the upload succeeds.</summary>
        public Action<LogData>? callBack;
    }
}
