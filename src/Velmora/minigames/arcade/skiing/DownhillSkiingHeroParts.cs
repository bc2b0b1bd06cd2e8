/*
 * Gives the skier its pictures, tracks, snow spray, sounds and tap input as separate components
 * that hold no references to one another. Other code calls their public methods, while the end of
 * the spray and the check for taps run in their own frame updates. Tracks are laid by Attach and
 * ended by DetachActive, and the gliding sound must be started before its pitch or volume can
 * change.
 */
namespace Velmora;

/// <summary>Pictures of the skier and their colliders.</summary>
public sealed class DownhillSkiingHeroGraphic : Component
{
    internal Node _leftFace = null!,
        _rightFace = null!,
        _frontFace = null!,
        _crashFace = null!,
        _cheerFace = null!;

    private Node? _activeFace;
    private Collider[] _colliders = [];

    public bool IsColliderActive { get; private set; } = true;

    protected override void OnCreate()
    {
        // Nothing is switched on here, so the front face has to be the visible one at the start.
        _activeFace = _frontFace;
        Node[] faces = [_leftFace, _rightFace, _frontFace];
        _colliders = [.. faces.Select(face => face.FindChild<Collider>(true)).OfType<Collider>()];
        ToggleCollider(false);
    }

    public void SetHeroAvatarFace(Node face)
    {
        if (face == _activeFace)
            return;
        if (_activeFace != null)
            _activeFace.On = false;
        _activeFace = face;
        face.On = true;
    }

    public void SetFaceFront() => SetHeroAvatarFace(_frontFace);

    public void SetFaceLeft() => SetHeroAvatarFace(_leftFace);

    public void SetFaceRight() => SetHeroAvatarFace(_rightFace);

    public void SetFaceCrash() => SetHeroAvatarFace(_crashFace);

    public void SetFaceCheer() => SetHeroAvatarFace(_cheerFace);

    public void ToggleCollider(bool active)
    {
        // With fewer than three colliders found, the call changes nothing and IsColliderActive
        // keeps its initial true.
        if (_colliders.Length < 3)
            return;
        IsColliderActive = active;
        foreach (var collider in _colliders)
            collider.Enabled = active;
    }
}

/// <summary>The two ski tracks in the snow. They stay for the whole run.</summary>
public sealed class DownhillSkiingHeroTrail : Component
{
    private const float Forever = 3600,
        Width = 15,
        SkisApart = 64;
    private static readonly Rgba Fresh = "#A5D3FB",
        Slowed = "#8FB4E8",
        Old = "#BBDDF8";

    private readonly List<Trail> _oldHeroTrails = [];
    private Trail[] _activeTrail = [];

    /// <summary>
    /// End a current pair with DetachActive first. The array is overwritten here, and a pair still
    /// in it would go on emitting out of reach of the other methods.
    /// </summary>
    public void Attach(MG_DownhillSkiing.StatusEffect status)
    {
        var slowed = status == MG_DownhillSkiing.StatusEffect.Slow;
        _activeTrail = [Ski(-1), Ski(1)];

        Trail Ski(int side)
        {
            // Each ski is half the gap from the centre: side -1 gives x = -32 and side 1 gives x =
            // 32.
            var trail = new Node("Track", Node) { Position = new(side * SkisApart / 2, 0) }.Add<Trail>();
            (trail.Life, trail.Order) = (Forever, SlopeOrder.Tracks);
            trail.StartWidth = trail.EndWidth = slowed ? 2 * Width : Width;
            trail.StartColor = trail.EndColor = slowed ? Slowed : Fresh;
            return trail;
        }
    }

    /// <summary>Ends the current tracks. They stay in the snow.</summary>
    public void DetachActive()
    {
        foreach (var trail in _activeTrail)
        {
            trail.Emitting = false;
            // Moving the track from the skier to the skier's parent, with its place kept, stops it
            // from travelling along. This needs a DownhillSkiingHero above this node.
            trail.Node.SetParent(Node.FindParent<DownhillSkiingHero>()!.Node.Parent, Keep.Place);
            _oldHeroTrails.Add(trail);
        }
        _activeTrail = [];
    }

    /// <summary>Fades all tracks at the end of a run.</summary>
    public void DetachAll()
    {
        // Puts the current pair into the old list first, so that the loop recolours it too.
        DetachActive();
        foreach (var trail in _oldHeroTrails)
            trail.StartColor = trail.EndColor = Old;
        _oldHeroTrails.Clear();
    }

    /// <summary>
    /// Keeps each track's own alpha and replaces the rest of its colour. Detached tracks are no
    /// longer in the array and stay as they are.
    /// </summary>
    public void SetActiveTrailColor(Rgba color)
    {
        foreach (var trail in _activeTrail)
            trail.StartColor = trail.EndColor = color.WithAlpha(trail.StartColor.A);
    }
}

/// <summary>Snow that sprays in turns and while stopping, away from the skier's direction.</summary>
public sealed class DownhillSkiingHeroPuffs : Component
{
    internal Emitter _right = null!,
        _left = null!;

    private Emitter? _active;
    private double _until;

    /// <summary>Seconds.</summary>
    public float Duration => 0.4f;

    /// <param name="tint">Colour of the item on the ground; null for snow.</param>
    public void Emit(bool isHeadingLeft, Rgba? tint = null)
    {
        // Switches off the previous side, so that a quick change of direction does not leave both
        // emitters playing.
        StopEmission();
        _active = isHeadingLeft ? _left : _right;
        _active.Color = tint ?? Rgba.White;
        _active.Playing = true;
        _active.Burst(5);
        // Each call sets a new deadline: an Emit at time 10 ends on the first frame at or after
        // 10.4.
        _until = App.Clock.Time + Duration;
    }

    public void StopEmission()
    {
        if (_active != null)
            _active.Playing = false;
        _active = null;
    }

    protected override void OnFrame()
    {
        if (_active != null && App.Clock.Time >= _until)
            StopEmission();
    }
}

/// <summary>Sounds of the skier. The gliding sound rises with the speed.</summary>
public sealed class DownhillSkiingHeroSounds : Component
{
    private const float Volume = 0.5f,
        Fade = 3,
        BasePitch = -1;

    [Inject]
    private readonly ConfigurableMinigameAssetManager _assetManager = null!;

    [Inject]
    private readonly IMiniGameSoundManager _soundManager = null!;

    private readonly ModSound _skiingSound = new("skiGlide"),
        _changeDirectionSound = new("skiTurn"),
        _hitObstacleSound = new("skiCrash"),
        _deathSound = new("skiVanish"),
        _reincarnateSound = new("skiReturn"),
        _celebrationSound = new("skiJump");

    private Voice? _ambientSoundSource;
    private Tween? _activeVolumeFadeTween;

    /// <summary>
    /// ProcessConfig loads what is listed here, so a new sound must be added to this array as well.
    /// </summary>
    internal ModSound[] All => [_skiingSound, _changeDirectionSound, _hitObstacleSound, _deathSound, _reincarnateSound, _celebrationSound];

    public Task ProcessConfig() => Task.WhenAll(All.Select(_assetManager.LoadAudioClip));

    public void PlayAmbientSkiingSound()
    {
        // A voice that is still held, as after a fade-out, is reused so that two loops do not
        // overlap. It restarts from silence.
        _ambientSoundSource ??= _soundManager.PlaySound(_skiingSound, BasePitch, loop: true);
        if (_ambientSoundSource is { } source)
            source.Volume = 0;
        FadeTo(Volume);
    }

    /// <param name="delta">Speed, where 2 is top speed.</param>
    public void UpdateSkiingSoundPitch(float delta)
    {
        if (_ambientSoundSource is { } source)
            source.Pitch = BasePitch - delta;
    }

    public void FadeOutAmbientSkiingSound() => FadeTo(0);

    /// <summary>
    /// Kills the running fade first, since two tweens would both write the volume. A fade to zero
    /// leaves the loop playing silently until StopAmbientSkiingSound.
    /// </summary>
    private void FadeTo(float volume)
    {
        _activeVolumeFadeTween?.Kill();
        if (_ambientSoundSource is { } source)
            _activeVolumeFadeTween = TweenExtensions.Value(this, () => source.Volume, v => source.Volume = v, volume, Fade);
    }

    public void StopAmbientSkiingSound()
    {
        // The fade ends first, so that it does not write to a stopped voice. Clearing the field
        // lets the next start request a new one.
        _activeVolumeFadeTween?.Kill();
        _ambientSoundSource?.Stop();
        _ambientSoundSource = null;
    }

    public void PlayHitObstacleSFX() => _soundManager.PlaySound(_hitObstacleSound);

    public void PlayChangeDirectionSFX() => _soundManager.PlaySound(_changeDirectionSound);

    public void PlayRespawnSequenceDeathSFX() => _soundManager.PlaySound(_deathSound);

    public void PlayRespawnSequenceReincarnateSFX() => _soundManager.PlaySound(_reincarnateSound);

    public void PlayCelebrationSFX() => _soundManager.PlaySound(_celebrationSound);

    protected override void OnHide() => StopAmbientSkiingSound();
}

/// <summary>Reports taps on the slope, which turn the skier.</summary>
public sealed class DownhillSkiingHeroControls : Component
{
    private Action? _tapped;

    public DownhillSkiingHeroControls SetOnSingleFingerTapAction(Action action)
    {
        _tapped = action;
        return this;
    }

    protected override void OnFrame()
    {
        var touches = App.Host.Pointers.Touches;
        // Looks at the first touch alone and just in its Began phase, so a held finger reports one
        // tap.
        if (touches.Count == 0 || touches[0] is not { Phase: TouchPhase.Began } touch)
            return;
        if (!HitTest.OverInterface(PointerSystem.ToWorld(touch.Position)))
            _tapped?.Invoke();
    }

    /// <summary>
    /// The action must be set again after hiding; until then taps do nothing.
    /// </summary>
    protected override void OnHide() => _tapped = null;
}
