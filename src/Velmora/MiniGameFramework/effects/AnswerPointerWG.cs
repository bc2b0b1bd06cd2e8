using System.Numerics;

namespace Velmora;

/// <summary>Marks the solution with a mint frame, and a wrong choice of the player with coral corners.</summary>
public sealed class AnswerPointerWG : Component
{
    // Draw the mark of a mistake inside the answer. Outside, it would touch the frame of a solution beside it.
    private const float Beyond = 8,
        Inside = -12,
        UsualCorner = 44;

    private AnswerFrame _solution = null!,
        _mistake = null!;

    /// <summary>Adds the marks to the game. They are hidden at first.</summary>
    public static AnswerPointerWG New(Node game)
    {
        var pointer = game.Add<AnswerPointerWG>();
        pointer._solution = Mark(game, "Solution", correct: true);
        pointer._mistake = Mark(game, "Mistake", correct: false);
        return pointer;
    }

    private static AnswerFrame Mark(Node game, string name, bool correct)
    {
        var node = new Node(name, game) { On = false };
        node.Add<LayoutElement>().Ignore = true;
        var frame = node.Add<AnswerFrame>();
        frame.Correct = correct;
        return frame;
    }

    /// <param name="tapped">The player's choice. Null if there was no answer.</param>
    public void Show(Node solution, Node? tapped)
    {
        Put(_solution, solution);
        if (tapped != null && tapped != solution)
            ShowMistake(tapped);
    }

    /// <summary>Marks only the mistake. For questions with several solutions.</summary>
    public void ShowMistake(Node tapped) => Put(_mistake, tapped);

    private static void Put(AnswerFrame mark, Node target)
    {
        var node = mark.Node;
        Tweens.Kill(node);
        // Use the corner radius of the marked node.
        var beyond = mark.Correct ? Beyond : Inside;
        mark.Corner = beyond + (target.FindChild<Box>()?.Style.Corner ?? UsualCorner);
        node.SetParent(target, Keep.Local);
        node.Index = mark.Correct ? 0 : target.Children.Count - 1;
        node.Box.Stretch(-beyond);
        node.On = true;
        node.ScaleTo(1, 0.2f).From(new(1.12f)).Ease(Ease.OutBack);
    }

    /// <summary>Hides the marks after the delay. If <c>animDuration</c> is above 0, they shrink first.</summary>
    public void Hide(IMiniGameController gameController, float delay = 0, float animDuration = 0)
    {
        Hide(_solution.Node);
        Hide(_mistake.Node);

        void Hide(Node mark)
        {
            if (!mark.On)
                return;
            Tweens.Kill(mark);
            // Reset the scale, because a stopped animation may have changed it.
            mark.Scale = System.Numerics.Vector2.One;
            if (delay <= 0 && animDuration <= 0)
                PutAway();
            else
                mark.ScaleTo(0.9f, animDuration).Delay(delay).OnEnd(PutAway);

            void PutAway()
            {
                mark.On = false;
                mark.SetParent(gameController.Node, Keep.Local);
            }
        }
    }
}
