using System.Globalization;
using System.Numerics;

namespace Velmora;

/// <summary>
/// Shoot at a wall of bubbles. Three or more of one colour pop, and the bubbles below them fall. An empty wall wins the level, and it is
/// lost when the shots run out.
/// </summary>
public sealed partial class MG_BubbleShooter : MiniGameController<MG_BubbleShooter.BubbleShooterConfig>, IPreviewScreenshotTaker
{
    /// <summary>Colour of loaded powers, which have no colour of their own yet.</summary>
    public static readonly Rgba PowerWhiteColor = new(0.91f, 0.91f, 0.91f);

    /// <summary>Height of the wall's layer while the wall is not taller than the screen.</summary>
    internal const float ScrollRest = -180 - Look.Height / 2;

    private const float ScrollTime = 0.5f,
        PointsApart = 0.06f;
    private const int maxBubbleRowsToShow = 10,
        MaxScreenshots = 3,
        MaxLeftovers = 20,
        ManyLeftovers = 10,
        MegaLeftovers = 15;

    /// <summary>From this number on, the remaining shots are highlighted.</summary>
    private const int LastShots = 3;

    /// <summary>Up to this number of waiting points are shown one by one. More are added up.</summary>
    private const int FewPoints = 5;

    /// <summary>With at most this many bubbles left, the player was close to winning.</summary>
    private const int NearlyClear = 10;

    internal BubbleShooterLevelSpawner _levelSpawner = null!;
    internal Node _bubblesLayer = null!,
        _bubblesParent = null!,
        _shooterBubbleSpawnPosition = null!;
    internal BubbleShooterBackground _background = null!;
    internal CeilingMinigameAsset _ceilingAsset = null!;
    internal BubbleShooterShooterAsset _shooterAsset = null!;
    internal BubbleShooterLine _shooterBubbleLine = null!;
    internal BubbleShooterAnimations _bubbleShooterAnimations = null!;
    internal BubbleShooterPowersDisplay _powersQueueDisplay = null!;
    internal Praise _praise = null!;
    internal BubbleShooterSummaryWidget _levelSummaryWidget = null!;
    internal ParticlesBurst_Sprites _particlesBurstSprites = null!;
    internal ParticleTrailSpawner _trailParticleSpawner = null!;
    internal RaisedButton _swapShooterBubblesButton = null!;
    internal Label _bubblesLeftText = null!;

    internal Camera _camera = null!;
    internal MiniGameTouchInputs _touchInputs = null!;
    internal StreakAssist _streakAssist = null!;

    private readonly SlotMap<string, IBubbleObject> _placedBubbles = new();
    private readonly Queue<(int Points, Vector2 Place, bool AnimUp)> _pointsToShow = new();
    private IReadOnlyList<MovingDecorationMinigameAsset> _movingDecorations = [];
    private BubbleGrid _grid;
    private float _scrollGoal = ScrollRest;
    private int _topRow,
        _startCount;
    private int _bubblePoints,
        _powerPoints;
    private double _nextPoints;
    private bool _bubbleShooterLevelCompleted;

    public override string MgKey => "bubbleshooter";
    public List<MinigameScreenshot> Screenshots { get; } = [];
    public bool ScreenshotsEnabled { get; set; }

    /// <summary>Bubbles of the wall, by cell.</summary>
    public SlotMap<string, IBubbleObject> PlacedBubbles => _placedBubbles;

    /// <summary>Colours at the start of the level.</summary>
    public List<Rgba> StartingColors { get; private set; } = [];

    /// <summary>Whether the level is won or lost.</summary>
    public bool LevelCompleted => _bubbleShooterLevelCompleted;

    public BubbleGrid Grid => _grid;
    public int TopRow => _topRow;

    /// <summary>Removed bubbles, and all bubbles at the start.</summary>
    protected override (int Right, int Of) MG_achieved => (Math.Max(_startCount - _placedBubbles.Count, 0), _startCount);
    protected override string MG_achievedWhat => "bubbles";

    private WorldRoot World => WorldRoot.Of(_camera.Node);

    /// <summary>Positions in this node are those of the cells.</summary>
    private Node Wall => _levelSpawner._bubblesLayer;

    internal Vector2 ShooterInWall => _shooterBubbleSpawnPosition.Position - World.PlaceOf(Wall);

    // ---- before play

    protected override void MG_awake()
    {
        _touchInputs.OnTouchBeginAction(BeginAim);
        _touchInputs.OnTouchReleasedAction(Release);
        _swapShooterBubblesButton.Clicked += SwapShooterBubbles;
        _powersQueueDisplay.Picked = SpawnInPowerBubble;
        _bubbleShooterAnimations._soundManager = _soundManager;
    }

    protected override void MG_initGame()
    {
        MG_tutorialText = "Drag to aim, let go to shoot.\nThree of a color pop!";
        MgEndPause = 0;
    }

    protected override async Task PreloadAssetsRoutine()
    {
        _grid = new(_gameConfig.bubbleWidth, _gameConfig.bubbleHeight);
        _bubblesLeftToShoot = _shotsGiven = _gameConfig.shotCount;
        _perBubblePointValue = _gameConfig.perBubblePointValue;
        ShowShotsLeft();
        await Task.WhenAll(
            _background.Setup(_gameConfig.backgroundConfig),
            _shooterAsset.Setup(_gameConfig.shooterConfig),
            _ceilingAsset.Setup(_gameConfig.ceilingConfig),
            LoadLine(),
            Task.WhenAll(_gameConfig.Sounds.Select(_assetManager.LoadAudioClip))
        );
        _shooterBubbleLine.SetUpLine(_levelSpawner.Line!, _gameConfig.bubbleStyle);

        var powers = new BubbleRandomPowers(MG_Random, _streakAssist, _gameConfig);
        PlaceLevel(await _levelSpawner.Load(powers.Exchange(_gameConfig.levelAssets)));
        if (_gameConfig.colorControl != BubbleShooterConfig.KeepColors)
            BubbleShooterColorController.SetUpRandomColors(_placedBubbles, _gameConfig.colorControl, MG_Random, _gameConfig.bubbleColors);

        StartingColors = [.. ActiveBubbleColors()];
        if (StartingColors.Count == 0)
            StartingColors = [Look.Coral];
        _weightedRandom = new(_activeUniqueColors, 40, 1);
        foreach (var (_, bubble) in _placedBubbles)
        {
            if (bubble is BubbleObjectShell shell)
                shell.SetUpShotCompleteAction(this);
            else if (bubble is BubbleObjectColorSwitcher switcher)
                switcher.SetUpShotCompleteAction(this, MG_Random);
        }
    }

    private async Task LoadLine()
    {
        if (await _levelSpawner.Make(_gameConfig.lineAssetInfo) is BubbleShooterLineAsset)
            return;
        // A level of another player may name an unknown line.
        await _levelSpawner.Create(new() { key = BubbleShooterLineAsset.Stock }).Submit();
    }

    /// <summary>
    /// Puts the bubbles into their cells, in the order of the level. Bubbles for a taken cell or outside the wall are removed.
    /// </summary>
    private void PlaceLevel(IReadOnlyList<ConfigurableMinigameAsset> level)
    {
        _topRow = _gameConfig.topRow;
        _movingDecorations = [.. level.OfType<MovingDecorationMinigameAsset>()];
        foreach (var asset in level)
        {
            if (asset is IDecorationAsset)
                asset.Node.Z = -0.1f * asset.Node.Index;
            if (asset is not IBubbleObject bubble)
                continue;
            // Ignore bubbles that are far away. They would lift the ceiling out of the reach of shots.
            var place = bubble.bubbleObjectConfig.localPosition;
            if (place.Length() <= LevelLimits.Farthest && Place(bubble, _grid.CellAt(place)))
                _topRow = Math.Max(_topRow, bubble.Coordinates.Y);
            else
                asset.Node.Destroy();
        }
        _bubblesParent.Position = new(0, _grid.Height * (BubbleGrid.defaultTopRow - _topRow));
        _ceilingAsset.LowerEdge = _grid.GetLocalPositionBasedOnRowCol(0, _topRow).Y + _grid.Width / 2;
    }

    private bool Place(IBubbleObject bubble, (int X, int Y) cell)
    {
        var key = BubbleShooterHelper.BubbleKey(cell);
        if (!BubbleGrid.Has(cell) || _placedBubbles.ContainsKey(key))
            return false;
        bubble.Coordinates = cell;
        _placedBubbles[key] = bubble;
        return true;
    }

    protected override IEnumerator<Wait> MG_startGame()
    {
        foreach (var decoration in _movingDecorations)
            decoration.Init();
        // The first picture becomes the icon of the game, so show the wall and not the free sky below it.
        TakeScreenshot(new(0, (LowestPlace + _camera.Size) / 2));
        if (ScrollPlace != _bubblesLayer.Position.Y)
        {
            // Show the top of a tall wall first.
            yield return Wait.Seconds(ScrollTime);
            CheckForScroll();
            yield return Wait.Seconds(ScrollTime);
        }
        // Bubbles that are not connected at the start fall before the first shot, without points.
        if (CheckForFloatingBubbles(pointsOn: false))
            yield return Wait.Seconds(1);
        while (_isDeletingBubbles)
            yield return Wait.Frame;
        _startCount = _placedBubbles.Count;
        if (_startCount == 0)
            GameCompleted(failed: false);
        else
            Run(SpawnNewShooterBubble());
        yield return Wait.Frame;
    }

    // ---- the view

    /// <summary>Height of the wall's layer. A tall wall begins above the screen, so that its lowest rows stay visible.</summary>
    private float ScrollPlace => _grid.Height * Math.Max(0, _topRow - LowestRow - maxBubbleRowsToShow) + ScrollRest;

    private int LowestRow
    {
        get
        {
            var lowestRow = _topRow;
            foreach (var (_, bubble) in _placedBubbles)
                lowestRow = Math.Min(lowestRow, bubble.Coordinates.Y);
            return lowestRow;
        }
    }

    private float LowestPlace => World.PlaceOf(Wall).Y + _grid.GetLocalPositionBasedOnRowCol(0, LowestRow).Y;

    private void CheckForScroll()
    {
        TakeScreenshot(new(0, Look.Height / 2));
        var place = ScrollPlace;
        if (place == _scrollGoal)
            return;
        _scrollGoal = place;
        Tweens.Kill(_bubblesLayer);
        _bubblesLayer.MoveYTo(place, ScrollTime);
    }

    private Vector2 PlaceOf(IBubbleObject bubble) => World.PlaceOf(bubble.AssetGameObject);

    private bool IsSeen(IBubbleObject bubble) => PlaceOf(bubble).Y <= _camera.Size;

    private void TakeScreenshot(Vector2 focusPoint)
    {
        if (ScreenshotsEnabled && Screenshots.Count <= MaxScreenshots)
            Screenshots.Add(MinigameScreenshot.Of(_camera, focusPoint, _camera.Aspect) with { cropSize = 1 });
    }

    // ---- points and the end

    /// <summary>
    /// Counts points at once and shows them one after another. Those of a large fall appear as one sum, because dozens would hide the
    /// wall.
    /// </summary>
    private void UpdatePoints(int points, Vector2 place, bool isPowerPoints = false, bool animUp = false)
    {
        if (isPowerPoints)
            _powerPoints += points;
        else
            _bubblePoints += points;
        ScoreEarned += points;
        if (points != 0)
            _pointsToShow.Enqueue((points, place, animUp));
    }

    protected override void OnFrame()
    {
        if (_pointsToShow.Count == 0 || App.Clock.Time < _nextPoints)
            return;
        _nextPoints = App.Clock.Time + PointsApart;
        var (points, place, animUp) = _pointsToShow.Dequeue();
        if (_pointsToShow.Count >= FewPoints)
        {
            var count = 1 + _pointsToShow.Count;
            while (_pointsToShow.TryDequeue(out var other))
                (points, place) = (points + other.Points, place + other.Place);
            place /= count;
        }
        var effect = PointsManager?.GetPooledObject(BubbleShooterPointsVfx.TemplateKey) as BubbleShooterPointsVfx;
        effect?.Show(points, place, _camera, animUp);
    }

    private void Praise(string words, IEnumerable<Vector2> places)
    {
        var (low, high) = (new Vector2(float.MaxValue), new Vector2(float.MinValue));
        foreach (var place in places)
            (low, high) = (Vector2.Min(low, place), Vector2.Max(high, place));
        // Show the text below the wall, where it covers nothing.
        var free = LowestPlace - 120;
        _praise.Show(words, new((low.X + high.X) / 2, MathF.Min((low.Y + high.Y) / 2, free)), 1.8f);
    }

    /// <summary>Ends the level once, even if bubbles still fly.</summary>
    /// <param name="failed">True if the shots ran out, false if the wall is empty.</param>
    private void GameCompleted(bool failed)
    {
        if (_bubbleShooterLevelCompleted)
            return;
        _bubbleShooterLevelCompleted = true;
        _canShootBubble = false;
        StopAiming();
        _swapShooterBubblesButton.Node.On = false;
        // A level without bubbles earns no bonus.
        var shots = _startCount > 0 ? Math.Max(_bubblesLeftToShoot, 0) : 0;
        var held = failed ? 0 : _powersQueueDisplay.PowersToUse;
        var bonus = _gameConfig.perRemainingBubblePointValue * (shots + held);
        ScoreEarned += bonus;
        PlayedOut();

        if (held > 0)
            _powersQueueDisplay.EndOfLevelRemovePowers(_shooterBubbleSpawnPosition.WorldPosition);
        if (shots > 0)
        {
            _bubbleShooterAnimations.AnimateLeftoverBubbles(
                Math.Min(shots, MaxLeftovers),
                StartingColors,
                _shooterBubbleSpawnPosition,
                _bubblesLeftText,
                held > 0 ? 0.5f : 0,
                _gameConfig.bubbleStyle,
                _shootingBubble ?? _nextShootingBubble
            );
        }
        var words =
            failed ? Farewell(_placedBubbles.Count)
            : shots > MegaLeftovers ? "Mega bonus!"
            : _startCount > 0 ? "All clear!"
            : "";
        if (words.Length > 0)
            _praise.Show(words, default, shots > MegaLeftovers ? 3.5f : 1.1f);
        CallLater(() => _soundManager.PlaySound(_gameConfig.gameCompleteSound), 0.5);
        CallLater(
            () => _levelSummaryWidget.Setup(_bubblePoints, _powerPoints, bonus, ScoreEarned, () => _gameIsCompleted = true),
            shots >= ManyLeftovers ? 3 : 1
        );
    }

    /// <summary>Tells a player who was close to winning.</summary>
    private static string Farewell(int bubblesLeft) =>
        bubblesLeft switch
        {
            1 => "One bubble left!",
            <= NearlyClear => $"Only {bubblesLeft} left!",
            _ => "Out of shots",
        };

    private void ShowShotsLeft()
    {
        _bubblesLeftText.Text = Math.Max(_bubblesLeftToShoot, 0).ToString("D", CultureInfo.InvariantCulture);
        _bubblesLeftText.Tone(_bubblesLeftToShoot <= LastShots ? Look.Gold : Look.Cream);
    }
}
