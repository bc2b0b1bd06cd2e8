/*
 * Runs the memory game in two phases. MG_initGame makes one button per colour, and
 * MG_prepareQuestion places them, shows their colours and starts the reveal routine. After three
 * seconds, or a tap on the backdrop, the routine hides the colours, allows clicks and pours the
 * colour of the right circle. MG_showVerdict then drains the paint and uncovers one or all
 * circles.
 */
namespace Velmora;

/// <summary>Coloured circles to remember. The colour of one of them then covers the board: tap its circle.</summary>
public sealed class MG_background : TapAnswerController<MG_background.BackgroundConfig>
{
    private const float RevealTime = 3;

    /// <summary>Minimum seconds that the timer leaves to find the circle.</summary>
    private const int MinSearch = 2;

    public interface IModData : IBackgroundModData, IGameOptions;

    public sealed class BackgroundConfig : GroundGameConfig, IModData
    {
        public override void Clamp()
        {
            base.Clamp();
            // At least 3 + 2 = 5 seconds, since the timer also covers the time for remembering.
            timer = Math.Max(timer, (int)RevealTime + MinSearch);
            // The upper limit of 15 keeps the index into the colours valid and matches
            // BackgroundQuestions.Cells, so each circle gets its own cell.
            x = Math.Clamp(x, 1, colors.Length);
        }
    }

    /// <summary>Colours of the circles, in their order. White dashes can be seen on each.</summary>
    private static readonly Rgba[] colors =
    [
        Look.Violet,
        Look.Coral,
        "#8ED645",
        Look.Sky,
        "#FF9AE0",
        "#3A41A6",
        "#2F6BD8",
        "#7A3FB0",
        Look.Mint,
        "#C77A0C",
        "#8A4B2F",
        "#0E6B4A",
        "#55608A",
        "#B3123F",
        "#9AA3B8",
    ];

    internal Node discs = null!,
        outlines = null!;
    internal ClickReaction backdrop = null!;
    internal ColorPour background = null!;

    private readonly List<BackgroundButton> _buttons = [];
    private BackgroundQuestions _questions = null!;
    /// <summary>
    /// Set by MG_prepareQuestion; Hidden can be read only after that.
    /// </summary>
    private BackgroundButton _correct = null!;
    private Routine? _reveal;
    private Ripples _ripples = null!;
    private bool _tappedOnBG;

    public override string MgKey => "background";

    internal Node CorrectButton => _correctBT!;

    /// <summary>True while the circle to find is covered and can be tapped.</summary>
    internal bool Hidden => _correct.Node.On;

    protected override void MG_awake()
    {
        // Only sets a flag, which the reveal routine checks in each frame. A tap after the reveal
        // has no effect, as the next question resets the flag.
        backdrop.Clicked += () => _tappedOnBG = true;
        _ripples = Node.Add<Ripples>();
    }

    protected override void MG_initGame()
    {
        MG_tutorialText = "Indicate which circle\nmatches the background color";
        MG_defaultAnimationForCorrectAnswer = false;
        MgCorrectAnswerDelay = 0.3f;
        // Removes the circles of an earlier round. The loop runs over a copy of the children,
        // because Destroy may change the list.
        foreach (var layer in (ReadOnlySpan<Node>)[discs, outlines])
        {
            foreach (var old in layer.Children.ToList())
                old.Destroy();
        }

        _buttons.Clear();
        for (var i = 0; i < _gameConfig.x; i++)
        {
            var circle = BackgroundButton.New($"Button{i}", discs, outlines, colors[i]);
            circle.button.Clicked += () => MG_answer(circle.button.Node);
            _buttons.Add(circle);
        }
        // Needs the finished list: its count is the range of the question's circle number.
        _questions = new(_buttons.Count, MG_Random);
    }

    protected override void MG_prepareQuestion(int i)
    {
        var question = _questions.Next();
        _correct = _buttons[question.Correct];
        _correctBT = _correct.button.Node;
        // Clicks stay blocked until the colours are hidden, or the player could simply compare
        // them.
        _tappedOnBG = canClick = false;
        background.Dry();
        _soundManager.PlaySound("multiPop", 1.5f);
        foreach (var (circle, place) in _buttons.Zip(question.Places))
        {
            circle.PutInto(place);
            circle.ShowColor();
        }
        // A routine left from the last question would hide the new colours too early and pour the
        // paint twice.
        _reveal?.Stop();
        _reveal = Run(RevealBackgroundColor_routine());
    }

    private IEnumerator<Wait> RevealBackgroundColor_routine()
    {
        for (var left = RevealTime; left > 0 && !_tappedOnBG; left -= App.Clock.Delta)
            yield return Wait.Frame;
        _soundManager.PlaySound("splash");
        // Hide the discs before the paint starts: its first drop shows the colour, and a visible disc would be the answer.
        foreach (var circle in _buttons)
            circle.HideColor();
        canClick = true;
        background.Pour(_correct.Color);
    }

    protected override void MG_showVerdict(bool isCorrect)
    {
        base.MG_showVerdict(isCorrect);
        // Without this, a reveal that still runs would pour paint over the verdict.
        _reveal?.Stop();
        foreach (var circle in _buttons)
            circle.Turn(false);
        background.Drain();
        // After a mistake all circles show their colours.
        foreach (var circle in isCorrect ? [_correct] : _buttons)
            circle.Reveal();
        if (!isCorrect)
            return;
        // Only after a right answer: the other circles turn pale, so that the found one stands
        // out.
        foreach (var circle in _buttons.Where(circle => circle != _correct))
            circle.Pale();
        _ripples.Run(_correctBT!);
    }

    protected override void MG_hurry(bool late)
    {
        // Passing false ends the movement again; MG_showVerdict does the same for every circle.
        foreach (var circle in _buttons)
            circle.Turn(late);
    }

    protected override void MG_rest(bool timeIsUp)
    {
        foreach (var circle in _buttons)
            circle.ShowColor();
    }
}
