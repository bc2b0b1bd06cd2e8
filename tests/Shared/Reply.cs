using System.Diagnostics.CodeAnalysis;

namespace Velmora.Tests;

/// <summary>What the stand-in server does with a request. A text is the whole reply as it comes over the line.</summary>
public sealed class Reply
{
    /// <summary>The line broke: no reply will come, and the caller learns so.</summary>
    public static readonly Reply Lost = new() { Failure = new HttpRequestException("no route to the server") };

    /// <summary>The server takes the call and says nothing: the caller learns after half a minute that no reply will come.</summary>
    public static readonly Reply Never = new();

    internal string? Json { get; private init; }
    internal Exception? Failure { get; private init; }

    /// <summary>The reply of a game function: <c>Reply.With(new { players })</c>.</summary>
    public static Reply With(object scriptData) => Engine.Json.Write(new { scriptData });

    public static Reply Refused(string reason = "refused") => Engine.Json.Write(new { error = new { message = reason } });

    [return: NotNullIfNotNull(nameof(json))]
    public static implicit operator Reply?(string? json) => json is null ? null : new() { Json = json };
}
