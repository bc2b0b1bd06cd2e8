/*
 * Answers the HTTP requests of the game server. GameServer passes requests to Handle, which lets
 * Route choose a method by path and turns what that method throws into a JSON error. Sign-in and
 * refresh need the server key, while linking, logout, uploads and ordinary calls need a session
 * token in the Authorization header, and the socket takes its token from the query. A call's
 * payload is unwrapped from the body, run by Functions, and wrapped again on the way out. Size
 * limits have to be raised before a body is read, and status and headers set before the first byte
 * of an answer.
 */
using System.Buffers;
using System.IO.Compression;
using System.Security.Cryptography;
using System.Text;
using System.Text.Encodings.Web;
using System.Text.Json;
using System.Text.Json.Nodes;
using Microsoft.AspNetCore.Http.Features;

namespace Velmora.Server;

/// <summary>The addresses of the protocol: sign-in and sessions, calls, and the socket.</summary>
[Service]
internal sealed class Http(
    ServerOptions options,
    Keys keys,
    Accounts accounts,
    Sessions sessions,
    Functions functions,
    Sockets sockets,
    Images images,
    Experiments experiments,
    Faults faults
)
{
    /// <summary>Maximum bytes of a request. Only calls of signed-in players may be longer.</summary>
    public const int LargestFromStranger = 16 * 1024;

    /// <summary>
    /// Counts the body as sent, with the payload escaped inside it: a quote in the payload takes
    /// two bytes, so the payload itself has to be shorter than this.
    /// </summary>
    private const int LargestCall = 2 * 1024 * 1024;

    /// <summary>Bytes of an answer that are written at once. Longer answers are compressed: the list of all games has megabytes.</summary>
    private const int PartLength = 16 * 1024;

    /// <summary>Time that a connection may stand still in the middle of a message: long enough for a train in a tunnel.</summary>
    public static readonly TimeSpan Patience = TimeSpan.FromSeconds(20);

    public static readonly JsonSerializerOptions Json = new(JsonSerializerOptions.Web)
    {
        Encoder = JavaScriptEncoder.UnsafeRelaxedJsonEscaping,
    };

    public static byte[] Text(JsonObject json) => JsonSerializer.SerializeToUtf8Bytes(json, Json);

    /// <summary>
    /// Basic authentication encodes "user:password". The server key stands as the user and the
    /// password is empty, hence the colon at the end.
    /// </summary>
    private readonly string _login = "Basic " + Convert.ToBase64String(Encoding.UTF8.GetBytes(keys.Server + ":"));

    public async Task Handle(HttpContext context)
    {
        try
        {
            await Route(context, context.Request.Path.Value ?? "");
        }
        catch (ProtocolError error)
        {
            await Fail(context, error);
        }
        catch (BadHttpRequestException bad) when (!context.Response.HasStarted)
        {
            // The request is too long or incomplete.
            await Fail(context, new(bad.StatusCode, 3, bad.Message));
        }
        catch (Exception failure) when (failure is not BadHttpRequestException && !context.RequestAborted.IsCancellationRequested)
        {
            // Logs the path without the query, which can hold a session token or the HTTP key.
            faults.Log(failure, "A request", context.Request.Path);
            // Once headers are sent the status can't change any more. Cutting the connection shows
            // the client that the answer is incomplete.
            if (context.Response.HasStarted)
                context.Abort();
            else
                await Fail(context, ProtocolError.Internal);
        }
    }

    public static Task Fail(HttpContext context, ProtocolError error)
    {
        context.Response.StatusCode = error.Status;
        return Answer(
            context,
            new
            {
                error = error.Message,
                message = error.Message,
                code = error.Code,
            }
        );
    }

    /// <summary>
    /// Paths are compared with upper and lower case, and what follows "/v2/rpc/" is the name of the
    /// call. For the device sign-in, only the exact text "false" turns creation off; without the
    /// parameter, Query gives "" and it stays on.
    /// </summary>
    private Task Route(HttpContext context, string path) =>
        path switch
        {
            "/ws" => Socket(context),
            "/v2/account/authenticate/device" => SignIn(
                context,
                body => accounts.WithDevice(body.Text("id"), Query(context, "create") != "false", Sender(context))
            ),
            "/v2/account/authenticate/email" => SignIn(
                context,
                body =>
                    accounts.WithEmail(
                        body.Text("email"),
                        body.Text("password"),
                        (body["vars"] as JsonObject)?.Text("device"),
                        Sender(context),
                        context.RequestAborted
                    )
            ),
            "/v2/account/authenticate/apple" => SignIn(context, body => accounts.WithApple(body.Text("token"), Sender(context))),
            "/v2/account/session/refresh" => SignIn(
                context,
                async body => await sessions.Renew(body.Text("token") ?? "") ?? throw ProtocolError.SessionEnded
            ),
            "/v2/account/link/apple" => Link(context),
            "/v2/session/logout" => LogOut(context),
            Images.UploadPath => Upload(context),
            _ when path.StartsWith(Images.DownloadPath, StringComparison.Ordinal) => images.Give(context, path),
            "/healthcheck" => Answer(context, new { }),
            _ when path.StartsWith("/v2/rpc/", StringComparison.Ordinal) => Call(context, path["/v2/rpc/".Length..]),
            _ => throw new ProtocolError(404, 5, "Not found"),
        };

    private async Task SignIn(HttpContext context, Func<JsonObject, Task<object>> enter)
    {
        // Checked before the body is read, so a request with a wrong key costs no parsing.
        if (!Same(context.Request.Headers.Authorization.ToString(), _login))
            throw new ProtocolError(401, 16, "Server key invalid");
        await Answer(context, await enter(Parse<JsonObject>(await Read(context))));
    }

    private async Task Link(HttpContext context)
    {
        var session = await Session(context);
        await accounts.LinkApple(session, Parse<JsonObject>(await Read(context)).Text("token"));
        await Answer(context, new { });
    }

    private async Task LogOut(HttpContext context)
    {
        await accounts.LogOut(await Session(context));
        await Answer(context, new { });
    }

    /// <summary>
    /// The session is read before Take starts, and Take raises the size limit. A request with a bad
    /// token therefore fails under the small limit.
    /// </summary>
    private async Task Upload(HttpContext context) => await Answer(context, await images.Take(context, await Session(context)));

    private async Task Call(HttpContext context, string name)
    {
        if (name == Experiments.CallName)
        {
            // This call has no session, only a key in the query. Without a configured key it is
            // refused, and the null test has to come first because Same can't encode null.
            if (options.HttpKey == null || !Same(Query(context, "http_key"), options.HttpKey))
                throw new ProtocolError(401, 16, "HTTP key invalid");
            await Answer(context, experiments.Running);
            return;
        }
        var session = await Session(context);
        // A body of 16,384 bytes goes straight on, while one of 16,385 or of undeclared length
        // first needs an open session. Functions.Run checks the session too, but only after the
        // body is in memory. The limit can't be changed once reading has begun.
        if (context.Request.ContentLength is null or > LargestFromStranger)
        {
            if (!await sessions.IsOpen(session))
                throw ProtocolError.SessionEnded;
            context.Features.Get<IHttpMaxRequestBodySizeFeature>()!.MaxRequestBodySize = LargestCall;
        }
        // The payload travels as a JSON text inside the JSON body, the reply likewise.
        var body = await Read(context);
        // A body of "{\"action\":\"list\"}" gives the payload {"action":"list"}. An empty body or
        // a number gives "", which Functions takes as a request without fields; an object or array
        // is refused by Parse.
        var payload = body.Length > 0 && Parse<JsonValue>(body).TryGetValue(out string? text) ? text : "";
        await Answer(
            context,
            name,
            await functions.Run(session, name, payload, context.RequestAborted) ?? throw ProtocolError.SessionEnded
        );
    }

    private async Task Socket(HttpContext context)
    {
        // Comes before the handshake, so that a bad token can still be answered with a status and
        // JSON.
        var session = await Session(context, Query(context, "token"));
        if (!context.WebSockets.IsWebSocketRequest)
            throw new ProtocolError(400, 3, "This address takes only WebSocket requests");
        await sockets.Serve(
            session,
            isOnline: Query(context, "status").Equals("true", StringComparison.OrdinalIgnoreCase),
            // The client library has no other parameter for it.
            isBack: Query(context, "lang") == "again",
            context.WebSockets.AcceptWebSocketAsync,
            functions,
            context.RequestAborted
        );
    }

    private async Task<Session> Session(HttpContext context)
    {
        var header = context.Request.Headers.Authorization.ToString();
        return header.StartsWith("Bearer ", StringComparison.Ordinal)
            ? await Session(context, header["Bearer ".Length..])
            : throw ProtocolError.SessionEnded;
    }

    private async Task<Session> Session(HttpContext context, string token)
    {
        var session = await sessions.Read(token) ?? throw ProtocolError.SessionEnded;
        // Functions.Run uses the sender to wait for its turn under the rate limits.
        return session with { Sender = Sender(context) };
    }

    // Takes the same time for every wrong key, which would otherwise help to guess it.
    private static bool Same(string given, string expected) =>
        CryptographicOperations.FixedTimeEquals(Encoding.UTF8.GetBytes(given), Encoding.UTF8.GetBytes(expected));

    /// <summary>
    /// UseForwardedHeaders runs before Handle, so behind a local proxy this is the address that the
    /// proxy reports.
    /// </summary>
    private static string Sender(HttpContext context) => RateLimits.Key(context.Connection.RemoteIpAddress);

    private static string Query(HttpContext context, string key) => context.Request.Query[key].ToString();

    private static async Task<byte[]> Read(HttpContext context)
    {
        // Holds the whole body in memory, bounded by the request's size limit. Beyond it the copy
        // throws BadHttpRequestException, which Handle answers.
        using var body = new MemoryStream();
        await context.Request.Body.CopyToAsync(body, context.RequestAborted);
        return body.ToArray();
    }

    private static T Parse<T>(byte[] body)
        where T : JsonNode
    {
        try
        {
            return JsonReading.Read(body) as T ?? throw new ProtocolError(400, 3, "The body has the wrong JSON type");
        }
        catch (JsonException)
        {
            throw new ProtocolError(400, 3, "The body is not JSON");
        }
    }

    private static Task Answer(HttpContext context, object body) => context.Response.WriteAsJsonAsync(body, body.GetType(), Json);

    private static async Task Answer(HttpContext context, string call, byte[] reply)
    {
        context.Response.ContentType = "application/json; charset=utf-8";
        if (reply.Length <= PartLength || !context.Request.Headers.AcceptEncoding.ToString().Contains("gzip", StringComparison.Ordinal))
        {
            await Write(context.Response.Body, call, reply);
            return;
        }
        context.Response.Headers.ContentEncoding = "gzip";
        // Disposed after Write has flushed its JSON writer, and only then is the end of the gzip
        // data written.
        await using var zip = new GZipStream(context.Response.Body, CompressionLevel.Fastest);
        await Write(zip, call, reply);
    }

    private static async Task Write(Stream body, string call, byte[] reply)
    {
        await using var json = new Utf8JsonWriter(body, new() { Encoder = Json.Encoder });
        json.WriteStartObject();
        json.WriteString("id", call);
        json.WritePropertyName("payload");
        // In parts: a slow reader then keeps a long answer in memory only once.
        var at = 0;
        // A reply of 40,000 bytes goes out as 16,384, 16,384 and a last 7,232. One of exactly
        // 16,384 skips the loop, so the final segment is never missing. A cut may fall within a
        // letter of several bytes: the writer keeps the incomplete bytes for the next segment.
        for (; reply.Length - at > PartLength; at += PartLength)
        {
            json.WriteStringValueSegment(reply.AsSpan(at, PartLength), isFinalSegment: false);
            // Waits until the stream has taken this part, so the escaped text does not pile up in
            // the writer.
            await json.FlushAsync();
        }
        json.WriteStringValueSegment(reply.AsSpan(at), isFinalSegment: true);
        json.WriteEndObject();
    }
}

/// <summary>
/// Thrown when a call cannot be processed now or at all. The client library raises it with this status and message, and the client retries calls
/// that must not be lost. For what the rules forbid, throw a <see cref="Refusal"/> instead.
/// </summary>
internal sealed class ProtocolError(int status, int code, string message) : Exception(message)
{
    /// <summary>
    /// Makes a new exception at each use, so that requests running at once don't share a stack
    /// trace.
    /// </summary>
    public static ProtocolError SessionEnded => new(401, 16, "Auth token invalid");

    /// <summary>A fault of the server. Nothing has changed, and the call may be sent again.</summary>
    public static ProtocolError Internal => new(500, 13, "Something went wrong. Please try again.");

    /// <summary>The call may be sent again later.</summary>
    public static ProtocolError TooMany(string message) => new(429, 8, message);

    public int Status => status;

    /// <summary>The number the client library expects beside the status.</summary>
    public int Code => code;
}
