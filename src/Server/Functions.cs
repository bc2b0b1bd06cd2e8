using System.Text;
using System.Text.Json;
using System.Text.Json.Nodes;

namespace Velmora.Server;

/// <summary>All functions that signed-in players can call, by name. Each call runs in one transaction.</summary>
[Service]
internal sealed class Functions(
    Database database,
    Sessions sessions,
    Sockets sockets,
    Timetable timetable,
    RateLimits limits,
    TimeProvider clock,
    Faults faults
)
{
    /// <summary>Maximum letters of a call with slow work before its transaction.</summary>
    private const int MaxSlowLength = 4 * 1024;

    private readonly Dictionary<(string Name, string? Action), Func<Call, Task<Func<JsonObject>>>> _functions = [];

    /// <summary>Adds a function that works inside the transaction and returns the reply.</summary>
    public void Add(string name, Func<Call, JsonObject> run) => Add(name, null, run);

    /// <summary>Adds one action of a function whose actions belong to several features.</summary>
    public void Add(string name, string? action, Func<Call, JsonObject> run) =>
        _functions.Add((name, action), call => Task.FromResult(() => run(call)));

    /// <summary>Adds a function with slow work before the transaction, such as hashing a password.</summary>
    /// <param name="prepare">Does that work, and returns what runs inside the transaction.</param>
    public void Add(string name, Func<Call, Task<Func<JsonObject>>> prepare) =>
        _functions.Add(
            (name, null),
            async call =>
            {
                if (call.Length > MaxSlowLength)
                    throw new Refusal("This is too long.");
                return await sessions.IsOpen(new(call.Session, call.Player)) ? await prepare(call) : throw ProtocolError.SessionEnded;
            }
        );

    /// <param name="text">The request, a JSON object; empty for none.</param>
    /// <param name="gone">Cancelled when the caller has hung up.</param>
    /// <returns>The reply's text, or null when the session has ended.</returns>
    public async Task<byte[]?> Run(Session session, string name, string text, CancellationToken gone)
    {
        JsonObject? request = null;
        try
        {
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
            using var turn = await limits.Wait(session.Sender, gone);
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
            // Without the request, which may hold a password.
            faults.Log(failure, name, session.Player);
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
            return JsonReading.Read(Encoding.UTF8.GetBytes(payload)) as JsonObject ?? throw new Refusal("The call is not a JSON object.");
        }
        catch (JsonException)
        {
            throw new Refusal("The call is not a JSON object.");
        }
    }
}
