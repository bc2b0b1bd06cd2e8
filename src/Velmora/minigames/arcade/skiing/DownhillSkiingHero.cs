/*
 * Moves a skier down a slope at a fixed angle, tracks its speed, heading and temporary effects,
 * and builds its node tree. ProcessConfig has to run before the speeds are read, and Initialize
 * before ResetDefaults places the skier. SetReady then gives it a tiny speed, and from there
 * OnStep accelerates it and sets the body's velocity. A speed above zero is what lets OnStep,
 * ChangeDirection and the collisions act. Touched items change speed, cap and acceleration until
 * OnFrame has counted the effect's timer down. A run ends in Fall or, at the goal, in the
 * SlowDownToStop routine, and events report turns, touches and the end.
 */
using System.Numerics;

namespace Velmora;

/// <summary>Speed and colours of a skier.</summary>
public sealed class DownhillSkiingHeroConfig : MinigameAssetConfig, ITintConfig
{
    /// <summary>Braking in turns stops at this speed.</summary>
    public float minTopSpeed = 2400;
    /// <summary>
    /// Cap in normal skiing. A boost can lift it to 1.5 times this value, and a slowing item drops
    /// the speed to half of it.
    /// </summary>
    public float maxTopSpeed = 3000;

    /// <summary>
    /// Speed gained per second at the start of a run and again after a slowing item.
    /// </summary>
    public float minAcceleration = 2400;
    /// <summary>
    /// Limit for the acceleration that boosts multiply. Two boosts of 1.5 give 2400, 3600 and then
    /// 3750 instead of 5400.
    /// </summary>
    public float maxAcceleration = 3750;

    /// <summary>Speed lost in each turn.</summary>
    public float brakeFactor = 3000;

    /// <summary>
    /// Null or empty selects the colours that the picture was built with.
    /// </summary>
    public Rgba[]? tintColors { get; set; } = [];
}

public sealed class DownhillSkiingHeroPreset : ConfigurableMinigameAssetPreset<DownhillSkiingHeroConfig>;

/// <summary>
/// The skier. It goes downhill by itself at a fixed angle, and the player only turns it. Outside of play it stands still.
/// </summary>
public sealed class DownhillSkiingHero : ConfigurableMinigameAsset<DownhillSkiingHeroConfig>, IHasWorkspaceItem
{
    public const string StockKey = "DHSkiing_Hero_Turtle_001";

    /// <summary>
    /// StartSpeed has to be above zero, because OnStep skips a skier without speed and would never
    /// accelerate it. Slope is in degrees and belongs to LeftDirection: the sine of 30 degrees is
    /// 0.5 and the cosine 0.866. A change of one needs a change of the other.
    /// </summary>
    private const float StartSpeed = 1,
        StatusTime = 1.5f,
        Slope = 30,
        MinRotationSpeed = 2000;

    /// <summary>Direction to the left. The direction to the right is its mirror image.</summary>
    private static readonly Vector2 LeftDirection = new(-0.5f, -0.8660254f);

    /// <summary>
    /// Jumps and shakes move this node inside the skier's node, so Place stays on the slope
    /// meanwhile.
    /// </summary>
    internal Node _heroRootT = null!,
        _picture = null!;
    internal DownhillSkiingHeroGraphic _heroGraphics = null!;
    internal Node _lamp = null!;
    private GraphicSet _hats = null!;
    internal DownhillSkiingHeroTrail _heroTrail = null!;
    internal DownhillSkiingHeroPuffs _heroPuffs = null!;
    internal DownhillSkiingHeroSounds _heroSounds = null!;

    /// <summary>
    /// Read from the picture in OnCreate, one colour for each tinted set, before a config can
    /// replace them.
    /// </summary>
    private Rgba[] _defaultTintColors = [];
    /// <summary>
    /// Cap and acceleration that apply now. Effects change them, and ClearActiveStatus and
    /// ResetDefaults bring them back.
    /// </summary>
    private float _currentMaxSpeed,
        _currentAcceleration,
        _statusTimer,
        _rotation;
    private MG_DownhillSkiing.StatusEffect _activeStatus;
    private Vector2 _skiLevelBounds;
    /// <summary>
    /// ResetDefaults leaves this alone, so the three jumps of the first start are not repeated at a
    /// restart.
    /// </summary>
    private bool _isFirstAttempt = true;

    public static ConfigurableMinigameAssetInfo Stock =>
        new()
        {
            key = StockKey,
            configJson = ConfigurableMinigameAssetManager.GetConfigJson(
                new DownhillSkiingHeroConfig { tintColors = ["#9C74E8", "#9C74E8"] }
            ),
        };

    public Body Rigidbody { get; private set; } = null!;

    /// <summary>Position at the start of the slope.</summary>
    public Vector2 StartPosition { get; private set; }

    /// <summary>
    /// Zero means standing: turning, physics steps and collisions are then ignored.
    /// </summary>
    public float CurrentMoveSpeed { get; set; }
    /// <summary>
    /// Direction of movement. It flips at once in a turn, while the picture follows in Swing.
    /// </summary>
    public bool IsHeadingLeft { get; private set; } = true;
    public bool IsChangingDirection { get; private set; }
    /// <summary>
    /// Measured against the normal cap, so it also holds during a boost above that cap.
    /// </summary>
    public bool IsAtTopSpeed { get; private set; }

    /// <summary>The skier has left the slope at the side.</summary>
    public bool HitWorldEdge { get; private set; }
    public bool HasReachedGoal { get; private set; }

    /// <summary>Item that was touched last, or null.</summary>
    public DownhillSkiingTrackItem? ObjectHit { get; private set; }

    /// <summary>
    /// Needs a config, which ProcessConfig creates if there is none.
    /// </summary>
    public float MaxTopSpeed => config!.maxTopSpeed;
    private float MaxBoostedTopSpeed => 1.5f * MaxTopSpeed;
    private float SlowedTopSpeed => 0.5f * MaxTopSpeed;

    /// <summary>Position after the last physics step. The node is shown up to a step behind.</summary>
    public Vector2 Place => Rigidbody.Place;

    public Vector2 Size => _heroRootT.Box.Size;

    public override Node LiveIconTexture => _picture;

    public Rgba HatColor => _hats.graphics[0].Color;

    public event Action? Turned,
        LeftSlope,
        ReachedGoal;
    public event Action<DownhillSkiingTrackItem>? Touched;

    // ---- set-up

    protected override void OnCreate()
    {
        _defaultTintColors = Node.FindChild<ConfigurableComponent_Tint>(true)!
            .ColoredGraphics.Select(set => set.graphics[0].Color)
            .ToArray();
        // Subscribed once here. OnTrackItemCollision itself ignores meetings while the skier
        // stands.
        Rigidbody.Entered += OnTrackItemCollision;
    }

    /// <summary>Lights the snow around the skier at dusk, so that the skier stands out.</summary>
    public bool HasLamp
    {
        set => _lamp.On = value;
    }

    /// <param name="skiLevelBounds">Width and length of the slope.</param>
    public void Initialize(Vector2 startPosition, Vector2 skiLevelBounds) =>
        (StartPosition, _skiLevelBounds) = (startPosition, skiLevelBounds);

    public override async Task ProcessConfig()
    {
        config ??= new();
        // Filled in before the base class processes the config, so that it finds colours there.
        if (config.tintColors is null or [])
            config.tintColors = _defaultTintColors;
        (_currentMaxSpeed, _currentAcceleration) = (config.maxTopSpeed, config.minAcceleration);
        // In other contexts the body stays disabled, as the template leaves it, and the sounds are
        // not prepared.
        if (assetContext == AssetContext.Default)
        {
            Rigidbody.Enabled = true;
            await _heroSounds.ProcessConfig();
        }
        await base.ProcessConfig();
    }

    public override SegregatedAssetManifest GenerateAssetManifest()
    {
        var manifest = base.GenerateAssetManifest();
        manifest.audio.UnionWith(_heroSounds.All);
        return manifest;
    }

    public GameLabWorkspaceItem SetupWorkspaceItem() => Node.Add<DownhillSkiingHeroWorkspaceItem>();

    // ---- skiing

    /// <summary>Turns the skier. The player has no other control.</summary>
    public void ChangeDirection()
    {
        // After the goal, SlowDownToStop does the turning, so the player's input is ignored.
        if (HasReachedGoal || CurrentMoveSpeed <= 0)
            return;
        _heroSounds.PlayChangeDirectionSFX();
        Turn();
        ApplyBrakes();
    }

    private void Turn()
    {
        // Flips the heading without braking. SlowDownToStop uses it directly for that reason,
        // while ChangeDirection adds the brakes.
        IsHeadingLeft = !IsHeadingLeft;
        IsChangingDirection = true;
        Turned?.Invoke();
    }

    private void ApplyBrakes()
    {
        _heroPuffs.Emit(IsHeadingLeft);
        // Without the first test, a skier slower than minTopSpeed would be sped up by the
        // MathF.Max below: at 1500 it would jump to 2400. A boosted skier keeps its speed in
        // turns.
        if (CurrentMoveSpeed <= config!.minTopSpeed || _activeStatus == MG_DownhillSkiing.StatusEffect.Boost)
            return;
        // With the default values, 3000 minus 3000 gives 0, which is raised to 2400.
        CurrentMoveSpeed = MathF.Max(CurrentMoveSpeed - config.brakeFactor, config.minTopSpeed);
    }

    protected override void OnFrame()
    {
        // After the goal or a fall at the side the timer stands still, so that no effect ends and
        // attaches a new trail.
        if (HitWorldEdge || HasReachedGoal || _statusTimer <= 0)
            return;
        _statusTimer -= App.Clock.Delta;
        if (_statusTimer > 0)
            return;
        ClearActiveStatus();
        _statusTimer = 0;
    }

    private void ClearActiveStatus()
    {
        // Kept because the status is reset first, while the steps below depend on the effect that
        // has ended.
        var was = _activeStatus;
        _activeStatus = MG_DownhillSkiing.StatusEffect.None;
        _currentMaxSpeed = MaxTopSpeed;
        _heroTrail.DetachActive();
        _heroTrail.Attach(_activeStatus);
        // SlowDown had lowered the acceleration, to 1500 with the default values.
        if (was == MG_DownhillSkiing.StatusEffect.Slow)
            _currentAcceleration = config!.minAcceleration;
        if (was != MG_DownhillSkiing.StatusEffect.Boost)
            return;
        // The higher acceleration from a boost is kept afterwards, and just the speed drops back
        // to the normal cap.
        _currentAcceleration = MathF.Min(_currentAcceleration, config!.maxAcceleration);
        CurrentMoveSpeed = MathF.Min(CurrentMoveSpeed, _currentMaxSpeed);
    }

    protected override void OnStep()
    {
        if (HitWorldEdge || CurrentMoveSpeed <= 0)
            return;
        var seconds = App.Clock.StepDelta;
        // After the goal a tween lowers the speed, and accelerating here would work against it.
        if (!HasReachedGoal)
            CurrentMoveSpeed = MathF.Min(CurrentMoveSpeed + seconds * _currentAcceleration, _currentMaxSpeed);
        IsAtTopSpeed = CurrentMoveSpeed >= MaxTopSpeed;
        // The value is 2 at the normal top speed, 1 at half of it and 3 at the highest boosted
        // speed.
        _heroSounds.UpdateSkiingSoundPitch(2 * CurrentMoveSpeed / MaxTopSpeed);
        Rigidbody.Velocity = CurrentMoveSpeed * (IsHeadingLeft ? LeftDirection : LeftDirection with { X = -LeftDirection.X });
        if (IsChangingDirection)
            Swing(seconds);
        // The collider is off after a fall and after the goal. The skier still glides on after the
        // goal, but must not reach it twice or fall at the side.
        if (!_heroGraphics.IsColliderActive)
            return;
        // Y falls along the slope. The goal counts one skier's height before the end: with a
        // length of 10000 and a height of 410, at -9590. It is tested before the edge, so it wins
        // if both are met in one step.
        if (Place.Y <= Size.Y - _skiLevelBounds.Y)
            SetReachedGoal();
        else if (HasHitWorldEdge)
            SetHitWorldEdge();
    }

    /// <summary>Turns the picture step by step. The skier already moves in the new direction.</summary>
    private void Swing(float seconds)
    {
        // The speed serves as degrees per second here, with a lower limit so that a slow skier
        // turns quickly too. From -30 at 2000, a step of 0.02 s adds 40 and gives 10, which shows
        // the front. The next step is clamped to 30 and ends the turn.
        var (side, speed) = (IsHeadingLeft ? -1 : 1, MathF.Max(CurrentMoveSpeed, MinRotationSpeed));
        _rotation = Math.Clamp(_rotation + side * speed * seconds, -Slope, Slope);
        if (_rotation * side >= Slope)
            SetHeading(IsHeadingLeft);
        else if (_rotation * side >= 0)
            _heroGraphics.SetFaceFront();
    }

    /// <summary>
    /// Sets heading, angle and picture together, without the Turned event. It ends a swing and also
    /// gives the direction at the start.
    /// </summary>
    private void SetHeading(bool left)
    {
        IsHeadingLeft = left;
        _rotation = left ? -Slope : Slope;
        IsChangingDirection = false;
        if (left)
            _heroGraphics.SetFaceLeft();
        else
            _heroGraphics.SetFaceRight();
    }

    /// <summary>Only the edge that the skier is heading for counts.</summary>
    private bool HasHitWorldEdge => (IsHeadingLeft ? -Place.X : Place.X) > (_skiLevelBounds.X - Size.X) / 2;

    private void SetHitWorldEdge()
    {
        // Set before Fall and the event, so that listeners already see why the skier fell.
        HitWorldEdge = true;
        Fall();
        LeftSlope?.Invoke();
    }

    /// <summary>
    /// Shared by obstacles and the edge. It leaves the status as it is, which ResetDefaults clears
    /// for the next run.
    /// </summary>
    private void Fall()
    {
        _heroSounds.PlayHitObstacleSFX();
        _heroSounds.StopAmbientSkiingSound();
        _heroGraphics.ToggleCollider(false);
        _heroGraphics.SetFaceCrash();
        Halt();
        _heroPuffs.Emit(!IsHeadingLeft);
        _heroTrail.DetachAll();
    }

    /// <summary>
    /// Both are needed: OnStep no longer sets the velocity once the speed is zero, so the body
    /// would keep its last one.
    /// </summary>
    private void Halt() => (CurrentMoveSpeed, Rigidbody.Velocity) = (0, default);

    // ---- collisions

    private void OnTrackItemCollision(Meeting meeting)
    {
        // The last item is ignored while it stays the last one, so a slow or boost is not applied
        // again by another meeting with it. After a different item was touched, it counts again.
        if (CurrentMoveSpeed == 0 || meeting.Other.Body.Node.FindParent<DownhillSkiingTrackItem>() is not { } item || item == ObjectHit)
            return;
        item.OnHeroCollision();
        ObjectHit = item;
        switch (item.Effect)
        {
            case MG_DownhillSkiing.StatusEffect.None:
                // Stops OnFrame from ending an effect after the crash, which would attach a new
                // trail to the fallen skier.
                _statusTimer = 0;
                Fall();
                break;
            case MG_DownhillSkiing.StatusEffect.Slow:
                SlowDown(item);
                break;
            case MG_DownhillSkiing.StatusEffect.Boost:
                Boost(item);
                break;
        }
        // Raised after the effect, so that listeners see the changed speed and status.
        Touched?.Invoke(item);
    }

    private void SlowDown(DownhillSkiingTrackItem item)
    {
        (_activeStatus, _statusTimer) = (MG_DownhillSkiing.StatusEffect.Slow, StatusTime);
        // The new trail has to be attached before it is coloured below.
        _heroTrail.DetachActive();
        _heroTrail.Attach(_activeStatus);
        // Matters for the puff of snow, since the speed is overwritten at the end of this method.
        ApplyBrakes();
        if (item.config?.tintColors is [var tint, ..])
        {
            _heroTrail.SetActiveTrailColor(tint);
            _heroPuffs.Emit(IsHeadingLeft, tint);
        }
        // The same number serves as speed and as acceleration. With a top speed of 3000 both
        // become 1500, so the skier is back at its cap after one second, if it does not turn.
        _currentAcceleration = CurrentMoveSpeed = SlowedTopSpeed;
    }

    /// <summary>A ramp also sets the direction.</summary>
    private void Boost(DownhillSkiingTrackItem item)
    {
        // A flipped ramp leads to the left. If the skier already heads that way, it is neither
        // moved nor turned.
        if (item.config!.flipX != IsHeadingLeft)
        {
            var ramp = WorldRoot.Of(Node).PlaceOf(item.SelectionTarget);
            // Never move the skier up: huge ramps in another player's level could throw it back and forth for ever.
            SetPosition(ramp with { Y = MathF.Min(ramp.Y, Place.Y) });
            // Brakes too, unless an earlier boost is still running, because the new status is set
            // later. A skier at 3000 drops to 2400, and a factor of 1.5 then gives 3600 instead of
            // 4500.
            ChangeDirection();
        }
        (_activeStatus, _statusTimer) = (MG_DownhillSkiing.StatusEffect.Boost, StatusTime);
        // Has to come before the speed, which is limited by the new cap. From 3000, a factor of
        // 1.5 gives 4500, and further boosts stay at that limit.
        _currentMaxSpeed = MathF.Min(_currentMaxSpeed * item.EffectValue, MaxBoostedTopSpeed);
        _currentAcceleration = MathF.Min(_currentAcceleration * item.EffectValue, config!.maxAcceleration);
        CurrentMoveSpeed = MathF.Min(item.EffectValue * CurrentMoveSpeed, _currentMaxSpeed);
        _heroSounds.PlayCelebrationSFX();
        Jump(2);
    }

    // ---- the end of the slope

    private void SetReachedGoal()
    {
        // Set before the routine starts, so that OnStep stops accelerating and leaves the speed to
        // the tween.
        HasReachedGoal = true;
        _heroGraphics.ToggleCollider(false);
        Run(SlowDownToStop());
        ReachedGoal?.Invoke();
    }

    /// <summary>Brakes and turns where the slope has no more room, then jumps for joy.</summary>
    private IEnumerator<Wait> SlowDownToStop()
    {
        const float time = 3;
        // The target is just above zero, because OnStep stops updating the velocity at zero. Halt
        // does the rest.
        var stopping = TweenExtensions.Value(this, () => CurrentMoveSpeed, speed => CurrentMoveSpeed = speed, 0.0001f, time);
        _heroSounds.FadeOutAmbientSkiingSound();
        var nextPuff = 0f;
        // Puffs stop three puff lengths before the skier stands. With a Duration of 0.3 s, left
        // starts at 2.1, and after the first puffs others follow as it falls to 1.8, 1.2 and 0.6.
        for (var left = time - 3 * _heroPuffs.Duration; stopping.Running; left -= App.Clock.Delta)
        {
            // After Turn the skier heads for the other edge, so this is false again in the next
            // frame and it does not flip back and forth.
            if (HasHitWorldEdge)
            {
                Turn();
                _heroPuffs.Emit(IsHeadingLeft);
            }
            else if (left > 0 && left <= time - nextPuff)
            {
                nextPuff += 2 * _heroPuffs.Duration;
                _heroPuffs.Emit(IsHeadingLeft);
            }
            yield return Wait.Frame;
        }
        _heroPuffs.StopEmission();
        Halt();
        _heroGraphics.SetFaceCheer();
        yield return Wait.Seconds(3);
        // Goes on until the routine is stopped: four jumps, then a pause of five seconds.
        while (true)
        {
            for (var i = 0; i < 4; i++)
                yield return Wait.For(JumpForJoy());
            yield return Wait.Seconds(5);
        }
    }

    private Sequence JumpForJoy()
    {
        _heroSounds.PlayCelebrationSFX();
        return Jump(1);
    }

    private Sequence Jump(float height)
    {
        // Finishes a running jump first. Otherwise its remaining way down would be lost and the
        // avatar would stay too high, as both moves are relative.
        Tweens.Complete(_heroRootT);
        return new Sequence(_heroRootT)
            .Append(_heroRootT.MoveBy(new(0, 44 * height), 0.15f * height))
            .Append(_heroRootT.MoveBy(new(0, -44 * height), 0.1f * height).Ease(Ease.InQuad));
    }

    // ---- start and restart

    /// <summary>Jumps and sets off.</summary>
    public Routine SetReady() => Run(Ready());

    private IEnumerator<Wait> Ready()
    {
        var jumps = _isFirstAttempt ? 3 : 1;
        _isFirstAttempt = false;
        for (var i = 0; i < jumps; i++)
            yield return Wait.For(JumpForJoy());
        yield return Wait.Seconds(0.35);
        // Heads towards the middle: left from the right half or the exact centre, right from the
        // left half.
        SetHeading(Place.X >= 0);
        _heroTrail.Attach(_activeStatus);
        // Without the collider, OnStep tests neither the goal nor the edge.
        _heroGraphics.ToggleCollider(true);
        // From here on OnStep moves the skier and the player can turn it.
        CurrentMoveSpeed = StartSpeed;
        _heroSounds.PlayAmbientSkiingSound();
    }

    /// <summary>Shakes and shrinks away.</summary>
    public Routine SetToRespawnView() => Run(Vanish());

    private IEnumerator<Wait> Vanish()
    {
        const float time = 0.5f;
        yield return Wait.For(_heroRootT.Shake(time, 40, 40).Ease(Ease.InOutCirc));
        _heroGraphics.SetFaceFront();
        _heroTrail.DetachActive();
        var shrinking = Node.ScaleTo(0, time).Ease(Ease.InBounce);
        // Lets the sound start 0.425 s into the shrinking, shortly before it ends.
        yield return Wait.Seconds(0.85 * time);
        _heroSounds.PlayRespawnSequenceDeathSFX();
        yield return Wait.For(shrinking);
    }

    public Routine SetToStartingView() => Run(Appear());

    /// <summary>
    /// Counterpart of Vanish: it grows the node back to full size, with the sound halfway, and
    /// waits a moment longer so that a caller can go on with the start.
    /// </summary>
    private IEnumerator<Wait> Appear()
    {
        const float time = 0.5f;
        var growing = Node.ScaleTo(1, time).Ease(Ease.OutBounce);
        yield return Wait.Seconds(0.5 * time);
        _heroSounds.PlayRespawnSequenceReincarnateSFX();
        yield return Wait.For(growing);
        yield return Wait.Seconds(0.25);
    }

    public void ResetDefaults()
    {
        SetPosition(StartPosition);
        Halt();
        // A provisional heading, as Ready chooses the real one from the start position.
        IsHeadingLeft = true;
        IsChangingDirection = HitWorldEdge = HasReachedGoal = IsAtTopSpeed = false;
        // Lets the next run collide with the item that ended this one.
        ObjectHit = null;
        (_activeStatus, _statusTimer, _rotation) = (MG_DownhillSkiing.StatusEffect.None, 0, 0);
        (_currentMaxSpeed, _currentAcceleration) = (MaxTopSpeed, config!.minAcceleration);
        _heroSounds.StopAmbientSkiingSound();
    }

    public void SetPosition(Vector2 place) => WorldRoot.Of(Node).Put(Node, place);

    // ---- template

    /// <summary>The picture is larger than the skier's size by the factor Drawn, but stands on the same spot.</summary>
    private const float Side = 410,
        Drawn = 1.6f,
        Feet = -150;

    [Template(StockKey)]
    private static Node Build()
    {
        var node = new Node("Skier");
        node.Box.Size = new(Side);
        var hero = node.Add<DownhillSkiingHero>();
        var body = hero.Rigidbody = node.Add<Body>();
        // The body is enabled only in play.
        (body.Kind, body.Enabled) = (BodyKind.Driven, false);
        hero._heroTrail = new Node("Tracks", node) { Position = new(0, Feet) }.Add<DownhillSkiingHeroTrail>();
        var puffs = hero._heroPuffs = new Node("Puffs", node) { Position = new(0, -140) }.Add<DownhillSkiingHeroPuffs>();
        // The snow flies on in the direction before the turn.
        (puffs._left, puffs._right) = (Snow(puffs.Node, 1), Snow(puffs.Node, -1));
        // Powder that the skis always throw up. It shows the speed.
        var powder = new Node("Powder", node) { Position = new(0, Feet) }.Add<Emitter>();
        (powder.PerUnit, powder.Order, powder.Colors) = (0.012f, SlopeOrder.Passed, [Rgba.White.WithAlpha(0.8f)]);
        (powder.Life, powder.Size, powder.Speed, powder.Spread) = (new(0.2f, 0.45f), new(18, 46), new(40, 260), 45);
        hero._heroSounds = node.Add<DownhillSkiingHeroSounds>();
        var shadow = node.PutMiddle("Shadow", new(40, Feet), 300 * Drawn, 90 * Drawn).Picture("ski/shadow");
        (shadow.KeepAspect, shadow.Order) = (false, SlopeOrder.Shadows);
        hero._lamp = node.PutMiddle("Lamp", new(0, -120), 2000, 1400);
        hero._lamp.Picture("ski/glow").Order = SlopeOrder.Shadows;
        hero._lamp.On = false;

        hero._heroRootT = node.PutMiddle("Avatar", default, Side);
        // Enlarging around the centre would put the feet at -150 * 1.6 = -240. Raising the picture
        // by -150 * (1 - 1.6) = 90 brings them back to -150.
        var raised = Feet * (1 - Drawn);
        hero._picture = hero._heroRootT.PutMiddle("Picture", new(0, raised), Side * Drawn);
        var graphics = hero._heroGraphics = node.Add<DownhillSkiingHeroGraphic>();
        // Face adds one layer to both lists for each look, so the sets below must be made after
        // all five faces.
        var shells = new List<Graphic>();
        var hats = new List<Graphic>();
        graphics._frontFace = Face("front");
        graphics._leftFace = Face("left");
        graphics._rightFace = Face("right");
        graphics._crashFace = Face("crash", solid: false);
        graphics._cheerFace = Face("cheer", solid: false);
        graphics._frontFace.On = true;
        var tint = node.Add<ConfigurableComponent_Tint>();
        hero._hats = new([.. hats]);
        // The order of the sets is also the order of _defaultTintColors: shell first, then hat.
        tint.ColoredGraphics = [new([.. shells]), hero._hats];
        foreach (var graphic in shells.Concat(hats))
            graphic.Color = "#9C74E8";
        hero.DetectChildComponents();
        return node;

        // Builds one look, hidden at first. Crash and cheer get no collider, as the skier no
        // longer takes part in collisions then.
        Node Face(string look, bool solid = true)
        {
            var face = hero._picture.Fill(look);
            face.On = false;
            Layer("back");
            shells.Add(Layer("tint-1"));
            Layer("body");
            hats.Add(Layer("tint-2"));
            if (!solid)
                return face;
            // The collider covers only the feet, so that the skier does not hit things that its picture merely overlaps.
            var hull = face.PutMiddle("Hull", new(0, -130 - raised), 130, 80).Add<Collider>();
            (hull.Form, hull.Trigger) = (ColliderForm.Capsule, true);
            return face;

            SpritePicture Layer(string layer)
            {
                var picture = face.Fill(layer).Picture($"ski/turtle-{look}-{layer}");
                picture.Order = SlopeOrder.Skier;
                return picture;
            }
        }
    }

    /// <param name="side">1 throws to the right, -1 to the left.</param>
    private static Emitter Snow(Node puffs, int side)
    {
        var snow = new Node("Snow", puffs) { Position = new(side * 60, 0) }.Add<Emitter>();
        (snow.Sprite, snow.Order, snow.Playing) = (Sprites.Get("ski/puff"), SlopeOrder.Skier, false);
        (snow.Rate, snow.Life, snow.Size, snow.Growth) = (26, new(0.35f, 0.6f), new(90, 170), 1.7f);
        (snow.Speed, snow.Spread, snow.Pull, snow.FadeIn) = (new(250, 750), 40, new(0, -500), 0.1f);
        // Angles in degrees, mirrored around straight up: 180 - 5 = 175 and 180 - 60 = 120.
        snow.Direction = side > 0 ? new(5, 60) : new(120, 175);
        return snow;
    }
}
