using System.Buffers;
using System.IO.Compression;
using System.IO.Pipelines;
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
    Faults faults,
    ILogger log
)
{
    /// <summary>What may come from anybody. Only players send more, and that a little at a time.</summary>
    public const int LargestFromStranger = 16 * 1024;

    private const int LargestCall = 2 * 1024 * 1024;

    /// <summary>Longer answers go out in parts, so that a connection that reads nothing is noticed soon.</summary>
    private const int LongestPart = 16 * 1024;

    /// <summary>
    /// Whoever sends or takes nothing for so long, in the middle, is gone. Most tunnels are shorter, and on the slowest lines the system
    /// takes that long until there is room for more.
    /// </summary>
    public static readonly TimeSpan Patience = TimeSpan.FromSeconds(20);

    /// <summary>
    /// No game waits longer for a call. Whoever has hung up is not noticed as long as what he has sent is not read, and would fill the memory.
    /// </summary>
    public static readonly TimeSpan LongestCall = TimeSpan.FromSeconds(30);

    public static readonly JsonSerializerOptions Json = new(JsonSerializerOptions.Web)
    {
        Encoder = JavaScriptEncoder.UnsafeRelaxedJsonEscaping,
    };

    /// <summary>
    /// In small parts until its length is known: of a player's levels the serializer would make four times as much that is thrown away.
    /// </summary>
    public static byte[] Text(JsonObject json)
    {
        var text = new Pipe(new(pauseWriterThreshold: 0));
        using (var writer = new Utf8JsonWriter(text.Writer, new() { Encoder = Json.Encoder, SkipValidation = true }))
            json.WriteTo(writer, Json);
        text.Writer.Complete();
        var whole = text.Reader.TryRead(out var written) ? written.Buffer.ToArray() : [];
        text.Reader.Complete();
        return whole;
    }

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
            // Too long, or broken off: the sender's fault. Nobody may fill the disk with it.
            log.LogDebug("{Path}: {Reason}", context.Request.Path, bad.Message);
            await Fail(context, new(bad.StatusCode, 3, bad.Message));
        }
        catch (Exception failure) when (failure is not BadHttpRequestException && !context.RequestAborted.IsCancellationRequested)
        {
            faults.Log(failure, "A request", context.Request.Path);
            if (context.Response.HasStarted)
                context.Abort();
            else
                await Fail(context, ProtocolError.Internal);
        }
    }

    private static Task Fail(HttpContext context, ProtocolError error)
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
                        (body["vars"] as JsonObject)?.Text("typed") != null,
                        Sender(context),
                        context.RequestAborted
                    )
            ),
            "/v2/account/authenticate/apple" => SignIn(
                context,
                body => accounts.WithApple(body.Text("token"), Sender(context))
            ),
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
        if (!Same(context.Request.Headers.Authorization.ToString(), _login))
            throw new ProtocolError(401, 16, "Server key invalid");
        await Answer(context, await enter(Parse<JsonObject>(await Read(context))));
    }

    private Task Link(HttpContext context) =>
        Run(
            context,
            async session =>
            {
                await accounts.LinkApple(session, Parse<JsonObject>(await Read(context)).Text("token"));
                await Answer(context, new { });
            }
        );

    private async Task LogOut(HttpContext context)
    {
        await accounts.LogOut(await Session(context));
        await Answer(context, new { });
    }

    private Task Upload(HttpContext context) =>
        Run(
            context,
            async session =>
            {
                await CheckIsOpen(session);
                await Answer(context, await images.Take(context, session));
            }
        );

    private async Task Call(HttpContext context, string name)
    {
        if (name == Experiments.CallName)
        {
            if (options.HttpKey == null || !Same(Query(context, "http_key"), options.HttpKey))
                throw new ProtocolError(401, 16, "HTTP key invalid");
            await Answer(context, experiments.Running);
            return;
        }
        await Run(
            context,
            async session =>
            {
                var reply = await Run(context, session, name) ?? throw ProtocolError.SessionEnded;
                await Answer(context, name, reply);
            }
        );
    }

    private async Task<byte[]?> Run(HttpContext context, Session session, string name)
    {
        if (HttpMethods.IsGet(context.Request.Method))
            return await functions.Run(session, name, () => "", context.RequestAborted);
        if (context.Request.ContentLength is <= LargestFromStranger)
            return await Run(await Read(context));
        await CheckIsOpen(session);
        context.Features.Get<IHttpMaxRequestBodySizeFeature>()!.MaxRequestBodySize = LargestCall;
        return await Run(await Read(context, (int)Math.Min(context.Request.ContentLength ?? LargestCall, LargestCall)));

        // The payload travels as a JSON text inside the JSON body, the reply likewise.
        Task<byte[]?> Run(byte[] body) =>
            functions.Run(session, name, () => Parse<JsonValue>(body).TryGetValue(out string? text) ? text : "", context.RequestAborted);
    }

    private async Task Socket(HttpContext context)
    {
        if (IsFromWebPage(context.Request))
            throw new ProtocolError(403, 7, "Web pages have no place here");
        var session = await Session(context, Query(context, "token"));
        var online = Query(context, "status").Equals("true", StringComparison.OrdinalIgnoreCase);
        await sessions.Run(
            session,
            async ended =>
            {
                await CheckIsOpen(session);
                if (!context.WebSockets.IsWebSocketRequest)
                    throw ProtocolError.SessionEnded;
                await sockets.Serve(
                    session,
                    online,
                    IsBack(context),
                    context.WebSockets.AcceptWebSocketAsync,
                    functions,
                    ended,
                    context.RequestAborted
                );
            }
        );
    }

    /// <summary>
    /// Browsers open a socket for any page and say which one it is; games say nothing, or name the server itself. A page's maker could have his own
    /// players call from wherever somebody looks at it.
    /// </summary>
    private static bool IsFromWebPage(HttpRequest request) =>
        request.Headers.Origin.ToString() is { Length: > 0 } origin
        && !(
            Uri.TryCreate(origin, UriKind.Absolute, out var page) && page.Host.Equals(request.Host.Host, StringComparison.OrdinalIgnoreCase)
        );

    /// <summary>Before much is read, or somebody stays.</summary>
    private async Task CheckIsOpen(Session session)
    {
        if (!await sessions.IsOpen(session))
            throw ProtocolError.SessionEnded;
    }

    /// <summary>Does what a player asks for, until his session ends.</summary>
    private async Task Run(HttpContext context, Func<Session, Task> request)
    {
        var session = await Session(context);
        await sessions.Run(
            session,
            async ended =>
            {
                var gone = context.RequestAborted;
                using var over = CancellationTokenSource.CreateLinkedTokenSource(gone, ended);
                context.RequestAborted = over.Token;
                try
                {
                    await request(session);
                }
                catch (OperationCanceledException) when (ended.IsCancellationRequested)
                {
                    // It is still on its way. The next one hears why.
                    context.Abort();
                }
                finally
                {
                    context.RequestAborted = gone;
                }
            }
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
        return session with { Sender = Sender(context) };
    }

    // Takes equally long for every wrong key.
    private static bool Same(string given, string expected) =>
        CryptographicOperations.FixedTimeEquals(Encoding.UTF8.GetBytes(given), Encoding.UTF8.GetBytes(expected));

    /// <summary>
    /// The game comes back by itself, and nobody has just opened it. It has no other word of its own to send along; none is spoken here in any
    /// language.
    /// </summary>
    private static bool IsBack(HttpContext context) => Query(context, "lang") == "again";

    /// <summary>Where a request comes from.</summary>
    private static string Sender(HttpContext context) => Requests.Place(context.Connection.RemoteIpAddress);

    private static string Query(HttpContext context, string key) => context.Request.Query[key].ToString();

    /// <param name="length">As long as it grows, it takes twice the memory.</param>
    private static async Task<byte[]> Read(HttpContext context, int length = 0)
    {
        using var body = new MemoryStream(length);
        // By itself it borrows 128 KB for as long as the next letter takes, and thousands of calls may wait for theirs.
        await context.Request.Body.CopyToAsync(body, bufferSize: 4096, context.RequestAborted);
        return body.ToArray();
    }

    private static T Parse<T>(byte[] body)
        where T : JsonNode
    {
        try
        {
            return JsonReading.Read(body) as T ?? throw new ProtocolError(400, 3, "The body is of another kind");
        }
        catch (JsonException)
        {
            throw new ProtocolError(400, 3, "The body is not JSON");
        }
    }

    private static Task Answer(HttpContext context, object body) => context.Response.WriteAsJsonAsync(body, body.GetType(), Json);

    private static async Task Answer(HttpContext context, string call, ReadOnlyMemory<byte> reply)
    {
        context.Response.ContentType = "application/json; charset=utf-8";
        if (reply.Length <= LongestPart || !context.Request.Headers.AcceptEncoding.ToString().Contains("gzip", StringComparison.Ordinal))
        {
            await Write(context.Response.BodyWriter, call, reply);
            return;
        }
        // All games together are megabytes, which a slow line would not bring before the game gives up.
        context.Response.Headers.ContentEncoding = "gzip";
        await using var zip = new GZipStream(context.Response.Body, CompressionLevel.Fastest);
        var body = PipeWriter.Create(zip, new(leaveOpen: true));
        await Write(body, call, reply);
        await body.CompleteAsync();
    }

    private static async Task Write(PipeWriter body, string call, ReadOnlyMemory<byte> reply)
    {
        await using var json = new Utf8JsonWriter(body, new() { Encoder = Json.Encoder });
        json.WriteStartObject();
        json.WriteString("id", call);
        json.WritePropertyName("payload");
        for (; reply.Length > LongestPart; reply = reply[LongestPart..])
        {
            json.WriteStringValueSegment(reply.Span[..LongestPart], isFinalSegment: false);
            json.Flush();
            await body.FlushAsync();
        }
        json.WriteStringValueSegment(reply.Span, isFinalSegment: true);
        json.WriteEndObject();
    }
}

/// <summary>
/// A failure below the calls: the client library raises it with this status and message. To a game it is no answer, so it keeps
/// what must not be lost; what the rules forbid is a <see cref="Refusal"/>.
/// </summary>
internal sealed class ProtocolError(int status, int code, string message) : Exception(message)
{
    public static ProtocolError SessionEnded => new(401, 16, "Auth token invalid");

    /// <summary>The server's own trouble. What was asked for has not happened and may be asked for again.</summary>
    public static ProtocolError Internal => new(500, 13, "Something went wrong. Please try again.");

    /// <summary>Right as it is, but not now.</summary>
    public static ProtocolError TooMany(string message) => new(429, 8, message);

    public int Status => status;

    /// <summary>The number the client library expects beside the status.</summary>
    public int Code => code;
}
