using System.Globalization;
using System.Net.WebSockets;
using System.Text.Json;
using System.Text.Json.Nodes;
using System.Threading.Channels;

namespace Velmora.Server;

/// <summary>
/// The open sockets: they carry messages to players and small calls from them. A session has one, the latest. A player is at one device at
/// a time, and a game on another one is told to close; but a script on a lost phone could do that to its owner without end, so after some
/// times in a day both go on.
/// </summary>
[Service]
internal sealed class Sockets(TimeProvider clock)
{
    private const int OpenedElsewhere = -7,
        LongestPart = 16 * 1024;

    /// <summary>What a call takes of the memory while it waits, however short it is.</summary>
    private const int LeastRoom = 1024;

    private readonly Dictionary<string, Connection[]> _open = [];
    private readonly Attempts _sentOff = new(5, TimeSpan.FromDays(1), clock);

    public bool IsOnline(string player) => Of(player).Any(connection => connection.Online);

    /// <param name="data">Several go out together.</param>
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
        // Once for all: somebody may have dozens of sockets.
        var text = Text(() => Notification(1, name, contents));
        foreach (var connection in open)
            connection.Send(text);
    }

    /// <summary>Runs a socket until either side closes it.</summary>
    /// <param name="again">The game comes back by itself: its line was away, or the computer slept.</param>
    /// <param name="ended">The session is over.</param>
    public async Task Serve(
        Session session,
        bool online,
        bool again,
        Func<Task<WebSocket>> accept,
        Functions functions,
        CancellationToken ended,
        CancellationToken stop
    )
    {
        using var connection = new Connection(session, online);
        // Known before the player hears that the socket is open: the very next call may push something.
        var replacing = Task.WhenAll(Enter(connection, again).Select(leaving => SendOff(leaving, connection)));
        try
        {
            await using var ending = ended.Register(connection.Finish);
            using var socket = await accept();
            var writing = connection.Write(socket, stop);
            var reading = Read(connection, socket, functions, stop);
            await Task.WhenAny(writing, reading);
            connection.Finish();
            // Whoever closes first, the other side gets a moment to say goodbye.
            await Task.WhenAny(Task.WhenAll(writing, reading), Task.Delay(TimeSpan.FromSeconds(2), stop));
        }
        finally
        {
            Leave(connection);
            await replacing;
        }
    }

    public void CloseAll()
    {
        Connection[] all;
        lock (_open)
            all = [.. _open.Values.SelectMany(open => open)];
        foreach (var connection in all)
            connection.Finish();
    }

    private Connection[] Of(string player)
    {
        lock (_open)
            return _open.GetValueOrDefault(player, []);
    }

    /// <returns>
    /// The sockets whose place it takes. It goes itself when it comes back and the player went on at another device meanwhile: he may be in
    /// the middle of a round there.
    /// </returns>
    private Connection[] Enter(Connection connection, bool again)
    {
        var (player, session) = (connection.Session.Player, connection.Session.Id);
        lock (_open)
        {
            var open = Of(player);
            Connection[] others = [.. open.Where(other => other.Session.Id != session)];
            Connection[] leaving = [.. open.Except(others)];
            if (others.Length > 0 && _sentOff.Take(player))
                leaving = again ? [.. leaving, connection] : open;
            _open[player] = [.. open.Except(leaving), connection];
            return leaving;
        }
    }

    private void Leave(Connection connection)
    {
        var player = connection.Session.Player;
        lock (_open)
        {
            Connection[] stay = [.. Of(player).Where(other => other != connection)];
            if (stay.Length == 0)
                _open.Remove(player);
            else
                _open[player] = stay;
        }
    }

    private async Task SendOff(Connection leaving, Connection latest)
    {
        // The same game opening a new socket closes the old one itself, often a moment later. Another device must be told.
        await Task.WhenAny(leaving.Ended, Task.Delay(TimeSpan.FromMilliseconds(500), clock));
        if (!leaving.Ended.IsCompleted && (leaving == latest || leaving.Session.Id != latest.Session.Id))
            leaving.Send(Text(() => Notification(OpenedElsewhere, "single_socket", new JsonObject())));
        leaving.Finish();
    }

    /// <summary>
    /// One call after the other, but the next ones are read meanwhile: a game asks for a sign of life, which it gets only while somebody reads.
    /// Hundreds behind one address wait long for their turn after a restart, and would all come back and ask for everything again.
    /// </summary>
    private async Task Read(Connection connection, WebSocket socket, Functions functions, CancellationToken stop)
    {
        var answers = Task.CompletedTask;
        var waiting = 0;
        try
        {
            while (!connection.Finished && await connection.Receive(socket, stop) is { } message)
            {
                answers = AnswerAfter(answers, message);
                if (Volatile.Read(ref waiting) > Http.LargestFromStranger)
                    await answers;
            }
            await answers;
        }
        catch (Exception failure) when (failure is WebSocketException or OperationCanceledException or JsonException)
        {
            // The other side is gone or does not speak the protocol: either way this socket is over.
        }

        async Task AnswerAfter(Task before, Message message)
        {
            var room = LeastRoom + message.Length;
            Interlocked.Add(ref waiting, room);
            try
            {
                await before.ConfigureAwait(ConfigureAwaitOptions.ForceYielding);
                await Answer(connection, message, functions);
            }
            catch
            {
                connection.Finish();
                throw;
            }
            Interlocked.Add(ref waiting, -room);
        }
    }

    private async Task Answer(Connection connection, Message message, Functions functions)
    {
        var answer = new JsonObject { ["cid"] = message.Id };
        try
        {
            if (message.Call is { } name)
            {
                // Another socket has taken its place while it waited.
                if (connection.Finished)
                    return;
                var reply =
                    await functions.Run(connection.Session, name, () => message.Payload, connection.Gone) ?? throw ProtocolError.SessionEnded;
                answer["rpc"] = new JsonObject { ["id"] = name, ["payload"] = JsonLater.Of(writer => WriteText(writer, reply)) };
                await connection.Deliver(answer);
                return;
            }
            if (message.IsPing)
            {
                answer["pong"] = new JsonObject();
            }
            else
            {
                throw new ProtocolError(400, 3, "Not possible here");
            }
        }
        catch (ProtocolError error)
        {
            answer["error"] = new JsonObject { ["code"] = error.Code, ["message"] = error.Message };
        }
        await connection.Deliver(answer);
    }

    /// <summary>Whole, it would borrow six times its length of the memory.</summary>
    private static void WriteText(Utf8JsonWriter writer, ReadOnlySpan<byte> text)
    {
        for (; text.Length > LongestPart; text = text[LongestPart..])
        {
            writer.WriteStringValueSegment(text[..LongestPart], isFinalSegment: false);
            writer.Flush();
        }
        writer.WriteStringValueSegment(text, isFinalSegment: true);
    }

    /// <summary>
    /// Whoever sends a message has everybody wait, so it becomes text beside him. But at once: until it is read it would be ten times as large.
    /// </summary>
    private static Task<byte[]> Text(Func<JsonObject> message) => Task.Run(() => Http.Text(message()));

    private JsonObject Notification(int code, string subject, params JsonObject[] contents) =>
        new()
        {
            ["notifications"] = new JsonObject
            {
                ["notifications"] = new JsonArray([
                    .. contents.Select(content => new JsonObject
                    {
                        ["id"] = Guid.NewGuid().ToString(),
                        ["subject"] = subject,
                        ["content"] = JsonLater.Of(writer => writer.WriteStringValue(content.ToJsonString(Http.Json))),
                        ["code"] = code,
                        ["create_time"] = clock.GetUtcNow().ToString("yyyy-MM-ddTHH:mm:ssZ", CultureInfo.InvariantCulture),
                        ["persistent"] = false,
                    }),
                ]),
            },
        };

    /// <summary>What is asked for. It may wait long for its turn, and whatever else somebody has sent would take ten times the memory.</summary>
    private sealed record Message(string? Id, string? Call, string Payload, bool IsPing)
    {
        public int Length => (Id?.Length ?? 0) + (Call?.Length ?? 0) + Payload.Length;

        public static Message? Read(ReadOnlySpan<byte> json)
        {
            if (JsonReading.Read(json) is not JsonObject message)
                return null;
            var call = message["rpc"] as JsonObject;
            return new(message.Text("cid"), call?.Text("id"), call?.Text("payload") ?? "", message["ping"] != null);
        }
    }

    private sealed class Connection(Session session, bool online) : IDisposable
    {
        private const int MostWaiting = 256;

        /// <summary>Bytes of what nobody has asked for. Whoever starts the game after years is told of two thousand games.</summary>
        private const int MostUnread = 1024 * 1024;

        // A player who reads nothing must not fill the server's memory.
        private readonly Channel<(Task<byte[]> Text, TaskCompletionSource? Sent)> _outgoing = Channel.CreateBounded<(
            Task<byte[]>,
            TaskCompletionSource?
        )>(MostWaiting);
        private readonly TaskCompletionSource _ended = new(TaskCreationOptions.RunContinuationsAsynchronously);
        private readonly CancellationTokenSource _givenUp = new();
        private byte[] _buffer = new byte[4096];
        private int _unread;

        public Session Session => session;

        public bool Online => online;

        public Task Ended => _ended.Task;

        /// <summary>Nobody reads from it any more.</summary>
        public CancellationToken Gone => _givenUp.Token;

        /// <summary>Sends what nobody has asked for.</summary>
        public void Send(Task<byte[]> text) => Send(Task.Run(async () => Count(await text)), null);

        /// <summary>Sends an answer. The next one is not begun before somebody has taken it.</summary>
        public async Task Deliver(JsonObject answer)
        {
            var sent = new TaskCompletionSource(TaskCreationOptions.RunContinuationsAsynchronously);
            if (!_givenUp.IsCancellationRequested && Send(Text(() => answer), sent))
                await Task.WhenAny(sent.Task, _ended.Task);
        }

        private bool Send(Task<byte[]> text, TaskCompletionSource? sent)
        {
            var takes = _outgoing.Writer.TryWrite((text, sent));
            if (!takes)
                Finish();
            return takes;
        }

        private byte[] Count(byte[] text)
        {
            if (_givenUp.IsCancellationRequested)
                return [];
            var unread = Interlocked.Add(ref _unread, text.Length);
            if (unread > MostUnread)
                GiveUp();
            return text;
        }

        /// <summary>Nobody would hear an answer any more.</summary>
        public bool Finished { get; private set; }

        /// <summary>Sends what is waiting, then closes.</summary>
        public void Finish()
        {
            Finished = true;
            _outgoing.Writer.TryComplete();
        }

        /// <summary>
        /// Closes at once, in the middle of a message. Whoever waits until that is sent lets go of it: megabytes that are counted no more.
        /// </summary>
        public void GiveUp()
        {
            _ended.TrySetResult();
            _givenUp.Cancel();
        }

        public async Task Write(WebSocket socket, CancellationToken stop)
        {
            using var patience = CancellationTokenSource.CreateLinkedTokenSource(stop, _givenUp.Token);
            try
            {
                await foreach (var (made, sent) in _outgoing.Reader.ReadAllAsync(stop))
                {
                    var text = await made;
                    await Send(text);
                    if (sent == null)
                        Interlocked.Add(ref _unread, -text.Length);
                    else
                        sent.SetResult();
                }
                patience.CancelAfter(Http.Patience);
                await socket.CloseOutputAsync(WebSocketCloseStatus.NormalClosure, null, patience.Token);
            }
            catch (Exception failure) when (failure is WebSocketException or OperationCanceledException)
            {
                // The player is gone, or has left too much unread.
            }

            async Task Send(ReadOnlyMemory<byte> text)
            {
                while (text.Length > 0)
                {
                    var part = text[..Math.Min(text.Length, LongestPart)];
                    text = text[part.Length..];
                    patience.CancelAfter(Http.Patience);
                    await socket.SendAsync(part, WebSocketMessageType.Text, text.Length == 0, patience.Token);
                }
                patience.CancelAfter(Timeout.InfiniteTimeSpan);
            }
        }

        /// <returns>The next message, or null when the player closed the socket.</returns>
        public async Task<Message?> Receive(WebSocket socket, CancellationToken stop)
        {
            var length = 0;
            while (true)
            {
                var part = await socket.ReceiveAsync(_buffer.AsMemory(length), stop);
                length += part.Count;
                if (part.MessageType == WebSocketMessageType.Close)
                    return null;
                if (part.EndOfMessage)
                    return Message.Read(_buffer.AsSpan(0, length));
                if (length == _buffer.Length)
                {
                    if (length >= Http.LargestFromStranger)
                        throw new WebSocketException("The message is too long.");
                    Array.Resize(ref _buffer, length * 2);
                }
            }
        }

        public void Dispose() => GiveUp();
    }
}
