using System.Numerics;

namespace Velmora;

/// <summary>Sends hazards: single ones from beyond the edges, and waves that grow and come from another side each time.</summary>
public sealed class ArcadeSurvivorHazardManager : Component
{
    private const float _obstacleSpawnInterval = 1.5f,
        _shootableStartSpeed = 2;
    private const int _hitsToDestroy = 2,
        _shootableSpawnLimit = 50,
        _startingWaveSize = 4,
        _maxWaveSize = 9,
        _angleIncrement = 45;
    private const int Fan = 10;
    private const float Blink = 0.2f;

    /// <summary>Speed that flying and new hazards gain per second, in units per step.</summary>
    internal const float _speedIncreasePerFixedUpdate = 0.03f;

    private readonly List<ArcadeSurvivorHazard> _active = [];
    private ObjectPool<ArcadeSurvivorHazard>? _pool;
    private float _currentSpeed = _shootableStartSpeed,
        _obstacleSpawnTimer,
        _waveSpawnTimer;
    private int _perWave = _startingWaveSize,
        _waveAngle,
        _waves,
        _single;

    internal MG_ArcadeSurvivor _controller = null!;
    internal ArcadeSurvivorHazard _arcadeSurvivorHazardTemplate = null!;
    internal OffScreenIndicatorManager _offScreenIndicatorManager = null!;

    internal SurvivorEffects Effects { get; set; } = null!;
    public IReadOnlyList<ArcadeSurvivorHazard> Active => _active;
    public bool IsCoreGameLoopRunning => _controller.CoreGameLoopRunning;
    public Vector2 PlayerPosition => _controller.HeroPosition;

    public async Task SetConfigurableAsset(ArcadeSurvivorHazardConfig configurableAsset)
    {
        await _arcadeSurvivorHazardTemplate.Setup(configurableAsset);
        _pool = new(
            () =>
            {
                var hazard = _arcadeSurvivorHazardTemplate.Node.Clone(Node).Get<ArcadeSurvivorHazard>()!;
                hazard._manager = this;
                return hazard;
            },
            _active.Add,
            hazard =>
            {
                hazard.Node.On = false;
                _active.Remove(hazard);
            }
        );
    }

    // ---- called in every step of play

    public void SpawnAsWavesFixedUpdate()
    {
        _waveSpawnTimer += App.Clock.StepDelta;
        if (_waves > 0 && _waveSpawnTimer <= _obstacleSpawnInterval * _perWave)
            return;
        _waveSpawnTimer = 0;
        _controller.SpawnHazardWave(_perWave, _waveAngle);
        _waves++;
        _perWave = Math.Min(_perWave + 1, _maxWaveSize);
        _waveAngle = (_waveAngle + _angleIncrement) % 360;
    }

    public void SpawnOverTimeFixedUpdate()
    {
        var dt = App.Clock.StepDelta;
        _currentSpeed += _speedIncreasePerFixedUpdate * dt;
        _obstacleSpawnTimer += dt;
        // At the limit the timer runs on, so that the next hazard comes as soon as there is room.
        if (_obstacleSpawnTimer <= _obstacleSpawnInterval || _active.Count >= _shootableSpawnLimit)
            return;
        _obstacleSpawnTimer = 0;
        _controller.SpawnHazard();
        Log.Info($"Spawned # {_single}, interval {_obstacleSpawnInterval}");
    }

    /// <summary>Sends a single hazard, which looks like one of the earlier waves.</summary>
    /// <param name="seen">Area that the camera shows.</param>
    public void SpawnHazard(Area seen, ISeededRandom randomizer, HazardDrop drop) =>
        Spawn(EdgePlace(seen, randomizer), drop, _single++ % Math.Max(_waves, 1));

    /// <summary>A random position just outside the view. It always takes three random numbers.</summary>
    internal static Vector2 EdgePlace(Area seen, ISeededRandom randomizer)
    {
        var side = randomizer.Range(0, 4);
        var (u, v) = (randomizer.Range(0f, 1f), randomizer.Range(0f, 1f));
        return side switch
        {
            0 => new(seen.X - PlayerBounds.SpawnOffset, seen.Y + v * seen.Height),
            1 => new(seen.Right + PlayerBounds.SpawnOffset, seen.Y + v * seen.Height),
            2 => new(seen.X + u * seen.Width, seen.Top + PlayerBounds.SpawnOffset),
            _ => new(seen.X + u * seen.Width, seen.Y - PlayerBounds.SpawnOffset),
        };
    }

    /// <summary>Sends one hazard of a wave. The wave fans out around its direction: 0, -10, 20, -30 degrees and so on.</summary>
    /// <param name="radius">Distance from the hero.</param>
    public void SpawnWaveBasedHazard(int waveAngle, int hazardInWaveIndex, float radius, HazardDrop drop)
    {
        var turn = Fan * hazardInWaveIndex * (hazardInWaveIndex % 2 == 0 ? 1 : -1);
        var (sin, cos) = MathF.SinCos((waveAngle + turn) * MathF.PI / 180);
        Run(WarnIncomingSpawn(PlayerPosition + radius * new Vector2(-sin, cos), drop));
    }

    private IEnumerator<Wait> WarnIncomingSpawn(Vector2 spawnPoint, HazardDrop drop)
    {
        var wave = _waves;
        var arrow = _offScreenIndicatorManager.ShowIncomingHazardIndicator(spawnPoint);
        yield return Wait.Seconds(Blink);
        arrow.Node.On = false;
        yield return Wait.Seconds(Blink);
        arrow.Node.On = true;
        yield return Wait.Seconds(Blink);
        _offScreenIndicatorManager.HideIndicator(arrow);
        yield return Wait.Seconds(Blink);
        if (IsCoreGameLoopRunning)
            Spawn(spawnPoint, drop, wave);
    }

    internal void Spawn(Vector2 place, HazardDrop drop, int wave = 0) =>
        _pool?.Get().Spawn(place, _currentSpeed, _hitsToDestroy, drop, wave);

    // ---- hits

    /// <summary>The closest living hazard, or null.</summary>
    /// <param name="accepts">Receives the vector from the position to the hazard.</param>
    public ArcadeSurvivorHazard? Closest(Vector2 place, float reach = float.PositiveInfinity, Func<Vector2, bool>? accepts = null)
    {
        ArcadeSurvivorHazard? closest = null;
        var leastSquared = reach * reach;
        foreach (var hazard in _active)
        {
            var offset = hazard.Body.Place - place;
            if (!hazard.IsAlive || offset.LengthSquared() >= leastSquared || accepts?.Invoke(offset) == false)
                continue;
            (closest, leastSquared) = (hazard, offset.LengthSquared());
        }
        return closest;
    }

    /// <summary>Counts one hit. Further hits in the step that destroys the hazard are ignored.</summary>
    public void DamageHazard(ArcadeSurvivorHazard hazard)
    {
        if (!hazard.IsAlive)
            return;
        if (hazard.DealtDamage())
            Destroy(hazard, hazard.Drop);
        else
            _controller.PlaySound("hit");
    }

    /// <summary>Destroys a hazard by the bomb. It earns points, but leaves no item behind.</summary>
    public void EliminateHazard(ArcadeSurvivorHazard hazard)
    {
        if (!hazard.IsAlive)
            return;
        hazard.Eliminate();
        Destroy(hazard, default);
    }

    private void Destroy(ArcadeSurvivorHazard hazard, HazardDrop drop)
    {
        var place = hazard.Body.Place;
        _controller.OnShootableDestroyed(place, drop);
        _controller.PlayOneOf(_arcadeSurvivorHazardTemplate.config!._hazardDamagedSounds);
        Effects.Explode(place);
        _pool!.Release(hazard);
    }
}
