/*
 * Turns joystick input into velocity and spin, fires at hazards on a timer and settles what
 * happens when a hazard touches the hero. The game controller calls ProcessInput in its steps of
 * play, while OnStep runs the countdowns and shoots through the bullet manager. The shot powers
 * are countdowns that the shooting code reads, and the shield is a node that is on or off. Build
 * makes the nodes, but the links to the managers are set from outside, and ProcessConfig must
 * finish before input has an effect. Losing the last life calls the controller, which calls
 * PlayerLose in return.
 */
using System.Numerics;

namespace Velmora;

/// <summary>Start of the hero's trail inside its art. The trail is as wide as the node is high.</summary>
public sealed class TrailLocator : Component;

/// <summary>The hero, steered by the joystick. From the first movement on it fires at the closest hazard by itself.</summary>
public sealed class ArcadeSurvivorHero : DressedMinigameAsset<ArcadeSurvivorHeroConfig>
{
    private const float _spreadShotDuration = 5,
        _spreadShotAngle = 15,
        _pierceShotDuration = 5;
    /// <summary>
    /// The multiplier raises the rate from 3 to 9 shots per second, so the pause between shots
    /// falls from 1/3 s to 1/9 s.
    /// </summary>
    private const float _rapidShotDuration = 5,
        _rapidShotMultiplier = 3,
        _bulletsPerSecond = 3;

    /// <summary>Units per step at full speed. Hazards are slower in the first minutes.</summary>
    private const float _thrustSpeed = 8;

    /// <summary>Turning speed, as a multiple of the remaining angle per second.</summary>
    private const float _rotationSpeed = 13;

    private const float _invulnerabilityTime = 3,
        _flickerRate = 0.1f,
        FlickerAlpha = 0.15f;

    /// <summary>
    /// Hazards in front of the hero are aimed at first: within this distance, and with at least this cosine of the angle.
    /// </summary>
    private const float TargetingReach = 460,
        TargetingWidth = 0.8f;

    private const float Size = 156,
        Hull = 92,
        Heavy = 1000;

    [Inject]
    private readonly ConfigurableMinigameAssetManager _assetManager = null!;

    private OpacityGroup _look = null!;
    private Collider _heroCollider = null!;
    private SpritePicture _shieldRenderer = null!;
    private float _bulletTimer,
        _rapidShotTimer,
        _spreadShotTimer,
        _pierceShotTimer,
        _invulnerableTimer,
        _flickerTimer;
    /// <summary>
    /// _setupDone blocks input while assets load. _shooting is set by the first movement and stays
    /// set, so the hero goes on firing when it stops.
    /// </summary>
    private bool _setupDone,
        _shooting;

    internal MG_ArcadeSurvivor _controller = null!;
    internal ArcadeSurvivorBulletManager _bulletPool = null!;
    internal ArcadeSurvivorHazardManager _hazards = null!;
    internal ArcadeSurvivorLifeCounter _lifeCounter = null!;
    internal ArcadeSurvivorBombPower _bombPower = null!;

    public Body Body => Node.Get<Body>()!;
    public ConfigurableMinigameAsset? SpawnedArtAsset => _artContainer.Art;
    public bool Shielded => _shieldRenderer.Node.On;
    public bool Invulnerable => _invulnerableTimer > 0;

    // ---- before play

    public override async Task ProcessConfig()
    {
        _setupDone = false;
        await _artContainer.Show(config!.ArtAssetInfo);
        // Missing art is only logged. The hero can still be played, but SetupTrail will then do
        // nothing.
        if (SpawnedArtAsset == null)
            Log.Error($"Hero.SetupWithConfig failed to load asset {config.ArtAssetInfo?.key}");
        await Task.WhenAll(
            (config._heroProjectileFiredSound ?? [])
                .Concat([config._heroShieldActivateSound, config._heroShieldHitSound, config._heroDamagedSound])
                .Select(_assetManager.LoadAudioClip)
        );
        _setupDone = true;
        await base.ProcessConfig();
    }

    /// <summary>
    /// Must run after ProcessConfig, because the trail is attached to a locator inside the loaded
    /// art.
    /// </summary>
    public async Task SetupTrail(ConfigurableMinigameAssetInfo? trailFxInfo)
    {
        if (SpawnedArtAsset is not { } art || trailFxInfo == null)
            return;
        if (art.Node.FindChild<TrailLocator>(true) is not { } locator)
        {
            // A player's own picture gets no trail. It stays upright in every direction.
            art.Node.GetOrAdd<ArcadeSurvivorSpriteController>();
            return;
        }
        if (await _assetManager.Create<AdvancedTrailFx>(trailFxInfo, locator.Node).StretchToFillParent().Submit() == null)
            Log.Error($"Hero.AttachTrail failed to load asset {trailFxInfo.key}");
    }

    // ---- every step

    protected override void OnStep()
    {
        var dt = App.Clock.StepDelta;
        // Stands before the guard, so that the protection also runs out while the hero is not
        // shooting.
        CheckInvulnerabilityTimer(dt);
        if (!_shooting || !_controller.CoreGameLoopRunning)
            return;
        // Shoots before the two timers below go down, so a shot in this step still sees their old
        // values. The rapid-shot timer is counted down inside the call.
        CheckBulletTimer(dt);
        _spreadShotTimer -= dt;
        _pierceShotTimer -= dt;
    }

    /// <param name="inputVector">Direction and speed. At length 1 the hero flies at full speed.</param>
    public void ProcessInput(Vector2 inputVector)
    {
        if (!_setupDone)
            return;
        var dt = App.Clock.StepDelta;
        // No input stops flight and turning at once. It returns before _shooting is set, so a
        // resting hero does not open fire.
        if (inputVector == default)
        {
            (Body.Velocity, Body.Spin) = (default, 0);
            return;
        }
        _shooting = true;
        // The remainder lies between -180 and 180, which gives the shorter way round. From -170 to
        // 170 degrees the difference is 340, which becomes -20.
        var turn = MathF.IEEERemainder(MathF.Atan2(inputVector.Y, inputVector.X) * 180 / MathF.PI - Node.Angle, 360);
        // Spin is in degrees per second, hence the division by dt. With a step of 0.02 s the share
        // is 0.26, so 90 remaining degrees shrink by 23.4 in this step. The minimum keeps a long
        // step from turning past the target.
        Body.Spin = turn * MathF.Min(1, dt * _rotationSpeed) / dt;
        // The hero glides along the edge of the level.
        var place = Body.Place;
        // Clamps the target position and not the speed, so only the part of the movement that
        // leads out of the level is lost. Full input covers 8 units per step, or 400 per second at
        // 0.02 s.
        Body.Velocity = (PlayerBounds.Clamp(place + inputVector * _thrustSpeed) - place) / dt;
    }

    private void CheckInvulnerabilityTimer(float dt)
    {
        if (_invulnerableTimer <= 0)
            return;
        _invulnerableTimer -= dt;
        // Hazards pass through an invulnerable hero.
        _heroCollider.Trigger = Invulnerable;
        _flickerTimer -= dt;
        // The step in which the time runs out must restore the alpha, because later steps return
        // at the top.
        if (!Invulnerable)
        {
            _look.Alpha = 1;
        }
        else if (_flickerTimer <= 0)
        {
            // Switches between full and faint. A hit sets the flicker timer to 0, so the hero
            // turns faint in the first step that follows.
            _look.Alpha = _look.Alpha < 1 ? 1 : FlickerAlpha;
            _flickerTimer = _flickerRate;
        }
    }

    private void CheckBulletTimer(float dt)
    {
        _bulletTimer += dt;
        var rate = _bulletsPerSecond;
        if (_rapidShotTimer > 0)
        {
            _rapidShotTimer -= dt;
            rate *= _rapidShotMultiplier;
        }
        // With steps of 0.02 s a shot comes after 17 steps (0.34 s), or after 6 (0.12 s) with
        // rapid shot. The excess is dropped when the timer returns to 0.
        if (_bulletTimer <= 1 / rate)
            return;
        _bulletTimer = 0;
        ShootBullet(ValidateTarget());
    }

    /// <summary>The closest hazard in front of the hero, or else the closest of all.</summary>
    private ArcadeSurvivorHazard? ValidateTarget()
    {
        var (sin, cos) = MathF.SinCos(Node.Angle * MathF.PI / 180);
        var facing = new Vector2(cos, sin);
        // A cosine of 0.8 allows about 37 degrees to either side. A hazard exactly at the hero's
        // position has no direction: the comparison with NaN fails, and the second search finds
        // it.
        return _hazards.Closest(Body.Place, TargetingReach, offset => Vector2.Dot(Vector2.Normalize(offset), facing) > TargetingWidth)
            ?? _hazards.Closest(Body.Place);
    }

    private void ShootBullet(ArcadeSurvivorHazard? target)
    {
        var origin = Body.Place;
        var offset = target == null ? default : target.Body.Place - origin;
        // Without a target, or with one at the same position, the shot goes where the hero faces.
        var angle = offset == default ? Node.Angle : MathF.Atan2(offset.Y, offset.X) * 180 / MathF.PI;
        var pierces = _pierceShotTimer > 0;
        _bulletPool.FireBullet(origin, angle, pierces, target);
        _controller.PlayOneOf(config!._heroProjectileFiredSound);
        if (_spreadShotTimer <= 0)
            return;
        // The side shots get no target. For a shot at 90 degrees they fly at 75 and 105.
        _bulletPool.FireBullet(origin, angle - _spreadShotAngle, pierces, null);
        _bulletPool.FireBullet(origin, angle + _spreadShotAngle, pierces, null);
    }

    // ---- hits

    protected override void OnCreate() =>
        Body.Hit += meeting =>
        {
            // A hazard's collider sits on its child node Hull, so the hazard is looked up among
            // the parents. Contact with other things is ignored.
            if (meeting.Other.Node.FindParent<ArcadeSurvivorHazard>() is { } hazard)
                Meet(hazard);
        };

    private void Meet(ArcadeSurvivorHazard hazard)
    {
        if (!_controller.CoreGameLoopRunning)
            return;
        // Touching the hero costs the hazard one hit point, even if the hero is shielded or
        // invulnerable.
        _hazards.DamageHazard(hazard);
        if (Invulnerable)
            return;
        (_invulnerableTimer, _flickerTimer) = (_invulnerabilityTime, 0);
        // The shield takes the hit instead of a life. The invulnerable time has already started
        // above, so the hazard that broke the shield cannot take a life right after it.
        if (Shielded)
        {
            _shieldRenderer.Node.On = false;
            _controller.PlaySound(config!._heroShieldHitSound);
            return;
        }
        _controller.PlaySound(config!._heroDamagedSound);
        _controller._gameCamera.Shake(0.3f, 9);
        _lifeCounter.LivesRemaining--;
        if (_lifeCounter.LivesRemaining < 1)
            _controller.EndSequence();
    }

    // ---- powers

    /// <summary>Has no effect while another shield is active.</summary>
    public void ActivateShield()
    {
        if (Shielded)
            return;
        _shieldRenderer.Node.On = true;
        _shieldRenderer.Node.ScaleTo(1, 0.3f).From(new(0.3f)).Ease(Ease.OutBack);
        _controller.PlaySound(config!._heroShieldActivateSound);
    }

    // Each pickup restarts its timer. The times do not add up.
    public void ActivateRapidShot() => _rapidShotTimer = _rapidShotDuration;

    public void ActivateSpreadShot() => _spreadShotTimer = _spreadShotDuration;

    public void ActivatePierceShot() => _pierceShotTimer = _pierceShotDuration;

    public void ActivateBomb() => _bombPower.ActivateBomb(Body.Place);

    /// <summary>
    /// Called by the controller when the round ends. Switching the node off hides the hero, so the
    /// explosion comes from the shared effects.
    /// </summary>
    public void PlayerLose()
    {
        _controller.PlaySound("bomb");
        _hazards.Effects.Explode(Body.Place, large: true);
        Node.On = false;
    }

    // ---- the scene

    internal static ArcadeSurvivorHero Build(Node world)
    {
        // Angle 0 points along +X, so the hero starts facing up.
        var node = new Node("Hero", world) { Angle = 90 };
        node.Box.Size = new(Size);
        var hero = node.Add<ArcadeSurvivorHero>();
        var body = node.Add<Body>();
        (body.Kind, body.Mass) = (BodyKind.Free, Heavy);
        // The collider has a node of its own, so that its circle can be smaller than the art.
        var hull = new Node("Hull", node);
        hull.Box.Size = new(Hull);
        hero._heroCollider = hull.Add<Collider>();
        (hero._heroCollider.Form, hero._heroCollider.Friction) = (ColliderForm.Circle, 0);
        var art = node.Fill("Art");
        // The group covers only the art. The shield is a sibling and does not flicker with it.
        hero._look = art.Add<OpacityGroup>();
        hero._artContainer = art.Add<ArtSlot>();
        hero._shieldRenderer = node.Fill("Shield", -28).Add<SpritePicture>();
        (hero._shieldRenderer.Key, hero._shieldRenderer.Hits) = ("survivor/shield", false);
        hero._shieldRenderer.Node.On = false;
        return hero;
    }
}
