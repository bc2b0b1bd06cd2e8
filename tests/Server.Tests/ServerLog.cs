/*
 * Acts as both the provider and the one logger it hands out, so the entries of all categories and
 * levels land in a single queue.
 */
using System.Collections.Concurrent;
using Microsoft.Extensions.Logging;

namespace Server.Tests;

/// <summary>Keeps the log entries of a server under test.</summary>
internal sealed class ServerLog : ILoggerProvider, ILogger
{
    /// <summary>
    /// A server logs from several threads at once, hence the concurrent queue.
    /// </summary>
    public readonly ConcurrentQueue<string> Entries = [];

    public ILogger CreateLogger(string categoryName) => this;

    public IDisposable? BeginScope<TState>(TState state)
        where TState : notnull => null;

    public bool IsEnabled(LogLevel logLevel) => true;

    /// <summary>
    /// Without an exception the entry is the message followed by a space.
    /// </summary>
    public void Log<TState>(
        LogLevel logLevel,
        EventId eventId,
        TState state,
        Exception? exception,
        Func<TState, Exception?, string> formatter
    ) => Entries.Enqueue($"{formatter(state, exception)} {exception}");

    public void Dispose() { }
}
