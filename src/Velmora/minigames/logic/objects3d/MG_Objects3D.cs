/*
 * Runs a quiz round in which a flat net is matched with one of several solids. MG_initGame gives
 * the answer tiles a cube view and a pyramid view each. MG_prepareQuestion draws a Question,
 * paints the net and shows the matching kind of solid in the tiles. The verdict and the hurry
 * animation read Question, so a question must be prepared before them. The verdict starts
 * ShowFolding, which folds the net.
 */
namespace Velmora;

/// <summary>Which of the solids can be folded from the net?</summary>
public sealed class MG_Objects3D : TapAnswerController<MG_Objects3D.Objects3DConfig>
{
    /// <summary>
    /// SolidQuestions searches until it finds a different wrong combo for each wrong view. With six
    /// colours a pyramid has 5 * 4 = 20 ordered pairs of sides, 4 of them right, so 16 wrong ones
    /// cover the 11 that 12 views need.
    /// </summary>
    private const int MaxViews = 12;
    private const float PopTime = 0.2f,
        RiseStep = 0.1f;

    public interface IModData : IBackgroundModData, IGameOptions;

    public sealed class Objects3DConfig : QuestionGameConfig, IModData
    {
        public Gradient gradient { get; set; } = new("#9BDFE7", "#3CA6AF");
        public int numButtons = 4;

        public override void Clamp()
        {
            questions = Math.Max(questions, 1);
            base.Clamp();
            // Limited by the number of wrong pyramids.
            numButtons = Math.Clamp(numButtons, 2, MaxViews);
        }
    }

    internal static readonly Rgba[] _colors = [Look.Gold, Look.Coral, "#5BCBFA", "#FF9AE0", Look.Mint, Look.Violet];

    private sealed record Solids(Object3DUI Cube, Object3DUI Pyramid);

    internal Object3DUI _cubeFlat = null!,
        _pyramidFlat = null!;

    private readonly List<Solids> _views = [];

    public override string MgKey => "objects3d";

    internal SolidQuestions.Question Question { get; private set; } = null!;
    private Object3DUI Net => Question.IsCube ? _cubeFlat : _pyramidFlat;

    protected override void MG_initGame()
    {
        MG_defaultAnimationForCorrectAnswer = false;
        (MgCorrectAnswerDelay, MgWrongAnswerDelay) = (0.5f, 1.2f);
        MgBurstRadius = 180;
        Answers.Init(_gameConfig.numButtons);
        // Skips the tiles that got their views in an earlier call, so a repeated call adds views
        // only for new tiles.
        foreach (var tile in answerButtons.Skip(_views.Count))
        {
            var room = tile.Face.Fill("Solid", 30);
            _views.Add(new(Object3DUI.NewView(room, isCube: true), Object3DUI.NewView(room, isCube: false)));
        }
    }

    protected override void MG_prepareQuestion(int i)
    {
        Question = SolidQuestions.Next(_colors.Length, answerButtons.Count, MG_Random);
        var palette = Question.Palette.Select(color => _colors[color]).ToList();
        (_cubeFlat.Node.On, _pyramidFlat.Node.On) = (Question.IsCube, !Question.IsCube);
        // Also hides the folded solid of the previous question and lowers its raised faces.
        Net.Paint(palette);
        Net.ScaleOut();
        for (var k = 0; k < _views.Count; k++)
        {
            var ((cube, pyramid), asked) = (_views[k], Question.Views[k]);
            (cube.Node.On, pyramid.Node.On) = (Question.IsCube, !Question.IsCube);
            var solid = Question.IsCube ? cube : pyramid;
            // Each digit is a face number and so an index into the palette: "041" takes palette[0]
            // for the top, palette[4] for the left and palette[1] for the right.
            solid.Paint(asked.Combo.Select(face => palette[face - '0']));
            solid.Shake(asked.ShakeDelay);
            answerButtons[k].Node.ScaleTo(1, PopTime).From(default).Ease(Ease.OutSine).Delay(asked.Delay);
        }
        _soundManager.PlaySound("multiPop");
        _correctBT = answerButtons[Question.Correct].Node;
    }

    protected override void MG_showVerdict(bool isCorrect)
    {
        base.MG_showVerdict(isCorrect);
        // A golden tile would hide a golden face.
        _correctBT!.Get<AnswerTile>()!.Golden = false;
        Run(ShowFolding(isCorrect));
    }

    /// <summary>Folds the net into the right solid. After a mistake, its visible faces are raised first, one after another.</summary>
    private IEnumerator<Wait> ShowFolding(bool isCorrect)
    {
        var (net, faces) = (Net, Question.Views[Question.Correct].Combo);
        // A right answer folds at once; otherwise three faces rise first, which takes about 3 *
        // 0.1 = 0.3 s.
        foreach (var face in isCorrect ? "" : faces)
        {
            _soundManager.PlaySound(MiniGameSoundId.Bubble);
            net.Raise(face - '0', true);
            yield return Wait.Seconds(RiseStep);
        }
        _soundManager.PlaySound(MiniGameSoundId.Shfff);
        net.Fold(faces);
    }

    protected override void MG_hurry(bool late)
    {
        foreach (var (cube, pyramid) in _views)
            (Question.IsCube ? cube : pyramid).Node.Rock(late, 3, period: 1);
    }
}
