/*
 * Takes bubbles off the wall in one run at a time. Other code fills the queue through
 * AddToBubbleDeletionQueue, or fills it directly and calls StartDeleting.
 * ProcessBubbleDeletionQueue then deletes one bubble after another, drops what has come loose,
 * scrolls, and lets the powers that add bubbles act, until nothing is left to do. Powers set off
 * on the way may put more bubbles into the same queue. While _isDeletingBubbles is set the loader
 * of the next bubble waits, and the end of the run either wins the level or starts that loader.
 */
namespace Velmora;

// Removal of bubbles: one after another, then their powers, until nothing moves on the wall.
public sealed partial class MG_BubbleShooter
{
    /// <summary>
    /// LargeFall is the size from which a fallen group earns praise, MaxAdded limits the bubbles
    /// added during one run, and MaxInTurn is the queue length from which several bubbles leave
    /// between two pauses.
    /// </summary>
    private const int LargeFall = 10,
        MaxAdded = 50,
        MaxInTurn = 100;

    private readonly BubbleDeletionQueue<IBubbleObject> _bubbleDeletionQueue = new();

    /// <summary>Powers that add bubbles. They act after all others.</summary>
    private readonly Queue<IBubbleObject> _activateAtEnd = new();

    /// <summary>
    /// Set from StartDeleting to the end of the run. It keeps a second run from starting.
    /// </summary>
    private bool _isDeletingBubbles;
    /// <summary>
    /// Each pop raises the pitch by 0.05, up to 1.9 after 18 pops. A run starts from the hits in a
    /// row, at most 6, so its first pop sounds at 1.3 at the highest. A shot that hits nothing sets
    /// _hitsInRow back to 0.
    /// </summary>
    private int _popsInRow,
        _hitsInRow;

    internal void AddToBubbleDeletionQueue(IEnumerable<IBubbleObject> bubbles, BubbleRemoval animationType, bool insertAtStart = false)
    {
        // Fill the queue before starting. If a run is already active, it takes these bubbles too.
        _bubbleDeletionQueue.Add(bubbles, animationType, insertAtStart);
        StartDeleting();
    }

    private void StartDeleting()
    {
        if (_isDeletingBubbles)
            return;
        _isDeletingBubbles = true;
        Run(ProcessBubbleDeletionQueue());
    }

    private IEnumerator<Wait> ProcessBubbleDeletionQueue()
    {
        // The sounds begin higher with each hit in a row.
        _popsInRow = Math.Min(_hitsInRow, 6);
        // Limit the added bubbles, because levels of other players may start any number at once, and the player cannot shoot meanwhile.
        var mayAdd = MaxAdded;
        // Each pass first empties the queue. Loose bubbles fill it again, and so may the bubbles
        // that one adder hangs up by changing the wall, so both lead back to the top.
        while (true)
        {
            while (_bubbleDeletionQueue.TryTake(out var item))
            {
                // Delete may add bubbles, so the count is read after it. With 250 left the divisor
                // is 1 + 250 / 100 = 3, so there is a pause at each third bubble. Below 100 it is
                // 1, and each bubble has its own pause.
                var pause = Delete(item.Bubble, item.AnimationType);
                // Remove large numbers several at a time. One by one, a thousand bubbles would take a minute, in which the player could
                // not even leave.
                if (pause > 0 && _bubbleDeletionQueue.Count % (1 + _bubbleDeletionQueue.Count / MaxInTurn) == 0)
                    yield return Wait.Seconds(pause);
            }
            if (CheckForFloatingBubbles(pointsOn: true))
                continue;
            CheckForScroll();
            if (!_activateAtEnd.TryDequeue(out var adder))
                break;
            // The limit is shared by the whole run: with 50 allowed, two adders of 30 and 40 give
            // 30 and 20 bubbles, and later ones give none. The cast relies on ActivatePower
            // queueing nothing but adders here.
            var amount = Math.Clamp(((BubbleObjectBubbleAdder)adder).Record.bubbleAddAmount, 0, mayAdd);
            mayAdd -= amount;
            if (amount == 0)
                continue;
            // Stepped here and not given to Run, so that this run waits for the added bubbles and
            // keeps its flag set meanwhile.
            for (var adding = AddBubblesHazard(amount); adding.MoveNext(); )
                yield return adding.Current;
        }
        // Cleared before the loader starts, because the loader waits for it.
        _isDeletingBubbles = false;
        // An empty wall wins even without shots left. The loader checks the shots only when
        // bubbles remain.
        if (_placedBubbles.Count == 0)
            GameCompleted(failed: false);
        else
            Run(SpawnNewShooterBubble());
    }

    /// <summary>
    /// Takes the bubble off the wall, activates its power and starts its animation. Returns the seconds until the next one.
    /// </summary>
    private float Delete(IBubbleObject bubble, BubbleRemoval type)
    {
        // The cell is cleared only if it still holds this very bubble, so that a bubble which has
        // already left cannot take another one with it.
        var key = BubbleShooterHelper.BubbleKey(bubble.Coordinates);
        if (_placedBubbles.TryGetValue(key, out var there) && there == bubble)
            _placedBubbles.Remove(key);
        // The bubble stops counting shots.
        bubble.configurableAsset.Enabled = false;
        var place = PlaceOf(bubble);
        // Shown before the power can change the type, so that a burnt power has its flames too.
        if (type == BubbleRemoval.Fire)
            _bubbleShooterAnimations.BubbleFireParticle(place);
        // The power decides how the bubble leaves, whatever removed it. Falling bubbles skip this
        // and lose their power.
        if (bubble is { HasPower: true, PowerHasBeenCollected: false } && type != BubbleRemoval.Floating)
            type = ActivatePower(bubble);
        return Animate(bubble, type, place);
    }

    /// <summary>
    /// Adders wait for the end of the run, immediate powers act now, and the others go to the
    /// player's collection. The result picks the animation.
    /// </summary>
    private BubbleRemoval ActivatePower(IBubbleObject bubble)
    {
        if (bubble.BubbleType == BubbleObjectType.BubblesAdderBubble)
        {
            _activateAtEnd.Enqueue(bubble);
            return BubbleRemoval.NegativePower;
        }
        if (bubble.ActivatePowerImmediately)
        {
            ProcessGamePower(bubble);
            return BubbleRemoval.PowerActiveImmediately;
        }
        _powersQueueDisplay.UpdateVisualPowerQueue(bubble.BubbleType, addToQueue: true);
        return BubbleRemoval.PowerCollect;
    }

    private float Animate(IBubbleObject bubble, BubbleRemoval type, System.Numerics.Vector2 place)
    {
        var (node, effects) = (bubble.AssetGameObject, _bubbleShooterAnimations);
        switch (type)
        {
            case BubbleRemoval.Popped:
                effects.BubblePopTween(node);
                effects.BubblePopParticle(place, bubble.BubbleColor);
                // The sound rises with the pops in a row.
                _soundManager.PlaySound(MiniGameSoundId.Bubble, 1 + MathF.Min(_popsInRow++, 18) * 0.05f);
                return 0.05f;
            case BubbleRemoval.Floating:
                effects.BubbleFallTween(node);
                return 0.02f;
            case BubbleRemoval.Fire:
                effects.BubbleFireTween(node);
                return 0.01f;
            case BubbleRemoval.HorizontalLine:
                effects.BubblePopTween(node);
                effects.BubblePopParticle(place, bubble.BubbleColor);
                return 0.01f;
            case BubbleRemoval.Bomb:
                effects.BubblePopTween(node);
                effects.BubbleExplodeParticle(place);
                // No pause, so the whole blast leaves at once.
                return 0;
            case BubbleRemoval.NegativePower:
                effects.SimplePowerTween(node);
                _soundManager.PlaySound(_gameConfig.bubbleNegativeSound);
                return 0.05f;
            case BubbleRemoval.PowerCollect:
                Burst(bubble);
                effects.PowerCollectTween(node, _powersQueueDisplay.Node);
                _soundManager.PlaySound(_gameConfig.bubblePowerCollectSound);
                return 0.1f;
            // Powers that acted at once come here. Those that change the number of shots fly to
            // the counter, the others vanish in place.
            default:
                if (!bubble.IsNegativePower)
                    Burst(bubble);
                if (bubble.BubbleType is BubbleObjectType.ShotsAdderBubble or BubbleObjectType.ShotsStealerBubble)
                    effects.PowerCollectTween(node, _bubblesLeftText.Node);
                else
                    effects.SimplePowerTween(node);
                _soundManager.PlaySound(bubble.IsNegativePower ? _gameConfig.bubbleNegativeSound : _gameConfig.bubblePowerCollectSound);
                return 0.1f;
        }
    }

    private void Burst(IBubbleObject bubble)
    {
        _particlesBurstSprites.SetColor(bubble.BubbleColor);
        _particlesBurstSprites.AnimateParticleFX(bubble.AssetGameObject, 0, 1, 150, false, false);
    }

    /// <summary>Drops all bubbles that are no longer connected to the top row. Their powers are lost.</summary>
    private bool CheckForFloatingBubbles(bool pointsOn)
    {
        // Bubbles count as placed until Delete takes them off. The queue must therefore be emptied
        // before the next call, or the same bubbles would be found and paid again.
        var groups = BubbleShooterHelper.FindFloatingClusters(_placedBubbles, _topRow);
        if (groups.Count == 0)
            return false;
        if (pointsOn)
            PayFall(groups);
        _soundManager.PlaySound(_gameConfig.bubbleFallSound);
        // Starts a run if none is active. The result true tells an active run that its queue has
        // been filled again.
        AddToBubbleDeletionQueue(groups.SelectMany(group => group), BubbleRemoval.Floating);
        return true;
    }

    private void PayFall(List<List<IBubbleObject>> groups)
    {
        foreach (var bubble in groups.SelectMany(group => group))
        {
            var worth = bubble.HasPower ? _gameConfig.perFloatingPowerBubblePointValue : _gameConfig.perFloatingBubblePointValue;
            UpdatePoints(worth, PlaceOf(bubble));
        }

        // Each group counts by itself: two groups of six earn no praise, although twelve bubbles
        // fall.
        var large = groups.FindAll(group => group.Count >= LargeFall);
        if (large.Count > 0)
            Praise(MG_AnimRNG.Range(0, 2) == 0 ? "Wow!" : "Super combo!", large.SelectMany(group => group).Select(PlaceOf));
    }
}
