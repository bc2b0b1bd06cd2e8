/*
 * Runs the weekday game. DayQuestions supplies a text, the index of the right day and the days for
 * the solution; MG_prepareQuestion keeps that record in _question, because MG_showVerdict later
 * turns it into the solution. The calendar shows the text and reacts: its eyes spin while the
 * question is open and it smiles at a right answer.
 */
using System.Text.RegularExpressions;

namespace Velmora;

/// <summary>If two days ago was Monday, what day will it be tomorrow? Tap the day.</summary>
public sealed partial class MG_DaysedAndConfused : TapAnswerController<MG_DaysedAndConfused.DaysedAndConfusedConfig>
{
    private const int LongestSpan = 14;
    private const float Muted = 0.35f,
        GrowTime = 0.3f,
        LatestGrowth = 0.15f;

    public interface IModData : IBackgroundModData, IGameOptions;

    public sealed class DaysedAndConfusedConfig : GroundGameConfig, IModData
    {
        public override void Clamp()
        {
            base.Clamp();
            // Here x is the span passed to DayQuestions. It must be at least 2, since a question
            // takes two different days from the pool.
            x = Math.Clamp(x, 2, LongestSpan);
        }
    }

    internal CalendarFace calendar = null!;

    private DayQuestions _questions = null!;
    private DayQuestions.Question _question = null!;

    public override string MgKey => "daysedandconfused";

    internal Node CorrectButton => _correctBT!;

    protected override void MG_initGame()
    {
        MG_tutorialText = "Answer the questions";
        MG_defaultAnimationForCorrectAnswer = false;
        MgCorrectAnswerDelay = MgWrongAnswerDelay = 1;
        MgBurstRadius = 200;
        calendar.Words.Text = "-----";
        calendar.Rest();
        _questions = new(_gameConfig.x, MG_Random);
    }

    protected override void MG_prepareQuestion(int i)
    {
        _question = _questions.Next();
        // Each of the two sentences becomes two lines, and the colour tags come last so that their
        // length does not shift the middle. The pattern uses \s, so a time that was broken over
        // two lines, such as "in 3" and "days", is still matched.
        calendar.Words.Text = Times().Replace(string.Join('\n', _question.Text.Split('\n').Select(Halve)), "<color=#C22F48>$0</color>");
        calendar.Puzzle(late: false);
        foreach (var tile in answerButtons)
            tile.Node.ScaleTo(1, GrowTime).From(default).Ease(GameBoard.Appearing).Delay(MG_AnimRNG.Range(0, LatestGrowth));
        _correctBT = answerButtons[_question.Correct].Node;
    }

    /// <summary>The times in a question, which are highlighted.</summary>
    [GeneratedRegex(@"yesterday|today|tomorrow|(in\s)?\d+\sdays(\sago|\sfrom\snow)?")]
    private static partial Regex Times();

    /// <summary>Breaks the text into two lines of similar length, so that it can be as large as possible.</summary>
    internal static string Halve(string words)
    {
        var middle = words.Length / 2;
        // Picks the space nearest the middle. "If 2 days ago was Monday," has 25 characters, so
        // the middle is 12 and the space at 13 wins: "If 2 days ago" and "was Monday,". The text
        // must contain a space, as MinBy throws on an empty sequence of numbers.
        var gap = Enumerable.Range(0, words.Length).Where(i => words[i] == ' ').MinBy(i => Math.Abs(i - middle));
        return $"{words[..gap]}\n{words[(gap + 1)..]}";
    }

    protected override void MG_showVerdict(bool isCorrect)
    {
        base.MG_showVerdict(isCorrect);
        Answers.DimAllBut(_correctBT, null, Muted);
        // Gives two or three lines, since today can be the same day as the given or the asked one.
        calendar.Words.Text = string.Join('\n', _question.Days.Select(Solved));
        calendar.Words.Node.ScaleTo(1, 0.2f).From(new(0.8f)).Ease(Ease.OutBack);
        if (isCorrect)
            calendar.Smile();
    }

    /// <summary>One line of the solution. The right answer is highlighted.</summary>
    private string Solved((string When, int Day) one)
    {
        // Non-breaking spaces keep an entry from being wrapped in the middle.
        var words = $"{one.When}: {DayQuestions.days[one.Day]}".Replace(' ', '\u00A0');
        return one.Day == _question.Correct ? $"<color=#0B7568>{words}</color>" : words;
    }

    protected override void MG_hurry(bool late)
    {
        // After an answer the call is ignored, or it would replace the smile with dizzy eyes.
        if (MG_waitForAnswer)
            calendar.Puzzle(late);
    }

    protected override void MG_rest(bool timeIsUp) => calendar.Nod();
}
