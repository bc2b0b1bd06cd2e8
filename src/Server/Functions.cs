using System.Text.Json.Nodes;

namespace Velmora.Server;

/// <summary>Everything a signed-in player can call, by name, and the one road every call takes.</summary>
internal sealed class Functions(Database database, Sockets sockets, TimeProvider clock, ILogger log)
{
    private readonly Dictionary<string, Func<Call, Task<Func<JsonObject>>>> _functions = [];

    /// <summary>Adds a function that works inside the transaction and returns the reply.</summary>
    public void Add(string name, Func<Call, JsonObject> run) =>
        Add(name, call => Task.FromResult(() => run(call)));

    /// <summary>Adds a function with slow work before the transaction, such as hashing: it returns what is to run inside.</summary>
    public void Add(string name, Func<Call, Task<Func<JsonObject>>> prepare) => _functions.Add(name, prepare);

    /// <returns>The reply's text, or null when the session has ended.</returns>
    public async Task<string?> Run(Session session, string name, string payload)
    {
        JsonObject? request = null;
        JsonObject reply;
        try
        {
            request = Parse(payload);
            if (!_functions.TryGetValue(name, out var function))
            {
                throw new Refusal("The server does not know this call.");
            }
            var call = new Call(database, session.Player, request, clock.GetUtcNow());
            var run = await function(call);
            var text = await database.Transaction(() => Once(session, call, run));
            if (text != null)
            {
                call.Committed(sockets);
            }
            return text;
        }
        catch (Refusal refusal)
        {
            reply = new() { ["error"] = refusal.Error.DeepClone() };
        }
        catch (Exception failure)
        {
            // The payload may hold a password, so the log names the call only.
            log.LogError(failure, "{Function} failed", name);
            reply = new() { ["error"] = new JsonObject { ["message"] = "Something went wrong. Please try again." } };
        }
        return Write(reply, request);
    }

    private static string? Once(Session session, Call call, Func<JsonObject> run)
    {
        if (!Sessions.IsOpen(call.Database, session, call.Now))
        {
            return null;
        }
        // Ids made before the first sign-in of a run ("d__0") are not unique.
        var id = call.Request.Text("requestId");
        var unique = id is { Length: < 64 } && id.StartsWith("d_", StringComparison.Ordinal) && !id.StartsWith("d__", StringComparison.Ordinal);
        if (unique && call.Database.First("SELECT reply FROM answer WHERE player = ?1 AND request = ?2", r => r.GetString(0), call.Player, id) is { } given)
        {
            return given;
        }
        var changes = call.Database.Changes;
        var reply = Write(run(), call.Request);
        if (unique && call.Database.Changes != changes)
        {
            var now = call.Now.ToUnixTimeMilliseconds();
            call.Database.Execute("DELETE FROM answer WHERE player = ?1 AND at < ?2", call.Player, now - 600_000);
            call.Database.Execute("INSERT OR IGNORE INTO answer SELECT id, ?2, ?3, ?4 FROM player WHERE id = ?1", call.Player, id, reply, now);
        }
        return reply;
    }

    private static JsonObject Parse(string payload)
    {
        try
        {
            return payload.Length == 0 ? [] : JsonNode.Parse(payload) as JsonObject ?? throw new Refusal("The call is not a record.");
        }
        catch (System.Text.Json.JsonException)
        {
            throw new Refusal("The call is not a record.");
        }
    }

    private static string Write(JsonObject reply, JsonObject? request)
    {
        if (request?.Text("requestId") is { } id)
        {
            reply["requestId"] = id;
        }
        return reply.ToJsonString(Http.Json);
    }
}
