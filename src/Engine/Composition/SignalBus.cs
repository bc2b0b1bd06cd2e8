using R3;

namespace Engine;

/// <summary>
/// Typed signals, declared per scope. A signal goes to the nearest declaration in this scope or its parents. When
/// <see cref="Fire{T}(T)"/> returns, all subscribers have run in the order in which they subscribed. Disposing a bus ends the
/// subscriptions made through it, also those on its parents.
/// </summary>
public sealed class SignalBus(SignalBus? parent = null) : IDisposable
{
    private readonly Dictionary<Type, Channel> _channels = [];
    private readonly HashSet<Subscription> _own = [];
    private bool _disposed;

    public void Declare<T>() => Declare(typeof(T));

    public void Declare(Type signal) => _channels.TryAdd(signal, new Channel());

    public void Fire<T>(T signal) => Declared<T>().Fire(signal);

    /// <summary>Fires a signal without payload.</summary>
    public void Fire<T>()
        where T : new() => Fire(new T());

    public IDisposable Subscribe<T>(Action<T> receiver)
    {
        var subscription = new Subscription(this, Declared<T>(), receiver);
        if (_disposed)
            return subscription;
        _own.Add(subscription);
        subscription.Channel.Add(subscription);
        return subscription;
    }

    /// <summary>For subscribers that need no payload.</summary>
    public IDisposable Subscribe<T>(Action receiver) => Subscribe<T>(_ => receiver());

    public Observable<T> Stream<T>() => Observable.Create<T>(observer => Subscribe<T>(observer.OnNext));

    public void Dispose()
    {
        _disposed = true;
        foreach (var subscription in _own)
            subscription.Channel.Remove(subscription);
        _own.Clear();
    }

    private Channel Declared<T>() =>
        Find(typeof(T)) ?? throw new InvalidOperationException($"Signal {typeof(T).Name} is not declared in this scope or its parents");

    private Channel? Find(Type type)
    {
        for (var bus = this; bus != null; bus = bus.Parent)
        {
            if (bus._channels.TryGetValue(type, out var channel))
                return channel;
        }

        return null;
    }

    private SignalBus? Parent => parent;

    private sealed class Subscription(SignalBus owner, Channel channel, Delegate receiver) : IDisposable
    {
        public Channel Channel => channel;
        public Delegate Receiver => receiver;
        public bool Ended;

        public void Dispose()
        {
            if (owner._own.Remove(this))
                channel.Remove(this);
        }
    }

    private sealed class Channel
    {
        private readonly List<Subscription> _subscriptions = [];
        private int _firing;

        public void Add(Subscription subscription) => _subscriptions.Add(subscription);

        public void Remove(Subscription subscription)
        {
            // A running dispatch loops over the list by index, so the entry stays until the dispatch ends.
            subscription.Ended = true;
            if (_firing == 0)
                _subscriptions.Remove(subscription);
        }

        public void Fire<T>(T signal)
        {
            // Subscriptions that are added during the loop get the next signal, not this one.
            var count = _subscriptions.Count;
            _firing++;
            for (var i = 0; i < count; i++)
            {
                var subscription = _subscriptions[i];
                if (subscription.Ended)
                    continue;
                try
                {
                    ((Action<T>)subscription.Receiver)(signal);
                }
                catch (Exception e)
                {
                    Log.Error($"A subscriber of {typeof(T).Name} failed", e);
                }
            }
            if (--_firing == 0)
                _subscriptions.RemoveAll(static subscription => subscription.Ended);
        }
    }
}
