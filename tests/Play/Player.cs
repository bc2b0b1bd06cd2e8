using System.Collections.Concurrent;
using System.Diagnostics;
using System.Globalization;
using Engine;
using SkiaSharp;

namespace Velmora.Play;

internal sealed class Disappointment(string message) : Exception(message);

/// <summary>
/// Controls a program like a real player: reads its window and uses mouse and keyboard. Positions are in game units from the upper left
/// corner of the game's screen.
/// </summary>
internal sealed class Player : IDisposable
{
    private const double BusyMachine = 4;
    private const int FewestLooks = 20;

    private readonly Display _display;
    private readonly Hand _hand;
    private readonly Process _program;
    private readonly List<string> _output = [];
    private readonly string _window;
    private readonly Stopwatch _sinceTap = Stopwatch.StartNew();
    private bool _hasLooked;

    /// <param name="home">Folder in which the program saves its data.</param>
    /// <param name="environment">Additional environment variables. Null for none.</param>
    public Player(Display display, string home, string program, string[] arguments, IReadOnlyDictionary<string, string>? environment = null)
    {
        _display = display;
        _hand = new(display.Name);
        var start = new ProcessStartInfo(program, arguments) { RedirectStandardOutput = true, RedirectStandardError = true };
        start.Environment["DISPLAY"] = display.Name;
        start.Environment["XDG_DATA_HOME"] = home;
        start.Environment["XDG_PICTURES_DIR"] = Path.Combine(home, "pictures");
        start.Environment.Remove("WAYLAND_DISPLAY");
        foreach (var (name, value) in environment ?? new Dictionary<string, string>())
            start.Environment[name] = value;
        _program = Process.Start(start)!;
        _program.OutputDataReceived += Keep;
        _program.ErrorDataReceived += Keep;
        _program.BeginOutputReadLine();
        _program.BeginErrorReadLine();
        _window = Until(
            20,
            "it opens a window",
            () => Tool("search", "--onlyvisible", "--pid", _program.Id.ToString()).Split('\n')[0] is { Length: > 0 } id ? id : null
        );
    }

    public const int WindowWidth = 560;

    public bool HasEnded => _program.HasExited;

    public string Output
    {
        get
        {
            lock (_output)
                return string.Join('\n', _output);
        }
    }

    private void Keep(object sender, DataReceivedEventArgs line)
    {
        if (line.Data != null)
        {
            lock (_output)
                _output.Add(line.Data);
        }
    }

    /// <summary>Folder for a picture before every tap and drag, to see what a play did. Null to save none.</summary>
    public static string? FilmFolder { get; set; }

    private void Film()
    {
        if (FilmFolder == null)
            return;
        using var picture = Picture();
        Save(picture, Path.Combine(FilmFolder, $"{DateTime.Now:HHmmss.f}.png"));
    }

    public static void Save(SKBitmap picture, string file)
    {
        Directory.CreateDirectory(Path.GetDirectoryName(file)!);
        using var png = picture.Encode(SKEncodedImageFormat.Png, 90);
        File.WriteAllBytes(file, png.ToArray());
    }

    // ---- reading the screen

    /// <summary>A picture of the game's screen.</summary>
    public SKBitmap Picture()
    {
        var place = Screen();
        using var all = _display.Picture();
        return Part(all, SKRectI.Round(place));
    }

    /// <summary>Waits until the text is on the screen, and returns its centre.</summary>
    public SKPoint See(string text, double seconds = 15) => Until(seconds, $"'{text}' is to be seen", () => Find(text)).At;

    /// <summary>Waits until the text has stopped moving. Other contents that opened with it are then usually ready too.</summary>
    public SKPoint SeeStill(string text, double seconds = 15)
    {
        while (true)
        {
            var found = Until(seconds, $"'{text}' is to be seen", () => Find(text));
            Thread.Sleep(60);
            using var now = Picture();
            if (Distance(Part(now, found.Place), found.Seen) <= 0.01)
                return found.At;
        }
    }

    /// <summary>
    /// Waits for a text that is visible only for a moment. Reading can take longer than that, so it collects pictures while it reads
    /// others.
    /// </summary>
    public void Glimpse(string text, double seconds = 15)
    {
        using var seen = new BlockingCollection<SKBitmap>();
        using var enough = new CancellationTokenSource(TimeSpan.FromSeconds(seconds * BusyMachine));
        var looking = Task.Run(() =>
        {
            for (SKBitmap? last = null; !enough.IsCancellationRequested; Thread.Sleep(100))
            {
                var now = Picture();
                if (last == null || Distance(now, last) > 0.01)
                    seen.Add(last = now);
                else
                    now.Dispose();
            }
            seen.CompleteAdding();
        });
        var found = false;
        foreach (var picture in seen.GetConsumingEnumerable())
        {
            if (!found && (found = Reader.Find(Reader.Words(picture), text) != null))
                enough.Cancel();
        }
        looking.Wait();
        if (!found)
            throw new Disappointment($"'{text}' was never to be seen");
    }

    /// <summary>Reads the text in a part of the screen.</summary>
    /// <param name="alone">
    /// Reads a picture of this part only, which works better for small text. Light text may then be found twice.
    /// </param>
    public string Read(float x, float y, float width, float height, bool alone = false)
    {
        using var picture = Picture();
        var scale = picture.Width / Look.Width;
        var part = SKRect.Create(x * scale, y * scale, width * scale, height * scale);
        using var small = alone ? Part(picture, SKRectI.Round(part)) : null;
        var words =
            small != null ? Reader.Words(small) : Reader.Words(picture).Where(word => part.Contains(word.Place.MidX, word.Place.MidY));
        return string.Join(' ', words.Select(word => word.Text));
    }

    /// <summary>Waits until the text has disappeared.</summary>
    public void Miss(string text, double seconds = 15) => Until(seconds, $"'{text}' is gone", () => Find(text) == null ? "" : null);

    /// <summary>Waits until the screen looks like the picture. Ignores small differences.</summary>
    public void SeePicture(SKBitmap expected, double seconds = 15) =>
        Until(
            seconds,
            "the screen looks as expected",
            () =>
            {
                using var now = Picture();
                return Distance(now, expected) < 0.03 ? "" : null;
            }
        );

    /// <summary>Waits until the screen has this colour at this position.</summary>
    public void SeeColor(float x, float y, Rgba color, double seconds = 5) =>
        Until(seconds, $"{x}, {y} is {color.ToHex()}", () => Alike(ColorAt(x, y), color.ToSkColor()) ? "" : null);

    public SKColor ColorAt(float x, float y)
    {
        using var now = Picture();
        var scale = now.Width / Look.Width;
        return now.GetPixel((int)(x * scale), (int)(y * scale));
    }

    public static bool Alike(SKColor one, SKColor other) =>
        Math.Abs(one.Red - other.Red) + Math.Abs(one.Green - other.Green) + Math.Abs(one.Blue - other.Blue) < 30;

    private sealed record Found(SKPoint At, SKRectI Place, SKBitmap Seen);

    private Found? Find(string text)
    {
        using var picture = Picture();
        if (Reader.Find(Reader.Words(picture), text) is not { } place)
            return null;
        var scale = Look.Width / picture.Width;
        var pixels = SKRectI.Round(place);
        return new(new(place.MidX * scale, place.MidY * scale), pixels, Part(picture, pixels));
    }

    private static SKBitmap Part(SKBitmap picture, SKRectI place)
    {
        using var part = new SKBitmap();
        picture.ExtractSubset(part, place);
        return part.Copy();
    }

    /// <summary>Average difference between two pictures after shrinking both. 0 means equal, and 1 means black against white.</summary>
    public static double Distance(SKBitmap a, SKBitmap b)
    {
        var size = new SKImageInfo(75, 154, SKColorType.Bgra8888, SKAlphaType.Opaque);
        var sampling = new SKSamplingOptions(SKFilterMode.Linear, SKMipmapMode.Linear);
        using var first = a.Resize(size, sampling);
        using var second = b.Resize(size, sampling);
        return first
                .Pixels.Zip(second.Pixels, (p, q) => Math.Abs(p.Red - q.Red) + Math.Abs(p.Green - q.Green) + Math.Abs(p.Blue - q.Blue))
                .Average() / 765;
    }

    // ---- mouse and keyboard

    /// <summary>Taps the text after it has stopped moving.</summary>
    public void Tap(string text, double seconds = 15)
    {
        var at = SeeStill(text, seconds);
        // The screen with the result ignores taps for a short time.
        Thread.Sleep(150);
        TapAt(at.X, at.Y);
    }

    public void TapAt(float x, float y)
    {
        // After a look at the screen, wait at least 300 ms since the last tap: a faster tap would count as a double tap.
        if (_hasLooked && _sinceTap.ElapsedMilliseconds is < 300 and var early)
            Thread.Sleep(300 - (int)early);
        _hasLooked = false;
        Film();
        _hand.Do(Way(x, y) + " mousedown 1 sleep 0.06 mouseup 1");
        _sinceTap.Restart();
    }

    /// <summary>Drags with the mouse button held down.</summary>
    public void Drag(float fromX, float fromY, float toX, float toY, int steps = 12)
    {
        Film();
        Hold(fromX, fromY);
        for (var i = 1; i <= steps; i++)
        {
            MoveTo(fromX + (toX - fromX) * i / steps, fromY + (toY - fromY) * i / steps);
            Thread.Sleep(15);
        }
        LetGo();
    }

    /// <summary>Presses the mouse button and holds it. <see cref="MoveTo"/> moves the pointer then.</summary>
    public void Hold(float x, float y) =>
        // Hold the button for longer than a frame, as every finger does.
        _hand.Do(Way(x, y) + " mousedown 1 sleep 0.05");

    public void MoveTo(float x, float y) => _hand.Do(Way(x, y));

    public void LetGo() => _hand.Do("mouseup 1");

    /// <summary>Turns the mouse wheel. Positive values scroll down.</summary>
    public void Wheel(float x, float y, int notches)
    {
        _hand.Do($"{Way(x, y)} click --repeat {Math.Abs(notches)} --delay 20 {(notches > 0 ? 5 : 4)}");
    }

    public void Type(string text) => Keys("type", "--delay", "30", text);

    public void Press(string key) => Keys("key", key);

    // Another window may have the keyboard focus, and the virtual screen has no window manager that changes it.
    private void Keys(params string[] arguments)
    {
        if (Tool("getwindowfocus") != _window)
        {
            Tool("windowfocus", _window);
            Thread.Sleep(100);
        }
        Tool(arguments);
    }

    public void Resize(int width, int height) => Tool("windowsize", "--sync", _window, width.ToString(), height.ToString());

    /// <summary>Moves the window on the display.</summary>
    public void Place(int x, int y) => Tool("windowmove", _window, x.ToString(), y.ToString());

    public void Hide() => Tool("windowunmap", "--sync", _window);

    public void Show() => Tool("windowmap", "--sync", _window);

    /// <summary>Asks the program to close, waits for it, and returns its exit code.</summary>
    public int End()
    {
        Process.Start("sh", ["-c", $"kill {_program.Id}"]).WaitForExit();
        if (!_program.WaitForExit(10_000))
            throw new Disappointment("It does not end when asked to");
        return _program.ExitCode;
    }

    private string Way(float x, float y)
    {
        var screen = Screen();
        var scale = screen.Width / Look.Width;
        return $"mousemove {(int)(screen.Left + x * scale)} {(int)(screen.Top + y * scale)}";
    }

    // The game's screen is centred in the window and keeps its proportions.
    private SKRect Screen()
    {
        var values = _hand
            .Do("getwindowgeometry --shell " + _window)
            .Select(line => line.Split('='))
            .ToDictionary(pair => pair[0], pair => int.Parse(pair[1], CultureInfo.InvariantCulture));
        var scale = MathF.Min(values["WIDTH"] / Look.Width, values["HEIGHT"] / Look.Height);
        return SKRect.Create(
            values["X"] + MathF.Floor((values["WIDTH"] - Look.Width * scale) / 2),
            values["Y"] + MathF.Floor((values["HEIGHT"] - Look.Height * scale) / 2),
            MathF.Floor(Look.Width * scale),
            MathF.Floor(Look.Height * scale)
        );
    }

    private string Tool(params string[] arguments)
    {
        var start = new ProcessStartInfo("xdotool", arguments) { RedirectStandardOutput = true, RedirectStandardError = true };
        start.Environment["DISPLAY"] = _display.Name;
        using var tool = Process.Start(start)!;
        var text = tool.StandardOutput.ReadToEnd();
        tool.WaitForExit();
        return text.Trim();
    }

    /// <summary>
    /// Repeats <paramref name="look"/> until it returns a result. The timeout is longer on a busy machine, and there are always several
    /// attempts, even if each takes seconds.
    /// </summary>
    public T Until<T>(double seconds, string what, Func<T?> look)
        where T : class
    {
        seconds *= BusyMachine;
        _hasLooked = true;
        var watch = Stopwatch.StartNew();
        for (var looks = 1; ; looks++, Thread.Sleep(50))
        {
            if (look() is { } seen)
                return seen;
            if (_program.HasExited)
                throw new Disappointment($"The program ended with {_program.ExitCode} before {what}");
            if (watch.Elapsed.TotalSeconds > seconds && looks >= FewestLooks)
                throw new Disappointment($"Waited {watch.Elapsed.TotalSeconds:N0} s in vain until {what}");
        }
    }

    public void Dispose()
    {
        if (!_program.HasExited)
            _program.Kill();
        _program.WaitForExit();
        _program.Dispose();
        _hand.Dispose();
    }
}
