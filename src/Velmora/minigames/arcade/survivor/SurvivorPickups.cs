/*
 * Covers the items that hazards leave behind and the blast of the bomb. GetNextPower settles what
 * a hazard will drop, and the spawn methods later take an item from a pool and place it. When the
 * hero touches an item, it asks its manager to collect it; if the round is still running, the
 * manager applies the effect, and the item shrinks and returns to its pool. The bomb works apart
 * from this and clears hazards within a growing circle. The internal fields must be filled in
 * before play, and the points need SetConfigurableAsset before the first spawn.
 */
using System.Numerics;

namespace Velmora;

/// <summary>
/// Starts at 1, so a default value of 0 is none of the powers.
/// </summary>
public enum PowerUpType
{
    FireRateUp = 1,
    Shield,
    SpreadShot,
    PierceShot,
    RegainHealth,
    Bomb,
}

/// <summary>A power that lies where a hazard was, until the hero touches it.</summary>
public sealed class ShooterPickup : Component
{
    private const float Size = 104,
        Hull = 96;

    private Collider _collider = null!;
    private Node _look = null!;
    private OffScreenIndicator? _indicator;

    internal ArcadeSurvivorPowerUpManager _manager = null!;

    public PowerUpType Power { get; private set; }

    /// <summary>
    /// Collect comes last in the test because it already applies the power. If it refuses, the item
    /// stays where it is.
    /// </summary>
    protected override void OnCreate() =>
        Node.Get<Body>()!.Entered += meeting =>
        {
            if (meeting.Other.Node.FindParent<ArcadeSurvivorHero>() == null || !_manager.Collect(this))
                return;
            // Switched off first, so that the hero cannot collect the item again while it shrinks.
            _collider.Enabled = false;
            Node.ScaleTo(0, 0.2f).Ease(Ease.InBack).OnEnd(CollectionDone);
        };

    protected override void OnShow()
    {
        // Starting from 0.2 also replaces the scale of 0 that the last collection left on a pooled
        // item.
        Node.ScaleTo(1, 0.35f).From(new(0.2f)).Ease(Ease.OutBack);
        _look.Breathe(true, 1.12f);
    }

    /// <summary>
    /// The arrow must go back too, or it would keep pointing at a place where nothing lies.
    /// </summary>
    protected override void OnHide()
    {
        Tweens.KillAll(Node);
        _look.Breathe(false);
        Point(false);
    }

    /// <summary>
    /// Checked on each step, because the camera moves. An item that is already collected needs no
    /// arrow.
    /// </summary>
    protected override void OnStep() => Point(_collider.Enabled && !_manager.Sees(Node.Position));

    /// <summary>Shows or hides the arrow that leads to a power out of view.</summary>
    private void Point(bool on)
    {
        // Nothing to do if the arrow is already as wanted. Without this test, each step out of
        // view would take another arrow from the pool.
        if (on == (_indicator != null))
            return;
        if (_indicator != null)
            _manager.Arrows.HideIndicator(_indicator);
        _indicator = on ? _manager.Arrows.ShowPowerIndicator(Node.Position) : null;
    }

    /// <summary>
    /// The collider is switched on again before the release, so that the item is ready for its next
    /// use.
    /// </summary>
    private void CollectionDone()
    {
        _collider.Enabled = true;
        _manager.Release(this);
    }

    /// <summary>
    /// The node is made switched off, so that manager and position can be set before it appears.
    /// </summary>
    internal static ShooterPickup Build(Node parent, PowerUpType power)
    {
        var node = new Node(power.ToString(), parent) { On = false };
        node.Box.Size = new(Hull);
        var pickup = node.Add<ShooterPickup>();
        pickup.Power = power;
        node.Add<Body>();
        pickup._collider = node.Add<Collider>();
        (pickup._collider.Form, pickup._collider.Trigger) = (ColliderForm.Circle, true);
        // The inset is (96 - 104) / 2 = -4, so the picture reaches 4 units beyond the hull on each
        // side.
        var look = pickup._look = node.Fill("Look", (Hull - Size) / 2);
        (look.Add<SpritePicture>().Key, look.Get<SpritePicture>()!.Hits) = (
            "survivor/power-"
                + power switch
                {
                    PowerUpType.FireRateUp => "rapid",
                    PowerUpType.Shield => "shield",
                    PowerUpType.SpreadShot => "spread",
                    PowerUpType.PierceShot => "pierce",
                    PowerUpType.RegainHealth => "life",
                    _ => "bomb",
                },
            false
        );
        return pickup;
    }
}

/// <summary>Chooses the items that hazards leave behind, and keeps the pools of the powers.</summary>
public sealed class ArcadeSurvivorPowerUpManager : Component
{
    /// <summary>
    /// Chances in percent. LessPerHazard is taken off the power chance for each hazard so far.
    /// </summary>
    private const float _anyPickupSpawnChance = 50,
        _startingPowerSpawnChance = 20,
        LessPerHazard = 0.1f;

    /// <summary>Powers that appear at most once in a round.</summary>
    private static readonly PowerUpType[] _spawnOncePowers = [PowerUpType.RegainHealth];

    private static readonly Rgba[] Colors = [Look.Sky, Look.Mint, Look.Cream];

    private readonly StreakAssist _streakAssist = new();
    private readonly Dictionary<PowerUpType, ObjectPool<ShooterPickup>> _poolDictionary = [];

    internal MG_ArcadeSurvivor _controller = null!;
    internal SurvivorEffects _effects = null!;
    internal OffScreenIndicatorManager Arrows { get; set; } = null!;

    /// <summary>
    /// Has to run before the first GetNextPower, which draws from this list. A new power must be
    /// added here as well, or it is never drawn.
    /// </summary>
    public void SetupStreakAssist() =>
        _streakAssist.SetUp(
            [
                new(PowerUpType.FireRateUp, 100, 100),
                new(PowerUpType.Shield, 100, 100),
                new(PowerUpType.SpreadShot, 100, 100),
                new(PowerUpType.PierceShot, 80, 100),
                new(PowerUpType.RegainHealth, 30, 60),
                new(PowerUpType.Bomb, 60, 80),
            ],
            50,
            20,
            null
        );

    /// <param name="totalSpawned">Hazards so far, including this one. Powers become rarer with each.</param>
    public HazardDrop GetNextPower(ISeededRandom random, int totalSpawned)
    {
        // About half of the hazards leave nothing, which the default value expresses.
        if (random.Range(0f, 1f) > _anyPickupSpawnChance * 0.01f)
            return default;
        // The chance is 19.9 percent for the first hazard, 10 for the hundredth and nothing from
        // about the two hundredth. With the first draw, the hundredth hazard thus has about 5
        // percent.
        var chance = _startingPowerSpawnChance - totalSpawned * LessPerHazard;
        // Without a power the drop still counts, with null in its place. The number and order of
        // draws matter: with the same seed, one draw more or less changes the drops that follow.
        return new(true, chance > 0 && random.Range(0f, 1f) <= chance * 0.01f ? ValidateNextStreakItem(random) : null);
    }

    private PowerUpType? ValidateNextStreakItem(ISeededRandom random)
    {
        if (_streakAssist.GetItem(random)?.GameItem is not PowerUpType power)
            return null;
        // The power is used up when it is drawn, not when it is collected. If the hero misses it,
        // it does not come again.
        if (_spawnOncePowers.Contains(power))
            _streakAssist.InvalidateItem(power);
        return power;
    }

    public void SpawnPowerUp(Vector2 spawnPoint, PowerUpType power)
    {
        // A pool is made when its power first appears. The factory captures the power, so a pool
        // holds one kind only.
        if (!_poolDictionary.TryGetValue(power, out var pool))
        {
            _poolDictionary[power] = pool = new(
                () =>
                {
                    var made = ShooterPickup.Build(Node, power);
                    made._manager = this;
                    return made;
                },
                onReturn: pickup => pickup.Node.On = false
            );
        }
        var pickup = pool.Get();
        // The place is set before switching on, so that the item does not appear where it last
        // lay.
        pickup.Node.Position = spawnPoint;
        pickup.Node.On = true;
        _controller.PlaySound("pickupAppear");
    }

    internal bool Sees(Vector2 place) => _controller._gameCamera.Seen.Contains(place);

    /// <returns>False when the round is over.</returns>
    internal bool Collect(ShooterPickup pickup)
    {
        if (!_controller.CoreGameLoopRunning)
            return false;
        var place = pickup.Node.Position;
        _controller.ProcessPowerUp(pickup.Power, place);
        _controller.PlaySound("SFX_SpecialBrick_Positive_01");
        _effects.Glitter(place, Colors);
        return true;
    }

    /// <summary>
    /// The pool is sure to exist, because SpawnPowerUp adds it before it takes an item from it.
    /// </summary>
    internal void Release(ShooterPickup pickup) => _poolDictionary[pickup.Power].Release(pickup);
}

/// <summary>Points that lie where a hazard was.</summary>
public sealed class ArcadeSurvivorPointsPickup : DressedMinigameAsset<ArcadeSurvivorPointsPickupConfig>
{
    private const float Size = 68,
        Hull = 84;

    [Inject]
    private readonly ConfigurableMinigameAssetManager _assetManager = null!;

    private Collider _collider = null!;

    internal ArcadeSurvivorPointsPickupManager _manager = null!;

    /// <summary>
    /// Missing art is logged but does not stop the setup, so the points can still be collected. The
    /// sounds are loaded here, ahead of the first collection, and a missing list counts as empty.
    /// </summary>
    public override async Task ProcessConfig()
    {
        await _artContainer.Show(config!.ArtAssetInfo);
        if (_artContainer.Art == null)
            Log.Error($"Art '{config.ArtAssetInfo?.key}' of the points was not found. They stay invisible");
        await Task.WhenAll((config._collectedSounds ?? []).Select(_assetManager.LoadAudioClip));
        await base.ProcessConfig();
    }

    /// <summary>
    /// Follows the same steps as a power: collect, switch off the collider, shrink, release.
    /// </summary>
    protected override void OnCreate() =>
        Node.Get<Body>()!.Entered += meeting =>
        {
            if (meeting.Other.Node.FindParent<ArcadeSurvivorHero>() == null || !_manager.Collect(this))
                return;
            _collider.Enabled = false;
            Node.ScaleTo(0, 0.18f).Ease(Ease.InBack).OnEnd(CollectionDone);
        };

    protected override void OnShow() => Node.ScaleTo(1, 0.3f).From(new(0.2f)).Ease(Ease.OutBack);

    protected override void OnHide() => Tweens.KillAll(Node);

    private void CollectionDone()
    {
        _collider.Enabled = true;
        _manager.Release(this);
    }

    /// <summary>
    /// Builds the template that the manager clones. It is switched off, and a clone is switched on
    /// when it is spawned.
    /// </summary>
    internal static ArcadeSurvivorPointsPickup Build(Node parent)
    {
        var node = new Node("Points", parent) { On = false };
        node.Box.Size = new(Hull);
        var pickup = node.Add<ArcadeSurvivorPointsPickup>();
        node.Add<Body>();
        pickup._collider = node.Add<Collider>();
        (pickup._collider.Form, pickup._collider.Trigger) = (ColliderForm.Circle, true);
        // The inset is (84 - 68) / 2 = 8, so the hull reaches 8 units beyond the picture and
        // points are easier to catch.
        pickup._artContainer = node.Fill("Art", (Hull - Size) / 2).Add<ArtSlot>();
        return pickup;
    }
}

public sealed class ArcadeSurvivorPointsPickupManager : Component
{
    private static readonly Rgba[] Colors = [Look.Gold, Look.Cream];

    /// <summary>
    /// Null until SetConfigurableAsset has finished, so no points may be spawned before.
    /// </summary>
    private ObjectPool<ArcadeSurvivorPointsPickup> _pool = null!;

    internal MG_ArcadeSurvivor _controller = null!;
    internal ArcadeSurvivorPointsPickup _pointsTemplate = null!;
    internal SurvivorEffects _effects = null!;

    public async Task SetConfigurableAsset(ArcadeSurvivorPointsPickupConfig configurableAsset)
    {
        // The template is set up before the pool exists, so that the clones are made from dressed
        // art.
        await _pointsTemplate.Setup(configurableAsset);
        _pool = new(
            () =>
            {
                var pickup = _pointsTemplate.Node.Clone(Node).Get<ArcadeSurvivorPointsPickup>()!;
                pickup._manager = this;
                return pickup;
            },
            onReturn: pickup => pickup.Node.On = false
        );
    }

    public void SpawnPointsPickup(Vector2 spawnPoint)
    {
        var pickup = _pool.Get();
        pickup.Node.Position = spawnPoint;
        pickup.Node.On = true;
    }

    internal bool Collect(ArcadeSurvivorPointsPickup pickup)
    {
        if (!_controller.CoreGameLoopRunning)
            return false;
        var place = pickup.Node.Position;
        _effects.Glitter(place, Colors);
        _controller.AddPointsPickupPoints(place);
        // The sounds come from the template's config, which serves all clones.
        _controller.PlayOneOf(_pointsTemplate.config!._collectedSounds);
        return true;
    }

    internal void Release(ArcadeSurvivorPointsPickup pickup) => _pool.Release(pickup);
}

/// <summary>A blast around the hero that grows and destroys every hazard it reaches.</summary>
public sealed class ArcadeSurvivorBombPower : Component
{
    private const float Reach = 460,
        Time = 0.5f,
        Rim = 40;

    private OpacityGroup _look = null!;

    internal ArcadeSurvivorHazardManager _hazards = null!;

    /// <summary>A second bomb during the blast starts it again at the hero's new position.</summary>
    public void ActivateBomb(Vector2 place)
    {
        // Stops the earlier blast, whose end would otherwise switch the node off in the middle of
        // the new one.
        Tweens.KillAll(Node);
        Node.Position = place;
        Node.On = true;
        _look.Alpha = 1;
        _hazards._controller.PlaySound("SFX_BubbleBomb");
        _hazards._controller._gameCamera.Shake(0.4f, 10);
        // The size is a diameter, hence twice the reach: it grows from 80 to 920 in half a second.
        Node.GrowTo(new(2 * Reach), Time).From(new(80)).OnEnd(BombComplete);
        _look.FadeTo(0, Time).Ease(Ease.InCubic);
    }

    protected override void OnStep()
    {
        // Half the width is the radius. With the rim, the reach goes from 80 at the start to 500
        // at the end.
        var reach = Node.Box.Width / 2 + Rim;
        // The loop ends when no hazard is in reach, so EliminateHazard must remove the hazard from
        // those that Closest finds.
        while (_hazards.Closest(Node.Position, reach) is { } hazard)
            _hazards.EliminateHazard(hazard);
    }

    private void BombComplete() => Node.On = false;

    internal static ArcadeSurvivorBombPower Build(Node world)
    {
        var node = new Node("Bomb", world) { On = false };
        var bomb = node.Add<ArcadeSurvivorBombPower>();
        bomb._look = node.Add<OpacityGroup>();
        var look = node.Add<SpritePicture>();
        (look.Key, look.Hits) = ("survivor/blast", false);
        return bomb;
    }
}
