using System.Collections.Concurrent;

namespace Engine;

/// <summary>Runs actions from other threads on the main thread, and resumes awaits there.</summary>
public sealed class MainThread : SynchronizationContext
{
    private const int MaxLastFrames = 10;

    /// <summary>Held while an await resumes without a host. The next host starts only afterwards.</summary>
    internal static readonly Lock WithoutHost = new();

    private readonly ConcurrentQueue<Action> _actions = new();
    private readonly ConcurrentQueue<(SendOrPostCallback Callback, object? State)> _continuations = new();
    private volatile bool _ended;
    private readonly int _thread = Environment.CurrentManagedThreadId;

    public bool IsCurrent => Environment.CurrentManagedThreadId == _thread;

    /// <summary>Runs the action in the next frame. Can be called from any thread.</summary>
    public void Post(Action action) => _actions.Enqueue(action);

    public override void Post(SendOrPostCallback d, object? state)
    {
        _continuations.Enqueue((d, state));
        if (_ended)
            HandOver();
    }

    /// <summary>Call when no more frames will run. Pending awaits resume now, or on another thread until the next host starts.</summary>
    internal void End()
    {
        for (var i = 0; i < MaxLastFrames && !_continuations.IsEmpty; i++)
            RunContinuations();
        _ended = true;
        HandOver();
    }

    private void HandOver()
    {
        while (_continuations.TryDequeue(out var next))
            ThreadPool.QueueUserWorkItem(_ => ResumeWithoutHost(next.Callback, next.State));
    }

    private void ResumeWithoutHost(SendOrPostCallback callback, object? state)
    {
        lock (WithoutHost)
        {
            // Do not resume once the next host has started: code of a closed app would open its screens there.
            if (App.Host.MainThread is { _ended: false })
                return;
            // Further awaits must come back here, not resume on any thread.
            SetSynchronizationContext(this);
            Run(callback, state);
            SetSynchronizationContext(null);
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
