using System.Runtime.CompilerServices;

namespace Engine;

public enum Loop
{
    Restart,
    BackAndForth,
    Adding,
}

/// <summary>
/// A change over time that starts in the next tween phase. <see cref="Kill"/> stops it at its current state, without callbacks.
/// <see cref="Complete"/> jumps to its end and runs the callbacks.
/// </summary>
public abstract class Tween
{
    private const double Tolerance = 1e-6;

    private float _delay;
    private int _loops = 1;
    private Loop _loop;
    private Ease _ease;
    private Action? _onStart,
        _onUpdate,
        _onEnd;
    private bool _begun;
    private TaskCompletionSource? _finished;

    internal double Time;
    internal bool Unscaled;
    internal bool Nested;

    protected Tween(object? target, float duration)
    {
        Target = target;
        Duration = duration;
        App.Host.Tweens.Add(this);
    }

    /// <summary>The changed object: a node, a graphic or an opacity group. Null for none.</summary>
    public object? Target { get; }
    public object? Tag { get; private set; }
    public float Duration { get; protected set; }
    public bool Running { get; private set; } = true;
    public bool Paused { get; set; }

    /// <summary>Seconds from start to end, including its delay. Infinite for endless tweens.</summary>
    public float Length => _loops < 0 ? float.PositiveInfinity : _delay + Duration * _loops;

    public Tween Delay(float seconds)
    {
        _delay = seconds;
        return this;
    }

    public Tween Ease(Ease ease)
    {
        _ease = ease;
        return this;
    }

    /// <summary>Sets the number of runs. -1 repeats endlessly; 0 and 1 run once.</summary>
    public Tween Loops(int count, Loop loop = Loop.Restart)
    {
        (_loops, _loop) = (count == 0 ? 1 : count, loop);
        return this;
    }

    public Tween Id(object id)
    {
        Tag = id;
        return this;
    }

    public Tween RealTime()
    {
        Unscaled = true;
        return this;
    }

    public Tween OnStart(Action action)
    {
        _onStart += action;
        return this;
    }

    public Tween OnUpdate(Action action)
    {
        _onUpdate += action;
        return this;
    }

    public Tween OnEnd(Action action)
    {
        _onEnd += action;
        return this;
    }

    public void Kill()
    {
        if (!Running)
            return;
        Running = false;
        Dropped();
        _finished?.TrySetResult();
    }

    public void Complete()
    {
        if (!Running)
            return;
        if (_loops < 0)
        {
            Kill();
            return;
        }
        var callbacks = new List<Action>();
        Seek(double.MaxValue / 4, callbacks);
        Tweens.Call(callbacks);
    }

    /// <summary>Completes when the tween ends, also when it was killed.</summary>
    public Task Finished
    {
        get
        {
            if (!Running)
                return Task.CompletedTask;
            return (_finished ??= new()).Task;
        }
    }

    public TaskAwaiter GetAwaiter() => Finished.GetAwaiter();

    internal bool Gone =>
        Target switch
        {
            Node node => !node.Exists(),
            Component component => !component.Exists(),
            _ => false,
        };

    /// <summary>Applies the state at this time since the start, and collects the callbacks that are due.</summary>
    internal void Seek(double time, List<Action> callbacks)
    {
        if (!Running || time + Tolerance < _delay)
            return;
        if (Gone)
        {
            Kill();
            return;
        }
        if (!_begun)
        {
            _begun = true;
            Begin();
            if (_onStart != null)
                callbacks.Add(_onStart);
        }
        var local = Math.Max(0, time - _delay);
        var total = (double)Duration * _loops;
        var ends = _loops > 0 && local + Tolerance >= total;
        var cycle =
            Duration <= 0 ? 0
            : ends ? _loops - 1
            : (int)((local + Tolerance) / Duration);
        var share = Duration <= 0 || ends ? 1 : (float)Math.Clamp((local - (double)cycle * Duration) / Duration, 0, 1);
        if (_loop == Loop.BackAndForth && cycle % 2 == 1)
            share = 1 - share;
        Apply(share, _ease, _loop == Loop.Adding ? cycle : 0, cycle, callbacks);
        if (_onUpdate != null)
            callbacks.Add(_onUpdate);
        if (!ends)
            return;
        Running = false;
        if (_onEnd != null)
            callbacks.Add(_onEnd);
        if (_finished != null)
            callbacks.Add(() => _finished.TrySetResult());
    }

    /// <summary>Prepares the tween to run again with the same start values.</summary>
    internal virtual void Rewind()
    {
        Running = true;
        _begun = false;
        Time = 0;
    }

    /// <summary>Called after the delay. Start values are read here.</summary>
    protected abstract void Begin();

    protected abstract void Apply(float share, Ease ease, int added, int cycle, List<Action> callbacks);

    protected virtual void Dropped() { }

    /// <summary>Whether it only swings around the current value, as punches and shakes do.</summary>
    internal virtual bool Swings => false;
}

/// <summary>Changes a value from its current state to a goal.</summary>
public sealed class ValueTween<T> : Tween
    where T : struct
{
    private readonly Func<T> _get;
    private readonly Action<T> _set;
    private readonly Func<T, T, float, T> _mix;
    private Func<T>? _goalLater;
    private T _from,
        _goal;
    private bool _fromGiven,
        _known;
    private Func<T, T, T>? _relative;

    internal ValueTween(object? target, Func<T> get, Action<T> set, T goal, float duration, Func<T, T, float, T> mix)
        : base(target, duration)
    {
        (_get, _set, _goal, _mix) = (get, set, goal, mix);
    }

    /// <summary>Sets the start value and applies it at once.</summary>
    public ValueTween<T> From(T value)
    {
        _from = value;
        _fromGiven = true;
        _set(value);
        return this;
    }

    /// <summary>Reads the goal when the tween starts.</summary>
    public ValueTween<T> To(Func<T> goal)
    {
        _goalLater = goal;
        return this;
    }

    internal ValueTween<T> Relative(Func<T, T, T> add)
    {
        _relative = add;
        return this;
    }

    protected override void Begin()
    {
        if (_known)
            return;
        _known = true;
        if (!_fromGiven)
            _from = _get();
        if (_goalLater != null)
            _goal = _goalLater();
        if (_relative != null)
            _goal = _relative(_from, _goal);
    }

    protected override void Apply(float share, Ease ease, int added, int cycle, List<Action> callbacks) =>
        _set(_mix(_from, _goal, ease.At(share) + added));
}

/// <summary>
/// Swings a value around its current state. It removes its last offset before it adds a new one, so that several at once leave
/// no error.
/// </summary>
internal sealed class OffsetTween<T>(object? target, Func<float, T> offset, Action<T, T> shift, float duration) : Tween(target, duration)
    where T : struct
{
    private T _last;

    internal override bool Swings => true;

    protected override void Begin() { }

    protected override void Apply(float share, Ease ease, int added, int cycle, List<Action> callbacks)
    {
        var next = share >= 1 ? default : offset(share);
        shift(_last, next);
        _last = next;
    }

    protected override void Dropped()
    {
        shift(_last, default);
        _last = default;
    }
}
