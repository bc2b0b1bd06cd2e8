/*
 * Runs a memory game in which the player says for each new card whether it equals the one before.
 * MG_startGame builds the deck, shows a first card until the go button or a time limit ends the
 * look, and sends it away. From then on MG_prepareQuestion takes a card from _deal and has
 * DealDeck turn it over, and MG_showVerdict reacts to the answer and sends the card off. Two card
 * objects serve the whole game by changing their index. SendAway sets _isAnimating and DealDeck
 * clears it, so taps in between are ignored.
 */
using System.Numerics;

namespace Velmora;

/// <summary>Cards follow each other: is each the same as the one before?</summary>
public sealed class MG_cardMemory : TapAnswerController<MG_cardMemory.ModData>, IPlaysOn
{
    private const float LookTime = 2,
        AwayTime = 0.2f,
        LessonTime = 0.7f;

    /// <summary>Height from which the deck comes down.</summary>
    private const float StartHeight = 900;

    /// <summary>Number of cards of the deck that can be seen. The others are hidden behind the last one.</summary>
    private const int VisibleCards = 5;

    public interface IModData : IBackgroundModData, IGameOptions
    {
        IModCardCollection? modCardCollection { get; set; }
        Rgba cardBackColor { get; set; }
    }

    public sealed class ModData : QuestionGameConfig, IModData
    {
        public IModCardCollection? modCardCollection { get; set; }
        public Gradient gradient { get; set; } = new("#0CCCAD", "#00548E");
        public Rgba cardBackColor { get; set; } = "#EF8E86";

        public override void Clamp()
        {
            questions = Math.Max(questions, 1);
            base.Clamp();
        }
    }

    internal Node cardParent = null!,
        cardBackTemplateSPT = null!;

    /// <summary>After a mistake these show the previous card and whether it was the same.</summary>
    internal Node before = null!;
    internal SignDisc sign = null!;
    internal Label question = null!;

    /// <summary>Sits on the deck and moves down with its last cards.</summary>
    internal Spectator cat = null!;
    internal RaisedButton goButton = null!,
        yesButton = null!,
        noButton = null!;
    internal Rgba _defaultCardBackColor;

    /// <summary>Distance by which each card of the deck is above the one before it, as a share of the card's width.</summary>
    internal float _relativeCardOverlap;

    private readonly List<Node> _dummyCards = [];
    /// <summary>
    /// Place of the cat on an empty deck, read once on waking. Later places are offsets from it, so
    /// they don't add up.
    /// </summary>
    private Vector2 _catSeat;
    private GameCards _cards = null!;
    private RepeatedCards _deal = null!;
    private MG_card _card = null!,
        _before = null!;
    private bool _isAnimating,
        _started;

    public override string MgKey => "cardmemory";

    /// <summary>The right answer to the current question.</summary>
    internal RaisedButton Solution => _deal.Same ? yesButton : noButton;

    protected override void MG_awake()
    {
        _catSeat = cat.Node.Box.Place;
        goButton.Clicked += () => _started = true;
        foreach (var button in new[] { yesButton, noButton })
        {
            button.Clicked += () =>
            {
                if (!_isAnimating)
                    MG_answer(button.Node);
            };
        }
    }

    protected override void MG_initGame()
    {
        MG_tutorialText = "Compare to\nthe previous Card!";
        MG_defaultAnimationForCorrectAnswer = false;
        // At 0.1 s this is shorter than the AwayTime of 0.2 s, so a card may still be leaving when
        // its successor is due; MG_prepareQuestion completes that movement.
        MgCorrectAnswerDelay = MgMarkFading = 0.1f;
        // Must outlast the explanation, which ends after LessonTime + AwayTime = 0.9 s.
        MgWrongAnswerDelay = 1.2f;
        MgBurstRadius = 80;
        _cards = new(_mgCardCollectionManager, _mgCardFactory, this);
        ShowButtons(begun: false);
    }

    private void ShowButtons(bool begun)
    {
        before.On = sign.Node.On = false;
        goButton.Node.On = !begun;
        yesButton.Node.On = noButton.Node.On = begun;
        question.Text = begun ? "Same again?" : "Remember!";
    }

    protected override Task PreloadAssetsRoutine() => _cards.Load(_gameConfig.modCardCollection, 4);

    protected override IEnumerator<Wait> MG_startGame()
    {
        var collection = _cards.Collection<ImageCardCollection>(2);
        // Needs at least two different cards: with one, RepeatedCards.Next would search forever
        // for a different card.
        _deal = new(collection.size, MG_Random);
        BuildDeck();
        _card = _cards.Deal(cardParent, collection, _deal.First());
        _card.clickable = false;
        _card.Node.Box.Stretch();
        // Starts as a copy of the first card and stays hidden with its parent until a mistake.
        _before = _cards.Deal(before, collection, _card.index);
        _before.clickable = false;
        _before.Node.Box.Stretch();
        DealDeck(0);
        var end = App.Clock.Time + LookTime;
        while (!_started && App.Clock.Time < end)
            yield return Wait.Frame;
        _soundManager.PlaySound(MiniGameSoundId.Ready);
        ShowButtons(begun: true);
        // The first card has no question, so it leaves like a correctly answered one, without an
        // explanation.
        SendAway(isCorrect: true);
    }

    private void BuildDeck()
    {
        // A fully transparent colour counts as not chosen and gives the default.
        var color = _gameConfig.cardBackColor is { A: > 0 } chosen ? chosen : _defaultCardBackColor;
        // Makes one back more than there are questions, because the first card is only to be
        // remembered: 10 questions need 11 backs.
        for (var i = 0; i <= _gameConfig.questions; i++)
        {
            var back = cardBackTemplateSPT.Clone(cardParent);
            // Puts each new back behind the earlier ones, so that _dummyCards[0] is on top and the
            // list runs in dealing order.
            back.Index = 0;
            back.FindChild<SpritePicture>(true)!.Color = color;
            back.Position = new(0, StartHeight);
            back.On = true;
            _dummyCards.Add(back);
        }
        cat.Node.Box.Place = _catSeat + new Vector2(0, StartHeight);
    }

    protected override void MG_prepareQuestion(int i)
    {
        // Ends a departure that is still running. Otherwise its Return could reset the card after
        // the new one has been dealt.
        Tweens.Complete(_card.Node);
        before.On = sign.Node.On = false;
        // Save the old index before drawing the next card, or the explanation after a mistake
        // would show the current card twice.
        _before.index = _card.index;
        _card.index = _deal.Next();
        // Solution reads _deal.Same, so this has to follow _deal.Next().
        _correctBT = Solution.Node;
        foreach (var button in new[] { yesButton, noButton })
            button.Node.ScaleTo(1, 0.2f).From(default).Ease(GameBoard.Appearing);
        // Card 0 was used up by the start, so question i turns over card i + 1.
        DealDeck(i + 1);
    }

    /// <summary>Moves the deck up by one card and turns over its top card.</summary>
    private void DealDeck(int used)
    {
        var duration = used == 0 ? 0.5f : 0.3f;
        var step = _relativeCardOverlap * cardParent.Box.CurrentSize.X;
        for (var i = 0; i < _dummyCards.Count; i++)
        {
            // Place 0 is the card being turned over, and negative places are already used. With
            // used = 3, card 5 is at place 2.
            var (back, place) = (_dummyCards[i], i - used);
            back.On = place is >= 0 and <= VisibleCards;
            if (place < 0)
                continue;
            // Only the first deal is staggered: place 3 starts after 0.5 * 3 / 10 = 0.15 s. Hidden
            // cards share the delay of the last visible place.
            var delay = used == 0 ? duration * Math.Min(place, VisibleCards) / 10 : 0;
            var pitch = used == 0 ? 1 + (float)place / _dummyCards.Count : 1;
            var move = back.MoveTo(new(0, Math.Min(place, VisibleCards) * step), duration).Delay(delay);
            if (place == 0 || used == 0 && place <= VisibleCards)
                move.OnStart(() => _soundManager.PlaySound(MiniGameSoundId.Shfff, pitch));
            if (place == 0)
                back.FlipTo(90, duration / 2);
        }
        // Cards left under the cat, up to the visible ones. With 11 cards the cat stays 5 steps up
        // until used = 5; at used = 8 it is 2 steps up, and on the last card it is on its seat.
        var below = Math.Clamp(_dummyCards.Count - 1 - used, 0, VisibleCards);
        cat.Node.PlaceTo(_catSeat + new Vector2(0, below * step), duration).Delay(used == 0 ? duration * VisibleCards / 10 : 0);
        // The face starts edge-on and waits for half the duration while the back turns to 90
        // degrees, so the two look like one card turning over.
        _card.Node.TurnY = -90;
        _card
            .Node.FlipTo(0, duration / 2)
            .Delay(duration / 2)
            .OnStart(() =>
            {
                // Answers count from the moment the face begins to turn, not from the end of the
                // movement.
                _isAnimating = false;
                _soundManager.PlaySound("flipCard");
            });
    }

    protected override void MG_showVerdict(bool isCorrect)
    {
        base.MG_showVerdict(isCorrect);
        if (isCorrect)
        {
            cat.Cheer();
        }
        else
        {
            cat.Pity();
            ShowBefore();
        }
        SendAway(isCorrect);
    }

    private void ShowBefore()
    {
        before.On = sign.Node.On = true;
        // _deal still describes the question just answered, as the next card is drawn only in
        // MG_prepareQuestion.
        sign.Show(_deal.Same ? OperatorSign.Equal : OperatorSign.Unequal, Look.Ink);
        foreach (var node in (ReadOnlySpan<Node>)[before, sign.Node])
        {
            node.ScaleTo(1, AwayTime).From(default).Ease(Ease.OutBack);
            // Remove it before the next question: it is not the card to remember.
            node.ScaleTo(0, AwayTime).Delay(LessonTime);
        }
    }

    private void SendAway(bool isCorrect)
    {
        _isAnimating = true;
        // Read now, because Return runs later, when the question may have changed.
        var (card, stays) = (_card.Node, MG_isLastQuestion);
        if (isCorrect)
        {
            card.SpinTo(-5, AwayTime);
            card.MoveXTo(Node.Box.CurrentSize.X, AwayTime).OnEnd(Return);
        }
        else
        {
            // The card stays in view during the explanation.
            card.MoveYTo(-300, AwayTime).Delay(LessonTime).OnEnd(Return);
            TweenExtensions.Value(card, () => card.TurnX, turn => card.TurnX = turn, 90, AwayTime).Delay(LessonTime);
        }

        void Return()
        {
            // Back on the deck, but edge-on and thus invisible until DealDeck turns it. After the
            // last question no deal follows, so the card is turned face up again.
            card.Position = default;
            (card.Angle, card.TurnX, card.TurnY) = (0, 0, 90);
            if (stays)
                card.FlipTo(0, AwayTime);
        }
    }

    void IPlaysOn.PlayOn()
    {
        if (MG_waitForAnswer && !_isAnimating)
            MG_answer(Solution.Node);
    }

    protected override void MG_hurry(bool late)
    {
        foreach (var back in _dummyCards)
            back.Rock(late, 1);
        cat.Hurry(late);
    }
}
