using System.Numerics;
using Newtonsoft.Json.Linq;

namespace Games.Tests;

/// <summary>Levels of other players that would never end. In a duel, the player could only give up, which costs coins.</summary>
public sealed class EndlessLevelTests : TestApp
{
    private const float Column = 68,
        Row = 65;

    private readonly Random _random = new(3);

    private static JObject Place(float x, float y) => new() { ["x"] = x, ["y"] = y };

    private static JObject Thing(string key, JObject config) => new() { ["key"] = key, ["configJson"] = config.ToString() };

    private static string With(string game, string list, IEnumerable<JObject> things, string settings = "{}")
    {
        var level = JObject.Parse(StockGames.Level(game));
        level[list] = new JArray(things);
        level.Merge(JObject.Parse(settings), new() { MergeArrayHandling = MergeArrayHandling.Replace });
        return level.ToString();
    }

    private static JObject Brick(string key, float x, float y, float width, float height) =>
        Thing(key, new() { ["localPosition"] = Place(x, y), ["sizeDelta"] = Place(width, height) });

    /// <summary>Launches each ball and then leaves the paddle alone.</summary>
    private bool ShootUntil(MG_brickBreaker game, Func<bool> over, double seconds)
    {
        var player = new BrickPlayer(Host, game);
        return Host.StepUntil(
            () =>
            {
                if (game.IsSettingBallAngle)
                    player.Play();
                return over();
            },
            seconds
        );
    }

    /// <summary>The middle of a large brick is inside a closed room. The balls that it releases never get out.</summary>
    [Fact]
    public void Trapped_balls_are_replaced_without_losing_a_life()
    {
        JObject[] things =
        [
            Brick(BallMultiplierBrickObject.Key, 325, 600, 400, 400),
            Brick(WallBrickObject.Key, 325, 700, 240, 40),
            Brick(WallBrickObject.Key, 325, 500, 240, 40),
            Brick(WallBrickObject.Key, 225, 600, 40, 240),
            Brick(WallBrickObject.Key, 425, 600, 40, 240),
            Brick(NormalBrickObject.Key, 25, 975, 50, 50),
        ];
        using var stage = new Stage(Host, "brickbreaker", With("brickbreaker", "levelAssets", things));
        var game = stage.Get<MG_brickBreaker>();
        var lives = game.Lives;
        // Lose the first ball.
        Assert.True(ShootUntil(game, () => game.Balls.Count == 3, 20));
        Assert.True(Host.StepUntil(() => game.IsSettingBallAngle, 60));
        Assert.Equal((lives, 1), (game.Lives, game.Balls.Count));
    }

    /// <summary>
    /// The paddle stands in a wall, which pushes each ball into a room above. Nothing breaks there, and no ball is lost.
    /// </summary>
    [Fact]
    public void A_round_ends_when_every_ball_is_trapped()
    {
        JObject[] things =
        [
            Brick(NormalBrickObject.Key, 325, 900, 50, 50),
            Brick(WallBrickObject.Key, 325, 950, 150, 50),
            Brick(WallBrickObject.Key, 325, 850, 150, 50),
            Brick(WallBrickObject.Key, 275, 900, 50, 50),
            Brick(WallBrickObject.Key, 375, 900, 50, 50),
            Brick(WallBrickObject.Key, 42, 1, 239, 872),
            Brick(WallBrickObject.Key, 534, 154, 27, 402),
            Brick(WallBrickObject.Key, 44, 1, 88, 880),
            Brick(WallBrickObject.Key, 504, 1, 640, 798),
        ];
        using var stage = new Stage(Host, "brickbreaker", With("brickbreaker", "levelAssets", things));
        var game = stage.Get<MG_brickBreaker>();
        Assert.True(ShootUntil(game, () => !game.GamePlaying, 300));
    }

    /// <summary>
    /// The gap between two walls is narrower than the paddle, with a third wall above. Nothing breaks, and no ball is ever lost.
    /// </summary>
    [Fact]
    public void A_round_ends_when_the_paddle_is_the_floor_of_a_closed_room()
    {
        JObject[] things =
        [
            Brick(NormalBrickObject.Key, 325, 900, 50, 50),
            Brick(WallBrickObject.Key, 325, 25, 650, 50),
            Brick(WallBrickObject.Key, 80, 1, 160, 980),
            Brick(WallBrickObject.Key, 570, 1, 160, 980),
        ];
        using var stage = new Stage(
            Host,
            "brickbreaker",
            With("brickbreaker", "levelAssets", things, """{"paddleConfig":{"paddleWidth":400}}""")
        );
        var game = stage.Get<MG_brickBreaker>();
        Assert.True(ShootUntil(game, () => !game.GamePlaying, 600));
    }

    /// <summary>
    /// The paddle fills the shaft below hundreds of hard bricks. A slow ball would break them for hours and could not be lost.
    /// </summary>
    [Fact]
    public void A_round_ends_when_the_paddle_stays_idle()
    {
        var bricks =
            from cell in Enumerable.Range(0, 13 * 9)
            let place = Place(25 + 50 * (cell % 13), 975 - 50 * (cell / 13))
            select Thing(NormalBrickObject.Key, new() { ["localPosition"] = place, ["hitBreakCount"] = 5 });
        JObject[] walls = [Brick(WallBrickObject.Key, 60, 1, 120, 980), Brick(WallBrickObject.Key, 590, 1, 120, 980)];
        const string settings = """{"ballSpeed":20000,"randomPowerPercent":0,"paddleConfig":{"paddleWidth":400}}""";
        using var stage = new Stage(Host, "brickbreaker", With("brickbreaker", "levelAssets", walls.Concat(bricks), settings));
        var game = stage.Get<MG_brickBreaker>();
        Assert.True(ShootUntil(game, () => !game.GamePlaying, 300));
    }

    /// <summary>The art of the paddle is wider than the field, so no ball would ever pass it.</summary>
    [Fact]
    public void A_huge_paddle_lets_balls_pass()
    {
        var look = Thing(WallBrickObject.Key, new() { ["sizeDelta"] = Place(3000, 44) });
        var settings = new JObject { ["paddleConfig"] = new JObject { ["artAssetInfo"] = look } };
        JObject[] things = [Thing(NormalBrickObject.Key, new() { ["localPosition"] = Place(25, 975), ["sizeDelta"] = Place(50, 50) })];
        using var stage = new Stage(Host, "brickbreaker", With("brickbreaker", "levelAssets", things, settings.ToString()));
        Assert.InRange(stage.Get<MG_brickBreaker>().Paddle.PaddleCurrentFullWidth, 1, 600);
    }

    /// <summary>A distant bubble would lift the ceiling, and a shot that never arrives would be the last one.</summary>
    [Fact]
    public void Distant_bubbles_are_left_out()
    {
        JObject[] things =
        [
            Thing(BubbleObjectDefault.Key, new() { ["localPosition"] = Place(4 * Column, 23 * Row + 5) }),
            Thing(BubbleObjectDefault.Key, new() { ["localPosition"] = Place(4 * Column, 1e38f) }),
        ];
        using var stage = new Stage(Host, "bubbleshooter", With("bubbleshooter", "levelAssets", things));
        var game = stage.Get<MG_BubbleShooter>();
        Assert.Equal((23, 1), (game.TopRow, game.PlacedBubbles.Count));
        var aim = new BubbleAim();
        aim.Trace(game.Grid, game.PlacedBubbles, 5000, game.ShooterInWall, Vector2.Normalize(new(1, 0.1f)));
        // Without a path the player cannot shoot.
        Assert.True(aim.Cell != null || aim.Points.Count == 0);
    }

    /// <summary>Shells that never open hold the wall, and the bubbles below add more shots than anybody could use or count.</summary>
    [Theory]
    [InlineData(BubbleObjectShell.Key, 40)]
    [InlineData(BubbleObjectShotsAdder.Key, 430)]
    public void A_level_cannot_add_shots_for_ever(string above, int adders)
    {
        var things = Enumerable
            .Range(0, 10 + adders)
            .Select(i =>
                Thing(
                    i < 10 ? above : BubbleObjectShotsAdder.Key,
                    new()
                    {
                        ["localPosition"] = Place((i / 10 % 2 == 0 ? 0 : Column / 2) + Column * (i % 10), Row * (23 - i / 10) + 5),
                        ["switchInterval"] = 0,
                        ["addAmount"] = 999,
                    }
                )
            );
        var level = With("bubbleshooter", "levelAssets", things, """{"perRemainingBubblePointValue":10000}""");
        using var stage = new Stage(Host, "bubbleshooter", level);
        var game = stage.Get<MG_BubbleShooter>();
        var player = new BubblePlayer(Host, game) { Pause = 3 };
        Assert.True(
            Host.StepUntil(
                () =>
                {
                    player.Play();
                    return game.LevelCompleted;
                },
                900
            )
        );
        Assert.InRange(game.ScoreEarned, 1, 10_000_000);
    }

    /// <summary>The walls of the shaft hang from the ceiling, far above the screen.</summary>
    [Fact]
    public void A_shot_arrives_quickly_in_a_high_shaft()
    {
        const int rows = 300;
        var things = Enumerable
            .Range(0, 2 * rows)
            .Select(i => (Column: i % 2 * (9 - i / 2 % 2), Row: i / 2))
            .Select(cell =>
                Thing(
                    BubbleObjectShell.Key,
                    new() { ["localPosition"] = Place(cell.Column * Column + cell.Row % 2 * Column / 2, (rows - cell.Row) * Row + 5) }
                )
            );
        using var stage = new Stage(Host, "bubbleshooter", With("bubbleshooter", "levelAssets", things, $$"""{"topRow":{{rows}}}"""));
        var game = stage.Get<MG_BubbleShooter>();
        Assert.True(Host.StepUntil(() => game.CanShoot, 2));
        Host.Pointers.PressAt(0, new(375, 700));
        Host.StepFor(0.5);
        Assert.InRange(game.Aim.Cell!.Value.Y, rows - 1, rows);
        Host.Pointers.ReleaseAt(0, new(375, 700));
        Assert.True(Host.StepUntil(() => !game.CanShoot, 1));
        // Without the speed-up this took seven seconds, and a minute for the highest shaft.
        Assert.True(Host.StepUntil(() => game.CanShoot, 4));
    }

    /// <summary>Players cannot leave before the round begins.</summary>
    [Fact]
    public void A_floating_wall_falls_quickly()
    {
        var things = Enumerable
            .Range(0, LevelLimits.Bubbles)
            .Select(i =>
                Thing(
                    BubbleObjectDefault.Key,
                    new() { ["localPosition"] = Place((i / 10 % 2 == 0 ? 0 : Column / 2) + Column * (i % 10), -Row * (i / 10) + 5) }
                )
            );
        Host.FrameRate = 30;
        using var stage = new Stage(Host, "bubbleshooter", With("bubbleshooter", "levelAssets", things));
        // Without the speed-up this took nearly a minute, and more on a slow device.
        Assert.InRange(App.Clock.Time, 2, 20);
    }

    /// <summary>One shot removes forty rows, and each of them adds more bubbles.</summary>
    [Fact]
    public void Many_added_bubbles_do_not_block_the_next_shot()
    {
        const int rows = 40;
        var things =
            from row in Enumerable.Range(24 - rows, rows)
            from column in Enumerable.Range(row % 2 == 0 ? 0 : 1, row % 2 == 0 ? 10 : 9)
            let key = column == 4 ? BubbleObjectHorizontalLine.Key : BubbleObjectBubbleAdder.Key
            // Leave the path to the lowest bubbles free.
            where column == 4 || row > 28 - rows
            select Thing(
                key,
                new()
                {
                    ["localPosition"] = Place(Column * column + (row % 2 == 0 ? Column / 2 : 0), Row * row + 5),
                    ["bubbleAddAmount"] = 999,
                    ["artAssetInfo"] = JObject.FromObject(BubbleArt.Of(key, BubbleArt.Stock, "#FF0000")),
                }
            );
        var level = With("bubbleshooter", "levelAssets", things, """{"colorControl":"none","bubbleColors":[]}""");
        using var stage = new Stage(Host, "bubbleshooter", level);
        var game = stage.Get<MG_BubbleShooter>();
        var player = new BubblePlayer(Host, game);
        var shots = game.ShotsLeft;
        Assert.True(
            Host.StepUntil(
                () =>
                {
                    player.Play();
                    return game.ShotsLeft < shots;
                },
                10
            )
        );
        Assert.True(Host.StepUntil(() => game.CanShoot || game.LevelCompleted, 60));
    }

    /// <summary>A funnel of long ramps. Each moves the skier to its middle, which is higher.</summary>
    [Fact]
    public void Ramps_never_move_the_skier_up()
    {
        var things =
            from copy in Enumerable.Range(0, 12)
            from side in new[] { -1, 1 }
            let ramp = new Vector2(-side * 1900, -4000)
            select Thing(
                "DHSkiing_Ramp",
                new()
                {
                    ["localPosition"] = Place(side * (850 + copy * 30), -3500),
                    ["size"] = Place(ramp.Length() * 380 / 260, 42),
                    ["rotation"] = MathF.Atan2(ramp.Y, ramp.X) * 180 / MathF.PI,
                    ["flipX"] = side > 0,
                }
            );
        var level = With("skiing", "levelAssets", things, """{"finishLineConfigJson":"{\"position\":-12000,\"horizontal\":false}"}""");
        using var stage = new Stage(Host, "skiing", level);
        var game = stage.Get<MG_DownhillSkiing>();
        Assert.True(
            Host.StepUntil(
                () =>
                {
                    if (_random.Next(40) == 0)
                    {
                        Host.Pointers.PressAt(0, new(375, 500));
                        Host.Pointers.ReleaseAt(0, new(375, 500));
                    }
                    return game.Hero.HasReachedGoal || game.LivesRemaining < 1;
                },
                120
            )
        );
    }

    /// <summary>The first one is a loop that begins on a corner, as any player may draw it. The others turn back diagonally.</summary>
    [Theory]
    [InlineData("9 9 3 3 1 1 7")]
    [InlineData("6 7 6 6")]
    [InlineData("6 6 1 6 6")]
    public void Every_road_leads_to_its_finish(string steps)
    {
        var track = new JArray(
            RaceLevel.Track(steps).Select(node => new JObject { ["position"] = Place(node.position.X, node.position.Y) })
        );
        var level = With("racing", "levelAssets", [], new JObject { ["trackConfig"] = new JObject { ["trackNodes"] = track } }.ToString());
        using var stage = new Stage(Host, "racing", level);
        Assert.True(new RacePlayer(Host, stage.Get<MG_CarRacing>()).DrivesALap(60));
    }
}
