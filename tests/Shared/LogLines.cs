using System.Collections.Concurrent;

namespace Velmora.Tests;

/// <summary>Collects log messages until it is disposed. May contain messages of other threads, even from an earlier test.</summary>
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
