using System.Numerics;
using Newtonsoft.Json;

namespace Velmora;

/// <summary>A brick that releases more balls. They bounce visibly inside it.</summary>
public sealed class BallMultiplierBrickObject : PowerBrickObject<BallMultiplierBrickObject.BallMultiplierBrickObjectConfig>
{
    public const string Key = "BB_Brick_Balls";

    private const float PreviewBall = 16;

    public sealed class BallMultiplierBrickObjectConfig : BrickObjectConfig
    {
        public int ballCount = 3;

        /// <summary>Always stored. The first value of the enum would be left out otherwise, and read back as the default.</summary>
        [JsonProperty(DefaultValueHandling = DefaultValueHandling.Include)]
        public BallDirection direction = BallDirection.AllAxis;

        /// <summary>Ball of the level, which gives the balls inside their look.</summary>
        public BrickBreakerBallConfig? ballConfig;
    }

    private ArtSlot[] _visualBalls = [];

    public override BrickObjectType BrickOType => BrickObjectType.BallMultiplier;

    public void GetBallInformation(out int ballCount, out BallDirection direction) =>
        (ballCount, direction) = (config!.ballCount, config.direction);

    /// <summary>Call it when the look of the level's ball has changed.</summary>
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

/// <summary>Moves a small ball inside its brick.</summary>
public sealed class BallMultiplierMovement : Component
{
    private const int widthSpeed_Fast = 60;

    // Keeps the balls away from the rim and the lower edge of the brick.
    private static readonly Vector2 Rim = new(12, 18),
        Middle = new(0, 3);

    private Vector2 _brickSize,
        _speeds;

    /// <summary>True for bricks whose balls fly only sideways.</summary>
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

    /// <summary>Moves back and forth over the length, around its middle.</summary>
    private static float PingPong(float distance, float length) =>
        length <= 0 ? 0 : length - MathF.Abs(distance % (2 * length) - length) - length / 2;
}
