/*
 * Runs a round of a side-scrolling swimming game, from loading the course to scoring it.
 * PreloadAssetsRoutine loads the level and sorts out its obstacles and moving decorations.
 * MG_startGame then divides the way to the finish into sections, prepares the obstacles from left
 * to right and switches on the squid's body. After that, taps set its velocity in Stroke, OnLate
 * keeps it moving and lets the camera follow, and the body's events arrive in OnCollision and
 * OnTrigger. Hits add up per section until OnCheckpointComplete turns them and the time taken into
 * points, and touching the finish ends play.
 */
using System.Numerics;

namespace Velmora;

/// <summary>
/// A squid swims through reefs, and each tap is a stroke upwards. Fast sections without collisions earn the most points.
/// </summary>
public sealed partial class MG_RereRazov : MiniGameController<MG_RereRazov.RereRazovConfig>, IPreviewScreenshotTaker, IPointerDown
{
    private const float SectionLength = 400,
        EndDelay = 1,
        EdgeBeyond = 3000,
        PointsTime = 1.1f;

    /// <summary>
    /// The view lags when the squid's speed changes: by Late seconds, adjusted over Following seconds, and by at most MaxBehind units.
    /// </summary>
    private const float Late = 0.22f,
        Following = 0.16f,
        MaxBehind = 70;

    /// <summary>Points appear above the squid's head, where they do not cover its face.</summary>
    private static readonly Vector2 PointsPlace = new(-20, 90);

    internal RereRazovLevelSpawner _levelSpawner = null!;
    internal RereRazovHeroMinigameAsset _heroAsset = null!;
    internal Body Obstacles = null!;
    internal GradientMesh _bgGradient = null!;
    internal FinishLineMinigameAsset _finishLine = null!;
    internal Camera _camera = null!;
    internal Node _roof = null!,
        _ground = null!;
    internal TapHint _tapHint = null!;
    /// <summary>
    /// Most units per second that the camera may move to catch up with the squid.
    /// </summary>
    internal float _followSpeed = 100;
    /// <summary>
    /// A section finished within _minCheckpointTime reads the curve at 1, and one that takes
    /// _maxCheckpointTime or longer reads it at 0.
    /// </summary>
    internal float _pointsPerCheckpoint,
        _minCheckpointTime,
        _maxCheckpointTime,
        _collisionPenalty;
    internal Curve _pointEvaluationCurve = null!;

    /// <summary>Units that count as progress. A squid that is thrown back by a bump and returns makes less.</summary>
    private const float StepAhead = 50;
    /// <summary>
    /// TryTime is how many seconds after a stroke the squid still counts as trying to get ahead.
    /// </summary>
    private const float WayReach = 300,
        TryTime = 3;

    /// <summary>Obstacles that may stand in the same place. Drawing hundreds of them would take longer than a frame.</summary>
    private const int MaxInPlace = 8;

    private IReadOnlyList<ConfigurableMinigameAsset> _level = [];
    private AntiStuck _antiStuck = null!;
    private readonly List<IObstacle> _obstacles = [];
    private readonly List<MovingDecorationMinigameAsset> _movingDecorations = [];
    private Body _heroRigidbody = null!;
    /// <summary>
    /// _behind is the lag already taken off the camera's offset. FallBehind changes both by the
    /// same step, so neither may be set alone.
    /// </summary>
    private float _heroStartPosition,
        _endPosition,
        _checkpointLength,
        _checkpointStartTime,
        _behind;
    /// <summary>
    /// _checkpointCollisionCount covers the current section and returns to 0 at its end, while
    /// _cleanSections grows over the whole round.
    /// </summary>
    private int _checkpointCount,
        _lastCheckpoint,
        _checkpointCollisionCount,
        _cleanSections;
    private bool _swimming,
        _strokeMade;
    private double _lastStroke;

    public override string MgKey => "rererazov";
    public RereRazovHeroMinigameAsset Hero => _heroAsset;
    public IReadOnlyList<IObstacle> Course => _obstacles;
    public float EndPosition => _endPosition;
    public int CheckpointCount => _checkpointCount;
    public int LastCheckpoint => _lastCheckpoint;

    internal RereRazovPhysics Water => _gameConfig.physics;
    /// <summary>
    /// Turns gravity and the stroke around together, so that a stroke still works against the pull.
    /// </summary>
    private float GravityMod => Water.ReverseGravity ? -1 : 1;
    private float HeroX => _heroAsset.Node.Position.X;

    /// <summary>
    /// A finish to the left of the start gives a negative number of sections, which is reported as
    /// 0.
    /// </summary>
    protected override (int Right, int Of) MG_achieved => (_cleanSections, Math.Max(0, _checkpointCount));
    protected override string MG_achievedWhat => "gaps";

    // ---- before the start

    protected override void MG_awake()
    {
        _heroRigidbody = _heroAsset.Node.Get<Body>()!;
        _heroRigidbody.Hit += OnCollision;
        _heroRigidbody.Entered += OnTrigger;
        // Disable collisions until the round begins, because the squid may start right before the finish.
        _heroRigidbody.Enabled = false;
    }

    protected override void MG_initGame()
    {
        // Negative infinity makes the time since the last stroke infinite, so OnLate does not
        // watch for a stuck squid before the first tap.
        MG_tutorialText = "Tap to swim up,\nPass all the gates!";
        // No pause, because the round already waits at the finish.
        MgEndPause = 0;
        (_swimming, _strokeMade, _lastStroke) = (false, false, double.NegativeInfinity);
    }

    protected override async Task PreloadAssetsRoutine()
    {
        PointsManager?.AddTemplate(RereRazovTemplate.PointsKey, 1);
        if (_gameConfig.bgGradient is { } water)
            _bgGradient.Setup(water);
        PositionCamera(smooth: false);
        // Both setups start here and run while the level loads. They are awaited at the end, so
        // the routine does not finish before they do.
        var others = Task.WhenAll(_finishLine.Setup(_gameConfig.finishLineConfigJson), _heroAsset.Setup(_gameConfig.heroConfig));
        _obstacles.Clear();
        _movingDecorations.Clear();
        // Remembered before the level loads, because loading may move the squid.
        var start = _heroAsset.Node.Position;
        _level = await _levelSpawner.Load(_gameConfig.LevelAssets);
        // Worked out on the whole level before the loop destroys any part of it.
        var crowded = Crowded(_level);
        foreach (var asset in _level)
        {
            // Gives every asset a depth of its own, in the order of the nodes.
            asset.Node.Z = asset.Node.Index * GameLabWorkspaceItem.Step;
            // Checked first, so that a destroyed obstacle does not get into _obstacles, where
            // MG_startGame would call its Init.
            if (crowded.Contains(asset))
                asset.Node.Destroy();
            else if (asset is IObstacle obstacle)
                _obstacles.Add(obstacle);
            else if (asset is MovingDecorationMinigameAsset decoration)
                _movingDecorations.Add(decoration);
        }
        // Obstacles that appeared one after another may have pushed the squid out of the water.
        _heroAsset.Node.Position = start;
        _antiStuck = new(WayReach);
        _antiStuck.Free(_heroAsset.Node, _level);
        await others;
    }

    /// <summary>Obstacles that a round leaves out, because <see cref="MaxInPlace"/> others stand in the same place.</summary>
    internal static HashSet<ConfigurableMinigameAsset> Crowded(IEnumerable<ConfigurableMinigameAsset> level)
    {
        var (kept, crowded) = (new List<float>(), new HashSet<ConfigurableMinigameAsset>());
        foreach (var asset in level.Where(asset => asset is IObstacle))
        {
            var place = asset.Node.Position.X;
            // Compares with the kept obstacles alone. Of nine at the same position, the first
            // eight find 0 to 7 others and stay, and the ninth finds 8 and is left out.
            if (kept.Count(other => MathF.Abs(other - place) < ColumnArt.Width / 2) < MaxInPlace)
                kept.Add(place);
            else
                crowded.Add(asset);
        }
        return crowded;
    }

    protected override IEnumerator<Wait> MG_startGame()
    {
        _autoScreenshots.Clear();
        (_heroStartPosition, _endPosition) = (HeroX, _finishLine.config!.position);
        var length = _endPosition - _heroStartPosition;
        // Rounding up keeps sections at 400 units or less: a way of 1000 gives 3 sections of about
        // 333 units.
        _checkpointCount = (int)MathF.Ceiling(length / SectionLength);
        // With the finish at the start there are no sections.
        _checkpointLength = _checkpointCount > 0 ? length / _checkpointCount : float.PositiveInfinity;
        (_lastCheckpoint, _checkpointCollisionCount, _cleanSections, _checkpointStartTime) = (0, 0, 0, _gridTimer.CurrentTime);
        Log.Info($"Level Length: {length}, CheckPoint Length {_checkpointLength}, Checkpoint Count: {_checkpointCount}");
        foreach (var edge in (ReadOnlySpan<Node>)[_roof, _ground])
            edge.Box.Width = 2 * (MathF.Abs(_endPosition) + EdgeBeyond);

        // Init takes the previous obstacle as the place the squid comes from, so the list must
        // follow the course and not the order in the level.
        _obstacles.Sort(static (a, b) => a.AssetGameObject.Position.X.CompareTo(b.AssetGameObject.Position.X));
        IObstacle? previous = null;
        foreach (var obstacle in _obstacles)
        {
            // Draws random numbers and settles the gaps that the next obstacle builds on, so these
            // calls must stay in order.
            obstacle.Init(_gameConfig, previous);
            previous = obstacle;
        }
        // Needed again after loading, because Init may have moved a gap and put a wall where the
        // squid waits.
        _antiStuck.Free(_heroAsset.Node, _level);
        foreach (var decoration in _movingDecorations)
            decoration.Init();

        (_heroRigidbody.GravityScale, _heroRigidbody.Drag) = (Water.Gravity * GravityMod, Water.HorizontalDrag);
        PositionCamera(smooth: false);
        // The body goes live one frame after the obstacles, the squid and the camera have been
        // placed.
        yield return Wait.Frame;
        (_heroRigidbody.Enabled, _heroRigidbody.Asleep) = (true, false);
        // Lets OnLate begin its work. Before this, the start position and the length of the
        // sections may be unset or left from another round.
        _swimming = true;
    }

    // ---- swimming

    void IPointerDown.OnPointerDown(PointerEvent e) => Stroke();

    protected override void OnFrame()
    {
        var keys = App.Host.Keyboard;
        if ((keys.Pressed(Key.Space) || keys.Pressed(Key.Up) || keys.Pressed(Key.W)) && HitTest.Reaches(Node))
            Stroke();
    }

    private void Stroke()
    {
        if (!MG_playing)
            return;
        (_strokeMade, _lastStroke) = (true, App.Clock.Time);
        // A squid lying on the ground is asleep and would not move without this.
        _heroRigidbody.Asleep = false;
        // Replaces the velocity instead of adding to it, so quick taps do not build up speed and a
        // stroke lifts a falling squid as much as a rising one. The forward part starts above
        // MaxVelocity by the thrust.
        _heroRigidbody.Velocity = new(Water.Thrust.X + Water.MaxVelocity, Water.Thrust.Y * GravityMod);
        _heroAsset.Stroke();
        _soundManager.PlaySound(MiniGameSoundId.Shfff);
    }

    protected override void OnLate()
    {
        if (!_swimming || _gameIsCompleted || currentRound is { isSurrender: true })
            return;
        // The hint shows until the first stroke, and again while the squid lies on the ground.
        _tapHint.Show(MG_playing && (!_strokeMade || _heroRigidbody.Asleep));
        var moving = _heroRigidbody is { Enabled: true, Asleep: false };
        // Runs before the return for a resting squid, so that the lag can shrink back to 0 while
        // it lies still.
        FallBehind(moving);
        // Count recent strokes too, because a stroke in heavy water may end within a frame. A squid that only drifts is not stuck.
        if (App.Clock.Time - _lastStroke < TryTime)
            _antiStuck.Watch(_heroAsset.Node, MathF.Floor(HeroX / StepAhead), _level);
        if (!moving)
            return;
        // Pushes just below the cruising speed. The extra speed of a stroke is left to the drag.
        if (_heroRigidbody.Velocity.X < Water.MaxVelocity)
            _heroRigidbody.Push(new(Water.Thrust.X, 0));
        // Bumps must not throw the squid behind the start, where the sea bed ends.
        if (HeroX < _heroStartPosition && _heroRigidbody.Velocity.X < 0)
            _heroRigidbody.Velocity = _heroRigidbody.Velocity with { X = 0 };
        PositionCamera(smooth: true);
        // Dividing by an infinite length gives 0, so a course without sections completes none
        // here.
        var reached = (int)((HeroX - _heroStartPosition) / _checkpointLength);
        // Completes one section per frame at most. If the squid is 700 units along with sections
        // of 333, reached is 2; from 0, this frame completes section 1 and the next frame section
        // 2.
        if (_lastCheckpoint < reached && _lastCheckpoint < _checkpointCount)
            OnCheckpointComplete(_lastCheckpoint + 1);
        TakeScreenshots();
    }

    private void PositionCamera(bool smooth)
    {
        var place = _camera.Node.Position;
        var step = HeroX - place.X;
        // At 100 units per second and 60 frames per second, the camera moves at most about 1.7
        // units in a frame. Without smoothing it jumps straight to the squid.
        if (smooth)
            step = Math.Clamp(step, -_followSpeed * App.Clock.Delta, _followSpeed * App.Clock.Delta);
        _camera.Node.Position = place with { X = place.X + step };
    }

    /// <summary>Lets the view lag after strokes and bumps. Otherwise only the sea would seem to move.</summary>
    private void FallBehind(bool moving)
    {
        // A squid 200 units per second above cruising speed gets a lag of 200 * 0.22 = 44 units,
        // and at 400 the 88 units are cut to 70. Below cruising speed the lag turns negative.
        var wanted = moving ? Math.Clamp((_heroRigidbody.Velocity.X - Water.MaxVelocity) * Late, -MaxBehind, MaxBehind) : 0;
        // A frame of 0.016 seconds covers a tenth of the remaining way. The limit of 1 keeps a
        // long frame from overshooting.
        var step = (wanted - _behind) * MathF.Min(1, App.Clock.Delta / Following);
        _behind += step;
        _camera.Offset -= new Vector2(step, 0);
    }

    // ---- collisions

    private void OnCollision(Meeting meeting)
    {
        var other = meeting.Other;
        if (other.Node == _roof)
            _heroRigidbody.Kick(new(0, -Water.Thrust.Y));
        // Sleeping keeps the squid on the ground until Stroke wakes it.
        if (other.Node == _ground)
            (_heroRigidbody.Velocity, _heroRigidbody.Asleep) = (Vector2.Zero, true);
        // Compares bodies and not nodes, because the colliders of the obstacles belong to one
        // shared body. The wall that was hit is then found among the parents of the collider's
        // node.
        if (other.Body == Obstacles)
        {
            _heroRigidbody.Kick(new(-2 * Water.Thrust.X, 0));
            other.Node.FindParent<IObstacle>()?.Shake();
            _camera.Shake(0.25f, 5);
        }
        _soundManager.PlaySound(MiniGameSoundId.WrongAnswer);
        _heroAsset.Bump();
        _justCollided = true;
        // Hits on the roof and the ground count against the section as well as those on walls.
        _checkpointCollisionCount++;
    }

    private void OnTrigger(Meeting meeting)
    {
        if (meeting.Other.Body.Node.Get<SquidItem>() is { } item)
        {
            item.OnHeroCollision();
            // The value comes from the level, so it is limited before it reaches the score.
            AddPoints(Math.Clamp(item.config!.pointsValue, 0, LevelLimits.Points), isBonus: true);
        }
        else if (meeting.Other.Node == _finishLine.Node)
        {
            // Stops the squid, and makes OnLate treat it as no longer moving, so no section is
            // completed there after this.
            _heroRigidbody.Enabled = false;
            // The collider can touch the finish before the squid's position has covered the last
            // section, so that section is completed here. This has to happen before the timer
            // stops.
            if (_lastCheckpoint < _checkpointCount)
                OnCheckpointComplete(_lastCheckpoint + 1);
            MG_playing = false;
            _gridTimer.StopTimer();
            _heroAsset.Cheer();
            _soundManager.PlaySound(MiniGameSoundId.CompleteTurn);
            // Leaves a second for the cheer before the round counts as completed.
            CallLater(() => _gameIsCompleted = true, EndDelay);
        }
    }

    // ---- points

    private void OnCheckpointComplete(int checkpoint)
    {
        var elapsed = _gridTimer.CurrentTime - _checkpointStartTime;
        var range = _minCheckpointTime - _maxCheckpointTime;
        // With times of 1 and 5 seconds, a section of 2 seconds gives (2 - 5) / (1 - 5) = 0.75.
        // Equal times would divide by zero, so they give 0.
        var speed = range == 0 ? 0 : Math.Clamp((elapsed - _maxCheckpointTime) / range, 0, 1);
        // Hits can use up the worth of a section but cannot take away earlier points: 100 points
        // with 4 hits at 30 each give 0, not -20.
        var worth = MathF.Max(0, _pointsPerCheckpoint - _collisionPenalty * _checkpointCollisionCount);
        var points = (int)(worth * _pointEvaluationCurve.At(speed));
        if (_checkpointCollisionCount == 0)
            _cleanSections++;
        AddPoints(points, isBonus: false);
        (_lastCheckpoint, _checkpointCollisionCount, _checkpointStartTime) = (checkpoint, 0, _gridTimer.CurrentTime);
        Log.Info($"Checkpoint Complete: {checkpoint}, TimeTaken: {elapsed}, Points: {points}");
    }

    private void AddPoints(int points, bool isBonus)
    {
        // The score grows first, so a missing bubble costs the player nothing but the display.
        ScoreEarned += points;
        if (points <= 0 || PointsManager?.GetPooledObject(RereRazovTemplate.PointsKey) is not CarRacingPointsVfx bubble)
            return;
        bubble.SetAnimationDuration(PointsTime);
        bubble.SetIsBonus(isBonus).SetWorldPosition(_heroAsset.Node.Position + PointsPlace, _camera).SetPointsValue(points).Animate();
    }

    // ---- pictures for the maker of the course

    private const int MaxScreenshots = 4,
        CollisionScreenshot = 3;
    /// <summary>
    /// The picture with index n is due at n * 0.33 of the way, so the four fall at 0, 0.33, 0.66
    /// and 0.99.
    /// </summary>
    private const float ScreenshotEvery = 0.33f;

    /// <summary>Part of the view's height that an icon shows.</summary>
    private const float IconShare = 0.4f;

    private readonly FullestView _fullestView = new(IconShare * Look.Height / RereRazovTemplate.Zoom, 180);

    private readonly List<MinigameScreenshot> _autoScreenshots = [],
        _manualScreenshots = [];
    private bool _justCollided,
        _hasTakenCollisionScreenshot;

    private MinigameScreenshot? _fullest;

    /// <summary>The first picture represents the course.</summary>
    public List<MinigameScreenshot> Screenshots =>
        _fullest == null ? [.. _autoScreenshots, .. _manualScreenshots] : [_fullest, .. _autoScreenshots, .. _manualScreenshots];
    public bool ScreenshotsEnabled { get; set; }

    private void TakeScreenshots()
    {
        if (!ScreenshotsEnabled)
            return;
        // Comes before the limit on automatic pictures, so the search for the fullest view goes on
        // after the fourth.
        WatchForFullest();
        if (_autoScreenshots.Count == MaxScreenshots)
            return;
        if (_justCollided)
        {
            // Cleared even if a collision picture exists already, so that the flag always stands
            // for a new hit.
            _justCollided = false;
            if (!_hasTakenCollisionScreenshot)
            {
                // With three pictures taken, the collision replaces the third, which keeps the
                // last place free for the picture near the finish.
                if (_autoScreenshots.Count == CollisionScreenshot)
                    _autoScreenshots.RemoveAt(CollisionScreenshot - 1);
                _hasTakenCollisionScreenshot = true;
                _autoScreenshots.Add(TakeScreenshot(HeroPlace));
                return;
            }
        }
        var length = _endPosition - _heroStartPosition;
        // A course without length would divide by zero, so its progress stays 0.
        var progress = length == 0 ? 0 : Math.Clamp((HeroX - _heroStartPosition) / length, 0, 1);
        if (_autoScreenshots.Count * ScreenshotEvery <= progress)
            _autoScreenshots.Add(TakeScreenshot(HeroPlace));
        if (App.Host.Keyboard.Pressed(Key.F1) && _manualScreenshots.Count < MaxScreenshots)
            _manualScreenshots.Add(TakeScreenshot(HeroPlace));
    }

    private Vector2 HeroPlace => _heroAsset.Node.Position;

    private MinigameScreenshot TakeScreenshot(Vector2 focus) => MinigameScreenshot.Of(_camera, focus) with { cropSize = IconShare };

    private void WatchForFullest()
    {
        // Looks at switched-on obstacles within half the course's height to either side of the
        // squid, which spares the search the rest of a long course.
        var things = Obstacles
            .Node.Children.Where(thing => thing.On && MathF.Abs(thing.Position.X - HeroX) < RereRazovTemplate.Height / 2)
            .SelectMany(thing => thing.FindChildren<Collider>())
            .Select(hull => hull.Node);
        // Without a result the earlier picture stays; otherwise the new one replaces it.
        if (_fullestView.Look(WorldRoot.Of(_camera.Node), HeroPlace, things) is { } middle)
            _fullest = TakeScreenshot(middle);
    }
}
