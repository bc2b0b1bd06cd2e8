namespace Engine;

/// <summary>Ways in which a thing moves, by name: "OnHit", "Collected". One at a time.</summary>
public sealed class AnimationStates : Component
{
    private readonly Dictionary<string, Func<Tween>> _states = [];
    private Tween? _playing;

    /// <summary>The state that was played last, until it is stopped.</summary>
    public string? Now { get; private set; }

    /// <param name="animation">Starts the movement anew each time; an endless one loops.</param>
    public AnimationStates With(string state, Func<Tween> animation)
    {
        _states[state] = animation;
        return this;
    }

    /// <summary>Plays a state from its start in place of the present one; none when there is no such state.</summary>
    public Tween? Play(string state)
    {
        Stop();
        if (!_states.TryGetValue(state, out var animation))
            return null;
        Now = state;
        return _playing = animation();
    }

    /// <summary>Everything stays as it is at this moment.</summary>
    public void Stop()
    {
        _playing?.Kill();
        (_playing, Now) = (null, null);
    }

    protected override void OnDestroy() => Stop();
}
