namespace Velmora;

/// <summary>Something that can only be used after its data has arrived.</summary>
public interface IRLConfig
{
    bool initComplete { get; }

    /// <summary>Calls back once with true: at once if it is ready, otherwise as soon as it is.</summary>
    void NotifyOnInitComplete(Action<bool>? callback);

    /// <summary>Prepares for a reload of the app.</summary>
    void Reset();
}

/// <summary>
/// Base class of managers that load data and may depend on other managers. Their subscriptions and timers end when the manager is
/// disposed.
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

    /// <summary>Subscriptions and timers that end when the manager is disposed.</summary>
    protected Subscriptions UntilDisposed { get; } = new();

    /// <summary>Subscriptions and timers that end when the manager restarts or is disposed.</summary>
    protected Subscriptions UntilReset { get; } = new();

    public bool initComplete => _readiness.Reached;

    public void NotifyOnInitComplete(Action<bool>? callback) => _readiness.Notify(callback);

    /// <summary>Completes when the data has arrived. It also ends the current pause between retries.</summary>
    protected Task WhenReady()
    {
        _pause?.TrySetResult();
        var ready = new TaskCompletionSource();
        NotifyOnInitComplete(_ => ready.TrySetResult());
        return ready.Task;
    }

    /// <summary>Marks the manager as ready.</summary>
    protected void RLInitComplete() => _readiness.Reach(GetType().Name);

    /// <summary>Calls back once when all given managers are ready. A new call replaces the previous wait.</summary>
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

    /// <summary>Restarts the manager after a short delay, unless it is disposed by then. Call it from <see cref="Reset"/>.</summary>
    protected void InitAgainSoon(Action init)
    {
        UntilReset.Dispose();
        App.Timers.After(SecondsUntilReinit, init).In(UntilReset);
    }

    /// <summary>Retries later if the server has refused a record that the start needs and the device does not have.</summary>
    protected void AskAgainLater(Action load) => App.Timers.After(SecondsAfterRefusal, load).In(UntilReset);

    /// <summary>
    /// Repeats a request with growing pauses until the server replies. Returns null if the manager is disposed meanwhile.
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
