/*
 * Runs questions in which a stack of cards is sorted to two sides with two buttons.
 * MG_prepareQuestion makes a new SortingStack, shows its two samples and drops one card for each
 * entry of Sides. clickHandler compares the tapped button with the one for _currentIndex, throws a
 * correct card onto its pile and lets the rest fall by one place. A mistake or an empty stack ends
 * the wait for an answer, and MG_processAnswer then judges by whether the stack is complete.
 */
using System.Numerics;

namespace Velmora;

/// <summary>Sort a stack of cards from the bottom up: throw each card to the sample that it matches.</summary>
public sealed class MG_SpeedSort : MiniGameController<MG_SpeedSort.SpeedSortConfig>
{
    private const int MaxCards = 40;
    private const float FallTime = 0.15f,
        SinkTime = 0.25f;

    public interface IModData : IThemeModData, IGameOptions;

    public sealed class SpeedSortConfig : ThemeGameConfig, IModData
    {
        public SpeedSortConfig() => gradient = new("#32BED2", "#1877F2");

        public override void Clamp()
        {
            // The base limits its own settings first. Here x is the number of cards in a question.
            base.Clamp();
            x = Math.Clamp(x, 1, MaxCards);
        }
    }

    /// <summary>The left and the right button.</summary>
    internal RaisedButton[] answerButtons = [];
    internal Node[] sampleCards = [],
        sampleFaces = [],
        piles = [];
    internal Node cardsGRP = null!,
        nextMark = null!,
        cardTemplate = null!;
    internal Area crashArea;
    internal AnswerPointerWG answerPointer = null!;
    internal ParticlesBurst particlesBurst = null!;

    /// <summary>Maximum height of a pile.</summary>
    internal float pileRoom;

    /// <summary>
    /// Holds the cards of the current question from the bottom up, in the order of Sides. Sorted
    /// cards stay in the list after they move to a pile.
    /// </summary>
    private readonly List<Node> _cards = [];
    /// <summary>
    /// Cards on the left and the right pile, which set the height of the next card there.
    /// </summary>
    private readonly int[] _piled = new int[2];
    private GameItems _items = null!;
    private SortingStack _stack = null!;
    private int _currentIndex;
    private double _dealtAt;
    private float offset_y,
        _pileStep;

    public override string MgKey => "speedsort";

    /// <summary>
    /// The index is then past the last side, so Next may be read only while this is false.
    /// </summary>
    private bool completedStack => _currentIndex == _stack.Sides.Length;

    /// <summary>The right button for the next card.</summary>
    internal RaisedButton Next => answerButtons[_stack.Sides[_currentIndex]];

    protected override void MG_awake()
    {
        for (var side = 0; side < 2; side++)
        {
            // Both handlers would share the loop variable and see 2 after the loop, so each needs
            // its own copy.
            var answer = side;
            answerButtons[side].Clicked += () => clickHandler(answer);
        }
    }

    /// <summary>
    /// Two items are the minimum, because the left and the right sample must differ.
    /// </summary>
    protected override async Task PreloadAssetsRoutine() =>
        _items = await GameItems.Load(_assetManager, Ground.Node, _gameConfig.backgroundInfo, _gameConfig.collectionInfo, atLeast: 2);

    protected override void MG_initGame()
    {
        MG_tutorialText = "Sort the fruits!\nTip: use both thumbs";
        MG_defaultAnimationForCorrectAnswer = false;
        MgCorrectAnswerDelay = 0.15f;
        MgWrongAnswerDelay = 1;
        offset_y = cardTemplate.Box.Size.Y * 1.1f;
        // The sides are dealt alternately before they are mixed, so the larger pile gets half the
        // cards, rounded up: 5 of 9. A step is never larger than the gap in the stack. With a
        // pileRoom of 760 and 40 cards it is 760 / 20 = 38.
        _pileStep = MathF.Min(offset_y, pileRoom / ((_gameConfig.x + 1) / 2));
    }

    protected override void MG_prepareQuestion(int i)
    {
        _stack = SortingStack.Make(_gameConfig.x, _items.Count, MG_Random);
        _currentIndex = _piled[0] = _piled[1] = 0;
        _dealtAt = App.Clock.Time;
        // The old cards sink behind the buttons while the next ones come down.
        foreach (var card in _cards)
            card.MoveYTo(card.Position.Y - Node.Box.Size.Y, SinkTime).Ease(Ease.InQuad).OnEnd(card.Destroy);
        // Only the list is emptied here. The old cards, sorted ones included, destroy themselves
        // when they have sunk.
        _cards.Clear();
        for (var side = 0; side < 2; side++)
        {
            answerButtons[side].Node.Scale = Vector2.One;
            _ = _items.Show(sampleFaces[side], Item(side), card: false);
            sampleCards[side].ScaleTo(1, 0.2f).From(new(0.6f)).Ease(Ease.OutBack);
        }
        for (var n = 0; n < _stack.Sides.Length; n++)
        {
            var card = cardTemplate.Clone(cardsGRP);
            card.On = true;
            // Lower cards are above higher ones, and all are above the mark.
            card.Index = 1;
            card.Position = new(0, 1000);
            _ = _items.Show(card.Find("Item")!, Item(_stack.Sides[n]), card: false);
            // Each card starts 0.02 seconds after the one below it, so the stack builds up from
            // the bottom. The last of 40 cards lands after 0.98 seconds.
            card.MoveYTo(offset_y * n, 0.2f).Ease(Ease.OutSine).Delay(0.02f * n);
            _cards.Add(card);
        }
        nextMark.On = true;

        int Item(int side) => side == 0 ? _stack.Left : _stack.Right;
    }

    private void clickHandler(int answer)
    {
        // Taps that come sooner than UnseenTime after the deal are ignored, because the player
        // cannot have seen the new cards yet.
        if (!MG_waitForAnswer || !MG_playing || completedStack || App.Clock.Time - _dealtAt < UnseenTime)
            return;
        // A quick player taps while cards are still moving. Their moves are finished first, so
        // that the new ones start from the right places and do not compete with the old ones.
        foreach (var card in _cards)
            Tweens.Complete(card);
        var solution = Next.Node;
        var isCorrect = solution == answerButtons[answer].Node;
        answerPointer.Show(solution, answerButtons[answer].Node);
        answerPointer.Hide(this, isCorrect ? 0.2f : 0.8f, 0.1f);
        _soundManager.PlaySound(MiniGameSoundId.Shfff, isCorrect ? MG_risingPitch(_currentIndex) : 1);
        // The index stays on the wrongly sorted card, so the stack remains incomplete and
        // MG_processAnswer reports a mistake.
        if (!isCorrect)
        {
            MG_wrongAnswerShake(answerButtons[answer].Node, 20);
            MG_waitForAnswer = false;
            return;
        }
        MG_pulseClickedButton(answerButtons[answer].Node, 0.2f, 0.2f, false);
        animateCardToStack(answer, _cards[_currentIndex]);
        // The index rises after the thrown card was taken and before the others move. The next
        // card therefore falls to height 0 and the one above it to offset_y.
        _currentIndex++;
        for (var i = _currentIndex; i < _cards.Count; i++)
            _cards[i].MoveYTo(offset_y * (i - _currentIndex), FallTime).Ease(Ease.OutBounce);
        if (completedStack)
            MG_waitForAnswer = false;
    }

    private void animateCardToStack(int side, Node card)
    {
        _piled[side]++;
        // The parent must change first, because the moves below are measured from the pile. The
        // card keeps its place on the screen.
        card.SetParent(piles[side], Keep.Place);
        card.MoveYTo(card.Position.Y - 100, 0.05f);
        // Waits for the short dip to end. The count was already raised, so the first card lies one
        // step above the pile's origin.
        card.MoveTo(new(0, _pileStep * _piled[side]), 0.15f).Delay(0.05f);
        card.SpinTo(0, FallTime).From(side == 0 ? 11 : -11).Delay(0.05f);
    }

    protected override bool MG_processAnswer()
    {
        nextMark.On = false;
        if (!completedStack)
        {
            // Cards that were already sorted stay on their piles. Only the wrong card and those
            // above it fall.
            for (var i = _currentIndex; i < _cards.Count; i++)
                animateFailure(_cards[i]);
            return false;
        }
        foreach (var sample in sampleCards)
            sample.PunchScale(0.15f, 0.3f, 1, 0);
        particlesBurst.AnimateParticleFX(cardsGRP, 0, 0.3f, 100, true);
        return true;
    }

    /// <summary>Lets the wrongly sorted card fall.</summary>
    private void animateFailure(Node card)
    {
        // The same number is used as the place and as the angle, so a card that slides farther to
        // a side also turns farther.
        var x = MG_AnimRNG.Range(-crashArea.Width / 2, crashArea.Width / 2);
        card.MoveYTo(crashArea.Y, 0.5f).Ease(Ease.OutBounce);
        card.MoveXTo(x, 0.3f).Ease(Ease.OutQuart).Delay(0.2f);
        card.SpinTo(x, 0.3f).Ease(Ease.OutQuart).Delay(0.2f);
    }

    protected override void MG_hurry(bool late) => cardsGRP.Rock(late, 2);

    protected override void MG_rest(bool timeIsUp)
    {
        foreach (var pile in piles)
            pile.Hop();
    }
}
