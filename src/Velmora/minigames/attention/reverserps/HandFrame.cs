/*
 * Shows and animates the question of the rock, paper, scissors game. New builds the parts and
 * stores two resting places, `_home` for the frame and `_middle` for the hands. Show drops the
 * frame in with a hand, Explain puts the right answer beside it, and Leave moves the frame away.
 * The same nodes serve all questions, so Show has to put back what Explain and Leave have moved.
 */
using System.Numerics;

namespace Velmora;

/// <summary>The frame around the shown hand. Its colour and sign say whether to win or to lose.</summary>
public sealed class HandFrame : Component
{
    private const float Lip = 34,
        DropTime = 0.3f,
        Above = 500;
    /// <summary>
    /// In a frame 640 wide a hand measures 600: 348 when paired, then 408 for the winner or 240 for
    /// the loser.
    /// </summary>
    private const float Apart = 135,
        Paired = 0.58f,
        Winner = 0.68f,
        Loser = 0.4f,
        MeetTime = 0.25f;

    private static readonly Rgba Blue = "#3F8FFF",
        Red = "#E8344E",
        BlueLip = "#1F5FB8",
        RedLip = "#8E1838";

    private Box _frame = null!;
    private SpritePicture questionImage = null!,
        _answer = null!,
        _sign = null!;
    private Vector2 _home,
        _middle;

    public static HandFrame New(Node board, float x, float y, float width, float height)
    {
        var node = board.Put("Frame", x, y, width, height);
        var frame = node.Add<HandFrame>();
        // Read before any tween moves the node. Show and Leave count from it, so the frame can't
        // drift from question to question.
        frame._home = node.Box.Place;
        frame._frame = node.AddBox(
            new BoxStyle
            {
                Lip = Lip,
                Corner = 100,
                Shadow = Styles.CardShadow,
            }
        );
        frame._frame.Hits = false;
        node.Put("Paper", 46, 46, width - 92, height - 92 - Lip).AddBox(new BoxStyle { Fill = Look.Cream, Corner = 64 }).Hits = false;
        frame.questionImage = node.Sprite("", 20, 96, width - 40, width - 40);
        frame._answer = node.Sprite("", 20, 96, width - 40, width - 40);
        // Both hands have the same rectangle, so one place serves for both.
        frame._middle = frame._answer.Node.Box.Place;
        node.Put("Light", 200, 18, width - 400, 12).AddBox(new BoxStyle { Fill = Rgba.White.WithAlpha(0.5f), Corner = 6 }).Hits = false;
        frame._sign = node.Sprite("", width - 170, -30, 200, 200);
        frame._sign.Node.Angle = -8;
        return frame;
    }

    public void Show(string hand, bool wins)
    {
        _frame.Style = _frame.Style with { Fill = wins ? Blue : Red, LipColor = wins ? BlueLip : RedLip };
        questionImage.Key = "hands/" + hand;
        // Explain may have moved this hand aside.
        questionImage.Node.Box.Place = _middle;
        _answer.Node.On = false;
        Tweens.KillAll(_answer.Node);
        _sign.Key = wins ? "icons/trophy" : "signs/white-flag";
        // Stops a Leave that is still running, which would pull against the drop.
        Tweens.KillAll(Node);
        Node.PlaceTo(_home, DropTime).From(_home + new Vector2(0, Above)).Ease(Ease.OutBack);
        // The sign appears first, then the hand.
        Tweens.KillAll(_sign.Node);
        // A punch stopped halfway leaves an odd scale, so it is reset before the next one.
        _sign.Node.Scale = Vector2.One;
        _sign.Node.PunchScale(0.35f, 0.4f, 1, 0);
        questionImage.Node.ScaleTo(1, 0.2f).From(default).Ease(Ease.OutBack).Delay(DropTime / 2);
    }

    /// <summary>Shows the right answer next to the shown hand. The winner grows and the loser shrinks.</summary>
    public void Explain(string answer, bool wins)
    {
        _answer.Key = "hands/" + answer;
        _answer.Node.On = true;
        // `wins` tells about the answer, so the shown hand gets the opposite. With rock shown and
        // paper as the answer, `wins` is true: paper grows on the right and rock shrinks on the
        // left.
        Meet(questionImage.Node, -Apart, !wins);
        Meet(_answer.Node, Apart, wins);
        _answer.Node.Scale = default;

        // Takes 0.75 seconds: 0.25 to move aside, 0.25 of waiting and 0.25 to grow or shrink.
        void Meet(Node hand, float aside, bool isWinner)
        {
            hand.PlaceTo(_middle + new Vector2(aside, 0), MeetTime).Ease(Ease.OutCubic);
            hand.ScaleTo(Paired, MeetTime)
                .Ease(Ease.OutCubic)
                .OnEnd(() => hand.ScaleTo(isWinner ? Winner : Loser, MeetTime).Ease(Ease.OutBack).Delay(MeetTime));
        }
    }

    public void Hurry(bool late) => questionImage.Node.Rock(late, 4);

    public void Leave(float height) => Node.PlaceTo(_home + new Vector2(0, height), DropTime).Ease(Ease.InBack);
}
