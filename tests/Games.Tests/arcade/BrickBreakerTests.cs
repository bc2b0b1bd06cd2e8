/*
 * Tests the brick game from the flight of the ball up to whole levels played by a scripted player.
 * Open turns a small text drawing into a level, while the records and the broken configurations go
 * to Begin directly. Laser and Blast call the collision handler of the game without any flying
 * object, and Catch uses them to bring a falling item to the paddle. Launch has to come first
 * wherever a flying ball is needed, because the ball waits on the paddle until it is aimed.
 */
using System.Numerics;

namespace Games.Tests;

public sealed class BrickBreakerTests() : GameTests(Key)
{
    private const string Key = "brickbreaker";

    [CarefulPlayer(Key)]
    private static Action Play(AppHost host, IMiniGameController game) => new BrickPlayer(host, (MG_brickBreaker)game).Play;

    /// <summary>
    /// Random powers are switched off, so that only the drawn bricks drop something and scores can
    /// be predicted. The change runs last and can overrule this.
    /// </summary>
    private MG_brickBreaker Open(string level, Action<MG_brickBreaker.BrickBreakerConfig>? change = null)
    {
        var config = BrickLevel.Read(level);
        config.randomPowerPercent = 0;
        change?.Invoke(config);
        return Begin<MG_brickBreaker>(Json.Write(config));
    }

    /// <summary>
    /// Counts the remaining bricks row by row from the top, and from left to right in a row. A
    /// brick at (-100, 300) sorts as -300100, its neighbour at (200, 300) as -299800 and one below
    /// at (-100, 250) as -250100. The places shift when a brick breaks.
    /// </summary>
    private static IBrickObject At(MG_brickBreaker game, int place) =>
        game.Bricks.OrderBy(brick => brick.AssetGameObject.Position.X - 1000 * brick.AssetGameObject.Position.Y).ElementAt(place);

    /// <summary>
    /// Counts as one hit, so a brick that needs three hits takes three calls.
    /// </summary>
    private static void Laser(MG_brickBreaker game, IBrickObject brick) =>
        game.HandleBrickCollision(brick.AssetGameObject, false, 0, isSpecialPowerupHit: true);

    /// <summary>
    /// Breaks a brick with one call, however many hits it has left.
    /// </summary>
    private static void Blast(MG_brickBreaker game, IBrickObject brick) =>
        game.HandleBrickCollision(brick.AssetGameObject, true, 0, isSpecialPowerupHit: true);

    /// <summary>Launches the ball from the paddle, straight up or diagonally.</summary>
    private void Launch(float x = Look.Width / 2)
    {
        Host.Drag(PointerSystem.ToWorld(new(x, 400)), PointerSystem.ToWorld(new(x, 420)), 2);
        Host.Step();
    }

    /// <summary>Plays until the level is cleared or the last ball is lost.</summary>
    /// <param name="every">Number of frames between two looks at the ball.</param>
    private void Play(MG_brickBreaker game, int every = 1)
    {
        var player = new BrickPlayer(Host, game);
        // The fixed seed gives the same aims in each run, so a failure can be repeated.
        var random = new Random(3);
        // The limit of 36000 frames, ten minutes at 60 frames per second, ends a round that cannot
        // be won. The checks of the caller then fail.
        for (var frame = 0; frame < 60 * 600 && game.GamePlaying; frame++)
        {
            // A new aim between -0.7 and 0.7 every 90 frames varies the angle of the ball. With
            // one fixed aim it could repeat a path that misses the last bricks.
            if (frame % 90 == 0)
                player.Aim = random.NextSingle() * 1.4f - 0.7f;
            // While the ball waits, the player acts in each frame, so that a large "every" slows
            // down only the catching and not the launch.
            if (frame % every == 0 || game.IsSettingBallAngle)
                player.Play();
            Host.Step();
        }
    }

    public static TheoryData<string> Levels => [.. StockGames.PlayedBy(Key)];

    /// <summary>A careful player can clear every released level, sees the summary and continues.</summary>
    [Theory, MemberData(nameof(Levels))]
    public void A_careful_player_clears_every_level(string record)
    {
        var game = Begin<MG_brickBreaker>(Record(record));
        Play(game);
        Assert.Empty(game.Bricks);
        Assert.True(game.Lives > 0);

        // The level is cleared, but the stage may only finish when the player taps Continue.
        Host.StepFor(5);
        Assert.Empty(Stage.Finished);
        Host.Tap(((Component)game).Node, "Continue");
        Host.StepFor(0.2);
        Assert.Equal(game.ScoreEarned, Stage.Finished.Single().userScore);
        Assert.True(game.ScoreEarned > 5000);
    }

    /// <summary>This player looks at the ball three times a second.</summary>
    [Theory]
    [InlineData(true)]
    [InlineData(false)]
    public void A_slow_player_clears_only_the_first_level(bool first)
    {
        var levels = StockGames.PlayedBy(Key);
        var game = Begin<MG_brickBreaker>(Record(first ? levels.First() : levels.Last()));
        Play(game, every: 20);
        Assert.Equal(first, game.Bricks.Count == 0);
    }

    /// <summary>Without a player, the ball waits. Blind launches earn little and lose the round.</summary>
    [Fact]
    public void An_idle_paddle_loses_the_round()
    {
        var game = Open("c = #FF6D63\nccccccccccccc");
        Host.StepFor(20);
        Assert.True(game is { IsSettingBallAngle: true, ScoreEarned: 0, Lives: 3 });
        // One launch for each of the three lives. A lost ball shows either as a new ball that
        // waits or, after the third, as the end of the round.
        foreach (var aim in (ReadOnlySpan<float>)[600, 640, 560])
        {
            Launch(aim);
            Assert.True(Host.StepUntil(() => game.IsSettingBallAngle || !game.GamePlaying, 60));
        }
        Host.StepFor(3);
        Assert.Equal(0, game.Lives);
        Assert.Empty(game.Balls);
        Assert.InRange(game.ScoreEarned, 0, 1500);
        Assert.Contains(((Component)game).Node.FindChildren<Label>(), label => label.Text == "Brick points");
        // The bonus belongs to a cleared level, so the summary of a lost round must not list it.
        Assert.DoesNotContain(((Component)game).Node.FindChildren<Label>(), label => label.Text == "Ball bonus");
    }

    [Fact]
    public void The_ball_flies_where_the_finger_aims()
    {
        var game = Open("c = #FF6D63\nc");
        // Three quarters of the width is halfway from the middle to the right edge, hence 0.5. The
        // expected slope is 0.5 / 0.75 = 0.67, about 34 degrees from the vertical, and only the
        // direction follows the finger: the speed stays 700.
        var aimed = new Vector2(0.5f, 0.75f);
        Launch(Look.Width * 0.75f);
        Assert.False(game.IsSettingBallAngle);
        var velocity = game.Balls.Single().Get<Body>()!.Velocity;
        Assert.Equal(700, velocity.Length(), 0.5f);
        Assert.Equal(aimed.X / aimed.Y, velocity.X / velocity.Y, 0.01f);
    }

    [Fact]
    public void The_paddle_follows_the_finger_at_once_and_stays_in_the_field()
    {
        var game = Open("c = #FF6D63\nc");
        Launch();
        // The paddle moves by the distance from the point of the press and does not jump to the
        // finger. A finger that goes from 300 to 420 puts it at 120.
        Host.Pointers.PressAt(0, new(300, 500));
        Host.Step();
        foreach (var x in (ReadOnlySpan<float>)[303, 420, 180])
        {
            Host.Pointers.MoveTo(0, new(x, 500));
            Host.Step();
            Assert.Equal(x - 300, game.Paddle.Node.Position.X, 0.01f);
        }
        // Another thumb touches elsewhere and steers from there, whatever the first one does.
        Host.Pointers.PressAt(1, new(600, 500));
        Host.Step();
        // The paddle stands at 180 - 300 = -120 when the second thumb takes over. Its move by 10
        // leads to -110, and the small moves of the first finger must add nothing.
        foreach (var distance in (ReadOnlySpan<float>)[10, 20, 30])
        {
            Host.Pointers.MoveTo(0, new(180 + distance / 10, 500));
            Host.Pointers.MoveTo(1, new(600 + distance, 500));
            Host.Step();
            Assert.Equal(distance - 120, game.Paddle.Node.Position.X, 0.01f);
        }
        Host.Pointers.ReleaseAt(1, new(630, 500));
        Host.Step();
        // The first finger steers again, but from its present place. Its last step from 183 to 184
        // therefore leaves the paddle at -90.
        Host.Pointers.MoveTo(0, new(184, 500));
        Host.Step();
        Assert.Equal(-90, game.Paddle.Node.Position.X, 0.01f);

        Host.Pointers.MoveTo(0, new(740, 500));
        Host.Step();
        // The field ends 325 from the middle, and the edge of the paddle stops there, not its
        // centre. With a width of 200 the centre stops at 225.
        Assert.Equal(325 - game.Paddle.PaddleCurrentFullWidth / 2, game.Paddle.Node.Position.X, 0.01f);
        // A paddle that grows at the edge moves back into the field.
        game.Paddle.ExpandPaddle(60);
        // The width grows from 200 to 260, so the centre has to move back from 225 to 195.
        Assert.Equal(325 - 130, game.Paddle.Node.Position.X, 0.01f);
    }

    [Theory]
    [InlineData(-0.8f)]
    [InlineData(0)]
    [InlineData(0.8f)]
    public void The_ball_bounces_by_the_point_where_it_meets_the_paddle(float place)
    {
        var game = Open("c = #FF6D63\nc");
        Launch();
        var ball = game.Balls.Single();
        // The paddle is 200 wide, so 100 is its half width. At place 0.8 the ball lands 80 to the
        // right of the middle and leaves at 0.8 * 27.5 = 22 degrees from the vertical, with
        // unchanged speed.
        ball.Position = new(game.Paddle.Node.Position.X + place * 100, -400);
        ball.Get<Body>()!.Velocity = new(0, -700);
        Host.StepUntil(() => ball.Get<Body>()!.Velocity.Y > 0, 1);
        var velocity = ball.Get<Body>()!.Velocity;
        Assert.Equal(place * 27.5f, MathF.Atan2(velocity.X, velocity.Y) * 180 / MathF.PI, 1f);
        Assert.Equal(700, velocity.Length(), 0.5f);
    }

    [Fact]
    public void Hits_explosions_and_lasers_earn_their_points()
    {
        var game = Open("c = #FF6D63 3\ng = #FFC53D\ncgcg.........");
        // The first brick needs three hits. Two of them earn 100 each, and the third earns 200
        // because it also breaks the brick.
        Laser(game, At(game, 0));
        Laser(game, At(game, 0));
        Assert.Equal((4, 200), (game.Bricks.Count, game.ScoreEarned));
        Laser(game, At(game, 0));
        Assert.Equal((3, 400), (game.Bricks.Count, game.ScoreEarned));
        // The bricks left are g, c and g, so this is the second brick with three hits. The
        // explosion earns 400 at once, as much as three single hits.
        Blast(game, At(game, 1));
        Assert.Equal((2, 800), (game.Bricks.Count, game.ScoreEarned));
        game.HandleBrickCollision(At(game, 0).AssetGameObject, false, 10, false);
        Assert.Equal(910, game.ScoreEarned);
    }

    /// <summary>The second bomb breaks the last brick while lasers may still fly. The round must end only once.</summary>
    [Fact]
    public void Bombs_set_off_bombs_and_the_round_ends_once()
    {
        var game = Open("g = #FFC53D 4\ngBBBg......gg");
        var all = game.Bricks.Count;
        // Loads the lasers before the bombs go off, so that the paddle is still shooting while the
        // bricks disappear.
        game.Paddle.GeneratePaddleBullets(20);
        Blast(game, game.Bricks.First(brick => brick is BombBrickObject));
        Host.StepFor(0.5);
        // One blast has removed four bricks, so the explosion was passed on.
        Assert.Equal(all - 4, game.Bricks.Count);

        while (game.Bricks.Count > 0)
            Blast(game, game.Bricks[0]);
        // Taken right after the last brick. If the round ended twice, a changed score or a second
        // "Ball bonus" would show it.
        var score = game.ScoreEarned;
        Host.StepFor(4);
        Assert.Equal(score, game.ScoreEarned);
        Assert.Equal(0, game.Paddle.LasersLeft);
        Assert.Single(((Component)game).Node.FindChildren<Label>(), label => label.Text == "Ball bonus");
    }

    [Fact]
    public void A_life_is_lost_only_with_the_last_ball()
    {
        var game = Open("c = #FF6D63\nc............\n....AA.......");
        Launch();
        Blast(game, game.Bricks.First(brick => brick is BallMultiplierBrickObject));
        Assert.Equal(4, game.Balls.Count);
        // The copy is needed because the list of balls gets shorter in the loop. A ball at -880 is
        // below the paddle and counts as lost.
        foreach (var ball in game.Balls.Skip(1).ToList())
        {
            ball.Position = new(0, -880);
            Host.Step(3);
        }
        Assert.Equal((1, 3), (game.Balls.Count, game.Lives));
        game.Balls[0].Position = new(0, -880);
        Host.Step(3);
        // The last ball costs the life, and a new one waits to be aimed.
        Assert.Equal((1, 2, true), (game.Balls.Count, game.Lives, game.IsSettingBallAngle));
    }

    /// <summary>Drops the item of a brick right above the paddle.</summary>
    private void Catch(MG_brickBreaker game, char kind)
    {
        // The letters are those of the drawings. One that is not listed here means Expand.
        var brick = game.Bricks.First(one =>
            one.AssetGameObject.Name
            == "BB_Brick_"
                + kind switch
                {
                    'L' => "Lasers",
                    'S' => "Shield",
                    'F' => "Fire",
                    'N' => "Penalty",
                    'P' => "Points",
                    'K' => "Shrink",
                    _ => "Expand",
                }
        );
        Blast(game, brick);
        Host.Step();
        // Takes the last child, so the item of this brick must be the newest one in the container.
        // Random powers have to be off for this.
        var item = ((Component)game).Node.Find("World/Dropables")!.Children[^1];
        item.Position = game.Paddle.Node.Position + new Vector2(0, 90);
        // The item starts just above the paddle, so its disappearance within the short limit
        // counts as a catch.
        Assert.True(Host.StepUntil(() => !item.Exists(), 1), $"{kind} was not caught");
    }

    [Fact]
    public void A_penalty_never_makes_the_score_negative()
    {
        var game = Open("c = #FF6D63\nc..NN........");
        Catch(game, 'N');
        Assert.Equal(0, game.ScoreEarned);
        // The bubble shows the full loss of 200, although the score stops at zero.
        Assert.Contains(Stage.Host.PointsManager.Node.FindChildren<BrickBreakerPointsVfx>(), bubble => bubble.Points == -200);
    }

    [Fact]
    public void Lasers_are_shot_in_pairs_and_break_bricks()
    {
        var game = Open("c = #FF6D63\nccccccccccccc\n......LL.....");
        Launch();
        Catch(game, 'L');
        Assert.InRange(game.Paddle.LasersLeft, 17, 18);
        var bricks = game.Bricks.Count;
        // The first wait empties the paddle. The second gives the last lasers time to reach the
        // bricks before they are counted.
        Host.StepFor(1.9);
        Assert.Equal(0, game.Paddle.LasersLeft);
        Host.StepFor(1.5);
        Assert.Equal(bricks - 2, game.Bricks.Count);
    }

    [Fact]
    public void A_shield_saves_three_balls()
    {
        var game = Open("c = #FF6D63\nc..SS........");
        Launch();
        Catch(game, 'S');
        var ball = game.Balls.Single();
        // The ball falls beside the paddle four times. The lives are checked before each fall, so
        // three falls are free, and the fourth costs the life that is missing after the loop.
        for (var i = 0; i < 4; i++)
        {
            Assert.Equal(3, game.Lives);
            ball.Position = new(300, -660);
            ball.Get<Body>()!.Velocity = new(0, -700);
            Host.StepFor(0.4);
        }
        Assert.Equal(2, game.Lives);
    }

    [Fact]
    public void A_fire_ball_breaks_all_bricks_in_its_path()
    {
        // These bricks take five hits each, so a normal ball could not clear the column in one
        // flight. The launch to the left keeps the ball away from it until the fire is caught.
        var game = Open("c = #FF6D63 5\n......c......\n......c......\n......c......\nFF....c....cc");
        Launch(200);
        Catch(game, 'F');
        Host.StepFor(1.5);
        Assert.Single(game.Bricks);
        Assert.Null(((Component)game).Node.Find("World/Balls/FireBall"));
    }

    [Fact]
    public void The_paddle_changes_for_ten_seconds_and_a_second_pickup_restarts_them()
    {
        var game = Open("c = #FF6D63\nc..KK..EE....");
        Catch(game, 'K');
        Assert.Equal(150, game.Paddle.PaddleCurrentFullWidth);
        Host.StepFor(5);
        // The second pickup replaces the first: the width is 200 + 60 = 260, not 150 + 60.
        Catch(game, 'E');
        Assert.Equal(260, game.Paddle.PaddleCurrentFullWidth);
        // This is 14 seconds after the first pickup, whose time must no longer count. The width
        // returns to 200 only when ten seconds have passed since the second.
        Host.StepFor(9);
        Assert.Equal(260, game.Paddle.PaddleCurrentFullWidth);
        Host.StepFor(1.2);
        Assert.Equal(200, game.Paddle.PaddleCurrentFullWidth);
    }

    [Fact]
    public void Old_settings_and_disabled_powers_are_read_correctly()
    {
        var config = new MG_brickBreaker.BrickBreakerConfig { ballSpeed = 1, randomPowerPercent = 25 };
        config.ConvertOldValues();
        Assert.Equal((70000, 15), (config.ballSpeed, config.randomPowerPercent));
        config.randomPowerPercent = 0;
        // A missing percentage is read as 30, as the next line shows. So a zero has to be written
        // out, or disabled powers would come back.
        Assert.Equal(0, Json.Read<MG_brickBreaker.BrickBreakerConfig>(Json.Write(config))!.randomPowerPercent);
        Assert.Equal(30, Json.Read<MG_brickBreaker.BrickBreakerConfig>("{}")!.randomPowerPercent);

        var sideways = new BallMultiplierBrickObject.BallMultiplierBrickObjectConfig { direction = BallDirection.HorizontalAxis };
        var text = Json.Write(sideways);
        Assert.Equal(BallDirection.HorizontalAxis, Json.Read<BallMultiplierBrickObject.BallMultiplierBrickObjectConfig>(text)!.direction);
        Assert.DoesNotContain("SFX_", text);
    }

    [Fact]
    public void A_trial_takes_at_most_four_pictures()
    {
        var game = Open("c = #FF6D63\nc.c.c.c.c.c.c");
        game.ScreenshotsEnabled = true;
        for (var i = 0; i < 5; i++)
        {
            Host.Step();
            // One brick has to stay, since the round would end with the last. The five frames
            // would give five pictures without the limit.
            if (game.Bricks.Count > 1)
                Laser(game, game.Bricks[0]);
        }
        Assert.Equal(4, game.Screenshots.Count);
        Assert.All(game.Screenshots, picture => Assert.Equal((1024, 0.5f), (picture.screenshotTexture.Width, picture.focalPoint!.Value.X)));
    }

    /// <summary>
    /// A valid place and size without the outer braces, so that a case can add one bad member and
    /// nothing else is wrong with the brick.
    /// </summary>
    private const string Inside = "\"localPosition\":{\"x\":300,\"y\":500},\"sizeDelta\":{\"x\":100,\"y\":50}";

    /// <summary>Levels of other players may contain anything. The worst of them can still be played and won.</summary>
    /// <param name="member">Member of the configuration.</param>
    /// <param name="piece">Key of an additional item, before two good bricks.</param>
    /// <param name="record">Configuration of the additional item.</param>
    [Theory]
    [InlineData("\"ballSpeed\":0")]
    [InlineData("\"ballSpeed\":-70000,\"totalLives\":-4")]
    [InlineData("\"ballSpeed\":1e30,\"totalLives\":0")]
    [InlineData("\"ballSpeed\":\"NaN\",\"randomPowerPercent\":\"NaN\",\"streakReturnAdjust\":0")]
    [InlineData("\"randomPowerPercent\":1e30,\"streakReturnAdjust\":0")]
    [InlineData("\"totalLives\":2000000000")]
    [InlineData("\"paddleConfig\":null,\"ballConfig\":null,\"backgroundConfig\":null,\"lifeLostSound\":null")]
    [InlineData("\"paddleConfig\":{\"paddleWidth\":-500,\"paddleHeight\":-40}")]
    [InlineData("\"paddleConfig\":{\"paddleWidth\":1e9,\"paddleHeight\":1e9}")]
    [InlineData("\"paddleConfig\":{\"paddleWidth\":\"NaN\",\"artAssetInfo\":{\"key\":\"nothing\"}}")]
    [InlineData("\"paddleConfig\":{\"artAssetInfo\":{\"key\":\"BB_Paddle_Flat\",\"configJson\":\"nonsense\"}}")]
    [InlineData("\"ballConfig\":{\"artAssetInfo\":{\"key\":\"BB_Ball_Flat\",\"configJson\":\"nonsense\"}}")]
    [InlineData("\"backgroundConfig\":{\"customArtAssetInfo\":{\"key\":\"BB_Ball_Flat\",\"configJson\":\"nonsense\"}}")]
    [InlineData("", "BB_Brick_Normal", "nonsense")]
    [InlineData("", "BB_Brick_Normal", "")]
    [InlineData("", "BB_Brick_Normal", "[5]")]
    [InlineData("", "BB_Brick_Wall", "{\"localPosition\":{\"x\":300,\"y\":500},\"sizeDelta\":{\"x\":5000,\"y\":5000}}")]
    [InlineData("", "BB_Brick_Normal", "{\"localPosition\":{\"x\":90000,\"y\":5},\"sizeDelta\":{\"x\":50,\"y\":50}}")]
    [InlineData("", "BB_Brick_Normal", "{\"localPosition\":{\"x\":\"NaN\",\"y\":5},\"sizeDelta\":{\"x\":50,\"y\":50}}")]
    [InlineData("", "BB_Brick_Normal", "{" + Inside + ",\"hitBreakCount\":2000000000}")]
    [InlineData("", "BB_Brick_Normal", "{" + Inside + ",\"artAssetInfo\":{\"key\":\"BB_Brick_Flat\",\"configJson\":\"nonsense\"}}")]
    [InlineData("", "BB_Brick_Points", "{" + Inside + ",\"points\":2147483647}")]
    [InlineData("", "BB_Brick_Expand", "{" + Inside + ",\"sizeIncrease\":2147483647}")]
    [InlineData("", "BB_Brick_Shrink", "{" + Inside + ",\"sizeDecrease\":-2147483648}")]
    public void A_hostile_level_can_be_lost_and_won(string member, string piece = "nothing", string record = "")
    {
        var assets = BrickLevel.Read("c = #FF6D63\nccc").levelAssets.Prepend(new() { key = piece, configJson = record });
        // Built as text, because a bad member could not be written from a real configuration. An
        // empty member leaves a comma before the closing brace, which the reader has to accept.
        var level = $"{{\"levelAssets\":{Json.Write(assets)},{member}}}";

        var game = Begin<MG_brickBreaker>(level);
        // Lives and paddle width are brought into a playable range, whether the level asks for -4
        // or 2000000000 lives, or for a width of -500 or 1e9.
        Assert.InRange(game.Lives, 1, 99);
        Assert.InRange(game.Paddle.PaddleCurrentFullWidth, 90, 500);
        var lives = game.Lives;
        // Nobody steers after this launch. The ball must come down or clear the level by itself,
        // even if the level asks for speed zero.
        Launch(600);
        Assert.True(Host.StepUntil(() => game.Lives < lives || game.Bricks.Count == 0, 60), "The ball flies for good");

        // The same level again from the start, this time with the scripted player, who must win
        // it. The upper limit of the score also holds for a brick that promises 2147483647 points.
        game = Begin<MG_brickBreaker>(level);
        Play(game);
        Assert.Empty(game.Bricks);
        Assert.InRange(game.ScoreEarned, 200, 120_000);
    }

    /// <summary>Hundreds of fire balls or lasers at once made a frame last for seconds.</summary>
    [Fact]
    public void A_bomb_releases_at_most_fifty_powers()
    {
        static ConfigurableMinigameAssetInfo Brick(string kind, int size, int x, int y) =>
            new()
            {
                key = kind,
                configJson = $$$"""{"localPosition":{"x":{{{x}}},"y":{{{y}}}},"sizeDelta":{"x":{{{size}}},"y":{{{size}}}}}""",
            };
        // A grid of ten by ten tiny fire bricks, 50 apart: x runs from 110 to 560 and y from 235
        // to 685.
        var powers = Enumerable.Range(0, 100).Select(i => Brick("BB_Brick_Fire", 1, 110 + 50 * (i % 10), 235 + 50 * (i / 10)));
        // One brick must stay, or the round would be over.
        var level = powers.Prepend(Brick("BB_Brick_Bomb", 600, 325, 450)).Append(Brick("BB_Brick_Normal", 50, 325, 960));
        var game = Begin<MG_brickBreaker>(Json.Write(new { levelAssets = level }));
        // The bomb was put in front of the others, so it is the first brick of the game.
        Laser(game, game.Bricks[0]);
        Host.StepFor(0.5f);
        Assert.Equal(50, ((Component)game).Node.Find("World/Dropables")!.Children.Count);
    }

    /// <summary>Both players of a duel get the same powers.</summary>
    [Fact]
    public void The_same_seed_drops_the_same_powers()
    {
        List<string> Play()
        {
            using var app = new AppHost();
            // The calendar time is the seed of the round, so both calls play the same one. The
            // random powers stay on here, unlike in Open.
            app.Clock.SetCalendar(new(2026, 3, 1, 12, 0, 0, TimeSpan.Zero));
            var config = BrickLevel.Read("c = #FF6D63\nc.c.c.c.c.c.c\nc.c.c.c.c.c.c\nc.c.c.c.c.c.c\nc.c.c.c.c.c.c");
            using var stage = new Stage(app, Key, Json.Write(config));
            var game = stage.Get<MG_brickBreaker>();
            var fallen = new List<string>();
            while (game.Bricks.Count > 1)
            {
                Laser(game, game.Bricks[0]);
                app.Step();
                var items = ((Component)game).Node.Find("World/Dropables")!.Children;
                // Notes the pictures of the items that are falling after each broken brick, so a
                // difference in kind, order or moment shows up.
                fallen.Add(string.Join(' ', items.Select(item => item.FindChild<SpritePicture>()!.Key)));
            }
            return fallen;
        }
        var first = Play();
        // Makes sure that different powers have dropped at all. Two rounds without any would also
        // be equal.
        Assert.Contains(first, fallen => fallen.Split(' ').Distinct().Count() > 2);
        Assert.Equal(first, Play());
    }
}
