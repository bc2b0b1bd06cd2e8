/*
 * Runs the rounds of the game about colour names and paint. MG_prepareQuestion spreads each
 * question over the kind plate, the question label and the painted tiles, and the later steps only
 * animate the paint. `_painted`, `answerButtons` and the question's tiles share one order, so an
 * index means the same tile in all three. The labels, the plate and the tiles must be set before
 * the first question.
 */
namespace Velmora;

/// <summary>Four names of colours, each above paint of another colour. Find the asked colour by its name or by its paint.</summary>
public sealed class MG_speedColor : TapAnswerController<MG_speedColor.SpeedColorConfig>
{
    public interface IModData : IBackgroundModData, IGameOptions;

    public sealed class SpeedColorConfig : GroundGameConfig, IModData;

    /// <summary>Colours of the paint, in the order of the colour names.</summary>
    private static readonly Rgba[] colors = ["#E8384F", "#23B06A", "#3C82F2", "#FFC814"];

    /// <summary>Pink paint for the question, because no answer is pink.</summary>
    private static readonly Rgba PaintPink = "#FF9AC8";

    internal Label questionLBL = null!,
        kindLBL = null!;
    internal Box kindPlate = null!;
    internal PaintedTile[] _painted = [];

    private SpeedColorQuestions _questions = null!;

    public override string MgKey => "speedcolor";

    internal Node CorrectButton => _correctBT!;

    protected override void MG_initGame()
    {
        MgCorrectAnswerDelay = 0.1f;
        MG_defaultAnimationForCorrectAnswer = false;
        MgBurstRadius = 60;
        MG_tutorialText = "Tap the tile with the\ncorresponding \"Text\" \nor \"Color\"!";
        _questions = new(MG_Random);
    }

    protected override void MG_prepareQuestion(int i)
    {
        var question = _questions.Next();
        (kindLBL.Text, questionLBL.Text) = (question.Kind, question.Color);
        (kindLBL.Color, var plate) = question.ByWord ? (Look.Cream, Look.Ink) : (Look.Ink, PaintPink);
        // Copies the style, so the plate keeps its corners and only the fill changes.
        kindPlate.Style = kindPlate.Style with { Fill = plate };
        kindPlate.Node.PunchScale(0.12f, 0.3f, 1, 0);
        questionLBL.Node.ScaleTo(1, 0.2f).From(new(0.5f)).Ease(Ease.InSine);
        // `Color` is an index into `colors`, while `Word` is ready text. A tile with "Yellow" and
        // 1 shows that word above green paint.
        foreach (var (painted, tile) in _painted.Zip(question.Tiles))
            painted.Show(tile.Word, colors[tile.Color]);
        Answers.PopIn(from: 0.5f, apart: 0.05f);
        _correctBT = answerButtons[question.Correct].Node;
    }

    protected override void MG_showVerdict(bool isCorrect)
    {
        base.MG_showVerdict(isCorrect);
        // Without a tapped tile there is no paint to animate. The component sits on a node inside
        // the tile, so it has to be searched for among the children.
        if (_clickedBT?.FindChild<PaintedTile>() is not { } painted)
            return;
        if (isCorrect)
            painted.Rise();
        else
            painted.Spill();
    }

    protected override void MG_hurry(bool late)
    {
        foreach (var painted in _painted)
            painted.Hurry(late);
    }

    protected override void MG_rest(bool timeIsUp)
    {
        // The paint sways from the start of each question, so it must be stopped here.
        foreach (var painted in _painted)
            painted.Settle();
    }
}
