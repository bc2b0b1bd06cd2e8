namespace Velmora;

/// <summary>A number that counts from one value to another.</summary>
public class AnimatedCounter : Component
{
    private const float CountDuration = 1.2f;
    private Routine? _animationRoutine;
    private Action? _callback;
    private int _currentValue;

    public Label CounterText { get; set; } = null!;

    /// <summary>What the counter shows or is heading for.</summary>
    public int EndValue { get; set; }

    /// <summary>Setting it shows the value at once and leaves the end value.</summary>
    public int CounterValue
    {
        get => _currentValue;
        set
        {
            _currentValue = value;
            UpdateCounter(value);
        }
    }

    public void SetCountTextImmediate(int value)
    {
        _animationRoutine?.Stop();
        EndValue = value;
        CounterValue = value;
    }

    protected virtual void UpdateCounter(int value) => CounterText.Text = VelmoraPrefs.FormatScoreForDisplay(value);

    /// <summary>Counts on from the shown value; a new call takes the place of one in progress.</summary>
    public void Animate(int delta, Action? completed = null)
    {
        _callback = completed;
        _animationRoutine?.Stop();
        EndValue += delta;
        if (Node.OnInTree && delta != 0) _animationRoutine = Run(AnimateCounter());
        else Complete();
    }

    private IEnumerator<Wait> AnimateCounter()
    {
        var start = _currentValue;
        for (var elapsed = 0f; elapsed < CountDuration; elapsed += App.Clock.Delta)
        {
            var value = start + elapsed / CountDuration * (EndValue - start);
            CounterValue = (int)(EndValue > start ? MathF.Ceiling(value) : MathF.Floor(value));
            yield return Wait.Frame;
        }
        Complete();
    }

    public virtual void Complete()
    {
        _animationRoutine?.Stop();
        CounterValue = EndValue;
        var callback = _callback;
        _callback = null;
        callback?.Invoke();
    }
}
