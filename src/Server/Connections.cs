using System.Diagnostics;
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

    // A game that comes back after a restart calls for several things at once. No socket makes room for them: its game would do the same again.
    private readonly Open _connections = new(),
        _sockets = new(),
        _calls = new();

    private sealed class Open
    {
        public Dictionary<string, Share> At { get; } = [];
        public int All { get; set; }
    }

    // Anybody can be any number of them, so they make room together.
    private const string Nobody = "nobody who is signed in";

    /// <summary>A game has that many now and then.</summary>
    private const int Few = 5;

    private sealed class Share
    {
        // By who makes room together, the oldest first.
        private readonly Dictionary<string, LinkedList<Visit>> _of = [];

        public int Used { get; set; }

        /// <returns>False when all of them are ending already.</returns>
        public bool EndOldest()
        {
            // One that is over at this very moment waits until it is ended: its context serves the next request then.
            lock (this)
            {
                if (_of.Count == 0)
                    return false;
                // Of those who have no more than a few it is the oldest one: somebody who is many players has but one each, for long.
                var most = _of.Values.MaxBy(visits => (Math.Max(visits.Count, Few), -visits.First!.Value.Since))!;
                var oldest = most.First!.Value;
                // Those of nobody may come by the thousand a second: looked through each time, they would go more slowly than they come, until
                // the files run out.
                if (oldest.Crowd != Nobody)
                    oldest = most.GroupBy(visit => visit.Player).MaxBy(visits => Math.Max(visits.Count(), Few))!.First();
                Remove(oldest);
                oldest.End();
                return true;
            }
        }

        public void Add(Visit visit)
        {
            if (!_of.TryGetValue(visit.Crowd, out var all))
                _of[visit.Crowd] = all = [];
            all.AddLast(visit.Place);
        }

        public void Remove(Visit visit)
        {
            visit.Place.List?.Remove(visit.Place);
            if (_of.GetValueOrDefault(visit.Crowd) is { Count: 0 })
                _of.Remove(visit.Crowd);
        }
    }

    /// <summary>One of the open ones.</summary>
    private sealed class Visit
    {
        private readonly Share _share;

        public Visit(Share share, string from, Action end)
        {
            (_share, From, End, Place) = (share, from, end, new(this));
            Serve(Nobody);
        }

        public string From { get; }
        public Action End { get; }
        public LinkedListNode<Visit> Place { get; }
        public string Player { get; private set; } = "";
        public string Crowd { get; private set; } = "";
        public long Since { get; private set; }

        /// <param name="player">Whom it serves from now on.</param>
        /// <param name="crowd">With whom he makes room; none for one who does so alone.</param>
        public void Serve(string player, string? crowd = null)
        {
            lock (_share)
            {
                _share.Remove(this);
                (Player, Crowd, Since) = (player, crowd ?? player, Stopwatch.GetTimestamp());
                _share.Add(this);
            }
        }

        public void Leave()
        {
            lock (_share)
                _share.Remove(this);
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
    /// Whoever has long addresses has a whole network of them, some a very large one, which begin alike: all of it is one place. So is this machine.
    /// </summary>
    public static string Place(IPAddress? address)
    {
        address ??= IPAddress.None;
        if (IPAddress.IsLoopback(address))
            address = IPAddress.Loopback;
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
            var open = request.WebSockets.IsWebSocketRequest ? _sockets : _calls;
            return await Run(open, request.Connection.RemoteIpAddress, request.Items, request.Abort, serve);
        }
        finally
        {
            Find(ConnectionOf(request))?.Serve(Nobody);
        }
    }

    /// <summary>Somebody signed in has sent the request: it and its connection are his until it is done.</summary>
    public static void Serve(HttpContext request, Session session)
    {
        Find(request.Items)?.Serve(session.Player, session.Crowd);
        if (Find(ConnectionOf(request)) is not { } connection)
            return;
        // The proxy's are everybody's: a class that came on one day would make room for a few addresses that hold all others.
        var place = Place(request.Connection.RemoteIpAddress);
        connection.Serve(session.Player, connection.From == place ? session.Crowd : place);
    }

    /// <summary>Somebody has to make room for one more socket from there.</summary>
    public bool IsFull(HttpContext request)
    {
        var address = request.Connection.RemoteIpAddress;
        lock (_sockets)
            return AreAllTaken(_sockets) || _sockets.At.GetValueOrDefault(Place(address))?.Used >= MostOf(_sockets, address);
    }

    /// <summary>Sockets leave some of the proxy's connections to calls.</summary>
    private bool AreAllTaken(Open open) => open.All >= (open == _sockets ? _most * 4 / 5 : _most);

    private int MostOf(Open open, IPAddress? address)
    {
        // From this machine itself comes the proxy, for everybody.
        if (address == null || IPAddress.IsLoopback(address))
            return _most;
        var most = Math.Max(LeastShare, _most / 10);
        if (open != _calls)
            return most;
        // A school that comes back after a restart calls for much at once. With both in full a handful of addresses would have all that there are.
        lock (_sockets)
            return Math.Min(most, most + most / 2 - (_sockets.At.GetValueOrDefault(Place(address))?.Used ?? 0));
    }

    private static IDictionary<object, object?>? ConnectionOf(HttpContext request) =>
        request.Features.Get<IConnectionItemsFeature>()?.Items;

    private static Visit? Find(IDictionary<object, object?>? items) =>
        items != null && items.TryGetValue(typeof(Visit), out var visit) ? (Visit?)visit : null;

    private async Task<bool> Run(Open open, IPAddress? address, IDictionary<object, object?> items, Action end, Func<Task> serve)
    {
        var place = Place(address);
        Share? share;
        lock (open)
        {
            if (!open.At.TryGetValue(place, out share))
                share = new();
            if (share.Used >= MostOf(open, address))
            {
                if (!share.EndOldest())
                    return false;
            }
            // A home may be two places, one with a long address and one with a short one, so a handful of homes may have all that there are.
            else if (AreAllTaken(open) && open.At.Values.MaxBy(one => one.Used)?.EndOldest() != true)
            {
                return false;
            }
            open.At[place] = share;
            open.All++;
            share.Used++;
        }
        var visit = new Visit(share, place, end);
        items[typeof(Visit)] = visit;
        try
        {
            await serve();
            return true;
        }
        finally
        {
            visit.Leave();
            lock (open)
            {
                open.All--;
                if (--share.Used == 0)
                    open.At.Remove(place);
            }
        }
    }
}
