/*
 * Plays rounds in which an arrow appears in the middle and is answered with a swipe, along it or
 * against it depending on its colour. SwipeGameController takes the swipe, compares it with
 * CorrectDir and shows the rule and the lesson arrows, while this class draws the question, poses
 * the arrow and animates the rings and guests. _question links the two, since CorrectDir and Rule
 * both read it. A right answer sends the arrow off the board with a trail, and the next question
 * brings it back to the middle.
 */
using System.Numerics;

namespace Velmora;

/// <summary>Swipe in the direction of a blue arrow, and opposite to a yellow one.</summary>
public sealed class MG_swipeMe : SwipeGameController<MG_swipeMe.SwiperConfig>
{
    private const float RingPeriod = 2;

    public interface IModData : ISwipeModData, IGameOptions;

    public sealed class SwiperConfig : SwipeGameConfig, IModData
    {
        public SwiperConfig() => gradient = new("#FF54AD", "#EF8E86");
    }

    /// <summary>
    /// Despite its name, redColor holds the gold of the reversed arrows, which the rule text calls
    /// yellow.
    /// </summary>
    internal static readonly Rgba blueColor = "#4FA8FF",
        redColor = Look.Gold;

    internal OpacityGroup arrowGRP = null!;
    internal Node arrowTF = null!;
    internal Node[] rings = [];
    internal Spectator[] guests = [];

    private FlightTrail _trail = null!;
    private SwiperQuestions _questions = null!;
    private SwiperQuestions.Question _question;
    private ConfigurableMinigameAsset _arrowAsset = null!;
    private Rgba _arrowColor;

    public override string MgKey => "swipeme";

    internal override SwipeWay CorrectDir => _question.Way;

    private protected override (Node Node, float Width) Shaken => (arrowGRP.Node, 50);

    /// <summary>
    /// The base class remembers rules by their colour, so the two colours must differ for each rule
    /// to be shown at its first appearance.
    /// </summary>
    private protected override (Rgba Color, string Words) Rule =>
        _question.Reverse ? (redColor, "Yellow: the other way") : (blueColor, "Blue: with the arrow");

    protected override void MG_awake()
    {
        base.MG_awake();
        // A sibling of the arrow lies below the rule, which must stay readable while the particles fly.
        _trail = arrowGRP.Node.Parent!.Add<FlightTrail>();
        _trail.particleSFX = "particles";
    }

    protected override void MG_initGame()
    {
        base.MG_initGame();
        MgCorrectAnswerDelay = MgWrongAnswerDelay = 0.3f;
        MG_tutorialText = "BLUE : Swipe the arrow!\nYELLOW : Swipe opposite direction!";
        arrowGRP.Alpha = 0;
        _questions = new(MG_Random);
        MG_hurry(false);
    }

    protected override async Task PreloadAssetsRoutine()
    {
        // Clears the arrow of an earlier load, or two would lie on top of each other. The loop
        // runs over a copy because destroying a child may change Children.
        foreach (var old in arrowTF.Children.ToList())
            old.Destroy();
        _arrowAsset = await GameItems.LoadOne(_assetManager, arrowTF, _gameConfig.arrowInfo, SwipeArrows.Stock);
    }

    protected override void MG_prepareQuestion(int i)
    {
        // The question must be drawn before the base method, which reads Rule and would otherwise
        // show the rule of the previous question.
        _question = _questions.Next();
        base.MG_prepareQuestion(i);
        _arrowColor = _question.Reverse ? redColor : blueColor;
        SwipeArrows.Tint(_arrowAsset, _arrowColor);
        // The picture points right and is turned to the answer, not to the arrow's own direction.
        // For a reversed question with the answer Up, the X scale of -1 below makes it point down.
        arrowTF.Angle = _question.Way.Angle();
        // A reversed arrow points opposite to the answer. With the answer left it would be upside down, so it is flipped.
        arrowTF.Scale = new(_question.Reverse ? -1 : 1, _question.Way == SwipeWay.Left ? -1 : 1);

        var arrow = arrowGRP.Node;
        // Stops the flight of the last answer, which could otherwise carry the arrow away from the
        // middle again.
        Tweens.KillAll(arrow);
        arrow.Box.Place = Vector2.Zero;
        arrow.ScaleTo(1, 0.2f).From(new(0.5f)).Ease(Ease.OutBack);
        arrowGRP.Alpha = 0;
        arrowGRP.FadeTo(1, 0.2f);
    }

    protected override bool MG_processAnswer()
    {
        var isCorrect = base.MG_processAnswer();
        foreach (var guest in guests)
        {
            if (isCorrect)
                guest.Cheer();
            else
                guest.Pity();
        }
        if (!isCorrect)
            return false;
        // Multiplied by component, so Up and Down use the board's height, Left and Right its
        // width. The arrow flies twice as far, to be well outside when the delay ends. After the
        // last question it returns from the opposite side: a swipe up brings it back from below.
        var offset = _question.Way.Direction() * Node.Box.CurrentSize;
        _trail.Fly(arrowGRP.Node, offset, MgCorrectAnswerDelay, _arrowColor);
        var flight = arrowGRP.Node.PlaceTo(2 * offset, MgCorrectAnswerDelay).Ease(Ease.InSine);
        if (MG_isLastQuestion)
            flight.OnEnd(() => ComeBack(-offset));
        return true;
    }

    /// <summary>After the last question the arrow flies around the board and comes back.</summary>
    private void ComeBack(Vector2 from) => arrowGRP.Node.PlaceTo(Vector2.Zero, 0.6f).From(from).Ease(Ease.OutBack);

    protected override void MG_hurry(bool late)
    {
        // Late in the question the period halves from 2 to 1, so the rings breathe twice as fast.
        foreach (var ring in rings)
            ring.Breathe(true, 1.07f, late ? RingPeriod / 2 : RingPeriod);
        foreach (var guest in guests)
            guest.Hurry(late);
    }

    protected override void MG_rest(bool timeIsUp)
    {
        base.MG_rest(timeIsUp);
        foreach (var ring in rings)
        {
            // Breathing ends first, so that it does not work against the shrinking.
            ring.Breathe(false);
            ring.ScaleTo(0, 0.3f).Ease(Ease.InBack);
        }
        arrowGRP.FadeTo(0, 0.2f);
    }
}
