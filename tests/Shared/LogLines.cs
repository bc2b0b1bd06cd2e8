using System.Collections.Concurrent;

namespace Velmora.Tests;

/// <summary>What is logged until it is disposed. Other threads log too, also those that an earlier test left at work.</summary>
public sealed class LogLines : IDisposable
{
    private readonly ConcurrentQueue<LogEntry> _entries = new();

    public LogLines() => Log.Received += _entries.Enqueue;

    public IEnumerable<string> All => _entries.Select(entry => $"{entry.Text}{entry.Exception}");
    public IEnumerable<string> Errors => Of(LogLevel.Error);
    public IEnumerable<string> Warnings => Of(LogLevel.Warning);

    public void Dispose() => Log.Received -= _entries.Enqueue;

    private IEnumerable<string> Of(LogLevel level) => _entries.Where(entry => entry.Level == level).Select(entry => entry.Text);
}
