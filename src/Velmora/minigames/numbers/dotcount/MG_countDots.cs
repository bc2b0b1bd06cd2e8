using System.Globalization;
using System.Numerics;

namespace Velmora;

/// <summary>How many dots are in the pattern? Tap one of four numbers.</summary>
public sealed class MG_countDots : TapAnswerController<MG_countDots.countDotsConfig>
{
    private const string UsualDot = "blueBall";
    private const float RevealTime = 0.25f,
        LatestReveal = 0.2f,
        LargestDot = 190;

    /// <summary>Distance from the plate's middle to its edge, and radius of its corners.</summary>
    private const float Room = 330,
        Corner = 136;

    /// <summary>Number of questions before the pattern starts to rock. It rocks further with each later question.</summary>
    private const int CalmQuestions = 4;
    private const float RockingMore = 3,
        RockingPeriod = 2.4f,
        RoomToRock = 20;
    private static readonly Rgba MissingDot = Rgba.Black.WithAlpha(0.1f);

    public interface IModData : IBackgroundModData, IGameOptions
    {
        ConfigurableMinigameAssetInfo dotShapeInfo { get; set; }
    }

    public sealed class countDotsConfig : QuestionGameConfig, IModData
    {
        public ConfigurableMinigameAssetInfo dotShapeInfo { get; set; } = new() { key = UsualDot };

        public Gradient gradient { get; set; } = new([new("#E880FA", 0), new("#8377FC", 0.34f), new("#423997", 0.82f), new("#251D71", 1)]);

        public int minDots = 1;
        public int maxDots = 8;

        /// <summary>Changes to the patterns: '+' adds dots to some, '-' removes some.</summary>
        public string dotMods = "";

        public override void Clamp()
        {
            questions = Math.Max(questions, 1);
            base.Clamp();
            minDots = Math.Max(minDots, 1);
            maxDots = Math.Max(maxDots, minDots);
            dotMods ??= "";
        }
    }

    internal Node _dotContainer = null!,
        _dotSizeReference = null!;

    private readonly List<(PictureAsset Picture, int Group)> _dots = [];
    private PictureAsset _shape = null!;
    private DotPatterns _patterns = null!;

    public override string MgKey => "dotcount";

    internal DotPatterns.Question Question { get; private set; } = null!;

    protected override async Task PreloadAssetsRoutine() =>
        _shape =
            await Shape(_gameConfig.dotShapeInfo)
            ?? await Shape(new() { key = UsualDot })
            ?? throw new InvalidOperationException($"Neither {_gameConfig.dotShapeInfo.key} nor {UsualDot} could be loaded as a dot");

    /// <summary>Loads a shape. The dots are copies of it, and it stays hidden itself.</summary>
    private async Task<PictureAsset?> Shape(ConfigurableMinigameAssetInfo info) =>
        await GameItems.TryLoad(_assetManager, _dotSizeReference, info) as PictureAsset;

    protected override void MG_initGame()
    {
        MgCorrectAnswerDelay = 0.1f;
        MgMarkFading = 0.1f;
        MG_defaultAnimationForCorrectAnswer = false;
        MG_tutorialText = "How many dots?";
        _patterns = new DotPatterns(_gameConfig, MG_Random);
    }

    protected override void MG_prepareQuestion(int i)
    {
        Question = _patterns.Next(i);
        foreach (var dot in _dotContainer.Children.ToArray())
            dot.Destroy();
        _dots.Clear();
        // Centres the pattern on the plate and makes its dots as large as possible.
        var middle = Question.Middle;
        var side = 0.88f * Question.Nearest;
        var growth = LargestDot / side;
        var rocking = RockingMore * Math.Max(i + 1 - CalmQuestions, 0);
        var rim = rocking > 0 ? RoomToRock : 0;
        while (!Question.Dots.All(dot => Fits((dot.Place - middle) * growth, side * growth / 2 + rim)))
            growth *= 0.98f;
        _dotSizeReference.Box.Size = new(side * growth);
        foreach (var dot in Question.Dots)
            Add(dot, (dot.Place - middle) * growth);
        _dotContainer.Rock(rocking > 0, rocking, period: RockingPeriod);

        for (var k = 0; k < answerButtons.Count; k++)
            answerButtons[k].Text = (Question.FirstAnswer + k).ToString(CultureInfo.InvariantCulture);
        Answers.PopIn(from: 0.5f);
        _correctBT = answerButtons[Question.Correct].Node;
    }

    private static bool Fits(Vector2 place, float radius)
    {
        var beyond = Vector2.Abs(place) - new Vector2(Room - Corner);
        return Vector2.Max(beyond, default).Length() + MathF.Min(MathF.Max(beyond.X, beyond.Y), 0) + radius <= Corner;
    }

    private void Add(DotPatterns.Dot dot, Vector2 place)
    {
        var node = _shape.Node.Clone(_dotContainer);
        node.Box.Pin(0.5f, 0.5f);
        node.Box.Size = _dotSizeReference.Box.Size;
        node.Position = place;
        var asset = node.Get<PictureAsset>()!;
        if (dot.Missing)
        {
            asset.Picture.Color = MissingDot;
            foreach (var over in node.Children)
                over.On = false;
        }
        // Only white pictures are tinted. Others keep their colours.
        else if (asset.Picture.Color != Rgba.White)
        {
            asset.Picture.Color =
                dot.Extra ? Look.Coral
                : dot.Group % 2 == 0 ? Look.Gold
                : Look.Cream;
        }
        node.ScaleTo(1, RevealTime).From(default).Ease(Ease.OutBack).Delay(MG_AnimRNG.Next(LatestReveal));
        if (!dot.Missing)
            _dots.Add((asset, dot.Group));
    }

    protected override void MG_showVerdict(bool isCorrect)
    {
        base.MG_showVerdict(isCorrect);
        // After a mistake the rows hop more slowly, so that the player can count along.
        var pace = isCorrect ? 0.04f : 0.1f;
        foreach (var (dot, group) in _dots)
            dot.Node.Hop(22, 0.3f, group * pace);
    }

    protected override void MG_hurry(bool late) => _dotContainer.Breathe(late, 1.04f);

    /// <summary>Lets the dots roll off the board.</summary>
    protected override void MG_rest(bool timeIsUp)
    {
        foreach (var (dot, group) in _dots)
            dot.Node.MoveBy(new(Look.Width, 0), 0.4f).Ease(Ease.InQuad).Delay(0.03f * group);
    }
}
