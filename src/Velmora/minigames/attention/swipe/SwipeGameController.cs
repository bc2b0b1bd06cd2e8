using System.Numerics;

namespace Velmora;

public interface ISwipeModData : IBackgroundModData
{
    ConfigurableMinigameAssetInfo arrowInfo { get; set; }
}

/// <summary>Configuration of the games that are answered by a swipe.</summary>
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

/// <summary>Base of the question games that are answered by one swipe. After a mistake a mint arrow shows the right way.</summary>
public abstract class SwipeGameController<T> : MiniGameController<T> where T : SwipeGameConfig, new()
{
    private const float LessonWay = 170, LessonTime = 0.55f;

    internal SwipeArea swipeArea = null!;
    internal BoardGround _bgGradient = null!;

    /// <summary>The mint arrow.</summary>
    internal OpacityGroup lesson = null!;

    private SwipeWay _swipeDir;

    /// <summary>The right answer to the question that is shown.</summary>
    internal abstract SwipeWay CorrectDir { get; }

    /// <summary>What shakes at a mistake, and how far.</summary>
    private protected abstract (Node Node, float Width) Shaken { get; }

    protected override void MG_awake()
    {
        swipeArea.IsOpen = () => MG_waitForAnswer && !MG_waitForQuestion;
        swipeArea.Rushed += () => _soundManager.PlaySound(MiniGameSoundId.Shfff);
        swipeArea.Swiped += way =>
        {
            _swipeDir = way;
            MG_waitForAnswer = false;
        };
    }

    protected override void MG_initGame()
    {
        MG_defaultAnimationForCorrectAnswer = false;
        _bgGradient.Gradient = _gameConfig.gradient;
    }

    private protected override void ForgetAnswer()
    {
        _swipeDir = SwipeWay.None;
        lesson.Node.On = false;
    }

    protected override bool MG_processAnswer()
    {
        var isCorrect = _swipeDir == CorrectDir;
        if (isCorrect) return true;
        MG_wrongAnswerShake(Shaken.Node, Shaken.Width);
        Teach();
        return false;
    }

    protected override void MG_rest(bool timeIsUp) => lesson.FadeTo(0, 0.2f);

    private void Teach()
    {
        var node = lesson.Node;
        var way = CorrectDir.Direction() * LessonWay;
        Tweens.KillAll(node);
        (node.On, node.Angle, lesson.Alpha) = (true, CorrectDir.Angle(), 0);
        lesson.FadeTo(1, 0.1f);
        node.PlaceTo(way, LessonTime).From(-way / 2).Ease(Ease.OutCubic);
    }
}

internal static class SwipeBoard
{
    private const float LessonSide = 330;

    /// <summary>Gives the board what all these games have.</summary>
    public static void Fill<T>(SwipeGameController<T> game, BoardGround background) where T : SwipeGameConfig, new()
    {
        game._bgGradient = background;
        background.Hits = true;
        game._scoreBubbleTarget = game.Node.Put("Points", 375, 315, 0, 0);
        game.swipeArea = game.Node.Add<SwipeArea>();
        var lesson = new Node("Lesson", game.Node) { On = false };
        lesson.Box.Size = new(LessonSide);
        game.lesson = lesson.Add<OpacityGroup>();
        foreach (var (layer, color, grow) in (ReadOnlySpan<(string, Rgba, float)>)[("Edge", Look.Ink, 26), ("Face", Look.MintText, 0)])
        {
            var picture = lesson.Fill(layer, -grow).Add<SpritePicture>();
            (picture.Key, picture.Color, picture.Hits) = ("arrows/right-face", color, false);
        }
    }
}

/// <summary>The options of those games: the arrow and the ground.</summary>
public abstract class SwipeModPanelBuilder<TConfig, TInterface>(string arrowTitle, Rgba straightColor)
    : ModPanelBuilder<TConfig, TInterface>
    where TConfig : SwipeGameConfig, TInterface, new()
    where TInterface : class, ISwipeModData
{
    public override Task BuildTabs(ModPanelTabBuilder tabs) => Task.WhenAll(
        BuildArrowTab(tabs),
        BuildGradientTab(tabs, "Back Color", 1, gradient => _moddedConfig.gradient = gradient));

    private async Task BuildArrowTab(ModPanelTabBuilder tabs)
    {
        var arrows = await tabs.AddTab<ModAssetList>(arrowTitle, 0, ModWidgetKeys.ASSET_LIST);
        arrows?.SetSelectionType(InfiniteListItemSelectionType.Single).SetDefaultItemColor(straightColor)
            .Init(SwipeArrows.Keys, null, Change<ConfigurableMinigameAssetInfo>(arrow => _moddedConfig.arrowInfo = arrow));
    }
}
