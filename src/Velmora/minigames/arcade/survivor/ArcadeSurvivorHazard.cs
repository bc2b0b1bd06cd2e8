using System.Numerics;

namespace Velmora;

/// <summary>
/// Item that a hazard leaves behind when it is shot. It is drawn before the hazard appears, so that both players of a duel get the same.
/// </summary>
/// <param name="Power">Null for points.</param>
public readonly record struct HazardDrop(bool SpawnsPickup, PowerUpType? Power);

/// <summary>Flies straight at the hero and gets faster all the time.</summary>
public sealed class ArcadeSurvivorHazard : DressedMinigameAsset<ArcadeSurvivorHazardConfig>
{
    private const float Size = 138,
        Hull = 88,
        Sway = 5;

    [Inject]
    private readonly ConfigurableMinigameAssetManager _assetManager = null!;

    private Node _look = null!,
        _dazed = null!;
    private float _currentSpeed;
    private int _hitPoints;

    internal ArcadeSurvivorHazardManager _manager = null!;

    public Body Body => Node.Get<Body>()!;
    public bool IsAlive => _hitPoints > 0 && Node.On;
    public HazardDrop Drop { get; private set; }

    /// <summary>Changes each time the hazard comes back from the pool.</summary>
    public int Life { get; private set; }

    public override async Task ProcessConfig()
    {
        await _artContainer.Show(config!.ArtAssetInfo);
        if (_artContainer.Art == null)
            Log.Error($"Art '{config.ArtAssetInfo?.key}' of the hazards was not found. They stay invisible");
        await Task.WhenAll((config._hazardDamagedSounds ?? []).Select(_assetManager.LoadAudioClip));
        await base.ProcessConfig();
    }

    /// <param name="speed">Units per step.</param>
    /// <param name="wave">Number of the wave. Each wave has another look if the art has several.</param>
    internal void Spawn(Vector2 place, float speed, int hitPoints, HazardDrop drop, int wave)
    {
        (_currentSpeed, _hitPoints, Drop) = (speed, hitPoints, drop);
        _artContainer.Node.FindChild<SpriteChoice>(true)?.Choose(wave);
        Life++;
        _dazed.On = false;
        Node.Position = place;
        Node.On = true;
        MoveToPlayer();
    }

    protected override void OnStep() => MoveToPlayer();

    private void MoveToPlayer()
    {
        if (!_manager.IsCoreGameLoopRunning)
        {
            Body.Velocity = default;
            return;
        }
        var dt = App.Clock.StepDelta;
        _currentSpeed += ArcadeSurvivorHazardManager._speedIncreasePerFixedUpdate * dt;
        var offset = _manager.PlayerPosition - Body.Place;
        var distance = offset.Length();
        Body.Velocity = distance > 1e-5f ? offset * (_currentSpeed / (dt * distance)) : default;
    }

    protected override void OnFrame()
    {
        if (_manager.IsCoreGameLoopRunning)
            _look.Angle = Sway * MathF.Sin((float)App.Clock.Time * 3 + Life);
    }

    /// <returns>Whether the hit destroyed the hazard.</returns>
    internal bool DealtDamage()
    {
        if (--_hitPoints < 1)
            return true;
        _dazed.On = true;
        _dazed.PunchScale(0.4f, 0.3f, 1);
        return false;
    }

    internal void Eliminate() => _hitPoints = 0;

    internal static ArcadeSurvivorHazard Build(Node parent)
    {
        var node = new Node("Hazard", parent) { On = false };
        node.Box.Size = new(Size);
        var hazard = node.Add<ArcadeSurvivorHazard>();
        var body = node.Add<Body>();
        (body.Kind, body.Upright) = (BodyKind.Free, true);
        var hull = new Node("Hull", node);
        hull.Box.Size = new(Hull);
        (hull.Add<Collider>().Form, hull.Get<Collider>()!.Friction) = (ColliderForm.Circle, 0);
        hazard._look = node.Fill("Look");
        var art = hazard._look.Fill("Art");
        art.Add<ArcadeSurvivorSpriteController>();
        hazard._artContainer = art.Add<ArtSlot>();
        hazard._dazed = hazard._look.Fill("Dazed");
        (hazard._dazed.Add<SpritePicture>().Key, hazard._dazed.Get<SpritePicture>()!.Hits) = ("survivor/dazed", false);
        return hazard;
    }
}
