using System.Diagnostics;
using System.Net;
using System.Net.Sockets;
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
    private Socket? _listener;
    private Action<string>? _opened;

    public OpeningLinks(AppFolders folders, string scheme)
    {
        _path = Path.Combine(folders.Root, "open");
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

    /// <summary>
    /// False when the app runs already: it has the link now, and this process should end. Raises an error when it does not answer,
    /// and when nothing can be written into the app's folders.
    /// </summary>
    public bool Start(string[] arguments)
    {
        var link = arguments.FirstOrDefault(argument => argument.StartsWith(_scheme + "://")) ?? "";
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
            var place = new UnixDomainSocketEndPoint(_path);
            File.Delete(_path); // left by a killed process
            _listener = new Socket(AddressFamily.Unix, SocketType.Stream, ProtocolType.Unspecified);
            _listener.Bind(place);
            _listener.Listen();
            _ = Task.Run(() => Listen(_listener, App.MainThread));
        }
        catch (Exception e) when (e is SocketException or ArgumentException or IOException)
        {
            Log.Error("A second start cannot hand its link over", e);
        }
        Receive(link);
        return true;
    }

    private bool HandOver(string link)
    {
        try
        {
            var place = new UnixDomainSocketEndPoint(_path);
            using var other = new Socket(AddressFamily.Unix, SocketType.Stream, ProtocolType.Unspecified);
            other.Connect(place);
            other.Send(Encoding.UTF8.GetBytes(link));
            return true;
        }
        catch (Exception e) when (e is SocketException or ArgumentException)
        {
            return false;
        }
    }

    private async Task Listen(Socket listener, MainThread main)
    {
        while (true)
        {
            Socket other;
            try
            {
                other = await listener.AcceptAsync();
            }
            catch (Exception e) when (e is SocketException or ObjectDisposedException)
            {
                return; // the app is closing
            }
            try
            {
                using var reader = new StreamReader(new NetworkStream(other, ownsSocket: true));
                var link = await reader.ReadToEndAsync();
                main.Post(() => Receive(link));
            }
            catch (IOException e)
            {
                Log.Warn($"A link from a second start was lost: {e.Message}");
            }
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

    public void Dispose()
    {
        if (_listener != null)
        {
            _listener.Dispose();
            File.Delete(_path);
        }
        _lock?.Dispose();
    }
}
