/*
 * Runs a round of finding pairs, from dealing the cards to the time bonus. MG_startGame deals,
 * shows the pictures for a few seconds, hides them again and then lets the player tap. Each tap
 * goes to TurnCard, which keeps the first card of a turn in prevCard and starts Match or Mismatch
 * for the second. Mismatch blocks further taps until both cards are turned back, while Match lets
 * play go on during its effects. The match that brings remainingPairs to zero stops the timer,
 * adds the bonus and completes the game.
 */
using System.Numerics;

namespace Velmora;

/// <summary>Cards lie face down: turn two at a time and find all pairs.</summary>
public sealed class MG_PairMemory : MiniGameController<MG_PairMemory.PairMemoryConfig>, IPreviewed
{
    /// <summary>
    /// The largest board has 6 * 8 = 48 cells, which are 24 pairs.
    /// </summary>
    private const int MaxColumns = 6,
        MaxRows = 8;
    /// <summary>
    /// Spread is the time over which TurnAll lets the cards start. FlipTime is how long the game
    /// waits for one card to turn over.
    /// </summary>
    private const float Spread = 0.33f,
        FlipTime = 0.4f,
        LookTime = 3;
    private const string Asleep = "cardbacks/star-asleep",
        Awake = "cardbacks/star-awake";

    public interface IModData : IBackgroundModData, IGameOptions
    {
        IModCardCollection? modCardCollection { get; set; }
        Rgba backColor { get; set; }
    }

    public sealed class PairMemoryConfig : TimerGameConfig, IModData
    {
        public IModCardCollection? modCardCollection { get; set; }
        public Gradient gradient { get; set; } = new("#37FFEC", "#1877F2");
        public Rgba backColor { get; set; } = "#7441EC";
        public int columns = 3;
        public int rows = 4;
        public int minMatchScore = 100;
        public int maxMatchScore = 1000;

        /// <summary>Points taken from `maxMatchScore` for each mistake since the last pair.</summary>
        public int badMatchPenalty = 25;

        /// <summary>Bonus for a round that took no time. It shrinks with the time used.</summary>
        public int maxTimeBonus = 5000;

        /// <summary>Seconds after which a pair gives the fewest points.</summary>
        public int matchBonusTime = 10;

        public int Cells => columns * rows;

        /// <summary>
        /// The timer and matchBonusTime are divisors in the scoring, so they must be at least 1.
        /// Columns are limited before rows, because a single column needs two rows: a board of one
        /// cell would have no pair, and the game could not be won.
        /// </summary>
        public override void Clamp()
        {
            timer = Math.Max(timer, 1);
            columns = Math.Clamp(columns, 1, MaxColumns);
            rows = Math.Clamp(rows, columns == 1 ? 2 : 1, MaxRows);
            matchBonusTime = Math.Max(matchBonusTime, 1);
        }

        /// <param name="seconds">Since the last pair.</param>
        /// <param name="mistakes">Since the last pair.</param>
        public int PairPoints(float seconds, int mistakes)
        {
            // Mistakes lower the best score, but not below minMatchScore. Time then moves the
            // result evenly from best to minMatchScore. With the default values, 2 mistakes and 5
            // seconds give best = 950 and 950 - 850 * 0.5 = 525 points.
            var best = Math.Max(maxMatchScore - mistakes * badMatchPenalty, minMatchScore);
            return (int)MathF.Floor(best + (minMatchScore - best) * Math.Clamp(seconds / matchBonusTime, 0, 1));
        }

        /// <summary>
        /// With a timer of 60, a round of 15 seconds keeps three quarters of the default bonus,
        /// 3750 points. From the full time on it is 0.
        /// </summary>
        public int TimeBonus(float seconds) => (int)MathF.Floor(maxTimeBonus * (1 - Math.Clamp(seconds / timer, 0, 1)));
    }

    internal MG_GridSizer _grid = null!;
    internal ParticlesBurst particlesBurst = null!;
    internal AnswerPointerWG[] answerPointers = [];

    private GameCards _cards = null!;
    private MG_card? prevCard;
    /// <summary>
    /// Both count within a round: the pairs still to find, and the mistakes since the last pair,
    /// which Match sets back to 0.
    /// </summary>
    private int remainingPairs,
        _badMatchCount;
    private float _lastMatchTime;
    /// <summary>
    /// True from the second card of a mistake until Mismatch has turned both cards back. TurnCard
    /// ignores taps meanwhile.
    /// </summary>
    private bool waitingForCardFlip;

    public override string MgKey => "pairmemory";

    public bool IsPreview { private get; set; }

    internal IReadOnlyList<MG_card> cards => _cards.Dealt;

    /// <summary>The open card of the current turn; null if none is open.</summary>
    internal MG_card? Open => prevCard;

    /// <summary>
    /// The division drops the single card of an odd board: 9 cells have 4 pairs.
    /// </summary>
    protected override (int Right, int Of) MG_achieved => (_gameConfig.Cells / 2 - remainingPairs, _gameConfig.Cells / 2);
    protected override string MG_achievedWhat => "pairs";

    protected override void MG_initGame()
    {
        MG_tutorialText = "Memorize each pair!";
        _cards = new(_mgCardCollectionManager, _mgCardFactory, this);
    }

    /// <summary>
    /// Rounds up, because the single card of an odd board needs a picture too: 9 cells use 5
    /// different ones.
    /// </summary>
    protected override Task PreloadAssetsRoutine() => _cards.Load(_gameConfig.modCardCollection, (_gameConfig.Cells + 1) / 2);

    protected override IEnumerator<Wait> MG_startGame()
    {
        Deal();
        if (IsPreview)
        {
            // A preview shows pictures and backs alternately.
            for (var i = 0; i < cards.Count; i += 2)
                cards[i].flip(true);
            yield break;
        }
        TurnAll(faceUp: true, 0.3f);
        yield return Wait.Seconds(0.3f);
        _soundManager.PlaySound("multiPop", 1.5f);
        yield return Wait.Seconds(LookTime);
        TurnAll(faceUp: false, 0);
        _soundManager.PlaySound("multiPop", 1.5f);
        // Start the clock when all cards are face down.
        yield return Wait.Seconds(Spread + FlipTime);
        // Deal made the cards unclickable, so taps during the look at the pictures do nothing. A
        // preview ends before this point and stays unclickable.
        foreach (var card in cards)
            card.clickable = true;
    }

    private void Deal()
    {
        _grid.Init(_gameConfig.columns, _gameConfig.rows);
        remainingPairs = _gameConfig.Cells / 2;
        var collection = _cards.Collection<CardCollection>(_gameConfig.Cells - 1);
        foreach (var value in DealtPairs.Make(_gameConfig.Cells, collection.size, MG_Random))
        {
            var card = _cards.Deal(_grid.Node, collection, value);
            card.backColor = _gameConfig.backColor;
            card.backPicture.Node.Angle = MG_AnimRNG.Range(-8f, 8f);
            // The flag stands for face down: a dealt card shows its back, and flip(true) turns its
            // picture up.
            card.flipped = true;
            card.clickable = false;
            card.NotifyOnClick(TurnCard);
        }
    }

    private void TurnAll(bool faceUp, float delay)
    {
        for (var i = 0; i < cards.Count; i++)
        {
            var card = cards[i];
            // The random part is less than one card's share of Spread, so the cards start in order
            // but not evenly. With 12 cards, card 6 starts 0.165 to 0.1925 seconds after the
            // delay.
            CallLater(() => card.flip(faceUp), delay + (MG_AnimRNG.Range(0f, 1f) + i) / cards.Count * Spread);
        }
    }

    private void TurnCard(MG_card card)
    {
        // The open card must be ignored, because its index equals its own and a second tap on it
        // would count as a pair.
        if (!MG_playing || card == prevCard || waitingForCardFlip)
            return;
        card.flip(true);
        if (prevCard == null)
        {
            _grid.Settle();
            prevCard = card;
            return;
        }
        // After a pair the next card can turn at once; after a mistake the player waits.
        waitingForCardFlip = prevCard.index != card.index;
        // Both cards are passed on before prevCard is cleared. After a pair it is cleared at once,
        // after a mistake only at the end of Mismatch.
        Run(waitingForCardFlip ? Mismatch(prevCard, card) : Match(prevCard, card));
        if (!waitingForCardFlip)
            prevCard = null;
    }

    private IEnumerator<Wait> Mismatch(MG_card first, MG_card second)
    {
        // The second card must have turned over before it is judged, or the player would not see
        // its picture.
        yield return Wait.Seconds(FlipTime);
        _soundManager.PlaySound(MiniGameSoundId.WrongAnswer);
        _grid.Raise(first.Node, second.Node);
        foreach (var (pointer, card) in answerPointers.Zip([first, second]))
            pointer.ShowMistake(card.Node);
        MG_wrongAnswerShake(first.Node, 20);
        yield return Wait.Seconds(0.1f);
        MG_wrongAnswerShake(second.Node, 20);
        yield return Wait.Seconds(0.5f);
        foreach (var pointer in answerPointers)
            pointer.Hide(this);
        second.flip(false);
        _soundManager.PlaySound(MiniGameSoundId.Shfff);
        first.flip(false);
        // The mistake is counted and the turn is released only after both cards were told to turn
        // back, so that no new turn can start with them open.
        _badMatchCount++;
        prevCard = null;
        waitingForCardFlip = false;
    }

    private IEnumerator<Wait> Match(MG_card first, MG_card second)
    {
        // Found cards stay face up and must not start another turn.
        first.clickable = second.clickable = false;
        // The player may find another pair during the effects of this one.
        var isLast = --remainingPairs == 0;
        // The time for a pair runs from the pair before it, and for the first pair from 0. Count
        // and time are reset right here, before any wait, so that a pair found during the effects
        // is scored on its own.
        var now = _gridTimer.CurrentTime;
        var points = _gameConfig.PairPoints(now - _lastMatchTime, _badMatchCount);
        (_badMatchCount, _lastMatchTime) = (0, now);
        ScoreEarned += points;
        if (isLast)
        {
            // Play and clock stop before the first wait, so the effects of the last pair cost no
            // time bonus. The bonus is held in MG_pointsToCome until its own effect starts.
            MG_playing = false;
            _gridTimer.StopTimer();
            MG_pointsToCome = _gameConfig.TimeBonus(now);
        }
        // Let the second card turn over before the sound.
        yield return Wait.Seconds(FlipTime);
        // The first pair has pitch step 0. The count is read after the wait, so it includes a pair
        // found in the meantime.
        _soundManager.PlaySound(MiniGameSoundId.CorrectAnswer, MG_risingPitch(MG_achieved.Right - 1));
        _grid.Raise(first.Node, second.Node);
        foreach (var (pointer, card) in answerPointers.Zip([first, second]))
        {
            pointer.Show(card.Node, null);
            pointer.Hide(this, 0.3f, 0.2f);
            particlesBurst.AnimateParticleFX(card.Node, 0, 0.4f, cards[0].Node.Box.CurrentSize.X / 2, true);
            MG_pulseClickedButton(card.Node, 0.2f, 0.2f, false);
        }
        // The points start at the card's upper edge, so that its picture stays visible.
        var edge = second.Node.ToWorld(new(0, second.Node.Box.Area.Top));
        // The points of the last pair leave room for the bonus in the middle.
        var rise =
            !isLast ? 70
            : edge.Y > _grid.Node.WorldPosition.Y ? 170
            : -170;
        PointsManager?.GetPooledObject()?.SetPointsValue(points).SetStartPositionWorldSpace(edge).SetMoveDistance(new(0, rise)).Animate();
        if (!isLast)
            yield break;

        yield return Wait.Seconds(0.3f);
        var bonus = MG_pointsToCome;
        MG_land(bonus);
        if (PointsManager?.GetPooledObject(PointsDisplayManager.LabeledVfxKey) is LabeledPointsVfx effect)
        {
            var shown = effect.SetLabel("Bonus score").SetPointsValue(bonus).SetStartPositionWorldSpace(_grid.Node.WorldPosition).Animate();
            yield return Wait.Seconds(shown.Length);
        }
        // Set last, so that the bonus has been shown before the game counts as completed.
        _gameIsCompleted = true;
    }

    /// <summary>All cards change, so that none is a hint.</summary>
    protected override void MG_hurry(bool late)
    {
        foreach (var card in cards)
            card.backPicture.Key = late ? Awake : Asleep;
    }

    protected override void MG_rest(bool timeIsUp)
    {
        // Only face-up cards hop. They are numbered after the filter, so the wave has no gaps
        // where cards lie face down: the third open card starts after 0.1 seconds.
        foreach (var (place, card) in cards.Where(card => !card.flipped).Index())
            card.Node.Hop(delay: 0.05f * place);
    }
}
