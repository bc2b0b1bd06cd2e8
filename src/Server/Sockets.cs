using System.Globalization;
using System.Net.WebSockets;
using System.Text;
using System.Text.Json.Nodes;

namespace Velmora.Server;

/// <summary>The open sockets of all players: they carry messages to players, and small calls from them.</summary>
[Service]
internal sealed class Sockets(Database database, TimeProvider clock)
{
    /// <summary>The kinds of notifications that games know.</summary>
    private const int Message = 1,
        OpenedElsewhere = -7;

    /// <summary>
    /// A player plays on one device at a time: a new connection closes those of other devices, five times a day. After that all stay open, so that
    /// the finder of a lost phone cannot keep its owner out.
    /// </summary>
    private readonly RateLimiter _closedDevices = new(5, TimeSpan.FromDays(1), clock);

    private readonly Dictionary<string, SocketConnection[]> _open = [];

    public bool IsOnline(string player) => Of(player).Any(connection => connection.IsOnline);

    /// <param name="data">The messages, which go out together.</param>
    public void Push(string player, string name, params JsonObject[] data)
    {
        var open = Of(player);
        if (open.Length == 0)
            return;
        var contents = Array.ConvertAll(
            data,
            one => new JsonObject
            {
                ["@class"] = ".ScriptMessage",
                ["extCode"] = name,
                ["data"] = one,
            }
        );
        var text = Notification(Message, name, contents);
        foreach (var connection in open)
            connection.Send(text);
    }

    /// <summary>Runs a socket until either side closes it.</summary>
    /// <param name="isOnline">Whether others see the player as online.</param>
    /// <param name="isBack">Whether the client reconnects by itself, after a lost connection or when the computer wakes up.</param>
    /// <param name="accept">Accepts the request and opens the socket.</param>
    public async Task Serve(
        Session session,
        bool isOnline,
        bool isBack,
        Func<Task<WebSocket>> accept,
        Functions functions,
        CancellationToken stop
    )
    {
        using var connection = new SocketConnection(session, isOnline);
        // In a transaction, so that the session cannot end meanwhile. Before the socket is accepted, since the client's next call may push.
        var replaced = await database.Transaction(() =>
            Sessions.IsOpen(database, session, clock.GetUtcNow()) ? Enter(connection, isBack) : throw ProtocolError.SessionEnded
        );
        var sendingOff = Task.WhenAll(replaced.Select(old => SendOff(old, connection)));
        try
        {
            using var socket = await accept();
            await connection.Run(socket, message => Answer(connection, message, functions), stop);
        }
        finally
        {
            Leave(connection);
            await sendingOff;
        }
    }

    /// <summary>Closes the sockets of sessions that have ended.</summary>
    public void Close(IReadOnlyCollection<string> sessions) => Close(connection => sessions.Contains(connection.Session.Id));

    public void CloseAll() => Close(_ => true);

    private void Close(Func<SocketConnection, bool> which)
    {
        SocketConnection[] closing;
        lock (_open)
            closing = [.. _open.Values.SelectMany(open => open).Where(which)];
        foreach (var connection in closing)
            connection.Finish();
    }

    private SocketConnection[] Of(string player)
    {
        lock (_open)
            return _open.GetValueOrDefault(player, []);
    }

    /// <returns>
    /// The sockets to close: older ones of the session, and those of other devices. A client that only reconnects is closed itself when the
    /// player has gone on with another device, perhaps in the middle of a round.
    /// </returns>
    private SocketConnection[] Enter(SocketConnection connection, bool isBack)
    {
        var (player, session) = (connection.Session.Player, connection.Session.Id);
        lock (_open)
        {
            var open = Of(player);
            var closing = open.Where(other => other.Session.Id == session).ToArray();
            if (closing.Length < open.Length && _closedDevices.Take(player))
                closing = isBack ? [.. closing, connection] : open;
            _open[player] = [.. open.Except(closing), connection];
            return closing;
        }
    }

    private void Leave(SocketConnection connection)
    {
        var player = connection.Session.Player;
        lock (_open)
        {
            SocketConnection[] stay = [.. Of(player).Where(other => other != connection)];
            if (stay.Length == 0)
                _open.Remove(player);
            else
                _open[player] = stay;
        }
    }

    private async Task SendOff(SocketConnection old, SocketConnection latest)
    {
        // A client that opens a new socket closes its old one itself, often a moment later. Only other devices get a notification.
        await Task.WhenAny(old.Ended, Task.Delay(TimeSpan.FromMilliseconds(500), clock));
        if (!old.Ended.IsCompleted && (old == latest || old.Session.Id != latest.Session.Id))
            old.Send(Notification(OpenedElsewhere, "single_socket", new JsonObject()));
        old.Finish();
    }

    private static async Task<byte[]> Answer(SocketConnection connection, byte[] text, Functions functions)
    {
        var message = JsonReading.Read(text) as JsonObject ?? [];
        var answer = new JsonObject { ["cid"] = message.Text("cid") };
        try
        {
            if (message["rpc"] is JsonObject call)
            {
                var name = call.Text("id") ?? "";
                var reply =
                    await functions.Run(connection.Session, name, call.Text("payload") ?? "", connection.Gone)
                    ?? throw ProtocolError.SessionEnded;
                answer["rpc"] = new JsonObject { ["id"] = name, ["payload"] = Encoding.UTF8.GetString(reply) };
            }
            else
            {
                answer["pong"] =
                    message["ping"] != null ? new JsonObject() : throw new ProtocolError(400, 3, "The socket takes only calls and pings");
            }
        }
        catch (ProtocolError error)
        {
            answer["error"] = new JsonObject { ["code"] = error.Code, ["message"] = error.Message };
        }
        return Http.Text(answer);
    }

    private byte[] Notification(int code, string subject, params JsonObject[] contents) =>
        Http.Text(
            new()
            {
                ["notifications"] = new JsonObject
                {
                    ["notifications"] = new JsonArray([
                        .. contents.Select(content => new JsonObject
                        {
                            ["id"] = Guid.NewGuid().ToString(),
                            ["subject"] = subject,
                            ["content"] = content.ToJsonString(Http.Json),
                            ["code"] = code,
                            ["create_time"] = clock.GetUtcNow().ToString("yyyy-MM-ddTHH:mm:ssZ", CultureInfo.InvariantCulture),
                            ["persistent"] = false,
                        }),
                    ]),
                },
            }
        );
}
