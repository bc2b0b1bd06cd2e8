/*
 * Runs a game in which a grid of cards holds one pair, and the first tap decides the question.
 * `MG_prepareQuestion` brings the grid back, deals the cards from `HiddenPair` and remembers the
 * pair's value in `duplicatedIndex`. `Answer` stores the tapped card and clears
 * `MG_waitForAnswer`; `MG_processAnswer` compares that card with the pair, points at both its
 * cards and lets the grid slide away. `MG_initGame` has to run before `PreloadAssetsRoutine`,
 * because it creates `_cards`.
 */
using System.Numerics;

namespace Velmora;

/// <summary>Two of the cards are equal: tap one of them.</summary>
public sealed class MG_pairFinder : MiniGameController<MG_pairFinder.PairFinderConfig>
{
    private const int MaxColumns = 6,
        MaxRows = 8;
    private const float GrowTime = 0.34f,
        Spread = 0.33f,
        SlideTime = 0.3f;

    public interface IModData : IBackgroundModData, IGameOptions
    {
        IModCardCollection? modCardCollection { get; set; }
    }

    public sealed class PairFinderConfig : QuestionGameConfig, IModData
    {
        public IModCardCollection? modCardCollection { get; set; }
        public Gradient gradient { get; set; } = new("#0CCCAD", "#00548E");
        public int rowCount = 3;
        public int columnCount = 3;

        public int Cells => rowCount * columnCount;

        public override void Clamp()
        {
            questions = Math.Max(questions, 1);
            base.Clamp();
            // Columns come first, because the fewest rows depend on them: a single column needs 3
            // rows, more columns need 2. So at least one card lies beside the pair.
            columnCount = Math.Clamp(columnCount, 1, MaxColumns);
            rowCount = Math.Clamp(rowCount, columnCount == 1 ? 3 : 2, MaxRows);
        }
    }

    internal MG_GridSizer _gridSizer = null!;
    internal ParticlesBurst particlesBurst = null!;
    internal AnswerPointerWG[] answerPointers = [];

    private GameCards _cards = null!;
    private int duplicatedIndex;
    private MG_card? _clickedCard;
    private Vector2 _home;

    public override string MgKey => "pairfinder";

    /// <summary>Both cards of the pair.</summary>
    internal IEnumerable<MG_card> Pair => _cards.Dealt.Where(card => card.index == duplicatedIndex);

    internal IEnumerable<MG_card> Others => _cards.Dealt.Except(Pair);

    protected override void MG_initGame()
    {
        MG_tutorialText = "Find The Pair!";
        MgCorrectAnswerDelay = 0.8f;
        MgWrongAnswerDelay = 1.4f;
        MG_defaultAnimationForCorrectAnswer = false;
        _cards = new(_mgCardCollectionManager, _mgCardFactory, this);
        _gridSizer.Init(_gameConfig.columnCount, _gameConfig.rowCount);
        _home = _gridSizer.Node.Box.Place;
    }

    /// <summary>
    /// The pair uses one value twice, so 9 cells need 8 different cards.
    /// </summary>
    protected override Task PreloadAssetsRoutine() => _cards.Load(_gameConfig.modCardCollection, _gameConfig.Cells - 1);

    protected override void MG_prepareQuestion(int i)
    {
        _clickedCard = null;
        foreach (var pointer in answerPointers)
            pointer.Hide(this);
        _gridSizer.Settle();
        _cards.Clear();
        // `Leave` may still be moving the grid. Its tween has to stop first, or it would carry the
        // grid away from `_home` again.
        Tweens.KillAll(_gridSizer.Node);
        _gridSizer.Node.Box.Place = _home;
        var collection = _cards.Collection<CardCollection>(_gameConfig.Cells - 1);
        (duplicatedIndex, var values) = HiddenPair.Make(_gameConfig.Cells, collection.size, MG_Random);
        foreach (var (place, value) in values.Index())
        {
            var card = _cards.Deal(_gridSizer.Node, collection, value);
            card.NotifyOnClick(Answer);
            // Cards appear in order of place with some jitter, and start within `Spread`. Of 9
            // cards, the one at place 4 starts between 4 / 9 * 0.33 = 0.15 s and 5 / 9 * 0.33 =
            // 0.18 s.
            var delay = (MG_AnimRNG.Range(0f, 1f) + place) / values.Count * Spread;
            card.Node.ScaleTo(1, GrowTime).From(default).Ease(GameBoard.Appearing).Delay(delay);
        }
        _soundManager.PlaySound("multiPop", 1.5f);
    }

    private void Answer(MG_card card)
    {
        if (!MG_waitForAnswer)
            return;
        // Stored before the question closes, since `MG_processAnswer` judges by this card.
        _clickedCard = card;
        MG_waitForAnswer = false;
    }

    protected override bool MG_processAnswer()
    {
        // Without a tap `_clickedCard` is null, and the comparison gives false.
        var isCorrect = _clickedCard?.index == duplicatedIndex;
        foreach (var card in _cards.Dealt)
            card.clickable = false;
        // Raises two cards if the tap was right or missing, and three if it hit a wrong card.
        _gridSizer.Raise([.. _cards.Dealt.Where(card => card == _clickedCard || card.index == duplicatedIndex).Select(card => card.Node)]);
        if (!isCorrect && _clickedCard != null)
            MG_wrongAnswerShake(_clickedCard.Node, 20);
        // Fade the other cards: some are nearly as mint as the frame of the pair.
        if (!isCorrect)
        {
            foreach (var card in Others.Where(card => card != _clickedCard))
                card.Node.Get<OpacityGroup>()!.FadeTo(0.45f, 0.2f);
        }

        foreach (var (pointer, card) in answerPointers.Zip(Pair))
        {
            pointer.Show(card.Node, isCorrect ? null : _clickedCard?.Node);
            if (isCorrect)
                Celebrate(card, card == _clickedCard ? 0 : 0.07f);
            else
                card.Node.PunchScale(GameBoard.Swollen - 1, 0.6f).Delay(0.33f);
        }
        // The slide ends before the delays set in `MG_initGame` are over: at 0.4 + 0.3 = 0.7 of
        // 0.8 s after a right answer, and at 1 + 0.3 = 1.3 of 1.4 s after a wrong one. After the
        // last question the cards stay in place.
        if (!MG_isLastQuestion)
            Leave(isCorrect ? 0.4f : 1);
        return isCorrect;
    }

    /// <summary>
    /// Moves the grid to the right by the width of the controller's node; `MG_prepareQuestion` puts
    /// it back.
    /// </summary>
    private void Leave(float delay) =>
        _gridSizer
            .Node.PlaceTo(_home + new Vector2(Node.Box.CurrentSize.X, 0), SlideTime)
            .Ease(Ease.Back(1))
            .Delay(delay)
            .OnStart(() => _soundManager.PlaySound("toss"));

    protected override void MG_rest(bool timeIsUp) => Leave(0);

    private void Celebrate(MG_card card, float delay)
    {
        particlesBurst.AnimateParticleFX(card.Node, delay, 0.3f, card.Node.Box.CurrentSize.X / 2, true);
        card.Node.TurnTo(card == _clickedCard ? 3 : -3, 0.1f).Delay(delay);
        // Shrinking waits 0.1 s, until the small turn is finished.
        card.Node.ScaleTo(0, 0.33f).Ease(Ease.InBack).Delay(delay + 0.1f);
    }

    protected override void MG_hurry(bool late)
    {
        foreach (var card in _cards.Dealt)
            card.Node.Rock(late, 2);
    }
}
