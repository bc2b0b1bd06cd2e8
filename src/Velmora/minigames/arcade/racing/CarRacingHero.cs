/*
 * Drives a race car through its physics body and shows it with trails, smoke and sounds. The game
 * controller calls Setup before the race and UpdateCar in each driving step, which takes the
 * surface for the current status and sets spin, velocity, drag and engine push. Contacts arrive
 * through body events: items change the status for a time, and solid hits cut the throttle and
 * start a timed turn back to the road. The controller decides whether a solid hit counts, and then
 * calls back for the crash animation. Build assembles the node tree with physics off, and
 * ProcessConfig turns it on.
 */
using System.Numerics;

namespace Velmora;

/// <summary>
/// The car. It drives by itself, and the player only steers it. Its grip depends on the last item that it drove over. It has a body only
/// in a race, and turns around in icons.
/// </summary>
public sealed class CarRacingHero : ConfigurableMinigameAsset<CarRacingHeroConfig>, IMultiTintable, IHasWorkspaceItem
{
    public const string StockKey = "CarRacingHero_Car001";

    /// <summary>
    /// The throttle runs from 0 to 1. A solid hit sets it to ThrottleAfterHit, and lasting contact
    /// lowers it to MinThrottle, so that some engine force remains.
    /// </summary>
    private const float MinThrottle = 0.1f,
        ThrottleAfterHit = 0.25f,
        EngineVolume = 0.5f,
        DriftVolume = 0.5f,
        DriftFade = 0.25f;

    /// <summary>Sine of the angle between the car's heading and its movement from which it skids.</summary>
    private const float SkidAngle = 0.5f;

    /// <summary>
    /// After a crash the car turns towards the road if it is off by more than RecoveryAngle degrees: at this speed in degrees per second, and
    /// for this many seconds.
    /// </summary>
    private const float RecoverySpeed = 120,
        RecoveryTime = 0.8f,
        RecoveryAngle = 100;

    private const float HitPush = 1000,
        IconSpin = 180,
        IconShare = 0.88f;

    [Inject]
    private readonly IMiniGameSoundManager _soundManager = null!;

    [Inject]
    private readonly ConfigurableMinigameAssetManager _assetManager = null!;

    private Node _lamps = null!,
        _artParent = null!,
        _hero = null!,
        _shadow = null!;
    /// <summary>
    /// Both sizes are shares of the node's width. FitCollider blends them by the heading.
    /// </summary>
    private ColliderSize _colliderSize = null!;
    private Trail[] _skidTrails = [];
    private Trail _boostTrail = null!;
    private Emitter _smokeTrail = null!,
        _sparks = null!;
    private GraphicSet[] _tintTargets = [];
    private Voice? _engineAudioSource,
        _driftAudioSource;
    private MG_CarRacing? _gameController;
    private Action? _onCrossFinishLine;
    /// <summary>
    /// The throttle scales both engine force and engine volume. The second field holds the seconds
    /// of recovery that are left after a solid hit.
    /// </summary>
    private float _throttle,
        _recovering;
    /// <summary>
    /// The solid node that was hit last, or null. While it is set, the throttle falls instead of
    /// rising.
    /// </summary>
    private Node? _currentCollision;
    /// <summary>
    /// The first flag is set by the first UpdateCar, so contacts before the car drives have no
    /// effect. The second lets ShowSkid act on the drift sound just when skidding starts or ends.
    /// </summary>
    private bool _gameIsRunning,
        _wasSkidding;
    private TrackItem.StatusEffect _status;
    /// <summary>
    /// Ends the current status. It must be disposed before a new status begins, or it would cut
    /// that one short.
    /// </summary>
    private IDisposable? _statusTimer;

    public static ConfigurableMinigameAssetInfo Stock => new() { key = StockKey, configJson = """{"tintColors":["#ED555D","#6BDEF9"]}""" };

    public Body Rigidbody { get; private set; } = null!;
    public Collider Collider { get; private set; } = null!;

    /// <summary>-1 is left, 0 straight on, 1 right.</summary>
    public int LastTurnInput { get; private set; }

    /// <summary>Lights the road in front of the car at night, so that the car stands out.</summary>
    public bool HasLamps
    {
        set => _lamps.On = value;
    }

    /// <summary>
    /// Needs a config. Loading and the asset manifest both read this list, so a sound added here
    /// reaches both.
    /// </summary>
    private ModSound[] Sounds => [config!.engineSound, config.driftSound, config.crashSound, config.oilSlickSound, config.boostSound];

    public bool HasTintTargets => _tintTargets.Length > 0;

    /// <summary>Direction that the car faces.</summary>
    public Vector2 Ahead
    {
        get
        {
            // Angles grow anticlockwise: 0 gives (0, 1), which is up, and 90 gives (-1, 0), which
            // is left. Heading.Of is the inverse.
            var (sin, cos) = MathF.SinCos(Node.Angle * MathF.PI / 180);
            return new(-sin, cos);
        }
    }

    // ---- driving

    /// <summary>Prepares the car for a race.</summary>
    public void Setup(MG_CarRacing gameController, Action onCrossFinishLine)
    {
        (_gameController, _onCrossFinishLine) = (gameController, onCrossFinishLine);
        (_status, _throttle, _recovering) = (TrackItem.StatusEffect.None, 0, 0);
        // The engine loop starts silent, and UpdateCar then sets its volume from the throttle. The
        // voice may be null, so each use checks it.
        _engineAudioSource = _soundManager.PlaySound(config!.engineSound, 1, loop: true);
        if (_engineAudioSource is { } engine)
            engine.Volume = 0;
    }

    /// <summary>Drives the car for one step.</summary>
    public void UpdateCar(int turnInput)
    {
        _gameIsRunning = true;
        // The status selects the surface afresh in each step, so a change of status takes effect
        // in the next step.
        var (surface, seconds) = (_gameController!.GetSurfaceForStatus(_status), App.Clock.StepDelta);
        // Without contact the throttle climbs from 0 to 1 in accelerationTime seconds. In contact
        // it loses 1 per second: from 0.25 it reaches the floor of 0.1 after 0.15 seconds.
        _throttle =
            _currentCollision == null
                ? MathF.Min(1, _throttle + seconds / surface.accelerationTime)
                : MathF.Max(MinThrottle, _throttle - seconds);
        if (_engineAudioSource is { } engine)
            engine.Volume = EngineVolume * _throttle;
        LastTurnInput = turnInput;

        var (velocity, ahead) = (Rigidbody.Velocity, Ahead);
        var aside = Heading.Aside(ahead);
        // The minus sign turns a right input (1) into a clockwise spin. Recovery is added on top,
        // so the player can still steer during it. It also counts its timer down, so call it once
        // per step.
        Rigidbody.Spin = -surface.turnSpeed * turnInput + Recovery(seconds);
        // Speed along the heading, negative when the car rolls backwards.
        var speed = Vector2.Dot(velocity, ahead);
        // The forward part of the velocity is kept and the sideways part is scaled. A
        // skidMultiplier of 0 would make the car grip fully, and 1 would let it slide on
        // unchanged. The factor applies per step and is not scaled by time.
        Rigidbody.Velocity = ahead * speed + aside * (Vector2.Dot(velocity, aside) * surface.skidMultiplier);
        // This uses the velocity from before the sideways part was reduced. The limit of 0.5 is
        // reached when the car moves 30 degrees off its heading. A car at rest gives a zero vector
        // and does not skid.
        ShowSkid(MathF.Abs(Vector2.Dot(Heading.Unit(velocity), aside)) > SkidAngle);

        // Above the top speed the engine rests and drag slows the car. The speed is not cut at
        // once, so a car whose boost has ended slows down gradually to the limit of its new
        // surface.
        if (speed > surface.maxSpeed)
        {
            Rigidbody.Drag = 1;
            return;
        }
        Rigidbody.Drag = 0;
        Rigidbody.Push(ahead * (surface.engineForce * _throttle));
    }

    /// <summary>Turns the car back towards the road after a crash, so that it does not drive the wrong way.</summary>
    private float Recovery(float seconds)
    {
        if (_recovering <= 0)
            return 0;
        _recovering -= seconds;
        // The remainder lies between -360 and 360, and the switch brings it to the shorter way
        // round. With the road at 170 and the car at -170, 340 becomes -20, so no turn is needed.
        var off = (Heading.Of(_gameController!._track.Way) - Node.Angle) % 360;
        off += off switch
        {
            > 180 => -360,
            < -180 => 360,
            _ => 0,
        };
        // The sign of the difference gives the direction of the turn. A car facing 180 degrees the
        // wrong way must turn 80 degrees to get below the limit, which takes about 0.67 of the 0.8
        // seconds.
        return MathF.Abs(off) < RecoveryAngle ? 0 : MathF.CopySign(RecoverySpeed, off);
    }

    private void ShowSkid(bool skidding)
    {
        // The marks on the road and the boost trail follow the status, not the skid angle. They
        // are set in each step, before the early return, so that they stop when the status ends.
        foreach (var trail in _skidTrails)
            trail.Emitting = _status == TrackItem.StatusEffect.Slick;
        _boostTrail.Emitting = _status == TrackItem.StatusEffect.Boost;
        _smokeTrail.Playing = skidding;
        if (skidding == _wasSkidding)
            return;
        _wasSkidding = skidding;
        if (skidding)
        {
            // Completes a fade that still runs on the previous voice before the field is
            // overwritten with a new one.
            if (_driftAudioSource is { } fading)
                Tweens.Complete(fading);
            // The second argument varies between 0.75 and 1, so that repeated skids do not sound
            // the same.
            _driftAudioSource = _soundManager.PlaySound(config!.driftSound, 0.75f + 0.25f * Random.Shared.NextSingle(), loop: true);
            if (_driftAudioSource is not { } drift)
                return;
            drift.Volume = 0;
            FadeTo(drift, DriftVolume);
        }
        else if (_driftAudioSource is { } drift)
        {
            // Ends the fade-in first, or two tweens would set the volume of the same voice. The
            // voice is stopped when the fade-out ends.
            Tweens.Kill(drift);
            FadeTo(drift, 0).OnEnd(StopDrift);
        }

        static Tween FadeTo(Voice voice, float volume) =>
            TweenExtensions.Value(voice, () => voice.Volume, v => voice.Volume = v, volume, DriftFade);
    }

    private void StopDrift()
    {
        _driftAudioSource?.Stop();
        _driftAudioSource = null;
    }

    /// <summary>Stops the sounds. The car spins and smokes.</summary>
    public void OnRaceComplete()
    {
        (_smokeTrail.Playing, _boostTrail.Emitting) = (true, false);
        StopSounds();
    }

    /// <summary>
    /// Kills the fade before the voice is stopped and dropped. The fields are cleared, so a second
    /// call, as when the car is hidden after the race, does nothing.
    /// </summary>
    private void StopSounds()
    {
        _engineAudioSource?.Stop();
        _engineAudioSource = null;
        if (_driftAudioSource is { } drift)
            Tweens.Kill(drift);
        StopDrift();
    }

    // ---- collisions

    protected override void OnCreate()
    {
        Rigidbody.Entered += OnTriggerEnter;
        Rigidbody.Hit += OnCollisionEnter;
        Rigidbody.Left += OnCollisionExit;
    }

    private void OnTriggerEnter(Meeting meeting)
    {
        if (!_gameIsRunning)
            return;
        // The finish line is known by its node name, so FinishLine.Build and this check must share
        // the constant. Other triggers matter if the node of their body carries a TrackItem.
        if (meeting.Other.Node.Name == FinishLine.Name)
            _onCrossFinishLine?.Invoke();
        else if (meeting.Other.Body.Node.Get<TrackItem>() is { } item)
            OnTrackItemCollision(item);
    }

    private void OnTrackItemCollision(TrackItem trackItem)
    {
        if (_gameController is not { IsRacing: true } game)
            return;
        // The item reacts to the car even if it has no effect on it.
        trackItem.OnHeroCollision();
        if (trackItem.Effect == TrackItem.StatusEffect.None)
            return;
        _soundManager.PlaySound(trackItem.CollisionSound);
        // For points, EffectValue is an amount. For the other effects it is a duration. Points
        // leave a running boost or slick untouched.
        if (trackItem.Effect == TrackItem.StatusEffect.Points)
        {
            game.CollectBonusPoints((int)trackItem.EffectValue);
            return;
        }
        // If a slick of 3 seconds is followed by a boost after 2, the old timer would otherwise
        // end the boost after 1 second.
        _statusTimer?.Dispose();
        _status = trackItem.Effect;
        if (_status == TrackItem.StatusEffect.Boost)
        {
            // Brings the car to the boost's top speed at once, in its present direction of travel.
            // Unit returns zero for a car at rest, which then gets going by full throttle alone.
            Rigidbody.Velocity = Heading.Unit(Rigidbody.Velocity) * game.GetSurfaceForStatus(_status).maxSpeed;
            _throttle = 1;
            _soundManager.PlaySound(config!.boostSound);
        }
        else
        {
            // Reports a hit that is not physical. It counts against the lap but plays no crash, so
            // no meeting is needed.
            game.OnPlayerCollision(trackItem.Node, false, null);
            _soundManager.PlaySound(config!.oilSlickSound);
        }
        _statusTimer = App.Timers.After(trackItem.EffectValue, () => _status = TrackItem.StatusEffect.None);
    }

    private void OnCollisionEnter(Meeting meeting)
    {
        if (_gameController == null)
            return;
        // The controller may ignore this hit because of its cooldown, and then no crash is shown.
        // The throttle still drops and the recovery time still starts again.
        _gameController.OnPlayerCollision(meeting.Other.Node, true, meeting);
        (_currentCollision, _throttle, _recovering) = (meeting.Other.Node, ThrottleAfterHit, RecoveryTime);
    }

    private void OnCollisionExit(Meeting meeting)
    {
        _gameController?.OnPlayerEndPhysicalCollision(meeting.Other.Node);
        // If the car has meanwhile hit another node, leaving the earlier one must not clear the
        // contact.
        if (_currentCollision == meeting.Other.Node)
            _currentCollision = null;
    }

    /// <summary>Shakes the car, slows it down and throws it back. A frontal collision costs more speed.</summary>
    public void PlayCollisionAnimation(Meeting hit)
    {
        if (_gameController is not { IsRacing: true })
            return;
        // Finishes the punch of an earlier hit, so that the new one starts from the resting scale.
        Tweens.Complete(_artParent);
        _artParent.PunchScale(0.12f, 0.5f, 5);
        _sparks.Burst(9);
        var velocity = Rigidbody.Velocity;
        // Maps the angle of the hit to a share from 0 to 1. Movement straight against the normal
        // gives -1, which is clamped to 0: a quarter of the speed stays and the kick is 1000.
        // Movement along the surface gives 0 and a share of 1/3: half the speed stays and the kick
        // is about 667.
        var kept = Math.Clamp((Vector2.Dot(Heading.Unit(velocity), hit.Normal) + 0.5f) / 1.5f, 0, 1);
        Rigidbody.Velocity = velocity * (0.25f + 0.75f * kept);
        Rigidbody.Kick(hit.Normal * (HitPush * (1 - kept)));
        _soundManager.PlaySound(config!.crashSound);
    }

    // ---- looks

    public override async Task ProcessConfig()
    {
        config ??= new();
        ApplyColors(config.tintColors);
        if (assetContext == AssetContext.Default)
        {
            // Build leaves both switched off, so a car in any other context, such as an icon,
            // takes no part in the physics.
            Rigidbody.Enabled = Collider.Enabled = true;
            foreach (var sound in Sounds)
                await _assetManager.LoadAudioClip(sound);
        }
        await base.ProcessConfig();
    }

    public void ApplyColors(Rgba[] colors)
    {
        // Stores the colours in the config too, which is where GetColors reads them. A config must
        // exist.
        config!.tintColors = colors;
        GraphicSet.Tint(_tintTargets, colors);
    }

    public List<Rgba> GetColors() => [.. config!.tintColors];

    public void SetColors(List<Rgba> colors) => ApplyColors([.. colors]);

    public override void SetSortingOrder(int orderInLayer)
    {
        base.SetSortingOrder(orderInLayer);
        Node.Get<SortingGroup>()!.Order = orderInLayer;
    }

    protected override void OnFrame()
    {
        if (assetContext != AssetContext.LiveIcon)
            return;
        // A full clockwise turn takes 2 seconds. The angle comes from the clock and not from the
        // last frame, so it cannot drift.
        Node.Angle = (float)(App.Clock.Time * -IconSpin % 360);
        // Shrink the car, so that its corners stay inside the icon.
        _artParent.Scale = new(IconShare);
    }

    /// <summary>Keeps the shadow on the same side while the car turns.</summary>
    protected override void OnLate()
    {
        // The art cancels the turn of the node, so the shadow's offset keeps its direction on the
        // screen. Model and shadow then turn by the same angle inside it. Both lines must use the
        // final angle of the frame.
        _artParent.Angle = -Node.Angle;
        _hero.Angle = _shadow.Angle = Node.Angle;
        if (assetContext != AssetContext.LiveIcon)
            FitCollider();
    }

    private void FitCollider()
    {
        // Facing up or down gives a weight of 1 and the vertical size, and facing sideways gives 0
        // and the horizontal one. At 45 degrees the weight is about 0.71.
        var size = Vector2.Lerp(_colliderSize.horizontalColliderSize, _colliderSize.verticalColliderSize, MathF.Abs(Ahead.Y));
        Collider.Node.Box.Size = size * Node.Box.Width;
    }

    public override SegregatedAssetManifest GenerateAssetManifest()
    {
        var manifest = base.GenerateAssetManifest();
        manifest.audio.UnionWith(Sounds);
        return manifest;
    }

    protected override void OnHide()
    {
        StopSounds();
        // Keeps the callback from running after the car is hidden.
        _statusTimer?.Dispose();
    }

    public GameLabWorkspaceItem SetupWorkspaceItem() => Node.Add<CarRacingHeroWorkspaceItem>();

    // ---- templates

    private const float Side = 300,
        LightReach = 420,
        RearWheels = -0.29f,
        WheelsApart = 0.22f;
    private static readonly Vector2 ShadowOffset = new(16, -22);

    [Template(StockKey)]
    private static Node BuildSport() => Build("sport", new(0.46f, 0.87f));

    [Template("CarRacingHero_Car002")]
    private static Node BuildRacer() => Build("racer", new(0.6f, 0.88f));

    [Template("CarRacingHero_Car003")]
    private static Node BuildBumper() => Build("bumper", new(0.66f, 0.87f));

    /// <param name="hull">Size of the collider as a share of the car's side.</param>
    private static Node Build(string look, Vector2 hull)
    {
        var node = new Node("Car");
        node.Box.Size = new(Side);
        node.Add<SortingGroup>();
        var car = node.Add<CarRacingHero>();
        var body = car.Rigidbody = node.Add<Body>();
        (body.Kind, body.Enabled) = (BodyKind.Free, false);
        // With a side of 300, a hull of 0.46 by 0.87 is 138 wide and 261 long.
        var collider = car.Collider = new Node("Hull", node).Add<Collider>();
        (collider.Form, collider.Friction, collider.Enabled, collider.Node.Box.Size) = (ColliderForm.Capsule, 0, false, hull * Side);
        car._colliderSize = new(hull, default, hull, default);

        var boost = car._boostTrail = new Node("Boost", node) { Position = new(0, RearWheels * Side) }.Add<Trail>();
        (boost.Life, boost.StartWidth, boost.EndWidth, boost.Emitting) = (0.35f, 120, 20, false);
        (boost.StartColor, boost.EndColor) = (Look.Mint.WithAlpha(0.7f), Look.Cream.WithAlpha(0));
        car._skidTrails = [Wheel(-1).Add<Trail>(), Wheel(1).Add<Trail>()];
        foreach (var trail in car._skidTrails)
        {
            (trail.Life, trail.StartWidth, trail.EndWidth, trail.Emitting) = (1.5f, 26, 26, false);
            (trail.StartColor, trail.EndColor) = (Look.Ink.WithAlpha(0.45f), Look.Ink.WithAlpha(0));
        }
        var smoke = car._smokeTrail = new Node("Smoke", node) { Position = new(0, RearWheels * Side) }.Add<Emitter>();
        (smoke.PerUnit, smoke.Life, smoke.Size, smoke.Growth, smoke.Spread) = (0.05f, new(0.5f, 0.8f), new(130, 200), 2.1f, 60);
        (smoke.Sprite, smoke.Colors, smoke.FadeIn) = (Sprites.Get("race/smoke"), [Rgba.White.WithAlpha(0.7f)], 0.15f);
        smoke.Playing = false;

        // Dust that the wheels always throw up. It shows the speed.
        var dust = new Node("Dust", node) { Position = new(0, RearWheels * Side) }.Add<Emitter>();
        (dust.PerUnit, dust.Colors, dust.Life) = (0.008f, [Look.Cream.WithAlpha(0.5f)], new(0.25f, 0.5f));
        (dust.Size, dust.Speed, dust.Spread) = (new(14, 34), new(20, 200), 70);

        // A rate of 0 means no steady stream. Sparks appear through Burst in a collision.
        var sparks = car._sparks = new Node("Sparks", node).Add<Emitter>();
        (sparks.Rate, sparks.Life, sparks.Size, sparks.Growth, sparks.Spread) = (0, new(0.25f, 0.5f), new(22, 46), 0.2f, 110);
        (sparks.Speed, sparks.Colors) = (new(300, 900), [Look.Gold, Look.Cream, Look.Coral]);

        // The light is 420 long and its middle lies 318 ahead of the car's, so it reaches from 108
        // to 528.
        car._lamps = node.PutMiddle("Lamps", new(0, LightReach / 2 + 0.36f * Side), Side, LightReach);
        car._lamps.Picture("race/headlights");
        car._lamps.On = false;

        car._artParent = node.Fill("Art");
        var shadow = car._artParent.Fill("Shadow");
        shadow.Position = ShadowOffset;
        car._shadow = Layer(shadow, "shadow").Node;
        car._hero = car._artParent.Fill("Model");
        Layer(car._hero.Fill("Wheels"), "wheels");
        // The order matters: the sets stand in the order of the colours in tintColors, of which
        // Stock gives two.
        car._tintTargets = [new(Layer(car._hero.Fill("First"), "tint-1")), new(Layer(car._hero.Fill("Second"), "tint-2"))];
        Layer(car._hero.Fill("Body"), "body");
        Layer(car._hero.Fill("Glass"), "glass");
        return node;

        Node Wheel(int side) => new("Wheel", node) { Position = new Vector2(side * WheelsApart, RearWheels) * Side };

        SpritePicture Layer(Node part, string layer) => part.Picture($"race/car-{look}-{layer}");
    }
}
