/*
 * Assembles the scene of the game in code: a world with background, walls, field, balls and
 * paddle, and over it the lives and the summary. BuildController creates the parts, stores those
 * that the game needs in MG_brickBreaker, and links the paddle to the field, the lasers and the
 * game. Nodes are created from back to front, so the order of the calls also decides what covers
 * what. Rest prepares a paddle and a ball for the editor instead of for play.
 */
using System.Numerics;

namespace Velmora;

public sealed class BrickBreakerTemplate : MinigameAssetLocation
{
    public const int Columns = 13,
        Rows = 20;
    public const float Cell = 50,
        Width = Columns * Cell,
        Height = Rows * Cell;

    /// <summary>
    /// FieldTop counts down from the upper edge of the screen, and PoleInner from the middle to the
    /// inner side of a pole. PaddleHeight is the y position of the paddle in the world, not its
    /// size.
    /// </summary>
    private const float FieldTop = 152,
        PoleInner = 331,
        PaddleHeight = -620;

    public override string key => "brickbreaker";
    public override string gameLabPanel => BrickBreakerGameLabPanel.Template;

    public override Node BuildController()
    {
        var board = new Node(key);
        board.Box.Stretch();
        board.Add<OpacityGroup>();
        var game = board.Add<MG_brickBreaker>();
        var world = board.Fill("World");
        game._camera = new Node("Camera", world).Add<Camera>();
        game._touchInputs = board.Add<MiniGameTouchInputs>();
        game._touchInputs.PreventTouchOnUI = true;
        game._streakAssist = board.Add<StreakAssist>();
        game._randomPowers =
        [
            PointsBrickObject.Key,
            ShieldBrickObject.Key,
            PaddleShooterBrickObject.Key,
            FireBallBrickObject.Key,
            PaddleExpansionBrickObject.Key,
            PaddleShrinkBrickObject.Key,
            PenaltyPointsBrickObject.Key,
        ];

        game._background = BrickBreakerBackground.Build(world);
        // Created before the field, so that these decorations stay behind the bricks. BuildField
        // adds the front layer after the bricks.
        var behind = Scenery(world, "Decorations");
        BuildWalls(game, world);
        game._levelSpawner = BuildField(world, behind, out var field);
        game._droppablesParent = new Node("Dropables", world);
        // The shield lies 80 units below the paddle, which is at -620, so a falling ball reaches
        // the paddle's height first.
        game._shieldPowerupObject = BrickBreakerShieldObject.Build(world, new(0, -700));
        var lasers = new Node("Lasers", world);
        game._startingBall = BrickBreakerBall.Build(world);
        game._ballLine = new Node("AimLine", world) { On = false }.Add<AimLine>();
        game._ballsParent = new Node("Balls", world);
        // The paddle needs the references set below before its ProcessConfig runs, because that
        // limits its width by the width of the field. Its lasers are created under the lasers
        // node, and their hits go to the game.
        game._paddle = BrickBreakerPaddle.Build(world);
        game._paddle.Node.Position = new(0, PaddleHeight);
        (game._paddle._levelSpawner, game._paddle.lasersParent, game._paddle.mg_brickBreaker) = (field, lasers, game);
        game._particlesBurstSprites = new Node("Bursts", world).Add<ParticlesBurst_Sprites>();
        game._particlesBombSprites = new Node("Blasts", world).Add<ParticlesBurst_Sprites>();
        game._particlesBombSprites.SetColors([Look.Gold, Look.Coral, Look.Cream]);

        var lives = board.Put("Lives", 109, 24, 106, 72);
        lives.AddBox(GameControllerView.Plate).Hits = false;
        lives.Sprite("brick/heart", 14, 16, 40, 40);
        game._livesLabel = lives.Text("3", TextStyle.BigNumber.At(44), 54, 0, 42, 72, Align.Middle);
        game._levelSummaryWidget = BrickBreakerSummaryWidget.New(board);
        return board;
    }

    /// <summary>Creates a layer for decorations.</summary>
    internal static Node Scenery(Node world, string name)
    {
        var layer = new Node(name, world);
        layer.Add<SortingGroup>();
        return layer;
    }

    /// <summary>Creates the field for the bricks, and a second layer of decorations in front of it.</summary>
    /// <param name="field">Area that bricks may fill.</param>
    internal static BrickBreakerLevelSpawner BuildField(Node world, Node behind, out Node field)
    {
        field = new Node("Level", world);
        field.Box.Size = new(Width, Height);
        var spawner = field.Add<BrickBreakerLevelSpawner>();
        // Positions of bricks count from the lower left corner of the field.
        var bricks = spawner._bricksLayer = new Node("Bricks", world);
        (bricks.Box.Pivot, bricks.Box.Size) = (Vector2.Zero, new(Width, Height));
        // With the pivot at zero, this is the lower left corner. If Look.Height were 1600, y would
        // be 800 - 152 - 1000 = -352, and the field would end at 648, 16 units below the top wall
        // at 664. At the sides, 331 - 325 leaves 6 units to each pole.
        bricks.Position = new(-Width / 2, Look.Height / 2 - FieldTop - Height);
        spawner._decorationLayers = [behind, Scenery(world, "Decorations_Front")];
        return spawner;
    }

    /// <summary>For the editor: puts paddle and ball where a round begins, and disables touches and collisions.</summary>
    internal static void Rest(BrickBreakerPaddle paddle, BrickBreakerBall ball)
    {
        paddle.Node.Position = new(0, PaddleHeight);
        paddle.Node.Find("Touch")!.On = false;
        // Uses the height that the paddle has now, so set its size first. A paddle 44 high puts
        // the ball at -620 + 44 = -576.
        ball.Node.Position = paddle.Node.Position + new Vector2(0, paddle.Node.Box.Height);
        ball.Node.On = true;
        foreach (var hull in paddle.Node.FindChildren<Collider>(true).Append(ball.Node.Get<Collider>()!))
            hull.Enabled = false;
    }

    /// <summary>Builds walls on three sides. Areas beyond the upper and lower edge remove whatever leaves the field.</summary>
    private static void BuildWalls(MG_brickBreaker game, Node world)
    {
        // Height of the lower face of the top wall. The wall is 100 thick, so its centre lies 50
        // higher.
        const float top = Look.Height / 2 - 136;
        // The centre is half the thickness beyond the pole, which puts the inner face exactly at
        // PoleInner. The double height takes the side walls past both areas, so that a ball cannot
        // leave sideways before it meets one.
        Wall("Wall_Left", new(-PoleInner - 100, 0), new(200, 2 * Look.Height));
        Wall("Wall_Right", new(PoleInner + 100, 0), new(200, 2 * Look.Height));
        Wall("Wall_Top", new(0, top + 50), new(Look.Width, 100));
        // Reaches from 14 to 174 units above the face of the top wall, so a normal bounce does not
        // touch it, but a ball that gets deep into the wall does.
        game._topWall = Area("Wall_Top_Area", top + 94);
        game._bottomWall = Area("Wall_Bottom", -Look.Height / 2 - 120);

        var poles = world.Fill("Poles");
        poles.Add<Decoration>();
        // The inner sides of the upright poles are at 28 + 16 = 44 and 706. They are 662 apart,
        // twice PoleInner, so the picture matches the walls. Change them together.
        Pole(28, 120, 1440, 0);
        Pole(706, 120, 1440, 0);
        // Turned by 90 degrees around its middle at (375, 120), it spans x from 36 to 714 and
        // joins the two uprights.
        Pole(367, -219, 678, 90);
        poles.Sprite("brick/pole-knob", 22, 106, 28, 28).Hits = false;
        poles.Sprite("brick/pole-knob", 700, 106, 28, 28).Hits = false;

        void Wall(string name, Vector2 place, Vector2 size)
        {
            var wall = new Node(name, world) { Position = place };
            wall.Box.Size = size;
            var hull = wall.Add<Collider>();
            (hull.Bounce, hull.Friction) = (1, 0);
        }

        Body Area(string name, float y)
        {
            var area = new Node(name, world) { Position = new(0, y) };
            area.Box.Size = new(2 * Look.Width, 160);
            var body = area.Add<Body>();
            // A trigger reports what enters without bouncing it back.
            area.Add<Collider>().Trigger = true;
            return body;
        }

        void Pole(float x, float y, float length, float angle)
        {
            var pole = poles.Put("Pole", x, y, 16, length);
            pole.Angle = angle;
            var picture = pole.Add<TiledPicture>();
            (picture.Sprite, picture.Tile, picture.Hits) = (Sprites.Get("brick/pole"), 16, false);
        }
    }
}
