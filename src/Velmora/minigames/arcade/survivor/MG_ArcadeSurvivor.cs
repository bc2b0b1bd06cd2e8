/*
 * Runs the rules of a round: it passes input to the hero, triggers the spawning, keeps the score
 * by source and ends the game. OnStep drives play, and the managers call back here for drops,
 * destroyed hazards, collected items and the lost last life. CoreGameLoopRunning is the common
 * switch that the hero and the hazards check before they act. EndSequence turns it off for good,
 * and a delayed summary then completes the game. Preloading must be done before MG_startGame,
 * which hands the hero's art to the bullets.
 */
using System.Numerics;
using Newtonsoft.Json;

namespace Velmora;

/// <summary>Steer the hero among more and more hazards. The hero shoots by itself. The round ends with the last life.</summary>
public sealed class MG_ArcadeSurvivor : MiniGameController<MG_ArcadeSurvivor.ArcadeSurvivorConfig>
{
    /// <summary>Options that players may change.</summary>
    public interface IModData : IGameOptions
    {
        ArcadeSurvivorHeroConfig HeroModConfig { get; set; }
        ArcadeSurvivorHazardConfig HazardModConfig { get; set; }
        ArcadeSurvivorBackgroundConfig BackgroundModConfig { get; set; }
        ArcadeSurvivorPointsPickupConfig PointsModConfig { get; set; }
    }

    public sealed class ArcadeSurvivorConfig : BaseGameConfig, IModData
    {
        public int _pointsPerSecond = 10;
        /// <summary>
        /// In seconds. Together with the rate above it gives 0.1 * 10 = 1 point per update.
        /// </summary>
        public float _pointsUpdateInterval = 0.1f;
        public int _pointsOnHazardDestroy = 10;
        public int _pointsPickupValue = 100;
        public float _powerUpPickupPointsMultiplier = 2;
        public int _lifeCount = 3;

        // Replace the stock look as a whole. Otherwise the stored one would be mixed with it.
        [JsonProperty(ObjectCreationHandling = ObjectCreationHandling.Replace)]
        public ArcadeSurvivorHeroConfig HeroModConfig { get; set; } = new();

        [JsonProperty(ObjectCreationHandling = ObjectCreationHandling.Replace)]
        public ArcadeSurvivorHazardConfig HazardModConfig { get; set; } = new();

        [JsonProperty(ObjectCreationHandling = ObjectCreationHandling.Replace)]
        public ArcadeSurvivorBackgroundConfig BackgroundModConfig { get; set; } = new();

        [JsonProperty(ObjectCreationHandling = ObjectCreationHandling.Replace)]
        public ArcadeSurvivorPointsPickupConfig PointsModConfig { get; set; } = new();

        public override void Clamp()
        {
            base.Clamp();
            // The counter needs at least one heart and has room for six.
            _lifeCount = Math.Clamp(_lifeCount, 1, ArcadeSurvivorLifeCounter.Most);
            _pointsUpdateInterval = MathF.Max(_pointsUpdateInterval, 0.02f);
            // Stored options may contain null. The stock look replaces it, because preloading
            // reads these configs without a check.
            HeroModConfig ??= new();
            HazardModConfig ??= new();
            BackgroundModConfig ??= new();
            PointsModConfig ??= new();
        }
    }

    /// <summary>Points by their source.</summary>
    public record struct PointsTracker(int SurvivalPoints, int HazardPoints, int PickupPoints, int PickupPowers)
    {
        public readonly int Total => SurvivalPoints + HazardPoints + PickupPoints + PickupPowers;
    }

    /// <summary>
    /// Links the pool request in ShowPoints with the builder BuildPoints, so both must use the same
    /// name.
    /// </summary>
    private const string PointsTemplate = "Injected/Effects/SurvivorPoints";
    private const int GoodTime = 60;
    private const float SummaryDelay = 1,
        Aside = 70,
        PointsTime = 1.1f;

    /// <summary>Five steps of 0.02 s add up to slightly less than 0.1 s.</summary>
    private const float Tolerance = 1e-4f;

    internal ArcadeSurvivorHero _hero = null!;
    internal ArcadeSurvivorBulletManager _bulletManager = null!;
    internal ArcadeSurvivorHazardManager _hazardManager = null!;
    internal ArcadeSurvivorPowerUpManager _powerUpManager = null!;
    internal ArcadeSurvivorPointsPickupManager _pointsPickupManager = null!;
    internal ArcadeSurvivorLifeCounter _lifeCounter = null!;
    internal ArcadeSurvivorSummaryWidget _levelSummaryWidget = null!;
    internal ArtSlot _backgroundParent = null!;
    internal VirtualJoystick _joystick = null!;
    internal SurvivorNight _night = null!;
    internal Camera _gameCamera = null!;

    private PointsTracker _pointsTracker;
    private float _pointsTimer;
    /// <summary>
    /// Counts the drops drawn for single hazards and waves together. It is raised before use, so
    /// the first hazard is number 1.
    /// </summary>
    private int _totalHazardsSpawned;
    private bool _endSequence;

    public override string MgKey => "arcadesurvivor";

    /// <summary>A minute is a full success.</summary>
    protected override (int Right, int Of) MG_achieved => _night.Time < GoodTime ? ((int)_night.Time, GoodTime) : default;
    protected override string MG_achievedWhat => "seconds";

    /// <summary>
    /// Turns false as soon as EndSequence starts, long before _gameIsCompleted is set by the
    /// summary.
    /// </summary>
    public bool CoreGameLoopRunning => MG_playing && !_gameIsCompleted && !_endSequence;
    public Vector2 HeroPosition => _hero.Body.Place;
    public PointsTracker Points => _pointsTracker;
    public override int ScoreEarned => _pointsTracker.Total;

    // ---- before play

    protected override void MG_awake() => _powerUpManager.SetupStreakAssist();

    protected override void MG_initGame()
    {
        MG_tutorialText = "Put your thumb down anywhere and steer.\nShots find their way alone!";
        MgEndPause = 0;
    }

    protected override async Task PreloadAssetsRoutine()
    {
        // These loads start here and are awaited at the end, so they run alongside the hero's.
        var others = Task.WhenAll(
            _backgroundParent.Show(_gameConfig.BackgroundModConfig.ArtAssetInfo),
            _hazardManager.SetConfigurableAsset(_gameConfig.HazardModConfig),
            _pointsPickupManager.SetConfigurableAsset(_gameConfig.PointsModConfig)
        );
        _lifeCounter.Initialize(_gameConfig._lifeCount);
        await _hero.Setup(_gameConfig.HeroModConfig);
        // Needs the art from the line before. The trail is part of the background's config, not of
        // the hero's.
        await _hero.SetupTrail(_gameConfig.BackgroundModConfig._advancedTrailFxInfo);
        await others;
    }

    protected override IEnumerator<Wait> MG_startGame()
    {
        _bulletManager.Setup(_hero.SpawnedArtAsset);
        _joystick.Node.On = true;
        yield return Wait.Frame;
    }

    // ---- play

    protected override void OnStep()
    {
        if (!CoreGameLoopRunning)
            return;
        _hero.ProcessInput(_joystick.InputVector);
        // Waves and single hazards draw from the same random numbers, so the order of these two
        // calls decides which hazard gets which item.
        _hazardManager.SpawnAsWavesFixedUpdate();
        _hazardManager.SpawnOverTimeFixedUpdate();
        _pointsTimer += App.Clock.StepDelta;
        // With steps of 0.02 s and an interval of 0.1 s the points come in the fifth step.
        if (_pointsTimer < _gameConfig._pointsUpdateInterval - Tolerance)
            return;
        // The product of interval and rate is rounded for each update, so half a point or less
        // adds nothing.
        _pointsTimer = 0;
        // No animation, because these points come ten times a second.
        _pointsTracker.SurvivalPoints += (int)MathF.Round(_gameConfig._pointsUpdateInterval * _gameConfig._pointsPerSecond);
    }

    /// <summary>Sends a hazard from beyond an edge of the view. The item that it will leave behind is drawn first.</summary>
    public void SpawnHazard()
    {
        // Uses the round's random numbers before SpawnHazard takes three more for the position.
        // Swapping the two would change the whole sequence that follows.
        var drop = _powerUpManager.GetNextPower(MG_Random, ++_totalHazardsSpawned);
        _hazardManager.SpawnHazard(_gameCamera.Seen, MG_Random, drop);
    }

    public void SpawnHazardWave(int hazardsInWave, int waveAngle)
    {
        for (var i = 0; i < hazardsInWave; i++)
        {
            // Drawn now, although the hazard appears only 0.8 s later, after its warning arrow.
            // Single hazards sent in the meantime therefore cannot change the items of the wave.
            var drop = _powerUpManager.GetNextPower(MG_Random, ++_totalHazardsSpawned);
            _hazardManager.SpawnWaveBasedHazard(waveAngle, i, _gameCamera.Size, drop);
        }
    }

    /// <summary>Plays one of the sounds. It does not use the random numbers of the round.</summary>
    internal void PlayOneOf(IReadOnlyList<ModSound>? sounds)
    {
        // A missing or empty list plays nothing.
        if (sounds is { Count: > 0 })
            _soundManager.PlaySound(sounds[MG_AnimRNG.Range(0, sounds.Count)]);
    }

    internal void PlaySound(ModSound sound) => _soundManager.PlaySound(sound);

    internal void PlaySound(string sound, float pitch = 1) => _soundManager.PlaySound(sound, pitch);

    public void OnShootableDestroyed(Vector2 position, HazardDrop drop)
    {
        // A hazard can be destroyed beyond the edge. Its item is moved to where the hero can fly,
        // since the hero is held by the same bounds.
        position = PlayerBounds.Clamp(position);
        _pointsTracker.HazardPoints += _gameConfig._pointsOnHazardDestroy;
        ShowPoints(_gameConfig._pointsOnHazardDestroy, position);
        // A power takes precedence over points. The bomb passes an empty drop, which meets neither
        // condition and leaves nothing.
        if (drop.Power is { } power)
            _powerUpManager.SpawnPowerUp(position, power);
        else if (drop.SpawnsPickup)
            _pointsPickupManager.SpawnPointsPickup(position);
    }

    public void AddPointsPickupPoints(Vector2 position)
    {
        _pointsTracker.PickupPoints += _gameConfig._pointsPickupValue;
        ShowPoints(_gameConfig._pointsPickupValue, position);
    }

    public void ProcessPowerUp(PowerUpType powerUp, Vector2 position)
    {
        switch (powerUp)
        {
            case PowerUpType.FireRateUp:
                _hero.ActivateRapidShot();
                break;
            case PowerUpType.Shield:
                _hero.ActivateShield();
                break;
            case PowerUpType.SpreadShot:
                _hero.ActivateSpreadShot();
                break;
            case PowerUpType.PierceShot:
                _hero.ActivatePierceShot();
                break;
            case PowerUpType.RegainHealth:
                // At full lives the counter ignores this, but the points below are still earned.
                _lifeCounter.LivesRemaining++;
                break;
            case PowerUpType.Bomb:
                _hero.ActivateBomb();
                break;
            default:
                // Throws before points are added, so a new power type needs its own case here.
                throw new ArgumentOutOfRangeException(nameof(powerUp), "MG_ArcadeSurvivor ProcessPowerUp was given a bad PowerUpType");
        }
        // With the default values 2 * 100 = 200 points.
        var points = (int)MathF.Round(_gameConfig._powerUpPickupPointsMultiplier * _gameConfig._pointsPickupValue);
        _pointsTracker.PickupPowers += points;
        ShowPoints(points, position);
    }

    private void ShowPoints(int points, Vector2 position)
    {
        // By default an item's 100 or 200 points exceed the 10 for a hazard. Hazards themselves
        // never count as a bonus, because the comparison is strict.
        var isBonus = points > _gameConfig._pointsOnHazardDestroy;
        // The hero covers the collected item, so its points start beside the hero.
        if (isBonus)
            position.Y += Aside;
        // Without points or a free bubble only the display is skipped, as the caller has already
        // counted the points.
        if (points != 0 && PointsManager?.GetPooledObject(PointsTemplate) is CarRacingPointsVfx bubble)
        {
            bubble.SetIsBonus(isBonus).SetWorldPosition(position, _gameCamera);
            bubble.SetAnimationDuration(PointsTime).SetPointsValue(points).Animate();
        }
        if (isBonus)
            MG_gamesController.AnimateScoreChanged();
    }

    /// <summary>Smaller and shorter than in other games, so that they do not hide hazards.</summary>
    [Template(PointsTemplate)]
    private static Node BuildPoints()
    {
        var node = CarRacingPointsVfx.Build();
        node.Get<CarRacingPointsVfx>()!.PlateSize = 0.6f;
        return node;
    }

    // ---- the end

    /// <summary>Stops the round after the last life and counts the points.</summary>
    public void EndSequence()
    {
        // A second call would start another explosion and another summary.
        if (_endSequence)
            return;
        // Set first, so that play has already stopped for whatever the calls below trigger.
        _endSequence = true;
        _joystick.Node.On = false;
        _hero.PlayerLose();
        PlayedOut();
        CallLater(ShowScoreSummary, SummaryDelay);
    }

    private void ShowScoreSummary()
    {
        _lifeCounter.HideWarning();
        // The game counts as completed only when the summary calls back. Until then _endSequence
        // alone holds play.
        _levelSummaryWidget.Setup(_pointsTracker, _night.Time, ScoreEarned, () => _gameIsCompleted = true);
    }
}
