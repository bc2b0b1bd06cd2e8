/*
 * Runs the game of finding the card without a twin. MG_initGame sets up the two grids and the card
 * store, which PreloadAssetsRoutine needs to load the pictures. MG_prepareQuestion then deals the
 * cards, remembering the picture of the single one and the angle of each card. A tap goes through
 * Answer to the base controller, and MG_showVerdict lights up the single card and brings in its
 * twin.
 */
using System.Numerics;

namespace Velmora;

/// <summary>Every card but one is there twice: tap the single one.</summary>
public sealed class MG_unique : TapAnswerController<MG_unique.UniqueConfig>
{
    private const int MaxColumns = 5,
        MaxRows = 6;
    private const float GrowTime = 0.34f,
        Spread = 0.33f,
        TwinDelay = 0.07f;

    /// <summary>Largest angle of a card in the last question, in degrees.</summary>
    private const float MaxCrooked = 13;

    public interface IModData : IBackgroundModData, IGameOptions
    {
        IModCardCollection? modCardCollection { get; set; }
    }

    public sealed class UniqueConfig : QuestionGameConfig, IModData
    {
        public IModCardCollection? modCardCollection { get; set; }
        public Gradient gradient { get; set; } = GameBoard.Numbers;
        public int columns = 3;
        public int rows = 3;
        public int pairCount = 3;

        /// <summary>Number of different pictures in a question.</summary>
        public int Pictures => pairCount + 1;

        public override void Clamp()
        {
            // Set before base.Clamp, so that the base works with at least one question.
            questions = Math.Max(questions, 1);
            base.Clamp();
            columns = Math.Clamp(columns, 1, MaxColumns);
            // With one or two columns there must be three rows, so the grid has at least three
            // cells: room for a pair and the single card.
            rows = Math.Clamp(rows, columns < 3 ? 3 : 1, MaxRows);
            // One cell is kept for the single card and the rest is halved: a 3 by 3 grid allows 4
            // pairs. The three cells ensured above keep this limit at 1 or more; Math.Clamp throws
            // if the upper limit is below the lower.
            pairCount = Math.Clamp(pairCount, 1, (columns * rows - 1) / 2);
        }
    }

    /// <summary>
    /// The first grid holds the cards and the second the empty places, with the same columns and
    /// rows.
    /// </summary>
    internal MG_GridSizer _mgGridSizer = null!,
        _places = null!;

    private GameCards _cards = null!;
    private ICardCollection _forcedCardCollection = null!;
    /// <summary>
    /// The index of a picture, not a place in the grid.
    /// </summary>
    private int singleCardIndex;

    /// <summary>The angle of each dealt card.</summary>
    private readonly List<float> _angles = [];

    /// <summary>A warm disc behind the single card.</summary>
    private Node? _light;

    public override string MgKey => "dontbelong";

    /// <summary>The card without a twin.</summary>
    internal MG_card Single => _cards.Dealt.First(card => card.index == singleCardIndex);

    protected override void MG_initGame()
    {
        MG_tutorialText = "Tap the unique object!";
        MG_defaultAnimationForCorrectAnswer = false;
        MgCorrectAnswerDelay = 0.7f;
        MgWrongAnswerDelay = 1;
        _cards = new(_mgCardCollectionManager, _mgCardFactory, this);
        foreach (var grid in new[] { _places, _mgGridSizer })
            grid.Init(_gameConfig.columns, _gameConfig.rows);
        // Starts at the number of places already there, so only missing ones are added.
        for (var i = _places.Node.Children.Count; i < _gameConfig.columns * _gameConfig.rows; i++)
            new Node("Place", _places.Node).AddBox(UniqueTemplate.Place).Hits = false;
    }

    protected override async Task PreloadAssetsRoutine()
    {
        await _cards.Load(_gameConfig.modCardCollection, _gameConfig.Pictures);
        // Must wait for Load, and asks for one picture per pair plus one for the single card.
        _forcedCardCollection = _cards.Collection<ImageCardCollection>(_gameConfig.Pictures);
    }

    protected override void MG_prepareQuestion(int i)
    {
        // The light is a child of a card, so it goes before the cards are cleared.
        _light?.Destroy();
        _cards.Clear();
        var (cells, pictures) = (_gameConfig.columns * _gameConfig.rows, _forcedCardCollection.size);
        (singleCardIndex, var values) = UniqueCards.Make(Math.Min(_gameConfig.pairCount, pictures - 1), cells, pictures, MG_Random);
        // The tilt grows from 0 in the first question to 13 degrees in the last; the third of five
        // gets up to 6.5. Math.Max avoids a division by zero when there is one question.
        var crooked = MaxCrooked * i / Math.Max(MG_numberOfQuestions - 1, 1);
        _angles.Clear();
        foreach (var (place, value) in values.Index())
        {
            // Added in the order of dealing, which MG_hurry relies on when it pairs cards with
            // angles.
            _angles.Add(MG_FormRandom.Range(-crooked, crooked));
            var card = _cards.Deal(_mgGridSizer.Node, _forcedCardCollection, value);
            card.NotifyOnClick(Answer);
            card.Node.Angle = _angles[place];
            // Cards appear roughly in order, with some chance. With 3 pairs, place 3 and a draw of
            // 0.5 the delay is 3.5 / 7 * 0.33, about 0.17 seconds.
            var delay = (MG_AnimRNG.Next(1f) + place) / (2 * _gameConfig.pairCount + 1) * Spread;
            card.Node.ScaleTo(1, GrowTime).From(default).Ease(GameBoard.Appearing).Delay(delay);
        }
        _correctBT = Single.Node;
        _soundManager.PlaySound("multiPop", 1.5f);
    }

    private void Answer(MG_card card)
    {
        // A card with a negative index is no answer, so a tap on it is ignored.
        if (card.index >= 0)
            MG_answer(card.Node);
    }

    protected override void MG_showVerdict(bool isCorrect)
    {
        // BringTwin gives a second card the same index, after which Single could find either. The
        // verdict therefore uses the node stored when the question was dealt.
        var single = _correctBT!;
        LightUp(single);
        BringTwin();
        if (isCorrect)
        {
            particlesBurst.AnimateParticleFX(single, 0, 0.3f, single.Box.CurrentSize.X / 2, true);
            single.ScaleTo(GameBoard.Swollen, 0.2f);
            single.TurnTo(2, 0.2f).Ease(Ease.OutBack);
        }
        else if (_clickedBT?.Get<MG_card>() is { } tapped)
        {
            MG_wrongAnswerShake(tapped.Node, 20);
            // A wrongly tapped card has a partner with the same index, which shakes a moment later
            // to show the pair.
            var twin = _cards.Dealt.First(card => card != tapped && card.index == tapped.index);
            App.Timers.After(TwinDelay, () => MG_wrongAnswerShake(twin.Node, 20));
        }
    }

    /// <summary>Shows the missing twin beside the single card.</summary>
    private void BringTwin()
    {
        if (_cards.Dealt.FirstOrDefault(card => card.index < 0) is not { } twin)
            return;
        (twin.index, twin.clickable) = (singleCardIndex, false);
        // Grows a card that had a negative index; if none was dealt, the method has already
        // returned.
        twin.Node.ScaleTo(1, 0.25f).From(default).Ease(GameBoard.Appearing).Delay(TwinDelay);
        twin.Node.Hop(12, delay: 0.3f);
        twin.Node.Hop(12, delay: 0.6f);
    }

    private void LightUp(Node card)
    {
        // Index 0 puts the disc behind the other children of the face.
        _light = new Node("Light", card.Find("Front/Face")!) { Index = 0 };
        var side = 0.9f * card.Box.CurrentSize.X;
        _light.Box.Size = new(side);
        // A corner of half the side turns the square into a circle: a card 200 wide gets a disc of
        // 180 with corner 90.
        _light.AddBox(new BoxStyle { Fill = "#FFE3A0", Corner = side / 2 }).Hits = false;
        _light.ScaleTo(1, 0.2f).From(default).Ease(Ease.OutBack);
    }

    protected override void MG_hurry(bool late)
    {
        foreach (var (card, angle) in _cards.Dealt.Zip(_angles))
            card.Node.Rock(late, 2, rest: angle);
    }

    protected override void MG_rest(bool timeIsUp)
    {
        foreach (var (i, card) in _cards.Dealt.Index())
            card.Node.MoveBy(new Vector2(Look.Width, 0), 0.3f).Ease(Ease.InBack).Delay(i % _gameConfig.columns * 0.04f);
        _soundManager.PlaySound("toss");
    }
}
