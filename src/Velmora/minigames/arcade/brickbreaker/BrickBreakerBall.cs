/*
 * Provides the ball with its look, the flight data of each ball and the shield that catches balls.
 * Build makes an inactive template with body, collider, trail and BallBehaviour, and ProcessConfig
 * dresses it. BallBehaviour and the shield both work from the contact events of a Body. SetUp must
 * connect a BallBehaviour to the game before its contacts count, and Fly has to be told the
 * distance flown.
 */
using System.Numerics;

namespace Velmora;

/// <summary>A ball and its look. The one in the scene is the template for those in play.</summary>
public sealed class BrickBreakerBall : DressedMinigameAsset<BrickBreakerBallConfig>
{
    public const string PlayerTag = "Player";

    private const float Size = 36,
        Mass = 2;

    private Emitter _trail = null!;

    public override async Task ProcessConfig()
    {
        // Only the art is mirrored; the collider sits on the parent node and keeps its shape.
        _artContainer.Node.Scale = new(config!.flipX ? -1 : 1, config.flipY ? -1 : 1);
        await _artContainer.Show(config.artAssetInfo);
        // Must follow the await, as it reads the art just shown. The trail takes the first colour;
        // art without tintable parts or colours leaves the trail as it was.
        if (_artContainer.Art is IMultiTintable { HasTintTargets: true } art && art.GetColors() is [var color, ..])
            _trail.Colors = [color.WithAlpha(0.42f)];
        await base.ProcessConfig();
    }

    internal static BrickBreakerBall Build(Node world)
    {
        var node = new Node("Ball", world) { Tag = PlayerTag, On = false };
        node.Box.Size = new(Size);
        var ball = node.Add<BrickBreakerBall>();
        var body = node.Add<Body>();
        (body.Kind, body.Upright, body.Mass) = (BodyKind.Free, true, Mass);
        var hull = node.Add<Collider>();
        (hull.Form, hull.Bounce, hull.Friction) = (ColliderForm.Circle, 1, 0);
        ball._trail = node.Add<Emitter>();
        (ball._trail.PerUnit, ball._trail.Life, ball._trail.Size) = (1 / 23f, 0.24f, 32);
        ball._trail.Colors = [Look.Cream.WithAlpha(0.4f)];
        ball._artContainer = node.Fill("Art").Add<ArtSlot>();
        node.Add<BallBehaviour>();
        return ball;
    }

    [Template("BB_Ball_Flat")]
    private static Node BuildFlat()
    {
        var node = new Node("BB_Ball_Flat");
        node.Box.Size = new(Size);
        var asset = node.Add<MultiTintableMinigameAsset>();
        // Only brick/ball is put in a colour set; the light layer above it is not part of the set.
        asset.ColoredGraphics = [new GraphicSet(Layer("brick/ball"))];
        Layer("brick/ball-light");
        asset.DetectSpriteRenderers();
        return node;

        SpritePicture Layer(string sprite)
        {
            var picture = node.Fill(sprite).Add<SpritePicture>();
            (picture.Key, picture.Hits) = (sprite, false);
            return picture;
        }
    }
}

/// <summary>Flight data of a ball: its combo, and whether it needs help.</summary>
public sealed class BallBehaviour : Component
{
    private const int comboPointsIncreaser = 5,
        WallsInARow = 3;
    private const float Flat = 50,
        PushOut = 100;

    private MG_brickBreaker _mgBrickBreaker = null!;
    /// <summary>
    /// The first counts contacts in a row with nodes named as walls, the second returns to the
    /// paddle since the last contact with anything but walls.
    /// </summary>
    private int _hitWallCount,
        _hitPaddleCount;

    /// <summary>Bonus for the brick that is being hit. It grows with each brick since the paddle.</summary>
    public int ComboPoints { get; private set; }

    /// <summary>True after three returns to the paddle on which the ball met only walls.</summary>
    public bool AllowAimAssist { get; private set; }

    /// <summary>Distance since the ball met the paddle or a breakable brick.</summary>
    public float DistanceSinceHit { get; private set; }

    /// <summary>Distance since the ball met a breakable brick.</summary>
    public float Idle { get; private set; }

    private bool MultiballIsActive => _mgBrickBreaker.ActiveBallsCount > 1;

    /// <summary>
    /// Call it once per ball. Each call adds its handlers again, so a second one would count every
    /// contact twice.
    /// </summary>
    public void SetUp(MG_brickBreaker mgBrickBreaker)
    {
        _mgBrickBreaker = mgBrickBreaker;
        // One step below zero, so that the first brick after the paddle brings 0, the next 5, then
        // 10.
        ComboPoints = -comboPointsIncreaser;
        var body = Node.Get<Body>()!;
        body.Hit += meeting =>
        {
            if (meeting.Other.Node.Get<IBrickObject>() is { } brick)
            {
                // Bricks of type Wall leave combo and distances untouched, so a ball caught
                // between them still counts as idle.
                if (brick.BrickOType == BrickObjectType.Wall)
                    return;
                ComboPoints += comboPointsIncreaser;
                DistanceSinceHit = Idle = 0;
            }
            else if (meeting.Other.Node.FindParent<BrickBreakerPaddle>() != null)
            {
                DistanceSinceHit = 0;
                // With several balls in play the combo survives the paddle.
                if (!MultiballIsActive)
                    ComboPoints = -comboPointsIncreaser;
            }
        };
        body.Left += meeting =>
        {
            // Walls are recognised by their node's name, so renaming one changes both counts.
            var wall = meeting.Other.Node.Name.Contains("Wall");
            _hitWallCount = wall ? _hitWallCount + 1 : 0;
            // Paddle, wall, paddle, wall, paddle makes 3. A contact with something else, such as
            // the shield, starts again at 0.
            if (meeting.Other.Node.FindParent<BrickBreakerPaddle>() != null)
                _hitPaddleCount++;
            else if (!wall)
                _hitPaddleCount = 0;
        };
    }

    /// <summary>
    /// The paddle resets only DistanceSinceHit, so Idle is never the smaller of the two.
    /// </summary>
    public void Fly(float distance) => (DistanceSinceHit, Idle) = (DistanceSinceHit + distance, Idle + distance);

    protected override void OnFrame()
    {
        if (_hitWallCount >= WallsInARow)
        {
            // Push the ball up or down. Otherwise it could bounce between the side walls for ever.
            var body = Node.Get<Body>()!;
            var velocity = body.Velocity;
            // A velocity of (400, 30) becomes (400, 130), and (400, -30) becomes (400, -130). The
            // total speed rises too, here from about 401 to 421.
            if (MathF.Abs(velocity.Y) < Flat)
                body.Velocity = new(velocity.X, velocity.Y + (velocity.Y >= 0 ? PushOut : -PushOut));
            // Also reset when no push was needed, so the next check takes three more wall
            // contacts.
            _hitWallCount = 0;
        }
        AllowAimAssist = _hitPaddleCount > 2;
    }
}

/// <summary>A shield under the paddle. It saves a number of balls.</summary>
public sealed class BrickBreakerShieldObject : Component
{
    private SpritePicture _shieldSprite = null!;
    private IReadOnlyList<string> _shieldCrackSprites = [];
    private int _shieldHitCount = -1;

    /// <summary>
    /// Needs at least one sprite, as the first is shown at once. Another call restores a damaged
    /// shield to full strength.
    /// </summary>
    public void SetShieldActive(IReadOnlyList<string> crackSprites)
    {
        (_shieldCrackSprites, _shieldHitCount) = (crackSprites, 0);
        _shieldSprite.Key = crackSprites[0];
        Node.On = true;
        _shieldSprite.Node.ScaleTo(1, 0.25f).From(new(0, 1)).Ease(Ease.OutBack);
    }

    /// <summary>
    /// Subscribed at creation and not in SetShieldActive, so a shield activated again does not
    /// count a hit twice.
    /// </summary>
    protected override void OnCreate() =>
        Node.Get<Body>()!.Hit += meeting =>
        {
            if (meeting.Other.Node.Get<BrickBreakerBall>() != null)
                HitShield();
        };

    private void HitShield()
    {
        // The number of sprites is the number of balls saved. With three, the first two hits show
        // sprites 1 and 2, and the third switches the shield off.
        if (++_shieldHitCount < _shieldCrackSprites.Count)
            _shieldSprite.Key = _shieldCrackSprites[_shieldHitCount];
        else
            Node.On = false;
    }

    internal static BrickBreakerShieldObject Build(Node world, Vector2 place)
    {
        var node = new Node("Shield", world) { Position = place, On = false };
        node.Box.Size = new(650, 28);
        var shield = node.Add<BrickBreakerShieldObject>();
        shield._shieldSprite = node.Fill("Look").Add<SpritePicture>();
        shield._shieldSprite.Hits = false;
        node.Add<Body>();
        (node.Add<Collider>().Bounce, node.Get<Collider>()!.Friction) = (1, 0);
        return shield;
    }
}
