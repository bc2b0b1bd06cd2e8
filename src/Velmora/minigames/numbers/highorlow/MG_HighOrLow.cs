using System.Globalization;
using System.Numerics;

namespace Velmora;

/// <summary>Swipe up if the number is higher than the previous one, and down if it is lower.</summary>
public sealed class MG_HighOrLow : MiniGameController<MG_HighOrLow.HighOrLowConfig>
{
    private const float Entry = 555,
        Exit = 700,
        Flight = 0.2f,
        Tilt = 4,
        ArrowGrowth = 0.15f,
        Faded = 0.4f;

    /// <summary>Share of the finger's distance by which the card moves, and the distance at which the arrow has its full size.</summary>
    private const float Follow = 0.35f,
        FullPull = 220;

    private static readonly Rgba PaleInk = Look.Ink.WithAlpha(0.35f);

    public interface IModData : IBackgroundModData, IGameOptions;

    public sealed class HighOrLowConfig : GroundGameConfig, IModData
    {
        public override void Clamp()
        {
            base.Clamp();
            z = Math.Max(z, 1);
            if (string.IsNullOrEmpty(b))
                b = "n";
        }
    }

    internal RaisedButton goButton = null!;
    internal Node arrowUp = null!,
        arrowDown = null!,
        textUp = null!,
        textDown = null!;
    internal Label numberLBL = null!;

    /// <summary>Shows the previous number in each arrow after a mistake.</summary>
    internal Label thanUp = null!,
        thanDown = null!;

    /// <summary>Asks the player to remember the first number.</summary>
    internal Node remember = null!;

    /// <summary>Card with the number. Its origin is the middle of the board.</summary>
    internal Node card = null!;

    /// <summary>Streaks behind the card while the player pulls it.</summary>
    internal OpacityGroup wind = null!;

    /// <summary>Coral corners around the card.</summary>
    internal Node mistake = null!;
    internal SwipeArea swipes = null!;

    private HighOrLowQuestions _questions = null!;
    private string _before = "";
    private bool _goButtonClicked,
        _newNumberReady;
    private SwipeWay _swipe;

    public override string MgKey => "highorlow";

    internal HighOrLowQuestions.Question Question { get; private set; }

    private OpacityGroup CardGroup => card.Get<OpacityGroup>()!;

    protected override void MG_awake()
    {
        goButton.Clicked += () => _goButtonClicked = true;
        swipes.Ways = SwipeWay.Up | SwipeWay.Down;
        swipes.IsOpen = () => _newNumberReady && MG_waitForAnswer;
        swipes.Rushed += () => _soundManager.PlaySound(MiniGameSoundId.Shfff);
        swipes.Moved += Pull;
        // A tap shows the two possible directions.
        swipes.Tapped += () =>
        {
            Nod(arrowUp);
            Nod(arrowDown);
        };
        swipes.Swiped += direction =>
        {
            _swipe = direction;
            MG_waitForAnswer = false;
        };
    }

    protected override void MG_initGame()
    {
        MG_tutorialText = "Greater than Previous:\nSwipe Up\nLess than Previous:\nSwipe down";
        MgCorrectAnswerDelay = 0.21f;
        MG_defaultAnimationForCorrectAnswer = false;
        _goButtonClicked = false;
        _questions = new HighOrLowQuestions(_gameConfig, MG_Random, MG_FormRandom);
    }

    /// <summary>Shows the first number until the player continues, at most as long as a question.</summary>
    protected override IEnumerator<Wait> MG_startGame()
    {
        numberLBL.Text = _questions.First();
        (card.Position, wind.Alpha, CardGroup.Alpha) = (default, 0, 1);
        card.ScaleTo(0.5f, _gameConfig.timer).From(Vector2.One).Ease(Ease.Linear);
        goButton.Node.On = remember.On = true;
        goButton.Node.Scale = Vector2.One;
        foreach (var hint in Hints)
            hint.Scale = default;

        for (float left = _gameConfig.timer; left > 0 && !_goButtonClicked; left -= App.Clock.Delta)
            yield return Wait.Frame;

        goButton.Node.ScaleTo(0, 0.2f).Ease(Ease.InBack).OnEnd(() => goButton.Node.On = remember.On = false);
        foreach (var hint in Hints)
            hint.ScaleTo(1, 0.3f).Ease(Ease.OutBack).Delay(hint == textUp || hint == textDown ? 0.2f : 0.3f);
        _soundManager.PlaySound(MiniGameSoundId.Ready);
    }

    private Node[] Hints => [arrowUp, arrowDown, textUp, textDown];

    protected override void MG_prepareQuestion(int i)
    {
        _newNumberReady = false;
        _swipe = SwipeWay.None;
        _before = i == 0 ? numberLBL.Text : Question.Number.ToString(CultureInfo.InvariantCulture);
        Question = _questions.Next(i);
        numberLBL.Text = OperatorSign.InPrint(Question.Text);
        Tweens.KillAll(card);
        (card.Scale, card.Angle, card.Position) = (Vector2.One, 0, new(-Entry, 0));
        (wind.Alpha, CardGroup.Alpha) = (0, 0);
        (numberLBL.Color, mistake.On) = (Look.Ink, false);
        Teach(null);
        CardGroup.FadeTo(1, Flight);
        card.MoveXTo(0, Flight).OnEnd(() => _newNumberReady = true);
    }

    /// <summary>Moves and tilts the card in the direction of the finger.</summary>
    private void Pull(Vector2 distance)
    {
        if (!swipes.IsOpen())
            return;
        var pull = Math.Clamp(distance.Y / FullPull, -1, 1);
        card.Position = new(0, pull * FullPull * Follow);
        card.Angle = pull * Tilt;
        Blow(pull);
        arrowUp.Scale = new(1 + ArrowGrowth * MathF.Max(pull, 0));
        arrowDown.Scale = new(1 + ArrowGrowth * MathF.Max(-pull, 0));
    }

    /// <param name="up">From 1 for a card that moves up to -1 for one that moves down.</param>
    private void Blow(float up)
    {
        wind.Alpha = MathF.Abs(up);
        wind.Node.Scale = new(1, up < 0 ? -1 : 1);
    }

    protected override bool MG_processAnswer()
    {
        _newNumberReady = false;
        arrowUp.ScaleTo(1, Flight);
        arrowDown.ScaleTo(1, Flight);
        if (_swipe == SwipeWay.None)
            return false;

        var isCorrect = _swipe == SwipeWay.Up == Question.Up;
        Tweens.KillAll(card);
        if (isCorrect)
        {
            var up = Question.Up ? 1 : -1;
            Blow(up);
            card.Position = default;
            var flight = card.MoveYTo(up * Exit, Flight);
            if (MG_isLastQuestion)
                flight.OnEnd(LieBack);
            CardGroup.FadeTo(0, Flight).Ease(Ease.InCubic);
        }
        else
        {
            (wind.Alpha, card.Position, card.Angle) = (0, default, 0);
            numberLBL.Color = PaleInk;
            mistake.On = true;
            MG_wrongAnswerShake(card, 20);
            Teach(Question.Up ? arrowUp : arrowDown);
        }
        return isCorrect;
    }

    /// <summary>Marks the right arrow with a mint frame and fades the other one. Null resets both.</summary>
    private void Teach(Node? right)
    {
        foreach (var arrow in (ReadOnlySpan<Node>)[arrowUp, arrowDown])
        {
            arrow.Find("Solution")!.On = arrow == right;
            arrow.Get<OpacityGroup>()!.Alpha = right == null || arrow == right ? 1 : Faded;
        }
        (thanUp.Node.On, thanDown.Node.On) = (right == arrowUp, right == arrowDown);
        if (right == null)
            return;
        thanUp.Text = thanDown.Text = "than " + _before;
        Nod(right);
    }

    protected override void MG_hurry(bool late)
    {
        CancelCalls(NodInTurn);
        if (late)
            CallLater(NodInTurn, 0, 0.8f);
    }

    private void NodInTurn()
    {
        Nod(arrowUp);
        Nod(arrowDown, 0.4f);
    }

    /// <summary>Brings the last card back after its answer.</summary>
    private void LieBack()
    {
        Tweens.KillAll(card);
        (card.Position, wind.Alpha, CardGroup.Alpha) = (default, 0, 1);
        card.ScaleTo(1, Flight).From(default).Ease(Ease.OutBack);
        Teach(Question.Up ? arrowUp : arrowDown);
    }

    /// <summary>Keeps the last card in view and lets both arrows bow.</summary>
    protected override void MG_rest(bool timeIsUp)
    {
        (numberLBL.Color, mistake.On) = (Look.Ink, false);
        Teach(null);
        NodInTurn();
    }

    private static void Nod(Node arrow, float delay = 0)
    {
        Tweens.Complete(arrow);
        arrow.PunchPlace(new(0, arrow.Name == "Up" ? 26 : -26), 0.4f, 2, 0.5f).Delay(delay);
    }
}
