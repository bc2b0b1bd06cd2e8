/*
 * Leads a shot from loading to its result. SpawnNewShooterBubble moves the next bubble up and
 * draws another, OnStep aims while the player drags, Release shoots, and
 * SetBubblePositionOnContact places the bubble and passes it to its power or to FindCluster. Each
 * way out must lead back to the loader, directly or through a deletion run. _shootingBubble,
 * _nextShootingBubble and _flyingBubble say where the bubbles are, and _canShootBubble locks the
 * player out while they change. UpdateBubblesLeft counts the shots and can end the level.
 */
using System.Numerics;

namespace Velmora;

// A shot: loading, aiming, flying, landing and matching.
public sealed partial class MG_BubbleShooter
{
    private const float _bubbleSpeed = 3000,
        _fireBubbleSpeed = 2500;
    private const float _rippleMaxDistance = 300,
        _rippleMaxPunch = 0.4f,
        _rippleMultiplier = 20;
    private const float _dragSmoothingFactor = 0.3f,
        _touchDragBuffer = 5,
        Flattest = 0.1f;
    private const float SwapTime = 0.3f,
        LoadTime = 0.1f,
        CountTime = 0.4f,
        LongestFlight = 2;
    private const int MegaCluster = 8;

    /// <summary>
    /// Measured from the place of the loaded bubble, as are the paths below, where default is that
    /// place itself.
    /// </summary>
    private static readonly Vector2 _nextBubblePos = new(136, -115);
    private static readonly Vector2[] SwapMainToNext = [default, new(-5, -57.5f), new(0, -120), _nextBubblePos];
    private static readonly Vector2[] SwapNextToMain = [_nextBubblePos, new(141, 0), new(68, 5), default];

    /// <summary>
    /// One list used again by each call of ActiveBubbleColors. Its result must be read before the
    /// next call, which clears it.
    /// </summary>
    private readonly List<Rgba> _activeUniqueColors = [];
    private WeightedRandom<Rgba> _weightedRandom = null!;
    /// <summary>
    /// _shootingBubble is null from the shot until the next bubble has been loaded. _flyingBubble
    /// is set from the shot until it lands or burns out.
    /// </summary>
    private IBubbleObject? _shootingBubble,
        _nextShootingBubble,
        _flyingBubble;
    /// <summary>
    /// _shotsGiven adds up the shots gained and does not fall when shots are used or stolen.
    /// _countsToShow is the number of changes that the counter has still to show.
    /// _perBubblePointValue grows with each hit in a row.
    /// </summary>
    private int _bubblesLeftToShoot,
        _shotsGiven,
        _countsToShow,
        _perBubblePointValue;
    private bool _canShootBubble,
        _isLoading;
    /// <summary>
    /// Smoothed place of the finger in the coordinates of the world, or null at the start of a
    /// drag.
    /// </summary>
    private Vector2? _lastTouchPos;

    /// <summary>Raised when a shot is over and the next bubble has moved up.</summary>
    public event Action? BubbleShotCompleted;

    /// <summary>Whether the player can aim and shoot.</summary>
    public bool CanShoot => _canShootBubble && MG_playing;

    public IBubbleObject? ShootingBubble => _shootingBubble;
    public IBubbleObject? NextShootingBubble => _nextShootingBubble;
    public int ShotsLeft => _bubblesLeftToShoot;

    /// <summary>Path of the aimed shot.</summary>
    public BubbleAim Aim => _shooterBubbleLine.Aim;

    // ---- loading

    /// <summary>Colours that still exist on the wall.</summary>
    private List<Rgba> ActiveBubbleColors(IBubbleObject? excludeBubble = null)
    {
        _activeUniqueColors.Clear();
        foreach (var (_, bubble) in _placedBubbles)
        {
            if (bubble != excludeBubble && !bubble.IsNegativePower && !_activeUniqueColors.Contains(bubble.BubbleColor))
                _activeUniqueColors.Add(bubble.BubbleColor);
        }

        // With nothing but harmful bubbles left there is no colour to collect, so the starting
        // colours are used.
        if (_activeUniqueColors.Count == 0)
            _activeUniqueColors.AddRange(StartingColors);
        return _activeUniqueColors;
    }

    /// <summary>Loads the next bubble when nothing moves on the wall any more. Several calls at once are harmless.</summary>
    private IEnumerator<Wait> SpawnNewShooterBubble()
    {
        // A call that comes while another one waits ends here, since the waiting one will load the
        // bubble.
        if (_isLoading)
            yield break;
        _isLoading = true;
        // Show the number of stolen shots before it ends the level.
        while (_isDeletingBubbles || _flyingBubble != null || (_countsToShow > 0 && _bubblesLeftToShoot <= 0))
            yield return Wait.Frame;
        _isLoading = false;
        if (_bubbleShooterLevelCompleted || _shootingBubble != null)
            yield break;
        // Decided only now, when the last shot has landed and the deletion run is over, because
        // that shot could still have cleared the wall.
        if (_bubblesLeftToShoot <= 0)
        {
            GameCompleted(failed: true);
            yield break;
        }

        var moved = _nextShootingBubble;
        (_shootingBubble, _nextShootingBubble) = (moved, null);
        ActiveBubbleColors();
        // A bubble that moves up marks the end of a shot. When there is none, as at the first
        // load, the main bubble is drawn and no event is raised.
        if (moved != null)
        {
            Along(moved.AssetGameObject, SwapNextToMain, LoadTime);
            BubbleShotCompleted?.Invoke();
        }
        else
        {
            yield return Wait.For(SpawnBubbleAsset(isMainBubble: true));
        }

        // The last shot has no successor, so with one shot left no next bubble is drawn.
        if (_bubblesLeftToShoot > 1)
            yield return Wait.For(SpawnBubbleAsset(isMainBubble: false));
        ShowSwap();
        // The colour may have left the wall since it was drawn. Powers have no colour.
        if (_shootingBubble is { HasPower: false } loaded && !ActiveBubbleColors().Contains(loaded.BubbleColor))
            loaded.ChangeBubbleColor(_weightedRandom.GetRandom());
        // Wait until the bubble has moved up before unlocking. The level may have ended meanwhile,
        // so this is checked again.
        yield return Wait.Seconds(LoadTime);
        _canShootBubble = !_bubbleShooterLevelCompleted;
    }

    private async Task SpawnBubbleAsset(bool isMainBubble, string? power = null)
    {
        // Plain bubbles draw their colour by weight, while powers load in PowerWhiteColor.
        var color = power != null ? PowerWhiteColor : _weightedRandom.GetRandom();
        var info =
            power == null
                ? BubbleObjectDefault.New(default, _gameConfig.bubbleStyle, color)
                : new()
                {
                    key = power,
                    configJson = Json.Write(new BubbleObjectConfig { artAssetInfo = BubbleArt.Of(power, _gameConfig.bubbleStyle, color) }),
                };
        // If loading fails or the game has gone, neither field is set.
        if (await _levelSpawner.Create(info).Submit() is not IBubbleObject bubble || !this.Exists())
            return;
        bubble.AssetGameObject.SetParent(_shooterBubbleSpawnPosition, Keep.Local);
        bubble.AssetGameObject.Position = isMainBubble ? default : _nextBubblePos;
        if (isMainBubble)
            _shootingBubble = bubble;
        else
            _nextShootingBubble = bubble;
    }

    private void SwapShooterBubbles()
    {
        if (!CanShoot || _shootingBubble == null || _nextShootingBubble == null)
            return;
        // Locked until the tween of the new main bubble ends, so that no shot starts from the
        // middle of the path.
        _canShootBubble = false;
        StopAiming();
        (_shootingBubble, _nextShootingBubble) = (_nextShootingBubble, _shootingBubble);
        _soundManager.PlaySound(MiniGameSoundId.Shfff);
        Along(_nextShootingBubble.AssetGameObject, SwapMainToNext, SwapTime);
        Along(_shootingBubble.AssetGameObject, SwapNextToMain, SwapTime).OnEnd(() => _canShootBubble = !_bubbleShooterLevelCompleted);
    }

    /// <summary>
    /// The value runs from 0 to the number of stretches: its whole part picks the stretch and its
    /// fraction the place on it. With four points, 1.5 is halfway between the second and the third.
    /// At 3 the limit keeps the last stretch, with a fraction of 1.
    /// </summary>
    private static Tween Along(Node node, Vector2[] path, float seconds) =>
        TweenExtensions.Value(
            node,
            () => 0f,
            at =>
            {
                var i = Math.Min((int)at, path.Length - 2);
                node.Position = Vector2.Lerp(path[i], path[i + 1], at - i);
            },
            path.Length - 1,
            seconds
        );

    /// <summary>Shows the button while there are two bubbles to swap. During the last shot there is only one.</summary>
    private void ShowSwap() =>
        _swapShooterBubblesButton.Node.On = _nextShootingBubble != null && _bubblesLeftToShoot > 1 && !_bubbleShooterLevelCompleted;

    /// <summary>
    /// Changes the count at once but shows it only after the delay, which gives a bubble time to
    /// fly to the counter.
    /// </summary>
    private IEnumerator<Wait> UpdateBubblesLeft(int change, float delay)
    {
        // Limit the added shots: a level of another player may have a wall that cannot be cleared, and must still end.
        change = Math.Min(change, BubbleShooterConfig.MaxShots - _shotsGiven);
        _shotsGiven += Math.Max(change, 0);
        _bubblesLeftToShoot += change;
        ShowSwap();
        // Raised before the wait, so that the loader holds the end of the level back until the
        // player has seen the number.
        _countsToShow++;
        if (delay > 0)
            yield return Wait.Seconds(delay);
        if (_bubbleShooterLevelCompleted)
            yield break;
        ShowShotsLeft();
        if (_bubblesLeftToShoot <= LastShots)
        {
            _bubblesLeftText.Node.PunchScale(0.35f, CountTime, 2, 0.5f);
            _powersQueueDisplay.Beckon();
        }
        // Let the bounce of the last number finish before the loader may end the level.
        if (delay > 0 && _bubblesLeftToShoot <= 0)
            yield return Wait.Seconds(CountTime);
        _countsToShow--;
        // Below zero, a stealer has taken more than there was, and the level ends at once. Exactly
        // zero is left to the loader, because the wall may still be cleared.
        if (_bubblesLeftToShoot < 0)
            GameCompleted(failed: true);
    }

    // ---- aiming

    private void BeginAim()
    {
        // Forget the last drag, or the new aim would start near its end.
        _lastTouchPos = null;
        // Aim at once, because a tap may be over before the next step.
        OnStep();
    }

    protected override void OnStep()
    {
        if (!_touchInputs.IsDragging || !CanShoot || _shootingBubble == null)
        {
            // Hide a line that is left over when the drag ends or shooting is locked.
            if (Aim.Points.Count > 0)
                StopAiming();
            return;
        }
        var touch = World.Node.ToLocal(PointerSystem.ToWorld(_touchInputs.Position));
        var last = _lastTouchPos ?? touch;
        // Moves of less than 5 units are ignored, so a resting finger does not shake the line.
        // Larger ones go 0.3 of the way on each step: from 100 to 200 the aim moves to 130.
        _lastTouchPos = last = Vector2.Distance(last, touch) < _touchDragBuffer ? last : Vector2.Lerp(last, touch, _dragSmoothingFactor);
        var shooter = _shooterBubbleSpawnPosition.Position;
        if (last.Y <= shooter.Y)
        {
            // Dragging back to the shooter cancels the shot.
            StopAiming();
            return;
        }
        var direction = Vector2.Normalize(last - shooter);
        // Raises flat aims to at least 0.1 upwards, about 6 degrees, so that the shot climbs and
        // does not bounce between the sides without end.
        direction = Vector2.Normalize(new(direction.X, MathF.Max(direction.Y, Flattest)));
        _shooterBubbleLine.UpdateShooterBubbleLineRenderer(_grid, _placedBubbles, _topRow, _shootingBubble, ShooterInWall, direction);
        if (_shootingBubble.BubbleType is BubbleObjectType.RainbowBubble or BubbleObjectType.ColorEliminatorBubble)
            ChangeShootingBubbleColor(_shootingBubble);
    }

    private void StopAiming()
    {
        _shooterBubbleLine.HideLine();
        ClearSparkles();
    }

    private void Release()
    {
        // The first point is the start, which ShootBubble skips, so a shot needs at least one
        // more.
        if (CanShoot && _shootingBubble != null && Aim.Points.Count > 1)
            ShootBubble(_shootingBubble);
    }

    // ---- flying and landing

    private void ShootBubble(IBubbleObject bubble)
    {
        _canShootBubble = false;
        (_flyingBubble, _shootingBubble) = (bubble, null);
        // Copied before StopAiming hides the line that holds them.
        var (cell, path) = (Aim.Cell, Aim.Points.Skip(1).ToArray());
        StopAiming();
        var node = bubble.AssetGameObject;
        // Move the bubble with the wall, which may still be scrolling.
        node.SetParent(Wall, Keep.Place);
        var isFire = bubble.BubbleType == BubbleObjectType.FireBubble;
        var (flight, from) = (new Sequence(node), node.Position);
        // Speed up long flights, because a level of another player may be a thousand screens high.
        var length = path.Prepend(from).Zip(path, Vector2.Distance).Sum();
        // At 3000 units a second a path of 6000 takes the longest time of 2 seconds. One of 12000
        // is flown at 6000 a second instead.
        var speed = MathF.Max(isFire ? _fireBubbleSpeed : _bubbleSpeed, length / LongestFlight);
        foreach (var place in path)
        {
            var move = node.MoveTo(place, Vector2.Distance(from, place) / speed);
            // The bubble has not moved yet, so only the first stretch starts at its position and
            // speeds up gently. The others are linear, so it does not slow down at each bounce.
            flight.Append(move.Ease(from == node.Position ? Ease.InSine : Ease.Linear));
            from = place;
        }
        // Fire burns along the path and needs no cell. Any other bubble must have an aimed cell
        // here, because the landing reads it without a check.
        if (isFire)
            BurnAlong(bubble, flight);
        else
            flight.OnEnd(() => SetBubblePositionOnContact(bubble, cell!.Value));
        // Counted at launch. When this was the last shot, the result still waits for the landing.
        Run(UpdateBubblesLeft(-1, 0));
        _soundManager.PlaySound(_gameConfig.bubbleShootSound);
    }

    private void SetBubblePositionOnContact(IBubbleObject bubble, (int X, int Y) cell)
    {
        _flyingBubble = null;
        bubble.AssetGameObject.PunchScale(0.25f, 0.1f);
        RippleAnimateBubbles(bubble);
        // If the cell cannot take the bubble, the shot is lost and the next one is loaded.
        if (!Place(bubble, cell))
        {
            bubble.AssetGameObject.Destroy();
            Run(SpawnNewShooterBubble());
        }
        else if (bubble.HasPower)
        {
            ProcessGamePowerShot(bubble);
        }
        else
        {
            FindCluster(bubble, noPointsOnMain: false);
        }
    }

    /// <summary>The bubbles nearby bounce.</summary>
    private void RippleAnimateBubbles(IBubbleObject shotBubble)
    {
        var place = shotBubble.AssetGameObject.Position;
        foreach (var (_, bubble) in _placedBubbles)
        {
            var offset = bubble.AssetGameObject.Position - place;
            var distance = offset.Length();
            // The lower limit also prevents a division by zero below.
            if (distance is <= 0.01f or >= _rippleMaxDistance)
                continue;
            // Falls evenly with the distance: nearly 0.4 * 20 = 8 units close to the shot, 4 at a
            // distance of 150 and none at 300.
            var strength = _rippleMaxPunch * (1 - distance / _rippleMaxDistance) * _rippleMultiplier;
            bubble.AssetGameObject.PunchPlace(offset / distance * strength, 0.5f, 3);
        }
    }

    /// <summary>Pops three or more bubbles of one colour, and activates harmful ones beside the shot.</summary>
    /// <param name="noPointsOnMain">The points of the bubble itself have already been counted.</param>
    private void FindCluster(IBubbleObject bubble, bool noPointsOnMain)
    {
        var negative = BubbleShooterHelper
            .GetNeighbours(_placedBubbles, bubble.Coordinates)
            .FindAll(neighbour => neighbour.IsNegativePower && IsSeen(neighbour));
        var cluster = BubbleShooterHelper.GetCluster(_placedBubbles, bubble, matchColors: true, resetFlags: true);
        // One bubble in view is enough to pop the whole group, including the part that is out of
        // view.
        var pops = cluster.Count >= BubbleShooterHelper.ClusterToBreak && cluster.Exists(IsSeen);
        if (!pops && negative.Count == 0)
        {
            if (!_soundManager.IsPlayingSound(_gameConfig.bubbleHitSound))
                _soundManager.PlaySound(_gameConfig.bubbleHitSound);
            // A miss sets the points per bubble back to one step and ends the row of hits.
            _perBubblePointValue = _gameConfig.pointsComboIncreaser;
            _hitsInRow = 0;
            CheckForScroll();
            Run(SpawnNewShooterBubble());
            return;
        }

        foreach (var one in cluster)
        {
            if (one != bubble || !noPointsOnMain)
                UpdatePoints(_perBubblePointValue, PlaceOf(one));
        }

        // Each further hit in a row pays one step more per bubble: with a step of 10, the hits
        // after a miss pay 10, 20 and 30.
        _perBubblePointValue = Math.Min(_perBubblePointValue + _gameConfig.pointsComboIncreaser, BubbleShooterConfig.MaxPoints);
        if (cluster.Count > MegaCluster)
            Praise("Mega blaster!", cluster.Select(PlaceOf));
        // Both lists go in before the run starts, so that it finds the harmful bubbles at the
        // front and sets them off before the group pops.
        if (pops)
            _bubbleDeletionQueue.Add(cluster, BubbleRemoval.Popped);
        _bubbleDeletionQueue.Add(negative, BubbleRemoval.NegativePower, insertAtStart: true);
        StartDeleting();
        _hitsInRow++;
    }
}
