namespace Velmora;

/// <summary>A movement that what happened sets off: coming into sight, being hit or being passed.</summary>
public sealed class OB_DoAnimation : AObstacleBehaviour
{
    internal Node _target = null!;

    /// <summary>Starts it anew each time; an endless one loops. It may only use the node that it is given.</summary>
    internal Func<Node, Tween> _movement = null!;

    /// <summary>Seconds; with a range each run draws its own, so that not everybody nods at once.</summary>
    public Span _animationStartDelay;

    private Tween? _playing;

    protected override void OnRunBehaviour(IObstacleBehaviour.ActivationTrigger trigger)
    {
        _playing?.Kill();
        _playing = _movement(_target).Delay(_animationStartDelay.Draw());
    }

    protected override void OnStopBehaviour() => _playing?.Kill();
}

/// <summary>Says something.</summary>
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

/// <summary>Throws its pieces once.</summary>
public sealed class OB_ShowEffects : AObstacleBehaviour
{
    internal Emitter _particles = null!;
    internal int _count = 12;

    protected override void OnRunBehaviour(IObstacleBehaviour.ActivationTrigger trigger) => _particles.Burst(_count);
}

/// <summary>Its pieces take the colours that the player chose for the thing.</summary>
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

/// <summary>A thing that stands aslant is met elsewhere by who comes from the left than by who comes from the right.</summary>
public sealed class OB_SwitchCollider : AObstacleBehaviour
{
    /// <summary>Looks to the left when it is mirrored.</summary>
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
