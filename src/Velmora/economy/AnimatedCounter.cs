using System.Numerics;

namespace Velmora;

/// <summary>
/// A number that counts up or down to a new value. With an <see cref="AnimationRoot"/>, small pictures fly there first.
/// </summary>
public class AnimatedCounter : Component
{
    protected const float CountTime = 1.2f,
        CountDelay = 1;
    private const float TravelTime = 0.5f;
    private const int MaxWaves = 4;

    private readonly List<SpritePicture> _icons = [];
    private IDisposable? _countStart,
        _end;
    private Routine? _count;
    private Action? _callback;
    private int _uncounted;

    public Label CounterText { get; set; } = null!;

    /// <summary>Key of the picture that flies.</summary>
    public string ParticleGraphic { get; set; } = "";
    public int ParticleCount { get; set; } = 10;

    /// <summary>Where the pictures land: the first canvas below the counter. When null, the number only counts.</summary>
    public Node? AnimationRoot { get; private set; }

    public int StartValue { get; private set; }
    public int CurrentValue { get; private set; }

    /// <summary>The value that is shown after all animations.</summary>
    public int EndValue { get; set; }

    protected bool Animating { get; private set; }

    /// <summary>Setting it shows the value at once, without changing <see cref="EndValue"/>.</summary>
    public int CounterValue
    {
        get => CurrentValue;
        set
        {
            CurrentValue = value;
            UpdateCounter(value);
        }
    }

    protected override void OnCreate() =>
        AnimationRoot = Node.Children.Select(child => child.FindChild<CanvasLayer>(true)).FirstOrDefault(layer => layer != null)?.Node;

    // A hidden counter does not animate, so it shows its end value when it appears again.
    protected override void OnHide()
    {
        _callback = null;
        Complete();
    }

    public void SetCountTextImmediate(int value)
    {
        _count?.Stop();
        EndValue = value;
        CounterValue = value;
    }

    protected virtual void UpdateCounter(int value) => CounterText.Text = VelmoraPrefs.FormatScoreForDisplay(value);

    /// <summary>Adds the amount to the counter, after the pictures have flown if there are any.</summary>
    /// <param name="origin">Where they start, in world coordinates.</param>
    /// <param name="counts">False when the caller changes the number itself.</param>
    public void Animate(int delta, Vector2 origin = default, Action? completed = null, bool counts = true)
    {
        if (delta == 0 || !Node.OnInTree)
        {
            if (delta != 0)
                SetCountTextImmediate(EndValue + delta);
            completed?.Invoke();
            return;
        }
        Animating = true;
        _callback += completed;
        if (AnimationRoot == null)
        {
            StartCount(delta, CountTime);
            EndAfter(CountTime);
            return;
        }
        if (counts)
            CountLater(delta);
        var step = TravelTime / Math.Clamp(delta, 1, MaxWaves);
        EndAfter(step + MathF.Max(Launch(delta, step, origin), CountTime) + CountDelay);
    }

    private void CountLater(int delta)
    {
        // Combine it with an award that is still flying.
        _uncounted += delta;
        _countStart?.Dispose();
        _countStart = App.Timers.After(
            CountDelay,
            () =>
            {
                var all = _uncounted;
                _uncounted = 0;
                StartCount(all, CountTime);
            }
        );
    }

    private void EndAfter(float seconds)
    {
        _end?.Dispose();
        _end = App.Timers.After(seconds, CompleteAnimation);
    }

    protected void StartCount(int delta, float duration)
    {
        _count?.Stop();
        _count = Run(AnimateCounter(delta, duration));
    }

    /// <summary>Counts up by one step per frame.</summary>
    protected virtual IEnumerator<Wait> AnimateCounter(int delta, float duration)
    {
        StartValue = CurrentValue;
        EndValue += delta;
        for (var elapsed = 0f; elapsed < duration && Animating; elapsed += App.Clock.Delta)
        {
            var value = StartValue + elapsed / duration * (EndValue - StartValue);
            CounterValue = (int)(EndValue > StartValue ? MathF.Ceiling(value) : MathF.Floor(value));
            yield return Wait.Frame;
        }
        CounterValue = EndValue;
    }

    /// <summary>Launches the pictures one by one. Returns the seconds until the last one starts.</summary>
    private float Launch(int delta, float step, Vector2 origin)
    {
        while (_icons.Count < ParticleCount)
        {
            var icon = AnimationRoot!.Sprite(ParticleGraphic, 0, 0, 40, 40);
            icon.Node.On = false;
            _icons.Add(icon);
        }
        var delay = 0f;
        foreach (var icon in _icons.Take(delta))
        {
            Fly(icon, origin, delay);
            delay += step * Random.Shared.NextSingle();
        }
        return delay;
    }

    private void Fly(SpritePicture icon, Vector2 origin, float delay)
    {
        var node = icon.Node;
        Tweens.KillAll(node);
        icon.Color = Rgba.White.WithAlpha(0);
        node.On = true;
        node.WorldPosition = origin;
        node.Scale = new(3);
        icon.FadeTo(1, 0.25f).Delay(delay);
        node.MoveBy(new Vector2(Random.Shared.NextSingle() - 0.5f, Random.Shared.NextSingle() - 0.5f) * 200, 0.5f)
            .Delay(delay)
            .Ease(Ease.OutBack)
            .OnEnd(() => node.MoveWorldTo(AnimationRoot!.WorldPosition, TravelTime).Ease(Ease.InSine).OnEnd(OnLanded));
        node.ScaleTo(1, 0.5f).Delay(delay + 0.5f).Ease(Ease.InCubic);
        icon.FadeTo(0, 0.1f).Delay(delay + 0.5f + TravelTime).OnEnd(() => node.On = false);
    }

    /// <summary>Called when one of the pictures arrives.</summary>
    protected virtual void OnLanded() { }

    /// <summary>Stops all animations and shows the end value.</summary>
    public virtual void Complete()
    {
        _countStart?.Dispose();
        _count?.Stop();
        EndValue += _uncounted;
        _uncounted = 0;
        CounterValue = EndValue;
        CompleteAnimation();
    }

    private void CompleteAnimation()
    {
        _end?.Dispose();
        Animating = false;
        foreach (var icon in _icons)
        {
            Tweens.KillAll(icon.Node);
            icon.Node.On = false;
        }
        var callback = _callback;
        _callback = null;
        callback?.Invoke();
    }
}
