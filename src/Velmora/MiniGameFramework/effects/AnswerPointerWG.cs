using System.Numerics;

namespace Velmora;

/// <summary>Marks the right answer, in the look of a right or a wrong choice.</summary>
public sealed class AnswerPointerWG : Component
{
    private const float Beyond = 8;
    private AnswerFrame _frame = null!;

    /// <summary>A hidden marker that waits under the game.</summary>
    /// <param name="corner">Rounding of the things it will mark.</param>
    public static AnswerPointerWG New(Node game, float corner = 44)
    {
        var node = new Node("AnswerPointer", game) { On = false };
        node.Add<LayoutElement>().Ignore = true;
        var pointer = node.Add<AnswerPointerWG>();
        pointer._frame = node.Fill("Frame").Add<AnswerFrame>();
        pointer._frame.Corner = corner + Beyond;
        return pointer;
    }

    /// <summary>The look of a right choice or of a wrong one.</summary>
    public bool isForCorrectAnswer { set => _frame.Correct = value; }

    public void Show(Node target, bool isCorrect)
    {
        Tweens.Kill(Node);
        Node.SetParent(target, Keep.Local);
        Node.Index = 0;
        Node.Box.Stretch(-Beyond);
        Node.Scale = Vector2.One;
        isForCorrectAnswer = isCorrect;
        Node.On = true;
        Node.ScaleTo(1, 0.2f).From(new(1.12f)).Ease(Ease.OutBack);
    }

    /// <summary>After the delay it shrinks a little, when that may take time, and goes back to the game.</summary>
    public void Hide(IMiniGameController gameController, float delay = 0, float animDuration = 0)
    {
        if (!Node.OnInTree) return;
        Tweens.Kill(Node);
        if (delay <= 0 && animDuration <= 0) PutAway();
        else Node.ScaleTo(0.9f, animDuration).Delay(delay).OnEnd(PutAway);

        void PutAway()
        {
            Node.On = false;
            Node.SetParent(gameController.Node, Keep.Local);
        }
    }
}
