using R3;
using SkiaSharp;

namespace Velmora;

/// <summary>Sends a picture of the screen along with a log entry. While one was taken lately, further ones are dropped.</summary>
public sealed class LogWithScreenController : IDisposable
{
    private readonly Subject<LogData> onLog = new();
    private readonly IDisposable _uploads;
    private readonly WebClient _web;
    private readonly string _address;

    /// <param name="address">Takes the pictures and answers with where each one is.</param>
    public LogWithScreenController(double throttleSeconds, WebClient web, string address)
    {
        _web = web;
        _address = address;
        _uploads = onLog.ThrottleFirst(TimeSpan.FromSeconds(throttleSeconds), App.Timers).Subscribe(data => Frames.End(() => Upload(data)));
    }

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
        // The last words of a game that ends come without a picture.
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

    public void Dispose()
    {
        _uploads.Dispose();
        onLog.Dispose();
    }

    private async void Upload(LogData data)
    {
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
        data.screenShotUrl = reply.Body;
        data.callBack?.Invoke(data);
    }

    public sealed class LogData
    {
        public string logString = "";
        public string? stackTrace;
        public string screenShotName = "";

        /// <summary>Filled after the upload.</summary>
        public string screenShotUrl = "";
        public string category = "";

        /// <summary>Passed through to the callback.</summary>
        public Dictionary<string, object?>? extendedData;
        public LogType logType = LogType.Log;

        /// <summary>Only called when the picture arrived.</summary>
        public Action<LogData>? callBack;
    }
}
