/*
 * Lets the flairs of a screen take turns through signals. After Frequency seconds a flair fires
 * QUEUE, and the controller plays it or puts it in line. When its run ends, or it is hidden while
 * playing, it fires COMPLETE; the controller then frees the slot and starts the next in line after
 * a pause. A flair's wait begins in Reset, so it runs again after each run.
 */
namespace Velmora;

/// <summary>
/// A short animation that attracts attention, made of the tweeners and particles below the node. It asks the
/// <see cref="AnimatedFlairController"/> before each run, so that only one is animated at a time on a screen.
/// </summary>
public sealed class AnimatedFlair : Component
{
    [Inject]
    private readonly SignalBus _signalBus = null!;

    private List<SimpleTweener> _tweens = [];
    private List<ParticleWidget> _particleWidgets = [];
    private IDisposable? _queueTimer,
        _completeTimer;
    /// <summary>
    /// Length of a run: the longest TotalDuration of the tweeners. One of 0.25 and one with a delay
    /// of 0.5 and two loops of 0.25 give 1. Particles don't extend it.
    /// </summary>
    private float _duration;
    private bool _isPlaying;

    /// <summary>Seconds to wait before it asks again.</summary>
    public float Frequency { get; set; } = 4;

    protected override void OnCreate() => Setup();

    public void Setup()
    {
        // Tweeners with negative Loops are left out: -1 has an infinite TotalDuration, so the
        // completion timer could never end the run.
        _tweens = Node.FindChildren<SimpleTweener>(inactiveToo: true).Where(tweener => tweener.Loops >= 0).ToList();
        foreach (var tweener in _tweens)
        {
            tweener.autoPlay = false;
            _duration = MathF.Max(_duration, tweener.TotalDuration);
        }
        _particleWidgets = Node.FindChildren<ParticleWidget>(inactiveToo: true);
    }

    protected override void OnShow() => Reset();

    protected override void OnHide()
    {
        // Reset disposes the completion timer and fires no signal itself, so without this the
        // controller would go on holding its slot for a hidden flair.
        if (_isPlaying)
            Tell(AnimatedFlairSignal.FlairAction.COMPLETE);
        Reset();
    }

    /// <returns>False when it is already playing or not shown.</returns>
    public bool Play()
    {
        if (_isPlaying || !ActiveAndEnabled)
            return false;
        _isPlaying = true;
        foreach (var tweener in _tweens)
            tweener.Play();
        foreach (var particles in _particleWidgets)
            particles.Node.On = true;
        _completeTimer = App
            .Timers.After(
                _duration,
                () =>
                {
                    Tell(AnimatedFlairSignal.FlairAction.COMPLETE);
                    Reset();
                }
            )
            .In(UntilHidden);
        return true;
    }

    /// <summary>Stops and rewinds. It asks again after <see cref="Frequency"/> seconds.</summary>
    public void Reset()
    {
        _queueTimer?.Dispose();
        _completeTimer?.Dispose();
        if (_isPlaying)
        {
            // GoToStartPosition restarts each tween and pauses it, which also stops a run halfway.
            foreach (var tweener in _tweens)
                tweener.GoToStartPosition();
        }

        foreach (var particles in _particleWidgets)
            particles.Node.On = false;
        _isPlaying = false;
        if (ActiveAndEnabled)
            AskLater();
    }

    private void AskLater() =>
        _queueTimer = App
            .Timers.After(
                Frequency,
                () =>
                {
                    // While covered, it waits another full Frequency instead of taking a place in
                    // the queue.
                    if (Node.IsCovered())
                        AskLater();
                    else
                        Tell(AnimatedFlairSignal.FlairAction.QUEUE);
                }
            )
            .In(UntilHidden);

    private void Tell(AnimatedFlairSignal.FlairAction action) => _signalBus.Fire(new AnimatedFlairSignal { action = action, flair = this });
}

/// <summary>Plays the flairs of a screen one after another.</summary>
public sealed class AnimatedFlairController : Component
{
    private const float Pause = 0.5f;

    [Inject]
    private readonly SignalBus _signalBus = null!;

    private readonly Queue<AnimatedFlair> _flairQueue = new();
    private AnimatedFlair? _currentFlair;

    protected override void OnShow() => _signalBus.Subscribe<AnimatedFlairSignal>(Handle).In(UntilHidden);

    private void Handle(AnimatedFlairSignal signal)
    {
        if (signal.action == AnimatedFlairSignal.FlairAction.QUEUE)
        {
            if (_currentFlair != null)
                _flairQueue.Enqueue(signal.flair);
            else if (signal.flair.Play())
                _currentFlair = signal.flair;
            return;
        }
        // Only the flair that holds the slot can free it.
        if (signal.flair != _currentFlair)
            return;
        _currentFlair = null;
        if (_flairQueue.Count > 0)
            App.Timers.After(Pause, PlayNext).In(UntilHidden);
    }

    private void PlayNext()
    {
        // Passes over queued flairs that refuse to play, such as hidden ones, and stops at the
        // first that starts. If another flair took the slot during the pause, the queue waits for
        // that one's COMPLETE.
        while (_currentFlair == null && _flairQueue.TryDequeue(out var next))
        {
            if (next.Play())
                _currentFlair = next;
        }
    }

    /// <summary>Plays a flair now and stops the current one.</summary>
    public void ForcePlayFlair(AnimatedFlair flair)
    {
        // Reset fires no COMPLETE, so the slot is handed over here and the queue stays as it is.
        _currentFlair?.Reset();
        _currentFlair = flair;
        flair.Play();
    }

    public void ClearFlairQueue()
    {
        _currentFlair?.Reset();
        _currentFlair = null;
        _flairQueue.Clear();
    }

    protected override void OnHide() => ClearFlairQueue();
}
