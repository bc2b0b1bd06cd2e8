/*
 * Carries out the powers of the bubble shooter. Powers that leave the wall come from the deletion
 * run through ProcessGamePower, and powers that are shot come from the landing through
 * ProcessGamePowerShot; the fire ball burns in flight and does not land. Most effects pay points
 * and put bubbles into the deletion queue, whose run later loads the next bubble. A branch that
 * queues nothing must start SpawnNewShooterBubble itself, or the player is left without a bubble.
 * Collected powers that the player picks are loaded by SpawnInPowerBubble.
 */
using System.Numerics;

namespace Velmora;

// Effects of powers that leave the wall or are shot.
public sealed partial class MG_BubbleShooter
{
    /// <summary>
    /// An eliminator earns praise from this number of bubbles on, so ten are enough.
    /// </summary>
    private const int LargeElimination = 10;
    private const float AddFlight = 0.6f,
        AddPause = 0.12f;

    private Rgba _lastSparkleCol;

    private int PowerValue => _gameConfig.perPowerPointValue;

    // ---- powers that act when they leave the wall

    private void ProcessGamePower(IBubbleObject bubble)
    {
        Log.Info($"PROCESS POWER: {bubble.BubbleType}");
        var place = PlaceOf(bubble);
        switch (bubble)
        {
            case BubbleObjectHorizontalLine:
                ActivateHorizontalLinePower(bubble, place);
                break;
            // The amount comes from the level's record, so it is held between 0 and MaxShots. The
            // counter on the screen changes a second later, when the bubble has flown there.
            case BubbleObjectShotsAdder adder:
                UpdatePoints(PowerValue, place, isPowerPoints: true, animUp: true);
                Run(UpdateBubblesLeft(Math.Clamp(adder.Record.addAmount, 0, BubbleShooterConfig.MaxShots), 1));
                break;
            case BubbleObjectPoints points:
                var worth = Math.Clamp(points.Record.pointsToAdd, 0, BubbleShooterConfig.MaxPoints);
                UpdatePoints(worth, place, isPowerPoints: true, animUp: true);
                break;
            case BubbleObjectShotsStealer stealer:
                // Clamped before the sign is turned: a record of -5 steals 0 shots and cannot give
                // any.
                Run(UpdateBubblesLeft(-Math.Clamp(stealer.Record.stealAmount, 0, BubbleShooterConfig.MaxShots), 1));
                break;
        }
    }

    /// <summary>Destroys all bubbles in the row, even those that resist other powers.</summary>
    private void ActivateHorizontalLinePower(IBubbleObject horizontalBubble, Vector2 place)
    {
        // Delete has already taken the power itself off the wall, so it is not in this row and is
        // paid separately below.
        var row = AllWhere(bubble => bubble.Coordinates.Y == horizontalBubble.Coordinates.Y);
        Pay(row);
        UpdatePoints(PowerValue, place, isPowerPoints: true, animUp: true);
        // One trail to each side edge of the screen, at the height of the power.
        foreach (var side in (ReadOnlySpan<float>)[-1, 1])
        {
            var (from, to) = (World.Node.ToWorld(place), World.Node.ToWorld(new(side * Look.Width / 2, place.Y)));
            _trailParticleSpawner.CreateAndAnimateTrail(from, to, horizontalBubble.BubbleColor, 16);
        }
        // A deletion run is active here, because it called this power. The row goes to the front
        // of its queue and leaves next.
        AddToBubbleDeletionQueue(row, BubbleRemoval.HorizontalLine, insertAtStart: true);
        _soundManager.PlaySound(_gameConfig.bubbleFallSound);
    }

    /// <summary>Shoots new bubbles to the lower ends of the wall. Positions and colours come from the round's random numbers.</summary>
    private IEnumerator<Wait> AddBubblesHazard(int addAmount)
    {
        for (var i = 0; i < addAmount; i++)
        {
            var column = MG_Random.Range(1, BubbleGrid.totalColumns - 1);
            // Starts one above the top row, so that an empty column gets its bubble in the top row
            // itself. Otherwise the bubble goes below the lowest one: with the lowest at row 14 it
            // takes row 13.
            var row = _topRow + 1;
            foreach (var (_, other) in _placedBubbles)
            {
                if (other.Coordinates.X == column)
                    row = Math.Min(row, other.Coordinates.Y);
            }

            var color = MG_Random.GetRandomFromList(ActiveBubbleColors());
            var placing = SpawnSpecificBubbleAssetIntoLevel((column, row - 1), color);
            // Wait until the bubble is on the wall. If the next one falls into the same column, it
            // must see this one, or both would want the same cell.
            yield return Wait.For(placing);
            // The cell was refused or the bubble could not be made. It is skipped without another
            // try, but it still counts towards the amount.
            if (placing.Result?.AssetGameObject is not { } node)
                continue;
            // The bubble already belongs to its cell. Only its picture starts at the shooter and
            // flies there.
            var goal = node.Position;
            node.Position = ShooterInWall;
            node.MoveTo(goal, AddFlight).Ease(Ease.OutSine);
            yield return Wait.Seconds(AddPause);
        }
        CheckForScroll();
        // Let the last bubble arrive before the deletion run goes on.
        yield return Wait.Seconds(AddFlight);
    }

    private async Task<IBubbleObject?> SpawnSpecificBubbleAssetIntoLevel((int X, int Y) cell, Rgba color)
    {
        var info = BubbleObjectDefault.New(_grid.GetLocalPositionBasedOnRowCol(cell.X, cell.Y), _gameConfig.bubbleStyle, color);
        // The game may have been left while the bubble was loading, so check again that it still
        // exists.
        if (await _levelSpawner.Create(info).Submit() is not IBubbleObject bubble || !this.Exists())
            return null;
        // A bubble without a cell would stay on the screen outside the wall's records, so its node
        // is destroyed.
        if (Place(bubble, cell))
            return bubble;
        bubble.AssetGameObject.Destroy();
        return null;
    }

    // ---- powers that are shot

    private void ProcessGamePowerShot(IBubbleObject bubble)
    {
        Log.Info($"PROCESS SHOT POWER: {bubble.BubbleType}");
        switch (bubble.BubbleType)
        {
            case BubbleObjectType.BombBubble:
                Explode(bubble);
                break;
            case BubbleObjectType.RainbowBubble:
            case BubbleObjectType.ColorEliminatorBubble:
                TakeColor(bubble);
                break;
            default:
                Run(SpawnNewShooterBubble());
                break;
        }
    }

    private void Explode(IBubbleObject bomb)
    {
        // Fixed as a list now, because the points and the queue both read it, and the bomb leaves
        // the wall in between.
        var area = _placedBubbles.In(BubbleShooterHelper.BlastAround(bomb.Coordinates)).Where(bubble => !bubble.DontAllowBreak).ToList();
        Pay(area);
        Pay([bomb]);
        RemoveShot(bomb, BubbleRemoval.Bomb);
        // Needed even when the area is empty: the deletion run it starts drops loose bubbles and
        // then loads the next bubble or ends the level.
        AddToBubbleDeletionQueue(area, BubbleRemoval.Bomb, insertAtStart: true);
        _camera.Shake(0.3f, 7);
        _soundManager.PlaySound(_gameConfig.bubbleBombSound);
    }

    /// <summary>Turns a rainbow or an eliminator into a plain bubble, in the colour of the largest group beside it.</summary>
    private void TakeColor(IBubbleObject bubble)
    {
        var neighbours = BubbleShooterHelper.GetNeighbours(_placedBubbles, bubble.Coordinates);
        var color = BubbleShooterHelper.GetLargestClusterForPower(_placedBubbles, neighbours, out var negative);
        // The default colour stands for no coloured group beside the bubble.
        var found = color != default;
        if (!found && negative != null)
        {
            // The bubble stays on the wall without its power.
            bubble.PowerHasBeenCollected = true;
            // The harmful neighbour is taken instead, and Delete sets off its power. The mark
            // above keeps Delete from collecting the rainbow or eliminator when it leaves the wall
            // later.
            AddToBubbleDeletionQueue([negative], BubbleRemoval.Popped);
            return;
        }
        // The power is on the wall by now, so it is left out, or its own colour could be drawn.
        if (!found)
            color = MG_Random.GetRandomFromList(ActiveBubbleColors(bubble));
        Pay([bubble]);
        var eliminates = bubble.BubbleType == BubbleObjectType.ColorEliminatorBubble;
        Run(Become());

        IEnumerator<Wait> Become()
        {
            // Keep the cell, then remove the power before the plain bubble comes. RemoveShot
            // clears the cell by its key, so in the other order it would take away the new bubble.
            var cell = bubble.Coordinates;
            RemoveShot(bubble, BubbleRemoval.Popped);
            var placing = SpawnSpecificBubbleAssetIntoLevel(cell, color);
            yield return Wait.For(placing);
            // An eliminator that found no group only leaves a plain bubble of a random colour.
            // With a colour it removes all of that colour, while a rainbow goes on like a normal
            // shot, without points for itself because Pay has counted them.
            if (placing.Result is not { } plain || eliminates && !found)
                Run(SpawnNewShooterBubble());
            else if (eliminates)
                Eliminate(color);
            else
                FindCluster(plain, noPointsOnMain: true);
        }
    }

    private void Eliminate(Rgba color)
    {
        // The plain bubble that replaced the eliminator has this colour too, so it can leave with
        // the others. Bubbles out of view and those that resist breaking stay.
        var all = AllWhere(bubble => bubble.BubbleColor == color && !bubble.DontAllowBreak && IsSeen(bubble));
        Pay(all);
        if (all.Count >= LargeElimination)
            Praise("Super combo!", all.Select(PlaceOf));
        AddToBubbleDeletionQueue(all, BubbleRemoval.Popped);
    }

    /// <summary>Removes a power that has been shot, without collecting it again.</summary>
    private void RemoveShot(IBubbleObject power, BubbleRemoval type)
    {
        // Taken out directly and not through the queue, because Delete would activate the power or
        // put it among the collected ones.
        _placedBubbles.Remove(BubbleShooterHelper.BubbleKey(power.Coordinates));
        Animate(power, type, PlaceOf(power));
    }

    private List<IBubbleObject> AllWhere(Predicate<IBubbleObject> which) =>
        [.. _placedBubbles.Select(entry => entry.Value).Where(bubble => which(bubble))];

    private void Pay(IEnumerable<IBubbleObject> bubbles)
    {
        foreach (var bubble in bubbles)
            UpdatePoints(PowerValue, PlaceOf(bubble), isPowerPoints: true);
    }

    // ---- aiming with powers

    /// <summary>
    /// Shows the colour that a rainbow or an eliminator would take. For an eliminator it also marks the bubbles that would go.
    /// </summary>
    private void ChangeShootingBubbleColor(IBubbleObject shootingBubble)
    {
        // Without a landing cell there are no neighbours to take a colour from.
        if (Aim.Cell is not { } cell)
            return;
        var neighbours = BubbleShooterHelper.GetNeighbours(_placedBubbles, cell);
        var color = BubbleShooterHelper.GetLargestClusterForPower(_placedBubbles, neighbours, out _);
        if (color == default)
            return;
        if (color != shootingBubble.BubbleColor)
            shootingBubble.ChangeBubbleColor(color);
        // This runs on each step of an aim, so the sparkles are made anew only when the colour
        // changes.
        if (shootingBubble.BubbleType != BubbleObjectType.ColorEliminatorBubble || color == _lastSparkleCol)
            return;
        ClearSparkles();
        _lastSparkleCol = color;
        _bubbleShooterAnimations.BubbleSparkleParticle(AllWhere(bubble => bubble.BubbleColor == color).Select(PlaceOf));
    }

    private void ClearSparkles()
    {
        if (_lastSparkleCol == default)
            return;
        _lastSparkleCol = default;
        _bubbleShooterAnimations.DeleteSparkleParticles();
    }

    // ---- the fire ball

    private void BurnAlong(IBubbleObject fire, Sequence flight)
    {
        // The last place is kept so that each update tests the whole stretch flown since the one
        // before. At 2500 units a second and 60 updates a second that is about 42 units, and
        // testing only the end point could miss a bubble.
        var (node, from) = (fire.AssetGameObject, fire.AssetGameObject.Position);
        // Burnt bubbles stay on the wall until their turn to leave. Count their points only once.
        var burnt = new HashSet<IBubbleObject>();
        flight.OnUpdate(() =>
        {
            // Add is reached only for bubbles that the fire touches, and it returns false for one
            // that has burnt before.
            var met = AllWhere(bubble => BubbleAim.Burns(_grid, bubble, from, node.Position) && burnt.Add(bubble));
            from = node.Position;
            if (met.Count == 0)
                return;
            Pay(met);
            AddToBubbleDeletionQueue(met, BubbleRemoval.Fire);
            if (!_soundManager.IsPlayingSound(_gameConfig.bubbleBurnSound))
                _soundManager.PlaySound(_gameConfig.bubbleBurnSound);
        });
        // The fire has no cell on the wall, so its node ends here. The loader waits until
        // _flyingBubble is null.
        flight.OnEnd(() =>
        {
            _flyingBubble = null;
            _bubbleShooterAnimations.BubbleFireParticle(PlaceOf(fire));
            node.Destroy();
            Run(SpawnNewShooterBubble());
        });
    }

    // ---- collected powers

    /// <summary>Loads a collected power that the player has picked. It comes with an extra shot and flies next.</summary>
    private void SpawnInPowerBubble(BubbleObjectType type, string power)
    {
        // If both loaded bubbles are powers there is no plain one to replace, and the collected
        // power stays in its queue.
        if (!CanShoot || _shootingBubble == null || _shootingBubble.HasPower && _nextShootingBubble?.HasPower == true)
            return;
        // No shot or swap may start while a loaded bubble is being replaced.
        _canShootBubble = false;
        StopAiming();
        _powersQueueDisplay.UpdateVisualPowerQueue(type, addToQueue: false);
        Run(Load());

        IEnumerator<Wait> Load()
        {
            // Replace a plain bubble: the next one, unless that is a power.
            var toMain = _nextShootingBubble?.HasPower == true;
            (toMain ? _shootingBubble : _nextShootingBubble)?.AssetGameObject.Destroy();
            yield return Wait.For(SpawnBubbleAsset(toMain, power));
            // The extra shot pays for the power. With one shot left and no next bubble the count
            // becomes 2, so both bubbles can still be shot.
            Run(UpdateBubblesLeft(1, 0));
            // Must come before the swap, because SwapShooterBubbles does nothing while shooting is
            // locked.
            _canShootBubble = !_bubbleShooterLevelCompleted;
            if (!toMain)
                SwapShooterBubbles();
        }
    }
}
