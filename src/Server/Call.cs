using System.Globalization;
using System.Text;
using System.Text.Json;
using System.Text.Json.Nodes;
using System.Text.Json.Serialization;
using System.Text.Unicode;

namespace Velmora.Server;

/// <summary>The changes of one transaction, and the messages that players get once it is committed.</summary>
internal class Work
{
    private readonly List<Action<Sockets>> _afterwards;

    public Work(Database database, DateTimeOffset now) => (Database, Now, _afterwards) = (database, now, []);

    protected Work(Work whole) => (Database, Now, _afterwards) = (whole.Database, whole.Now, whole._afterwards);

    public Database Database { get; }

    public DateTimeOffset Now { get; protected set; }

    /// <summary>The same work on behalf of a player: the opponent who gets a message, the winner who gets coins.</summary>
    public Call For(string player) => new(this, player, []);

    /// <summary>Runs a part whose failure undoes only the part itself, with its messages.</summary>
    /// <returns>The failure, or null.</returns>
    public Exception? Alone(Action part)
    {
        var told = _afterwards.Count;
        Database.Execute("SAVEPOINT part");
        Exception? failure = null;
        try
        {
            part();
        }
        catch (Exception thrown)
        {
            failure = thrown;
            Database.Execute("ROLLBACK TO part");
            _afterwards.RemoveRange(told, _afterwards.Count - told);
        }
        Database.Execute("RELEASE part");
        return failure;
    }

    /// <summary>Runs once the change is committed, before the reply goes out.</summary>
    public void Afterwards(Action action) => _afterwards.Add(_ => action());

    /// <summary>Closes the sockets of sessions that this work ends, once it is committed.</summary>
    public void CloseSockets(IReadOnlyCollection<string> sessions) => Afterwards(sockets => sockets.Close(sessions));

    public void Committed(Sockets sockets) => _afterwards.ForEach(action => action(sockets));

    protected void Afterwards(Action<Sockets> action) => _afterwards.Add(action);
}

/// <summary>One call of a player. Its changes are committed together before the reply is sent. A <see cref="Refusal"/> undoes them all.</summary>
internal sealed class Call(Work work, string player, JsonObject request) : Work(work)
{
    private const int MaxTogether = 50;

    /// <summary>The caller. To change or notify another player, use <see cref="Work.For"/>.</summary>
    public string Player => player;

    /// <summary>The session of the call; empty when the server acts for the player.</summary>
    public string Session { get; init; } = "";

    /// <summary>The network address of the caller, as <see cref="RateLimits.Key"/>.</summary>
    public string Sender { get; init; } = "";

    /// <summary>Letters of the request.</summary>
    public int Length { get; init; }

    /// <summary>Cancelled when the caller has hung up.</summary>
    public CancellationToken Gone { get; init; }

    public JsonObject Request => request;

    /// <summary>The arguments of calls that have them in the member "params".</summary>
    public JsonObject Params => request["params"] as JsonObject ?? [];

    public string Action => request.Text("action") ?? "";

    /// <summary>Sets the time when the transaction begins. The call may have waited for its turn while a week ended.</summary>
    public void Begin(DateTimeOffset now) => Now = now;

    /// <summary>Number of list entries that the call asks for, from 1 to the maximum.</summary>
    public int Entries(int max) => (int)Math.Clamp(Params.Number("entries") ?? 0, 1, max);

    /// <summary>Sends a message to the player's open socket once the change is committed.</summary>
    public void Push(string name, JsonObject data) => Afterwards(sockets => sockets.Push(player, name, data));

    /// <summary>Sends many messages together. A socket with too many single ones would be closed.</summary>
    public void PushAll(string name, IEnumerable<JsonObject> all)
    {
        foreach (var some in all.Chunk(MaxTogether))
            Afterwards(sockets => sockets.Push(player, name, some));
    }
}

/// <summary>
/// Thrown by a call that the rules forbid. It undoes the call, and the client gets a normal reply with the member "error". The message tells the
/// player what to do.
/// </summary>
internal sealed class Refusal(JsonObject error) : Exception
{
    public Refusal(string message)
        : this(new JsonObject { ["message"] = message }) { }

    public JsonObject Error => error;
}

internal static class Reply
{
    public static JsonObject Done => [];

    /// <summary>A time as games read it. Numbers that are too large become the last possible time.</summary>
    public static string Time(long milliseconds) =>
        DateTimeOffset
            .FromUnixTimeMilliseconds(Math.Clamp(milliseconds, 0, DateTimeOffset.MaxValue.ToUnixTimeMilliseconds()))
            .ToString("yyyy-MM-ddTHH:mm:ss.fffZ", CultureInfo.InvariantCulture);

    public static JsonObject Data(JsonObject scriptData) => new() { ["scriptData"] = scriptData };
}

/// <summary>A part of a reply that is built after the transaction, so that the next call does not wait for it.</summary>
[JsonConverter(typeof(Converter))]
internal sealed record JsonLater(Action<Utf8JsonWriter> Write)
{
    public static JsonNode Of(Func<JsonNode> make) => Of(writer => make().WriteTo(writer));

    /// <param name="text">JSON.</param>
    public static JsonNode Of(byte[] text) => Of(writer => writer.WriteRawValue(text, true));

    public static JsonNode Of(Action<Utf8JsonWriter> write) => JsonValue.Create(new JsonLater(write))!;

    private sealed class Converter : JsonConverter<JsonLater>
    {
        public override JsonLater Read(ref Utf8JsonReader reader, Type type, JsonSerializerOptions options) =>
            throw new NotSupportedException();

        public override void Write(Utf8JsonWriter writer, JsonLater value, JsonSerializerOptions options)
        {
            value.Write(writer);
            // Otherwise the writer keeps all of a long reply until the end.
            if (writer.BytesPending > 64 * 1024)
                writer.Flush();
        }
    }
}

/// <summary>Reads the JSON that players send. A member of the wrong type counts as missing.</summary>
internal static class JsonReading
{
    /// <summary>Digits of a number.</summary>
    private const int LongestNumber = 300;

    private static readonly JsonDocumentOptions OneOfEach = new() { AllowDuplicateProperties = false };

    /// <summary>Reads JSON and checks all of it: a wrong escape or number would otherwise fail much later, when the member is used.</summary>
    /// <exception cref="JsonException">The text is not valid JSON.</exception>
    public static JsonNode? Read(ReadOnlySpan<byte> json)
    {
        Check(json);
        return JsonNode.Parse(json, documentOptions: OneOfEach);
    }

    /// <summary>The same for a text that is only checked and stored unchanged.</summary>
    /// <exception cref="JsonException">The text is not valid JSON.</exception>
    public static JsonDocument Open(byte[] json)
    {
        Check(json);
        return JsonDocument.Parse(json, OneOfEach);
    }

    private static void Check(ReadOnlySpan<byte> json)
    {
        if (!Utf8.IsValid(json))
            throw new JsonException("The text is not valid UTF-8.");
        try
        {
            var reader = new Utf8JsonReader(json);
            while (reader.Read())
            {
                if (reader.TokenType is JsonTokenType.String or JsonTokenType.PropertyName && reader.ValueIsEscaped)
                    reader.GetString();
                // The client cannot read a text with such a number.
                else if (reader.TokenType == JsonTokenType.Number && reader.ValueSpan.Length > LongestNumber)
                    throw new JsonException("A number is too long.");
            }
        }
        catch (InvalidOperationException unreadable)
        {
            throw new JsonException(unreadable.Message, unreadable);
        }
    }

    public static string? Text(this JsonObject json, string key) =>
        json[key] is JsonValue value && value.TryGetValue(out string? text) ? text : null;

    public static string Need(this JsonObject json, string key) =>
        json.Text(key) is { Length: > 0 } text ? text : throw new Refusal($"The call needs \"{key}\".");

    public static long? Number(this JsonObject json, string key) =>
        json[key] switch
        {
            JsonValue value when value.TryGetValue(out long number) => number,
            JsonValue value when value.TryGetValue(out double number) && Math.Abs(number) < long.MaxValue => (long)number,
            _ => null,
        };

    public static bool Flag(this JsonObject json, string key) => json[key] is JsonValue value && value.TryGetValue(out bool flag) && flag;

    public static IEnumerable<string> Texts(this JsonObject json, string key) =>
        (json[key] as JsonArray ?? []).OfType<JsonValue>().Select(v => v.TryGetValue(out string? text) ? text : null).OfType<string>();

    /// <summary>The JSON in a text, or null when it is not valid.</summary>
    public static JsonNode? Parsed(this string text)
    {
        try
        {
            return JsonReading.Read(Encoding.UTF8.GetBytes(text));
        }
        catch (JsonException)
        {
            return null;
        }
    }

    public static JsonArray ToJson(this IEnumerable<string> texts) => [.. texts.Select(text => JsonValue.Create(text))];
}
