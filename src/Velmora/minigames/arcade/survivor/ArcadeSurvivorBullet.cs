using System.Numerics;

namespace Velmora;

/// <summary>A bullet. It steers towards its target. Without one it takes the first hazard nearby.</summary>
public sealed class ArcadeSurvivorBullet : Component
{
    private const float Size = 52,
        Hull = 30,
        TargetingReach = 130;

    private ArcadeSurvivorHazard? _target;
    private int _targetLife;
    private SpritePicture _look = null!;
    private Node _pierceFX = null!;
    private bool _pierces;

    // Null only in the template, which never flies.
    internal ArcadeSurvivorBulletManager _manager = null!;

    private Body Body => Node.Get<Body>()!;

    /// <param name="angle">Degrees, counter-clockwise from the right.</param>
    public void Fire(float angle, bool pierces, ArcadeSurvivorHazard? target)
    {
        _pierces = pierces;
        Aim(target);
        _pierceFX.On = pierces;
        _look.Enabled = !pierces;
        Fly(angle);
    }

    private void Aim(ArcadeSurvivorHazard? target) => (_target, _targetLife) = (target, target?.Life ?? 0);

    private void Fly(float angle)
    {
        var (sin, cos) = MathF.SinCos(angle * MathF.PI / 180);
        Body.Velocity = new Vector2(cos, sin) * ArcadeSurvivorBulletManager._bulletImpulse;
        _look.Node.Angle = _pierceFX.Angle = angle;
    }

    protected override void OnCreate() =>
        Body.Entered += meeting =>
        {
            if (!Node.On || meeting.Other.Node.FindParent<ArcadeSurvivorHazard>() is not { IsAlive: true } hazard)
                return;
            _target = null;
            _manager.Hit(hazard, Body.Place);
            if (!_pierces)
                _manager.Release(this);
        };

    protected override void OnStep()
    {
        var place = Body.Place;
        if (!PlayerBounds.View.Contains(place))
        {
            _manager.Release(this);
            return;
        }
        // The old target may have returned from the pool as another hazard.
        if (_target is { } old && (!old.IsAlive || old.Life != _targetLife))
            _target = null;
        // A piercing bullet takes no new target, because that could be the hazard that it has just passed.
        if (_target == null && !_pierces)
            Aim(_manager.Near(place, TargetingReach));
        if (_target == null)
            return;
        var offset = _target.Body.Place - place;
        if (offset != default)
            Fly(MathF.Atan2(offset.Y, offset.X) * 180 / MathF.PI);
    }

    /// <summary>Also used for heroes with their own bullets.</summary>
    internal static ArcadeSurvivorBullet Build(Node parent, string sprite = "survivor/bullet")
    {
        var node = new Node("Bullet", parent) { On = false };
        node.Box.Size = new(Hull);
        var bullet = node.Add<ArcadeSurvivorBullet>();
        var body = node.Add<Body>();
        (body.Kind, body.Upright) = (BodyKind.Driven, true);
        var hull = node.Add<Collider>();
        (hull.Form, hull.Trigger) = (ColliderForm.Circle, true);
        bullet._look = Look("Look", sprite);
        bullet._pierceFX = Look("Pierce", "survivor/bullet-pierce").Node;
        bullet._pierceFX.On = false;
        return bullet;

        SpritePicture Look(string name, string key)
        {
            var look = new Node(name, node);
            // The head of the bullet lies right of the picture's middle.
            (look.Box.Pivot, look.Box.Size) = (new(0.67f, 0.5f), new(Size));
            var picture = look.Add<SpritePicture>();
            (picture.Key, picture.Hits) = (key, false);
            return picture;
        }
    }
}

/// <summary>Pool of the bullets.</summary>
public sealed class ArcadeSurvivorBulletManager : Component
{
    /// <summary>Units per second.</summary>
    internal const float _bulletImpulse = 1000;

    private ArcadeSurvivorBullet _template = null!;
    private ObjectPool<ArcadeSurvivorBullet> _pool = null!;

    internal ArcadeSurvivorHazardManager _hazards = null!;

    public int Flying => _pool.CountActive;

    /// <param name="hero">Hero whose art may contain its own bullet.</param>
    public void Setup(ConfigurableMinigameAsset? hero)
    {
        _template = hero?.Node.FindChild<ArcadeSurvivorBullet>(true) ?? ArcadeSurvivorBullet.Build(Node);
        _pool = new(
            () =>
            {
                var bullet = _template.Node.Clone(Node).Get<ArcadeSurvivorBullet>()!;
                bullet._manager = this;
                return bullet;
            },
            onReturn: bullet => bullet.Node.On = false
        );
    }

    public void FireBullet(Vector2 originPosition, float angle, bool pierces, ArcadeSurvivorHazard? target)
    {
        var bullet = _pool.Get();
        bullet.Node.Position = originPosition;
        bullet.Node.On = true;
        bullet.Fire(angle, pierces, target);
    }

    internal ArcadeSurvivorHazard? Near(Vector2 place, float reach) => _hazards.Closest(place, reach);

    internal void Hit(ArcadeSurvivorHazard hazard, Vector2 place)
    {
        _hazards.Effects.Spark(place);
        _hazards.DamageHazard(hazard);
    }

    public void Release(ArcadeSurvivorBullet bullet) => _pool.Release(bullet);
}
