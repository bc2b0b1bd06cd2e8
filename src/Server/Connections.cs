using System.Net;
using Microsoft.AspNetCore.Connections;

namespace Velmora.Server;

/// <summary>
/// Each connection is an open file, and a process that has no more of them ends. So there are only so many, of which one address has a
/// share: whoever opens them and says nothing keeps nobody else out.
/// </summary>
/// <param name="files">How many the process may have open. A connection may take a picture, which is another one.</param>
internal sealed class Connections(int files)
{
    private const string Limits = "/proc/self/limits";

    // For all else that the server has open, and where no system says how many there may be.
    private const int Others = 200,
        Usual = 10_000;

    /// <summary>A school has them.</summary>
    private const int LeastShare = 200;

    private readonly int _most = Math.Max(Others, files / 2 - Others);
    private readonly Open _connections = new(),
        _requests = new();

    private sealed class Open
    {
        public Dictionary<string, int> At { get; } = [];
        public int All { get; set; }
    }

    /// <summary>As many as the system lets this process have.</summary>
    public Connections()
        : this(
            File.Exists(Limits)
            && File.ReadLines(Limits).First(line => line.StartsWith("Max open files", StringComparison.Ordinal)) is var line
            && int.TryParse(line.Split(' ', StringSplitOptions.RemoveEmptyEntries)[3], out var most)
                ? most
                : Usual
        ) { }

    /// <summary>
    /// Whoever has long addresses has a whole network of them, some a very large one, which begin alike: all of it is one place.
    /// </summary>
    public static string Place(IPAddress? address)
    {
        address ??= IPAddress.None;
        return Convert.ToHexString([.. (address.IsIPv4MappedToIPv6 ? address.MapToIPv4() : address).GetAddressBytes().Take(6)]);
    }

    public async Task Run(ConnectionContext connection, ConnectionDelegate serve)
    {
        if (!await Run(_connections, (connection.RemoteEndPoint as IPEndPoint)?.Address, () => serve(connection)))
            connection.Abort();
    }

    /// <summary>A proxy's connections are everybody's, and only its requests say whose.</summary>
    /// <returns>False when the address has its share already.</returns>
    public Task<bool> Run(HttpContext request, Func<Task> serve) => Run(_requests, request.Connection.RemoteIpAddress, serve);

    private async Task<bool> Run(Open open, IPAddress? address, Func<Task> serve)
    {
        // From this machine itself comes the proxy, for everybody.
        var (place, share) = (Place(address), address == null || IPAddress.IsLoopback(address) ? _most : Math.Max(LeastShare, _most / 10));
        lock (open)
        {
            var here = open.At.GetValueOrDefault(place);
            if (open.All >= _most || here >= share)
                return false;
            open.All++;
            open.At[place] = here + 1;
        }
        try
        {
            await serve();
            return true;
        }
        finally
        {
            lock (open)
            {
                open.All--;
                if (--open.At[place] == 0)
                    open.At.Remove(place);
            }
        }
    }
}
