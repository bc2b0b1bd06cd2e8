using System.Numerics;

namespace Velmora;

public interface ISwipeModData : IBackgroundModData
{
    ConfigurableMinigameAssetInfo arrowInfo { get; set; }
}

public abstract class SwipeGameConfig : QuestionGameConfig, ISwipeModData
{
    public ConfigurableMinigameAssetInfo arrowInfo { get; set; } = new() { key = SwipeArrows.Stock };
    public Gradient gradient { get; set; } = GameBoard.Numbers;

    public override void Clamp()
    {
        questions = Math.Max(questions, 1);
        base.Clamp();
    }
}

/// <summary>
/// Base of the games whose questions are answered by a swipe. After a mistake a mint arrow shows the right direction and a coral
/// one the direction of the player's swipe.
/// </summary>
public abstract class SwipeGameController<T> : MiniGameController<T>, IPlaysOn
    where T : SwipeGameConfig, new()
{
    private const float LessonDistance = 170,
        MistakeDistance = 230,
        LessonTime = 0.55f;

    internal SwipeArea swipeArea = null!;

    /// <summary>Mint arrow in the right direction, and coral arrow in the wrong one.</summary>
    internal OpacityGroup lesson = null!,
        mistake = null!;

    /// <summary>Shows the rule when its colour appears for the first time, and after a mistake.</summary>
    internal RuleSign rule = null!;

    private readonly HashSet<Rgba> _known = [];
    private SwipeWay _swipeDir;
    private bool _erred;

    /// <summary>Right answer to the current question.</summary>
    internal abstract SwipeWay CorrectDir { get; }

    /// <summary>The rule of the current question, and its colour.</summary>
    private protected abstract (Rgba Color, string Words) Rule { get; }

    /// <summary>Node that shakes after a mistake, and how far.</summary>
    private protected abstract (Node Node, float Width) Shaken { get; }

    protected override void MG_awake()
    {
        swipeArea.IsOpen = () => MG_waitForAnswer && !MG_waitForQuestion;
        swipeArea.Rushed += () => _soundManager.PlaySound(MiniGameSoundId.Shfff);
        swipeArea.Swiped += Answer;
    }

    private void Answer(SwipeWay direction)
    {
        _swipeDir = direction;
        MG_waitForAnswer = false;
    }

    void IPlaysOn.PlayOn()
    {
        if (swipeArea.IsOpen())
            Answer(CorrectDir);
    }

    protected override void MG_initGame()
    {
        MG_defaultAnimationForCorrectAnswer = false;
        rule.Node.On = _erred = false;
        _known.Clear();
    }

    /// <summary>Call it after the question has been chosen: it reads `Rule`.</summary>
    protected override void MG_prepareQuestion(int i)
    {
        if (_known.Add(Rule.Color) || _erred)
            rule.Show(Rule.Color, Rule.Words);
        else
            rule.Node.On = false;
    }

    private protected override void ForgetAnswer()
    {
        _swipeDir = SwipeWay.None;
        lesson.Node.On = mistake.Node.On = false;
    }

    protected override bool MG_processAnswer()
    {
        _erred = _swipeDir != CorrectDir;
        if (!_erred)
            return true;
        MG_wrongAnswerShake(Shaken.Node, Shaken.Width);
        if (_swipeDir != SwipeWay.None)
            Point(mistake, _swipeDir, MistakeDistance);
        Point(lesson, CorrectDir, LessonDistance);
        rule.Show(Rule.Color, Rule.Words);
        return false;
    }

    protected override void MG_rest(bool timeIsUp)
    {
        rule.Node.On = false;
        lesson.FadeTo(0, 0.2f);
        mistake.FadeTo(0, 0.2f);
    }

    private static void Point(OpacityGroup arrow, SwipeWay direction, float distance)
    {
        var (node, goal) = (arrow.Node, direction.Direction() * distance);
        Tweens.KillAll(node);
        (node.On, node.Angle, arrow.Alpha) = (true, direction.Angle(), 0);
        arrow.FadeTo(1, 0.1f);
        node.PlaceTo(goal, LessonTime).From(-goal / 2).Ease(Ease.OutCubic);
    }
}

internal static class SwipeBoard
{
    private const float LessonSide = 330,
        MistakeSide = 190;

    /// <summary>Adds the swipe area, the arrows of a mistake and the rule sign, which all swipe games have.</summary>
    public static void Fill<T>(SwipeGameController<T> game, BoardGround background)
        where T : SwipeGameConfig, new()
    {
        background.Hits = true;
        game.swipeArea = game.Node.Add<SwipeArea>();
        game.swipeArea.TakesKeys = true;
        game.mistake = Arrow("Mistake", Look.Coral, MistakeSide);
        game.lesson = Arrow("Lesson", Look.MintText, LessonSide);
        game.rule = RuleSign.New(game.Node, GameBoard.Top);

        OpacityGroup Arrow(string name, Rgba tint, float side)
        {
            var arrow = new Node(name, game.Node) { On = false };
            arrow.Box.Size = new(side);
            foreach (var (layer, color, grow) in (ReadOnlySpan<(string, Rgba, float)>)[("Edge", Look.Ink, 26), ("Face", tint, 0)])
            {
                var picture = arrow.Fill(layer, -grow).Add<SpritePicture>();
                (picture.Key, picture.Color, picture.Hits) = ("arrows/right-face", color, false);
            }
            return arrow.Add<OpacityGroup>();
        }
    }
}

/// <summary>Options of the swipe games: the arrow and the background.</summary>
public abstract class SwipeModPanelBuilder<TConfig, TInterface>(string arrowTitle, Rgba straightColor)
    : ModPanelBuilder<TConfig, TInterface>
    where TConfig : SwipeGameConfig, TInterface, new()
    where TInterface : class, ISwipeModData, IGameOptions
{
    // The arrows are in the middle of the board.
    protected override bool PreviewsWholeBoard => true;

    public override Task BuildTabs(ModPanelTabBuilder tabs) =>
        Task.WhenAll(BuildArrowTab(tabs), BuildGradientTab(tabs, "Back Color", 1, gradient => _moddedConfig.gradient = gradient));

    private async Task BuildArrowTab(ModPanelTabBuilder tabs)
    {
        var arrows = await tabs.AddTab<ModAssetList>(arrowTitle, 0, ModWidgetKeys.ASSET_LIST);
        arrows
            ?.SetSelectionType(InfiniteListItemSelectionType.Single)
            .SetDefaultItemColor(straightColor)
            .Init(SwipeArrows.Keys, null, Change<ConfigurableMinigameAssetInfo>(arrow => _moddedConfig.arrowInfo = arrow));
        arrows?.ShowPresent(_moddedConfig.arrowInfo.key);
    }
}
