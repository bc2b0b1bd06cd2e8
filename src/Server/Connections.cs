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
    private readonly Dictionary<string, int> _open = [];
    private int _all;

    /// <summary>As many as the system lets this process have.</summary>
    public Connections()
        : this(
            File.Exists(Limits)
            && File.ReadLines(Limits).First(line => line.StartsWith("Max open files", StringComparison.Ordinal)) is var line
            && int.TryParse(line.Split(' ', StringSplitOptions.RemoveEmptyEntries)[3], out var most)
                ? most
                : Usual
        ) { }

    /// <summary>Of the long addresses one line has as many as it likes, which begin alike.</summary>
    public static string Place(IPAddress? address)
    {
        address ??= IPAddress.None;
        return Convert.ToHexString([.. (address.IsIPv4MappedToIPv6 ? address.MapToIPv4() : address).GetAddressBytes().Take(8)]);
    }

    public async Task Run(ConnectionContext connection, ConnectionDelegate serve)
    {
        var address = (connection.RemoteEndPoint as IPEndPoint)?.Address;
        // From this machine itself comes the proxy, for everybody.
        var (place, share) = (Place(address), address == null || IPAddress.IsLoopback(address) ? _most : Math.Max(LeastShare, _most / 10));
        lock (_open)
        {
            var open = _open.GetValueOrDefault(place);
            if (_all >= _most || open >= share)
            {
                connection.Abort();
                return;
            }
            _all++;
            _open[place] = open + 1;
        }
        try
        {
            await serve(connection);
        }
        finally
        {
            lock (_open)
            {
                _all--;
                if (--_open[place] == 0)
                    _open.Remove(place);
            }
        }
    }
}
