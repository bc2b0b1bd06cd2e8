/*
 * Moves a ball that carries two colliders on one body: a solid one for bouncing and a trigger that
 * reports contacts. Contacts arrive in Meet, which ends the ball, ignores the contact, or passes
 * the brick on to OnTriggerEntered. The first brick calls Ignite, which turns the solid collider
 * off, so that only the trigger still works. The creator sets the particle parent and the handler
 * before it pushes the ball.
 */
namespace Velmora;

/// <summary>A fire ball. It bounces until it hits a brick, then flies straight through all others.</summary>
public sealed class FireBallBehaviour : Component
{
    private const float Out = 0.2f;

    private Collider _isTriggerCollider = null!;
    private Node _mainShape = null!;
    private Emitter _trail = null!;
    private Node? _particleParent;
    private bool _activated,
        _ending;

    public Action<Collider>? OnTriggerEntered { get; set; }

    /// <summary>Bounces off walls and the paddle.</summary>
    public Collider MainCollider { get; private set; } = null!;

    /// <summary>Sets the parent of the particles for the first hit.</summary>
    public void SetParticleParent(Node parent) => _particleParent = parent;

    protected override void OnCreate() =>
        Node.Get<Body>()!.Entered += meeting =>
        {
            // Contacts of the solid collider are skipped here, and so are those of a ball that is
            // already shrinking.
            if (meeting.Own == _isTriggerCollider && !_ending)
                Meet(meeting.Other);
        };

    private void Meet(Collider other)
    {
        var brick = other.Node.Get<IBrickObject>();
        var wall = other.Node.Name.Contains("Wall") || brick?.BrickOType == BrickObjectType.Wall;
        // Before the first brick, only the bottom wall or the shield ends the ball. Afterwards the
        // paddle and every wall do so too, including unbreakable bricks.
        if (
            _activated && other.Node.FindParent<BrickBreakerPaddle>() != null
            || wall && (_activated || other.Node.Name.Contains("Wall_Bottom"))
            || other.Node.Get<BrickBreakerShieldObject>() != null
        )
        {
            DestroyFireball();
            return;
        }
        if (brick == null || wall)
            return;
        if (!_activated)
            Ignite();
        OnTriggerEntered?.Invoke(other);
    }

    /// <summary>
    /// Runs once per ball, before the first brick is reported.
    /// </summary>
    private void Ignite()
    {
        _activated = true;
        MainCollider.Enabled = false;
        _trail.Playing = true;
        // The burst hangs on the particle parent and not on the ball, so it can outlive the ball.
        var pop = new Node("Pop", _particleParent) { Position = Node.Position }.Add<Emitter>();
        (pop.Colors, pop.Size, pop.Speed, pop.Life) = ([Look.Gold, "#FF8F4A", Look.Cream], new(10, 26), new(120, 420), new(0.3f, 0.6f));
        pop.Burst(26);
        pop.FadeAway();
    }

    protected override void OnFrame()
    {
        // A resting ball keeps its last angle, because zero velocity has no direction. Flying
        // straight down gives -90 degrees.
        var velocity = Node.Get<Body>()!.Velocity;
        if (velocity != default)
            _mainShape.Angle = MathF.Atan2(velocity.Y, velocity.X) * 180 / MathF.PI;
        if (MathF.Abs(Node.Position.X) > Look.Width || MathF.Abs(Node.Position.Y) > Look.Height)
            Node.Destroy();
    }

    public void DestroyFireball()
    {
        _ending = true;
        MainCollider.Enabled = _isTriggerCollider.Enabled = false;
        Node.Get<Body>()!.Velocity = default;
        _trail.Playing = false;
        _mainShape.ScaleTo(0, Out).OnEnd(Node.Destroy);
    }

    internal static FireBallBehaviour Build(Node parent)
    {
        // The node stays off until it is complete, because OnCreate needs the body, which is added
        // after this component.
        var node = new Node("FireBall", parent) { On = false };
        node.Box.Size = new(50);
        var ball = node.Add<FireBallBehaviour>();
        var body = node.Add<Body>();
        (body.Kind, body.Upright) = (BodyKind.Free, true);
        ball.MainCollider = node.Add<Collider>();
        (ball.MainCollider.Form, ball.MainCollider.Bounce, ball.MainCollider.Friction) = (ColliderForm.Circle, 1, 0);
        ball._isTriggerCollider = node.Add<Collider>();
        (ball._isTriggerCollider.Form, ball._isTriggerCollider.Trigger) = (ColliderForm.Circle, true);
        ball._trail = node.Add<Emitter>();
        (ball._trail.Rate, ball._trail.Life, ball._trail.Size, ball._trail.Spread) = (70, new(0.25f, 0.5f), new(14, 34), 14);
        (ball._trail.Colors, ball._trail.Playing) = (["#FF8F4AAA", "#FFC53DAA", "#FF6D6399"], false);
        ball._mainShape = new Node("Flame", node);
        // The ball is at the front end of the picture.
        ball._mainShape.Box.Size = new(110, 50);
        (ball._mainShape.Add<SpritePicture>().Key, ball._mainShape.Get<SpritePicture>()!.Hits) = ("fireball", false);
        node.On = true;
        return ball;
    }
}
