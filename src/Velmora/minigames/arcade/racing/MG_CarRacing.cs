/*
 * Runs a race from loading to the summary and keeps its laps, hits and points.
 * PreloadAssetsRoutine builds track, car and level, and MG_startGame resets the counters and zooms
 * out. OnStep then steers the car and updates its progress, while OnFrame handles the display and
 * timers. The track reports tiles through OnTileStarted, and the car reports hits, bonus points
 * and crossings of the line. Points are given per group of tiles and per lap, and OnLapCompleted
 * either starts the next lap or ends the race.
 */
using System.Numerics;

namespace Velmora;

/// <summary>
/// A race against the clock. The car drives by itself, and the player steers it around the track without touching the kerbs.
/// </summary>
public sealed partial class MG_CarRacing : MiniGameController<MG_CarRacing.CarRacingConfig>, IPreviewScreenshotTaker
{
    /// <param name="lapTime">Seconds.</param>
    public sealed record LapStats(int lapNumber, float lapTime, int lapPoints);

    private const float IntroDelay = 0.5f,
        IntroTime = 1.5f,
        BannerTime = 1.5f,
        SummaryDelay = 1,
        PointsAside = 480;

    /// <summary>Speed for which the times and points per tile are set.</summary>
    private const float UsualSpeed = 1000;

    /// <summary>
    /// Maps slowness, from 0 for the fastest time to 1 for the slowest, to a share of the maximum
    /// points per tile.
    /// </summary>
    internal Curve _tilePointCurve = null!;
    internal float _relativeMinTileTime = 0.4f,
        _relativeMaxTileTime = 2;
    internal int _relativeMaxTilePoints = 250,
        _tilePointInterval = 4,
        _perfectLapBonus,
        _greatLapBonus;
    internal float _collisionsPerTileThresholdGreat = 0.2f,
        _relativeTimePerTileThresholdGreat = 1.1f,
        _collisionCooldown = 0.15f;
    internal RaceTimeWidgetPingPong _raceTimeWidget = null!;
    internal SteeringButton? _buttonLeft,
        _buttonRight;
    internal LapBanner _perfectLapGroup = null!,
        _greatLapGroup = null!;
    internal WrongWaySign _wrongWay = null!;
    internal OpacityGroup _gameplayUIGroup = null!;
    internal RaceSummaryWidget _raceSummaryWidget = null!;
    internal Camera _camera = null!;
    internal float _maxOrthoSize = 2000,
        _minOrthoSize = 500;
    internal CarRacingLevelSpawner _levelSpawner = null!;
    internal Racetrack _track = null!;
    internal CarRacingBackground _background = null!;
    internal RaceRunOut _runOut = null!;
    internal float _endSequenceAngularVelocity = 180,
        _endSequenceAngularDrag = 5,
        _endSequenceDrag = 1;
    internal float _endSequenceCameraSize,
        _endSequenceCameraAnimationDuration;

    private readonly PointsInTurn _pointDisplayQueue = new();
    private readonly List<LapStats> _lapStats = [];
    private readonly List<TrackItem> _trackItems = [];
    private IReadOnlyList<ConfigurableMinigameAsset> _level = [];
    private AntiStuck _antiStuck = null!;
    private List<MovingDecorationMinigameAsset> _movingDecorations = [];
    /// <summary>
    /// The settings above, converted in PreloadAssetsRoutine to the top speed of this level.
    /// Scoring must use these.
    /// </summary>
    private float _adjustedMinTileTime,
        _adjustedMaxTileTime,
        _adjustedTimePerTileThresholdGreat,
        _adjustedMaxTilePoints;
    /// <summary>
    /// The first two are readings of the grid timer. The third counts down the seconds in which new
    /// solid hits are ignored.
    /// </summary>
    private float _lapStartTime,
        _tileStartTime,
        _collisionCooldownTimer;
    /// <summary>
    /// _tilesReached grows over the whole race, while _lapPoints and _lapHitCount start again with
    /// each lap.
    /// </summary>
    private int _lapCount,
        _currentLap,
        _lapPoints,
        _bonusPoints,
        _lapHitCount,
        _tilesReached,
        _screenshotTileInterval;
    private bool _introComplete;
    /// <summary>
    /// The node of the solid hit that was counted last, until the car leaves it. It differs from
    /// the car's own field, which also follows hits that are ignored here.
    /// </summary>
    private Node? _currentCollision;

    public override string MgKey => "racing";
    public CarRacingHero Hero => _levelSpawner.Hero!;
    public bool IsRacing => MG_playing;

    /// <summary>0 until the first lap begins.</summary>
    public int CurrentLap => _currentLap;

    public IReadOnlyList<LapStats> Laps => _lapStats;

    private int TileCount => _gameConfig.trackConfig.trackNodes.Count;
    private float Now => _gridTimer.CurrentTime;

    /// <summary>Position at which the car is shown.</summary>
    private Vector2 HeroPlace => Hero.Node.Position;

    // ---- before the race

    protected override async Task PreloadAssetsRoutine()
    {
        PointsManager?.AddTemplate(CarRacingPointsVfx.TemplateKey, 5);
        _camera.Size = _minOrthoSize;
        _introComplete = false;
        MgEndPause = 0;

        // A faster car gets less time and more points per tile. With a top speed of 2000 the
        // factor is 2: the time limits become 0.2 and 1 second, and the maximum becomes 500
        // points.
        var speed = _gameConfig.physicsConfig.defaultSurface.maxSpeed / UsualSpeed;
        _adjustedMinTileTime = _relativeMinTileTime / speed;
        _adjustedMaxTileTime = _relativeMaxTileTime / speed;
        _adjustedTimePerTileThresholdGreat = _relativeTimePerTileThresholdGreat / speed;
        _adjustedMaxTilePoints = _relativeMaxTilePoints * speed;

        // This must finish first, because IsLooped and the start position are read from the track
        // below.
        await Task.WhenAll(_track.Setup(_gameConfig.trackConfig, this), _background.Setup(_gameConfig.backgroundConfig));
        var nodes = _gameConfig.trackConfig.trackNodes;
        if (!_track.IsLooped)
            await _runOut.Setup(_gameConfig.trackConfig, _gameConfig.backgroundConfig);
        // The number of tiles between two pictures. Three laps of 12 tiles give 2 * 12 / 3 = 8,
        // and one lap gives 4. It is at least 1, because OnTileStarted divides by it.
        _screenshotTileInterval = Math.Max(1, (_gameConfig.lapCount == 3 ? 2 : _gameConfig.lapCount) * nodes.Count / 3);
        // An open track has one lap, whatever the config says.
        _lapCount = _track.IsLooped ? Math.Max(1, _gameConfig.lapCount) : 1;

        // Hero is not valid before this call, and everything below relies on it.
        await _levelSpawner.CreateHero(_gameConfig.heroInfo);
        Hero.HasLamps = _gameConfig.backgroundConfig.spriteKey == RacePresets.Evening;
        PlaceHero();
        _level = await _levelSpawner.Load(_gameConfig.levelAssets);
        // Items that appeared one after another may have pushed the car off the road.
        PlaceHero();
        _antiStuck = new(Racetrack.Grid / 2);
        _antiStuck.Free(Hero.Node, _level);
        _movingDecorations = [.. _level.OfType<MovingDecorationMinigameAsset>()];
        _trackItems.Clear();
        foreach (var asset in _level)
        {
            if (asset is not TrackItem item)
            {
                asset.Node.Z = 0;
                continue;
            }
            _trackItems.Add(item);
            item.PositionOnTrack();
            // Gives each item its own depth, so that overlapping items have a fixed order. An item
            // with index 5 is moved by -0.005.
            item.Node.Z -= 0.001f * item.Node.Index;
        }
        ModSound[] sounds = [_gameConfig.perfectLapSound, _gameConfig.greatLapSound, _gameConfig.raceCompleteSound];
        await Task.WhenAll(sounds.Select(_assetManager.LoadAudioClip));

        // Turns the car from the first track node towards the second, so the track needs at least
        // two. If the second lies to the right, the angle is -90.
        void PlaceHero() => (Hero.Node.Position, Hero.Node.Angle) = (_track.Start, Heading.Of(nodes[1].position - nodes[0].position));
    }

    protected override void MG_initGame() => MG_tutorialText = "Hold left or right to steer.\nStay off the kerbs!";

    protected override IEnumerator<Wait> MG_startGame()
    {
        // Takes the picture first, while the car still stands at the start.
        if (ScreenshotsEnabled)
            TakeFullTrackScreenshot();
        (_lapPoints, _bonusPoints, _currentLap, _lapHitCount, _tilesReached) = (0, 0, 0, 0, 0);
        _lapStats.Clear();
        var follow = _camera.Node.Get<CameraFollow>()!;
        follow.Target = Hero.Node;
        follow.Jump();
        // The car cannot drive until this flag is set, which is after 0.5 seconds of delay and 1.5
        // of zoom.
        Zoom(_maxOrthoSize, IntroTime).Delay(IntroDelay).OnEnd(() => _introComplete = true);
        _raceTimeWidget.Setup(_lapCount);
        foreach (var decoration in _movingDecorations)
            decoration.Init();
        Hero.Setup(this, OnHeroCrossFinishLine);
        yield return Wait.Frame;
    }

    private Tween Zoom(float size, float seconds) =>
        TweenExtensions.Value(_camera, () => _camera.Size, value => _camera.Size = value, size, seconds);

    // ---- driving

    protected override void OnStep()
    {
        if (!MG_playing || !_introComplete)
            return;
        // On an open track the first lap begins without crossing the line.
        if (!_track.IsLooped && _currentLap == 0)
            OnLapCompleted();
        // The car is updated before its progress is checked. Both belong to the fixed step, as
        // UpdateCar counts in StepDelta.
        Hero.UpdateCar(Steering());
        _track.UpdateCarProgress();
    }

    private int Steering()
    {
        // Left is checked first, so it wins if both sides are held.
        if (IsHeld(_buttonLeft, Key.Left, Key.A))
            return -1;
        return IsHeld(_buttonRight, Key.Right, Key.D) ? 1 : 0;
    }

    /// <summary>
    /// Whether the button or one of its keys is held. Keys do not count while something covers the button, such as the rules.
    /// </summary>
    private static bool IsHeld(SteeringButton? button, Key arrow, Key letter)
    {
        var keys = App.Host.Keyboard;
        // The && binds tighter than the ||, so the test for a covered button applies to the keys
        // alone. Without a button on the screen, the keys count at once.
        return button is { Held: true } || (keys.Held(arrow) || keys.Held(letter)) && (button == null || HitTest.Reaches(button.Node));
    }

    protected override void OnFrame()
    {
        // Bubbles and button lights also run before the start and after the end. Everything below
        // the check needs a running race.
        ShowNextPoints();
        var steering = Steering();
        if (_buttonLeft != null)
            _buttonLeft.Lit = steering < 0;
        if (_buttonRight != null)
            _buttonRight.Lit = steering > 0;
        if (!MG_playing || !_introComplete)
            return;
        if (_collisionCooldownTimer > 0)
            _collisionCooldownTimer -= App.Clock.Delta;
        // On a loop the lap number is 0 until the line is crossed, and no lap time is shown until
        // then.
        if (_currentLap > 0)
            _raceTimeWidget.UpdateCurrentLapTime(Now - _lapStartTime);
        _wrongWay.Watch(Hero.Ahead, _track.Way);
        _antiStuck.Watch(Hero.Node, _tilesReached, _level);
    }

    public CarRacingSurface GetSurfaceForStatus(TrackItem.StatusEffect status) =>
        status switch
        {
            TrackItem.StatusEffect.Boost => _gameConfig.physicsConfig.boostSurface,
            TrackItem.StatusEffect.Slick => _gameConfig.physicsConfig.slickSurface,
            _ => _gameConfig.physicsConfig.defaultSurface,
        };

    /// <param name="isPhysical">False for a slick, which only spoils a perfect lap.</param>
    public void OnPlayerCollision(Node hitObject, bool isPhysical, Meeting? col)
    {
        if (!isPhysical)
        {
            // Returns before the cooldown check, so each slick counts, and col may be null. For a
            // physical hit it must be set.
            _lapHitCount++;
            return;
        }
        // One hit at a time: while the car touches a counted node, and for 0.15 seconds after,
        // further contacts are not counted. Scraping along several kerbs is therefore one hit.
        if (_currentCollision != null || _collisionCooldownTimer > 0)
            return;
        _currentCollision = hitObject;
        _lapHitCount++;
        Hero.PlayCollisionAnimation(col!.Value);
        if (MG_playing)
            _camera.Shake(0.25f, 5);
    }

    public void OnPlayerEndPhysicalCollision(Node hitObject)
    {
        // The end of a contact that was never counted must not release the counted one.
        if (hitObject != _currentCollision)
            return;
        Log.Info("Ending Collision " + hitObject.Name);
        _currentCollision = null;
        _collisionCooldownTimer = _collisionCooldown;
    }

    // ---- tiles and laps

    /// <param name="tileIndex">Number of tiles in this lap that the car has left behind.</param>
    public void OnTileStarted(int tileIndex)
    {
        // Called when a new tile begins, so the finished tiles are one fewer than the index.
        // RateLap also calls it to close the last group of a lap.
        Log.Info($"Tile Started: {tileIndex}");
        _tilesReached++;
        if (tileIndex == 1)
            _tileStartTime = Now;
        var completed = tileIndex - 1;
        if (completed < 1)
            return;
        // A loop ends by returning to its first tile, one index later than an open track. With 10
        // tiles, that is index 11 on a loop and 10 on an open track.
        var lapEnds = tileIndex > (_track.IsLooped ? TileCount : TileCount - 1);
        var rest = completed % _tilePointInterval;
        if (lapEnds || rest == 0)
        {
            // Pays for full groups of 4 tiles and for what is left at the end. A loop of 10 tiles
            // pays for 4, 4 and 2. A loop of 12 ends with a full group, because its rest is 0.
            AwardCheckpoint(lapEnds && rest > 0 ? rest : _tilePointInterval);
            _tileStartTime = Now;
            Log.Info($"Completed Tile {completed}");
        }
        if (
            ScreenshotsEnabled
            && Screenshots.Count <= MaxScreenshots
            && (TileCount * (_currentLap - 1) + completed) % _screenshotTileInterval == 0
        )
        {
            TakeScreenshot();
        }
    }

    private void AwardCheckpoint(int tiles)
    {
        var seconds = Now - _tileStartTime;
        var points = TileScore(tiles, seconds);
        Log.Info(
            $"Checkpoint: Points - {points}, Time - {seconds:N} seconds, TimePerTile - {seconds / tiles:N}, Tiles Completed - {tiles}"
        );
        AddPoints(points, showBubble: true, isBonus: false);
    }

    private int TileScore(int tiles, float seconds)
    {
        var range = _adjustedMaxTileTime - _adjustedMinTileTime;
        // The result is 0 at the fastest time or below and 1 at the slowest or above. At usual
        // speed, 4 tiles in 4.8 seconds take 1.2 each: (1.2 - 0.4) / 1.6 = 0.5. Equal limits would
        // divide by zero, so they count as fastest.
        var slowness = range == 0 ? 0 : Math.Clamp((seconds / tiles - _adjustedMinTileTime) / range, 0, 1);
        return (int)MathF.Round(_tilePointCurve.At(slowness) * _adjustedMaxTilePoints * tiles);
    }

    /// <summary>On a loop, the first crossing only begins the first lap.</summary>
    private void OnHeroCrossFinishLine()
    {
        // Once a lap has begun, a crossing counts only if the track confirms the lap. Turning
        // around at the line therefore earns nothing.
        if (!MG_playing || _currentLap > 0 && !_track.CheckLapCompletion())
            return;
        // The lap is rated before the track starts its next one.
        OnLapCompleted();
        if (_track.IsLooped)
            _track.StartNewLap();
    }

    private void OnLapCompleted()
    {
        // There is nothing to rate when lap 0 ends, as no lap has been driven yet.
        if (_currentLap > 0)
            RateLap();
        // On a loop with 3 laps, the first crossing makes this 1 and the fourth makes it 4, which
        // ends the race.
        if (++_currentLap > _lapCount)
        {
            OnRaceCompleted();
            return;
        }
        foreach (var item in _trackItems)
        {
            // Pickups that were collected come back for each lap.
            if (item.IsPickup)
                item.Show();
        }
        _lapPoints = 0;
        _lapStartTime = _tileStartTime = Now;
    }

    private void RateLap()
    {
        var tiles = TileCount;
        // Closes the last group of tiles first, so that its points are part of this lap. The index
        // is the one that OnTileStarted takes as the end of a lap.
        OnTileStarted(_track.IsLooped ? tiles + 1 : tiles);
        var seconds = Now - _lapStartTime;
        Log.Info($"Completed Lap: Points - {_lapPoints}, Time - {seconds}");
        // The whole lap is scored once more by its average time, on top of the points for its
        // groups.
        var (award, hits) = (TileScore(tiles, seconds), (float)_lapHitCount / tiles);
        AddPoints(award, showBubble: true, isBonus: false);
        Log.Info(
            $"Completed Lap: Avgd Points - {award}, Time - {seconds}, TimePerTile - {seconds / tiles:N3}, CollisionsPerTile - {hits:N3}"
        );
        // A perfect lap needs no hits, slicks included, and its time does not matter. A great lap
        // of 10 tiles allows 2 hits, which is exactly 0.2 per tile, but it must also be fast
        // enough.
        if (_lapHitCount == 0)
        {
            Log.Info("Completed Lap: PERFECT LAP!!!");
            Praise(_perfectLapGroup, _perfectLapBonus * tiles, _gameConfig.perfectLapSound);
        }
        else if (hits <= _collisionsPerTileThresholdGreat && seconds / tiles <= _adjustedTimePerTileThresholdGreat)
        {
            Log.Info("Completed Lap: Great Lap!");
            Praise(_greatLapGroup, _greatLapBonus * tiles, _gameConfig.greatLapSound);
        }
        // Bonuses are not part of the lap's points, because AddPoints keeps them apart.
        var lap = new LapStats(_currentLap, seconds, _lapPoints);
        _raceTimeWidget.CompleteLap(lap);
        _lapStats.Add(lap);
        (_lapHitCount, _lapPoints) = (0, 0);
    }

    private void Praise(LapBanner banner, int bonus, ModSound sound)
    {
        AddPoints(bonus, showBubble: true, isBonus: true);
        banner.Show(BannerTime);
        _soundManager.PlaySound(sound);
    }

    // ---- points

    public void CollectBonusPoints(int points) => AddPoints(points, showBubble: true, isBonus: true);

    private void AddPoints(int points, bool showBubble, bool isBonus)
    {
        // An award of 0 gets no bubble. Lap and bonus points are summed separately for the
        // summary, and both go into the total score.
        if (points > 0 && showBubble)
            _pointDisplayQueue.Add(points, isBonus);
        if (isBonus)
            _bonusPoints += points;
        else
            _lapPoints += points;
        ScoreEarned += points;
    }

    private void ShowNextPoints()
    {
        // Shows at most one bubble per frame. The others wait in the queue.
        if (_pointDisplayQueue.Next(PointsManager) is not { } bubble)
            return;
        // Beside the road, where they do not cover the way ahead.
        bubble.PlateSize = 0.8f;
        bubble.SetWorldPosition(HeroPlace + Heading.Aside(Hero.Ahead) * PointsAside, _camera).Animate();
    }

    // ---- the end

    private void OnRaceCompleted()
    {
        // An open track needs ground behind the finish line for the car to roll out on.
        if (!_track.IsLooped)
            _runOut.Reveal(Hero, _track._finishLine!);
        var body = Hero.Rigidbody;
        (body.Drag, body.SpinDrag) = (_endSequenceDrag, _endSequenceAngularDrag);
        // The car spins on in the direction it was last steered: -180 after a right turn, and 180
        // after a left turn or when it drove straight.
        body.Spin = (Hero.LastTurnInput == 0 ? 1 : -Hero.LastTurnInput) * _endSequenceAngularVelocity;
        Hero.OnRaceComplete();
        Zoom(_endSequenceCameraSize, _endSequenceCameraAnimationDuration);
        _soundManager.PlaySound(_gameConfig.raceCompleteSound);
        _gameplayUIGroup.Fade(0, 0.25f, delay: 0.5f).OnEnd(() => _gameplayUIGroup.Node.On = false);
        PlayedOut();
        // The race counts as completed only when ConcludeRace runs, which is handed to the summary
        // as its callback.
        CallLater(() => _raceSummaryWidget.Setup(_lapStats, _bonusPoints, ScoreEarned, ConcludeRace), SummaryDelay);
    }

    public void ConcludeRace() => _gameIsCompleted = true;

    // ---- pictures for the maker of the game

    private const int MaxScreenshots = 3,
        ScreenshotSide = 1024;
    private const float TrackMargin = 1000;

    public List<MinigameScreenshot> Screenshots { get; } = [];
    public bool ScreenshotsEnabled { get; set; }

    private WorldRoot World => WorldRoot.Of(_camera.Node);

    private void TakeScreenshot()
    {
        // The camera's size is half the side of the picture. The car's place is stored as a share
        // of it, so a car in the middle gives 0.5 on both axes.
        var seen = Square(_camera.Node.Position, _camera.Size);
        Screenshots.Add(new(World.Picture(seen, ScreenshotSide, ScreenshotSide), (HeroPlace - seen.Min) / seen.Size));
    }

    private void TakeFullTrackScreenshot()
    {
        var bounds = _track.CalculateTrackBounds(TrackMargin);
        // Half of the longer side makes the square hold the whole track in both directions.
        var half = MathF.Max(bounds.Width, bounds.Height) / 2;
        var seen = Square(bounds.Center, half);
        // This lasts for one picture: the ground follows the camera again in the next frame.
        (_background.Node.Position, _background.Node.Box.Size) = (seen.Center, seen.Size);
        // The last value is the picture's share without half of the margin on each side. With a
        // half side of 4000 it is 1 - 500 / 4000 = 0.875.
        Screenshots.Add(new(World.Picture(seen, ScreenshotSide, ScreenshotSide), new(0.5f), 1 - TrackMargin / 2 / half));
    }

    private static Area Square(Vector2 middle, float half) => new(middle.X - half, middle.Y - half, 2 * half, 2 * half);
}
