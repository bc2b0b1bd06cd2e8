using System.Numerics;

namespace Velmora;

/// <summary>Is the number on each card of a stack the same as on the card before?</summary>
public sealed class MG_memory : TapAnswerController<MG_memory.MemoryConfig>
{
    public const float StackTilt = -3;

    /// <summary>Position of the first card in the middle of the board. Later the stack moves to leave room for the previous card.</summary>
    public const float Alone = -106;
    private const float Aside = 1000;

    /// <summary>Seconds for which both cards are shown side by side after a mistake.</summary>
    private const float CompareTime = 0.6f;

    /// <summary>Difference in width and height between a card of the stack and the one above it.</summary>
    private const float Narrower = 12,
        Higher = 14;

    /// <summary>Depth of the last visible card in the stack. Deeper ones are hidden behind it.</summary>
    private const int MaxVisibleDepth = 6;

    public interface IModData : IBackgroundModData, IGameOptions;

    public sealed class MemoryConfig : QuestionGameConfig, IModData
    {
        public Gradient gradient { get; set; } = new([new("#0CC3A3", 0.3f), new("#4A8DC2", 0.71f), new("#8060DC", 0.99f)]);

        /// <summary>The drawn numbers are below this limit.</summary>
        public int maxNumberRange = 20;

        /// <summary>Codes for the forms of the numbers, used in turn.</summary>
        public string displayModes = "n+-x/tsp";

        /// <summary>Maximum seconds for which the first card is shown.</summary>
        public float questionCardTimeout = 4;

        public override void Clamp()
        {
            questions = Math.Max(questions, 1);
            base.Clamp();
            maxNumberRange = Math.Max(maxNumberRange, 2);
            if (string.IsNullOrEmpty(displayModes))
                displayModes = "n";
        }
    }

    internal RaisedButton _yesButton = null!,
        _noButton = null!,
        _goButton = null!;

    /// <summary>The first card, and the template for the others.</summary>
    internal NumberCard _firstCard = null!,
        _cardTemplate = null!;

    /// <summary>Shows the previous card. It is blank until the player answers.</summary>
    internal NumberCard _before = null!;

    /// <summary>Sign between the two cards that are compared.</summary>
    internal SignDisc _sign = null!;
    internal Node _remember = null!;

    private readonly List<NumberCard> _cards = [];
    private SameSameQuestions _questions = null!;
    private int _cardIndex;
    private bool _goClicked;

    public override string MgKey => "samesame";

    internal SameSameQuestions.Question Question { get; private set; }

    private Node CardParent => _firstCard.Node.Parent!;

    protected override void MG_awake()
    {
        foreach (var button in new[] { _yesButton, _noButton })
            button.Clicked += () => MG_answer(button.Node);
        _goButton.Clicked += () =>
        {
            _goButton.Interactable = false;
            _goClicked = true;
        };
    }

    protected override void MG_initGame()
    {
        MG_defaultAnimationForCorrectAnswer = false;
        MgCorrectAnswerDelay = MgWrongAnswerDelay = 0.2f;
        _yesButton.Node.On = _noButton.Node.On = _sign.Node.On = _before.Node.On = false;
        _goButton.Node.Scale = default;
        _cards.Add(_firstCard);
        _questions = new SameSameQuestions(_gameConfig, MG_Random, MG_FormRandom);
    }

    protected override IEnumerator<Wait> MG_startGame()
    {
        var first = _firstCard.Node;
        _firstCard.Text = _questions.First();
        var entry = first
            .MoveXTo(Alone, 0.3f)
            .From(-Aside)
            .Ease(Ease.OutBack)
            .Delay(0.15f)
            .OnStart(Rush)
            .OnEnd(() => _goButton.Node.ScaleTo(1, 0.35f).Ease(Ease.OutBack));
        for (var left = _gameConfig.questionCardTimeout; left > 0 && !_goClicked; left -= App.Clock.Delta)
            yield return Wait.Frame;
        entry.Complete();
        Tweens.Kill(_goButton.Node);
        _remember.On = false;
        _goButton.Node.ScaleTo(0, 0.3f).Ease(Ease.InBack).OnEnd(() => _goButton.Node.On = false);

        var count = MG_numberOfQuestions;
        first.MoveYTo(-Higher, 0.15f).Ease(Ease.InBack);
        first.MoveXTo(0, 0.3f).Ease(Ease.OutBack);
        Rush();
        for (var i = 1; i <= count; i++)
            Deal(i, count);
        yield return Wait.Seconds(0.3f + 0.05f * count);

        first.MoveXTo(-Aside, 0.15f).Ease(Ease.InBack).OnStart(Rush).OnEnd(() => first.On = false);
        yield return Wait.Seconds(0.15f);
        Enter(_yesButton.Node, Aside);
        Enter(_noButton.Node, -Aside);
        yield return Wait.Seconds(0.3f);
        _before.Text = "";
        _before.Node.On = _sign.Node.On = true;
        _sign.Node.ScaleTo(1, 0.2f).From(default).Ease(Ease.OutBack);
        _soundManager.PlaySound(MiniGameSoundId.Ready);
    }

    private void Rush() => _soundManager.PlaySound(MiniGameSoundId.Shfff);

    private void Deal(int i, int count)
    {
        var card = _cardTemplate.Node.Clone(CardParent).Get<NumberCard>()!;
        card.Node.Index = 0;
        card.Depth = i;
        var depth = Math.Min(i, MaxVisibleDepth);
        card.Node.Scale = Scale(depth);
        card.Node.MoveYTo(Higher * depth - Higher, 0.3f)
            .Ease(Ease.OutBack)
            .Delay(0.05f * i)
            .OnStart(() =>
            {
                card.Node.On = i <= MaxVisibleDepth;
                _soundManager.PlaySound(MiniGameSoundId.Shfff, (float)i / (count + 1) + 1);
            });
        _cards.Add(card);
    }

    private Vector2 Scale(int depth) => new(1 - Narrower * depth / _firstCard.Node.Box.Size.X, 1);

    private static void Enter(Node button, float from)
    {
        var home = button.Box.Place;
        button.On = true;
        button.PlaceTo(home, 0.3f).From(home + new Vector2(from, 0)).Ease(Ease.OutCirc);
    }

    protected override void MG_prepareQuestion(int i)
    {
        Question = _questions.Next(i);
        _correctBT = (Question.Same ? _yesButton : _noButton).Node;
        _before.Text = "";
        _sign.Show(OperatorSign.Question, Look.Ink);
        Rush();
        // Moves each card to the position of the one before it.
        _cardIndex = i + 1;
        for (var k = _cards.Count - 1; k >= _cardIndex; k--)
        {
            var depth = Math.Min(k - _cardIndex, MaxVisibleDepth);
            var card = _cards[k];
            card.Depth = depth;
            Tweens.Complete(card.Node);
            card.Node.On = k - _cardIndex <= MaxVisibleDepth;
            card.Node.ScaleTo(Scale(depth), 0.15f).Ease(Ease.InCirc);
            card.Node.MoveYTo(Higher * depth - Higher, 0.15f).Ease(Ease.InBack);
        }
        _cards[_cardIndex].Text = OperatorSign.InPrint(Question.Text);
        _cards[_cardIndex].Label.FadeTo(1, 0.5f).From(0);
    }

    protected override void MG_showVerdict(bool isCorrect)
    {
        base.MG_showVerdict(isCorrect);
        var card = _cards[_cardIndex];
        _before.Text = _cards[_cardIndex - 1].Text;
        _sign.Flip(Question.Same ? OperatorSign.Equal : OperatorSign.Unequal, Look.Ink);
        if (!isCorrect)
            MG_wrongAnswerShake(card.Label.Node, 20);
        if (_cardIndex == _cards.Count - 1)
            return;
        var exit = isCorrect ? card.Node.MoveXTo(Aside, 0.75f * MgCorrectAnswerDelay) : card.Node.MoveXTo(-Aside, 0.15f).Delay(CompareTime);
        exit.OnEnd(() => card.Node.On = false);
    }

    protected override void MG_hurry(bool late) => CardParent.Rock(late, 1, StackTilt);
}
