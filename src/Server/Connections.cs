using System.Net;
using Microsoft.AspNetCore.Connections;
using Microsoft.AspNetCore.Connections.Features;

namespace Velmora.Server;

/// <summary>
/// Each connection is an open file, and a process that has no more of them ends. So there are only so many, of which one address has a
/// share: whoever opens them and says nothing keeps nobody else out. Nor does he at his own address: when its share is used up, whoever has
/// the most there makes room.
/// </summary>
/// <param name="files">How many the process may have open. A connection may take a picture, which is another one.</param>
internal sealed class Connections(int files)
{
    private const string Limits = "/proc/self/limits";

    // For all else that the server has open, and where no system says how many there may be.
    private const int Others = 200,
        Usual = 10_000;

    /// <summary>Some systems allow half a million. Long before that the memory is full.</summary>
    private const int Enough = 20_000;

    /// <summary>A school has them.</summary>
    private const int LeastShare = 200;

    private readonly int _most = Math.Max(Others, files / 2 - Others);
    private readonly Open _connections = new(),
        _requests = new();

    private sealed class Open
    {
        public Dictionary<string, Share> At { get; } = [];
        public int All { get; set; }
    }

    // Anybody can be any number of these, so they count as one player.
    private const string Nobody = "nobody who is signed in",
        Newcomer = "who is not let in yet";

    private sealed class Share
    {
        // What ends them, of each player the oldest first.
        private readonly Dictionary<string, LinkedList<Action>> _of = [];

        public int Used { get; set; }

        /// <returns>False when all of them are ending already.</returns>
        public bool EndOldest()
        {
            // One that is over at this very moment waits until it is ended: its context serves the next request then.
            lock (this)
            {
                if (_of.Count == 0)
                    return false;
                var (player, most) = _of.MaxBy(of => of.Value.Count);
                var oldest = most.First!;
                Remove(player, oldest);
                oldest.Value();
                return true;
            }
        }

        public void Add(string player, LinkedListNode<Action> end)
        {
            if (!_of.TryGetValue(player, out var all))
                _of[player] = all = [];
            all.AddLast(end);
        }

        public void Remove(string player, LinkedListNode<Action> end)
        {
            end.List?.Remove(end);
            if (_of.GetValueOrDefault(player) is { Count: 0 })
                _of.Remove(player);
        }
    }

    /// <summary>One of the open ones.</summary>
    private sealed class Visit(Share share, Action end)
    {
        private readonly LinkedListNode<Action> _end = new(end);
        private string? _player;

        /// <summary>Whom it serves; none once it is over.</summary>
        public string? Player
        {
            set
            {
                lock (share)
                {
                    if (_player != null)
                        share.Remove(_player, _end);
                    if (value != null)
                        share.Add(value, _end);
                    _player = value;
                }
            }
        }
    }

    /// <summary>As many as the system lets this process have.</summary>
    public Connections()
        : this(
            File.Exists(Limits)
            && File.ReadLines(Limits).First(line => line.StartsWith("Max open files", StringComparison.Ordinal)) is var line
            && int.TryParse(line.Split(' ', StringSplitOptions.RemoveEmptyEntries)[3], out var most)
                ? Math.Min(most, Enough)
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
        var address = (connection.RemoteEndPoint as IPEndPoint)?.Address;
        if (!await Run(_connections, address, connection.Items, connection.Abort, () => serve(connection)))
            connection.Abort();
    }

    /// <summary>A proxy's connections are everybody's, and only its requests say whose.</summary>
    /// <returns>False when the address has its share already.</returns>
    public async Task<bool> Run(HttpContext request, Func<Task> serve)
    {
        try
        {
            return await Run(_requests, request.Connection.RemoteIpAddress, request.Items, request.Abort, serve);
        }
        finally
        {
            Find(ConnectionOf(request))?.Player = Nobody;
        }
    }

    /// <summary>Somebody signed in has sent the request: it and its connection are his until it is done.</summary>
    public static void Serve(HttpContext request, Session session)
    {
        var player = session.IsLetIn ? session.Player : Newcomer;
        Find(request.Items)?.Player = player;
        Find(ConnectionOf(request))?.Player = player;
    }

    private static IDictionary<object, object?>? ConnectionOf(HttpContext request) =>
        request.Features.Get<IConnectionItemsFeature>()?.Items;

    private static Visit? Find(IDictionary<object, object?>? items) =>
        items != null && items.TryGetValue(typeof(Visit), out var visit) ? (Visit?)visit : null;

    private async Task<bool> Run(Open open, IPAddress? address, IDictionary<object, object?> items, Action end, Func<Task> serve)
    {
        // From this machine itself comes the proxy, for everybody.
        var (place, most) = (Place(address), address == null || IPAddress.IsLoopback(address) ? _most : Math.Max(LeastShare, _most / 10));
        Share? share;
        lock (open)
        {
            if (!open.At.TryGetValue(place, out share))
                share = new();
            if ((open.All >= _most || share.Used >= most) && !share.EndOldest())
                return false;
            open.At[place] = share;
            open.All++;
            share.Used++;
        }
        var visit = new Visit(share, end) { Player = Nobody };
        items[typeof(Visit)] = visit;
        try
        {
            await serve();
            return true;
        }
        finally
        {
            visit.Player = null;
            lock (open)
            {
                open.All--;
                if (--share.Used == 0)
                    open.At.Remove(place);
            }
        }
    }
}
