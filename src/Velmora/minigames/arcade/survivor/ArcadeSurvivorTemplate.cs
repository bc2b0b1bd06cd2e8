/*
 * Assembles the scene of the game and supplies its two backdrop layers. BuildController first
 * creates the parts and then links them, since several refer to each other. The sky shifts against
 * the camera by a small share of its position, while the specks belong to the world and pass at
 * full speed.
 */
using System.Numerics;

namespace Velmora;

public sealed class ArcadeSurvivorTemplate : MinigameAssetLocation
{
    /// <summary>
    /// The camera's speed grows with its distance from the hero: 20 units away gives 100, so it
    /// slows down as it catches up.
    /// </summary>
    private const float FollowSpeed = 5;

    /// <summary>Half the height of the view, near enough to recognise every face.</summary>
    internal const float Sight = 650;

    public override string key => "arcadesurvivor";
    public override ModPanelBuilder modPanelBuilder => new ModPanelBuilder_ArcadeSurvivor();

    public override Node BuildController()
    {
        var board = new Node(key);
        board.Box.Stretch();
        board.Add<OpacityGroup>();
        var game = board.Add<MG_ArcadeSurvivor>();
        var sky = ArcadeSurvivorBackground.Build(board);
        game._backgroundParent = sky.Art;

        var world = board.Fill("World");
        // The same camera goes to the game, which needs its view for spawning, and to the sky,
        // which reads its position.
        var camera = game._gameCamera = sky.Camera = new Node("Camera", world).Add<Camera>();
        // The controller also takes this size as the distance from the hero at which waves appear.
        camera.Size = Sight;
        new Node("Specks", world).Add<StarDust>();

        var powers = game._powerUpManager = new Node("Powers", world).Add<ArcadeSurvivorPowerUpManager>();
        var points = game._pointsPickupManager = new Node("Points", world).Add<ArcadeSurvivorPointsPickupManager>();
        var bullets = game._bulletManager = new Node("Bullets", world).Add<ArcadeSurvivorBulletManager>();
        var hazards = game._hazardManager = new Node("Hazards", world).Add<ArcadeSurvivorHazardManager>();
        var bomb = ArcadeSurvivorBombPower.Build(world);
        var hero = game._hero = ArcadeSurvivorHero.Build(world);
        var effects = SurvivorEffects.Build(world);
        var arrows = board.Fill("Arrows").Add<OffScreenIndicatorManager>();
        var lives = game._lifeCounter = ArcadeSurvivorLifeCounter.Build(board);
        game._joystick = VirtualJoystick.Build(board);
        game._night = SurvivorNight.Build(sky.Node, board);
        game._night._controller = game;
        game._levelSummaryWidget = ArcadeSurvivorSummaryWidget.New(board);

        var follow = camera.Node.Add<CameraFollow>();
        (follow.Target, follow.Limits, follow.Speed) = (hero.Node, PlayerBounds.View, static distance => distance * FollowSpeed);
        arrows._gameCamera = camera;
        (powers._controller, powers._effects, powers.Arrows) = (game, effects, arrows);
        (points._controller, points._effects, points._pointsTemplate) = (game, effects, ArcadeSurvivorPointsPickup.Build(points.Node));
        // Bullets, bomb and hero must share this one manager, because it holds the list of active
        // hazards.
        bullets._hazards = bomb._hazards = hero._hazards = hazards;
        (hazards._controller, hazards.Effects, hazards._offScreenIndicatorManager) = (game, effects, arrows);
        // This hazard stays switched off. The manager loads the config into it and clones it for
        // the pool.
        hazards._arcadeSurvivorHazardTemplate = ArcadeSurvivorHazard.Build(hazards.Node);
        (hero._controller, hero._bulletPool, hero._lifeCounter, hero._bombPower) = (game, bullets, lives, bomb);
        return board;
    }
}

/// <summary>The distant sky. It moves by a small share of the camera's movement.</summary>
public sealed class ArcadeSurvivorBackground : Component
{
    private const float Share = 0.14f;

    internal Camera Camera { get; set; } = null!;
    internal ArtSlot Art { get; private set; } = null!;

    /// <summary>
    /// With the camera at x = 100 the sky stands at -14.
    /// </summary>
    protected override void OnLate() => Node.Position = Camera.Node.Position * -Share;

    internal static ArcadeSurvivorBackground Build(Node board)
    {
        var node = new Node("Sky", board);
        var view = new Vector2(Look.Width, Look.Height);
        // Half the size of the visible area in world units: the height of the screen corresponds
        // to twice Sight.
        var seen = view * (ArcadeSurvivorTemplate.Sight / view.Y);
        // The farthest that the camera's centre can move from the origin on each axis. The larger
        // side counts if the level is not centred.
        var farthest = Vector2.Max(-PlayerBounds.View.Min, new(PlayerBounds.View.Right, PlayerBounds.View.Top)) - seen;
        // Adds the sky's largest shift on both sides, so that no edge comes into view. If the
        // camera can go 1000 units, the shift is 140 and the sky is 280 larger than the screen.
        node.Box.Size = view + 2 * Share * farthest;
        var sky = node.Add<ArcadeSurvivorBackground>();
        sky.Art = node.Fill("Art").Add<ArtSlot>();
        return sky;
    }
}

/// <summary>Specks all over the level, which show how fast the hero flies.</summary>
public sealed class StarDust : Graphic
{
    private const int Cell = 170;

    private static readonly SkiaSharp.SKPaint Paint = new() { IsAntialias = true };

    public StarDust() => Hits = false;

    public override float Overflow => -1;

    public override void Draw(SkiaSharp.SKCanvas canvas, float width, float height, float alpha)
    {
        canvas.Save();
        canvas.Translate(width / 2, height / 2);
        // Read after the translation, so that the bounds count from the centre like the cells do.
        var seen = canvas.LocalClipBounds;
        // Visits only cells that touch the visible area. Rounding down matters for negative
        // positions: -10 belongs to cell -1, while a plain cast would give 0 and skip a cell at
        // the edge.
        for (var y = (int)MathF.Floor(seen.Top / Cell); y * Cell < seen.Bottom; y++)
        {
            for (var x = (int)MathF.Floor(seen.Left / Cell); x * Cell < seen.Right; x++)
            {
                // One speck in each cell, always at the same position.
                var chance = unchecked((uint)(x * 73856093 ^ y * 19349663) * 2654435761u) >> 8;
                // Size, opacity and position come from the same number, so a speck looks the same
                // in each frame. The radius is 1.5 to 3.5 and the opacity 0.2 to 0.56.
                var size = 1.5f + chance % 5 * 0.5f;
                Paint.Color = Look.Cream.ToSkColor(alpha * (0.2f + chance % 7 * 0.06f));
                // Both remainders are below 170, which keeps the centre inside its cell.
                canvas.DrawCircle(x * Cell + chance % Cell, y * Cell + chance / Cell % Cell, size, Paint);
            }
        }
        canvas.Restore();
    }
}
