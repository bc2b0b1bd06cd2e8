using System.Numerics;
using Newtonsoft.Json;

namespace Velmora;

/// <summary>Sets more balls free; they can be seen bouncing inside.</summary>
public sealed class BallMultiplierBrickObject : PowerBrickObject<BallMultiplierBrickObject.BallMultiplierBrickObjectConfig>
{
    public const string Key = "BB_Brick_Balls";

    private const float PreviewBall = 16;

    public sealed class BallMultiplierBrickObjectConfig : BrickObjectConfig
    {
        public int ballCount = 3;

        /// <summary>Always stored: the first of its values would otherwise be left out and read back as the other.</summary>
        [JsonProperty(DefaultValueHandling = DefaultValueHandling.Include)]
        public BallDirection direction = BallDirection.AllAxis;

        /// <summary>The level's ball, for the look of those inside.</summary>
        public BrickBreakerBallConfig? ballConfig;
    }

    private ArtSlot[] _visualBalls = [];

    public override BrickObjectType BrickOType => BrickObjectType.BallMultiplier;

    public void GetBallInformation(out int ballCount, out BallDirection direction) =>
        (ballCount, direction) = (config!.ballCount, config.direction);

    /// <summary>The level's ball looks different now.</summary>
    public void SetUpBalls() => _ = ProcessConfig();

    public override Task ProcessConfig()
    {
        foreach (var ball in _visualBalls)
            _ = ball.Show(config?.ballConfig?.artAssetInfo ?? new BrickBreakerBallConfig().artAssetInfo);
        return base.ProcessConfig();
    }

    [Template(Key)]
    private static Node Build()
    {
        var brick = Build<BallMultiplierBrickObject>(Key, Look.Sky);
        brick._visualBalls = Enumerable
            .Range(0, 3)
            .Select(_ =>
            {
                var ball = new Node("Ball", brick.Node);
                ball.Box.Size = new(PreviewBall);
                ball.Add<BallMultiplierMovement>();
                ball.Add<Decoration>();
                return ball.Add<ArtSlot>();
            })
            .ToArray();
        return brick.Node;
    }
}

/// <summary>Moves a little ball to and fro inside its brick.</summary>
public sealed class BallMultiplierMovement : Component
{
    private const int widthSpeed_Fast = 60;

    // The rim and the lip of the brick stay free.
    private static readonly Vector2 Rim = new(12, 18),
        Middle = new(0, 3);

    private Vector2 _brickSize,
        _speeds;

    /// <summary>Only sideways, where the balls will go that way.</summary>
    public bool horizontalMovement { get; set; }

    protected override void OnShow() => Measure();

    private void Measure()
    {
        _brickSize = Vector2.Max(Vector2.Zero, Node.Parent!.Box.Size - Rim - Node.Box.Size);
        _speeds = new(_brickSize.X * (0.5f + Random.Shared.NextSingle() / 2), _brickSize.Y * (0.5f + Random.Shared.NextSingle() / 2));
    }

    protected override void OnFrame()
    {
        if (Node.Parent!.Box.Size - Rim - Node.Box.Size != _brickSize)
            Measure();
        var time = (float)(App.Clock.RawTime % 10_000);
        Node.Position =
            Middle
            + (
                horizontalMovement
                    ? new(PingPong(time * widthSpeed_Fast, _brickSize.X), 0)
                    : new(PingPong(time * _speeds.X, _brickSize.X), PingPong(time * _speeds.Y, _brickSize.Y))
            );
    }

    /// <summary>There and back over the length, about its middle.</summary>
    private static float PingPong(float way, float length) =>
        length <= 0 ? 0 : length - MathF.Abs(way % (2 * length) - length) - length / 2;
}
