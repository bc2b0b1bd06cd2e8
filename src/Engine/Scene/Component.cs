using System.Collections.Concurrent;
using System.Reflection;

namespace Engine;

/// <summary>
/// Behaviour of a node. Hooks run inside the call that causes them. An exception in a hook is logged with the node's path and
/// stops nothing else.
/// </summary>
public abstract class Component
{
    [Flags]
    internal enum Hooks
    {
        None = 0,
        Step = 1,
        Frame = 2,
        Late = 4,
        LaidOut = 8,
        Pause = 16,
        Quit = 32,
    }

    private static readonly ConcurrentDictionary<Type, Hooks> HooksOf = new();

    private bool _enabled = true,
        _created,
        _shown,
        _started,
        _listed,
        _destroyed;
    private Subscriptions? _untilHidden,
        _untilDestroyed;
    private List<Routine>? _routines;
    private List<DelayedCall>? _calls;

    public Node Node { get; internal set; } = null!;

    /// <summary>Disabling hides the component, but its routines continue.</summary>
    public bool Enabled
    {
        get => _enabled;
        set
        {
            if (_enabled == value)
                return;
            _enabled = value;
            SyncShown();
        }
    }

    public bool ActiveAndEnabled => _shown;
    internal bool Destroyed => _destroyed;

    /// <summary>The scope that injected the members. A clone gets its members from it too.</summary>
    internal Scope? FilledBy { get; set; }

    /// <summary>Subscriptions that end when the component is hidden.</summary>
    public Subscriptions UntilHidden => _untilHidden ??= new();
    public Subscriptions UntilDestroyed => _untilDestroyed ??= new();

    /// <summary>Called once, when the node first becomes active, after injection.</summary>
    protected virtual void OnCreate() { }

    protected virtual void OnShow() { }

    protected virtual void OnHide() { }

    /// <summary>Called once, before the first step or update, so that the caller can finish its set-up first.</summary>
    protected virtual void OnStart() { }

    /// <summary>Called every 0.02 s of game time.</summary>
    protected virtual void OnStep() { }

    protected virtual void OnFrame() { }

    protected virtual void OnLate() { }

    protected virtual void OnLaidOut() { }

    /// <summary>Called when the node's own rectangle has a new size.</summary>
    protected virtual void OnResize() { }

    protected virtual void OnReparent() { }

    protected virtual void OnChildren() { }

    protected virtual void OnPause(bool paused) { }

    protected virtual void OnQuit() { }

    protected virtual void OnDestroy() { }

    /// <summary>Called when the component is added, before any hook.</summary>
    protected internal virtual void Attached() { }

    public void Destroy()
    {
        if (_destroyed)
            return;
        SyncShown(false);
        CallDestroy();
        Node.Remove(this);
    }

    // ---- routines and delayed calls

    /// <summary>Starts a routine. Its first step runs inside this call.</summary>
    public Routine Run(IEnumerator<Wait> steps)
    {
        var routine = App.Host.Routines.Start(steps, this);
        if (routine.Running)
        {
            _routines ??= [];
            _routines.RemoveAll(static r => !r.Running);
            _routines.Add(routine);
        }
        return routine;
    }

    public void StopRoutines()
    {
        if (_routines == null)
            return;
        for (var i = _routines.Count - 1; i >= 0; i--)
            _routines[i].Stop();
        _routines.Clear();
    }

    /// <summary>
    /// Calls the method after some seconds, and then repeatedly if <paramref name="repeatEvery"/> is not 0. Continues while the
    /// component is hidden and ends when it is destroyed.
    /// </summary>
    public void CallLater(Action method, double seconds, double repeatEvery = 0)
    {
        var call = new DelayedCall { Method = method };
        call.Timer = App.Host.Timers.After(seconds, method, repeatEvery);
        (_calls ??= []).Add(call);
    }

    public void CancelCalls(Action method) =>
        _calls?.RemoveAll(call =>
        {
            if (call.Method != method)
                return false;
            call.Timer.Dispose();
            return true;
        });

    private sealed class DelayedCall
    {
        public required Action Method;
        public IDisposable Timer = null!;
    }

    // ---- calls from the scene

    internal double ShownAt { get; private set; }

    internal void CallCreate()
    {
        if (_created || _destroyed)
            return;
        _created = true;
        Guard(OnCreate, nameof(OnCreate));
    }

    internal void SyncShown() => SyncShown(_enabled && Node.OnInTree && !_destroyed);

    internal void SyncShown(bool shown)
    {
        if (!shown && _routines != null && !Node.OnInTree)
            StopRoutines();
        if (_shown == shown || (shown && !_created))
            return;
        _shown = shown;
        if (shown)
        {
            ShownAt = App.Clock.SteadyTime;
            if (!_listed)
            {
                _listed = true;
                App.Host.Calls.Add(this, HooksOf.GetOrAdd(GetType(), FindHooks));
            }
            if (!_started)
                App.Host.Starting.Add(this);
            Guard(OnShow, nameof(OnShow));
        }
        else
        {
            Guard(OnHide, nameof(OnHide));
            _untilHidden?.Dispose();
        }
    }

    internal void CallDestroy()
    {
        if (_destroyed)
            return;
        if (_shown)
            SyncShown(false);
        _destroyed = true;
        StopRoutines();
        if (_calls != null)
        {
            foreach (var call in _calls)
                call.Timer.Dispose();
        }

        if (_created)
            Guard(OnDestroy, nameof(OnDestroy));
        _untilHidden?.Dispose();
        _untilDestroyed?.Dispose();
    }

    internal void CallStart()
    {
        if (_started || !_shown)
            return;
        _started = true;
        Guard(OnStart, nameof(OnStart));
    }

    internal void CallResize()
    {
        if (_created)
            Guard(OnResize, nameof(OnResize));
    }

    internal void CallReparent()
    {
        if (_created)
            Guard(OnReparent, nameof(OnReparent));
    }

    internal void CallChildren()
    {
        if (_created)
            Guard(OnChildren, nameof(OnChildren));
    }

    internal void CallQuit() => Guard(OnQuit, nameof(OnQuit));

    internal void CallPause(bool paused)
    {
        if (!_shown)
            return;
        try
        {
            OnPause(paused);
        }
        catch (Exception e)
        {
            Report(nameof(OnPause), e);
        }
    }

    // Each per-frame call has its own try block: passing a delegate would allocate memory in every frame.
    internal void CallFrame()
    {
        if (!_shown || !_started)
            return;
        try
        {
            OnFrame();
        }
        catch (Exception e)
        {
            Report(nameof(OnFrame), e);
        }
    }

    internal void CallLate()
    {
        if (!_shown || !_started)
            return;
        try
        {
            OnLate();
        }
        catch (Exception e)
        {
            Report(nameof(OnLate), e);
        }
    }

    internal void CallStep()
    {
        if (!_shown || !_started)
            return;
        try
        {
            OnStep();
        }
        catch (Exception e)
        {
            Report(nameof(OnStep), e);
        }
    }

    internal void CallLaidOut()
    {
        if (!_shown)
            return;
        try
        {
            OnLaidOut();
        }
        catch (Exception e)
        {
            Report(nameof(OnLaidOut), e);
        }
    }

    private void Guard(Action hook, string name)
    {
        try
        {
            hook();
        }
        catch (Exception e)
        {
            Report(name, e);
        }
    }

    private void Report(string hook, Exception e) => Log.Error($"{GetType().Name}.{hook} failed on '{Node.Path}'", e);

    /// <summary>Prepares the data about a class before its first component is created.</summary>
    internal static void Learn(Type type)
    {
        Injector.For(type);
        HooksOf.GetOrAdd(type, FindHooks);
    }

    private static Hooks FindHooks(Type type)
    {
        var hooks = Hooks.None;
        Check(nameof(OnStep), Hooks.Step);
        Check(nameof(OnFrame), Hooks.Frame);
        Check(nameof(OnLate), Hooks.Late);
        Check(nameof(OnLaidOut), Hooks.LaidOut);
        Check(nameof(OnPause), Hooks.Pause);
        Check(nameof(OnQuit), Hooks.Quit);
        return hooks;

        void Check(string name, Hooks hook)
        {
            var method = type.GetMethod(name, BindingFlags.Instance | BindingFlags.NonPublic | BindingFlags.Public)!;
            if (method.DeclaringType != typeof(Component))
                hooks |= hook;
        }
    }

    /// <summary>The components that have a hook for a phase, in the order in which they were first shown.</summary>
    internal sealed class CallLists
    {
        private readonly List<Component> _step = [],
            _frame = [],
            _late = [],
            _laidOut = [],
            _pause = [],
            _quit = [];

        public void Add(Component component, Hooks wanted)
        {
            if (wanted.HasFlag(Hooks.Step))
                _step.Add(component);
            if (wanted.HasFlag(Hooks.Frame))
                _frame.Add(component);
            if (wanted.HasFlag(Hooks.Late))
                _late.Add(component);
            if (wanted.HasFlag(Hooks.LaidOut))
                _laidOut.Add(component);
            if (wanted.HasFlag(Hooks.Pause))
                _pause.Add(component);
            if (wanted.HasFlag(Hooks.Quit))
                _quit.Add(component);
        }

        public void Step()
        {
            for (int i = 0, n = _step.Count; i < n; i++)
                _step[i].CallStep();
        }

        public void Frame()
        {
            for (int i = 0, n = _frame.Count; i < n; i++)
                _frame[i].CallFrame();
        }

        public void Late()
        {
            for (int i = 0, n = _late.Count; i < n; i++)
                _late[i].CallLate();
        }

        public void LaidOut()
        {
            for (int i = 0, n = _laidOut.Count; i < n; i++)
                _laidOut[i].CallLaidOut();
        }

        public void Pause(bool paused)
        {
            for (int i = 0, n = _pause.Count; i < n; i++)
                _pause[i].CallPause(paused);
        }

        public void Quit()
        {
            for (int i = 0, n = _quit.Count; i < n; i++)
                _quit[i].CallQuit();
        }

        public void DropDestroyed()
        {
            foreach (var list in (ReadOnlySpan<List<Component>>)[_step, _frame, _late, _laidOut, _pause, _quit])
                list.RemoveAll(static c => c._destroyed);
        }
    }
}
