/*
 * Shows a row of cards, drops it through a funnel and asks which card did not come out.
 * MG_initGame creates _cards, which PreloadAssetsRoutine needs to load a collection and fix the
 * row length for the whole game. For each question MG_prepareQuestion draws a FunnelCards and runs
 * Display, which deals the row, waits, lets each card fall and deals the answers. A tap on an
 * answer goes to MG_answer with the card's node, and _correctBT holds the right one.
 * MG_showVerdict finally puts the missing card where the coin was.
 */
using System.Numerics;

namespace Velmora;

/// <summary>A row of cards falls through a funnel, and one of them is missing afterwards: which one?</summary>
public sealed class MG_funnel : TapAnswerController<MG_funnel.FunnelConfig>
{
    private const int FewestCards = 3,
        MaxCards = 8,
        Letters = 26;

    /// <summary>Minimum seconds for a question. Showing the row, its fall and the appearance of the answers take part of them.</summary>
    private const int ShortestTimer = 7;

    private static readonly BoxStyle GapStyle = new()
    {
        Fill = Look.Ink.WithAlpha(0.25f),
        Border = 6,
        BorderColor = Look.Cream.WithAlpha(0.8f),
        Dashed = true,
        Corner = 44,
    };

    /// <summary>
    /// AnswersAfter is twice FallTime: the answers start to grow when the cards have gone in and
    /// come out again. After the full look they stand at 3 + 0.6 + 0.5 = 4.1 seconds, which leaves
    /// 2.9 of the shortest timer.
    /// </summary>
    private const float LookTime = 3,
        FallTime = 0.3f,
        GrowTime = 0.5f,
        AnswersAfter = 0.6f,
        Spread = 0.5f;

    public interface IModData : IBackgroundModData, IGameOptions
    {
        IModCardCollection? modCardCollection { get; set; }
    }

    public sealed class FunnelConfig : QuestionGameConfig, IModData
    {
        public IModCardCollection? modCardCollection { get; set; }
        public Gradient gradient { get; set; } = new("#00CB72", "#FFD853");
        public Rgba funnelColor = "#8192FF";

        /// <summary>Number of cards in the row, and of answers.</summary>
        public int cardCount = 3;

        public override void Clamp()
        {
            questions = Math.Max(questions, 1);
            base.Clamp();
            timer = Math.Max(timer, ShortestTimer);
            cardCount = Math.Clamp(cardCount, 2, MaxCards);
        }
    }

    internal FunnelRow _beforeFunnelParent = null!,
        _afterFunnelParent = null!,
        _buttonsGrid = null!;
    internal Node funnelGO = null!,
        mouth = null!,
        spout = null!,
        coin = null!;
    internal Spectator face = null!;
    internal ClickReaction clickToAdvanceBT = null!;
    internal SpritePicture[] _funnelPieces = [];

    private readonly List<MG_card> _beforeCards = [],
        buttons = [];
    private GameCards _cards = null!;
    private ICardCollection _collection = null!;
    private FunnelCards _question = null!;
    private Routine? _display;
    private int _cardCount;
    /// <summary>
    /// True while Display lets the player look at the row. A tap clears it and so ends the wait
    /// before LookTime is over.
    /// </summary>
    private bool waitForTimeoutOrClick;

    public override string MgKey => "funnel";

    /// <summary>
    /// The empty place in the lower row: 1 for three cards, 2 for four. It does not depend on where
    /// the missing card was, so it gives no hint.
    /// </summary>
    private int Gap => _cardCount / 2;

    internal IEnumerable<MG_card> Others => buttons.Where(card => card != Missing);

    /// <summary>
    /// Looks among the answers only, so it is null until Display has dealt them.
    /// </summary>
    internal MG_card? Missing => buttons.Find(card => card.index == _question.Missing);

    protected override void MG_awake() => clickToAdvanceBT.Clicked += () => waitForTimeoutOrClick = false;

    protected override void MG_initGame()
    {
        MG_tutorialText = "Find the missing piece";
        MG_defaultAnimationForCorrectAnswer = false;
        MgCorrectAnswerDelay = 0.4f;
        MgWrongAnswerDelay = 1;
        MgBurstRadius = 80;
        foreach (var piece in _funnelPieces)
            piece.Color = _gameConfig.funnelColor;
        _cards = new(_mgCardCollectionManager, _mgCardFactory, this);
    }

    protected override async Task PreloadAssetsRoutine()
    {
        // The row becomes shorter if the collection has few cards.
        await _cards.Load(_gameConfig.modCardCollection, FunnelCards.Needed(Math.Min(FewestCards, _gameConfig.cardCount)));
        // FunnelCards.Make draws until it has enough different cards and would not end with too
        // few. A collection of 6 therefore cuts a row of 5 to 3, which needs 5 cards. If none was
        // chosen, the configured count stands.
        _cardCount = Math.Min(_gameConfig.cardCount, FunnelCards.Enough(_cards.Chosen?.size ?? int.MaxValue));
        foreach (var row in (ReadOnlySpan<FunnelRow>)[_beforeFunnelParent, _afterFunnelParent, _buttonsGrid])
            row.Init(_cardCount);
        // The row length no longer changes after this, so the gap is styled and the coin put into
        // it only once.
        _afterFunnelParent[Gap].Get<Box>()!.Style = GapStyle;
        coin.SetParent(_afterFunnelParent[Gap], Keep.Local);
        coin.Position = Vector2.Zero;
    }

    protected override void MG_prepareQuestion(int i)
    {
        // After a timeout the cards of the last question may still be moving.
        _display?.Stop();
        _cards.Clear();
        _beforeCards.Clear();
        buttons.Clear();
        coin.On = false;
        _collection = _cards.Collection<CardCollection>(FunnelCards.Needed(_cardCount));
        // For the alphabet, card numbers are drawn from the 26 letters and not from the size of
        // the collection.
        var size = _collection is AlphabetCardCollection ? Letters : _collection.size;
        _question = FunnelCards.Make(_cardCount, size, MG_Random);
        _display = Run(Display());
    }

    private IEnumerator<Wait> Display()
    {
        for (var i = 0; i < _question.Row.Count; i++)
        {
            var card = Deal(_beforeFunnelParent[i], _question.Row[i]);
            card.scaleReveal(1, 0, Spread * i / _question.Row.Count);
            _beforeCards.Add(card);
        }
        waitForTimeoutOrClick = true;
        clickToAdvanceBT.Node.On = true;
        // Checks the flag each frame, so a tap ends the look at once.
        for (var shown = 0f; shown < LookTime && waitForTimeoutOrClick; shown += App.Clock.Delta)
            yield return Wait.Frame;
        clickToAdvanceBT.Node.On = false;

        var place = 0;
        foreach (var card in _beforeCards)
        {
            // The cards keep their order but skip the gap. With four places and the gap at 2, the
            // three others go to 0, 1 and 3: once place has reached the gap, it is raised before
            // use.
            if (card.index == _question.Missing)
                Fall(card, null);
            else
                Fall(card, _afterFunnelParent[place < Gap ? place++ : ++place]);
        }
        // A coin takes the place of the missing card.
        coin.On = true;
        // Waits until the cards are inside the funnel, then grows from nothing while they come
        // out.
        coin.ScaleTo(1, FallTime).From(default).Ease(Ease.OutBack).Delay(FallTime);
        CallLater(face.Nod, FallTime);
        for (var i = 0; i < _question.Answers.Count; i++)
        {
            var card = Deal(_buttonsGrid[i], _question.Answers[i]);
            card.clickable = true;
            card.NotifyOnClick(tapped => MG_answer(tapped.Node));
            card.Node.ScaleTo(1, GrowTime).From(default).Ease(GameBoard.Appearing).Delay(AnswersAfter);
            buttons.Add(card);
        }
        // The answers contain the missing card by construction, so it is found here. This must
        // come after the loop that fills buttons.
        _correctBT = Missing!.Node;
    }

    private MG_card Deal(Node place, int index)
    {
        var card = _cards.Deal(place, _collection, index);
        card.Node.StretchToParent();
        card.Node.On = true;
        card.clickable = false;
        return card;
    }

    /// <summary>Drops the card into the funnel. It comes out at `place`, or disappears if that is null.</summary>
    private void Fall(MG_card card, Node? place)
    {
        var node = card.Node;
        // After an early tap the card may still be growing into view, and that tween would work
        // against the shrinking.
        Tweens.KillAll(node);
        node.MoveWorldTo(mouth.WorldPosition, FallTime).Ease(Ease.InQuart);
        node.ScaleTo(0, FallTime)
            .Ease(Ease.InQuart)
            .OnEnd(() =>
            {
                node.On = place != null;
                if (place == null)
                    return;
                _soundManager.PlaySound(MiniGameSoundId.Shfff);
                // The card changes its parent while its scale is zero. Its position is set to the
                // spout only after the stretching, which would otherwise move it, and the move to
                // zero then ends in the new place.
                node.SetParent(place, Keep.Local);
                node.StretchToParent();
                node.WorldPosition = spout.WorldPosition;
                node.MoveTo(Vector2.Zero, FallTime).Ease(Ease.OutQuart);
                node.ScaleTo(1, FallTime).Ease(Ease.OutQuart);
            });
    }

    protected override void MG_showVerdict(bool isCorrect)
    {
        base.MG_showVerdict(isCorrect);
        face.React(isCorrect);
        // The answer is set at the end of Display. Without one there is nothing to reveal and the
        // coin stays as it is.
        if (_correctBT == null)
            return;
        // The coin turns over and shows the missing card.
        coin.On = false;
        var found = Deal(_afterFunnelParent[Gap], _question.Missing);
        // Grows in width only, from a thin upright line, which looks like the other side of the
        // turning coin.
        found.Node.ScaleTo(1, 0.2f).From(new Vector2(0, 1)).Ease(Ease.OutBack);
    }

    protected override void MG_hurry(bool late) => funnelGO.Rock(late, 2);

    /// <summary>
    /// Moves the places and not the cards, so that whatever lies in the gap hops along.
    /// </summary>
    protected override void MG_rest(bool timeIsUp)
    {
        for (var i = 0; i < _cardCount; i++)
            _afterFunnelParent[i].Hop(delay: 0.05f * i);
    }
}
