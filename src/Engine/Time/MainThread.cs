using System.Collections.Concurrent;

namespace Engine;

/// <summary>Everything that other threads hand to the main thread, and the context on which awaits resume.</summary>
public sealed class MainThread : SynchronizationContext
{
    private readonly ConcurrentQueue<Action> _actions = new();
    private readonly ConcurrentQueue<(SendOrPostCallback Callback, object? State)> _continuations = new();
    private volatile bool _ended;
    private readonly int _thread = Environment.CurrentManagedThreadId;

    public bool IsCurrent => Environment.CurrentManagedThreadId == _thread;

    /// <summary>Runs the action in the next frame's queue phase; callable from any thread.</summary>
    public void Post(Action action) => _actions.Enqueue(action);

    public override void Post(SendOrPostCallback d, object? state)
    {
        if (_ended)
            ThreadPool.QueueUserWorkItem(_ => Run(d, state));
        else
            _continuations.Enqueue((d, state));
    }

    /// <summary>No frame will come any more: what still waits for one goes on elsewhere instead of waiting for ever.</summary>
    internal void End()
    {
        _ended = true;
        while (_continuations.TryDequeue(out var next))
            Post(next.Callback, next.State);
    }

    public override void Send(SendOrPostCallback d, object? state)
    {
        if (IsCurrent)
        {
            d(state);
            return;
        }
        using var done = new ManualResetEventSlim();
        Post(() =>
        {
            d(state);
            done.Set();
        });
        done.Wait();
    }

    public override SynchronizationContext CreateCopy() => this;

    internal void RunActions()
    {
        for (var n = _actions.Count; n > 0 && _actions.TryDequeue(out var action); n--)
        {
            try
            {
                action();
            }
            catch (Exception e)
            {
                Log.Error("An action for the main thread failed", e);
            }
        }
    }

    internal void RunContinuations()
    {
        for (var n = _continuations.Count; n > 0 && _continuations.TryDequeue(out var next); n--)
            Run(next.Callback, next.State);
    }

    private static void Run(SendOrPostCallback callback, object? state)
    {
        try
        {
            callback(state);
        }
        catch (Exception e)
        {
            Log.Error("A task failed", e);
        }
    }
}
