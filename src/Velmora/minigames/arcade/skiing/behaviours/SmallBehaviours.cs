namespace Velmora;

/// <summary>Plays an animation when the item comes into view, is hit or is passed.</summary>
public sealed class OB_DoAnimation : AObstacleBehaviour
{
    internal Node _target = null!;

    /// <summary>Starts the animation. An endless one loops. It may only use the node that it is given.</summary>
    internal Func<Node, Tween> _movement = null!;

    /// <summary>Seconds. With a range, each run draws a random delay, so that items do not move in step.</summary>
    public Span _animationStartDelay;

    private Tween? _playing;

    protected override void OnRunBehaviour(IObstacleBehaviour.ActivationTrigger trigger)
    {
        _playing?.Kill();
        _playing = _movement(_target).Delay(_animationStartDelay.Draw());
    }

    protected override void OnStopBehaviour() => _playing?.Kill();
}

public sealed class OB_MakeASound : AObstacleBehaviour
{
    internal string _modSoundKey = "";

    /// <summary>Seconds.</summary>
    public float delay;

    private ModSound _modSound = null!;
    private Routine? _activeRoutine;

    public override async Task ProcessConfig()
    {
        _modSound = new(_modSoundKey);
        await _assetManager.LoadAudioClip(_modSound);
        await base.ProcessConfig();
    }

    protected override void OnRunBehaviour(IObstacleBehaviour.ActivationTrigger trigger) => _activeRoutine = Run(MakeASoundRoutine());

    private IEnumerator<Wait> MakeASoundRoutine()
    {
        if (delay > 0)
            yield return Wait.Seconds(delay);
        _soundManager.PlaySound(_modSound);
    }

    protected override void OnStopBehaviour() => _activeRoutine?.Stop();
}

/// <summary>Emits its particles once.</summary>
public sealed class OB_ShowEffects : AObstacleBehaviour
{
    internal Emitter _particles = null!;
    internal int _count = 12;

    protected override void OnRunBehaviour(IObstacleBehaviour.ActivationTrigger trigger) => _particles.Burst(_count);
}

/// <summary>Gives the particles the colours that the player chose for the item.</summary>
public sealed class OB_ColorSync : AObstacleBehaviour
{
    internal Emitter[] _fxParticles = [];
    internal Graphic[] _referenceRenderers = [];

    protected override void OnRunBehaviour(IObstacleBehaviour.ActivationTrigger trigger)
    {
        foreach (var (effect, reference) in _fxParticles.Zip(_referenceRenderers))
            effect.Color = reference.Color.WithAlpha(effect.Color.A);
    }
}

/// <summary>
/// Switches between two colliders, because a slanted item blocks different areas for skiers from the left and from the right.
/// </summary>
public sealed class OB_SwitchCollider : AObstacleBehaviour
{
    /// <summary>Mirrored when the item looks to the left.</summary>
    internal Node _flipTarget = null!;
    internal Collider _leftHeadingCollider = null!,
        _rightHeadingCollider = null!;

    private bool _isHeadingLeft;

    public override Task ProcessConfig()
    {
        _isHeadingLeft = _flipTarget.Scale.X < 0;
        Switch(_isHeadingLeft);
        return base.ProcessConfig();
    }

    protected override void OnRunBehaviour(IObstacleBehaviour.ActivationTrigger trigger) { }

    protected override void OnStep()
    {
        if (IsRunning && _hero != null)
            Switch(_hero.IsHeadingLeft == _isHeadingLeft);
    }

    private void Switch(bool left) => (_leftHeadingCollider.Enabled, _rightHeadingCollider.Enabled) = (left, !left);

    protected override void OnStopBehaviour() => _leftHeadingCollider.Enabled = _rightHeadingCollider.Enabled = false;
}
