/*
 * Runs one descent, from loading the slope to the score board. PreloadAssetsRoutine builds the
 * skier, finish and items and hooks the skier's events, then MG_startGame readies him. During the
 * run OnFrame handles keys, items, flags and bonuses, and OnLate moves the camera after him. A
 * fall puts the score back to the values saved at the last flag, moves the skier there and runs
 * MG_startGame again. The run ends when he has no lives left or reaches the goal. World Y falls on
 * the way down, so a smaller Y lies further ahead.
 */
using System.Numerics;

namespace Velmora;

/// <summary>Ski down from flag to flag. Each tap turns the skier, and each crash costs a life.</summary>
public sealed partial class MG_DownhillSkiing : MiniGameController<MG_DownhillSkiing.DownhillSkiingConfig>, IPreviewScreenshotTaker
{
    /// <summary>Width of a slope in units. The camera shows all of it.</summary>
    public const float SlopeWidth = 3750;

    private const float CameraTime = 1.5f,
        EndSoundDelay = 0.15f,
        PointsAside = 560;
    private const int LargeAward = 1000;

    internal DownhillSkiingLevelSpawner _levelSpawner = null!;
    internal FinishLineMinigameAsset _finishLine = null!;
    internal Node _heroSpawnPoint = null!;
    internal CarRacingBackground _background = null!;
    internal DownhillSkiingSummaryWidget _levelSummaryWidget = null!;
    internal DownhillSkiingLifeCounter _lifeCounter = null!;
    internal DownhillSkiingHeroControls _heroControls = null!;
    internal Camera gameCamera = null!;
    internal Curve _flagPointEvaluationCurve = null!;
    internal SlopePrompt _textPrompt = null!;

    private readonly PointsInTurn _pointDisplayQueue = new();
    /// <summary>
    /// _checkPoints must be in the order in which the skier passes them, because _lastCheckpoint is
    /// used as an index into it.
    /// </summary>
    private List<DownhillSkiingTrackItem> _activeObstacles = [],
        _checkPoints = [];
    private float _camFollowOffset,
        _levelHeight,
        _checkpointStartTime;
    private Vector2 _straightSlideStartPos;
    /// <summary>
    /// _lastCheckpoint counts the passed flags and so is also the index of the next one. The two
    /// values ending in LastCheckpoint are what a fall restores. _checkpointPoints needs no such
    /// copy, because it grows only in OnCheckpointComplete, just before the copies are made.
    /// </summary>
    private int _checkpointPoints,
        _bonusPoints,
        _lastCheckpoint,
        _scoreLastCheckpoint,
        _bonusPointsLastCheckpoint;
    private bool _isStartSceneScreenshotTaken;

    public override string MgKey => "skiing";

    /// <summary>
    /// After the last flag the finish raises _lastCheckpoint once more, so with 5 flags it ends at
    /// 6 and Math.Min reports 5 of 5.
    /// </summary>
    protected override (int Right, int Of) MG_achieved => (Math.Min(_lastCheckpoint, _checkPoints.Count), _checkPoints.Count);
    protected override string MG_achievedWhat => "flags";
    public DownhillSkiingHero Hero => _levelSpawner.Hero!;
    public int LivesRemaining => _lifeCounter.LivesRemaining;
    public int CheckpointsPassed => _lastCheckpoint;
    public IReadOnlyList<DownhillSkiingTrackItem> Checkpoints => _checkPoints;
    public IReadOnlyList<DownhillSkiingTrackItem> Obstacles => _activeObstacles;

    private WorldRoot World => WorldRoot.Of(gameCamera.Node);

    // ---- before the run

    protected override void MG_initGame() => MG_tutorialText = "Tap to turn.\nStay clear of everything that stands!";

    protected override async Task PreloadAssetsRoutine()
    {
        PointsManager?.AddTemplate(CarRacingPointsVfx.TemplateKey, 5);
        MgEndPause = 0;
        ModSound[] sounds = [_gameConfig.gameEndedModSound, _gameConfig.gameCompletedModSound, _gameConfig.bonusPointsGivenModSound];
        await Task.WhenAll(
            _levelSpawner.CreateHero(_gameConfig.heroConfig),
            _background.Setup(_gameConfig.backgroundConfig),
            _finishLine.Setup(_gameConfig.finishLineConfigJson),
            Task.WhenAll(sounds.Select(_assetManager.LoadAudioClip))
        );
        _levelHeight = MathF.Abs(_finishLine.Node.Position.Y);
        Hero.Touched += OnSkierHitObstacle;
        Hero.Turned += () => _straightSlideStartPos = Hero.Place;
        Hero.LeftSlope += LoseLife;
        Hero.ReachedGoal += OnGameCompleted;

        var night = Hero.HasLamp = SlopeLight.IsNight(_gameConfig.backgroundConfig);

        var level = await _levelSpawner.Load(_gameConfig.levelAssets);
        for (var i = 0; i < level.Count; i++)
        {
            level[i].Node.Z = level[i] is DownhillSkiingTrackItem ? -0.001f * i : 0;
            if (level[i] is not DownhillSkiingTrackItem item)
                continue;
            item.Initialize(Hero, SlopeWidth);
            item.IsNight = night;
        }
        // Moving items come last, because UpdateObstacles counts the standing ones first.
        _activeObstacles = [.. _levelSpawner.TrackItems.OrderBy(item => item.Drifts)];
        _checkPoints = _levelSpawner.GetLevelCheckpoints();

        // Size is half the height of the view. With an aspect of 0.5 it is 3750 / 2 / 0.5 = 3750,
        // so the view is 7500 high and 3750 wide, exactly the slope.
        gameCamera.Size = SlopeWidth / 2 / gameCamera.Aspect;
        gameCamera.Node.Position = new(0, -gameCamera.Size);
        // Chosen so that CameraGoal gives exactly -Size while the skier stands at his start. With
        // Size 3750 and a start at -800 the offset is 2950, and for a skier at -5000 the camera
        // aims for -7950.
        _camFollowOffset = gameCamera.Size + World.PlaceOf(Hero.Node).Y;
        Hero.Initialize(World.PlaceOf(Hero.Node), new(SlopeWidth, _levelHeight));
        _lifeCounter.Initialize(_gameConfig.totalLives, Hero.HatColor);
        _heroControls.SetOnSingleFingerTapAction(Hero.ChangeDirection);
    }

    /// <summary>Also called after every fall.</summary>
    protected override IEnumerator<Wait> MG_startGame()
    {
        _pointDisplayQueue.Clear();
        yield return Wait.Frame;
        if (ScreenshotsEnabled && !_isStartSceneScreenshotTaken)
        {
            _isStartSceneScreenshotTaken = true;
            TakeScreenshot();
        }
        yield return Wait.For(Hero.SetReady());
        _straightSlideStartPos = Hero.Place;
        // Set only after the skier is ready, so the waiting adds nothing to the leg's time. After
        // a fall the leg is timed afresh from the restart.
        _checkpointStartTime = _gridTimer.CurrentTime;
    }

    // ---- during the run

    protected override void OnFrame()
    {
        // While the skier stands still, keys, flags and items are not handled, and queued points
        // wait as well.
        if (!Hero.Exists() || Hero.CurrentMoveSpeed == 0)
            return;
        var keys = App.Host.Keyboard;
        var turns = keys.Pressed(Key.Space) || keys.Pressed(Hero.IsHeadingLeft ? Key.Right : Key.Left);
        if (turns && !HitTest.OverInterface(Vector2.Zero))
            Hero.ChangeDirection();
        var skier = Hero.Place.Y;
        UpdateObstacles(skier);
        if (ScreenshotsEnabled)
            WatchForFullest();
        // A flag counts by height alone, however far to the side the skier passes it. One flag is
        // handled per frame, so if two are crossed at once, the second follows in the next frame.
        if (_lastCheckpoint < _checkPoints.Count && World.PlaceOf(_checkPoints[_lastCheckpoint].Node).Y >= skier)
            OnCheckpointComplete(_lastCheckpoint + 1);
        if (Hero is { IsAtTopSpeed: true, HasReachedGoal: false } && LivesRemaining > 0)
            TestSuperSlide();
        ShowNextPoints();
    }

    /// <summary>
    /// Pairs of a moving and a standing item that may collide. More would slow down every step, as in a level with thousands of items.
    /// Further moving items stand still and do not collide.
    /// </summary>
    private const int MaxPairs = 10_000;

    private void UpdateObstacles(float skier)
    {
        var (standing, moving) = (0, 0);
        foreach (var item in _activeObstacles)
        {
            if (!item.Node.On)
                continue;
            var y = World.PlaceOf(item.OnReachTransform).Y;
            // Start a little outside the view, so that moving items at its edge find their neighbours.
            var isNear = IsSeen(y, 0.4f);
            // The item is counted before the test. With 200 standing items near, the 50th moving
            // one makes 10,000 pairs and still runs, while the 51st makes 10,200 and is treated as
            // far away.
            if (isNear && item.Drifts)
                isNear = ++moving * standing <= MaxPairs;
            else if (isNear)
                standing++;
            if (isNear != item.IsSolid)
                item.IsSolid = isNear;
            // Narrower than the first test, so an item becomes solid before it counts as in view.
            // With Size 3750 the limits are 6750 and 5250 units from the middle of the view.
            var isInView = isNear && IsSeen(y, 0.2f);
            if (isInView != item.IsInView)
                item.IsInView = isInView;
            if (y >= skier && item is { HasBeenReached: false, IsCheckPoint: false })
                item.OnHeroReached();
        }
    }

    /// <param name="margin">Margin above and below the view, as a share of its height.</param>
    private bool IsSeen(float y, float margin) => MathF.Abs(y - gameCamera.Node.Position.Y) <= gameCamera.Size * (1 + 2 * margin);

    private void TestSuperSlide()
    {
        if (Vector2.Distance(_straightSlideStartPos, Hero.Place) < _gameConfig.superSlideDistance)
            return;
        AddPoints(_gameConfig.straightSlideBonus, isBonus: true);
        _straightSlideStartPos = Hero.Place;
        _textPrompt.Show(_gameConfig.straightSlidePromptText, _gameConfig.bonusPointsTextPromptColor);
    }

    /// <summary>Height that the camera moves to.</summary>
    private float CameraGoal =>
        Math.Clamp(World.PlaceOf(Hero.Node).Y - _camFollowOffset, -(gameCamera.Size + _levelHeight), -gameCamera.Size);

    protected override void OnLate()
    {
        if (!Hero.Exists() || Hero.HitWorldEdge || Hero.HasReachedGoal || Hero.CurrentMoveSpeed == 0)
            return;
        // The camera moves no faster than the skier: at speed 2000 and a frame of 0.02 s, by at
        // most 40 units. It therefore glides to a distant goal instead of jumping.
        var (place, maxStep) = (gameCamera.Node.Position, Hero.CurrentMoveSpeed * App.Clock.Delta);
        gameCamera.Node.Position = place with { Y = place.Y + Math.Clamp(CameraGoal - place.Y, -maxStep, maxStep) };
    }

    // ---- flags

    /// <param name="checkpoint">Counted from 1. The number after the last flag is the finish.</param>
    private void OnCheckpointComplete(int checkpoint)
    {
        if (ScreenshotsEnabled && Screenshots.Count <= Math.Min(_checkPoints.Count, MaxFlagPictures) + 2)
            TakeScreenshot();
        if (_lastCheckpoint < _checkPoints.Count)
        {
            _textPrompt.Show(_gameConfig.checkpointPromptText, _gameConfig.defaultTextPromptColor);
            _checkPoints[_lastCheckpoint].OnHeroReached();
        }
        // The leg runs from the spawn point or the previous flag down to the next flag or the
        // finish. From Y -10,000 to -20,000 gives a length of 10,000.
        var from = _lastCheckpoint == 0 ? World.PlaceOf(_heroSpawnPoint).Y : FlagAt(_lastCheckpoint - 1);
        var to = _lastCheckpoint < _checkPoints.Count ? FlagAt(_lastCheckpoint) : -_levelHeight;
        var points = FlagPoints(from - to, _gridTimer.CurrentTime - _checkpointStartTime);
        _checkpointPoints += points;
        AddPoints(points);
        // Moved on only now, because the flag and both ends of the leg are looked up with the old
        // value. The copies for a fall are made last, so they include this leg's points.
        _lastCheckpoint = checkpoint;
        _checkpointStartTime = _gridTimer.CurrentTime;
        (_scoreLastCheckpoint, _bonusPointsLastCheckpoint) = (ScoreEarned, _bonusPoints);

        float FlagAt(int index) => World.PlaceOf(_checkPoints[index].Node).Y;
    }

    /// <summary>
    /// The share is 1 at top speed and 0 at the slowest time. With 10,000 units, a top speed of
    /// 2000 and the default multiplier of 3, the limits are 5 s and 15 s, so 10 s gives a share of
    /// 0.5. The curve turns the share into a part of pointsPerCheckpoint, and the cast drops the
    /// fraction.
    /// </summary>
    private int FlagPoints(float length, float seconds)
    {
        var fastest = length / Hero.MaxTopSpeed;
        var slowest = fastest * _gameConfig.checkpointTimeMultiplier;
        // Equal limits, from a multiplier of 1 or a leg of length 0, would divide by zero, so the
        // share is then 0.
        var share = slowest == fastest ? 0 : Math.Clamp((seconds - slowest) / (fastest - slowest), 0, 1);
        return (int)(_flagPointEvaluationCurve.At(share) * _gameConfig.pointsPerCheckpoint);
    }

    // ---- points

    private void AddPoints(int points, bool isBonus = false, bool isFromPickup = false)
    {
        if (points > 0)
            _pointDisplayQueue.Add(points, isBonus);
        if (isBonus)
            _bonusPoints += points;
        // Prizes play a sound of their own when hit.
        if (!isFromPickup)
            _soundManager.PlaySound(_gameConfig.bonusPointsGivenModSound);
        ScoreEarned += points;
    }

    private void ShowNextPoints()
    {
        if (_pointDisplayQueue.Next(PointsManager) is not { } bubble)
            return;
        // Show the points on the side that the skier comes from, but inside the slope.
        var aside = Hero.IsHeadingLeft ? PointsAside : -PointsAside;
        // The limits are 1875 - 560 = 1315 units to each side. A skier at X 1000 heading left
        // would get 1560, so his points appear at 1315.
        var x = Math.Clamp(Hero.Place.X + aside, -SlopeWidth / 2 + PointsAside, SlopeWidth / 2 - PointsAside);
        // Pickups often follow each other quickly, so their plates are smaller.
        bubble.PlateSize = bubble.Points < LargeAward ? 0.6f : 1;
        bubble.SetWorldPosition(new(x, Hero.Place.Y), gameCamera).Animate();
    }

    // ---- falls

    private void OnSkierHitObstacle(DownhillSkiingTrackItem hitObject)
    {
        // Slow, Boost and a flag's Points match neither branch, so they cost no life and give no
        // points here.
        if (hitObject is { Effect: StatusEffect.Points, IsCheckPoint: false })
            AddPoints((int)hitObject.EffectValue, isBonus: true, isFromPickup: true);
        else if (hitObject.Effect == StatusEffect.None)
            LoseLife();
    }

    private void LoseLife()
    {
        _lifeCounter.LivesRemaining--;
        gameCamera.Shake(0.3f, 45);
        // On the last life the score is not put back, so the summary includes the points earned
        // since the last flag.
        if (LivesRemaining < 1)
        {
            PlayedOut();
            Run(OnSkierDied());
            return;
        }
        // The points since the last flag are lost.
        (ScoreEarned, _bonusPoints) = (_scoreLastCheckpoint, _bonusPointsLastCheckpoint);
        Run(RespawnSkier());
    }

    private IEnumerator<Wait> RespawnSkier()
    {
        yield return Wait.For(Hero.SetToRespawnView());
        Hero.ResetDefaults();
        if (_lastCheckpoint > 0)
            Hero.SetPosition(World.PlaceOf(_checkPoints[_lastCheckpoint - 1].Node));
        yield return Wait.For(gameCamera.Node.MoveYTo(CameraGoal, CameraTime).Ease(Ease.InOutQuad));
        foreach (var item in _activeObstacles)
            item.ResetBehaviours();
        // Runs after the camera move, because it tests which items are in the view at the restart.
        // The default length of 10,000 gives a padding of 2000.
        ResetObstaclesInView(0.2f * _gameConfig.checkPointLength);
        yield return Wait.For(Hero.SetToStartingView());
        using var start = MG_startGame();
        while (start.MoveNext())
            yield return start.Current;
    }

    /// <param name="padding">Distance above the restart position in which items are restarted too.</param>
    private void ResetObstaclesInView(float padding)
    {
        var from = padding + (_lastCheckpoint > 0 ? World.PlaceOf(_checkPoints[_lastCheckpoint - 1].Node).Y : Hero.StartPosition.Y);
        foreach (var item in _activeObstacles)
        {
            var y = World.PlaceOf(item.OnReachTransform).Y;
            // Rearms only items that are switched on and in view. Flags are left out of both
            // branches, so a passed flag stays passed.
            if (item.Node.On && !item.IsCheckPoint && y <= from && y >= gameCamera.Node.Position.Y - gameCamera.Size)
                item.Rearm();
            // Items further down lie ahead of the skier again.
            else if (item.HasBeenReached && !item.IsCheckPoint && y <= from)
                item.HasBeenReached = false;
        }
    }

    // ---- the end

    private void OnGameCompleted()
    {
        if (_checkPoints.Count > 0)
            OnCheckpointComplete(_lastCheckpoint + 1);
        // _bonusPoints takes this sum in, so it is also handed on to the summary, which subtracts
        // it again.
        var lifeBonus = LivesRemaining * _gameConfig.remainingLivesPoints;
        AddPoints(lifeBonus, isBonus: true);
        PlayedOut();
        Run(OnSkierLevelCompleted(lifeBonus));
    }

    private IEnumerator<Wait> OnSkierLevelCompleted(int lifeBonus)
    {
        yield return Wait.Until(() => Hero.CurrentMoveSpeed <= 0);
        ShowScoreSummary(lifeBonus);
        yield return Wait.Seconds(EndSoundDelay);
        _soundManager.PlaySound(_gameConfig.gameCompletedModSound);
    }

    private IEnumerator<Wait> OnSkierDied()
    {
        yield return Wait.For(Hero.SetToRespawnView());
        ResetObstaclesInView(0);
        ShowScoreSummary(0);
        yield return Wait.Seconds(EndSoundDelay);
        _soundManager.PlaySound(_gameConfig.gameEndedModSound);
    }

    private void ShowScoreSummary(int lifeBonus)
    {
        // With 3000 bonus points, 2000 of them for lives, the board gets 1000 and 2000.
        // _gameIsCompleted is set only when the widget calls back.
        _levelSummaryWidget.Setup(_checkpointPoints, _bonusPoints - lifeBonus, lifeBonus, ScoreEarned, () => _gameIsCompleted = true);
        // Keep the skier visible above the board.
        var free = (Look.Height - DownhillSkiingSummaryWidget.Top * 0.78f) / Look.Height * 2 - 1;
        // free is a height in the view, from -1 at the bottom to 1 at the top. With 0.22 the
        // camera stops 0.22 * Size below the skier, who then appears a little above the middle.
        gameCamera.Node.MoveYTo(World.PlaceOf(Hero.Node).Y - gameCamera.Size * free, 1).Ease(Ease.InOutQuad);
    }

    // ---- pictures for the maker of the slope

    public List<MinigameScreenshot> Screenshots { get; } = [];
    public bool ScreenshotsEnabled { get; set; }

    /// <summary>Part of the slope's width that an icon shows.</summary>
    private const float IconShare = 0.4f;

    /// <summary>
    /// Pictures taken at flags. A slope from the editor has up to 20 flags, but a remixed level may have thousands, and their pictures
    /// would fill the memory.
    /// </summary>
    private const int MaxFlagPictures = 20;

    private readonly FullestView _fullestView = new(IconShare * SlopeWidth, 600);
    private MinigameScreenshot? _fullest;

    private MinigameScreenshot Picture(Vector2 focus) =>
        MinigameScreenshot.Of(gameCamera, focus, gameCamera.Aspect) with
        {
            cropSize = IconShare,
        };

    private void TakeScreenshot() => Screenshots.Add(Picture(Hero.Place));

    /// <summary>Puts a picture of the fullest view first, because the first picture represents the slope.</summary>
    private void WatchForFullest()
    {
        // IsInView was set by UpdateObstacles earlier in the same frame, so this must run after
        // it.
        var things = _activeObstacles.Where(item => item is { IsInView: true, IsCheckPoint: false, Node.On: true });
        if (_fullestView.Look(World, Hero.Place, things.Select(item => item.Node)) is not { } middle)
            return;
        if (_fullest != null)
            Screenshots.Remove(_fullest);
        Screenshots.Insert(0, _fullest = Picture(middle));
    }
}
