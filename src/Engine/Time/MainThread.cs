using System.Collections.Concurrent;

namespace Engine;

/// <summary>Everything that other threads hand to the main thread, and the context on which awaits resume.</summary>
public sealed class MainThread : SynchronizationContext
{
    private const int MaxLastFrames = 10;

    private readonly ConcurrentQueue<Action> _actions = new();
    private readonly ConcurrentQueue<(SendOrPostCallback Callback, object? State)> _continuations = new();
    private volatile bool _ended;
    private readonly int _thread = Environment.CurrentManagedThreadId;

    public bool IsCurrent => Environment.CurrentManagedThreadId == _thread;

    /// <summary>Runs the action in the next frame's queue phase; callable from any thread.</summary>
    public void Post(Action action) => _actions.Enqueue(action);

    public override void Post(SendOrPostCallback d, object? state)
    {
        _continuations.Enqueue((d, state));
        if (_ended)
            HandOver();
    }

    /// <summary>No frame will come any more: what still waits for one goes on now, or elsewhere, instead of waiting for ever.</summary>
    internal void End()
    {
        for (var i = 0; i < MaxLastFrames && !_continuations.IsEmpty; i++)
            RunContinuations();
        _ended = true;
        HandOver();
    }

    // With the next host if there is one already: its nodes must never be touched by two threads at once.
    private void HandOver()
    {
        while (_continuations.TryDequeue(out var next))
        {
            if (App.Host.MainThread is { _ended: false } living)
                living.Post(next.Callback, next.State);
            else
                ThreadPool.QueueUserWorkItem(_ => Run(next.Callback, next.State));
        }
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
