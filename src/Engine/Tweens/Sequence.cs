/*
 * Plays its items on one timeline by turning its own progress into a time. Each item has a start
 * time, and Show seeks the tweens that have started and collects the calls that are due. The
 * building methods extend Duration as they add items, so the next Append knows where to start.
 * Each new cycle rewinds the items.
 */
namespace Engine;

/// <summary>
/// Plays tweens, pauses and calls one after another or together. Its duration is always known, also while it is being built.
/// </summary>
public sealed class Sequence : Tween
{
    private readonly List<(float At, Tween? Tween, Action? Call)> _items = [];
    /// <summary>
    /// Parallel to _items by index. Keeps a call from being collected again in each later frame of
    /// the cycle.
    /// </summary>
    private readonly List<bool> _called = [];
    private float _lastStart;
    private int _cycle;

    public Sequence(object? target = null)
        : base(target, 0) => Ease(Engine.Ease.Linear);

    public Sequence Append(Tween tween) => Insert(Duration, tween);

    /// <summary>Starts the tween together with the last added item.</summary>
    public Sequence Join(Tween tween) => Insert(_lastStart, tween);

    public Sequence Insert(float at, Tween tween)
    {
        tween.Nested = true;
        Put(at, tween, null);
        // Length is read now, so set the tween's delay and loops before adding it.
        Duration = MathF.Max(Duration, at + tween.Length);
        return this;
    }

    public Sequence Pause(float seconds)
    {
        // With a duration of 2, Pause(1) lets a following Join start at 2 and a following Append
        // at 3.
        _lastStart = Duration;
        Duration += seconds;
        return this;
    }

    public Sequence Then(Action call) => At(Duration, call);

    public Sequence At(float at, Action call)
    {
        Put(at, null, call);
        Duration = MathF.Max(Duration, at);
        return this;
    }

    private void Put(float at, Tween? tween, Action? call)
    {
        _lastStart = at;
        _items.Add((at, tween, call));
        _called.Add(false);
    }

    public void Restart()
    {
        Rewind();
        App.Host.Tweens.Add(this);
    }

    internal override void Rewind()
    {
        base.Rewind();
        RewindItems();
        _cycle = 0;
    }

    private void RewindItems()
    {
        for (var i = 0; i < _items.Count; i++)
        {
            _items[i].Tween?.Rewind();
            _called[i] = false;
        }
    }

    protected override void Begin() { }

    protected override void Apply(float share, Ease ease, int added, int cycle, List<Action> callbacks)
    {
        if (cycle != _cycle)
        {
            // Finishes the cycle in progress before the rewind. Otherwise a frame that crosses the
            // border would skip its last calls and end states.
            Show(Duration, callbacks);
            RewindItems();
            _cycle = cycle;
        }
        Show(share >= 1 ? Duration : share * Duration, callbacks);
    }

    private void Show(double time, List<Action> callbacks)
    {
        for (var i = 0; i < _items.Count; i++)
        {
            var (at, tween, call) = _items[i];
            if (time + 1e-5 < at)
                continue;
            if (call != null && !_called[i])
            {
                _called[i] = true;
                callbacks.Add(call);
            }
            // At the end, a huge time makes sure that rounding leaves no finite tween just short
            // of its end. Tweens that have already ended ignore the seek.
            tween?.Seek(time >= Duration ? double.MaxValue / 4 : time - at, callbacks);
        }
    }

    protected override void Dropped()
    {
        // Ends the children too, so that code awaiting one of them continues.
        foreach (var (_, tween, _) in _items)
            tween?.Kill();
    }
}
