namespace Velmora;

/// <summary>Something that must not be used before its data has arrived.</summary>
public interface IRLConfig
{
    bool initComplete { get; }

    /// <summary>Calls back once, with true: now when ready, else as soon as it is.</summary>
    void NotifyOnInitComplete(Action<bool>? callback);

    /// <summary>Prepares for a reload.</summary>
    void Reset();
}

/// <summary>
/// Base of every manager that becomes ready after the managers it depends on. What a manager subscribes to or starts
/// ends when its scope disposes it.
/// </summary>
public abstract class RLConfig : IRLConfig, IDisposable
{
    private const double SecondsUntilReinit = 0.1;
    private const int LongestPause = 30,
        SecondsAfterRefusal = 5;

    private readonly Readiness _readiness = new();
    private int _pendingConfigs = -1;
    private int _currentWait;
    private TaskCompletionSource? _pause;
    private bool _disposed;

    protected RLConfig(SignalBus signalBus)
    {
        _signalBus = signalBus;
        signalBus.Subscribe<ZingwellReloadSignal>(Reload).In(UntilDisposed);
    }

    protected SignalBus _signalBus { get; }

    /// <summary>Subscriptions and timers that end with the manager.</summary>
    protected Subscriptions UntilDisposed { get; } = new();

    /// <summary>What the present start of the manager has begun. It ends when the next one begins, or with the manager.</summary>
    protected Subscriptions UntilReset { get; } = new();

    public bool initComplete => _readiness.Reached;

    public void NotifyOnInitComplete(Action<bool>? callback) => _readiness.Notify(callback);

    /// <summary>Whoever waits for it need not wait for the end of a pause too.</summary>
    protected Task WhenReady()
    {
        _pause?.TrySetResult();
        var ready = new TaskCompletionSource();
        NotifyOnInitComplete(_ => ready.TrySetResult());
        return ready.Task;
    }

    /// <summary>The manager's data has arrived.</summary>
    protected void RLInitComplete() => _readiness.Reach(GetType().Name);

    /// <summary>Calls back once, when every manager of the list is ready. A new wait takes the place of the one before.</summary>
    protected void WaitForRequiredConfigs(IEnumerable<IRLConfig> requiredConfigs, Action? callback)
    {
        var wait = ++_currentWait;
        var pending = requiredConfigs.Where(config => !config.initComplete).ToList();
        _pendingConfigs = pending.Count;
        CheckDependenciesLoaded(callback);
        foreach (var config in pending)
        {
            config.NotifyOnInitComplete(_ =>
            {
                if (wait != _currentWait)
                    return;
                _pendingConfigs--;
                CheckDependenciesLoaded(callback);
            });
        }
    }

    protected void CheckDependenciesLoaded(Action? callback)
    {
        if (_pendingConfigs == 0)
            callback?.Invoke();
    }

    /// <summary>For <see cref="Reset"/>: starts the manager again a moment later, unless its scope has ended by then.</summary>
    protected void InitAgainSoon(Action init)
    {
        UntilReset.Dispose();
        App.Timers.After(SecondsUntilReinit, init).In(UntilReset);
    }

    /// <summary>For a record that start-up needs and that the server refused, with none on the device.</summary>
    protected void AskAgainLater(Action load) => App.Timers.After(SecondsAfterRefusal, load).In(UntilReset);

    /// <summary>
    /// For what start-up needs: asks again, with growing pauses, until the server replies. Nothing when the scope ended meanwhile.
    /// </summary>
    protected async Task<LogEventResponse?> AskUntilAnswered<TRequest>(IService service, RLTypedRequest<TRequest, LogEventResponse> request)
        where TRequest : RLTypedRequest<TRequest, LogEventResponse>
    {
        for (var pause = 1; !_disposed; pause = Math.Min(pause * 2, LongestPause))
        {
            var reply = await service.Ask(request);
            if (reply != null)
                return _disposed ? null : reply;
            _pause = new();
            await Task.WhenAny(_pause.Task, Task.Delay(TimeSpan.FromSeconds(pause), App.Timers));
        }
        return null;
    }

    public virtual void Reset() => throw new NotImplementedException();

    private void Reload(ZingwellReloadSignal signal)
    {
        _readiness.Lose();
        try
        {
            Reset();
        }
        catch (NotImplementedException)
        {
            Log.Error($"{GetType().Name}: Needs to prepare to Reload!!");
        }
    }

    public virtual void Dispose()
    {
        _disposed = true;
        _currentWait++;
        _readiness.Forget();
        UntilReset.Dispose();
        UntilDisposed.Dispose();
        GC.SuppressFinalize(this);
    }
}
