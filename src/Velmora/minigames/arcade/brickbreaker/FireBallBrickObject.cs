/*
 * A brick whose item gives the player a fire ball. When the paddle catches the item, the game sets
 * the handler for hit bricks and then calls CreateFireBall, which builds the ball at the place of
 * the item and pushes it down.
 */
namespace Velmora;

/// <summary>Drops a fire ball, which breaks every brick in its path.</summary>
public sealed class FireBallBrickObject : PowerBrickObject<FireBallBrickObject.FireBallBrickObjectConfig>
{
    public const string Key = "BB_Brick_Fire";

    private const float fireBallSpeed = 60000;

    public sealed class FireBallBrickObjectConfig : BrickObjectConfig;

    private Action<Collider>? _onTriggerEnterBrickCallback;

    public override BrickObjectType BrickOType => BrickObjectType.FireBall;
    public override string DroppableItem => "BB_Dropable_Fire";

    /// <summary>Sets the handler for each brick that the ball hits.</summary>
    public void NotifyOnTriggerEnterBrick(Action<Collider> callback) => _onTriggerEnterBrickCallback = callback;

    /// <summary>Launches the ball downwards from the item that the paddle caught.</summary>
    public void CreateFireBall(Node location, Node particleParent, Node activeBalls, IEnumerable<IBrickObject> allBricks, out Node fireBall)
    {
        var ball = FireBallBehaviour.Build(activeBalls);
        fireBall = ball.Node;
        ball.Node.WorldPosition = location.WorldPosition;
        ball.SetParticleParent(particleParent);
        // Only the solid collider ignores the given bricks. The trigger still meets them, and that
        // is how the ball notices its first brick. Bricks missing from the list, such as walls,
        // still make it bounce.
        var physics = WorldRoot.Of(ball.Node).Physics;
        foreach (var brick in allBricks)
            physics.Ignore(ball.MainCollider, brick.AssetGameObject.Get<Collider>()!);
        foreach (var other in activeBalls.Children)
        {
            if (other != ball.Node && other.Get<Collider>() is { } hull)
                physics.Ignore(ball.MainCollider, hull);
        }

        // The field is read at each hit, so a handler that is set later also takes effect.
        ball.OnTriggerEntered = collider => _onTriggerEnterBrickCallback?.Invoke(collider);
        ball.Node.Get<Body>()!.Push(new(0, -fireBallSpeed));
    }

    [Template(Key)]
    private static Node Build() => Build<FireBallBrickObject>(Key, "#FF8F4A", "sign-fire").Node;
}
