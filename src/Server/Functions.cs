using System.Text;
using System.Text.Json;
using System.Text.Json.Nodes;
using System.Threading.RateLimiting;

namespace Velmora.Server;

/// <summary>Everything a signed-in player can call, by name, and the one road every call takes.</summary>
[Service]
internal sealed class Functions(
    Database database,
    Sessions sessions,
    Sockets sockets,
    Timetable timetable,
    TimeProvider clock,
    Faults faults
)
{
    /// <summary>Letters. Understood, a short text may take sixty times its length of the memory, and thousands of calls may wait for others.</summary>
    private const int LongestThatWaits = 4 * 1024;

    /// <summary>Of each address two calls are worked on at once and the others wait: whoever calls without end keeps only his own address waiting.</summary>
    private readonly PartitionedRateLimiter<string> _turns = PartitionedRateLimiter.Create<string, string>(address =>
        RateLimitPartition.GetConcurrencyLimiter(address, _ => new() { PermitLimit = 2, QueueLimit = 10_000 })
    );

    private readonly Dictionary<(string Name, string? Action), Func<Call, Task<Func<JsonObject>>>> _functions = [];

    /// <summary>Adds a function that works inside the transaction and returns the reply.</summary>
    public void Add(string name, Func<Call, JsonObject> run) => Add(name, null, run);

    /// <summary>Adds one action of a function whose actions belong to several features.</summary>
    public void Add(string name, string? action, Func<Call, JsonObject> run) =>
        _functions.Add((name, action), call => Task.FromResult(() => run(call)));

    /// <summary>Adds a function with slow work before the transaction, such as hashing: it returns what is to run inside.</summary>
    public void Add(string name, Func<Call, Task<Func<JsonObject>>> prepare) =>
        _functions.Add(
            (name, null),
            async call =>
            {
                // Whoever has called it goes on without it.
                await Task.Yield();
                if (call.Length > LongestThatWaits)
                    throw new Refusal("This is too long.");
                // It may use up what others have a share in. Whoever has signed out gets nothing done with it.
                return await sessions.IsOpen(new(call.Session, call.Player)) ? await prepare(call) : throw ProtocolError.SessionEnded;
            }
        );

    /// <param name="read">Finds the call's text in what was sent.</param>
    /// <param name="gone">Nobody waits for the answer any more.</param>
    /// <returns>The reply's text, or null when the session has ended.</returns>
    public async Task<byte[]?> Run(Session session, string name, Func<string> read, CancellationToken gone)
    {
        JsonObject? request = null;
        try
        {
            var text = read();
            request = Parse(text);
            var function =
                _functions.GetValueOrDefault((name, request.Text("action")))
                ?? _functions.GetValueOrDefault((name, null))
                ?? throw new Refusal("The server does not know this call.");
            await timetable.CatchUp();
            var call = new Call(new(database, clock.GetUtcNow()), session.Player, request)
            {
                Session = session.Id,
                Sender = session.Sender,
                Length = text.Length,
                Gone = gone,
            };
            var run = await function(call);
            using var turn = await _turns.AcquireAsync(session.Sender, 1, gone);
            if (!turn.IsAcquired)
                throw ProtocolError.TooMany("Your place has asked for a lot at once.");
            var reply = await database.Transaction(
                () =>
                {
                    call.Begin(clock.GetUtcNow());
                    return Sessions.IsOpen(database, session, call.Now) ? run() : null;
                },
                () => call.Committed(sockets)
            );
            return reply == null ? null : Write(reply, request);
        }
        catch (Refusal refusal)
        {
            return Write(new() { ["error"] = refusal.Error.DeepClone() }, request);
        }
        catch (Exception failure) when (failure is not (ProtocolError or OperationCanceledException))
        {
            // The payload may hold a password, so the log names the call only.
            faults.Log(failure, name, session.Player);
            // No answer to the call: a game that keeps what it sends until it is answered sends it again.
            throw ProtocolError.Internal;
        }
    }

    private static byte[] Write(JsonObject reply, JsonObject? request)
    {
        if (request?.Text("requestId") is { } id)
            reply["requestId"] = id;
        return Http.Text(reply);
    }

    private static JsonObject Parse(string payload)
    {
        if (payload.Length == 0)
            return [];
        try
        {
            return JsonReading.Read(Encoding.UTF8.GetBytes(payload)) as JsonObject ?? throw new Refusal("The call is not a record.");
        }
        catch (JsonException)
        {
            throw new Refusal("The call is not a record.");
        }
    }
}
