/*
 * Runs a round of the game, from loading the level to the summary. Preloading filters the bricks,
 * and the start places a ball on the paddle, which waits until a drag is released. From then on,
 * collisions drive the game: HandleBrickCollision breaks bricks and drops items, Collect applies
 * caught items, and UpdatePoints keeps the score. The list of breakable bricks, the list of balls
 * in play and the flag _ended are shared by nearly all these steps. No bricks, no lives or a stuck
 * round lead to GameCompleted, which takes effect once.
 */
using System.Globalization;
using System.Numerics;

namespace Velmora;

/// <summary>Aim, launch the ball, keep it in play and break all bricks.</summary>
public sealed partial class MG_brickBreaker : MiniGameController<MG_brickBreaker.BrickBreakerConfig>, IPreviewScreenshotTaker
{
    /// <summary>
    /// MaxBounceAngle is in degrees from straight up. MaxUnsteered and Rush are compared with times
    /// of the app clock, and MaxDistanceSinceHit and MaxIdle with the counters of each ball.
    /// </summary>
    private const float MaxBounceAngle = 55,
        PowerupSpeed = 10000,
        Aim = 200,
        SummaryDelay = 1,
        LeftOver = 0.15f,
        LeftOverFade = 0.25f,
        MaxDistanceSinceHit = 20_000,
        MaxIdle = 100_000,
        MaxUnsteered = 120,
        Rush = 0.6f;
    private const int specialPowerupHitMultipler = 2,
        MaxScreenshots = 3,
        MaxBalls = 50,
        MaxFalling = 50,
        MaxInCell = 4;
    private const int breakBrickPoints = 100,
        breakBrickPointsMultiHit = 50,
        remainingBallsPoints = 1000;
    private const int droppablePositivePoints = 500,
        droppableNegativePoints = -200;

    private const string BounceSound = "bubbleBounce";

    internal BrickBreakerLevelSpawner _levelSpawner = null!;
    internal BrickBreakerPaddle _paddle = null!;
    internal BrickBreakerBall _startingBall = null!;
    internal Node _ballsParent = null!,
        _droppablesParent = null!;
    internal BrickBreakerShieldObject _shieldPowerupObject = null!;
    internal Camera _camera = null!;
    internal ParticlesBurst_Sprites _particlesBurstSprites = null!,
        _particlesBombSprites = null!;
    internal Body _bottomWall = null!,
        _topWall = null!;
    internal BrickBreakerBackground _background = null!;
    internal Label _livesLabel = null!;
    internal BrickBreakerSummaryWidget _levelSummaryWidget = null!;
    internal StreakAssist _streakAssist = null!;
    internal AimLine _ballLine = null!;
    internal MiniGameTouchInputs _touchInputs = null!;

    /// <summary>Keys of the bricks whose powers may drop from plain bricks.</summary>
    internal IReadOnlyList<string> _randomPowers = [];

    /// <summary>
    /// Breakable bricks that still stand. Walls are left out, because the level is won when this
    /// list is empty.
    /// </summary>
    private readonly List<IBrickObject> _brickObjects = [];
    /// <summary>
    /// _bricksAtFetch holds the number of bricks left when the last trapped ball was replaced. It
    /// starts at 0, so the first trapped ball never ends the round.
    /// </summary>
    private int _startCount,
        _bricksAtFetch;
    /// <summary>
    /// Balls that keep the current life going. Fire balls share the parent node but are not listed
    /// here, so they do not save a life.
    /// </summary>
    private readonly List<Node> _activeBalls = [];
    private List<MovingDecorationMinigameAsset> _movingDecorations = [];
    private Body _ballRigidBody = null!;
    private Vector2 _ballForce;
    private float _ballDefaultSpeed,
        _ballMagnitude,
        _randomPowersPercent,
        _randomPowersPercentAdjusted,
        _streakReturnAdjust;
    private int _streakFailCount,
        _totalPoints,
        _totalBrickPoints,
        _totalBonusPoints,
        _totalLives;
    /// <summary>
    /// Negative infinity makes the first bubble count as a single one, because the time since the
    /// last is then infinite.
    /// </summary>
    private double _lastBubble = double.NegativeInfinity;
    private bool _ended;

    public override string MgKey => "brickbreaker";
    public List<MinigameScreenshot> Screenshots { get; } = [];
    public bool ScreenshotsEnabled { get; set; }
    public int ActiveBallsCount => _activeBalls.Count;

    /// <summary>Whether a ball lies on the paddle and waits for its launch.</summary>
    public bool IsSettingBallAngle { get; private set; }

    internal BrickBreakerPaddle Paddle => _paddle;
    internal IReadOnlyList<IBrickObject> Bricks => _brickObjects;

    protected override (int Right, int Of) MG_achieved => (_startCount - _brickObjects.Count, _startCount);
    protected override string MG_achievedWhat => "bricks";
    internal IReadOnlyList<Node> Balls => _activeBalls;
    internal int Lives => _totalLives;

    // ---- before play

    protected override async Task PreloadAssetsRoutine()
    {
        _ballDefaultSpeed = _gameConfig.ballSpeed;
        _randomPowersPercent = _randomPowersPercentAdjusted = _gameConfig.randomPowerPercent;
        _streakReturnAdjust = _gameConfig.streakReturnAdjust;
        _totalLives = _gameConfig.totalLives;
        _livesLabel.Text = _totalLives.ToString("D", CultureInfo.InvariantCulture);
        await Task.WhenAll(
            _background.Setup(_gameConfig.backgroundConfig),
            _startingBall.Setup(_gameConfig.ballConfig),
            _paddle.Setup(_gameConfig.paddleConfig)
        );

        var level = await _levelSpawner.Load(_gameConfig.levelAssets);
        _brickObjects.Clear();
        var cells = new Dictionary<(int, int), int>();
        foreach (var brick in level.OfType<IBrickObject>())
        {
            // Remove bricks that no ball can reach. The level could not be cleared otherwise.
            if (!brick.brickObjectConfig.IsInField || !TakeCells(brick.brickObjectConfig, cells))
                brick.AssetGameObject.Destroy();
            else if (brick.BrickOType != BrickObjectType.Wall)
                _brickObjects.Add(brick);
        }
        // Counted after the filter, so that removed bricks and walls do not make full progress
        // impossible.
        _startCount = _brickObjects.Count;
        _movingDecorations = [.. level.OfType<MovingDecorationMinigameAsset>()];
        foreach (var decoration in level.Where(asset => asset is IDecorationAsset))
            decoration.Node.Z = -0.1f * decoration.Node.Index;

        // Random powers come from template bricks that need not be in the level, so their collect
        // sounds are added to this list.
        await Task.WhenAll(
            new[]
            {
                _gameConfig.levelCompletedSound,
                _gameConfig.lifeLostSound,
                _gameConfig.outOfLivesSound,
                _gameConfig.directionalMovementSound,
            }
                .Concat(RandomBricks().Select(brick => brick.brickObjectConfig.droppableCollectSound))
                .Select(_assetManager.LoadAudioClip)
        );
    }

    /// <summary>
    /// Counts the bricks in each cell. False if a cell is full. Levels of other players may pile up hundreds of bricks, and fifty balls
    /// inside would collide with all of them in every step.
    /// </summary>
    private static bool TakeCells(BrickObjectConfig brick, Dictionary<(int, int), int> cells)
    {
        // Checks all cells before it counts any, so a refused brick takes up no room. Of five
        // bricks on the same cell, the first four in level order stay and the fifth is refused.
        // The caller tests IsInField first, which bounds the size and so the number of cells to
        // loop over.
        var own = brick.CellsAt(brick.localPosition).ToList();
        if (own.Exists(cell => cells.GetValueOrDefault(cell) == MaxInCell))
            return false;
        foreach (var cell in own)
            cells[cell] = cells.GetValueOrDefault(cell) + 1;
        return true;
    }

    private IEnumerable<IBrickObject> RandomBricks() => _randomPowers.Select(key => Templates.Sample<IBrickObject>(key)!);

    protected override void MG_awake()
    {
        Mixer.Warm(BounceSound);
        // Both walls share one handler, which decides by the thing that enters and not by the
        // wall.
        _topWall.Entered += OnTriggerEnterWall;
        _bottomWall.Entered += OnTriggerEnterWall;
        _touchInputs.OnTouchReleasedAction(() =>
        {
            // Keep the ball on the paddle until the player has aimed.
            if (!IsSettingBallAngle || !MG_playing || _ballForce == default)
                return;
            IsSettingBallAngle = false;
            ReleaseBall();
        });
    }

    protected override void MG_initGame()
    {
        MG_tutorialText = "Drag to aim, let go to play.\nKeep the ball in the air!";
        MgEndPause = 0;
        SetPaddleAngles();
    }

    protected override IEnumerator<Wait> MG_startGame()
    {
        // Without a chance for random powers the assist is not set up. RollRandomPower then
        // returns before it would need it.
        if (_randomPowersPercent > 0)
        {
            var items = RandomBricks().Select(brick => new StreakAssist.Item(brick, 100, 100)).ToList();
            _streakAssist.SetUp(items, 50, 20, items.Find(item => ((IBrickObject)item.GameItem).BrickOType == BrickObjectType.BonusPoints));
        }
        // The ball must exist before the screenshot below, which reads the first active ball.
        SpawnMainBall();
        foreach (var decoration in _movingDecorations)
            decoration.Init();
        if (WantsScreenshot)
        {
            // The first picture becomes the icon of the game, so show the bricks and not the paddle.
            if (_levelSpawner.PictureOfBricks() is { } picture)
                Screenshots.Add(picture);
            TakeScreenshot(_activeBalls[0].Position);
        }
        yield return Wait.Frame;
    }

    // ---- the ball

    private Node AddBall(Vector2 place)
    {
        var ball = _startingBall.Node.Clone(_ballsParent);
        ball.Position = place;
        ball.On = true;
        ball.Get<BallBehaviour>()!.SetUp(this);
        var hull = ball.Get<Collider>()!;
        // Balls pass through each other. The physics ignores pairs of colliders, so each new ball
        // is paired with all that are already there.
        foreach (var other in _ballsParent.Children)
        {
            if (other != ball && other.Get<Collider>() is { } its)
                World.Physics.Ignore(hull, its);
        }

        ball.Get<Body>()!.Hit += OnCollisionEnter_Ball;
        _activeBalls.Add(ball);
        return ball;
    }

    /// <summary>
    /// Puts a ball on the paddle for the start, after a lost life and after a trapped ball. The
    /// body is kept for ReleaseBall, which pushes it.
    /// </summary>
    private void SpawnMainBall()
    {
        var ball = AddBall(_paddle.Node.Position + new Vector2(0, _paddle.Node.Box.Height));
        _ballRigidBody = ball.Get<Body>()!;
        IsSettingBallAngle = true;
        _ballLine.Node.On = true;
        _ballLine.Node.Position = ball.Position;
        _ballLine.Way = new(0, Aim);
    }

    /// <summary>
    /// Turns the horizontal touch position into a direction that never points down: 0 gives (0,
    /// 200), 0.5 gives (100, 150) and 1 gives (200, 0). Beyond 1 the absolute value keeps the
    /// height positive, so 1.5 gives (300, 250). The length varies, but ReleaseBall normalises it.
    /// </summary>
    internal static Vector2 GetBallLineAngle(float xPos) => new(xPos * Aim, MathF.Abs(1 - xPos * xPos) * Aim);

    protected override void OnFrame()
    {
        // Time spent aiming does not count towards the limits for trapped balls and an idle
        // paddle.
        if (MG_playing && !IsSettingBallAngle)
            FetchAstray();
        if (!MG_playing || !IsSettingBallAngle || !_touchInputs.IsDragging)
            return;
        _ballForce = GetBallLineAngle(_touchInputs.MousePosViewport.X);
        _ballLine.Way = _ballForce;
    }

    /// <summary>
    /// Removes balls that have hit nothing breakable for too long. Another player's level may trap them between walls and the paddle, and
    /// the round would never end.
    /// </summary>
    private void FetchAstray()
    {
        // End the round if the paddle has not moved for a long time. Where the paddle fills a shaft, no ball can be lost, and hundreds of
        // hard bricks would take hours.
        _paddle.Unsteered += App.Clock.Delta;
        if (_paddle.Unsteered > MaxUnsteered)
        {
            GameCompleted();
            return;
        }
        // Runs backwards, because removing a ball shifts those after it.
        for (var i = _activeBalls.Count - 1; i >= 0; i--)
        {
            var ball = _activeBalls[i];
            var flight = ball.Get<BallBehaviour>()!;
            // Adds the distance of this frame, worked out from the launch speed and not from the
            // measured velocity.
            flight.Fly(_ballMagnitude * App.Clock.Delta);
            if (flight is { DistanceSinceHit: < MaxDistanceSinceHit, Idle: < MaxIdle })
                continue;
            _activeBalls.RemoveAt(i);
            Vanish(ball);
        }
        if (_activeBalls.Count > 0)
            return;
        // A trapped ball costs no life. But if no brick has broken since the last one, end the round, because it would never end by
        // itself.
        if (_bricksAtFetch == _brickObjects.Count)
        {
            GameCompleted();
            return;
        }
        // Suppose a ball is trapped with 12 bricks left: 12 is stored and a new ball comes. If
        // that one is trapped too, the round ends at 12 bricks but goes on at 11.
        _bricksAtFetch = _brickObjects.Count;
        SpawnMainBall();
    }

    private void ReleaseBall()
    {
        // The direction must not be zero, or normalising gives no valid number. The touch handler
        // makes sure of that before it calls this method.
        var force = Vector2.Normalize(_ballForce) * _ballDefaultSpeed;
        _ballRigidBody.Push(force);
        // This is the speed that the ball gets at each paddle contact. A ball speed of 60000 gives
        // 600.
        _ballMagnitude = force.Length() / 100;
        _ballLine.Node.On = false;
    }

    /// <summary>Sets the direction of a ball by the point where it meets the paddle.</summary>
    private void SetPaddleAngles() =>
        _paddle.Body.Hit += meeting =>
        {
            if (meeting.Other.Node.Tag != BrickBreakerBall.PlayerTag)
                return;
            var ball = meeting.Other.Body;
            var velocity = ball.Velocity;
            // Angles count from straight up and are positive to the left. The place of contact
            // adds to the present direction: with a paddle 200 wide, a hit 50 right of its centre
            // adds -50 / 200 * 55 = -13.75 degrees, so a ball that was rising straight now leaves
            // to the right.
            var angle =
                (_paddle.Node.Position.X - meeting.Place.X) / _paddle.PaddleCurrentFullWidth * MaxBounceAngle
                + MathF.Atan2(-velocity.X, velocity.Y) * 180 / MathF.PI;
            // No bounce is flatter than 55 degrees from straight up, so the ball rises from the
            // paddle. The aim assist comes after this limit and may exceed it.
            angle = Math.Clamp(angle, -MaxBounceAngle, MaxBounceAngle);
            if (_brickObjects.Count <= 2 && ball.Node.Get<BallBehaviour>()!.AllowAimAssist)
                angle = TowardsBrick(ball.Place, angle);
            var (sin, cos) = MathF.SinCos(angle * MathF.PI / 180);
            // Sets the whole velocity, so each paddle contact also restores the speed.
            ball.Velocity = new Vector2(-sin, cos) * _ballMagnitude;
        };

    /// <summary>Helps with the last bricks: a direction that almost leads to one is corrected.</summary>
    private float TowardsBrick(Vector2 ball, float angle)
    {
        foreach (var brick in _brickObjects)
        {
            var offset = ball - World.PlaceOf(brick.AssetGameObject);
            // Uses the same angles as the paddle: a brick straight above gives -90 + 90 = 0, and
            // one equally far up and to the left gives 45.
            var there = MathF.Atan2(offset.Y, offset.X) * 180 / MathF.PI + 90;
            // The sine of half the difference ignores full turns, so 350 degrees apart counts like
            // 10. A limit of 0.2 accepts about 23 degrees to either side. The first brick in the
            // list that fits wins, not the nearest.
            if (MathF.Abs(MathF.Sin((angle - there) / 2 * MathF.PI / 180)) <= 0.2f)
                return there;
        }
        return angle;
    }

    private void OnCollisionEnter_Ball(Meeting meeting)
    {
        var met = meeting.Other.Node;
        if (met.Get<IBrickObject>() != null)
        {
            HandleBrickCollision(met, false, meeting.Own.Node.Get<BallBehaviour>()!.ComboPoints, false);
            return;
        }
        // Play a low sound for the paddle and a high one for walls.
        var fromPaddle = met.FindParent<BrickBreakerPaddle>() != null;
        _soundManager.PlaySound(BounceSound, fromPaddle ? 0.8f : 1.4f);
        if (fromPaddle)
            _paddle.Dip();
    }

    private void OnTriggerEnterWall(Meeting meeting)
    {
        var thing = meeting.Other.Node;
        if (thing.Name.Contains("Bullet") || thing.Name.Contains("Dropable"))
            thing.Destroy();
        if (thing.Tag != BrickBreakerBall.PlayerTag || !thing.Exists())
            return;
        // The sound is played only for a ball that was still in play, not for one already taken
        // out of the list.
        if (_activeBalls.Remove(thing))
            _soundManager.PlaySound(_gameConfig.lifeLostSound);
        thing.Destroy();
        if (_activeBalls.Count > 0 || _ended)
            return;
        _camera.Shake(0.25f, 6);
        // This may take the last life and end the round, so _ended is tested again before a new
        // ball appears.
        UpdateLives(-1);
        if (!_ended)
            SpawnMainBall();
    }

    // ---- bricks

    /// <summary>Handles a hit on a brick.</summary>
    /// <param name="ignoreHitCount">Breaks the brick at once, whatever its number of hits.</param>
    /// <param name="isSpecialPowerupHit">True for a laser, a fire ball or an explosion, which earn double points.</param>
    public void HandleBrickCollision(Node hitBrick, bool ignoreHitCount, int comboPoints, bool isSpecialPowerupHit)
    {
        if (_ended)
            return;
        // Bricks that are already broken are no longer in the list, so a second hit on one, from
        // another ball or a bomb, earns nothing and triggers nothing.
        var brick = _brickObjects.Find(one => one.AssetGameObject == hitBrick);
        if (brick == null)
        {
            if (hitBrick.Get<IBrickObject>() is { BrickOType: BrickObjectType.Wall } wall)
                _soundManager.PlaySound(wall.brickObjectConfig.unbreakableBrickSound);
            return;
        }
        var times = isSpecialPowerupHit ? specialPowerupHitMultipler : 1;
        var place = World.PlaceOf(hitBrick);
        // UpdateHitCount changes the brick, so it must run only for an ordinary hit on a brick
        // with several hits. With a hit count of 3, the first two hits leave 2 and 1 and return
        // here, and the third leaves 0 and goes on to break it.
        if (brick.HitCount != 1 && !ignoreHitCount && UpdateHitCount(brick.HitCount, brick) >= 1)
        {
            foreach (var part in hitBrick.Children)
                part.PunchScale(0.1f, 0.15f, 1);
            UpdatePoints(breakBrickPointsMultiHit * times, true, place, false, comboPoints);
            return;
        }

        // Bombs and ball multipliers act at once and are matched by class first. Plain bricks may
        // drop a random power, and other bricks drop their own item if they name one.
        switch (brick)
        {
            case BombBrickObject bomb:
                bomb.ExplodeBomb(out var reached, out var extent);
                Run(ActivateBomb(reached, bomb.Node, extent));
                break;
            case BallMultiplierBrickObject balls:
                balls.GetBallInformation(out var count, out var direction);
                SpawnExtraBalls(direction, count, place);
                break;
            case { BrickOType: BrickObjectType.None }:
                RollRandomPower(place);
                break;
            case { DroppableItem: { } item }:
                DropItemFromBrick(brick, place, item);
                break;
        }
        // A bomb gets its own particles in ActivateBomb.
        if (brick is not BombBrickObject)
            HitBrickParticles(brick);
        DeactiveBrick(hitBrick);
        // The sound rises with the combo.
        _soundManager.PlaySound(brick.brickObjectConfig.defaultBrickSound, 1 + MathF.Min(MathF.Max(comboPoints, 0) * 0.006f, 0.6f));
        _brickObjects.Remove(brick);
        // A brick broken at once also earns the hits it still had left. An untouched brick with 3
        // hits gives 100 * 2 + 2 * 50 * 2 = 400 points to a laser, fire ball or explosion.
        var points = breakBrickPoints * times;
        if (ignoreHitCount)
            points += (brick.HitCountLeft - 1) * breakBrickPointsMultiHit * times;
        UpdatePoints(points, true, place, false, comboPoints);
        if (_brickObjects.Count == 0)
        {
            // Items still falling are removed, because the round is over.
            foreach (var item in _droppablesParent.Children)
                item.Destroy();
            _soundManager.PlaySound(_gameConfig.levelCompletedSound);
            GameCompleted();
        }
        if (WantsScreenshot)
            TakeScreenshot(_activeBalls.Count > 0 ? _activeBalls[0].Position : place);
    }

    private int UpdateHitCount(int hitCount, IBrickObject brick)
    {
        // Read before the count goes down, so the first hit shows picture 0. If there are fewer
        // pictures than hits, the last one stays.
        var stage = hitCount - brick.HitCountLeft;
        brick.HitCountLeft--;
        if (brick.CrackSpriteRenderer is { } cracks && stage < brick.CrackSprites.Count)
            cracks.Key = brick.CrackSprites[stage];
        _soundManager.PlaySound(brick.brickObjectConfig.crackedStagesSound);
        return brick.HitCountLeft;
    }

    private void HitBrickParticles(IBrickObject brick)
    {
        _particlesBurstSprites.SetColors([brick.Color, brick.Color, Look.Cream]);
        _particlesBurstSprites.AnimateParticleFX(brick.AssetGameObject, 0, 0.3f, 80, false, false);
    }

    private static void DeactiveBrick(Node brick)
    {
        // The collider goes at once, so balls do not bounce off a brick that is still shrinking.
        brick.Get<Collider>()!.Enabled = false;
        brick.ScaleTo(0, 0.2f).OnEnd(() => brick.On = false);
    }

    /// <summary>
    /// Breaks the reached bricks after a short delay. A bomb among them starts its own run, which
    /// makes a chain reaction. Bricks that broke in the meantime are skipped by
    /// HandleBrickCollision, as are the rest once the round has ended.
    /// </summary>
    private IEnumerator<Wait> ActivateBomb(List<Node> hitBricks, Node particleSource, Vector2 bombExtent)
    {
        yield return Wait.Seconds(0.1f);
        foreach (var brick in hitBricks)
            HandleBrickCollision(brick, true, 0, true);
        _particlesBombSprites.ExplodeParticleFX(particleSource, 0.1f, 0.3f, 2 * bombExtent.X, false);
        _camera.Shake(0.3f, 7);
    }

    private void SpawnExtraBalls(BallDirection direction, int ballAmount, Vector2 place)
    {
        var random = new VelmoraRandom();
        // Stops at the limit for all balls: with 48 in play, a brick that grants 5 adds only 2.
        for (var i = 0; i < ballAmount && _activeBalls.Count < MaxBalls; i++)
        {
            // On the horizontal axis y is 0, so normalising leaves straight left or right.
            // Otherwise y is -1 or 1, so the ball flies at most 45 degrees off the vertical. A
            // random x of 0 without a y would have no direction and is replaced by 1.
            var heading = new Vector2(random.Range(-1f, 1f), direction == BallDirection.HorizontalAxis ? 0 : Random.Shared.Next(2) * 2 - 1);
            if (heading == default)
                heading.X = 1;
            AddBall(place).Get<Body>()!.Push(Vector2.Normalize(heading) * _ballDefaultSpeed);
        }
    }

    // ---- powers

    /// <summary>
    /// May drop a power. The chance drops after a power and recovers with each miss, and too many misses in a row force a drop.
    /// </summary>
    private void RollRandomPower(Vector2 place)
    {
        if (_randomPowersPercent <= 0)
            return;
        if (MG_Random.Range(0f, 1f) <= _randomPowersPercentAdjusted / 100)
        {
            DropRandomPower(place);
            return;
        }
        // With a chance of 20 percent and a return value of 4, a drop lowers the chance to 5, and
        // each miss adds 5 until it is back at 20. The sixth miss in a row forces a drop, as 100 /
        // 20 + 1 = 6.
        _streakFailCount++;
        if (_randomPowersPercentAdjusted < _randomPowersPercent)
            _randomPowersPercentAdjusted += _randomPowersPercent / _streakReturnAdjust;
        if (_streakFailCount >= 100 / _randomPowersPercent + 1)
            DropRandomPower(place);
    }

    private void DropRandomPower(Vector2 dropPosition)
    {
        // The assist may return nothing to drop. The streak and the chance are reset even then.
        if (_streakAssist.GetItem(MG_Random)?.GameItem is IBrickObject { DroppableItem: { } item } brick)
            DropItemFromBrick(brick, dropPosition, item);
        _streakFailCount = 0;
        _randomPowersPercentAdjusted = _randomPowersPercent / _streakReturnAdjust;
    }

    private void DropItemFromBrick(IBrickObject brick, Vector2 dropPosition, string droppableItem)
    {
        // Limit the falling items. A bomb may release hundreds at one place, and catching them all would make every frame take seconds.
        if (_droppablesParent.Children.Count >= MaxFalling)
            return;
        var item = Templates.Sample<Body>(droppableItem)!.Node.Clone(_droppablesParent);
        item.Position = dropPosition;
        var body = item.Get<Body>()!;
        body.Push(new(0, -PowerupSpeed));
        body.Entered += meeting =>
        {
            // The item counts only when it meets a trigger of the paddle, and only while it
            // exists, so two contacts do not collect it twice.
            if (_ended || !item.Exists() || !meeting.Other.Trigger || meeting.Other.Node.FindParent<BrickBreakerPaddle>() == null)
                return;
            // The item is destroyed last, because a fire ball starts at its position and the
            // points appear there.
            var points = Collect(brick, item);
            _soundManager.PlaySound(brick.brickObjectConfig.droppableCollectSound);
            UpdatePoints(points, false, item.Position, points < 0, 0);
            item.Destroy();
        };
    }

    /// <summary>Applies the item that the paddle caught. Returns its points.</summary>
    private int Collect(IBrickObject brick, Node item)
    {
        // The settings come from the level, so clamping keeps a bonus from taking points and a
        // penalty from giving them.
        switch (brick)
        {
            case PointsBrickObject bonus:
                return Math.Clamp(bonus.Record.points, 0, LevelLimits.Points);
            case PenaltyPointsBrickObject penalty:
                return Math.Clamp(penalty.Record.points, -LevelLimits.Points, 0);
            case ShieldBrickObject shield:
                _shieldPowerupObject.SetShieldActive(shield.GetShieldCrackSprites());
                return droppablePositivePoints;
            case PaddleShooterBrickObject shooter:
                _paddle.GeneratePaddleBullets(shooter.Record.bulletCount);
                return droppablePositivePoints;
            case FireBallBrickObject fire:
                // The fire ball breaks bricks whatever their number of hits, for double points and
                // without a combo.
                fire.NotifyOnTriggerEnterBrick(hit => HandleBrickCollision(hit.Node, true, 0, true));
                fire.CreateFireBall(item, _droppablesParent, _ballsParent, _brickObjects, out _);
                return droppablePositivePoints;
            case PaddleExpansionBrickObject wide:
                _paddle.ExpandPaddle(wide.Record.sizeIncrease);
                return droppablePositivePoints;
            case PaddleShrinkBrickObject narrow:
                _paddle.ShrinkPaddle(narrow.Record.sizeDecrease);
                return droppableNegativePoints;
            default:
                return 0;
        }
    }

    // ---- points, lives and the end

    /// <summary>Adds points. A penalty cannot make the total negative.</summary>
    private void UpdatePoints(int points, bool isBrickPoint, Vector2 position, bool isNegative, int comboPoints)
    {
        var sum = _totalPoints + points + comboPoints;
        // With a total of 150, a penalty of -200 counts as -150. The brick and bonus sums
        // therefore still add up to the total, as the summary shows them separately.
        var change = sum >= 0 ? points : -_totalPoints;
        _totalPoints = Math.Max(sum, 0);
        if (isBrickPoint)
            _totalBrickPoints += change + comboPoints;
        else
            _totalBonusPoints += change;
        if (change + comboPoints != 0 && PointsManager?.GetPooledObject(BrickBreakerPointsVfx.TemplateKey) is BrickBreakerPointsVfx bubble)
        {
            // Bubbles that follow the last one within 0.6 are marked as part of a crowd.
            bubble.IsOneOfMany = App.Clock.Time - _lastBubble < Rush;
            _lastBubble = App.Clock.Time;
            bubble.SetAsNegativePoints(isNegative).SetWorldPosition(position, _camera);
            bubble.SetPointsValue(change + comboPoints).Animate();
        }
        ScoreEarned = _totalPoints;
    }

    private void UpdateLives(int lives)
    {
        _totalLives += lives;
        _livesLabel.Text = _totalLives.ToString("D", CultureInfo.InvariantCulture);
        _livesLabel.Node.Parent!.PunchScale(0.25f, 0.4f, 2, 0.5f);
        if (_totalLives >= 1)
            return;
        _soundManager.PlaySound(_gameConfig.outOfLivesSound);
        GameCompleted();
    }

    /// <summary>Ends the level once, even if balls still fly.</summary>
    private void GameCompleted()
    {
        // Several events may end the round, even in the same frame, but the bonus and the summary
        // must come once.
        if (_ended)
            return;
        _ended = true;
        StopAllActiveBalls();
        _paddle.DisablePaddle();
        // Remaining lives are worth 1000 points each, so 3 lives give 3000 and a round lost by
        // lives gives none.
        var ballBonus = _totalLives * remainingBallsPoints;
        _totalPoints += ballBonus;
        ScoreEarned = _totalPoints;
        PlayedOut();
        CallLater(ShowSummary, SummaryDelay);

        void ShowSummary()
        {
            // Fade the remaining bricks, which would be visible between the results.
            _levelSpawner._bricksLayer.GetOrAdd<OpacityGroup>().FadeTo(LeftOver, LeftOverFade);
            // The game counts as completed only when the summary calls back.
            _levelSummaryWidget.Setup(_totalBrickPoints, _totalBonusPoints, ballBonus, ScoreEarned, () => _gameIsCompleted = true);
        }
    }

    private void StopAllActiveBalls()
    {
        // Takes all children and not just the active balls, so fire balls stop too.
        foreach (var ball in _ballsParent.Children)
            Vanish(ball);
    }

    private static void Vanish(Node ball)
    {
        ball.Get<Body>()!.Velocity = default;
        ball.ScaleTo(0, 0.5f).OnEnd(ball.Destroy);
    }

    // ---- pictures for the maker of the game

    private WorldRoot World => WorldRoot.Of(_camera.Node);

    /// <summary>
    /// Counts from 0 to 3 pass, so the list holds at most four pictures.
    /// </summary>
    private bool WantsScreenshot => ScreenshotsEnabled && Screenshots.Count <= MaxScreenshots;

    private void TakeScreenshot(Vector2 focusPoint) => Screenshots.Add(MinigameScreenshot.Of(_camera, focusPoint with { X = 0 }));
}
