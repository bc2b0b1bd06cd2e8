using System.Diagnostics;
using System.IO.Pipes;
using System.Runtime.InteropServices;
using System.Security.Cryptography;
using System.Text;

namespace Engine;

/// <summary>
/// Lets one process at a time use the app's folders, and brings it the links that open the app: given on the command line, or by a
/// second start, which hands its link to the running app and ends.
/// A link "scheme://anything?a=1&amp;b=2" arrives as the JSON text {"a":"1","b":"2"}.
/// </summary>
public sealed class OpeningLinks : IDisposable
{
    // A start before it listens, and an app that is closing, need a moment.
    private static readonly TimeSpan LongestWait = TimeSpan.FromSeconds(10);

    private readonly string _path;
    private readonly string _lockPath;
    private readonly string _scheme;
    private readonly Queue<string> _waiting = new();
    private FileStream? _lock;
    private readonly CancellationTokenSource _ending = new();
    private Action<string>? _opened;

    public OpeningLinks(AppFolders folders, string scheme)
    {
        // On Windows pipes lie in no folder: there the folder's own number tells the players of one machine apart.
        _path = OperatingSystem.IsWindows()
            ? scheme + "-" + Convert.ToHexString(SHA256.HashData(Encoding.UTF8.GetBytes(folders.Root)))[..16]
            : Path.Combine(folders.Root, "open");
        _lockPath = Path.Combine(folders.Root, "running");
        _scheme = scheme;
    }

    /// <summary>Gets every link on the main thread, those that came before the first receiver too.</summary>
    public event Action<string> Opened
    {
        add
        {
            _opened += value;
            while (_waiting.TryDequeue(out var early))
                value(early);
        }
        remove => _opened -= value;
    }

    /// <summary>Somebody has started the app once more: it should show itself. On another thread.</summary>
    public event Action? StartedAgain;

    /// <summary>
    /// False when the app runs already: it has the link now, and this process should end. Raises an error when it does not answer,
    /// and when nothing can be written into the app's folders.
    /// </summary>
    public bool Start(string[] arguments)
    {
        var link = arguments.FirstOrDefault(argument => argument.StartsWith(_scheme + "://", StringComparison.Ordinal)) ?? "";
        for (var waited = Stopwatch.StartNew(); (_lock = FileLock.Take(_lockPath)) == null; Thread.Sleep(20))
        {
            if (HandOver(link))
                return false;
            if (waited.Elapsed < LongestWait)
                continue;
            throw new IOException("It is running already, but does not answer. Please end it and try again.");
        }
        try
        {
            if (!OperatingSystem.IsWindows())
                File.Delete(_path); // left by a killed process
            _ = Listen(Open(), App.MainThread);
        }
        catch (Exception e) when (e is IOException or ArgumentException or UnauthorizedAccessException or PlatformNotSupportedException)
        {
            Log.Error("A second start cannot hand its link over", e);
        }
        Receive(link);
        return true;
    }

    private NamedPipeServerStream Open() =>
        new(
            _path,
            PipeDirection.InOut,
            NamedPipeServerStream.MaxAllowedServerInstances,
            PipeTransmissionMode.Byte,
            PipeOptions.Asynchronous | PipeOptions.CurrentUserOnly
        );

    private bool HandOver(string link)
    {
        // Windows lets a program come to the front only when the one that the user has just started agrees.
        if (OperatingSystem.IsWindows())
            AllowSetForegroundWindow(AnyProcess);
        try
        {
            using var pipe = new NamedPipeClientStream(
                ".",
                _path,
                PipeDirection.InOut,
                PipeOptions.Asynchronous | PipeOptions.CurrentUserOnly
            );
            pipe.Connect(Moment);
            pipe.Write(Encoding.UTF8.GetBytes(link + "\n"));
            // Taken, or the other one ended over it. One that is suspended says nothing.
            return pipe.ReadAsync(new byte[1]).AsTask().WaitAsync(LongestWait).GetAwaiter().GetResult() > 0;
        }
        catch (Exception e) when (e is IOException or TimeoutException or ArgumentException or UnauthorizedAccessException)
        {
            return false;
        }
    }

    private const int Moment = 500,
        AnyProcess = -1;

    [DllImport("user32")]
    private static extern bool AllowSetForegroundWindow(int process);

    private async Task Listen(NamedPipeServerStream pipe, MainThread main)
    {
        while (true)
        {
            try
            {
                await pipe.WaitForConnectionAsync(_ending.Token).ConfigureAwait(false);
            }
            catch (OperationCanceledException)
            {
                await pipe.DisposeAsync();
                return;
            }
            // The next one finds an open door while this one is heard.
            var next = Open();
            try
            {
                using var reader = new StreamReader(pipe, leaveOpen: true);
                var link = await reader.ReadLineAsync(_ending.Token).ConfigureAwait(false) ?? "";
                main.Post(() => Receive(link));
                pipe.WriteByte(1);
                StartedAgain?.Invoke();
            }
            catch (Exception e) when (e is IOException or OperationCanceledException)
            {
                Log.Warn($"A link from a second start was lost: {e.Message}");
            }
            await pipe.DisposeAsync();
            pipe = next;
        }
    }

    private void Receive(string link)
    {
        if (!Uri.TryCreate(link, UriKind.Absolute, out var uri) || uri.Scheme != _scheme)
            return;
        var values = new Dictionary<string, string>();
        foreach (var part in uri.Query.TrimStart('?').Split('&', StringSplitOptions.RemoveEmptyEntries))
        {
            var (name, value) = part.IndexOf('=') is > 0 and var at ? (part[..at], part[(at + 1)..]) : (part, "");
            values[Uri.UnescapeDataString(name)] = Uri.UnescapeDataString(value.Replace('+', ' '));
        }
        var json = Json.WriteFull(values);
        if (_opened == null)
            _waiting.Enqueue(json);
        else
            _opened(json);
    }

    /// <summary>This app is closing: a second start waits for its end and takes its place, instead of asking it to show itself.</summary>
    public void Leave() => _ending.Cancel();

    public void Dispose()
    {
        Leave();
        _lock?.Dispose();
    }
}
