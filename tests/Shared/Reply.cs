using System.Diagnostics.CodeAnalysis;

namespace Velmora.Tests;

/// <summary>The simulated server's reaction to a request. A text converts to a reply with exactly this JSON.</summary>
public sealed class Reply
{
    /// <summary>The connection is lost, and the caller gets an error at once.</summary>
    public static readonly Reply Lost = new() { Failure = new HttpRequestException("no route to the server") };

    /// <summary>The server receives the request but never replies. The caller gets a timeout after 30 seconds.</summary>
    public static readonly Reply Never = new();

    internal string? Json { get; private init; }
    internal Exception? Failure { get; private init; }

    /// <summary>The reply of a game function, such as <c>Reply.With(new { players })</c>.</summary>
    public static Reply With(object scriptData) => Engine.Json.Write(new { scriptData });

    public static Reply Refused(string reason = "refused") => Engine.Json.Write(new { error = new { message = reason } });

    [return: NotNullIfNotNull(nameof(json))]
    public static implicit operator Reply?(string? json) => json is null ? null : new() { Json = json };
}
