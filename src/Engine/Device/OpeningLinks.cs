using System.Diagnostics;
using System.IO.Pipes;
using System.Runtime.InteropServices;
using System.Security.Cryptography;
using System.Text;

namespace Engine;

/// <summary>
/// Lets only one process use the app's folders, and receives links that open the app: from the command line, or from a second
/// start, which passes its link to the running app and ends. A link "scheme://anything?a=1&amp;b=2" arrives as the JSON text
/// {"a":"1","b":"2"}.
/// </summary>
public sealed class OpeningLinks : IDisposable
{
    // The other process may be starting and not listening yet, or closing.
    private static readonly TimeSpan MaxWait = TimeSpan.FromSeconds(10);

    private readonly string _path;
    private readonly string _lockPath;
    private readonly string _scheme;
    private readonly Queue<string> _waiting = new();
    private FileStream? _lock;
    private readonly CancellationTokenSource _ending = new();
    private Action<string>? _opened;

    public OpeningLinks(AppFolders folders, string scheme)
    {
        // On Windows all pipes share one namespace, so the name contains a hash of the folder to separate the players of one
        // machine.
        _path = OperatingSystem.IsWindows()
            ? scheme + "-" + Convert.ToHexString(SHA256.HashData(Encoding.UTF8.GetBytes(folders.Root)))[..16]
            : Path.Combine(folders.Root, "open");
        _lockPath = Path.Combine(folders.Root, "running");
        _scheme = scheme;
    }

    /// <summary>Raised on the main thread for every link. The first subscriber also gets the links that came before it.</summary>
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

    /// <summary>
    /// Raised when the player starts the app a second time, so that the window can come to the front. Runs on another thread.
    /// </summary>
    public event Action? StartedAgain;

    /// <summary>
    /// False when the app runs already: it has received the link, and this process should end. Throws when the running app does
    /// not answer, and when the app's folders are not writable.
    /// </summary>
    public bool Start(string[] arguments)
    {
        var link = arguments.FirstOrDefault(argument => argument.StartsWith(_scheme + "://", StringComparison.Ordinal)) ?? "";
        for (var waited = Stopwatch.StartNew(); (_lock = FileLock.Take(_lockPath)) == null; Thread.Sleep(20))
        {
            if (HandOver(link))
                return false;
            if (waited.Elapsed < MaxWait)
                continue;
            throw new IOException("It is running already, but does not answer. Please end it and try again.");
        }
        try
        {
            if (!OperatingSystem.IsWindows())
                File.Delete(_path); // left over from a crash
            _ = Listen(Open(), App.MainThread);
        }
        catch (Exception e) when (e is IOException or ArgumentException or UnauthorizedAccessException or PlatformNotSupportedException)
        {
            Log.Error("Links from a second start of the app cannot be received", e);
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
        // On Windows the running app can come to the front only with permission from the process that the user has just
        // started.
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
            pipe.Connect(ConnectTimeout);
            pipe.Write(Encoding.UTF8.GetBytes(link + "\n"));
            // One byte confirms the link. None comes when the other process ends, and the wait times out when it is suspended.
            return pipe.ReadAsync(new byte[1]).AsTask().WaitAsync(MaxWait).GetAwaiter().GetResult() > 0;
        }
        catch (Exception e) when (e is IOException or TimeoutException or ArgumentException or UnauthorizedAccessException)
        {
            return false;
        }
    }

    private const int ConnectTimeout = 500,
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
            // Open the next pipe first, so that another start can connect while this link is read.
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

    /// <summary>
    /// Call when the app is closing. A second start then waits for the end of this process and runs itself, instead of passing
    /// its link.
    /// </summary>
    public void Leave() => _ending.Cancel();

    public void Dispose()
    {
        Leave();
        _lock?.Dispose();
    }
}
